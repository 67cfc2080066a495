#include "game/city/district_button.h"

#include "engine/scene/template.h"
#include "engine/tween/tween.h"

namespace game {
namespace {

using engine::Image;
using engine::Tweens;

constexpr float shownLock = 0.5f;
constexpr float selectedAlpha = 0.5f; // between this and full, once a second

const auto& districtButton = engine::ComponentType::Of<DistrictButton>("DistrictButton");

void ChangeAlpha(Image& image, float alpha) {
    image.SetColour(image.Colour().WithAlpha(alpha));
}

} // namespace

void DistrictButton::List(engine::Fields& f) {
    ButtonBase::List(f);
    f("districtId", districtId)("lockImage", lockImage)("offerImage", offerImage);
    f("selectionHighlight", selectionHighlight);
}

void DistrictButton::Select() {
    Tweens::The().Complete(*selectionHighlight);
    ChangeAlpha(*selectionHighlight, selectedAlpha);
    Tweens::The().Complete(Background());
    ChangeAlpha(Background(), 0);
    Animate(*selectionHighlight, &Image::Colour, &Image::SetColour, selectionHighlight->Colour().WithAlpha(1), 1)
        .SetEase(engine::Ease::Flash)
        .SetEndless();
    onSelected.Raise(*this);
}

void DistrictButton::Deselect() {
    Tweens::The().Complete(*selectionHighlight);
    ChangeAlpha(*selectionHighlight, 0);
    onDeselected.Raise(*this);
}

void DistrictButton::ShowAsLocked() {
    ChangeAlpha(*lockImage, shownLock);
}

void DistrictButton::ShowAsUnlocked() {
    ChangeAlpha(*lockImage, 0);
}

void DistrictButton::ShowOffer(bool isOffered) {
    offerImage->SetEnabled(isOffered);
}

} // namespace game
