#include "game/events/event_widgets.h"

#include <algorithm>

#include "engine/text/localization.h"
#include "framework/text/amounts.h"
#include "framework/text/durations.h"
#include "framework/ui/menu/ui_animations.h"
#include "game/cards/cards_system.h"
#include "game/city/city_system.h"
#include "game/events/event_summary_menu.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/interrogation/confession_service.h"
#include "game/money/hourly_balance.h"
#include "game/money/money_utils.h"
#include "game/quests/gameplay_statistics.h"
#include "game/wanted/special_criminal_widgets.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;
using engine::Text;
using Goals = RotatingEventProgressSubController;
using Look = EventPortraitWidget::Look;

const ComponentType* const types[] = {
    &ComponentType::Of<EventPrizeWidget>("EventPrizeWidget"),
    &ComponentType::Of<EventPortraitWidget>("EventPortraitWidget"),
    &ComponentType::Of<EventSliderRewardWidget>("EventSliderRewardWidget"),
    &ComponentType::Of<EventCriminalWidget>("EventCriminalWidget"),
    &ComponentType::Of<EventRewardsWidget>("EventRewardsWidget"),
    &ComponentType::Of<EventCardRewardWidget>("EventCardRewardWidget"),
    &ComponentType::Of<EventBoosterWidget>("EventBoosterWidget"),
    &ComponentType::Of<EventCriminalQuestWidget>("EventCriminalQuestWidget"),
    &ComponentType::Of<EventCriminalEntryWidget>("EventCriminalEntryWidget"),
    &ComponentType::Of<EventCriminalsListWidget>("EventCriminalsListWidget"),
};

Look LookOf(const Goals& goals, int criminal) {
    if (!goals.IsCriminalRevealed(criminal)) return Look::NotRevealed;
    return goals.IsCriminalArrested(criminal) ? Look::Arrested : Look::NotArrested;
}

} // namespace

std::string TimeLeft(const RotatingEventController& event) {
    constexpr int parts = 2;
    return ToShortReadableTime(event.IsActive() ? event.TimeToFinish() : event.TimeToStart(), parts);
}

// Their parts

engine::Sprite RewardSpriteSettings::Find(std::string_view type, std::string_view internalId) const {
    engine::Sprite usual;
    for (const Reward& reward : rewards) {
        if (reward.type != type) continue;
        if (reward.internalId == internalId) return reward.sprite;
        if (reward.internalId.empty()) usual = reward.sprite;
    }
    return usual;
}

void EventPrizeWidget::SetData(const RotatingEventRewardStaticModel* prize) const {
    if (!prize) return;
    const engine::Sprite sprite = _sprites->Find(prize->type, prize->internalId);
    icon->SetSprite(sprite);
    icon->Host().SetActive(static_cast<bool>(sprite));
    amountLabel->SetText((prize->type == "Gems" ? "+" : "x") + ToDotSeparated(prize->amount, "N0"));
}

void EventPortraitWidget::List(engine::Fields& f) {
    f("frame", frame)("illustration", illustration)("question", question);
    f("notRevealedFrame", notRevealedFrame)("notRevealedFace", notRevealedFace);
    f("notArrestedFrame", notArrestedFrame)("arrestedFrame", arrestedFrame);
}

void EventPortraitWidget::SetData(const std::string& criminalId, Look look) const {
    const bool isRevealed = look != Look::NotRevealed;
    illustration->SetSprite(_assetProvider->ProvideResourceByName("Quillan/UI/Icons/SpecialCriminals/" + criminalId));
    illustration->SetColour(isRevealed ? engine::Colour() : notRevealedFace);
    frame->SetColour(!isRevealed ? notRevealedFrame : look == Look::Arrested ? arrestedFrame : notArrestedFrame);
    question->SetActive(!isRevealed);
}

void EventSliderRewardWidget::SetData(const RotatingEventController& event, int criminal) const {
    const Goals& goals = event.Goals;
    const bool isArrested = goals.IsCriminalArrested(criminal);
    portrait->SetData(goals.GetCriminalStaticId(criminal), isArrested ? Look::Arrested : Look::NotArrested);
    illustration->SetGrey(!isArrested);
    prize->SetData(goals.GetGoalReward(criminal, goals.GetArrestGoalIndex(criminal)));
}

// The reward track

void EventCriminalWidget::List(engine::Fields& f) {
    f("portrait", portrait)("prize", prize)("progressBar", progressBar)("stamp", stamp);
    f("progressFillDuration", progressFillDuration);
}

void EventCriminalWidget::SetData(const RotatingEventController& event, int criminal) {
    _event = event;
    _criminal = criminal;
    const Goals& goals = event.Goals;
    prize->SetData(goals.GetGoalReward(criminal, goals.GetArrestGoalIndex(criminal)));
    RefreshLook();
    ShowProgress(goals.GetCriminalProgress(criminal));
    stamp->Host().SetActive(goals.IsCriminalArrested(criminal));
}

void EventCriminalWidget::RefreshLook() const {
    portrait->SetData(_event->Goals.GetCriminalStaticId(_criminal), LookOf(_event->Goals, _criminal));
}

