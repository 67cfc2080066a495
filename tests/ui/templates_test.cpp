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
    Localization::The().SwitchLanguage(LanguageCode::EN);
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
        {"login_error_popup", "Container/Message", "UI", "UI_PROXY_ERROR|UI_LOGIN_ERROR_MESSAGE"},
        {"simple_popup", "Container/Header/Title", "UI",
         ".*_TITLE|.*_TITLE_POPUP|.*_HEADER|UI_WARNING|UI_REVIEW_TITLE"},
        {"simple_popup", "Container/Message", "UI", ".*_MESSAGE|.*_DESCRIPTION.*|UI_ARE_YOU_SURE"},
        {"welcome_back_menu", "Panel/LimitWidget/WarningLabel", "UI", "UI_TIME_LIMIT_INFO_.*"},
        {"welcome_back_menu", "Panel/BalanceWidget/Info", "UI", "UI_WELCOME_INFO_.*"},
        {"welcome_back_menu", "Panel/BalanceWidget/AppliedPanel/Label", "UI", "UI_X[23]_APPLIED|UI_LIQUIDATED"},
        {"dialog_menu", "MessageContainer/MessageLabel", "TUTORIAL", ".*"},
        {"construction_notice", "Building/Label", "ZONES", ".*_NAME"},
        {"construction_notice", "Built/Label", "ZONES", ".*_NAME"},
        {"parts/station/category", "Title/Tag/Label", "ZONES", "CATEGORY_.*"},
        {"parts/station/not_built", "Words/TitleLabel", "ZONES", ".*_NAME"},
        {"parts/station/not_built", "Words/DescriptionLabel", "ZONES",
         "(RECEPTION|CITIZENREPORTS|INTERNS|DETECTIVES|FORENSICS|LAB|ARCHIVE|BUREAU|URBANSECURITY|INTERVENTIONUNIT|"
         "TACTICS|PARKING|DUNGEON|INTERROGATION|ENERGY|TECH)_DESCRIPTION"},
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
        {"parts/wanted/quest", "Progress/TitleLabel", "QUESTS", ".*_Q[0-9]+_TITLE"},
        {"criminal_arrested_menu", "Content/InfoContent/NameLabel", "CRIMINALS", "(?!.*DETECTED).*_TITLE"},
        {"criminal_arrested_menu", "Content/InfoContent/CaughtMessageLabel", "CRIMINALS", ".*_CAUGHT_MESSAGE"},
        {"criminal_arrested_menu", "Content/RewardsWidget/Rewards/MoneyPerHour/Label", "COMMON", "CM_PER_HOUR"},
        {"interrogatory_mini_game_menu", "CriminalText", "INTERROGATIONS", ".*_CRIMINAL"},
        {"interrogatory_mini_game_menu", "Answer_1/Label", "INTERROGATIONS", ".*_(GOOD|NEUTRAL|BAD)"},
        {"interrogatory_mini_game_menu", "Plate/CriminalName", "CRIMINALS", "C[0-9]+_WANTED_[A-Z]+_TITLE"},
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

TEST(TemplatesTest, WhatHidesTheGameHidesItOnTheWidestScreensToo) {
    constexpr glm::ivec2 size(2560, 720);
    Window::The().SetSize(size);
    Container nothing;
    SceneObject& screen = Scenes::The().Make("screen", nothing);
    screen.Add<Canvas>();
    for (const char* name : {"cover", "splash_screen", "city_loading_screen", "simple_popup", "settings_menu",
                             "welcome_back_menu", "increase_income_menu", "advert_popup"}) {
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
