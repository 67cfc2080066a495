#include "engine/inject/installer.h"
#include "engine/reports.h"
#include "game/city/city_system.h"
#include "game/money/gems.h"
#include "game/money/money_service.h"
#include "game/money/resources.h"
#include "game/station/zone_controller.h"

/// What the station owns, for whoever plays without hands.
namespace game {
namespace {

using engine::Json;
using engine::On;

class EconomyReport final : public engine::Object, public engine::Initializable {
    void Initialize() override {
        auto& reports = engine::Reports::The();
        reports.Add("money", On<&EconomyReport::TellMoney>(*this));
        reports.Add("balance", On<&EconomyReport::TellBalance>(*this));
        reports.Add("income", On<&EconomyReport::TellIncome>(*this));
        reports.Add("gems", On<&EconomyReport::TellGems>(*this));
        reports.Add("resources", On<&EconomyReport::TellResources>(*this));
    }

    void TellMoney(Json& money) { money = _moneyService->Money(); }
    void TellBalance(Json& balance) { balance = _moneyService->Balance(); }
    /// Where an hour's money comes from and goes to. The sum of all parts is the balance.
    void TellIncome(Json& income) {
        const CityController* city = _citySystem->CurrentCity();
        if (!city) return;
        income["city"] = city->money.CalculateBaseIncome();
        for (const ZoneQuillanController* zone : city->zones.Zones()) {
            const int level = zone->model.level;
            const double money = zone->money.CalculateMoneyGenerated(level) - zone->money.CalculateMoneySpend(level);
            if (money != 0) income[zone->model.id] = money;
        }
    }
    void TellGems(Json& gems) { gems = _gemsService->Gems(); }
    void TellResources(Json& resources) {
        const auto tell = [](const ResourceService& resource) {
            return Json::Object{{"used", resource.ResourcesUsed()}, {"available", resource.ResourcesCapacity()}};
        };
        resources["energy"] = tell(*_energyService);
        resources["tech"] = tell(*_techService);
    }

    engine::Injected<CitySystem> _citySystem;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<IGemsService> _gemsService;
    engine::Injected<EnergyService> _energyService;
    engine::Injected<TechService> _techService;
};

const engine::Installer installer("EconomyReportInstaller", [](engine::Container& container) {
    container.Bind<EconomyReport>().To<EconomyReport>();
});

} // namespace
} // namespace game
