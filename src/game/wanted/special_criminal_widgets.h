#pragma once

#include "engine/canvas/controls.h"
#include "framework/ui/parts/widget.h"
#include "framework/views/pools.h"
#include "game/money/money_button.h"

/// The cards of the wanted criminals, and what stands on them.
namespace game {

class CityProgressCalculatorService;
class ConfessionService;
class GameplayStatisticsService;
class MoneyMultiplierService;
class SpecialCriminalController;
class SpecialCriminalMenuController;
struct ICardsSystem;
struct CriminalCasesUISettings;

/// A bar that has another colour once it is full.
class CompletionBar final : public engine::Component {
public:
    /// The share may be below 0 or above 1.
    void Show(float share, std::string_view text) const;

    void List(engine::Fields& f) override;

private:
    engine::Ref<engine::Slider> slider;
    engine::Ref<engine::Image> fill;
    engine::Ref<engine::Label> label;
    engine::Colour inProgress, completed;
};

/// Who somebody is.
class SpecialCriminalInfoWidget final : public engine::Component {
public:
    void SetData(const SpecialCriminalController& criminal);

    void List(engine::Fields& f) override;

private:
    engine::Ref<engine::Image> portrait, crimeIcon;
    engine::Ref<engine::Label> titleLabel, subtitleLabel, descriptionLabel;
    engine::Injected<CriminalCasesUISettings> _casesSettings;
};

/// What an arrest brings, and how much is done for it.
class SpecialCriminalRewardsWidget final : public engine::Component {
public:
    void SetData(const SpecialCriminalController& criminal);

    void List(engine::Fields& f) override;

private:
    engine::Ref<engine::Label> gemsLabel, moneyLabel, fragmentsLabel, moneyPerHourLabel;
    engine::Ref<engine::SceneObject> gemsArea, moneyArea, fragmentsArea; // each only there if there is any of it
    engine::Ref<engine::SceneObject> starArea;                           // the same
    engine::Ref<engine::Label> starLabel;
    engine::Ref<CompletionBar> progressBar;
    engine::Injected<CityProgressCalculatorService> _cityProgressCalculatorService;
    engine::Injected<ICardsSystem> _cardsSystem;
    engine::Injected<MoneyMultiplierService> _moneyMultiplierService;
};

/// A quest of the chain.
class SpecialCriminalQuestWidget final : public BaseWidget {
public:
    void SetData(SpecialCriminalController& criminal, int questIndex);

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void OnClaimClicked();
    void OnGoalClicked();
    /// Where most of the culprits come from, if the goal counts rare ones.
    std::string DescribeOrigin() const;

    engine::Ref<engine::Label> titleLabel, descriptionLabel, gemsLabel;
    engine::Ref<CompletionBar> progressBar;
    engine::Ref<engine::SceneObject> completedArea, claimedPanel, notClaimedPanel;
    engine::Ref<ButtonBase> goalButton, claimButton;
    engine::Injected<GameplayStatisticsService> _statisticsService;
    engine::Injected<ConfessionService> _confessionService;
    engine::Injected<SpecialCriminalMenuController> _listener;
    engine::Ref<SpecialCriminalController> _criminal;
    int _questIndex = 0;
};

/// Somebody's card, in the form that goes with how much is known of them.
class SpecialCriminalBaseWidget : public BaseWidget {
public:
    /// Shows them as they are now.
    virtual void SetData(SpecialCriminalController& criminal);

protected:
    engine::Ref<SpecialCriminalController> SpecialCriminal;
    engine::Injected<SpecialCriminalMenuController> _listener;
};

/// Only the deeds are known. The file is opened for money.
class SpecialCriminalNotRevealedWidget final : public SpecialCriminalBaseWidget {
public:
    void SetData(SpecialCriminalController& criminal) override;

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void OnRevealClicked();

    engine::Ref<engine::Label> titleLabel, descriptionLabel;
    engine::Ref<MoneyButton> revealButton;
};

/// The file is open: the next quests of the chain, and the arrest.
class SpecialCriminalRevealedWidget final : public SpecialCriminalBaseWidget {
public:
    void SetData(SpecialCriminalController& criminal) override;

    void List(engine::Fields& f) override;

private:
    static constexpr size_t MAX_WIDGETS_PER_CRIMINAL = 3;

    void InitializeInternal() override;
    void DisposeInternal() override { DespawnQuests(0); }
    /// All but the first `kept`.
    void DespawnQuests(size_t kept);
    SpecialCriminalQuestWidget& AddQuest();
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
    void SetData(SpecialCriminalController& criminal) override;

    void List(engine::Fields& f) override { f("infoWidget", infoWidget); }

private:
    engine::Ref<SpecialCriminalInfoWidget> infoWidget;
};

} // namespace game
