#pragma once

#include "framework/server/accounts/user_model.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/money/money_service.h"
#include "game/quests/quests.h"
#include "game/quests/statistics.h"
#include "game/station/zone_controller.h"
#include "game/wanted/film/criminal_arrested_menu.h"
#include "game/wanted/special_criminal_menu.h"
#include "game/wanted/special_criminals.h"
#include "support/played_game.h"

namespace game {

/// A game whose player is after a wanted criminal.
struct Hunt : PlayedGame {
    explicit Hunt(std::string id = "C01_WANTED_TRAFFIC") : id(std::move(id)) {}

    const std::string id;
    SpecialCriminalController& Criminal() const { return *Get<SpecialCriminalSystem>().Find(id); }
    SpecialCriminalMenuController& Menu() const { return Get<SpecialCriminalMenuController>(); }
    double Money() const { return Get<MoneyService>().Money(); }
    int Gems() const { return Get<UserModel>().resources.Find("gems")->Get(); }
    void CloseMenus() const {
        while (Get<UISystem>().TopMostMenu()) {
            Get<UISystem>().HideTopMostMenu();
            Advance(1);
        }
    }

    void Travel(int level) const {
        const auto travel = Get<TravelService>().TravelToCity(level);
        while (travel.IsRunning()) Advance(0.1);
        WaitUntilPlayed();
    }
    /// The server answers a call a frame.
    template <class Condition>
    void WaitForAll(Condition&& isSo) const {
        for (int i = 0; i < 1000 && !std::ranges::all_of(
                                        Get<SpecialCriminalSystem>().All(),
                                        [&](const auto* criminal) { return std::invoke(isSo, *criminal); });
             ++i)
            Advance(0.1);
    }

    /// Whatever the chain asks for has happened.
    void MeetGoals() const {
        auto& statistics = Get<StatisticsSystem>();
        for (int i = 0; i <= Criminal().progress.QuestsCount(); ++i)
            if (const QuestController* quest = Criminal().progress.FindQuest(i))
                statistics.SetInt(quest->GetStaticModel().goal_parameter[0], quest->GetStaticModel().goal_value[0]);
        Get<SpecialCriminalSystem>().Refresh();
    }
    void Claim(int quest) const {
        Menu().OnClaimQuestClicked(Criminal(), quest);
        Advance(3);
    }
    void BuildCells() const {
        for (const char* cell : {"C01_DUNGEON_SPECIAL_01", "C01_DUNGEON_SPECIAL_02"})
            Get<CitySystem>().CurrentCity()->zones.FindZone(cell)->build.LevelUpInstantly();
    }
    /// All but the arrest is done.
    void CatchUp() const {
        Criminal().Detect();
        Criminal().Reveal();
        MeetGoals();
        for (int i = 0; i < Criminal().progress.QuestsCount(); ++i) Claim(i);
        BuildCells();
    }
    /// The player is impatient.
    void Arrest() const {
        for (int i = 0; i < 50; ++i) {
            if (i % 2 == 0) Menu().OnArrestCriminalButtonClicked(Criminal());
            Advance(0.1);
        }
        Advance(10);
        CloseReward();
        Advance(8);
    }
    /// With it the film ends.
    void CloseReward() const {
        const CriminalArrestedMenu& reward = Get<CriminalArrestedMenu>();
        if (reward.IsVisible() && !reward.IsHiding()) Get<UISystem>().HideTopMostMenu();
    }
};

} // namespace game
