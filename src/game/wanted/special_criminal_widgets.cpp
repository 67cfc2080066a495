#include "game/wanted/special_criminal_widgets.h"

#include "engine/record/enum_names.h"
#include "engine/text/localization.h"
#include "framework/gamedata/static_records.h"
#include "framework/text/amounts.h"
#include "game/cards/cards_system.h"
#include "game/cases/criminal_cases_ui_settings.h"
#include "game/city/city_progress.h"
#include "game/city/districts.h"
#include "game/interrogation/confession_service.h"
#include "game/money/hourly_balance.h"
#include "game/money/money_utils.h"
#include "game/quests/gameplay_statistics.h"
#include "game/quests/quests.h"
#include "game/station/zone_controller.h"
#include "game/wanted/special_criminal_menu.h"
#include "game/wanted/special_criminals.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;

const ComponentType* const types[] = {
    &ComponentType::Of<CompletionBar>("CompletionBar"),
    &ComponentType::Of<SpecialCriminalInfoWidget>("SpecialCriminalInfoWidget"),
    &ComponentType::Of<SpecialCriminalRewardsWidget>("SpecialCriminalRewardsWidget"),
    &ComponentType::Of<SpecialCriminalQuestWidget>("SpecialCriminalQuestWidget"),
    &ComponentType::Of<SpecialCriminalNotRevealedWidget>("SpecialCriminalNotRevealedWidget"),
    &ComponentType::Of<SpecialCriminalRevealedWidget>("SpecialCriminalRevealedWidget"),
    &ComponentType::Of<SpecialCriminalArrestedWidget>("SpecialCriminalArrestedWidget"),
};

} // namespace

// The parts of a card

void CompletionBar::List(engine::Fields& f) {
    f("slider", slider)("fill", fill)("label", label)("inProgress", inProgress)("completed", completed);
}

void CompletionBar::Show(float share, std::string_view text) const {
    slider->SetValue(std::clamp(share, 0.0f, 1.0f));
    fill->SetColour(share >= 1 ? completed : inProgress);
    label->SetText(text);
}

void SpecialCriminalInfoWidget::List(engine::Fields& f) {
    f("portrait", portrait)("crimeIcon", crimeIcon);
    f("titleLabel", titleLabel)("subtitleLabel", subtitleLabel)("descriptionLabel", descriptionLabel);
}

void SpecialCriminalInfoWidget::SetData(const SpecialCriminalController& criminal) {
    portrait->SetSprite(criminal.GetAvatar());
    titleLabel->SetText(criminal.TextOf("_TITLE"));
    subtitleLabel->SetText(criminal.TextOf("_SUBTITLE"));
    descriptionLabel->SetText(criminal.TextOf("_DESCRIPTION"));
    const auto crime = engine::EnumValue<CriminalCaseType>(criminal.StaticModel().criminalCaseType);
    if (const auto* setup = crime ? _casesSettings->FindSetup(*crime) : nullptr) crimeIcon->SetSprite(setup->icon);
}

void SpecialCriminalRewardsWidget::List(engine::Fields& f) {
    f("gemsLabel", gemsLabel)("moneyLabel", moneyLabel)("fragmentsLabel", fragmentsLabel);
    f("gemsArea", gemsArea)("moneyArea", moneyArea)("fragmentsArea", fragmentsArea);
    f("moneyPerHourLabel", moneyPerHourLabel)("starArea", starArea)("starLabel", starLabel)("progressBar", progressBar);
}

