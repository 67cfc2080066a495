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

} // namespace
} // namespace game