void EventCriminalWidget::ShowProgress(float progress) {
    _progress = progress;
    progressBar->Show(progress, {});
}

engine::Flow<> EventCriminalWidget::ShowAnimated() {
    if (!_event) co_return;
    const float progress = _event->Goals.GetCriminalProgress(_criminal);
    co_await engine::Animate(
        *this, [this] { return _progress; }, [this](float shown) { ShowProgress(shown); }, progress,
        std::max(progress - _progress, 0.0f) * progressFillDuration);
    if (!_event) co_return;
    RefreshLook();
    const bool isArrested = _event->Goals.IsCriminalArrested(_criminal);
    if (isArrested)
        co_await UIAnimations::BouncyScaleIn(*stamp);
    else if (stamp->Host().IsActiveSelf())
        co_await UIAnimations::BouncyScaleOut(*stamp);
}

void EventRewardsWidget::SetData(const RotatingEventController& event) const {
    int index = 0;
    for (EventCriminalWidget* criminal : Criminals())
        if (index < event.Goals.CriminalsCount()) criminal->SetData(event, index++);
}

engine::Flow<> EventRewardsWidget::ShowAnimated() const {
    std::vector<engine::Flow<>> shows;
    for (EventCriminalWidget* criminal : Criminals()) shows.push_back(criminal->ShowAnimated());
    for (auto& show : shows) co_await show;
}

engine::Flow<> EventRewardsWidget::RefreshCriminalProgressAnimated(int criminal) const {
    const auto criminals = Criminals();
    if (criminal >= 0 && criminal < std::ssize(criminals))
        co_await criminals[static_cast<size_t>(criminal)]->ShowAnimated();
}

// What else there is

void EventCardRewardWidget::List(engine::Fields& f) {
    f("nameLabel", nameLabel)("descriptionLabel", descriptionLabel)("bonusLabel", bonusLabel);
    f("picture", picture)("bonusIcon", bonusIcon);
}

void EventCardRewardWidget::SetData(const RotatingEventController& event) const {
    const CardController* card = _cardsSystem->Find(event.model.staticModel.premiumResearchReward);
    Host().SetActive(card != nullptr);
    if (!card) return;
    nameLabel->SetText(card->Name());
    descriptionLabel->SetText(card->IsAtMaxLevel() ? engine::Text("UI_CARD_COMPLETE") : card->Description());
    bonusLabel->SetText(card->GetFormattedBonus(std::max(card->Level(), 1)));
    picture->SetSprite(_assetProvider->ProvideResourceByName(card->PictureName()));
    bonusIcon->SetSprite(_assetProvider->ProvideResourceByName(card->BonusPictureName()));
}

void EventBoosterWidget::List(engine::Fields& f) {
    f("enabledContainer", enabledContainer)("disabledContainer", disabledContainer);
    f("cardPackButton", cardPackButton)("infoButton", infoButton);
}

void EventBoosterWidget::InitializeInternal() {
    Use(*cardPackButton, On<&EventSummaryMenuController::ShowCardPack>(*_listener));
    Use(*infoButton, On<&EventSummaryMenuController::ShowBoosterInfo>(*_listener));
}

void EventBoosterWidget::Refresh() const {
    const bool hasKey = _rotatingEvents->HasEventMasterKey();
    enabledContainer->SetActive(hasKey);
    disabledContainer->SetActive(!hasKey);
    cardPackButton->SetInteractable(!_rotatingEvents->IsTooLateHere()); // by then the shop has none any more
}

// The list

void EventCriminalQuestWidget::List(engine::Fields& f) {
    f("descriptionLabel", descriptionLabel)("moneyPerHourLabel", moneyPerHourLabel);
    f("progressBar", progressBar)("prize", prize)("button", button);
}

void EventCriminalQuestWidget::InitializeInternal() {
    if (button) Use(*button, On<&EventCriminalQuestWidget::OnButtonClicked>(*this));
}

void EventCriminalQuestWidget::SetData(const RotatingEventController& event, int criminal, int goal) {
    _event = event;
    _criminal = criminal;
    _goal = goal;
    const Goals& goals = event.Goals;
    const auto* record = _gameStaticModel->specialCriminals.Find(goals.GetCriminalStaticId(criminal));
    if (moneyPerHourLabel && record) {
        const CityController* city = _citySystem->FindCity(EVENT_CITY_LEVEL); // where they will sit
        const double moneyPerHour = record->moneyGenerated * _cardsSystem->Factor("CRIMINALS_MONEY") *
                                    _moneyMultiplierService->CalculateLastingMultiplier(city);
        moneyPerHourLabel->SetText(
            engine::FillText(Text("CM_PER_HOUR", "COMMON"), MoneyUtils::ToReadableMoneyDelta(moneyPerHour)));
    }
    if (prize) prize->SetData(goals.GetGoalReward(criminal, goal));
    Refresh();
}

