#include "engine/base/log.h"
#include "game/people/verbs/person_action.h"

/// The places in zones: to find one, to have it, and to speak with whoever sits opposite.
namespace game {

using engine::ActionType;
using engine::In;
using engine::MachineEvent;
using engine::Out;
using engine::Parameters;
using engine::log::Warning;

SlotController* PlaceAction::FindSlot(const std::string& zoneId, int slotId) const {
    const ZoneQuillanController* zone = FindZone(zoneId);
    SlotController* slot = zone ? zone->slots.FindSlot(slotId) : nullptr;
    if (zone && !slot) engine::log::Error("Unable to find slot {} from zone {}", slotId, zoneId);
    return slot;
}

namespace {

// To find one

bool IsFree(const SlotController& slot, SlotType type) {
    return slot.IsFree() && slot.Type() == type;
}

struct PeopleFindSlot final : PlaceAction {
    In<std::string> zoneId;
    In<SlotType> slotType;
    In<bool> selectRandom;
    Out<int> storeSlotIndex;
    MachineEvent onSlotFoundEvent, onNoSlotFoundEvent;

    void List(Parameters& p) override {
        PlaceAction::List(p);
        p("zoneId", zoneId)("slotType", slotType)("selectRandom", selectRandom)("storeSlotIndex", storeSlotIndex);
        p("onSlotFoundEvent", onSlotFoundEvent)("onNoSlotFoundEvent", onNoSlotFoundEvent);
    }
    /// Also one that somebody has.
    void OnEnterInternal(PeopleQuillanController&) override {
        Choice<const SlotController> choice(selectRandom);
        if (const ZoneQuillanController* zone = FindZone(zoneId.Get()))
            for (const auto& slot : zone->slots.Slots())
                if (slot->Type() == slotType) choice.Offer(*slot);
        if (!choice.Chosen()) return Send(onNoSlotFoundEvent);
        storeSlotIndex = choice.Chosen()->id;
        Send(onSlotFoundEvent);
    }
};

struct PeopleFindZoneFreeSlot final : PlaceAction {
    In<std::string> zoneId;
    In<SlotType> slotType;
    In<bool> selectRandom;
    Out<int> storeSlotId;
    MachineEvent onSlotFoundEvent, onSlotNotFoundEvent;

    void List(Parameters& p) override {
        PlaceAction::List(p);
        p("zoneId", zoneId)("slotType", slotType)("selectRandom", selectRandom)("storeSlotId", storeSlotId);
        p("onSlotFoundEvent", onSlotFoundEvent)("onSlotNotFoundEvent", onSlotNotFoundEvent);
    }
    void OnEnterInternal(PeopleQuillanController&) override {
        Choice<const SlotController> choice(selectRandom);
        if (const ZoneQuillanController* zone = FindZone(zoneId.Get())) {
            for (const auto& slot : zone->slots.Slots())
                if (IsFree(*slot, slotType)) choice.Offer(*slot);
        } else {
            Warning("Zone {} not found.", zoneId.Get());
        }
        if (!choice.Chosen()) return Send(onSlotNotFoundEvent);
        storeSlotId = choice.Chosen()->id;
        Send(onSlotFoundEvent);
    }
};

/// In a zone, or in what stands there.
struct PeopleFindFreeSlotFromAnyChild final : PlaceAction {
    In<std::string> zoneId;
    In<std::vector<std::string>> excludeZoneTypes;
    In<SlotType> slotType;
    In<bool> selectRandom;
    Out<std::string> storeChildZoneId;
    Out<int> storeSlotIndexId;
    MachineEvent onSlotFoundEvent, onNoSlotFoundEvent;

    void List(Parameters& p) override {
        PlaceAction::List(p);
        p("zoneId", zoneId)("excludeZoneTypes", excludeZoneTypes)("slotType", slotType)("selectRandom", selectRandom);
        p("storeChildZoneId", storeChildZoneId)("storeSlotIndexId", storeSlotIndexId);
        p("onSlotFoundEvent", onSlotFoundEvent)("onNoSlotFoundEvent", onNoSlotFoundEvent);
    }
    void OnEnterInternal(PeopleQuillanController&) override {
        Choice<const SlotController> choice(selectRandom);
        if (const ZoneQuillanController* zone = FindZone(zoneId.Get())) {
            OfferSlots(*zone, choice);
            for (const ZoneQuillanController* child : zone->hierarchy.Children()) OfferSlots(*child, choice);
        }
        const SlotController* slot = choice.Chosen();
        if (!slot) return Send(onNoSlotFoundEvent);
        storeChildZoneId = slot->ownerZone.model.id;
        storeSlotIndexId = slot->id;
        Send(onSlotFoundEvent);
    }

private:
    void OfferSlots(const ZoneQuillanController& zone, Choice<const SlotController>& choice) const {
        if (!zone.IsBuilt() || IsOneOf(zone, excludeZoneTypes.Get())) return;
        for (const auto& slot : zone.slots.Slots())
            if (IsFree(*slot, slotType)) choice.Offer(*slot);
    }
};

/// First something that has one, then one of its places.
struct PeopleFindChildZoneWithFreeSlot final : PlaceAction {
    In<std::string> parentZoneId, childZoneType;
    In<SlotType> slotType;
    In<bool> selectRandom, checkCanStartUsing, checkSlotDependencies;
    Out<std::string> storeChildZoneId;
    Out<int> storeSlotId;
    MachineEvent onChildFoundEvent, onChildNotFoundEvent;