void SpecialCriminalRewardsWidget::SetData(const SpecialCriminalController& criminal) {
    const auto show = [](auto& label, auto& area, int amount, const std::string& text) {
        if (label) label->SetText(text);
        if (area) area->SetActive(amount > 0);
    };
    const int gems = criminal.GetArrestReward("gems"), money = criminal.GetArrestReward("money"),
              fragments = criminal.GetArrestReward("fragments");
    show(gemsLabel, gemsArea, gems, ToDotSeparated(gems, "N0"));
    show(moneyLabel, moneyArea, money, MoneyUtils::ToReadableMoney(money));
    show(fragmentsLabel, fragmentsArea, fragments, ToDotSeparated(fragments, "N0"));
    const float stars = _cityProgressCalculatorService->StepsOfArrest();
    if (starArea) starArea->SetActive(stars > 0);
    if (starLabel) starLabel->SetText(engine::FillText("+{0:P0}", stars));
    const std::vector<ArrestStep> steps = criminal.Steps();
    const auto done = std::ranges::count_if(steps, &ArrestStep::isClaimed), total = std::ssize(steps);
    const double moneyPerHour = criminal.StaticModel().moneyGenerated * _cardsSystem->Factor("CRIMINALS_MONEY") *
                                _moneyMultiplierService->Multiplier();
    moneyPerHourLabel->SetText(
        engine::FillText(engine::Text("CM_PER_HOUR", "COMMON"), MoneyUtils::ToReadableMoneyDelta(moneyPerHour)));
    progressBar->Show(total > 0 ? static_cast<float>(done) / static_cast<float>(total) : 1,
                      fmt::format("{}/{}", done, total));
}

void SpecialCriminalQuestWidget::List(engine::Fields& f) {
    f("titleLabel", titleLabel)("descriptionLabel", descriptionLabel)("gemsLabel", gemsLabel);
    f("progressBar", progressBar)("completedArea", completedArea)("claimedPanel", claimedPanel);
    f("notClaimedPanel", notClaimedPanel)("claimButton", claimButton)("goalButton", goalButton);
}

void SpecialCriminalQuestWidget::InitializeInternal() {
    Use(*claimButton, On<&SpecialCriminalQuestWidget::OnClaimClicked>(*this));
    Use(*goalButton, On<&SpecialCriminalQuestWidget::OnGoalClicked>(*this));
}

void SpecialCriminalQuestWidget::SetData(SpecialCriminalController& criminal, int questIndex) {
    _criminal = criminal;
    _questIndex = questIndex;
    QuestController& quest = *criminal.progress.FindQuest(questIndex);
    quest.RefreshProgressAll();

    const QuestStaticModel& definition = quest.GetStaticModel();
    const QuestDynamicModel& progress = quest.GetDynamicModel();
    titleLabel->SetText(engine::Text(definition.id + "_TITLE", "QUESTS"));
    gemsLabel->SetText(ToDotSeparated(criminal.progress.CalculateReward(questIndex, "gems"), "N0"));
    const bool hasGoal = !definition.goal_parameter.empty() && !progress.progress.empty();
    if (hasGoal) {
        const std::string& goal = definition.goal_parameter[0];
        const std::string wait = quest.IsCompleted() ? "" : _confessionService->DescribeNext(goal);
        descriptionLabel->SetText(
            _statisticsService->GenerateStatisticRelatedGoalDescription(goal, definition.goal_value[0]) +
            DescribeOrigin() + wait);
        progressBar->Show(progress.progress[0], progress.visual_progress[0]);
    }
    const bool isClaimed = criminal.progress.IsQuestClaimed(questIndex);
    completedArea->SetActive(quest.IsCompleted());
    claimedPanel->SetActive(isClaimed);
    notClaimedPanel->SetActive(!isClaimed);
    claimButton->SetInteractable(quest.IsCompleted() && !isClaimed);
    goalButton->SetEnabled(!quest.IsCompleted()); // it leads nowhere any more
}

std::string SpecialCriminalQuestWidget::DescribeOrigin() const {
    const QuestController& quest = *_criminal->progress.FindQuest(_questIndex);
    const auto* district = _statisticsService->FindOrigin(quest.GetStaticModel().goal_parameter[0]);
    const bool isRare = district && district->model.number > 1; // around the station there is enough of everything else
    if (!isRare || quest.IsCompleted()) return "";
    return "\n" + engine::FillText(engine::Text("UI_CULPRITS_ORIGIN"), engine::Text(district->NameKey(), "DISTRICTS"));
}

