#pragma once

#include "game/station/zone_controller.h"

namespace game {

class CityPeopleSubController;
class CriminalController;
struct CriminalSaveModel;

/// Where criminals serve their time. While they sit there they earn money.
class ZoneCellController final : public ZoneQuillanController {
public:
    using ZoneQuillanController::ZoneQuillanController;
    ~ZoneCellController() override;

    /// For wanted criminals, who are the city's own.
    bool IsSpecial() const { return ZoneType() == "CellSpecial"; }
    /// In the order in which they came.
    std::vector<CriminalController*> CriminalsInside() const { return criminalsInZone; }
    int Capacity(int level) const;
    int Capacity() const { return Capacity(model.level); }
    /// Below 0 if there are too many.
    int CapacityLeft() const { return Capacity() - static_cast<int>(criminalsInZone.size()); }
    /// In a game hour.
    double CalculateMoneyGenerated() const;
    /// What cards multiply that by.
    double MoneyFactor() const;

    // Their sentence calls these

    void Add(CriminalController& criminal);
    void Remove(const CriminalController& criminal);

    /// If there are too many, one a frame may go: whoever has the least time left.
    void Tick(float deltaTime) override;

    /// Those of the saved game sit there again.
    void SpawnCriminals(CityPeopleSubController& people);
    /// One of them.
    void SpawnCriminal(CityPeopleSubController& people, const CriminalSaveModel& saved);

private:
    /// How full it is.
    void ShowSigns() const override;
    std::unique_ptr<ZoneQuillanSaveModel> CreateSaveModel() const override;
    void LoadInternal(const ZoneQuillanSaveModel& saved) override;

    std::vector<CriminalController*> criminalsInZone;
    std::vector<CriminalSaveModel> _savedCriminals; ///< until they are there
    engine::Injected<ICardsSystem> _cardsSystem;
};

} // namespace game