    void List(Parameters& p) override {
        PlaceAction::List(p);
        p("parentZoneId", parentZoneId)("childZoneType", childZoneType)("slotType", slotType);
        p("selectRandom", selectRandom)("checkCanStartUsing", checkCanStartUsing);
        p("checkSlotDependencies", checkSlotDependencies);
        p("storeChildZoneId", storeChildZoneId)("storeSlotId", storeSlotId);
        p("onChildFoundEvent", onChildFoundEvent)("onChildNotFoundEvent", onChildNotFoundEvent);
    }
    void OnEnterInternal(PeopleQuillanController&) override {
        Choice<const ZoneQuillanController> zones(selectRandom);
        ForChildZones(parentZoneId.Get(), childZoneType.Get(), [&](const ZoneQuillanController& child) {
            if (std::ranges::any_of(child.slots.Slots(), [this](const auto& slot) { return IsWanted(*slot); }))
                zones.Offer(child);
        });
        if (!zones.Chosen()) return Send(onChildNotFoundEvent);
        Choice<const SlotController> slots(selectRandom);
        for (const auto& slot : zones.Chosen()->slots.Slots())
            if (IsFree(*slot, slotType)) slots.Offer(*slot);
        storeChildZoneId = zones.Chosen()->model.id;
        storeSlotId = slots.Chosen()->id;
        Send(onChildFoundEvent);
    }

private:
    bool IsWanted(const SlotController& slot) const {
        return IsFree(slot, slotType) && (!checkCanStartUsing || slot.CanStartUsing()) &&
               (!checkSlotDependencies || slot.HasDependenciesReady());
    }
};

// To have it

/// Nothing happens with a place that is gone.
struct SlotAction : PlaceAction {
    In<std::string> zoneId;
    In<int> slotId;

    void List(Parameters& p) override {
        PlaceAction::List(p);
        p("zoneId", zoneId)("slotId", slotId);
    }
    void OnEnterInternal(PeopleQuillanController& person) override {
        if (SlotController* slot = FindSlot(zoneId.Get(), slotId))
            Do(person, *slot);
        else
            Miss();
    }
    virtual void Do(PeopleQuillanController& person, SlotController& slot) = 0;
    virtual void Miss() { Warning("Slot {} from zone {} could not be found.", slotId.Get(), zoneId.Get()); }
};

struct PeopleAssignSlot final : SlotAction {
    void Do(PeopleQuillanController& person, SlotController& slot) override { person.Slots.AssignSlot(slot); }
};
struct PeopleReachSlot final : SlotAction {
    void Do(PeopleQuillanController&, SlotController& slot) override { slot.OnPersonReachesSlot(); }
};
struct PeopleLeaveSlot final : SlotAction {
    void Do(PeopleQuillanController&, SlotController& slot) override { slot.OnPersonLeavesSlot(); }
};
struct PeopleFreeSlot final : SlotAction {
    void Do(PeopleQuillanController& person, SlotController& slot) override { person.Slots.FreeSlot(slot); }
    void Miss() override {} // who has no place gives back none
};
struct PeopleRotateForSlot final : SlotAction {
    void Do(PeopleQuillanController& person, SlotController& slot) override {
        if (slot.view) person.Navigation.Look(slot.view->Rotation());
    }
};

struct PeopleGetSlotWorldPoint final : SlotAction {
    Out<glm::vec3> storeWorldPoint;
    Out<glm::quat> storeRotation;

    void List(Parameters& p) override {
        SlotAction::List(p);
        p("storeWorldPoint", storeWorldPoint)("storeRotation", storeRotation);
    }
    void Do(PeopleQuillanController&, SlotController& slot) override {
        if (!slot.view) return;
        storeWorldPoint = slot.view->Position();
        storeRotation = slot.view->Rotation();
    }
};

/// Until whoever has the place is there, and so is everybody whom it needs.
struct PeopleWaitForSlotToBeUsable final : SlotAction {
    MachineEvent onPersonReachesLinkedSlotEvent;
    engine::Ref<SlotController> slot;

