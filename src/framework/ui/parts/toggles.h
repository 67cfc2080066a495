#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/label.h"
#include "engine/canvas/layout.h"
#include "engine/sound/sound.h"
#include "engine/tween/tween.h"
#include "framework/ui/parts/button.h"

/// Switches and tabs.
namespace game {

/// The knob of a switch. Its two places are marked by things that stand beside it.
class ToggleSwitch final : public engine::Component {
public:
    void Animate(bool value, bool immediate);

    void List(engine::Fields& f) override;

private:
    float duration = 0.2f;
    engine::Ease ease = engine::Ease::OutQuad;
    engine::Ref<engine::Rect> _offTransform, _onTransform;
};

/// An on/off switch.
class ToggleButton final : public engine::Component, public engine::PointerListener {
public:
    bool isOn = false;
    /// After the animation of a change; a change without one is silent.
    engine::Event<bool> OnValueChanged;

    void Toggle() { SwitchTo(!isOn, false); }
    void SwitchTo(bool value, bool immediate);

    void OnPointerClick(engine::Pointer& pointer) override;
    void List(engine::Fields& f) override;

private:
    engine::Ref<ToggleSwitch> _toogleSwitch;
    engine::Ref<engine::Image> _onBackground;
    float _backgroundAnimationDuration = 0.2f;
    engine::Injected<ISoundService> _soundService;
};

/// The header of a page, wider while it is selected.
class TabButton final : public ButtonBase {
public:
    engine::Event<TabButton&> onSelected, onDeselected;

    void Initialize() override;
    void Dispose() override;
    void Select() { SetSelected(true); }
    void Deselect() { SetSelected(false); }
    bool IsSelected() const { return _isSelected; }
    bool IsTransitioning() const { return _isTransitioning; }

    void List(engine::Fields& f) override;

private:
    void OnClickDetected() override;
    void SetSelected(bool selected);
    void PlayTransition();

    engine::Ref<engine::CanvasGroup> _nonSelectedArea, _selectedArea, _resizableArea;
    float _nonSelectedWidth = 0, _selectedWidth = 0;
    engine::Tween _transition;
    bool _isSelected = false;
    bool _isTransitioning = false;
};

/// Exactly one of the tabs below it is selected. Right after a change the others can't be used.
class TabButtonsGroup final : public engine::Component {
public:
    engine::Event<int> onTabSelected;

    /// Removes all listeners, so add yours afterwards. Selects the first tab.
    void Initialize();
    void Dispose();
    void Select(int index);
    /// -1 if it isn't one of the group.
    int FindIndex(const TabButton& tabButton) const;
    int SelectedTabButtonIndex() const { return _selectedTabButtonIndex; }

private:
    void OnTabSelected(TabButton& tab);

    std::vector<engine::Ref<TabButton>> _buttons;
    engine::Tween _change;
    int _selectedTabButtonIndex = 0;
};

/// Makes the engine's toggle beside it grow and show its name while it is on.
class ButtonToggle final : public engine::Component {
public:
    engine::Event<bool> onSelected, onDeselected; ///< both are raised with true

    void Initialize() { SubscribeToEvents(); }
    void SubscribeToEvents();
    void UnSubscribeToEvents();
    engine::Toggle& Toggle() const { return Host().Need<engine::Toggle>(); }
    bool IsSelected() const { return Toggle().IsOn(); }
    void Select() { Toggle().SetOn(true); }
    void Deselect() { Toggle().SetOn(false); }

    void List(engine::Fields& f) override;

private:
    struct Look {
        glm::vec2 size{0}; ///< that it asks of its layout
        engine::Sprite background;
        engine::Colour backgroundColor, labelColor;
    };

    void OnStart() override { SubscribeToEvents(); }
    void OnValueChanged(bool selected);
    engine::Sequence NewTransition();
    void PlaySelected();
    void PlayDeselected();
    void ChangeColours(engine::Sequence& sequence, const Look& look);

    engine::Ref<engine::LayoutElement> _element;
    engine::Ref<engine::Label> _label;
    engine::Ref<engine::Image> _icon, _background;
    engine::Ref<engine::CanvasGroup> _nameGroup;
    engine::Ref<engine::AudioSource> _audioSource;
    Look _normal, _expanded;
    engine::Tween _transition;
};

} // namespace game
