#include "game/wanted/special_criminal.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/record/enum_names.h"
#include "engine/text/localization.h"
#include "framework/assets/assets.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/money/money_service.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/quests/gameplay_statistics.h"
#include "game/save/city_records.h"
#include "game/station/zone_cells.h"
#include "game/station/zones_system.h"
#include "game/wanted/special_criminal_events.h"

namespace game {
namespace {

namespace log = engine::log;

constexpr double connecting = 0.2; // seconds that the loading popup is seen at least

const auto specialCriminal = PeopleClass::Of<SpecialCriminalController>(PeopleKind::SpecialCriminal);

} // namespace

// The chain

const std::vector<std::string>& SpecialCriminalProgressSubController::StaticIds() const {
    static const std::vector<std::string> none;
    const auto* group = _gameStaticModel->questGroups.Find(criminal.StaticModel().questGroupStaticId);
    return group ? group->quests : none;
}

int SpecialCriminalProgressSubController::QuestsCount() const {
    return std::max(static_cast<int>(StaticIds().size()) - 1, 0);
}

int SpecialCriminalProgressSubController::ClaimedQuestsCount() const {
    int claimed = 0;
    for (int i = 0; i < QuestsCount(); ++i) claimed += IsQuestClaimed(i);
    return claimed;
}

QuestGroupController* SpecialCriminalProgressSubController::QuestGroup() const {
    return _questSystem->GetQuestGroup(criminal.StaticModel().questGroupStaticId);
}

const QuestStaticModel* SpecialCriminalProgressSubController::FindDefinition(int index) const {
    const auto& ids = StaticIds();
    const auto place = static_cast<size_t>(index);
    return place < ids.size() ? _gameStaticModel->quests.Find(ids[place]) : nullptr;
}

QuestController* SpecialCriminalProgressSubController::FindQuest(int index) const {
    const QuestStaticModel* definition = FindDefinition(index);
    const QuestGroupController* group = QuestGroup();
    if (definition && group)
        for (const auto& [id, quest] : group->Quests())
            if (&quest->GetStaticModel() == definition) return quest.get();
    return nullptr;
}

bool SpecialCriminalProgressSubController::IsQuestClaimed(int index) const {
    const QuestController* quest = FindQuest(index);
    return _claimedNow.contains(index) || (quest ? quest->GetDynamicModel().is_claimed : QuestGroup() != nullptr);
}

bool SpecialCriminalProgressSubController::IsQuestCompleted(int index) const {
    const QuestController* quest = FindQuest(index);
    return IsQuestClaimed(index) || (quest && quest->IsCompleted());
}

int SpecialCriminalProgressSubController::CalculateReward(int index, std::string_view resource) const {
    const QuestStaticModel* quest = FindDefinition(index);
    return quest ? RewardOf(*quest, resource) : 0;
}

// The criminal

void SpecialCriminalController::OnMade() {
    _staticModel = _gameStaticModel->specialCriminals.Find(Id());
    if (!_staticModel) throw std::invalid_argument(Id() + " isn't among the special criminals");
    if (_staticModel->cityLevel == EVENT_CITY_LEVEL) return; // a live event has goals in place of quests
    _isArrested = IsArrestClaimed();
    if (!progress.QuestGroup() && !_isArrested)
        log::Error("{} can't be chased: the server doesn't know {}", Id(), _staticModel->questGroupStaticId);
}

std::string SpecialCriminalController::TextOf(std::string_view what) const {
    return engine::Text(Id() + std::string(what), "CRIMINALS");
}

engine::Sprite SpecialCriminalController::GetAvatar() const {
    return _assetProvider->ProvideResourceByName("Quillan/UI/Icons/SpecialCriminals/" + Id());
}

std::vector<ArrestStep> SpecialCriminalController::Steps() const {
    std::vector<ArrestStep> steps;
    for (int i = 0; i < progress.QuestsCount(); ++i) {
        ArrestStep& step = steps.emplace_back();
        const QuestController* quest = progress.FindQuest(i);
        step.isClaimed = progress.IsQuestClaimed(i);
        if (!quest) continue;
        const QuestStaticModel& definition = quest->GetStaticModel();
        const bool hasGoal = !definition.goal_parameter.empty() && !definition.goal_value.empty();
        if (definition.resolved_at_server || !hasGoal) continue; // there is nothing to count here
        // The quest itself is measured anew, and told of, each game hour and when the player is back in the city.
        step.counter = definition.goal_parameter[0];
        step.amount =
            _statisticsService->GetStatisticValue(step.counter) - quest->GetDynamicModel().goal_start_amount.at(0);
        step.target = definition.goal_value[0];
    }
    return steps;
}

bool SpecialCriminalController::IsWaiting(int firstQuests) const {
    if (!IsDetected()) return false;
    if (!IsRevealed()) return _moneyService->Money() >= _staticModel->revealMoneyCost;
    if (progress.CanBeArrested()) return !IsArrested();
    for (int i = 0; i < std::min(firstQuests, progress.QuestsCount()); ++i)
        if (progress.IsQuestCompleted(i) && !progress.IsQuestClaimed(i)) return true;
    return false;
}

void SpecialCriminalController::Refresh() {
    if (!IsDetected() && IsSpecialCriminalDetected()) _listener->OnSpecialCriminalDetected(*this);
    if (IsArrested()) return SpawnInWorld();
    sentence.FreeCell();
    Slots.Dispose();
    DespawnFromWorld();
}

/// Their crime has been known in the city for some time, and the player has got somewhere with a quest of the chain.
bool SpecialCriminalController::IsSpecialCriminalDetected() const {
    const CityController* city = _citySystem->CurrentCity();
    const auto crime = engine::EnumValue<CriminalCaseType>(_staticModel->criminalCaseType);
    if (!city || !crime || std::ranges::count(city->districts.GetUnlockedCriminalCaseTypes(), *crime) == 0)
        return false;
    bool hasProgress = false;
    for (int i = 0; i < progress.QuestsCount(); ++i)
        if (const QuestController* quest = progress.FindQuest(i))
            hasProgress |= quest->MeanProgress() >= _staticModel->minProgressToDetect;
    const int64_t* unlocked = city->model.criminalCasesUnlocked.Find(_staticModel->criminalCaseType);
    return hasProgress && unlocked && *unlocked > 0 &&
           _timeService->RealTime() - *unlocked > _staticModel->minTimeToDetect;
}

// Their cell

ZoneCellController* SpecialCriminalController::FindCellToArrest() {
    const auto find = [this](const auto& passes) {
        return _zonesSystem->FindFirst<ZoneCellController>(
            [&](const ZoneCellController& cell) { return cell.IsSpecial() && passes(cell); });
    };
    if (ZoneCellController* own = sentence.Cell()) return own;
    ZoneCellController* cell =
        find([](const ZoneCellController& cell) { return cell.IsBuilt() && cell.CapacityLeft() > 0; });
    if (cell || !IsArrested()) return cell;
    cell = find([](const ZoneCellController& cell) { return !cell.IsBuilt(); });
    if (cell) cell->build.LevelUpInstantly();
    return cell;
}

void SpecialCriminalController::SpawnInWorldInternal() {
    CriminalController::SpawnInWorldInternal();
    View()->ShowPrefab(_staticModel->subType);
    ZoneCellController* cell = FindCellToArrest();
    if (!cell) return log::Error("Error spawning special criminal {} in world. No valid cell found", Id());
    sentence.AssignCell(*cell);
    const auto isFree = [](const SlotController& slot) { return slot.view && slot.IsFree(); };
    if (SlotController* slot = cell->slots.GetRandomSlot(isFree)) {
        Slots.AssignSlot(*slot);
        Navigation.Teleport(slot->view->Position(), slot->view->Rotation());
    }
    View()->Interior().ShowInsideMaterial();
    log::Info("#Criminals# Spawned special criminal {} in cell {}", Id(), cell->model.id);
}

// Rewards

engine::Flow<bool> SpecialCriminalController::Claim(int index) {
    const QuestController* quest = progress.FindQuest(index);
    if (!quest || progress.IsQuestClaimed(index)) co_return false;
    progress._claimedNow.insert(index);
    _listener->OnSpecialCriminalQuestClaimStart();
    const std::string id = quest->GetDynamicModel().id;
    co_await engine::Seconds(connecting);
    auto claim = _questSystem->Claim(_staticModel->questGroupStaticId, id); // goes on if the player leaves the city
    const bool isRewarded = co_await claim;
    progress._claimedNow.erase(index);
    if (!isRewarded) log::Warning("Quest claim failed. Reverting state in data.");
    co_return isRewarded;
}

engine::Flow<bool> SpecialCriminalController::ClaimQuestReward(int index) {
    const bool isRewarded = co_await Claim(index);
    _listener->OnSpecialCriminalQuestClaimFinished(*this).Detach();
    co_return isRewarded;
}

engine::Flow<> SpecialCriminalController::Arrest() {
    if (IsArrested() || !progress.CanBeArrested()) co_return;
    co_await Claim(progress.QuestsCount());
    _isArrested = true;
    _listener->OnSpecialCriminalArrestFinished(*this);
    _listener->OnSpecialCriminalQuestClaimFinished(*this).Detach();
}

// The saved game

bool SpecialCriminalController::IsArrestClaimed() const {
    return _staticModel->questGroupStaticId.empty() || (progress.QuestGroup() && !progress.GetArrestQuest());
}

SpecialCriminalSaveModel SpecialCriminalController::Save() const {
    SpecialCriminalSaveModel saved{Id(), Id(), _isRevealed, _isArrested, _isDetected};
    const auto& quests = progress.StaticIds();
    for (size_t i = 0; i < quests.size(); ++i)
        saved.questsClaimed.Set(quests[i], progress.IsQuestClaimed(static_cast<int>(i)));
    return saved;
}

/// The server knows more of the quests than the saved game does. It also rewards an arrest before the game is saved
/// again, or after: what is missing then is made good.
void SpecialCriminalController::Load(const SpecialCriminalSaveModel& saveModel) {
    _isDetected = saveModel.isDetected;
    _isRevealed = saveModel.isRevealed;
    if (_isArrested && !saveModel.isArrested)
        _moneyService->AddMoney(GetArrestReward("money"), SpecialCriminalEventsListener::ARREST_LABEL);
    const QuestController* arrest = progress.GetArrestQuest();
    if (!_isArrested && saveModel.isArrested && arrest)
        _questSystem->Claim(_staticModel->questGroupStaticId, arrest->GetDynamicModel().id).Detach();
    _isArrested |= saveModel.isArrested;
}

} // namespace game