void EventCriminalQuestWidget::Refresh() const {
    if (!_event) return;
    const Goals& goals = _event->Goals;
    const int target = goals.GetGoalTargetAmount(_criminal, _goal);
    const int amount = std::min(goals.GetGoalCurrentAmount(_criminal, _goal), target);
    const std::string_view type = goals.GetGoalType(_criminal, _goal);
    if (descriptionLabel)
        descriptionLabel->SetText(_statisticsService->GenerateStatisticRelatedGoalDescription(type, target) +
                                  (amount < target ? _confessionService->DescribeNext(type) : ""));
    if (progressBar) progressBar->Show(goals.GetGoalProgress(_criminal, _goal), fmt::format("{}/{}", amount, target));
    if (button) button->SetInteractable(IsClaimable());
}

bool EventCriminalQuestWidget::IsClaimable() const {
    return _event && _event->Goals.IsGoalClaimable(_criminal, _goal);
}

void EventCriminalQuestWidget::OnButtonClicked() {
    if (_event && _goal == _event->Goals.GetArrestGoalIndex(_criminal))
        _listener->OnArrestCriminalButtonClicked(_criminal);
    else
        _listener->OnClaimGoalButtonClicked(_criminal, _goal);
}

void EventCriminalEntryWidget::List(engine::Fields& f) {
    f("portrait", portrait)("nameLabel", nameLabel)("descriptionLabel", descriptionLabel);
    f("minionsLabel", minionsLabel)("goalsContainer", goalsContainer)("arrestQuest", arrestQuest);
    f("goalPrefab", goalPrefab)("completedGoalPrefab", completedGoalPrefab);
}

void EventCriminalEntryWidget::InitializeInternal() {
    if (arrestQuest) arrestQuest->Initialize();
}

void EventCriminalEntryWidget::SetData(const RotatingEventController& event, int criminal) {
    const Goals& goals = event.Goals;
    const std::string id = goals.GetCriminalStaticId(criminal);
    const bool isBoss = criminal == goals.GetBossIndex();
    const Look look = LookOf(goals, criminal);
    const bool isKnown = isBoss || look != Look::NotRevealed; // everybody knows the boss
    portrait->SetData(id, isKnown && look == Look::NotRevealed ? Look::NotArrested : look);
    nameLabel->SetText(Text(isKnown ? id + "_TITLE" : "UNKNOWN", "CRIMINALS"));
    if (descriptionLabel) {
        descriptionLabel->SetText(Text(id + "_DESCRIPTION", "CRIMINALS"));
        descriptionLabel->Host().SetActive(isKnown);
    }
    if (minionsLabel) {
        int arrested = 0;
        for (int minion = 0; minion < goals.GetBossIndex(); ++minion) arrested += goals.IsCriminalArrested(minion);
        minionsLabel->SetText(fmt::format("{}/{}", arrested, goals.GetBossIndex()));
    }
    RemoveGoals();
    if (goalsContainer && look != Look::NotRevealed) AddGoals(event, criminal);
    if (arrestQuest) arrestQuest->SetData(event, criminal, goals.GetArrestGoalIndex(criminal));
}

void EventCriminalEntryWidget::AddGoals(const RotatingEventController& event, int criminal) {
    for (int goal = 0; goal < event.Goals.GetArrestGoalIndex(criminal); ++goal) {
        const bool isClaimed = event.Goals.IsRewardClaimed(criminal, goal);
        engine::SceneObject& row = (isClaimed ? completedGoalPrefab : goalPrefab).Create(*goalsContainer);
        row.SetSiblingIndex(static_cast<size_t>(goal));
        auto& quest = *_goals.emplace_back(row.Need<EventCriminalQuestWidget>());
        quest.Initialize();
        quest.SetData(event, criminal, goal);
    }
}

void EventCriminalEntryWidget::RemoveGoals() {
    for (const auto& goal : std::exchange(_goals, {})) {
        goal->Dispose();
        goal->Host().Destroy();
    }
}

void EventCriminalsListWidget::List(engine::Fields& f) {
    f("minionPrefab", minionPrefab)("arrestedMinionPrefab", arrestedMinionPrefab);
    f("bossPrefab", bossPrefab)("arrestedBossPrefab", arrestedBossPrefab);
}

void EventCriminalsListWidget::SetData(const RotatingEventController& event) {
    RemoveEntries();
    for (int criminal = 0; criminal < event.Goals.CriminalsCount(); ++criminal) {
        const bool isBoss = criminal == event.Goals.GetBossIndex();
        const engine::TemplateName& prefab = event.Goals.IsCriminalArrested(criminal)
                                                 ? (isBoss ? arrestedBossPrefab : arrestedMinionPrefab)
                                                 : (isBoss ? bossPrefab : minionPrefab);
        auto& entry = *_entries.emplace_back(prefab.Create(Host()).Need<EventCriminalEntryWidget>());
        entry.Initialize();
        entry.SetData(event, criminal);
    }
}

void EventCriminalsListWidget::RemoveEntries() {
    for (const auto& entry : std::exchange(_entries, {})) {
        if (!entry) continue;
        entry->Dispose();
        entry->Host().Destroy();
    }
}

} // namespace game
