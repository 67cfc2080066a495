#include "engine/canvas/label.h"

#include <cmath>

#include "engine/canvas/layout.h"
#include "engine/canvas/painter.h"
#include "engine/text/localization.h"

namespace engine {
namespace {

const auto label = ComponentType::Of<Label>("Label");

} // namespace

void Label::List(Fields& f) {
    f("text", _text)("size", _size)("colour", _colour)("align", _align)("wraps", _wraps);
    f("outline", _outline)("outlineColour", _outlineColour)("drop", _drop)("hit", isHit);
    if (f.IsReading()) SetText(std::exchange(_text, "\n"));
}

void Label::SetText(std::string_view text) {
    const Language& language = Localization::The().Current();
    if (text == _text && &language == _language) return;
    _text = text;
    _language = &language;
    Fonts::The().SetLanguage(language.code);
    _layout.SetText(_text);
    _arrangedFor = glm::vec2(-1);
    if (Rect* rect = Host().GetRect()) rect->Refit();
}

void Label::SetSize(float size) {
    if (std::exchange(_size, size) == size) return;
    _arrangedFor = glm::vec2(-1);
    GetRect().Refit();
}

float Label::WantedWidth() const {
    _arrangedFor = glm::vec2(-1);
    return std::ceil(_layout.Wanted(_size).x);
}

float Label::WantedHeight(float width) const {
    _arrangedFor = glm::vec2(-1);
    return _layout.Wanted(_size, _wraps ? std::max(width, 1.0f) : std::numeric_limits<float>::infinity()).y;
}

void Label::Arrange() const {
    const glm::vec2 room = GetRect().Size();
    if (room == _arrangedFor) return;
    _arrangedFor = room;
    _layout.Arrange(_size, glm::max(room, glm::vec2(1)), _wraps);
}

bool Label::IsCut() const {
    Arrange();
    for (const TextLayout::Line& line : _layout.Lines())
        if (line.isCut) return true;
    return false;
}

Box Label::Reach() const {
    return GetRect().Area().Grown(_outline + _drop + _size * 0.5f);
}

void Label::Draw(Painter& painter) const {
    if (_text.empty()) return;
    Arrange();
    const Box area = GetRect().Area();
    const glm::vec2 share = ShareBefore(_align);
    const float size = _layout.Size(), step = size * TextLayout::lineHeight;
    const float height = step * static_cast<float>(_layout.Lines().size());
    float middle = area.max.y - (area.Size().y - height) * share.y - step * 0.5f;
    const Painter::TextLook look{_colour, _outlineColour, _outline, _drop};
    for (const TextLayout::Line& line : _layout.Lines()) {
        const float x = area.min.x + (area.Size().x - line.width * size) * share.x;
        painter.Text(_layout, line, {x, middle - TextLayout::baseline * size}, look, static_cast<size_t>(_visible));
        middle -= step;
    }
}

} // namespace engine
