#pragma once

#include "engine/record/json.h"
#include "game/city/city_events.h"
#include "game/game_system.h"
#include "game/gamedata/records.h"

/// Staff of whom there is one each. They are hired for good, in the shop or by their card, and go along to every city.
namespace game {

class CardsSystem;
class CitySystem;
class MiniX2Widget;
class MoneyBalanceCalculatorService;
class PeopleSystem;
class QuillanGameStaticModel;
class WorkerController;
class ZonesSystem;
struct ISaveService;
struct IShopService;

/// What one of them is good for. Their cards say how much faster they and others work.
struct SpecialWorkerModel {
    explicit SpecialWorkerModel(const SpecialWorkerStaticModel& staticModel);

    const SpecialWorkerStaticModel& staticModel;
    float moneyMultiplier = 1; ///< of the income
    int offlineHours = 0;      ///< how much longer the station goes on without the player
    bool keepsAdsAway = false;
    bool isUnlocked = false;              ///< hired
    engine::Ref<WorkerController> person; ///< who stands in the station; null: they don't work in this city

    /// Hired, and of use there. In the live event's city, staff doesn't raise the income or the limit of absences: the
    /// event's key does that there.
    bool WorksIn(const CityController& city) const;
};

struct ISpecialWorkersSystem {
    virtual ~ISpecialWorkersSystem() = default;
    /// All there are, hired or not, in the order of the game data.
    virtual const std::vector<SpecialWorkerModel>& SpecialWorkers() const = 0;
    /// To be called when something was bought or a card has come: whoever is hired now stands in the station.
    virtual void Refresh() = 0;

    bool IsHired(std::string_view id) const;
    /// "Offline" or "Money": the shop has somebody more of this kind.
    bool IsAnyLocked(std::string_view type) const;
};

class SpecialWorkersSystem final : public engine::Object,
                                   public ISpecialWorkersSystem,
                                   public GamePart<ISpecialWorkersSystem>,
                                   public CityPart<SpecialWorkersSystem> {
public:
    const std::vector<SpecialWorkerModel>& SpecialWorkers() const override { return _workers; }
    void Refresh() override;
    /// For good, whatever the store and the cards say. Nothing happens if there is nobody of that id.
    void Hire(std::string_view id);

    /// With those who were hired in the saved game.
    void Initialize() override;
    void Dispose() override { _workers.clear(); }
    void OnCityReady(CityController&, const CitySaveModel*) override { Refresh(); }
    void OnCityLeft() override;

private:
    void OnMade() override;
    void Report(engine::Json& staff);
    bool IsGranted(const SpecialWorkerStaticModel& worker) const;
    WorkerController* Spawn(const SpecialWorkerStaticModel& worker);

    std::vector<SpecialWorkerModel> _workers;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<ISaveService> _saveService;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<PeopleSystem> _peopleSystem;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<CardsSystem> _cardsSystem;
    engine::Injected<MoneyBalanceCalculatorService> _moneyBalanceService;
    engine::Injected<IShopService> _shopService;
    engine::Injected<MiniX2Widget> _incomeBonusWidget;
    engine::Injected<IMessageBus> _messageBus;
};

} // namespace game
