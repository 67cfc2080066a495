#pragma once

#include "game/station/jobs/jobs.h"
#include "game/station/jobs/zone_build.h"
#include "game/station/zone_cases.h"
#include "game/station/zone_model.h"
#include "game/station/zone_money.h"
#include "game/station/zone_slots.h"
#include "game/station/zone_workers.h"

namespace game {

class EnergyService;
class MoneyService;
class TechService;
struct ZoneQuillanSaveModel;

/// Departments are roots; what stands in them are their children, in the order of the scene.
class ZoneHierarchySubController {
public:
    explicit ZoneHierarchySubController(ZoneQuillanController& zone) : zone(zone) {}

    ZoneQuillanController* ParentZone() const { return _parentZone; }
    const std::vector<ZoneQuillanController*>& Children() const { return _children; }
    void Add(ZoneQuillanController& child);
    /// The child's parent is then this zone's own.
    void Remove(ZoneQuillanController& child);

private:
    ZoneQuillanController& zone;
    ZoneQuillanController* _parentZone = nullptr;
    std::vector<ZoneQuillanController*> _children;
};

/// A part of a station: a department, or a piece of furniture in one.
class ZoneQuillanController : public engine::Object {
public:
    ZoneQuillanController(std::string id, const ZoneQuillanStaticModel& staticModel)
        : model(std::move(id), staticModel) {}

    ZoneQuillanModel model;
    ZoneBuildSubController build{*this};
    ZoneHierarchySubController hierarchy{*this};
    ZoneSlotsSubController slots{*this};
    ZoneJobsSubController jobs{*this};
    ZoneCriminalCaseSubController criminalCases{*this};
    ZoneWorkersSubController workers{*this};
    ZoneMoneySubController money{*this};

    /// Things stand in it.
    bool IsDepartment() const { return !hierarchy.Children().empty(); }
    /// It has a level, and so has all in which it stands.
    bool IsBuilt() const { return model.level > ZoneQuillanModel::NOT_BUILT_LEVEL && IsParentBuilt(); }
    bool IsParentBuilt() const { return !hierarchy.ParentZone() || hierarchy.ParentZone()->IsBuilt(); }
    bool IsAtMaxLevel() const { return model.level >= MaxLevel(); }
    int MaxLevel() const { return model.quillanStaticModel.maxLevel; }
    ZoneCategory Category() const { return model.category; }
    const std::string& ZoneType() const { return model.quillanStaticModel.zoneType; }
    bool IsFor(Purpose purpose) const { return model.department.purpose == purpose; }
    /// By a word that machines use: its type; or its purpose, once it is built.
    bool Is(std::string_view type) const;
    bool IsAnyOf(const std::vector<std::string>& types) const {
        return std::ranges::any_of(types, [this](const std::string& type) { return Is(type); });
    }
    bool HasWorkerType() const { return !model.quillanStaticModel.workerType.empty(); }

    // Texts: the first two are in the sheet "ZONES"

    std::string NameKey() const;
    std::string DescriptionKey() const;
    std::string WorkerTypeKey() const;
    std::string WorkerIconName() const;

    /// The first one in it; null if there is none.
    ZoneQuillanController* FindCabinetInTheHierachy() const;
    std::vector<ZoneQuillanController*> GetAllSubControllersExceptCabinet() const;
    /// There is a next level that isn't being built yet, and enough money, energy and tech for it.
    bool HaveEnoughtToUpgrade() const;

    /// What shows it; null while its city isn't there.
    ZoneView* View() const { return _view.Get(); }
    void BindView(ZoneView& view);
    void UnbindView() { _view = nullptr; }
    /// It is seen once all in which it stands is built.
    void ShowOrHide() const;

    /// Shows it, what lies in it and what stands over it as they are now.
    void Refresh();

    virtual void Tick(float deltaTime);
    void Load(const ZoneQuillanSaveModel& saved);
    /// A saved level that the game data no longer has is saved again as it was.
    std::unique_ptr<ZoneQuillanSaveModel> Save() const;
    void Dispose();

protected:
    /// Its look may have changed.
    virtual void ShowSigns() const {}
    // What only this kind of zone has in its record
    virtual std::unique_ptr<ZoneQuillanSaveModel> CreateSaveModel() const;
    virtual void LoadInternal(const ZoneQuillanSaveModel&) {}

private:
    engine::Ref<ZoneView> _view;
    std::shared_ptr<const ZoneQuillanSaveModel>
        _savedBeyondReach; ///< as it was loaded, if the game data has fewer levels now
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<EnergyService> _energyService;
    engine::Injected<TechService> _techService;
};

// For sorting: whether the first one comes first

/// By the order of their records.
bool CompareZonesByOrder(const ZoneQuillanController* a, const ZoneQuillanController* b);
/// Those that study such crimes and have room in their cabinet, the fullest one first; then all others.
bool CompareZonesByCriminalType(const ZoneQuillanController* a, const ZoneQuillanController* b, CriminalCaseType type);

} // namespace game
