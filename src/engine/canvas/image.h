#pragma once

#include "engine/canvas/graphic.h"
#include "engine/canvas/sprite.h"

namespace engine {

/// A picture that fills its rectangle, or a plain colour where there is none. One with borders keeps these as they are.
class Image final : public Graphic {
public:
    const engine::Sprite& Sprite() const { return _sprite; }
    void SetSprite(const engine::Sprite& sprite);

    /// How much of it is shown, from its left side on. One with borders is always shown whole.
    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float amount) { Change(_fillAmount, glm::clamp(amount, 0.0f, 1.0f)); }

    bool IsGrey() const { return _isGrey; }
    void SetGrey(bool isGrey) { Change(_isGrey, isGrey); }

    void List(Fields& f) override;
    void Draw(Painter& painter) const override;
    float WantedWidth() const override { return _sprite ? _sprite.Size().x : 0; }
    float WantedHeight(float) const override { return _sprite ? _sprite.Size().y : 0; }

private:
    engine::Sprite _sprite;
    float _fillAmount = 1;
    bool _keepsShape = false;
    bool _isMirrored = false;
    bool _isGrey = false;
};

} // namespace engine
