#include "game/special_workers/special_workers_system.h"

#include <algorithm>
#include <charconv>

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/inject/installer.h"
#include "engine/machine/call.h"
#include "engine/record/enum_names.h"
#include "engine/reports.h"
#include "game/adverts/video_button.h"
#include "game/cards/cards_system.h"
#include "game/city/city_system.h"
#include "game/money/hourly_balance.h"
#include "game/money/increase_income_menu.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/workers/worker.h"
#include "game/save/game_save_model.h"
#include "game/save/save_service.h"
#include "game/shop/shop_service.h"
#include "game/station/zones_system.h"

namespace game {
namespace {

const engine::Installer installer("SpecialWorkersModuleInstaller", [](engine::Container& container) {
    container
        .Bind<SpecialWorkersSystem, ISpecialWorkersSystem, GamePart<ISpecialWorkersSystem>,
              CityPart<SpecialWorkersSystem>>()
        .To<SpecialWorkersSystem>();
});

/// 50 in "50money". 0 if there is none.
int NumberBefore(std::string_view word, std::string_view text) {
    const std::string_view before = text.substr(0, text.find(word));
    const size_t digits = before.find_last_not_of("0123456789") + 1; // 0 if there is nothing else
    int number = 0;
    if (before.size() < text.size()) std::from_chars(before.data() + digits, before.data() + before.size(), number);
    return number;
}

/// One of those that are free. Null if there is none.
SlotController* FindPlace(const ZonesSystem& zones, SlotType type, std::string_view department) {
    std::vector<SlotController*> places;
    const auto isThere = [department](const ZoneQuillanController& zone) {
        return zone.IsDepartment() && zone.IsBuilt() &&
               (department.empty() || zone.Is(department) || zone.model.quillanStaticModel.category == department);
    };
    const auto isFree = [type](const SlotController& slot) { return slot.IsFree() && slot.Type() == type; };
    for (const ZoneQuillanController* zone : zones.FindAll(isThere))
        std::ranges::copy(zone->slots.FindSlots(isFree), std::back_inserter(places));
    return places.empty() ? nullptr : *engine::Random::The().Any(places);
}

/// At home. Somebody whose department isn't built yet waits where visitors do, or wherever there is room.
SlotController* FindPlace(const ZonesSystem& zones, const PeopleType& who) {
    SlotController* place = FindPlace(zones, who.place, who.department);
    if (!place) place = FindPlace(zones, SlotType::Vesk, engine::EnumName(Purpose::Visits));
    return place ? place : FindPlace(zones, SlotType::Vesk, "");
}

const auto refresh = engine::ActionType::Of<engine::Call<&ISpecialWorkersSystem::Refresh>>("SpecialWorkersRefreshAll");

} // namespace

SpecialWorkerModel::SpecialWorkerModel(const SpecialWorkerStaticModel& staticModel) : staticModel(staticModel) {
    const std::string &type = staticModel.type, &subType = staticModel.subType;
    if (type == "Money") moneyMultiplier = static_cast<float>(NumberBefore("money", subType) + 100) / 100;
    if (type == "Offline") offlineHours = NumberBefore("hour", subType);
    keepsAdsAway = type == "NoAds";
}

bool SpecialWorkerModel::WorksIn(const CityController& city) const {
    return isUnlocked && (!city.IsEventCity() || (moneyMultiplier == 1 && offlineHours == 0));
}

bool ISpecialWorkersSystem::IsHired(std::string_view id) const {
    return std::ranges::any_of(SpecialWorkers(), [id](const SpecialWorkerModel& worker) {
        return worker.isUnlocked && worker.staticModel.id == id;
    });
}

bool ISpecialWorkersSystem::IsAnyLocked(std::string_view type) const {
    return std::ranges::any_of(SpecialWorkers(), [type](const SpecialWorkerModel& worker) {
        return !worker.isUnlocked && worker.staticModel.type == type;
    });
}

void SpecialWorkersSystem::OnMade() {
    engine::Reports::The().Add("staff", engine::On<&SpecialWorkersSystem::Report>(*this));
}

void SpecialWorkersSystem::Initialize() {
    for (const auto& [id, record] : _gameStaticModel->specialWorkers) {
        const SpecialWorkerSaveModel* saved = _saveService->SaveModel().specialWorkers.Find(id);
        _workers.emplace_back(record).isUnlocked = saved && saved->isUnlocked;
    }
}

void SpecialWorkersSystem::Hire(std::string_view id) {
    const auto worker = std::ranges::find(_workers, id, [](const auto& each) { return each.staticModel.id; });
    if (worker == _workers.end()) return;
    worker->isUnlocked = true;
    Refresh();
}

void SpecialWorkersSystem::Refresh() {
    const CityController* city = _citySystem->CurrentCity();
    for (SpecialWorkerModel& worker : _workers) {
        worker.isUnlocked = worker.isUnlocked || IsGranted(worker.staticModel);
        if (!worker.isUnlocked) continue;
        if (worker.moneyMultiplier > 1)
            _incomeBonusWidget->AddSpecialWorkerBonus(worker.staticModel.id, worker.moneyMultiplier);
        if (worker.person) {
            worker.person->Speed.Refresh();
            worker.person->TransportPoints.RefreshPoints();
        } else if (city && worker.WorksIn(*city)) {
            worker.person = Spawn(worker.staticModel);
        }
    }
    _messageBus->Notify(AdvertsBusEvent());
    _moneyBalanceService->CalculateMoneyBalance();
}

/// By something that was bought, or by their card.
bool SpecialWorkersSystem::IsGranted(const SpecialWorkerStaticModel& worker) const {
    const auto isBought = [this](const std::string& product) { return _shopService->HasPurchased(product); };
    const CardController* card = worker.unlockedByCard.empty() ? nullptr : _cardsSystem->Find(worker.id);
    return (card && card->IsUnlocked()) || std::ranges::any_of(worker.unlockedByInApps, isBought);
}

WorkerController* SpecialWorkersSystem::Spawn(const SpecialWorkerStaticModel& worker) {
    auto* person = dynamic_cast<WorkerController*>(_peopleSystem->Create(worker.id));
    if (!person) return nullptr;
    person->SpawnInWorld();
    if (person->View()) person->View()->ShowPrefab(worker.subType);
    person->TransportPoints.RefreshPoints();
    SlotController* place = FindPlace(*_zonesSystem, person->model.type);
    if (!place) {
        engine::log::Error("No point found to spawn special worker {}", worker.id);
        person->Navigation.Teleport(glm::vec3(0), {1, 0, 0, 0});
        return person;
    }
    person->Slots.AssignSlot(*place);
    person->SetVariable("ZoneId", place->ownerZone.model.id);
    person->SetVariable("Spot", place->ownerZone.model.id);
    person->SetVariable("SpotSlot", place->id);
    person->Navigation.Teleport(place->view->Position(), place->view->Rotation());
    return person;
}

void SpecialWorkersSystem::OnCityLeft() {
    for (const SpecialWorkerModel& worker : _workers)
        if (worker.person) _peopleSystem->Remove(worker.person->model.id);
}

void SpecialWorkersSystem::Report(engine::Json& staff) {
    staff = engine::Json::Object();
    for (const SpecialWorkerModel& worker : _workers)
        staff[worker.staticModel.id] =
            engine::Json::Object{{"owned", worker.isUnlocked}, {"isInCity", static_cast<bool>(worker.person)}};
}

} // namespace game