    void List(Parameters& p) override {
        SlotAction::List(p);
        p("onPersonReachesLinkedSlotEvent", onPersonReachesLinkedSlotEvent);
    }
    void Do(PeopleQuillanController&, SlotController& found) override { slot = found; }
    void Miss() override {
        Warning("Unable to find slot {} in zone {}", slotId.Get(), zoneId.Get());
        Finish();
    }
    void OnUpdate() override {
        if (slot && !slot->CanStartUsing()) return;
        if (slot) Send(onPersonReachesLinkedSlotEvent);
        Finish();
    }
};

// What people play there

struct PeoplePlaySlotAnimation final : SlotAction {
    In<bool> isOneShot;
    MachineEvent onAnimationFinishedEvemt;

    void List(Parameters& p) override {
        SlotAction::List(p);
        p("isOneShot", isOneShot)("onAnimationFinishedEvemt", onAnimationFinishedEvemt);
    }
    void Do(PeopleQuillanController& person, SlotController& slot) override {
        if (!slot.view || slot.view->animationName.empty()) return;
        if (isOneShot)
            person.Animation.PlayOneShotAnimation(slot.view->animationName, Telling(onAnimationFinishedEvemt));
        else
            person.Animation.EnableState(slot.view->animationName);
    }
};

struct PeopleStopSlotAnimation final : SlotAction {
    MachineEvent onAnimationFinishedEvent;

    void List(Parameters& p) override {
        SlotAction::List(p);
        p("onAnimationFinishedEvent", onAnimationFinishedEvent);
    }
    void Do(PeopleQuillanController& person, SlotController& slot) override {
        if (slot.view && !slot.view->animationName.empty())
            person.Animation.DisableState(slot.view->animationName, Telling(onAnimationFinishedEvent));
    }
    void Miss() override {} // who has no place plays nothing there
};

// Whoever sits opposite

/// Somebody at the place on which this one depends, such as the clerk for a visitor.
struct LinkedSlotAction : SlotAction {
    engine::Injected<PeopleSystem> peopleSystem;

    void Do(PeopleQuillanController&, SlotController& slot) final {
        const SlotView* view = slot.view ? slot.view->slotDependency.Get() : nullptr;
        const SlotController* linked = view ? slot.ownerZone.slots.FindSlot(*view) : nullptr;
        if (!linked) return Warning("Slot {} of zone {} has no linked slot.", slot.id, slot.ownerZone.model.id);
        if (const PeopleQuillanController* person = peopleSystem->Find(linked->PersonId()))
            Tell(*person);
        else
            Warning("Unable to find person {}", linked->PersonId());
    }
    virtual void Tell(const PeopleQuillanController& person) = 0;
};

struct PeopleSendDataToPersonInLinkedSlot final : LinkedSlotAction {
    In<std::string> parameterName, parameterValue;

    void List(Parameters& p) override {
        LinkedSlotAction::List(p);
        p("parameterName", parameterName)("parameterValue", parameterValue);
    }
    void Tell(const PeopleQuillanController& person) override {
        person.SetVariable(parameterName.Get(), parameterValue.Get());
    }
};

struct PeopleSendEvenToPeopleInLinkedSlot final : LinkedSlotAction {
    In<std::string> eventNameToSend;

    void List(Parameters& p) override {
        LinkedSlotAction::List(p);
        p("eventNameToSend", eventNameToSend);
    }
    void Tell(const PeopleQuillanController& person) override { person.SendEvent(eventNameToSend.Get()); }
};

const ActionType* const actions[] = {
    &ActionType::Of<PeopleFindSlot>("PeopleFindSlot"),
    &ActionType::Of<PeopleFindZoneFreeSlot>("PeopleFindZoneFreeSlot"),
    &ActionType::Of<PeopleFindFreeSlotFromAnyChild>("PeopleFindFreeSlotFromAnyChild"),
    &ActionType::Of<PeopleFindChildZoneWithFreeSlot>("PeopleFindChildZoneWithFreeSlot"),
    &ActionType::Of<PeopleAssignSlot>("PeopleAssignSlot"),
    &ActionType::Of<PeopleReachSlot>("PeopleReachSlot"),
    &ActionType::Of<PeopleLeaveSlot>("PeopleLeaveSlot"),
    &ActionType::Of<PeopleFreeSlot>("PeopleFreeSlot"),
    &ActionType::Of<PeopleRotateForSlot>("PeopleRotateForSlot"),
    &ActionType::Of<PeopleGetSlotWorldPoint>("PeopleGetSlotWorldPoint"),
    &ActionType::Of<PeopleWaitForSlotToBeUsable>("PeopleWaitForSlotToBeUsable"),
    &ActionType::Of<PeoplePlaySlotAnimation>("PeoplePlaySlotAnimation"),
    &ActionType::Of<PeopleStopSlotAnimation>("PeopleStopSlotAnimation"),
    &ActionType::Of<PeopleSendDataToPersonInLinkedSlot>("PeopleSendDataToPersonInLinkedSlot"),
    &ActionType::Of<PeopleSendEvenToPeopleInLinkedSlot>("PeopleSendEvenToPeopleInLinkedSlot"),
};

} // namespace
} // namespace game
