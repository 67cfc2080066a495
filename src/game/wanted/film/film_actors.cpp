#include <glm/gtc/quaternion.hpp>

#include "engine/base/log.h"
#include "engine/machine/call.h"
#include "engine/machine/machine.h"
#include "game/people/people_view.h"
#include "game/people/person.h"
#include "game/wanted/film/arrest_cinematic_view.h"
#include "game/wanted/film/criminal_arrested_menu.h"

/// What the machine of an arrest's film does with its actors.
namespace game {
namespace {

using namespace engine;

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

/// Not any more when its last picture stays.
bool IsPlaying(const Animator& animator, std::string_view clip) {
    const Model& shape = animator.Host().Need<ModelView>().Shape();
    const Model::State* state = shape.FindState(clip);
    for (size_t i = 0; state && i < shape.layers.size(); ++i)
        if (animator.State(i) == clip && (state->clip->loops || animator.LoopsPlayed(i) < 1)) return true;
    return false;
}

Flow<> TellAtEnd(Ref<Animator> animator, std::string clip, std::function<void()> tell) {
    do co_await EndOfFrame();
    while (animator && IsPlaying(*animator, clip)); // the film may be over
    tell();
}

void PlayAnimation(const Ref<Animator>& animator, const std::string& clip, bool waitUntilFinish,
                   const std::function<void()>& tell) {
    if (animator) animator->Play(clip);
    if (!tell) return;
    if (animator && waitUntilFinish)
        TellAtEnd(animator, clip, tell).Detach();
    else
        tell();
}

void ShowReward(CriminalArrestedMenuController& menu, Visit visit) {
    menu.ShowCriminalArrestedMenu([visit] { visit.Finish(); }).Detach();
}

const ActionType* const actions[] = {
    &ActionType::Of<MovePerson>("MovePerson"),
    &ActionType::Of<TeleportPerson>("TeleportPerson"),
    &ActionType::Of<Call<PlayAnimation>>("PlayBasicAnimation"),
    &ActionType::Of<Call<ShowReward>>("ShowCriminalArrestedMenu"),
};

} // namespace
} // namespace game
