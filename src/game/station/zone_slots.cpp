#include "game/station/zone_slots.h"

#include "engine/base/random.h"
#include "game/station/zone_controller.h"

namespace game {

const std::string& SlotController::ZoneType() const {
    return ownerZone.ZoneType();
}

bool SlotController::HasDependenciesReady() const {
    if (!view || !view->slotDependency) return true;
    const SlotController* first = ownerZone.slots.FindSlot(*view->slotDependency);
    return first && first->CanStartUsing();
}

void SlotController::Associate(int personId) {
    _personId = personId;
    if (ISlotEventsListener* listener = ownerZone.slots._listener.Get()) listener->OnSlotAssigned(*this);
}

void SlotController::Free() {
    _personId = NO_PERSON_ID;
    SetUsed(false);
    if (ISlotEventsListener* listener = ownerZone.slots._listener.Get()) listener->OnSlotFreed(*this);
}

void SlotController::SetUsed(bool isUsed) {
    if (std::exchange(_isPersonInSlot, isUsed) == isUsed || !view || !ownerZone.View()) return;
    isUsed ? ownerZone.View()->OnStartUsing(*view) : ownerZone.View()->OnFinishUsing(*view);
}

SlotController* ZoneSlotsSubController::FindSlot(const SlotView& view) const {
    for (const auto& slot : slotsInScene)
        if (slot->view == &view) return slot.get();
    return nullptr;
}

SlotController* ZoneSlotsSubController::FindSlot(int index) const {
    return index >= 0 && index < std::ssize(slotsInScene) ? slotsInScene[static_cast<size_t>(index)].get() : nullptr;
}

std::vector<SlotController*> ZoneSlotsSubController::FindSlots(const Filter& filter) const {
    std::vector<SlotController*> found;
    for (const auto& slot : slotsInScene)
        if (filter(*slot)) found.push_back(slot.get());
    return found;
}

SlotController* ZoneSlotsSubController::GetRandomSlot(const Filter& filter) const {
    const auto found = FindSlots(filter);
    return found.empty() ? nullptr : *engine::Random::The().Any(found);
}

bool ZoneSlotsSubController::HasSlot(const Filter& filter) const {
    return std::ranges::any_of(slotsInScene, [&](const auto& slot) { return filter(*slot); });
}

void ZoneSlotsSubController::RefreshSlots() {
    if (!zone.View()) return;
    const auto& views = zone.View()->Slots();
    while (slotsInScene.size() > views.size() && slotsInScene.back()->IsFree()) slotsInScene.pop_back();
    while (slotsInScene.size() < views.size())
        slotsInScene.push_back(engine::MakeOwned<SlotController>(zone, static_cast<int>(slotsInScene.size())));
    for (size_t i = 0; i < views.size(); ++i) slotsInScene[i]->view = *views[i]; // those beyond have lost theirs
}

} // namespace game
