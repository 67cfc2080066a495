#include "engine/base/log.h"
#include "engine/machine/call.h"
#include "game/people/people_system.h"
#include "game/people/verbs/choice.h"
#include "game/station/zones_system.h"

/// The places in zones: to find one, to have it, and to speak with whoever sits opposite.
namespace game {
namespace {

using engine::ActionType;
using engine::Call;
using engine::log::Warning;
using Person = PeopleQuillanController;
using Slot = SlotController;
using Zone = ZoneQuillanController;

// To find one

bool IsFree(const Slot& slot, SlotType type) {
    return slot.IsFree() && slot.Type() == type;
}

std::optional<int> NumberOf(const Slot* slot) {
    return slot ? std::optional(slot->id) : std::nullopt;
}

/// Also one that somebody has.
std::optional<int> FindSlot(const Person&, const Zone* zone, SlotType type, bool isRandom) {
    Choice<const Slot> choice(isRandom);
    if (!zone) return {};
    for (const auto& slot : zone->slots.Slots())
        if (slot->Type() == type) choice.Offer(*slot);
    return NumberOf(choice.Chosen());
}

void OfferFreeSlots(const Zone& zone, SlotType type, Choice<const Slot>& choice) {
    for (const auto& slot : zone.slots.Slots())
        if (IsFree(*slot, type)) choice.Offer(*slot);
}

std::optional<int> FindFreeSlot(const Person&, const Zone* zone, SlotType type, bool isRandom) {
    Choice<const Slot> choice(isRandom);
    if (zone)
        OfferFreeSlots(*zone, type, choice);
    else
        Warning("Zone not found.");
    return NumberOf(choice.Chosen());
}

/// In a zone, or in what stands there.
const Slot* FindFreeSlotAround(const Person&, const Zone* zone, const std::vector<std::string>& excludedTypes,
                               SlotType type, bool isRandom) {
    Choice<const Slot> choice(isRandom);
    const auto offer = [&](const Zone& one) {
        if (one.IsBuilt() && !one.IsAnyOf(excludedTypes)) OfferFreeSlots(one, type, choice);
    };
    if (!zone) return nullptr;
    offer(*zone);
    for (const Zone* child : zone->hierarchy.Children()) offer(*child);
    return choice.Chosen();
}

/// First something that has such a place, then any free one there.
const Slot* FindFreeSlotInChild(const Person&, const Zone* parent, const std::string& childType, SlotType type,
                                bool isRandom, bool canStartUsing, bool hasDependenciesReady) {
    const auto isWanted = [&](const auto& slot) {
        return IsFree(*slot, type) && (!canStartUsing || slot->CanStartUsing()) &&
               (!hasDependenciesReady || slot->HasDependenciesReady());
    };
    Choice<const Zone> zones(isRandom);
    ForChildZones(parent, childType, [&](const Zone& child) {
        if (std::ranges::any_of(child.slots.Slots(), isWanted)) zones.Offer(child);
    });
    if (!zones.Chosen()) return nullptr;
    Choice<const Slot> slots(isRandom);
    OfferFreeSlots(*zones.Chosen(), type, slots);
    return slots.Chosen();
}

// To have it

/// Who has no place gives back none.
void FreeSlot(Person& person, Slot* slot) {
    if (slot) person.Slots.FreeSlot(*slot);
}
void ReachSlot(const Person&, Slot& slot) {
    slot.OnPersonReachesSlot();
}
void LeaveSlot(const Person&, Slot& slot) {
    slot.OnPersonLeavesSlot();
}
void RotateForSlot(Person& person, const Slot& slot) {
    if (slot.view) person.Navigation.Look(slot.view->Rotation());
}

std::optional<std::tuple<glm::vec3, glm::quat>> WhereIs(const Person&, const Slot& slot) {
    if (!slot.view) return {};
    return {{slot.view->Position(), slot.view->Rotation()}};
}

/// Until whoever has the place is there, and so is everybody whom it needs.
struct PeopleWaitForSlotToBeUsable final : engine::Action {
    engine::In<int> peopleId, slotId;
    engine::In<std::string> zoneId;
    engine::MachineEvent onPersonReachesLinkedSlotEvent;
    engine::Injected<PeopleSystem> _people;
    engine::ById<Slot> slots;
    engine::Ref<Slot> slot;

