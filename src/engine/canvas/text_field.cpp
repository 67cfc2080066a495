#include "engine/canvas/text_field.h"

#include "engine/base/parse.h"

namespace engine {
namespace {

const auto textField = ComponentType::Of<TextField>("TextField");

} // namespace

void TextField::SetText(std::string_view text) {
    if (text == _text) return;
    _text = text;
    Show();
}

void TextField::OnPointerDown(Pointer&) {
    _isTouched = true;
    if (!IsTyping()) Begin();
}

void TextField::Begin() {
    if (_typed) _typed->End();
    _typed = this;
    if (_caret) _caret->SetActive(true);
    Input::The().SetTyping(true);
    Show();
}

void TextField::End() {
    if (!IsTyping()) return;
    _typed = nullptr;
    if (_caret) _caret->SetActive(false);
    Input::The().SetTyping(false);
    Show();
}

void TextField::OnUpdate() {
    const bool isTouched = std::exchange(_isTouched, false);
    if (!IsTyping()) return;
    for (const InputEvent& event : Input::The().Events()) {
        if (event.kind == InputEvent::Kind::Down && !isTouched) return End();
        if (event.kind == InputEvent::Kind::Text) Type(event.text);
    }
}

void TextField::Type(std::string_view letters) {
    if (letters == "\n") return End();
    if (letters == "\b") {
        while (!_text.empty() && IsContinuationByte(_text.back())) _text.pop_back();
        if (!_text.empty()) _text.pop_back();
    } else {
        _text += letters;
    }
    Show();
}

/// While the player types, shows only the end of a text that is too long.
void TextField::Show() {
    if (!_label) return;
    _label->SetText(_text);
    for (size_t from = 0; IsTyping() && _label->IsCut() && from < _text.size();) {
        do ++from;
        while (from < _text.size() && IsContinuationByte(_text[from]));
        _label->SetText(std::string_view(_text).substr(from));
    }
}

} // namespace engine
