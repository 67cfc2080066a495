#pragma once

#include <array>

#include "framework/message_bus.h"
#include "game/station/zone_controller.h"
#include "game/streets/road_view.h"

/// Zones that can do more than others. The game data says by `zoneType` which one is which.
namespace game {

class PeopleGroupController;
struct CitizenReport;

/// A desk with a telephone, for one call at a time.
class ZoneCitizenReportsDeskController final : public ZoneQuillanController {
public:
    using ZoneQuillanController::ZoneQuillanController;

    bool IsAvailable() const { return !_currentReport; }
    /// Null if nobody calls.
    CitizenReport* CurrentReport() const { return _currentReport.Get(); }
    void AssociateCitizenReport(CitizenReport& report);
    void FreeCitizenReport() { _currentReport = nullptr; }

    // Of the current call, if there is one

    void StartProcessing();
    void StopProcessing();

private:
    void ShowSigns() const override;

    engine::Ref<CitizenReport> _currentReport;
};

/// Where a group meets; one group at a time.
class ZonePeopleGroupSubController {
public:
    explicit ZonePeopleGroupSubController(ZoneQuillanController& zone) : zone(zone) {}

    PeopleGroupController* Group() const { return _group.Get(); }
    bool HasGroupAssociated() const { return static_cast<bool>(_group); }
    void Associate(engine::Ref<PeopleGroupController> group) { _group = std::move(group); }
    void Free() { _group = nullptr; }
    /// Each member has its own, in the order in which they joined. Null for others, and if there are too few.
    SlotController* FindSlotForGroupMember(int peopleId) const;

private:
    ZoneQuillanController& zone;
    engine::Ref<PeopleGroupController> _group;
};

/// Somebody begins to wait in a room to be heard, or doesn't wait any more.
struct ConfessionBusEvent : IMessageBusEvent {};

/// A sign over the room shows what waits for the player there: a confession, else money.
class ZoneInterrogationRoomController final : public ZoneQuillanController {
public:
    using ZoneQuillanController::ZoneQuillanController;

    ZonePeopleGroupSubController group{*this};

    /// For another party.
    bool IsFree() const { return IsBuilt() && !group.HasGroupAssociated(); }

    bool HasConfession() const { return _hasConfession; }
    /// Of whoever waited here when the city was left; unknown if nobody did.
    CriminalCaseType CrimeWhenLeft() const { return _crimeWhenLeft; }
    void ShowConfessionPending();
    /// Until something new happens here, money isn't shown either.
    void RemoveConfessionPending();

    double AccumulatedMoney() const { return _accumulatedMoney; }
    void AddGeneratedMoney(double money);
    /// Gives the player what has gathered, and tells how much.
    double PayAccumulatedMoney();

    void RefreshView() const;

private:
    void ShowSigns() const override { RefreshView(); }
    void Show(bool confession, bool money) const;
    void ShowSign(const char* name, const char* look, bool isVisible) const;
    std::unique_ptr<ZoneQuillanSaveModel> CreateSaveModel() const override;
    double CalculateMoneyUnderWay() const;
    void LoadInternal(const ZoneQuillanSaveModel& saved) override;

    bool _hasConfession = false;
    CriminalCaseType _crimeWhenLeft = CriminalCaseType::Unknown;
    double _accumulatedMoney = 0;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<IMessageBus> _messageBus;
};

/// Where a squad gets ready, and the staff keeps its things.
class ZoneLockerController final : public ZoneQuillanController {
public:
    using ZoneQuillanController::ZoneQuillanController;

    ZonePeopleGroupSubController group{*this};

    // Its doors, one before each place to change

    void Open() { SetOpen(true); }
    void Close() { SetOpen(false); }
    void CloseDoor(int slot);

private:
    void SetOpen(bool isOpen);
    void ShowSigns() const override;

    std::array<bool, 2> _isOpen{true, true};
};

class ZoneParkingController final : public ZoneQuillanController {
public:
    using ZoneQuillanController::ZoneQuillanController;

    // Roads of the city's model. All but vans use those of cars.

    RoadView SelectParkingToEnter(VehicleType vehicle) const;
    RoadView SelectRoadToExit(VehicleType vehicle) const;

private:
    RoadView Road(std::string_view name) const;
};

/// A place in a parking; each of its slots is for one vehicle.
class ZoneParkingSlotController final : public ZoneQuillanController {
public:
    using ZoneQuillanController::ZoneQuillanController;

    VehicleType Vehicle() const;
    /// Null if it stands somewhere else.
    ZoneParkingController* Parking() const;
};

/// The class for a zone's record.
engine::Owned<ZoneQuillanController> MakeZone(engine::Container& container, const std::string& id,
                                              const ZoneQuillanStaticModel& staticModel);

} // namespace game
