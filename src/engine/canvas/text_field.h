#pragma once

#include "engine/canvas/label.h"
#include "engine/input/pointer.h"
#include "engine/scene/template.h"

namespace engine {

/// A line of text that the player types. Typing begins with a touch on it, and ends with a touch elsewhere or with
/// Enter. Until then the field alone gets the keys.
class TextField final : public RectPart, public PointerListener {
public:
    const std::string& Text() const { return _text; }
    void SetText(std::string_view text);
    bool IsTyping() const { return _typed == this; }

    void List(Fields& f) override { f("label", _label)("caret", _caret); }
    void OnUpdate() override;
    void OnDisable() override { End(); }
    void OnPointerDown(Pointer&) override;

private:
    void Begin();
    void End();
    void Type(std::string_view letters);
    void Show();

    std::string _text;
    Ref<Label> _label;
    Ref<SceneObject> _caret; // shown while it is typed in
    bool _isTouched = false; // in this frame
    static inline Ref<TextField> _typed;
};

} // namespace engine