    void List(engine::Parameters& p) override {
        p("peopleId", peopleId)("zoneId", zoneId)("slotId", slotId);
        p("onPersonReachesLinkedSlotEvent", onPersonReachesLinkedSlotEvent);
    }
    void OnEnter() override {
        if (!_people->Find(peopleId)) return Finish();
        slot = slots.Find(zoneId.Get(), slotId);
        if (slot) return;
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

void PlaySlotAnimation(Person& person, const Slot& slot, bool isOneShot, std::function<void()> tell) {
    if (!slot.view) return;
    if (slot.view->IsRemote()) {
        const SlotPlace remote = slot.view->RemotePlace();
        person.Navigation.Settle(remote.position, remote.rotation);
    }
    if (slot.view->animationName.empty()) return;
    if (isOneShot)
        person.Animation.PlayOneShotAnimation(slot.view->animationName, std::move(tell));
    else
        person.Animation.EnableState(slot.view->animationName);
}

/// Who has no place plays nothing there.
void StopSlotAnimation(Person& person, const Slot* slot, std::function<void()> tell) {
    if (!slot || !slot->view) return;
    if (slot->view->IsRemote() && slot->IsPersonInSlot())
        person.Navigation.Settle(slot->view->Position(), slot->view->Rotation());
    if (!slot->view->animationName.empty()) person.Animation.DisableState(slot->view->animationName, std::move(tell));
}

// Whoever sits opposite

/// Somebody at the place on which this one depends, such as the clerk for a visitor. Null if there is nobody.
const Person* FindOpposite(const Slot& slot, const PeopleSystem& people) {
    const SlotView* view = slot.view ? slot.view->slotDependency.Get() : nullptr;
    const Slot* linked = view ? slot.ownerZone.slots.FindSlot(*view) : nullptr;
    const Person* person = linked ? people.Find(linked->PersonId()) : nullptr;
    if (!linked)
        Warning("Slot {} of zone {} has no linked slot.", slot.id, slot.ownerZone.model.id);
    else if (!person)
        Warning("Unable to find person {}", linked->PersonId());
    return person;
}

void SendData(const Person&, const Slot& slot, const PeopleSystem& people, const std::string& variable,
              const std::string& value) {
    if (const Person* person = FindOpposite(slot, people)) person->SetVariable(variable, value);
}

void SendEvent(const Person&, const Slot& slot, const PeopleSystem& people, const std::string& event) {
    if (const Person* person = FindOpposite(slot, people)) person->SendEvent(event);
}

const ActionType* const actions[] = {
    &ActionType::Of<Call<FindSlot>>("PeopleFindSlot"),
    &ActionType::Of<Call<FindFreeSlot>>("PeopleFindZoneFreeSlot"),
    &ActionType::Of<Call<FindFreeSlotAround>>("PeopleFindFreeSlotFromAnyChild"),
    &ActionType::Of<Call<FindFreeSlotInChild>>("PeopleFindChildZoneWithFreeSlot"),
    &ActionType::Of<Call<&Person::Slots, &PeopleSlotsSubController::AssignSlot>>("PeopleAssignSlot"),
    &ActionType::Of<Call<ReachSlot>>("PeopleReachSlot"),
    &ActionType::Of<Call<LeaveSlot>>("PeopleLeaveSlot"),
    &ActionType::Of<Call<FreeSlot>>("PeopleFreeSlot"),
    &ActionType::Of<Call<RotateForSlot>>("PeopleRotateForSlot"),
    &ActionType::Of<Call<WhereIs>>("PeopleGetSlotWorldPoint"),
    &ActionType::Of<PeopleWaitForSlotToBeUsable>("PeopleWaitForSlotToBeUsable"),
    &ActionType::Of<Call<PlaySlotAnimation>>("PeoplePlaySlotAnimation"),
    &ActionType::Of<Call<StopSlotAnimation>>("PeopleStopSlotAnimation"),
    &ActionType::Of<Call<SendData>>("PeopleSendDataToPersonInLinkedSlot"),
    &ActionType::Of<Call<SendEvent>>("PeopleSendEvenToPeopleInLinkedSlot"),
};

} // namespace
} // namespace game
