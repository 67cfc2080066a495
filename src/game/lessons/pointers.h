#pragma once

#include "engine/canvas/canvas.h"
#include "engine/scene/template.h"
#include "engine/tween/tween.h"

/// What shows the player where to tap.
namespace game {

class UISystem;
struct ICameraService;
struct ISelectService;

/// A hand over all menus.
class TutorialPointer final : public engine::Component {
public:
    /// It stands beside the element of this name for as long as that can be pressed, wherever that is by then, and
    /// waits out of sight while it can't. The offset counts in units of the interface.
    void ShowPointerOver(std::string element, const glm::vec2& offset = {});
    void Hide() { _element.clear(); }
    /// What it shows; empty while it is out of sight.
    std::string Element() const { return _isVisible ? _element : ""; }

    void List(engine::Fields& f) override { f("_pointer", _pointer); }
    void OnUpdate() override;

private:
    void ShowPointerAt(const glm::vec2& point);
    void SetVisible(bool isVisible);

    engine::Ref<engine::CanvasGroup> _pointer;
    std::string _element;
    glm::vec2 _offset{0};
    bool _isVisible = false;
    engine::Tween _change;
    double _restsUntil = 0;
};

/// An arrow that stands on its tip in the world, and goes along with whatever it shows; a tap on it counts for that.
/// Whoever looks elsewhere and does nothing more is brought back to it: all else may be locked.
class TutorialWorldPointer final : public engine::Component {
public:
    // Both are over when it has come or gone.

    engine::Tween Show(engine::SceneObject& element, const glm::vec3& offset);
    engine::Tween Hide();
    /// Over what it stands; null if it is hidden.
    engine::SceneObject* Element() const { return _element.Get(); }

    void List(engine::Fields& f) override { f("_pointer", _pointer); }
    void OnUpdate() override;

private:
    engine::Tween Change(const engine::Sequence& look);
    void KeepInView();

    engine::Ref<engine::CanvasGroup> _pointer;
    engine::Ref<engine::SceneObject> _element;
    glm::vec3 _offset{0};
    engine::Tween _change;
    glm::vec2 _place{0};    ///< of the element on the screen, by shares of it
    double _restsSince = 0; ///< out of sight, in the same place, with no menu open
    engine::Injected<ICameraService> _cameraService;
    engine::Injected<UISystem> _uiSystem;
    engine::Injected<ISelectService> _selectService;
};

} // namespace game
