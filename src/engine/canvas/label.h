#pragma once

#include <limits>

#include "engine/canvas/graphic.h"
#include "engine/canvas/text_layout.h"

namespace engine {

struct Language;

/// A text in its rectangle. One that is too long shrinks down to three quarters, then ends in "…". Tags in it change
/// its look (text_layout.h), even if a player has typed them.
class Label final : public Graphic {
public:
    const std::string& Text() const { return _text; }
    void SetText(std::string_view text);
    void SetSize(float size);
    /// How many letters are seen, for texts that appear as they are spoken.
    int VisibleCharacters() const { return _visible; }
    void SetVisibleCharacters(int count) { Change(_visible, count); }

    const engine::Colour& OutlineColour() const { return _outlineColour; }
    void SetOutlineColour(const engine::Colour& colour) { Change(_outlineColour, colour); }

    /// Whether a line had to end in "…". Text fields and tests of translations ask.
    bool IsCut() const;

    void List(Fields& f) override;
    void Draw(Painter& painter) const override;
    float WantedWidth() const override;
    float WantedHeight(float width) const override;
    bool CanShrink() const override { return true; }
    Box Reach() const override;

private:
    void Arrange() const;

    std::string _text;
    const Language* _language = nullptr; // that its letters were chosen for
    float _size = 24;
    Tie _align = Tie::Middle;
    bool _wraps = false;
    float _outline = 0;
    engine::Colour _outlineColour{0, 0, 0};
    float _drop = 0;
    int _visible = std::numeric_limits<int>::max();

    mutable TextLayout _layout;
    mutable glm::vec2 _arrangedFor{-1};
};

} // namespace engine
