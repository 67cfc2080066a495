#include "game/analytics/analytics_controller.h"

#include <gmock/gmock.h>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "framework/debug.h"
#include "game/gamedata/quillan_game_models.h"

namespace game {
namespace {

using testing::HasSubstr;
using Action = VideoAdEvent::VIDEO_AD_EVENT_ACTION;

class AnalyticsTest : public testing::Test {
protected:
    AnalyticsTest() {
        settings.isDebugBuild = false;
        gameData.resources["gems"].premium = true;
        container->Bind<GameMetricsAnalyticsProvider>().To<GameMetricsAnalyticsProvider>();
        container->Bind<SocialAnalyticsProvider>().To<SocialAnalyticsProvider>();
        container->Bind<AttributionAnalyticsProvider>().To<AttributionAnalyticsProvider>();
        container->Bind<AttributionSettings>().To<AttributionSettings>();
        container->Bind<AttributionCallbacks>().To<AttributionCallbacks>();
        container->Bind<AnalyticsController, IAnalyticsProvider>().To<AnalyticsController>();
        container->Bind<AnalyticsSettings>().To(settings);
        container->Bind<GameStaticModel>().To(gameData);
        container->Start();
    }
    bool Send(const IEvent& event) {
        std::filesystem::remove_all(engine::SaveFolder() / "analytics");
        return container->Get<IAnalyticsProvider>().SendEvent(event);
    }
    static std::string Heard(const char* service) {
        return engine::ReadFile(engine::SaveFolder() / "analytics" / (std::string(service) + ".txt")).value_or("");
    }

    AnalyticsSettings settings;
    QuillanGameStaticModel gameData;
    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();
};

TEST_F(AnalyticsTest, EachServiceHearsWhatItHasANameFor) {
    const ResourceEvent gems(ResourceEvent::EType::Substraction, "CARDS", "PACK", 40, "gems");
    const ResourceEvent money(ResourceEvent::EType::Substraction, "ZONE", "CELL", 40, "money");
    const BusinessEvent purchase("PACK", "Hats & Coats", 0.999f, "0,99 €", "EUR", "SHOP");
    const struct {
        const char* what;
        const IEvent& event;
        const char *metrics, *social, *attribution; // a part of the line; empty: nothing
    } cases[] = {
        {"design", DesignEvent("Started", {}, {"Video", "Ad"}), R"("event":"Video:Ad:Started")", "", ""},
        {"purchase", purchase, R"("amount":99,"itemType":"PACK","itemId":"HatsAndCoats")", R"("amount":0.999)",
         R"("revenue":"0.999")"},
        {"another price", BusinessEvent("PACK", "A", 4.99f, "", "EUR", "SHOP"), R"("amount":499)", "4.99", "4.99"},
        {"gems", gems, R"("flow":"sink","currency":"gems")", "spent_credits", R"("price":"40")"},
        {"money", money, R"("currency":"money")", "", ""},
        {"watched", VideoAdEvent(Action::Saw, "DEFAULT", "NET"), "Saw:NET:DEFAULT:VIDEO", "", ""},
        {"no more", VideoAdEvent(Action::MaxVideos, "DEFAULT", "NET"), "MaxVideos:Statistics:VIDEO", "", ""},
        {"checkout", CheckoutInitiatedEvent("PACK", "A", 1, "EUR"), "", "checkout_initiated", ""},
        {"tutorial", TutorialCompletionEvent("Arrest"), "", R"("success":1)", R"("success":"True")"},
        {"login", LoginEvent(), "", "", "login"},
        {"level", LevelAchievedEvent(3, 40), "", R"("level":3)", R"("level":"3","score":"40")"},
        {"registration", CompleteRegistrationEvent(), "", "registration_complete", "registration_complete"},
        {"rating", RateEvent(5, 4), "", R"("value":4.0)", R"("max_rating_value":"5")"},
        {"achievement", AchievementUnlockedEvent("Tea"), "", R"("description":"Tea")", R"("description":"Tea")"},
        {"share", SocialShareEvent("Tea"), "", "", "share"},
        {"invitation", SocialInviteEvent("Tea"), "", "", "invite"},
        {"reminder", OpenedFromPushNotificationEvent(), "", "", "opened_from_push_notification"},
    };
    for (const auto& [what, event, metrics, social, attribution] : cases) {
        EXPECT_TRUE(Send(event)) << what;
        for (const auto& [service, line] :
             {std::pair{"game_metrics", metrics}, {"social", social}, {"attribution", attribution}}) {
            EXPECT_THAT(Heard(service), HasSubstr(line)) << what;
            EXPECT_EQ(Heard(service).empty(), std::string(line).empty()) << what << " " << service;
        }
    }
}

TEST_F(AnalyticsTest, NobodyHearsAnythingWhileTheyAreOff) {
    settings.isDebugBuild = true;
    container->Get<IAnalyticsProvider>().Initialize();
    container->Get<IAnalyticsProvider>().SetUserId("index1");
    EXPECT_TRUE(Send(LoginEvent()));
    EXPECT_FALSE(std::filesystem::exists(engine::SaveFolder() / "analytics"));
}

/// Nobody tells these two anything yet.
TEST_F(AnalyticsTest, TheCloudAndTheLogMayBeToldToo) {
    const BusinessEvent purchase("PACK", "Hats & Coats", 0.999f, "0,99 €", "EUR", "SHOP");
    const auto cloud = container->Make<CloudAnalyticsProvider>();
    EXPECT_FALSE(cloud->SendEvent(purchase));
    cloud->Initialize();
    EXPECT_TRUE(cloud->SendEvent(purchase));
    EXPECT_THAT(Heard("cloud"), HasSubstr("BUSSINESS:PACK:HatsAndCoats"));

    std::string log;
    Debug::isLogging = true;
    const auto before = engine::log::Listen([&log](engine::LogLevel, std::string_view line) { log += line; });
    EXPECT_TRUE(container->Make<EditorAnalyticsProvider>()->SendEvent(purchase));
    engine::log::Listen(before);
    Debug::isLogging = false;
    EXPECT_THAT(log, HasSubstr("#Analytics# [Business -> Purchased Hats & Coats (PACK) for 0,99 € "));
}

TEST_F(AnalyticsTest, LongMessagesAreCut) {
    Send(ErrorEvent("x", ErrorEvent::ESeverity::Warning, std::string(10000, 'x')));
    EXPECT_THAT(Heard("game_metrics"), HasSubstr(":\"" + std::string(8191, 'x') + "\""));
    EXPECT_THAT(Heard("game_metrics"), HasSubstr("warning"));
}

} // namespace
} // namespace game
