#include "framework/ui/menu/input_filter.h"

#include <algorithm>

#include "engine/input/pointer.h"
#include "engine/scene/scenes.h"
#include "framework/ui/menu/popups.h"
#include "framework/ui/menu/ui_system.h"

namespace game {
namespace {

constexpr char lockName[] = "NOTHING_REACTS_001"; // no element is called like this

void Call(std::function<void()> callback) { // a copy: it may well set the next one
    if (callback) callback();
}

} // namespace

FilteredInputModule::FilteredInputModule() {
    auto& pointers = engine::Pointers::The();
    pointers.allows = [module = engine::Ref(this)](const engine::SceneObject& target) {
        return !module || module->IsClickable(target, module->_isMainTouched);
    };
    pointers.tapped.Add(engine::On<&FilteredInputModule::OnTapped>(*this));
}

void FilteredInputModule::Lock() {
    clickableObject = lockName;
}

bool FilteredInputModule::IsClickable(const engine::SceneObject& target, bool& isMainClickableGO) const {
    isMainClickableGO = !clickableObject || *clickableObject == target.Name();
    return isMainClickableGO || std::ranges::count(clickableWithoutCallbackObjects, target.Name()) > 0 ||
           target.IsBelow(engine::Scenes::The().Persistent()) || target.GetAbove<ICover>() ||
           target.GetAbove<BinaryChoicePopup>(); // it may have come in the same moment, and lies above all else
}

void FilteredInputModule::OnTapped(bool wasClick) {
    if (!wasClick)
        Call(onTouchUnhandled);
    else if (_isMainTouched)
        Call(onTouchHandled);
}

} // namespace game
