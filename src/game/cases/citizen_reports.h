#pragma once

#include "game/cases/criminal_case_type.h"
#include "game/game_system.h"

namespace game {

class CityDistrictController;
class CitySystem;
class ZoneCitizenReportsDeskController;
class ZonesSystem;

/// Somebody calls. The telephone of a desk rings until it is answered, and the desk is taken until the call is over.
struct CitizenReport final : engine::Object {
    explicit CitizenReport(CriminalCaseType type) : CriminalCaseType(type) {}

    const game::CriminalCaseType CriminalCaseType;
    bool IsProcessing = false; ///< somebody listens
    bool IsProcessed = false;  ///< it is over
};

/// People call from each unlocked district, as often as its level says. Calls aren't saved.
class CitizenReportsService final : public engine::Object, public GamePart<CitizenReportsService> {
public:
    const std::vector<engine::Owned<CitizenReport>>& Reports() const { return reportsInScene; }

    void Dispose() override { reportsInScene.clear(); }
    void Tick(float deltaTime) override;

private:
    void Create(CityDistrictController& district, ZoneCitizenReportsDeskController& desk);

    std::vector<engine::Owned<CitizenReport>> reportsInScene;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<ITimeService> _timeService;
};

} // namespace game