void SpecialCriminalQuestWidget::OnClaimClicked() {
    claimButton->SetInteractable(false);
    if (_criminal) _listener->OnClaimQuestClicked(*_criminal, _questIndex);
}

void SpecialCriminalQuestWidget::OnGoalClicked() {
    const QuestController* quest = _criminal ? _criminal->progress.FindQuest(_questIndex) : nullptr;
    const auto* goals = quest ? &quest->GetStaticModel().goal_parameter : nullptr;
    if (goals && !goals->empty() && !quest->IsCompleted()) _listener->OnGoalClicked(goals->front());
}

// The cards

void SpecialCriminalBaseWidget::SetData(SpecialCriminalController& criminal) {
    SpecialCriminal = criminal;
}

void SpecialCriminalNotRevealedWidget::List(engine::Fields& f) {
    f("titleLabel", titleLabel)("descriptionLabel", descriptionLabel)("revealButton", revealButton);
}

void SpecialCriminalNotRevealedWidget::InitializeInternal() {
    Use(*revealButton, On<&SpecialCriminalNotRevealedWidget::OnRevealClicked>(*this));
}

void SpecialCriminalNotRevealedWidget::SetData(SpecialCriminalController& criminal) {
    SpecialCriminalBaseWidget::SetData(criminal);
    titleLabel->SetText(criminal.TextOf("_UNDETECTED_TITLE"));
    descriptionLabel->SetText(criminal.TextOf("_UNDETECTED_DESCRIPTION"));
    revealButton->SetPrice(criminal.StaticModel().revealMoneyCost);
}

void SpecialCriminalNotRevealedWidget::OnRevealClicked() {
    _listener->OnRevealCriminalButtonClicked(*SpecialCriminal);
}

void SpecialCriminalRevealedWidget::List(engine::Fields& f) {
    f("infoWidget", infoWidget)("rewardsWidget", rewardsWidget)("arrestButton", arrestButton);
    f("questsContainer", questsContainer)("questPrefab", questPrefab);
}

void SpecialCriminalRevealedWidget::InitializeInternal() {
    if (!_questsPool) _questsPool.emplace(questPrefab, *questsContainer, MAX_WIDGETS_PER_CRIMINAL);
    Use(*arrestButton, On<&SpecialCriminalRevealedWidget::OnArrestClicked>(*this));
}

void SpecialCriminalRevealedWidget::SetData(SpecialCriminalController& criminal) {
    SpecialCriminalBaseWidget::SetData(criminal);
    infoWidget->SetData(criminal);
    rewardsWidget->SetData(criminal);
    arrestButton->SetInteractable(criminal.progress.CanBeArrested());
    size_t shown = 0;
    for (int i = 0; i < criminal.progress.QuestsCount() && shown < MAX_WIDGETS_PER_CRIMINAL; ++i) {
        if (!criminal.progress.FindQuest(i)) continue; // claimed
        (shown < _quests.size() ? *_quests[shown] : AddQuest()).SetData(criminal, i);
        ++shown;
    }
    DespawnQuests(shown);
    questsContainer->SetActive(shown > 0);
}

SpecialCriminalQuestWidget& SpecialCriminalRevealedWidget::AddQuest() {
    SpecialCriminalQuestWidget& quest = _questsPool->Spawn();
    quest.Host().SetSiblingIndex(questsContainer->Children().size() - 1);
    quest.Initialize();
    return *_quests.emplace_back(quest);
}

void SpecialCriminalRevealedWidget::DespawnQuests(size_t kept) {
    for (; _quests.size() > kept; _quests.pop_back()) {
        _quests.back()->Dispose();
        _questsPool->Despawn(*_quests.back());
    }
}

void SpecialCriminalRevealedWidget::OnArrestClicked() {
    _listener->OnArrestCriminalButtonClicked(*SpecialCriminal);
}

void SpecialCriminalArrestedWidget::SetData(SpecialCriminalController& criminal) {
    SpecialCriminalBaseWidget::SetData(criminal);
    infoWidget->SetData(criminal);
}

} // namespace game
