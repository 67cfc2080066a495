#include "game/cases/criminal_cases_system.h"

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/inject/installer.h"
#include "engine/reports.h"
#include "engine/scene/scenes.h"
#include "framework/text/words.h"
#include "game/cases/case_views.h"
#include "game/cases/citizen_reports.h"
#include "game/city/city_system.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/station/zone_controller.h"

namespace game {

const engine::Installer installer("CriminalCasesGameInstaller", [](engine::Container& container) {
    container.Bind<CriminalCasesSystem, GamePart<CriminalCasesSystem>>().To<CriminalCasesSystem>();
    container.Bind<CitizenReportsService, GamePart<CitizenReportsService>>().To<CitizenReportsService>();
    container.Bind<CriminalCaseViewsPool>().From(&engine::InScene<CriminalCaseViewsPool>);
    container.Bind<CriminalCaseOperationViewsPool>().From(&engine::InScene<CriminalCaseOperationViewsPool>);
    container.Bind<CriminalCaseProcessViewsPool>().From(&engine::InScene<CriminalCaseProcessViewsPool>);
});

void CriminalCasesSystem::OnMade() {
    engine::Reports::The().Add("cases", engine::On<&CriminalCasesSystem::Report>(*this));
}

/// Whatever was opened is solved, was dropped, lies somewhere or is in somebody's hands.
void CriminalCasesSystem::Report(engine::Json& report) {
    int solved = _solvedAndGone, inHand = 0;
    engine::Json& places = report["places"] = engine::Json::Object();
    for (const auto& [id, criminalCase] : _all) {
        const SlotController* slot = criminalCase->Storage.SlotStoredIn();
        if (criminalCase->model.IsCompleted())
            ++solved;
        else if (!slot)
            ++inHand;
        if (!slot) continue;
        engine::Json& level = places[slot->ownerZone.model.id][std::to_string(criminalCase->model.CurrentLevel())];
        level = level.As<int64_t>() ? *level.As<int64_t>() + 1 : 1;
    }
    report["opened"] = _lastGeneratedId;
    report["solved"] = solved;
    report["dropped"] = _dropped;
    report["inHand"] = inHand;
}

CriminalCaseController* CriminalCasesSystem::Create(CriminalCaseType type) {
    const CriminalCaseStaticModel* staticModel = FindStaticModel(type);
    if (!staticModel) {
        engine::log::Error("Failed to create model for criminal case. Static model for type {} not found.",
                           engine::EnumName(type));
        return nullptr;
    }
    const int id = ++_lastGeneratedId;
    engine::log::Info("Created criminal case {} of type {}", id, engine::EnumName(type));
    return (_all[id] = _container->Make<CriminalCaseController>(id, *staticModel)).get();
}

CriminalCaseController* CriminalCasesSystem::CreateRandom() {
    const bool isVandalism = engine::Random::The().Int(1, 3) == 2;
    return Create(isVandalism ? CriminalCaseType::Vandalism : CriminalCaseType::Traffic);
}

void CriminalCasesSystem::Remove(int id) {
    const CriminalCaseController* criminalCase = Find(id);
    if (criminalCase) ++(criminalCase->model.IsCompleted() ? _solvedAndGone : _dropped);
    Registry::Remove(id);
}

void CriminalCasesSystem::Dispose() {
    for (const auto& [id, criminalCase] : _all) Remove(id);
}

const CriminalCaseStaticModel* CriminalCasesSystem::FindStaticModel(CriminalCaseType type) const {
    const CityController* city = _citySystem->CurrentCity();
    if (!city) return nullptr;
    return _gameStaticModel->criminalCases.Find(
        fmt::format("C{:02}_{}", city->model.level, ToUpper(engine::EnumName(type))));
}

} // namespace game
