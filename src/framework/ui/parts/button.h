#pragma once

#include <optional>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/scroll_view.h"
#include "engine/input/pointer.h"
#include "engine/scene/template.h"
#include "engine/world/particles.h"
#include "framework/ui/sound/sound_service.h"

namespace game {

/// The button of every menu: it sinks in while pressed, clicks when released, with a sound, and has a disabled look.
class ButtonBase : public engine::Component, public engine::PointerListener {
public:
    engine::Event<> onClick;
    engine::Event<> onClickReleased; ///< it looks at rest again after a click
    engine::Event<> onRefused;       ///< pressed while it can't be used

    /// Once; again only after Dispose. Undoes an earlier SetInteractable(false).
    virtual void Initialize();
    virtual void Dispose() { _isInitialized = false; }

    bool IsInteractable() const override { return _isInteractable; }
    void SetInteractable(bool interactable);
    /// Whether the group of elements that it belongs to can be used.
    bool IsParentCanvasInteractable() const { return engine::CanvasGroup::LetsReact(Host()); }
    bool IsPressedDown() const { return _isPressedDown; }
    bool IsPointerInside() const { return _isPointerInside; }
    /// Seconds since the start at its last click.
    double TimeLastClick() const { return _timeLastClick; }

    void OnPointerDown(engine::Pointer& pointer) override;
    /// Clicks wherever the finger is by now, unless something took it over.
    void OnPointerUp(engine::Pointer& pointer) override;
    void OnPointerEnter(engine::Pointer& pointer) override;
    void OnPointerExit(engine::Pointer& pointer) override;
    /// Shakes its head: something is missing, or comes first.
    void OnRefused(engine::Pointer& pointer) override;

    void List(engine::Fields& f) override;
    void OnMade() override { FindLooks(); }
    void OnDisable() override;

protected:
    virtual void StartClick();
    virtual void ReleaseClick();
    /// The feedback for a click.
    virtual void ShowClickAnimation();
    virtual void OnClickDetected();
    /// Whether a press that ends now is a click.
    bool MayClick() const { return _isInteractable && IsParentCanvasInteractable(); }

    /// Ends the press without a click. The list around the button can be scrolled again.
    void EndPress();
    engine::Image& Background() const { return *_background; }

private:
    void FindLooks();

    engine::Ref<engine::Image> _background;         // the picture beside it, unless the file names another one
    engine::Sprite _enabledSprite, _disabledSprite; // the background's own and its grey sister, unless it names others
    /// A text on it, outlined in the button's deep tone: that goes grey, too.
    struct Caption {
        engine::Ref<engine::Label> label;
        engine::Colour outline;
    };
    std::vector<Caption> _captions;
    engine::Ref<engine::Particles> _onClickedFx;
    bool _useCustomSound = false;
    std::string _soundName;
    bool _isInteractable = true;

    engine::Injected<ISoundService> _soundService;
    /// A list of nothing but buttons could never be moved: there a finger that slides takes the press back.
    bool _letsScroll = false;
    engine::Ref<engine::ScrollView> _parentScroll; // stands still under a pressed button
    std::optional<engine::Colour> _originalColor;  // from its first press on
    bool _isInitialized = false;
    bool _isPressedDown = false;
    bool _isPointerInside = false;
    double _timeLastClick = 0;
};

/// A button that clicks again and again while it is held, ever faster.
class ButtonRepeatable final : public ButtonBase {
public:
    void List(engine::Fields& f) override;
    void OnUpdate() override;

protected:
    void StartClick() override;
    void ReleaseClick() override;
    void ShowClickAnimation() override;

private:
    void ClickIfDue();

    float _secondClickDelay = 0.5f; // seconds, as all delays
    float _startClicksDelay = 0.2f;
    float _finalClicksDelay = 0.05f;
    int _clicksForFinalDelay = 25;
    float _clickFxMinDelay = 0.07f;

    int _clicksCount = 0;
    float _clickDelay = 0;
    double _timeLastClickFx = 0;
};

} // namespace game
