#pragma once

#include "engine/canvas/image.h"
#include "framework/ui/parts/button.h"
#include "framework/ui/parts/widget.h"

/// Marks on the HUD's buttons: there is something to do behind this one.
namespace game {

/// When a badge is seen. Stands beside it.
struct IBadgeConditional : engine::Component {
    virtual bool ShouldBadgeBeVisible() const = 0;
};

/// Remembers nothing: every refresh asks its condition anew. On a button that can't be used it stays hidden.
class AlertIndicator final : public BaseWidget {
public:
    void Refresh();

private:
    void InitializeInternal() override;

    engine::Ref<IBadgeConditional> _condition;
    engine::Ref<engine::Image> _image;
    engine::Ref<ButtonBase> _button;
};

} // namespace game
