#include <gtest/gtest.h>

#include <filesystem>
#include <regex>

#include "engine/base/files.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/label.h"
#include "engine/draw/window.h"
#include "engine/input/pointer.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/text/localization.h"
#include "engine/text/numbers.h"
#include "framework/text/durations.h"

namespace game {
namespace {

using namespace engine;

TEST(TemplatesTest, AllPartsOfTheInterfaceAreThereAndTheirTextsFitInEveryLanguage) {
    Container nothing;
    SceneObject& screen = Scenes::The().Make("screen", nothing);
    screen.Add<Canvas>();
    for (const auto& file : std::filesystem::directory_iterator(DataFolder() / "templates/ui"))
        if (file.is_regular_file()) Create("ui/" + file.path().stem().string(), screen);
    EXPECT_EQ(ReportedContentErrors(), 0);
    for (const Language& language : Localization::Languages()) {
        Localization::The().SwitchLanguage(language.code);
        for (const Label* label : screen.AllBelow<Label>())
            EXPECT_FALSE(label->IsCut()) << label->Host().Path() << ": " << label->Text();
    }
    Localization::The().SwitchLanguage("EN");
    EXPECT_EQ(ReportedContentErrors(), 0);
    Scenes::The().Clear();
}

/// What code writes on them.
TEST(TemplatesTest, TheTextsThatTheyAreGivenFitInEveryLanguage) {
    constexpr struct {
        const char *screen, *label, *sheet, *keys;
    } written[] = {
        {"splash_screen", "TipArea/Tip", "UI", "UI_TIP_.*"},
        {"city_loading_screen", "Ribbon/Title", "DISTRICTS", "C[0-9]+_NAME"},
        {"city_loading_screen", "Money", "UI", "UI_HINT_CITY_.*"},
        {"login_error_popup", "Container/Message", "UI", "UI_PROXY_ERROR|UI_LOGIN_ERROR_MESSAGE"},
        {"simple_popup", "Container/Header/Title", "UI",
         ".*_TITLE|.*_TITLE_POPUP|.*_HEADER|UI_WARNING|UI_REVIEW_TITLE"},
        {"simple_popup", "Container/Message", "UI", ".*_MESSAGE|.*_DESCRIPTION.*|UI_ARE_YOU_SURE"},
        {"welcome_back_menu", "Panel/LimitWidget/WarningLabel", "UI", "UI_TIME_LIMIT_INFO_.*"},
        {"welcome_back_menu", "Panel/StationTime/Label", "UI", "UI_STATION_TIME"},
        {"welcome_back_menu", "Panel/BalanceWidget/Info", "UI", "UI_WELCOME_INFO_.*"},
        {"welcome_back_menu", "Panel/BalanceWidget/AppliedPanel/Label", "UI", "UI_X[23]_APPLIED|UI_LIQUIDATED"},
        {"dialog_menu", "MessageContainer/MessageLabel", "TUTORIAL", ".*"},
        {"construction_notice", "Building/Label", "ZONES", ".*_NAME"},
        {"construction_notice", "Built/Label", "ZONES", ".*_NAME"},
        {"parts/station/category", "Title/Tag/Label", "ZONES", "CATEGORY_.*"},
        {"parts/station/not_built", "Words/TitleLabel", "ZONES", ".*_NAME"},
        {"parts/station/not_built", "Words/DescriptionLabel", "ZONES",
         "(RECEPTION|CITIZENREPORTS|INTERNS|DETECTIVES|FORENSICS|LAB|ARCHIVE|BUREAU|URBANSECURITY|INTERVENTIONUNIT|"
         "SUMMITUNIT|TACTICS|PARKING|DUNGEON|INTERROGATION|ENERGY|TECH)_DESCRIPTION"},
        {"parts/shop/event_pack", "Message", "UI", "UI_KEY_(INSIDE|OWNED)_MESSAGE"},
        {"map_menu", "CityDistrictWidget/Top/Name/DistrictNameLabel", "DISTRICTS", ".*_DISTRICT_.*_NAME"},
        {"map_menu", "CityDistrictWidget/DistrictDescriptionLabel", "DISTRICTS", ".*_DISTRICT_.*_DESCRIPTION"},
        {"map_menu", "CityDistrictWidget/Top/Name/DistrictNumberLabel", "UI", "UI_DISTRICT_NUMBER_FORMAT"},
        {"parts/map/city_card", "Words/NameLabel", "DISTRICTS", "C[0-9]+_NAME|UNKNOWN_NAME"},
        {"parts/map/city_card", "Words/DescriptionLabel", "DISTRICTS", "C[0-9]+_DESCRIPTION|UNKNOWN_DESCRIPTION"},
        {"cities_menu", "EventCityWidget/City/Words/NameLabel", "DISTRICTS", "C9999_NAME"},
        {"cities_menu", "EventCityWidget/City/Words/DescriptionLabel", "DISTRICTS", "C9999_DESCRIPTION"},
        {"simple_popup", "Container/Header/Title", "CRIMINALS", ".*_DETECTED_TITLE"},
        {"simple_popup", "Container/Message", "CRIMINALS", ".*_DETECTED_MESSAGE"},
        {"parts/wanted/info", "Words/TitleLabel", "CRIMINALS", "C[0-9]+_WANTED_[A-Z]+_TITLE"},
        {"parts/wanted/info", "Words/SubtitleLabel", "CRIMINALS", ".*_SUBTITLE"},
        {"parts/wanted/info", "Words/DescriptionLabel", "CRIMINALS", "C[0-9]+_WANTED_[A-Z]+_DESCRIPTION"},
        {"parts/wanted/not_revealed", "Words/TitleLabel", "CRIMINALS", ".*_UNDETECTED_TITLE"},
        {"parts/wanted/not_revealed", "Words/DescriptionLabel", "CRIMINALS", ".*_UNDETECTED_DESCRIPTION"},
        {"hud", "TopBar/ProgressWidget/StarNews/Label", "UI", "UI_STARS_FOR_CITY"},
        {"hud", "TopBar/ProgressWidget/StarNews/Label", "UI", "UI_BADGES_FOR_CITY|UI_COMPLETE_FOR_CITY"},
        {"parts/wanted/quest", "Progress/TitleLabel", "QUESTS", ".*_Q[0-9]+_TITLE"},
        {"criminal_arrested_menu", "Content/InfoContent/NameLabel", "CRIMINALS", "(?!.*DETECTED).*_TITLE"},
        {"criminal_arrested_menu", "Content/InfoContent/CaughtMessageLabel", "CRIMINALS", ".*_CAUGHT_MESSAGE"},
        {"criminal_arrested_menu", "Content/RewardsWidget/Rewards/MoneyPerHour/Label", "COMMON", "CM_PER_HOUR"},
        {"interrogatory_mini_game_menu", "CriminalText", "INTERROGATIONS", ".*_CRIMINAL"},
        {"interrogatory_mini_game_menu", "Answer_1/Label", "INTERROGATIONS", ".*_(GOOD|NEUTRAL|BAD)"},
        {"interrogatory_mini_game_menu", "Plate/CriminalName", "CRIMINALS", "C[0-9]+_WANTED_[A-Z]+_TITLE"},
        {"event_summary_menu", "Container/Panel/Header/Title", "EVENT", "EVENT_.*_NAME"},
        {"parts/event/card", "Name", "CARDS", "EVENT_.*_NAME"},
        {"parts/event/card", "Description", "CARDS", "EVENT_.*_DESCRIPTION"},
        {"parts/event/booster", "Name", "EVENT", "EVENT_BOOSTER_NAME"},
        {"parts/event/booster", "Bonuses/Offline/Label", "UI", "UI_UNLIMITED"},
        {"parts/event/minion", "Who/Words/Name", "CRIMINALS", ".*_(MINION_[0-9]+|BOSS)_TITLE|UNKNOWN"},
        {"parts/event/minion", "Who/Words/Description", "CRIMINALS", ".*_(MINION_[0-9]+|BOSS)_DESCRIPTION"},
        {"parts/event/boss", "Who/Words/Name", "CRIMINALS", ".*_BOSS_TITLE"},
        {"parts/event/boss", "Who/Words/Description", "CRIMINALS", ".*_BOSS_DESCRIPTION"},
        {"parts/event/minion_arrested", "Name", "CRIMINALS", ".*_MINION_[0-9]+_TITLE"},
        {"parts/event/boss_arrested", "Name", "CRIMINALS", ".*_BOSS_TITLE"},
        {"parts/event/goal", "Progress/Description", "QUESTS", "QU_CRIMINAL_CASE_.*"},
        {"parts/event/goal_done", "Description", "QUESTS", "QU_CRIMINAL_CASE_.*"},
        {"parts/event/entry", "TitleLabel", "EVENT", "EVENT_COMING_SOON"},
        {"go_to_event_menu", "Container/Header/Title", "EVENT", "EVENT_.*_NAME"},
        {"go_to_event_menu", "Container/Prizes/Card/Title", "CARDS", "EVENT_.*_NAME"},
        {"go_to_event_menu", "Container/Prizes/Totals/Description", "CARDS", "EVENT_.*_DESCRIPTION"},
        {"event_booster_info_menu", "Container/Bonuses/List/Offline/Value", "UI", "UI_UNLIMITED"},
        {"cards_pack_opening_menu", "Card/Name", "CARDS", ".*_NAME"},
        {"cards_pack_opening_menu", "Card/About/Description", "CARDS", ".*_DESCRIPTION"},
        {"cards_pack_opening_menu", "Card/Gain", "UI", "UI_CARD_COMPLETE"},
        {"tip_popup", "Container/Offer/Reward/Label", "UI", "UI_CRIMINALS_COUNT"},
        {"parts/shop/worker", "Words/Name", "SHOP", "SHOP_(MONEY|OFFLINE)_[0-9]+_NAME"},
        {"parts/shop/worker", "Words/Description", "SHOP", "SHOP_(MONEY|OFFLINE)_[0-9]+_DESCRIPTION"},
        {"parts/shop/worker", "Words/Bonus/Units", "UI", "UI_CURRENT_OFFLINE_LIMIT|UI_EXTRA_EARNINGS_COUNT"},
        {"parts/shop/income", "Units", "UI", "UI_INCOME"},
        {"parts/shop/time", "Units", "UI", "UI_OFFLINE_COLOR_FORMAT"},
        {"shop_gacha_detail_menu", "Container/Header/Title", "UI", "UI_(BASIC|ADVANCED|EXPERT)_GACHA_SPIN"},
        {"parts/cards/collection_card", "Name", "CARDS", ".*_NAME"},
        {"card_detail_menu", "Container/Card/Name", "CARDS", ".*_NAME"},
        {"card_detail_menu", "Container/About/DescriptionBackground/Description", "CARDS", ".*_DESCRIPTION"},
        {"card_detail_menu", "Container/About/Rank/Rarity", "UI", "UI_(COMMON|RARE|EPIC|LEGENDARY)"},
        {"card_detail_menu", "Container/About/Rank/Level", "UI", "UI_LEVEL"},
        {"store_popup", "Container/Product/Title", "SHOP", "SHOP_.*_NAME"},
        {"advert_popup", "Container/Bar/TimeLeft", "UI", "UI_ADVERT_TIME_LEFT"},
        {"notification_banner", "Banner/Text", "NATIVE", ".*_TITLE"},
        {"notification_banner", "Banner/Text", "NOTIFICATIONS", ".*"},
        {"help_page", "Container/Panel/Content/Article/Paper/Head/Title", "HELP", "HELP_.*_TITLE"},
        {"help_page", "Container/Panel/Content/Article/Paper/Text", "HELP", "HELP_.*_TEXT"},
        {"zone_menu", "Container/Sheet/Header/TitleLabel", "ZONES", ".*_NAME"},
        {"zone_menu", "Container/Sheet/BuildWidget/Title", "ZONES", ".*_NAME"},
        {"zone_menu", "Container/Sheet/BuildWidget/Description", "ZONES", ".*_DESCRIPTION"},
        {"zone_menu", "Container/Sheet/BuildWidget/BuildButton/Caption", "UI", "UI_BUILD|UI_UPGRADE"},
        {"zone_menu", "Container/Sheet/Sides/WorkersWidget/TitleLabel", "PEOPLE", ".*"},
    };
    Container nothing;
    SceneObject& screen = Scenes::The().Make("screen", nothing);
    screen.Add<Canvas>();
    for (const auto& [name, path, sheet, keys] : written) {
        SceneObject& object = Create("ui/" + std::string(name), screen);
        const SceneObject* place = object.Find(path, Include::Inactive);
        ASSERT_TRUE(place) << name << " has no " << path;
        auto& label = *place->Get<Label>();
        const std::regex wanted(keys);
        for (const Language& language : Localization::Languages()) {
            const Localization::Sheet texts = Localization::Load(language.code)[sheet];
            for (const auto& [key, text] : texts) {
                if (!std::regex_match(key, wanted)) continue;
                label.SetText(text);
                EXPECT_FALSE(label.IsCut()) << language.name << ", " << key << " on " << label.Host().Path();
            }
        }
        object.Destroy();
    }
    Scenes::The().Clear();
}

TEST(TemplatesTest, LongTimesFitInEveryLanguage) {
    constexpr int limit = 25 * 3600, away = 24 * 3600 - 60, month = 30 * 24 * 3600 - 60; // seconds
    constexpr struct {
        const char *screen, *label, *key;
        int time;
    } written[] = {
        {"welcome_back_menu", "Panel/LimitWidget/ClockLabel", "UI_TIME_LIMIT", limit},
        {"welcome_back_menu", "Panel/LimitWidget/WarningLabel", "UI_TIME_LIMIT_INFO_LIMITED", month},
        {"welcome_back_menu", "Panel/LimitWidget/WarningLabel", "UI_TIME_LIMIT_INFO_UNLIMITED", month},
        {"welcome_back_menu", "Panel/StationTime/Label", "UI_STATION_TIME", away},
    };
    Container nothing;
    SceneObject& screen = Scenes::The().Make("screen", nothing);
    screen.Add<Canvas>();
    for (const auto& [name, path, key, seconds] : written) {
        SceneObject& object = Create("ui/" + std::string(name), screen);
        auto& label = object.Find(path, Include::Inactive)->Need<Label>();
        for (const Language& language : Localization::Languages()) {
            Localization::The().SwitchLanguage(language.code);
            label.SetText(FillText(Text(key), ToLongReadableTime(seconds), ToLongReadableTime(limit)));
            EXPECT_FALSE(label.IsCut()) << language.name << ": " << label.Text();
        }
        object.Destroy();
    }
    Localization::The().SwitchLanguage("EN");
    Scenes::The().Clear();
}

TEST(TemplatesTest, TheIncomeOfAFinishedStationFitsInEveryLanguage) {
    Container nothing;
    SceneObject& screen = Scenes::The().Make("screen", nothing);
    screen.Add<Canvas>();
    const SceneObject& values = *Create("ui/hud", screen).Find("TopBar/Values");
    for (const char* counter : {"EnergyArea", "EnergyArea/EnergyWidget"})
        values.Find(counter, Include::Inactive)->SetActive(true);
    const SceneObject& income = *values.Find("MoneyBalanceWidget");
    for (const Language& language : Localization::Languages()) {
        Localization::The().SwitchLanguage(language.code);
        for (const char* amount : {"+58,688,888", "-50,000,000", "+44,444,444"}) {
            income.Find("Label")->Need<Label>().SetText(amount);
            for (const Label* label : income.AllBelow<Label>())
                EXPECT_FALSE(label->IsCut()) << language.name << ": " << label->Text() << " beside " << amount;
        }
    }
    Localization::The().SwitchLanguage("EN");
    Scenes::The().Clear();
}

TEST(TemplatesTest, WhatHidesTheGameHidesItOnTheWidestScreensToo) {
    constexpr glm::ivec2 size(2560, 720);
    Window::The().SetSize(size);
    Container nothing;
    SceneObject& screen = Scenes::The().Make("screen", nothing);
    screen.Add<Canvas>();
    for (const char* name : {"cover", "splash_screen", "city_loading_screen", "simple_popup", "settings_menu",
                             "welcome_back_menu", "increase_income_menu", "advert_popup", "store_popup", "help_page"}) {
        SceneObject& object = Create("ui/" + std::string(name), screen);
        object.Visit(Include::Inactive, [](SceneObject& part) {
            part.SetActive(true);
            return false;
        });
        for (const glm::vec2 corner : {glm::vec2(1), glm::vec2(size) - 1.0f})
            EXPECT_TRUE(Pointers::IsOverInterface(corner)) << name;
        object.Destroy();
    }
    Scenes::The().Clear();
    Window::The().SetSize({720, 1280});
}

} // namespace
} // namespace game
