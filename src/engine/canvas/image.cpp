#include "engine/canvas/image.h"

#include "engine/canvas/painter.h"

namespace engine {
namespace {
const auto image = ComponentType::Of<Image>("Image");
} // namespace

void Image::List(Fields& f) {
    f("sprite", _sprite)("colour", _colour)("fill", _fillAmount)("fillFrom", _fillFrom)("keepsShape", _keepsShape);
    f("mirrored", _isMirrored)("grey", _isGrey)("hit", isHit);
}

void Image::SetSprite(const engine::Sprite& sprite) {
    if (sprite == _sprite) return;
    _sprite = sprite;
    if (Rect* rect = Host().GetRect()) rect->Refit();
}

void Image::SetFillAmount(float amount) {
    amount = glm::clamp(amount, 0.0f, 1.0f);
    if (amount == _fillAmount) return;
    _fillAmount = amount;
    if (IsActive()) GetRect().Redraw();
}

void Image::SetGrey(bool isGrey) {
    if (isGrey == _isGrey) return;
    _isGrey = isGrey;
    if (IsActive()) GetRect().Redraw();
}

void Image::Draw(Painter& painter) const {
    Box area = GetRect().Area();
    Box part{{0, 0}, {1, 1}};
    switch (_fillFrom) {
        case Side::Left:
            part.max.x = _fillAmount;
            break;
        case Side::Right:
            part.min.x = 1 - _fillAmount;
            break;
        case Side::Bottom:
            part.max.y = _fillAmount;
            break;
        case Side::Top:
            part.min.y = 1 - _fillAmount;
            break;
    }
    if (!_sprite) {
        painter.Fill({area.min + part.min * area.Size(), area.min + part.max * area.Size()}, _colour);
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
