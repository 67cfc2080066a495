#pragma once

#include "engine/canvas/image.h"
#include "framework/ui/parts/button.h"

namespace game {

/// A district on the map.
class DistrictButton final : public ButtonBase {
public:
    int districtId = 0;
    engine::Event<DistrictButton&> onClicked; ///< also while it looks locked
    engine::Event<DistrictButton&> onSelected, onDeselected;

    /// Others stay selected; the map takes care of them.
    void Select();
    void Deselect();
    void ShowAsLocked();
    void ShowAsUnlocked();
    /// A mark that it could be bought now.
    void ShowOffer(bool isOffered);

    void List(engine::Fields& f) override;

private:
    void OnClickDetected() override { onClicked.Raise(*this); }

    engine::Ref<engine::Image> lockImage, offerImage, selectionHighlight;
};

} // namespace game
