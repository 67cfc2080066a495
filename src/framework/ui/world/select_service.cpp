#include "framework/ui/world/select_service.h"

#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/canvas/canvas.h"
#include "engine/inject/installer.h"
#include "engine/input/pointer.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/menu/input_filter.h"

namespace game {

using engine::On;

const engine::Installer selectInstaller("SelectModuleInstaller", [](engine::Container& container) {
    container.Bind<ISelectService>().To<SelectService>();
});

void SelectService::Initialize() {
    Unlock();
    Dispose(); // never twice
    engine::Gestures::The().simpleTap.Add(On<&SelectService::OnSimpleTap>(*this));
}

void SelectService::Dispose() {
    engine::Gestures::The().simpleTap.Remove(On<&SelectService::OnSimpleTap>(*this));
}

void SelectService::Lock(std::string_view objectName) {
    objectNameFilter = objectName;
    _filteredInputModule->clickableObject = objectNameFilter;
}

void SelectService::Unlock() {
    objectNameFilter.clear();
    _filteredInputModule->clickableObject.reset();
}

void SelectService::SetSign(engine::Rect& sign, engine::SceneObject& shown) {
    _sign = sign;
    _shown = shown;
}

void SelectService::OnSimpleTap(const engine::Gesture& gesture) {
    const double now = engine::Clock::The().Now();
    if (gesture.beganOnInterface || engine::Pointers::IsOverInterface(gesture.position)) {
        const engine::SceneObject* over = engine::Canvases::The().ObjectAt(gesture.position);
        if (over && !engine::CanvasGroup::LetsReact(*over)) return; // it goes already, and the player taps again
        _pressedAt = gesture.position;
        _timePressed = now;
        return;
    }
    const glm::vec2 screen = engine::Screen::The().Size();
    const bool isNear = glm::distance(gesture.position, _pressedAt) <= std::min(screen.x, screen.y) / 12;
    if (isNear && now - _timePressed < 0.5) return; // the second half of a double click on what has closed a menu
    engine::SceneObject* tapped = FindTapped(gesture.position);
    if (!tapped || (!objectNameFilter.empty() && tapped->Name() != objectNameFilter)) return;
    _tappedGround = _cameraService->ViewportToWorldPoint(gesture.position / engine::Screen::The().Size());
    _listener->OnSceneObjectSelected(*tapped);
}

engine::SceneObject* SelectService::FindTapped(const glm::vec2& place) const {
    constexpr const char* layer = "Gameplay";
    const bool isOnSign = _sign && _sign->IsActive() && _sign->Area().Has(_sign->ToScreen().Inverse() * place);
    if (isOnSign && _shown && _shown->IsActive() && _shown->layer == layer) return _shown.Get();
    const auto hit = engine::Collider::Cast(_cameraService->Camera().RayThrough(place), layer);
    return hit ? &hit->collider->Host() : nullptr;
}

} // namespace game
