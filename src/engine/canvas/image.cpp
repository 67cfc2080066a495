#include "engine/canvas/image.h"

#include "engine/canvas/painter.h"

namespace engine {
namespace {
const auto image = ComponentType::Of<Image>("Image");
} // namespace

void Image::List(Fields& f) {
    f("sprite", _sprite)("colour", _colour)("fill", _fillAmount)("keepsShape", _keepsShape);
    f("mirrored", _isMirrored)("grey", _isGrey)("hit", isHit);
}

void Image::SetSprite(const engine::Sprite& sprite) {
    if (sprite == _sprite) return;
    _sprite = sprite;
    if (Rect* rect = Host().GetRect()) rect->Refit();
}

void Image::Draw(Painter& painter) const {
    Box area = GetRect().Area();
    const Box part{{0, 0}, {_fillAmount, 1}};
    if (!_sprite) {
        painter.Fill({area.min, area.min + part.max * area.Size()}, _colour);
        return;
    }
    if (_keepsShape) {
        const glm::vec2 scale = area.Size() / _sprite.Size();
        const glm::vec2 half = _sprite.Size() * std::min(scale.x, scale.y) * 0.5f;
        area = {area.Middle() - half, area.Middle() + half};
    }
    painter.Picture(_sprite, area, {_colour, _isMirrored, _isGrey, part});
}

} // namespace engine
