#include "game/station/zone_cells.h"

#include <cmath>

#include "engine/record/enum_names.h"
#include "framework/ui/world/world_bars.h"
#include "game/cards/cards_system.h"
#include "game/people/city_people.h"
#include "game/people/criminal.h"
#include "game/save/city_records.h"

namespace game {
namespace {

/// From the cell's middle to its sign: to the left, whichever way the cell faces. There neither the city's bar, nor the
/// menu's arrows, nor a neighbour's sign covers it.
constexpr glm::vec3 overTheWall{-0.6f, 1, -1.2f};

} // namespace

ZoneCellController::~ZoneCellController() = default;

int ZoneCellController::Capacity(int level) const {
    const int places = model.GetWorkersCapacity(level);
    const float bonus = _cardsSystem->Bonus("EVENT_JAILER_01");
    return places + static_cast<int>(std::ceil(bonus / 100 * static_cast<float>(places)));
}

double ZoneCellController::CalculateMoneyGenerated() const {
    double money = 0;
    for (const CriminalController* criminal : criminalsInZone)
        money += criminal->model.quillanStaticModel.moneyGenerated;
    return money * MoneyFactor();
}

double ZoneCellController::MoneyFactor() const {
    return _cardsSystem->Factor("CRIMINALS_MONEY");
}

void ZoneCellController::Add(CriminalController& criminal) {
    criminalsInZone.push_back(&criminal);
    ShowSigns();
}

void ZoneCellController::Remove(const CriminalController& criminal) {
    std::erase(criminalsInZone, &criminal);
    ShowSigns();
}

void ZoneCellController::Tick(float deltaTime) {
    ZoneQuillanController::Tick(deltaTime);
    if (CapacityLeft() >= 0) return;
    const auto timeLeft = [](const CriminalController* criminal) {
        return criminal->sentence.SentenceRemainingGameTime();
    };
    std::vector<CriminalController*> sentenced = criminalsInZone;
    std::erase_if(sentenced, [](const CriminalController* criminal) { return !criminal->sentence.IsSentenced(); });
    if (!sentenced.empty()) (*std::ranges::min_element(sentenced, {}, timeLeft))->sentence.FinishSentence();
}

/// A special cell needs none: everybody sees whether somebody is there.
void ZoneCellController::ShowSigns() const {
    if (!View() || IsSpecial()) return;
    auto signs = View()->Host().AllBelow<CapacityDisplayer>(engine::Include::Inactive);
    if (signs.empty()) {
        engine::SceneObject& made = engine::Create("world/capacity", View()->Host());
        made.SetWorldPosition(View()->Host().WorldPosition() + overTheWall);
        signs.push_back(&made.Need<CapacityDisplayer>());
    }
    if (!IsBuilt()) return signs.front()->Hide();
    signs.front()->Show();
    signs.front()->SetValues(static_cast<int>(criminalsInZone.size()), Capacity());
}

void ZoneCellController::SpawnCriminals(CityPeopleSubController& people) {
    for (const CriminalSaveModel& saved : std::exchange(_savedCriminals, {})) SpawnCriminal(people, saved);
}

void ZoneCellController::SpawnCriminal(CityPeopleSubController& people, const CriminalSaveModel& saved) {
    const auto type = engine::EnumValue<CriminalCaseType>(saved.criminalCase ? saved.criminalCase->type : "");
    CriminalController* criminal = type ? people.CreateCriminal(*type) : nullptr;
    if (!criminal) return;
    criminal->SpawnInWorld();
    criminal->Load(saved);
    criminal->sentence.AssignCell(*this);
    const auto isPlace = [](const SlotController& slot) { return slot.Type() == SlotType::Vesk; };
    if (const SlotController* slot = slots.GetRandomSlot(isPlace))
        criminal->Navigation.Teleport(slot->view->Position(), slot->view->Rotation());
    // As if a squad had brought them
    criminal->SendEvent("ADDED_TO_GROUP");
    criminal->SendEvent("REMOVED_FROM_GROUP");
}

std::unique_ptr<ZoneQuillanSaveModel> ZoneCellController::CreateSaveModel() const {
    auto record = std::make_unique<ZoneCellSaveModel>();
    record->criminals = _savedCriminals;
    for (const CriminalController* criminal : criminalsInZone)
        if (criminal->criminalType != CriminalCaseType::Unknown) // wanted ones are the city's own
            record->criminals.push_back(criminal->Save());
    return record;
}

void ZoneCellController::LoadInternal(const ZoneQuillanSaveModel& saved) {
    if (const auto* cell = dynamic_cast<const ZoneCellSaveModel*>(&saved)) _savedCriminals = cell->criminals;
}

} // namespace game
