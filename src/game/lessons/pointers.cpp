#include "game/lessons/pointers.h"

#include "engine/input/pointer.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/menu/ui_animations.h"
#include "framework/ui/menu/ui_system.h"
#include "framework/ui/world/select_service.h"

namespace game {
namespace {

using engine::ComponentType;

const ComponentType* const types[] = {
    &ComponentType::Of<TutorialPointer>("TutorialPointer"),
    &ComponentType::Of<TutorialWorldPointer>("TutorialWorldPointer"),
};

// Seconds
constexpr double restBetweenPlaces = 0.5;
constexpr float worldPointerTime = 1; // to come or go, with a moment to be noticed
constexpr double patience = 3;        // with whoever looks elsewhere

constexpr engine::Box inView{{0.16f, 0.15f}, {0.84f, 0.8f}}; // what the HUD leaves of the screen

} // namespace

void TutorialPointer::ShowPointerOver(std::string element, const glm::vec2& offset) {
    if (_isVisible && element != _element) {
        SetVisible(false);
        _restsUntil = engine::Clock::The().Now() + restBetweenPlaces;
    }
    _element = std::move(element);
    _offset = offset;
}

void TutorialPointer::OnUpdate() {
    if (engine::Clock::The().Now() < _restsUntil) return;
    if (_element.empty()) return SetVisible(false);
    const auto found = engine::Pointers::FindTapPlace(_element);
    const bool isThere = found.trouble.empty();
    if (isThere) ShowPointerAt(Host().GetRect()->ToScreen().Inverse() * found.place + _offset);
    SetVisible(isThere);
}

/// The point counts from the middle of the screen; the hand stands on the side that faces the middle.
void TutorialPointer::ShowPointerAt(const glm::vec2& point) {
    const bool isRight = point.x > 0, isTop = point.y > 0;
    const glm::vec2 inwards{isRight ? -0.5f : 0.5f, isTop ? -0.5f : 0.5f};
    engine::Rect& rect = _pointer->GetRect();
    rect.SetPosition(point + inwards * rect.Size());
    const float turn = (isRight ? 135.0f : 45.0f) * (isTop ? -1.0f : 1.0f);
    rect.Host().SetRotation(glm::angleAxis(glm::radians(turn), glm::vec3(0, 0, 1)));
}

void TutorialPointer::SetVisible(bool isVisible) {
    if (_isVisible == isVisible) return;
    _isVisible = isVisible;
    _change.Complete();
    _change = isVisible ? UIAnimations::BouncyScaleIn(*_pointer) : UIAnimations::BouncyScaleOut(*_pointer);
}

engine::Tween TutorialWorldPointer::Show(engine::SceneObject& element, const glm::vec3& offset) {
    _element = element;
    _offset = offset;
    _selectService->SetSign(_pointer->GetRect(), element);
    OnUpdate();
    return Change(UIAnimations::BouncyScaleIn(*_pointer));
}

void TutorialWorldPointer::OnUpdate() {
    if (!_element) return;
    Host().SetWorldPosition(_element->WorldPosition() + _offset);
    KeepInView();
}

void TutorialWorldPointer::KeepInView() {
    const double now = engine::Clock::The().Now();
    const glm::vec3 at = _element->WorldPosition();
    const glm::vec2 pixels = _cameraService->Camera().ScreenPoint(at).value_or(glm::vec2(-1));
    const glm::vec2 before = std::exchange(_place, pixels / engine::Screen::The().Size());
    if (_place != before || inView.Has(_place) || _uiSystem->TopMostMenu()) _restsSince = now;
    if (now - _restsSince < patience) return;
    _restsSince = now;
    _cameraService->CenterOnPoint(at, 0.5f).Detach();
}

engine::Tween TutorialWorldPointer::Hide() {
    const bool wasShown = _element.Get() != nullptr;
    _element = nullptr;
    return Change(wasShown ? UIAnimations::BouncyScaleOut(*_pointer) : engine::Sequence());
}

engine::Tween TutorialWorldPointer::Change(const engine::Sequence& look) {
    _change.Complete();
    engine::Sequence change(*this);
    _change = change.Append(look).InsertCallback(worldPointerTime, [] {});
    return _change;
}

} // namespace game
