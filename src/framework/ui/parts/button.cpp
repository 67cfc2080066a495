#include "framework/ui/parts/button.h"

#include <cmath>
#include <glm/gtc/constants.hpp>

#include "engine/base/clock.h"
#include "engine/tween/tween.h"
#include "framework/ui/menu/menu.h"

namespace game {
namespace {

using engine::Ease;
using engine::Tweens;

constexpr float pressDuration = 0.2f;
constexpr float pressedScale = 0.9f;
constexpr float pressedShade = 0.75f; // of the colour at rest
constexpr float clickScale = 0.95f;   // of a button that clicks while it is held

/// btn_grey for btn_green; the same for a picture that has no grey sister.
engine::Sprite GreyOf(const engine::Sprite& sprite) {
    const std::string& name = sprite.Name();
    const engine::Sprite grey = engine::Sprite::Find(name.substr(0, name.rfind('_')) + "_grey");
    return grey ? grey : sprite;
}

engine::Colour Named(std::string_view name) {
    return engine::Colour::Parse(name).value_or(engine::Colour());
}

double Now() {
    return engine::Clock::The().Now();
}

const auto& button = engine::ComponentType::Of<ButtonBase>("ButtonBase");
const auto& repeatable = engine::ComponentType::Of<ButtonRepeatable>("ButtonRepeatable");

} // namespace

void ButtonBase::List(engine::Fields& f) {
    f("_background", _background)("_enabledSprite", _enabledSprite)("_disabledSprite", _disabledSprite);
    f("_onClickedFx", _onClickedFx)("_useCustomSound", _useCustomSound)("_soundName", _soundName);
    f("_isInteractable", _isInteractable)("_letsScroll", _letsScroll);
}

void ButtonBase::FindLooks() {
    if (!_background) _background = Host().Get<engine::Image>();
    if (!_enabledSprite && _background) _enabledSprite = _background->Sprite();
    if (!_disabledSprite && _enabledSprite) _disabledSprite = GreyOf(_enabledSprite);
    if (!_captions.empty() || _disabledSprite == _enabledSprite) return;
    for (engine::Label* label : Host().AllBelow<engine::Label>(engine::Include::Inactive))
        if (label->OutlineColour() != Named("ink")) _captions.push_back({label, label->OutlineColour()});
}

void ButtonBase::Initialize() {
    if (_isInitialized) return;
    FindLooks(); // whoever initialises it may have been made earlier
    if (!_letsScroll) _parentScroll = Host().GetAbove<engine::ScrollView>();
    SetInteractable(true);
    _isInitialized = true;
}

void ButtonBase::SetInteractable(bool interactable) {
    _isInteractable = interactable;
    _background->SetSprite(interactable ? _enabledSprite : _disabledSprite);
    for (const Caption& caption : _captions)
        if (caption.label) caption.label->SetOutlineColour(interactable ? caption.outline : Named("deepGrey"));
}

void ButtonBase::OnPointerDown(engine::Pointer& pointer) {
    const Menu* menu = pointer.isHasty ? Host().GetAbove<Menu>() : nullptr;
    if (menu && menu->HasJustOpened()) return; // the second half of a double click on what has opened it
    if (_isInteractable && !_isPressedDown) StartClick();
}

void ButtonBase::OnPointerUp(engine::Pointer& pointer) {
    if (!_isPressedDown) return;
    if (MayClick() && !pointer.isCancelled)
        ReleaseClick();
    else
        EndPress();
}

void ButtonBase::OnPointerEnter(engine::Pointer&) {
    _isPointerInside = true;
}

void ButtonBase::OnPointerExit(engine::Pointer&) {
    _isPointerInside = false;
}

void ButtonBase::OnRefused(engine::Pointer&) {
    const Menu* menu = Host().GetAbove<Menu>();
    if (menu && menu->IsTransitioning()) return; // it isn't there yet, or no more: nothing is refused

    constexpr float duration = 0.35f, farthest = 5, swings = 3; // degrees; there and back
    const auto turn = [this](float time) {
        const float angle = (1 - time) * farthest * std::sin(time * swings * glm::two_pi<float>());
        Host().SetRotation(glm::angleAxis(glm::radians(angle), glm::vec3(0, 0, 1)));
    };
    Tweens::The().Complete(Host());
    engine::Animate<float>(Host(), [] { return 0.0f; }, turn, 1, duration).SetEase(Ease::Linear);
    _soundService->PlaySound(Sounds::Refused);
    onRefused.Raise();
}

void ButtonBase::OnDisable() {
    if (!_isPressedDown) return;
    if (MayClick() && !Host().IsBeingDestroyed())
        ReleaseClick();
    else
        EndPress();
}

void ButtonBase::StartClick() {
    _isPressedDown = true;
    if (_parentScroll) _parentScroll->SetEnabled(false);
    Tweens::The().Complete(Host());
    Animate(Host(), &engine::SceneObject::Scale, &engine::SceneObject::SetScale, glm::vec3(pressedScale),
            pressDuration);
    if (!_originalColor) _originalColor = _background->Colour();
    const glm::vec4 shade(pressedShade, pressedShade, pressedShade, 1);
    Animate(*_background, &engine::Image::Colour, &engine::Image::SetColour, *_originalColor * shade, pressDuration);
}

void ButtonBase::EndPress() {
    _isPressedDown = false;
    if (_parentScroll) _parentScroll->SetEnabled(true);
    Tweens::The().Complete(Host());
    Animate(Host(), &engine::SceneObject::Scale, &engine::SceneObject::SetScale, glm::vec3(1), pressDuration)
        .SetEase(Ease::OutBack);
    if (!_originalColor) return;
    Animate(*_background, &engine::Image::Colour, &engine::Image::SetColour, *_originalColor, pressDuration)
        .OnComplete([this] { onClickReleased.Raise(); });
}

void ButtonBase::ReleaseClick() {
    EndPress();
    OnClickDetected();
}

void ButtonBase::OnClickDetected() {
    if (!_isInteractable) return;
    ShowClickAnimation();
    onClick.Raise();
    _timeLastClick = Now();
}

void ButtonBase::ShowClickAnimation() {
    if (_onClickedFx) _onClickedFx->Play();
    _soundService->PlaySound(_useCustomSound ? std::string_view(_soundName) : Sounds::Click);
}

void ButtonRepeatable::List(engine::Fields& f) {
    ButtonBase::List(f);
    f("_secondClickDelay", _secondClickDelay)("_startClicksDelay", _startClicksDelay);
    f("_finalClicksDelay", _finalClicksDelay)("_clicksForFinalDelay", _clicksForFinalDelay);
    f("_clickFxMinDelay", _clickFxMinDelay);
}

void ButtonRepeatable::OnUpdate() {
    if (!IsPressedDown()) return;
    if (!MayClick())
        EndPress();
    else if (IsPointerInside())
        ClickIfDue();
}

void ButtonRepeatable::StartClick() {
    ButtonBase::StartClick();
    _timeLastClickFx = 0;
    _clicksCount = 0;
    _clickDelay = _startClicksDelay;
}

void ButtonRepeatable::ReleaseClick() {
    if (_clicksCount == 0 && IsPointerInside()) ClickIfDue(); // pressed and released between two frames
    Tweens::The().Kill(Host());
    EndPress();
}

void ButtonRepeatable::ClickIfDue() {
    const float delay = _clicksCount == 0 ? 0 : _clicksCount == 1 ? _secondClickDelay : _clickDelay;
    if (Now() < TimeLastClick() + static_cast<double>(delay)) return;
    ++_clicksCount;
    const float share = std::min(1.0f, static_cast<float>(_clicksCount) / static_cast<float>(_clicksForFinalDelay));
    _clickDelay = _clicksCount == 2 ? _startClicksDelay : std::lerp(_startClicksDelay, _finalClicksDelay, share);
    OnClickDetected();
}

void ButtonRepeatable::ShowClickAnimation() {
    Tweens::The().Kill(Host());
    Animate(Host(), &engine::SceneObject::Scale, &engine::SceneObject::SetScale, glm::vec3(clickScale), _clickDelay)
        .SetEase(Ease::Flash);
    if (Now() < _timeLastClickFx + static_cast<double>(_clickFxMinDelay)) return;
    _timeLastClickFx = Now();
    ButtonBase::ShowClickAnimation();
}

} // namespace game
