#pragma once

#include "engine/canvas/controls.h"
#include "kernel/assets/assets.h"
#include "kernel/views/pools.h"
#include "ui/buttons/button.h"
#include "ui/menu/widget.h"

/// The cards of the wanted criminals, and what stands on them.
namespace game {

class GameplayStatisticsService;
class MoneyService;
class SpecialCriminalController;
class SpecialCriminalMenuController;

/// Who they are.
class SpecialCriminalInfoWidget final : public BaseWidget {
public:
    void SetData(const SpecialCriminalController& criminal);

    void List(engine::Fields& f) override;

private:
    engine::Ref<engine::Image> portrait, crimeIcon;
    engine::Ref<engine::Label> titleLabel, subtitleLabel, descriptionLabel;
    engine::Injected<IAssetProvider> assetProvider;
};

/// What an arrest brings, and how far the chain is. Its icons may be wells with icon and label in them.
class SpecialCriminalRewardsWidget final : public BaseWidget {
public:
    void SetData(const SpecialCriminalController& criminal);

    void List(engine::Fields& f) override;

private:
    engine::Ref<engine::SceneObject> gemsIcon, moneyIcon, fragmentsIcon;
    engine::Ref<engine::Label> gemsLabel, moneyLabel, fragmentsLabel, moneyPerHourLabel, progressLabel;
    engine::Ref<engine::Slider> progressSlider;
    engine::Ref<engine::Image> progressFill;
    engine::Colour inProgressColour, completedColour;
};

/// A quest of the chain.
class SpecialCriminalQuestWidget final : public BaseWidget {
public:
    void SetData(SpecialCriminalController& criminal, int questIndex);
    /// Counts its goals anew.
    void Refresh();

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void OnClaimClicked();

    engine::Ref<engine::Label> titleLabel, descriptionLabel, gemsLabel, progressLabel;
    engine::Ref<engine::Slider> progressSlider;
    engine::Ref<engine::Image> progressFill;
    engine::Colour inProgressColour, completedColour;
    engine::Ref<engine::SceneObject> completedArea, claimedPanel, notClaimedPanel;
    engine::Ref<ButtonBase> claimButton;
    engine::Injected<GameplayStatisticsService> statisticsService;
    engine::Injected<SpecialCriminalMenuController> listener;
    engine::Ref<SpecialCriminalController> _criminal;
    int _questIndex = 0;
};

/// A criminal's card, in the form that goes with how much is known of them.
class SpecialCriminalBaseWidget : public BaseWidget {
public:
    void SetData(SpecialCriminalController& criminal);
    /// Its buttons can be used if there is enough money, or if all is done.
    virtual void Refresh() {}

protected:
    virtual void SetDataInternal() = 0;

    engine::Ref<SpecialCriminalController> SpecialCriminal;
    engine::Injected<SpecialCriminalMenuController> listener;
};

/// Only the deeds are known. The file is opened for money.
class SpecialCriminalNotRevealedWidget final : public SpecialCriminalBaseWidget {
public:
    void Refresh() override;

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void SetDataInternal() override;
    void OnRevealClicked();

    engine::Ref<engine::Label> titleLabel, descriptionLabel, priceLabel;
    engine::Ref<ButtonBase> revealButton;
    engine::Injected<MoneyService> moneyService;
};

/// The file is open: up to three quests, and the arrest.
class SpecialCriminalRevealedWidget final : public SpecialCriminalBaseWidget {
public:
    void Refresh() override;

    void List(engine::Fields& f) override;

private:
    static constexpr size_t MAX_WIDGETS_PER_CRIMINAL = 3;

    void InitializeInternal() override;
    void DisposeInternal() override;
    void SetDataInternal() override;
    void DespawnQuests();
    void OnArrestClicked();

    engine::Ref<SpecialCriminalInfoWidget> infoWidget;
    engine::Ref<SpecialCriminalRewardsWidget> rewardsWidget;
    engine::Ref<ButtonBase> arrestButton;
    engine::Ref<engine::SceneObject> questsContainer;
    engine::TemplateName questPrefab;
    std::optional<InternalPool<SpecialCriminalQuestWidget>> _questsPool;
    std::vector<engine::Ref<SpecialCriminalQuestWidget>> _quests;
};

/// They sit in a cell.
class SpecialCriminalArrestedWidget final : public SpecialCriminalBaseWidget {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void SetDataInternal() override;

    engine::Ref<SpecialCriminalInfoWidget> infoWidget;
};

} // namespace game
