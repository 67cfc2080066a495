#include "framework/ui/parts/toggles.h"

#include "engine/canvas/layout.h"
#include "framework/ui/menu/ui_animations.h"

namespace game {
namespace {

using engine::CanvasGroup;
using engine::ComponentType;
using engine::Image;
using engine::LayoutElement;
using engine::On;
using engine::Rect;
using engine::Tweens;

constexpr float toggleDuration = 0.2f;

const auto& toggleSwitch = ComponentType::Of<ToggleSwitch>("ToggleSwitch");
const auto& toggleButton = ComponentType::Of<ToggleButton>("ToggleButton");
const auto& buttonToggle = ComponentType::Of<ButtonToggle>("ButtonToggle");
const auto& tabButton = ComponentType::Of<TabButton>("TabButton");
const auto& tabButtonsGroup = ComponentType::Of<TabButtonsGroup>("TabButtonsGroup");

} // namespace

// ToggleSwitch

void ToggleSwitch::List(engine::Fields& f) {
    f("duration", duration)("ease", ease)("_offTransform", _offTransform)("_onTransform", _onTransform);
}

void ToggleSwitch::Animate(bool value, bool immediate) {
    Rect& knob = *Host().GetRect();
    Tweens::The().Kill(knob);
    const glm::vec2 target = (value ? _onTransform : _offTransform)->Position();
    if (immediate)
        knob.SetPosition(target);
    else
        engine::Animate(knob, &Rect::Position, &Rect::SetPosition, target, duration).SetEase(ease);
}

// ToggleButton

void ToggleButton::List(engine::Fields& f) {
    f("_toogleSwitch", _toogleSwitch)("_onBackground", _onBackground);
    f("_backgroundAnimationDuration", _backgroundAnimationDuration);
}

void ToggleButton::OnPointerClick(engine::Pointer&) {
    _soundService->PlaySound(Sounds::Click);
    Toggle();
}

void ToggleButton::SwitchTo(bool value, bool immediate) {
    isOn = value;
    _toogleSwitch->Animate(value, immediate);
    Tweens::The().Kill(*_onBackground);
    const engine::Colour colour(1, 1, 1, value ? 1 : 0);
    if (immediate)
        _onBackground->SetColour(colour);
    else
        Animate(*_onBackground, &Image::Colour, &Image::SetColour, colour, _backgroundAnimationDuration)
            .OnComplete([this] { OnValueChanged.Raise(isOn); });
}

// TabButton

void TabButton::List(engine::Fields& f) {
    ButtonBase::List(f);
    f("_nonSelectedArea", _nonSelectedArea)("_selectedArea", _selectedArea)("_resizableArea", _resizableArea);
    f("_nonSelectedWidth", _nonSelectedWidth)("_selectedWidth", _selectedWidth);
}

void TabButton::Initialize() {
    onSelected.Clear();
    onDeselected.Clear();
    if (std::exchange(_isSelected, false)) PlayTransition();
}

void TabButton::Dispose() {
    onSelected.Clear();
    onDeselected.Clear();
}

void TabButton::OnClickDetected() {
    if (_isTransitioning || !IsInteractable() || _isSelected) return;
    Select();
    ButtonBase::OnClickDetected();
}

void TabButton::SetSelected(bool selected) {
    _isSelected = selected;
    PlayTransition();
    (selected ? onSelected : onDeselected).Raise(*this);
}

void TabButton::PlayTransition() {
    _transition.Complete();
    engine::CanvasGroup& appearing = _isSelected ? *_selectedArea : *_nonSelectedArea;
    engine::CanvasGroup& disappearing = _isSelected ? *_nonSelectedArea : *_selectedArea;
    const float from = _isSelected ? _nonSelectedWidth : _selectedWidth;
    const float to = _isSelected ? _selectedWidth : _nonSelectedWidth;
    const bool isInLayout = _resizableArea->Host().Get<engine::LayoutElement>() != nullptr;
    const auto resize = isInLayout ? UIAnimations::ResizeHorizontalLayout : UIAnimations::ResizeHorizontal;

    engine::Sequence sequence(*this);
    sequence.AppendCallback([this] { _isTransitioning = true; })
        .Append(UIAnimations::FadeIn(appearing))
        .Join(UIAnimations::FadeOut(disappearing))
        .Join(resize(*_resizableArea, from, to, UIAnimations::usualDuration))
        .AppendCallback([this] { _isTransitioning = false; });
    _transition = sequence;
}

// TabButtonsGroup

void TabButtonsGroup::Initialize() {
    _buttons.clear();
    onTabSelected.Clear();
    for (TabButton* button : Host().AllBelow<TabButton>(engine::Include::Inactive)) {
        _buttons.emplace_back(button);
        button->Initialize();
        button->onSelected.Add(On<&TabButtonsGroup::OnTabSelected>(*this));
    }
    Select(0);
}

void TabButtonsGroup::Dispose() {
    for (const auto& button : _buttons)
        if (button) button->Dispose();
}

void TabButtonsGroup::Select(int index) {
    if (index >= 0 && index < static_cast<int>(_buttons.size())) _buttons[static_cast<size_t>(index)]->Select();
}

int TabButtonsGroup::FindIndex(const TabButton& tabButton) const {
    const auto found = std::find(_buttons.begin(), _buttons.end(), &tabButton);
    return found == _buttons.end() ? -1 : static_cast<int>(found - _buttons.begin());
}

void TabButtonsGroup::OnTabSelected(TabButton& tab) {
    const auto lockOthers = [this, &tab](bool locks) {
        for (const auto& button : _buttons) {
            if (!button) continue;
            const bool isOther = button != &tab;
            button->SetInteractable(!isOther || !locks);
            if (isOther && locks && button->IsSelected()) button->Deselect();
        }
    };
    _change.Kill(); // it would deselect this one
    engine::Sequence change(*this);
    change.AppendCallback([lockOthers] { lockOthers(true); })
        .AppendInterval(UIAnimations::usualDuration)
        .AppendCallback([lockOthers] { lockOthers(false); });
    _change = change;
    _selectedTabButtonIndex = FindIndex(tab);
    if (_selectedTabButtonIndex != -1) onTabSelected.Raise(_selectedTabButtonIndex);
}

// ButtonToggle

void ButtonToggle::List(engine::Fields& f) {
    f("_element", _element)("_label", _label)("_icon", _icon)("_background", _background)("_nameGroup", _nameGroup);
    f("_audioSource", _audioSource);
    f("_normalSize", _normal.size)("_normalBackground", _normal.background);
    f("_normalBackgroundColor", _normal.backgroundColor)("_normalLabelColor", _normal.labelColor);
    f("_expandedSize", _expanded.size)("_expandedBackground", _expanded.background);
    f("_expandedBackgroundColor", _expanded.backgroundColor)("_expandedLabelColor", _expanded.labelColor);
}

void ButtonToggle::SubscribeToEvents() {
    UnSubscribeToEvents();
    Toggle().changed.Add(On<&ButtonToggle::OnValueChanged>(*this));
}

void ButtonToggle::UnSubscribeToEvents() {
    Toggle().changed.Remove(On<&ButtonToggle::OnValueChanged>(*this));
}

void ButtonToggle::OnValueChanged(bool selected) {
    selected ? PlaySelected() : PlayDeselected();
    if (_audioSource) _audioSource->Play();
    (selected ? onSelected : onDeselected).Raise(true);
}

engine::Sequence ButtonToggle::NewTransition() {
    _transition.Kill(); // the new one goes on from where it is
    engine::Sequence sequence(*this);
    _transition = sequence;
    return sequence;
}

void ButtonToggle::PlaySelected() {
    engine::Sequence sequence = NewTransition();
    sequence.Append(Animate(*_element, &LayoutElement::PreferredSize, &LayoutElement::SetPreferredSize, _expanded.size,
                            toggleDuration));
    sequence.InsertCallback(0, [this] { _background->SetSprite(_expanded.background); });
    ChangeColours(sequence, _expanded);
    if (_nameGroup)
        sequence.Insert(toggleDuration * 0.75f,
                        Animate(*_nameGroup, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 1, toggleDuration * 0.25f));
}

void ButtonToggle::PlayDeselected() {
    engine::Sequence sequence = NewTransition();
    if (_nameGroup)
        sequence.Append(Animate(*_nameGroup, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0, toggleDuration * 0.25f));
    ChangeColours(sequence, _normal);
    sequence.Insert(toggleDuration * 0.1f,
                    Animate(*_element, &LayoutElement::PreferredSize, &LayoutElement::SetPreferredSize, _normal.size,
                            toggleDuration * 0.9f));
    sequence.InsertCallback(toggleDuration * 0.9f, [this] { _background->SetSprite(_normal.background); });
}

void ButtonToggle::ChangeColours(engine::Sequence& sequence, const Look& look) {
    const auto change = [&sequence](engine::Graphic* graphic, const engine::Colour& colour) {
        if (!graphic) return;
        sequence.Insert(
            0, Animate(*graphic, &engine::Graphic::Colour, &engine::Graphic::SetColour, colour, toggleDuration));
    };
    change(_background.Get(), look.backgroundColor);
    change(_label.Get(), look.labelColor);
    change(_icon.Get(), look.labelColor);
}

} // namespace game
