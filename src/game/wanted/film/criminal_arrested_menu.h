#pragma once

#include "framework/ui/menu/menu_controller.h"
#include "game/wanted/special_criminal_widgets.h"

/// The last picture of an arrest's film: who was caught, and what that brings. It only shows the reward; whoever
/// arrests them pays it.
namespace game {

/// Who was caught, and how.
class CriminalArrestedMenuInfoContent final : public engine::Component {
public:
    void SetData(const SpecialCriminalController& criminal);

    void List(engine::Fields& f) override {
        f("_criminalIcon", _criminalIcon)("_nameLabel", _nameLabel)("_caughtMessageLabel", _caughtMessageLabel);
    }

private:
    engine::Ref<engine::Image> _criminalIcon;
    engine::Ref<engine::Label> _nameLabel, _caughtMessageLabel;
};

/// The title lands alone and large; then it makes room for the rest.
class CriminalArrestedMenu final : public Menu {
public:
    static constexpr float TITLE_POS_Y = 452;         ///< above the middle, at rest
    static constexpr float TITLE_POS_Y_CENTERED = 80; ///< where it lands

    void SetData(const SpecialCriminalController& criminal);
    /// Called once, when it begins to disappear, however it was closed.
    std::function<void()> onClose;

    void List(engine::Fields& f) override;

private:
    engine::Tween ShowInternal() override;
    engine::Tween HideInternal() override;
    void ShowInstantlyInternal() override;
    void HideInstantlyInternal() override;
    void PreHide() override;
    std::array<engine::CanvasGroup*, 3> Groups() const { return {&*_title, &*_background, &*_content}; }

    engine::Ref<engine::CanvasGroup> _background, _title, _content;
    engine::Ref<CriminalArrestedMenuInfoContent> _infoContent;
    engine::Ref<SpecialCriminalRewardsWidget> _rewardsWidget;
};

class CriminalArrestedMenuController final : public MenuController<CriminalArrestedMenu> {
public:
    /// Whom it shows from now on.
    void SetCriminal(const SpecialCriminalController& criminal);
    /// Whoever waits for the end hears of it at once if the menu can't be opened.
    engine::Flow<> ShowCriminalArrestedMenu(std::function<void()> onClose);
};

} // namespace game
