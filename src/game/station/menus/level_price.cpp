#include "game/station/menus/level_price.h"

#include "engine/text/localization.h"
#include "engine/text/numbers.h"
#include "framework/text/amounts.h"
#include "framework/ui/menu/popups.h"
#include "game/money/money_service.h"
#include "game/money/money_utils.h"
#include "game/money/resources.h"
#include "game/station/zone_controller.h"

namespace game {
namespace {

const auto& levelPrice = engine::ComponentType::Of<LevelPrice>("LevelPrice");

} // namespace

void LevelPrice::List(engine::Fields& f) {
    f("needs", needs);
    f("lackingPlate", lackingPlate)("lackingLabel", lackingLabel);
}

void LevelPrice::OnMade() {
    for (Need& need : needs) {
        need.enoughPlate = need.plate->Colour();
        need.enoughLabel = need.label->Colour();
    }
    if (!needs.empty())
        needs[money].panel->GetAbove<ButtonBase>()->onRefused.Add(engine::On<&LevelPrice::TellWhatIsMissing>(*this));
}

void LevelPrice::Show(const ZoneQuillanController& zone) {
    const double cost = zone.money.CalculateBuildCost(zone.model.level + 1);
    const int moreEnergy = zone.model.EnergyForNextLevel(), moreTech = zone.model.TechForNextLevel();
    Show(money, cost > 0, MoneyUtils::ToReadablePrice(cost), _moneyService->Money() >= cost);
    Show(energy, moreEnergy > 0, ToDotSeparated(moreEnergy, "N0"), _energyService->HasEnough(moreEnergy));
    Show(tech, moreTech > 0, ToDotSeparated(moreTech, "N0"), _techService->HasEnough(moreTech));
    missing = !_energyService->HasEnough(moreEnergy) ? "ENERGY" : !_techService->HasEnough(moreTech) ? "TECH" : "";
}

void LevelPrice::TellWhatIsMissing() {
    if (missing.empty()) return;
    const std::string element = missing == "ENERGY" ? "ENERGYGENERATOR" : "SERVER";
    const std::string source =
        fmt::format("{} ({})", engine::Text(missing + "_NAME", "ZONES"), engine::Text(element + "_NAME", "ZONES"));
    _popup
        ->ShowMenu(engine::Text("UI_NO_" + missing + "_TITLE"),
                   engine::FillText(engine::Text("UI_NO_RESOURCE_MESSAGE"), source, engine::Text("UI_NAV_STATION")))
        .Detach();
}

void LevelPrice::Show(Kind kind, bool isNeeded, const std::string& amount, bool isEnough) const {
    if (kind >= needs.size()) return;
    const Need& need = needs[kind];
    need.panel->SetActive(isNeeded);
    need.label->SetText(amount);
    need.label->SetColour(isEnough ? need.enoughLabel : lackingLabel);
    need.plate->SetColour(isEnough ? need.enoughPlate : lackingPlate);
}

} // namespace game
