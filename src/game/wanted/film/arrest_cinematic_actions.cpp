#include <glm/gtc/quaternion.hpp>

#include "engine/base/log.h"
#include "engine/machine/machine.h"
#include "framework/ui/covers/cover_service.h"
#include "game/people/people_view.h"
#include "game/people/person.h"
#include "game/wanted/film/arrest_cinematic_view.h"
#include "game/wanted/film/criminal_arrested_menu.h"

/// What the machine of an arrest's film does with its actors, cameras and light.
namespace game {
namespace {

using namespace engine;

// Actors

struct ActorAction : Action {
    In<std::string> personId;
    ArrestCinematicView& Film() const { return Owner().Host().Need<ArrestCinematicView>(); }
};

/// Straight on: the set is flat, and nothing stands in the way.
struct MovePerson final : ActorAction, IPeopleNavigationEventsListener {
    In<Ref<SceneObject>> target;
    In<bool> changeSpeed;
    In<float> speed;
    In<bool> waitUntilFinish;
    Ref<PeopleQuillanController> awaited;

    void List(Parameters& p) override {
        p("personId", personId)("target", target)("changeSpeed", changeSpeed)("speed", speed);
        p("waitUntilFinish", waitUntilFinish);
    }
    void OnEnter() override {
        PeopleQuillanController* person = Film().GetPeopleQuillanController(personId.Get());
        const Ref<SceneObject> goal = target;
        if (!person || !person->View() || !goal) {
            log::Error("Cinematic error moving the character: {}", personId.Get());
            return Finish();
        }
        if (waitUntilFinish) {
            awaited = person;
            person->Navigation.externalListener = this;
        }
        if (changeSpeed) person->View()->movementSpeed = speed;
        person->Navigation.MoveThrough(std::array{person->View()->Position(), goal->WorldPosition()});
        if (!waitUntilFinish) Finish();
    }
    void OnExit() override {
        if (awaited) awaited->Navigation.externalListener = nullptr;
        awaited = nullptr;
    }
    void OnTargetPointReached(PeopleQuillanController&) override {
        OnExit();
        Finish();
    }
    void OnNavigationError(const std::string&) override {}
};

struct TeleportPerson final : ActorAction {
    In<Ref<SceneObject>> point;
    void List(Parameters& p) override { p("personId", personId)("point", point); }
    void OnEnter() override {
        if (const Ref<SceneObject> place = point) Film().Teleport(personId.Get(), *place);
    }
};

struct PlayBasicAnimation final : Action {
    In<Ref<Animator>> animation;
    In<std::string> clipName;
    In<bool> waitUntilFinish;
    MachineEvent eventCallback;

    void List(Parameters& p) override {
        p("animation", animation)("clipName", clipName)("waitUntilFinish", waitUntilFinish);
        p("eventCallback", eventCallback);
    }
    void OnEnter() override {
        const Ref<Animator> animator = animation;
        if (animator) animator->Play(clipName.Get());
        if (waitUntilFinish)
            SendAtEnd(ThisVisit(), animator, clipName.Get()).Detach();
        else
            Send(eventCallback);
    }
    Flow<> SendAtEnd(Visit visit, Ref<Animator> animator, std::string clip) {
        do co_await EndOfFrame();
        while (animator && IsPlaying(*animator, clip));
        visit.Send(eventCallback);
    }
    static bool IsPlaying(const Animator& animator, std::string_view clip) {
        const size_t layers = animator.Host().Need<ModelView>().Shape().layers.size();
        for (size_t i = 0; i < layers; ++i)
            if (animator.State(i) == clip) return true;
        return false;
    }
};

// What is seen

struct PanCamera final : Action {
    In<Ref<SceneObject>> cameraTransform, pointA, pointB;
    In<float> panTime;
    In<bool> waitUntilFinish;
    MachineEvent eventCallback;

    void List(Parameters& p) override {
        p("cameraTransform", cameraTransform)("pointA", pointA)("pointB", pointB)("panTime", panTime);
        p("waitUntilFinish", waitUntilFinish)("eventCallback", eventCallback);
    }
    void OnEnter() override {
        const Ref<SceneObject> camera = cameraTransform, from = pointA, to = pointB;
        const glm::vec3 places[] = {from->WorldPosition(), to->WorldPosition()};
        const glm::quat turns[] = {from->WorldRotation(), to->WorldRotation()};
        const auto show = [&camera = *camera, places, turns](float share) {
            camera.SetWorldPosition(glm::mix(places[0], places[1], share));
            camera.SetWorldRotation(glm::slerp(turns[0], turns[1], share));
        };
        Tweens::The().Kill(*camera); // the last one may not be quite over
        show(0);
        Tween pan = Animate(
            *camera, [] { return 0.0f; }, show, 1.0f, panTime);
        if (waitUntilFinish)
            pan.Listen([visit = ThisVisit(), event = eventCallback] { visit.Send(event); });
        else
            Send(eventCallback);
    }
};

struct WhiteFlash final : Action {
    In<float> flashTime;
    In<bool> waitUntilFinish;
    MachineEvent middlePointCallback, finishCallback;
    Injected<ICoverService> coverService;

    void List(Parameters& p) override {
        p("flashTime", flashTime)("waitUntilFinish", waitUntilFinish);
        p("middlePointCallback", middlePointCallback)("finishCallback", finishCallback);
    }
    /// It goes on when its state is left: nobody else takes the white away.
    void OnEnter() override {
        const float half = flashTime / 2;
        const bool tells = waitUntilFinish;
        coverService->ShowWhiteCover(half, [cover = &*coverService, half, tells, visit = ThisVisit(),
                                            middle = middlePointCallback, finish = finishCallback] {
            if (tells) visit.Send(middle);
            cover->HideCover(half, [tells, visit, finish] {
                if (tells) visit.Send(finish);
            });
        });
        if (!tells) Send(finishCallback);
    }
};

struct ShowCriminalArrestedMenu final : Action {
    Injected<CriminalArrestedMenuController> criminalArrestedMenuController;
    void OnEnter() override {
        criminalArrestedMenuController->ShowCriminalArrestedMenu([visit = ThisVisit()] { visit.Finish(); }).Detach();
    }
};

const ActionType* const actions[] = {
    &ActionType::Of<MovePerson>("MovePerson"),
    &ActionType::Of<TeleportPerson>("TeleportPerson"),
    &ActionType::Of<PlayBasicAnimation>("PlayBasicAnimation"),
    &ActionType::Of<PanCamera>("PanCamera"),
    &ActionType::Of<WhiteFlash>("WhiteFlash"),
    &ActionType::Of<ShowCriminalArrestedMenu>("ShowCriminalArrestedMenu"),
};

} // namespace
} // namespace game
