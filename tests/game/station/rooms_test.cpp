#include "game/clock/time_service.h"
#include "support/station.h"

namespace game {
namespace {

TEST_F(Station, WhatStandsInARoomKnowsWhenItIsUsedAndWhatTimeItIs) {
    ZoneQuillanController& interns = Zone("INTERNS");
    const auto thing = [&](const char* name) { return interns.View()->Host().Find(name, engine::Include::Inactive); };
    const auto isPlayed = [&] { return thing("Arcade")->Get<engine::Animator>()->GetBool("isUsed"); };
    const auto placeTo = [&](const char* doing) {
        return interns.slots.FindSlots([&](const auto& slot) { return slot.view->animationName == doing; }).front();
    };
    placeTo("sit")->OnPersonReachesSlot();
    EXPECT_FALSE(isPlayed());
    placeTo("type")->OnPersonReachesSlot();
    EXPECT_TRUE(isPlayed());
    placeTo("type")->Free(); // whoever played was dismissed
    EXPECT_FALSE(isPlayed());

    const auto isThereAt = [&](int time) {
        game->Get<ITimeService>().SetGameTime(time);
        game->Advance(1);
        return thing("Evening")->IsActive();
    };
    EXPECT_FALSE(isThereAt(1710));
    EXPECT_TRUE(isThereAt(1910));
}

TEST_F(Station, TheLampOfADeskIsOnForWhoeverWorksThere) {
    ZoneQuillanController& desk = Zone("DETECTIVES_DESK_01");
    for (ZoneQuillanController* zone : {&Zone("DETECTIVES"), &desk}) {
        zone->model.level = 4; // with a lamp
        zone->Refresh();
    }
    const auto isLit = [&] { return desk.View()->Host().Need<engine::Animator>().GetBool("isUsed"); };
    const auto place = [&](SlotType type) {
        return desk.slots.FindSlots([type](const auto& slot) { return slot.Type() == type; }).front();
    };
    place(SlotType::Vesk)->OnPersonReachesSlot();
    EXPECT_FALSE(isLit()) << "somebody only waits beside it";
    place(SlotType::Use)->OnPersonReachesSlot();
    EXPECT_TRUE(isLit());
    place(SlotType::Vesk)->Free();
    EXPECT_TRUE(isLit()) << "who waited has gone, the other works on";
    place(SlotType::Use)->Free();
    EXPECT_FALSE(isLit());
}

TEST_F(Station, TheLampOfAWindowIsOnUntilBothHaveLeftIt) {
    ZoneQuillanController& window = Zone("RECEPTION_WINDOW_01");
    const auto isLit = [&] { return window.View()->Host().Need<engine::Animator>().GetBool("isUsed"); };
    const auto place = [&](SlotType type) {
        return window.slots.FindSlots([type](const auto& slot) { return slot.Type() == type; }).front();
    };
    place(SlotType::Use)->OnPersonReachesSlot();
    place(SlotType::CitizenOnlyUse)->OnPersonReachesSlot();
    place(SlotType::Use)->OnPersonLeavesSlot();
    EXPECT_TRUE(isLit()) << "the clerk is at the cabinet, the visitor waits";
    place(SlotType::CitizenOnlyUse)->Free();
    EXPECT_FALSE(isLit());
}

} // namespace
} // namespace game
