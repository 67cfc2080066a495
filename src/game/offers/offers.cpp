#include "game/offers/offers.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/inject/installer.h"
#include "engine/record/enum_names.h"
#include "engine/reports.h"
#include "engine/text/localization.h"
#include "engine/text/numbers.h"
#include "framework/text/words.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/sound/sound_service.h"
#include "game/cards/cards_system.h"
#include "game/cases/criminal_cases_system.h"
#include "game/city/city_system.h"
#include "game/events/rotating_events.h"
#include "game/hud/ui_fx_service.h"
#include "game/lessons/tutorial.h"
#include "game/money/hourly_balance.h"
#include "game/money/money_utils.h"
#include "game/save/city_records.h"
#include "game/save/save_service.h"
#include "game/station/jobs/world_fx.h"
#include "game/station/zone_cells.h"
#include "game/station/zone_view.h"
#include "game/station/zones_system.h"

namespace game {

using engine::log::Info;

float PickBetween(const std::vector<float>& points) {
    const size_t last = points.size() - 1;
    const float place =
        std::min(engine::Random::The().Float(0, static_cast<float>(points.size())), static_cast<float>(last));
    const auto before = static_cast<size_t>(place);
    return std::lerp(points[before], points[std::min(before + 1, last)], place - static_cast<float>(before));
}

// OfferService

/// A city without a record has the first one's.
template <class Record>
const Record* OfferService::BeginWith(const GameStaticModel::Table<Record>& records, int cityLevel) {
    const std::string kind = ToUpper(_name);
    const Record* record = records.Find(fmt::format("C{:02}_{}", cityLevel, kind));
    if (!record) record = records.Find("C01_" + kind);
    if (record && (record->delay.empty() || record->reward.empty())) record = nullptr;
    _record = record;
    if (_stage == Stage::None) _timeElapsed = 0;
    if (!record) Dismiss(); // the visitor who came along from the last city
    return record;
}

void OfferService::Tick(float deltaTime) {
    if (!_record) return;
    if (_stage == Stage::Claimed) Dismiss();
    if (_stage == Stage::Dismissed) return Create();
    if (_stage == Stage::Available) return;
    const double before = std::exchange(_timeElapsed, _timeElapsed + deltaTime);
    if (_stage == Stage::None) {
        const bool isNewSecond = std::floor(_timeElapsed) > std::floor(before); // full cells may stay so for hours
        if (_timeElapsed >= _record->initialDelay && isNewSecond && CanCreateFirst()) Create();
    } else if (_timeElapsed >= _delay) {
        Enter(Stage::Available, "became available");
    }
}

void OfferService::Create() {
    Info("#{}# Creating new {}.", _name, ToLower(_name));
    _stage = Stage::Waiting;
    _timeElapsed = 0;
    _delay = PickBetween(_record->delay);
    Prepare();
}

bool OfferService::IsAvailable() const {
    return _stage == Stage::Available && !_rotatingEvents->IsTooLateHere();
}

/// The video can't be watched again, so it is saved at once.
void OfferService::Claim() {
    if (_stage != Stage::Available) return;
    Enter(Stage::Claimed, "claimed");
    Give();
    _saveService->SaveSoon();
}

void OfferService::Dismiss() {
    if (_stage != Stage::None && _stage != Stage::Dismissed) Enter(Stage::Dismissed, "dismissed");
}

void OfferService::Enter(Stage stage, const char* what) {
    _stage = stage;
    Info("#{0}# {0} {1}.", _name, what);
    _messageBus->Notify(OfferBusEvent());
}

// VipService

void VipService::Begin(int cityLevel) {
    BeginWith(_gameStaticModel->vip, cityLevel);
}

std::string VipService::DescribeReward() {
    _moneyReward = _moneyBalance->MoneyIncome() * PickReward() * _cardsSystem->Factor("VIP_MONEY");
    return MoneyUtils::ToReadableMoneyDelta(_moneyReward);
}

void VipService::Give() {
    _uiFxService->ShowMoneyExplosion();
    _uiFxService->AddMoneyAnimated(_moneyReward, glm::vec2(0), "VIP");
}

// TipService

void TipService::Begin(int cityLevel) {
    _tip = BeginWith(_gameStaticModel->tip, cityLevel);
}

std::vector<ZoneCellController*> TipService::Cells() const {
    return _zonesSystem->FindAll<ZoneCellController>(
        [](const ZoneCellController& cell) { return cell.IsBuilt() && !cell.IsSpecial(); });
}

bool TipService::CanCreateFirst() const {
    if (_tutorialService->IsAnyTutorialRunning()) return false; // its culprits would count as the first arrest
    int places = 0, taken = 0;
    for (const ZoneCellController* cell : Cells()) {
        places += cell->Capacity();
        taken += cell->Capacity() - cell->CapacityLeft();
    }
    return static_cast<float>(taken) < _tip->maxJailSpaceToPopUp * static_cast<float>(places);
}

/// Somebody always comes, also if there is no room for them.
void TipService::Prepare() {
    constexpr int withoutRoom = 2;
    int free = 0;
    for (const ZoneCellController* cell : Cells()) free += cell->CapacityLeft();
    const float share = std::clamp(PickReward() * _cardsSystem->Factor("VIDEO_CRIMINALS"), 0.0f, 1.0f);
    const int count = static_cast<int>(std::ceil(share * static_cast<float>(free)));
    _criminalsToRewardCount = count < 1 ? withoutRoom : count;
}

std::string TipService::DescribeReward() {
    return engine::FillText(engine::Text("UI_CRIMINALS_COUNT"), _criminalsToRewardCount);
}

void TipService::Give() {
    CityController* city = _citySystem->CurrentCity();
    const std::vector<CriminalCaseType> crimes = city->districts.GetUnlockedCriminalCaseTypes();
    const std::vector<ZoneCellController*> cells = Cells();
    if (crimes.empty() || cells.empty()) return;
    ZoneCellController* emptiest = nullptr;
    for (int i = 0; i < _criminalsToRewardCount; ++i) {
        const CriminalCaseType crime = *engine::Random::The().Any(crimes);
        const CriminalCaseStaticModel* file = _criminalCases->FindStaticModel(crime);
        CriminalCaseSaveModel investigated{std::string(engine::EnumName(crime)), {}};
        for (int level = 0; file && level < file->level; ++level)
            investigated.processedLevelsByZones.Set(level + 1, fmt::format("TIP_{:02}", level));
        emptiest = *std::ranges::max_element(cells, {}, &ZoneCellController::CapacityLeft);
        emptiest->SpawnCriminal(city->people, {"", investigated, 0});
    }
    _moneyBalance->CalculateMoneyBalance();
    _soundService->PlaySound("cell_door_close");
    ShowCulprits(*emptiest);
}

/// Else nobody sees what the advert was good for.
void TipService::ShowCulprits(const ZoneCellController& cell) const {
    constexpr float duration = 0.5f; // seconds
    if (!cell.View()) return;
    const ZoneZoomPoint place = cell.View()->ZoomPoint();
    _cameraService->CenterOn(place, duration, 0);
    _worldFxService->AddBuildEffect(place.position);
}

// Both

/// Visitors and informants live with the city. Only a visitor finds the player in the next one, too.
class OffersSystem final : public engine::Object, public CityPart<OffersSystem>, public GamePart<OffersSystem> {
    void OnMade() override { engine::Reports::The().Add("offers", engine::On<&OffersSystem::Report>(*this)); }
    void OnCityReady(CityController& city, const CitySaveModel*) override {
        _vip->Begin(city.Level());
        _tip->Begin(city.Level());
        _tip->Dismiss();
    }
    void Tick(float deltaTime) override {
        _vip->Tick(deltaTime);
        _tip->Tick(deltaTime);
    }
    void Report(engine::Json& offers) {
        offers["vip"] = std::string(engine::EnumName(_vip->CurrentStage()));
        offers["tip"] = std::string(engine::EnumName(_tip->CurrentStage()));
    }

    engine::Injected<VipService> _vip;
    engine::Injected<TipService> _tip;
};

namespace {
const engine::Installer installer("OffersInstaller", [](engine::Container& container) {
    container.Bind<VipService>().To<VipService>();
    container.Bind<TipService>().To<TipService>();
    container.Bind<CityPart<OffersSystem>, GamePart<OffersSystem>>().To<OffersSystem>();
});
} // namespace

} // namespace game
