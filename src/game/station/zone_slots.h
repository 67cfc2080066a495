#pragma once

#include <functional>

#include "game/station/zone_view.h"

namespace game {

class ZoneQuillanController;

class SlotController;

/// Whoever wants to know who takes which place. Bind it in the game scene.
struct ISlotEventsListener {
    virtual ~ISlotEventsListener() = default;
    virtual void OnSlotAssigned(SlotController& slot) = 0;
    virtual void OnSlotFreed(SlotController& slot) = 0;
};

/// A place in a zone for one person, case or vehicle at a time. Whoever takes one asks IsFree first.
class SlotController final : public engine::Object {
public:
    static constexpr int NO_SLOT_ID = -1;
    static constexpr int NO_PERSON_ID = -1;

    SlotController(ZoneQuillanController& ownerZone, int id) : ownerZone(ownerZone), id(id) {}

    ZoneQuillanController& ownerZone;
    const int id;               ///< its place in the zone's list
    engine::Ref<SlotView> view; ///< none while the zone shows a look without it

    bool IsFree() const { return _personId == NO_PERSON_ID; }
    int PersonId() const { return _personId; }
    bool IsPersonInSlot() const { return _isPersonInSlot; }
    SlotType Type() const { return view ? view->type : SlotType::Unknown; }
    const std::string& ZoneType() const;

    /// Somebody is there, and so is whoever has to be there first.
    bool CanStartUsing() const { return _isPersonInSlot && HasDependenciesReady(); }
    bool HasDependenciesReady() const;

    void Associate(int personId);
    void Free();
    void OnPersonReachesSlot() { SetUsed(true); }
    /// The place stays theirs.
    void OnPersonLeavesSlot() { SetUsed(false); }

private:
    void SetUsed(bool isUsed);

    int _personId = NO_PERSON_ID;
    bool _isPersonInSlot = false;
};

/// The places of a zone, in the order of its view.
class ZoneSlotsSubController {
public:
    using Filter = std::function<bool(const SlotController&)>;

    explicit ZoneSlotsSubController(ZoneQuillanController& zone) : zone(zone) {}

    const std::vector<engine::Owned<SlotController>>& Slots() const { return slotsInScene; }
    /// Null if there is none.
    SlotController* FindSlot(const SlotView& view) const;
    SlotController* FindSlot(int index) const;
    std::vector<SlotController*> FindSlots(const Filter& filter) const;
    /// Null if none passes.
    SlotController* GetRandomSlot(const Filter& filter) const;
    bool HasSlot(const Filter& filter) const;

    /// As the zone's view has them now. Whoever has a place keeps it, even if it can't be seen any more.
    void RefreshSlots();

private:
    friend class SlotController;

    ZoneQuillanController& zone;
    std::vector<engine::Owned<SlotController>> slotsInScene;
    engine::MaybeInjected<ISlotEventsListener> _listener;
};

} // namespace game
