#include "game/city/districts.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "engine/base/log.h"
#include "engine/record/enum_names.h"
#include "game/cards/cards_system.h"
#include "game/city/city_controller.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/quests/gameplay_statistics.h"
#include "game/save/city_records.h"

namespace game {
namespace {

/// The digits after the last underscore; 0 if there are none.
int NumberOf(const std::string& id) {
    const size_t digits = id.rfind('_') + 1; // 0 without an underscore
    int number = 0;
    std::from_chars(id.data() + digits, id.data() + id.size(), number);
    if (digits == 0 || number == 0) engine::log::Error("Unable to calculate index for city district {}", id);
    return digits == 0 ? 0 : number;
}

} // namespace

CityDistrictModel::CityDistrictModel(const CityDistrictStaticModel& staticModel)
    : id(staticModel.id),
      number(NumberOf(id)),
      staticModel(staticModel),
      criminalCaseTypes(ToCriminalCaseTypes(staticModel.crimeTypes)),
      level(staticModel.initialLevel) {}

double CityDistrictModel::GetUnlockCost(int ofLevel) const {
    return GetValueFromArray(staticModel.unlockCost, ofLevel - 1);
}
float CityDistrictModel::GetCitizensPerDay(int atLevel) const {
    return GetValueFromArray(staticModel.citizensPerDay, atLevel - 1);
}
float CityDistrictModel::GetCallsPerDay() const {
    return GetValueFromArray(staticModel.callsPerDay, level - 1);
}

bool CityDistrictController::IsEventDistrict() const {
    return model.staticModel.city == EVENT_CITY_LEVEL;
}

void CityDistrictController::Load(const CityDistrictSaveModel& saveModel) {
    _savedLevel = saveModel.level;
    model.level = std::clamp(_savedLevel, 0, model.MaxLevel());
}

CityDistrictSaveModel CityDistrictController::Save() const {
    return {model.id, std::max(model.level, _savedLevel)};
}

void CityDistrictController::LevelUp() {
    if (model.IsAtMaxLevel()) return;
    ++model.level;
    _statisticsService->OnCityDistrictLevelUp(*this);
}

double CityDistrictController::GetLevelUpCost(int level) const {
    const double reduction = _cardsSystem->SumBonuses("DISTRICT_COST_REDUCTION");
    return model.GetUnlockCost(level) * std::clamp(1 - reduction / 100, 0.0, 1.0);
}

// The districts of a city

CityDistrictsSubController::CityDistrictsSubController(CityController& city) : city(city) {}
CityDistrictsSubController::~CityDistrictsSubController() = default;

CityDistrictController* CityDistrictsSubController::FindCityDistrict(std::string_view id) const {
    const auto found = std::ranges::find_if(districts, [id](const auto& district) { return district->model.id == id; });
    return found == districts.end() ? nullptr : found->get();
}

CityDistrictController* CityDistrictsSubController::FindCityDistrict(int districtNumber) const {
    return FindCityDistrict(fmt::format("C{:02}_DISTRICT_{:02}", city.model.level, districtNumber));
}

int CityDistrictsSubController::FindCityDistrictNumber(const CityDistrictController& district) const {
    const auto found = std::ranges::find(districts, &district, [](const auto& owned) { return owned.get(); });
    return found == districts.end() ? -1 : static_cast<int>(found - districts.begin()) + 1;
}

void CityDistrictsSubController::CreateDistricts() {
    for (const auto& [id, record] : _gameStaticModel->districts)
        if (record.city == city.model.level) districts.push_back(_container->Make<CityDistrictController>(record));
    const RotatingEventController* event = _rotatingEvents->CurrentEvent();
    if (!event || !city.IsEventCity()) return;
    for (const auto& district : districts) {
        const auto crimes = event->Goals.GetCriminalCaseTypes(district->model.Index());
        if (!crimes.empty()) district->model.criminalCaseTypes = crimes;
    }
}

void CityDistrictsSubController::DestroyDistricts() {
    districts.clear();
    _recordsOfOthers.clear();
}

void CityDistrictsSubController::LoadPersistentData(const std::vector<CityDistrictSaveModel>& saveModels) {
    for (const CityDistrictSaveModel& saved : saveModels) {
        if (CityDistrictController* district = FindCityDistrict(saved.id))
            district->Load(saved);
        else
            _recordsOfOthers.push_back(saved);
    }
}

std::vector<CityDistrictSaveModel> CityDistrictsSubController::Save() const {
    std::vector<CityDistrictSaveModel> records = _recordsOfOthers;
    for (const auto& district : districts) records.push_back(district->Save());
    return records;
}

std::vector<CriminalCaseType> CityDistrictsSubController::GetUnlockedCriminalCaseTypes() const {
    std::vector<CriminalCaseType> types;
    for (const auto& district : districts) {
        if (!district->model.IsUnlocked()) continue;
        for (const CriminalCaseType type : district->model.criminalCaseTypes)
            if (std::ranges::find(types, type) == types.end()) types.push_back(type);
    }
    return types;
}

std::vector<const CriminalCaseStaticModel*> CityDistrictsSubController::GetUnlockedCriminalCases(
    const std::function<bool(const CriminalCaseStaticModel&)>& filter) const {
    std::vector<const CriminalCaseStaticModel*> cases;
    for (const auto& district : districts) {
        if (!district->model.IsUnlocked()) continue;
        for (const CriminalCaseStaticModel* record : CasesOf(*district))
            if (!filter || filter(*record)) cases.push_back(record);
    }
    return cases;
}

std::vector<CriminalCaseType> CityDistrictsSubController::GetUnlockedCriminalCaseTypesFromDistrict(
    int districtNumber) const {
    const CityDistrictController* district = FindCityDistrict(districtNumber);
    return district ? district->model.criminalCaseTypes : std::vector<CriminalCaseType>();
}

std::vector<const CriminalCaseStaticModel*> CityDistrictsSubController::GetUnlockedCriminalCasesFromDistrict(
    int districtNumber) const {
    const CityDistrictController* district = FindCityDistrict(districtNumber);
    return district ? CasesOf(*district) : std::vector<const CriminalCaseStaticModel*>();
}

std::vector<const CriminalCaseStaticModel*> CityDistrictsSubController::CasesOf(
    const CityDistrictController& district) const {
    const std::string ofCity = fmt::format("C{:02}_", city.model.level);
    std::vector<const CriminalCaseStaticModel*> cases;
    for (const CriminalCaseType crime : district.model.criminalCaseTypes)
        for (const auto& [id, record] : _gameStaticModel->criminalCases)
            if (id.starts_with(ofCity) && record.type == engine::EnumName(crime)) cases.push_back(&record);
    return cases;
}

} // namespace game
