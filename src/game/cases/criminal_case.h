#pragma once

#include "engine/inject/container.h"
#include "game/cases/criminal_case_type.h"
#include "game/gamedata/records.h"

/// A crime's file: it is opened at a report desk, studied level by level in the departments, and solved then.
namespace game {

class CriminalCaseController;
class CriminalCaseView;
class CriminalCaseViewsPool;
class SlotController;
class ZoneQuillanController;
struct CriminalCaseSaveModel;

struct CriminalCaseModel {
    CriminalCaseModel(int id, const CriminalCaseStaticModel& staticModel);

    const int id; ///< from 1 on, anew in each city that is entered
    const CriminalCaseStaticModel& staticModel;
    const CriminalCaseType type;
    engine::OrderedMap<int, std::string> processedLevelsByZones; ///< from 1 on; the zone that did each

    int CurrentLevel() const { return static_cast<int>(processedLevelsByZones.Size()); }
    bool IsCompleted() const { return CurrentLevel() >= staticModel.level; } ///< also if it needs fewer levels by now
    /// That zone has studied it already.
    bool IsProcessedBy(std::string_view zoneId) const;
};

/// Where the file lies. Its slot has the case's id as PersonId.
class CriminalCaseStorageSubController {
public:
    explicit CriminalCaseStorageSubController(CriminalCaseController& criminalCase) : criminalCase(criminalCase) {}

    /// Null while somebody has it.
    SlotController* SlotStoredIn() const { return _slotStoredIn.Get(); }
    /// The zone from which somebody has taken it; null while it lies somewhere, and if it never did.
    const ZoneQuillanController* TakenFrom() const { return _takenFrom; }
    /// Puts it there. A zone's own list is kept by ZoneCriminalCaseSubController::StoreCriminalCase.
    void Store(SlotController& slot);
    void Free();
    /// It is on its way there: the place is its own, until it lies somewhere or is closed.
    void KeepPlace(SlotController& slot);
    void GiveUpPlace();

    /// Nobody is about to take it. Also true of one that lies nowhere.
    bool IsAvailableToTransport() const;
    /// From now on somebody is about to take it. It stays in its zone's list, and in the saved game.
    void Reserve();
    /// They don't take it after all: it is where it was, and is seen there.
    void PutBack();
    /// As the zone looks now.
    void ShowInSlot();

private:
    CriminalCaseController& criminalCase;
    engine::Ref<SlotController> _slotStoredIn, _slotKept;
    const ZoneQuillanController* _takenFrom = nullptr;
};

class CriminalCaseController final : public engine::Object {
public:
    CriminalCaseController(int id, const CriminalCaseStaticModel& staticModel) : model(id, staticModel) {}

    CriminalCaseModel model;
    CriminalCaseStorageSubController Storage{*this};

    /// Null while nobody can see it.
    CriminalCaseView* View() const { return _view.Get(); }
    /// Null if files of its type have no look.
    CriminalCaseView* SpawnInWorld();
    void DespawnFromWorld();
    /// Somebody has it from now on: it is out of sight, and out of the place and the zone where it lay.
    void TakeAway();

    CriminalCaseSaveModel Save() const;
    /// Levels that it has already stay as they are.
    void Load(const CriminalCaseSaveModel& saved);
    /// Nobody sees it any more, and its place is free.
    void Dispose();

private:
    engine::Ref<CriminalCaseView> _view;
    engine::Injected<CriminalCaseViewsPool> _viewsPool;
};

} // namespace game
