#include "framework/ui/world/select_service.h"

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

void SelectService::OnSimpleTap(const engine::Gesture& gesture) {
    if (gesture.beganOnInterface || engine::Pointers::IsOverInterface(gesture.position)) return;
    const auto hit = engine::Collider::Cast(cameraService->Camera().RayThrough(gesture.position), "Gameplay");
    if (!hit) return;
    engine::SceneObject& tapped = hit->collider->Host();
    if (objectNameFilter.empty() || tapped.Name() == objectNameFilter) listener->OnSceneObjectSelected(tapped);
}

} // namespace game
