#include <glm/gtc/quaternion.hpp>

#include "engine/machine/call.h"
#include "framework/ui/covers/cover_service.h"

/// How an arrest's film is seen. data/machines/shared/arrest_film.txt says which camera sees what, and when.
namespace game {
namespace {

using namespace engine;

void PanCamera(const Ref<SceneObject>& camera, const Ref<SceneObject>& from, const Ref<SceneObject>& to, float seconds,
               bool waitUntilFinish, const std::function<void()>& tell) {
    const glm::vec3 places[] = {from->WorldPosition(), to->WorldPosition()};
    const glm::quat turns[] = {from->WorldRotation(), to->WorldRotation()};
    const auto show = [&camera = *camera, places, turns](float share) {
        camera.SetWorldPosition(glm::mix(places[0], places[1], share));
        camera.SetWorldRotation(glm::slerp(turns[0], turns[1], share));
    };
    Tweens::The().Kill(*camera); // the last one may not be quite over
    show(0);
    Tween pan = Animate(*camera, [] { return 0.0f; }, show, 1.0f, seconds);
    if (!tell) return;
    if (waitUntilFinish)
        pan.OnComplete(tell);
    else
        tell();
}

/// It goes on when its state is left: nobody else takes the white away.
void WhiteFlash(ICoverService& cover, float seconds, bool waitUntilFinish, const std::function<void()>& tellInTheMiddle,
                const std::function<void()>& tellAtTheEnd) {
    const float half = seconds / 2;
    const auto middle = waitUntilFinish ? tellInTheMiddle : nullptr;
    const auto end = waitUntilFinish ? tellAtTheEnd : nullptr;
    cover.ShowWhiteCover(half, [&cover, half, middle, end] {
        if (middle) middle();
        cover.HideCover(half, end);
    });
    if (!waitUntilFinish && tellAtTheEnd) tellAtTheEnd();
}

const ActionType* const actions[] = {
    &ActionType::Of<Call<PanCamera>>("PanCamera"),
    &ActionType::Of<Call<WhiteFlash>>("WhiteFlash"),
};

} // namespace
} // namespace game
