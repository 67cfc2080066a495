#include "game/support/support.h"

#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "engine/preferences.h"
#include "framework/game_settings.h"
#include "framework/server/accounts/device.h"
#include "framework/server/accounts/user_model.h"
#include "framework/ui/menu/popups.h"
#include "game/lessons/tutorial_progress.h"
#include "game/station/zones_system.h"
#include "game/support/review.h"
#include "support/played_game.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

/// A support service that notes what it is told.
struct Service final : engine::Object, ISupportService {
    void Install(const std::string&, const std::string&, const std::string&, const engine::Json& options) override {
        told.push_back("install " + options.Write());
    }
    void Login(const std::string& identifier, const std::string& name) override {
        told.push_back("login " + identifier + " " + name);
    }
    void RegisterDeviceToken(const std::string& token) override { told.push_back("token " + token); }
    void ShowConversation(const engine::Json&) override { told.push_back("conversation"); }
    void ShowFAQs(const std::string& section, const engine::Json& options) override {
        told.push_back("articles " + section + options.Write());
    }
    void HandlePushNotification(const engine::Json& data) override { told.push_back("message " + data.Write()); }

    std::vector<std::string> Told() { return std::exchange(told, {}); }
    std::vector<std::string> told;
};

struct NoDevice final : engine::Object, IDeviceInfo {
    std::string Name() const override { return ""; }
    std::string Model() const override { return ""; }
    std::string UniqueId() const override { return ""; }
    std::optional<std::string> AdvertisingId() const override { return {}; }
};

TEST(SupportTest, TheServiceKnowsWhoAsks) {
    const std::string install = R"(install {"enableInAppNotification":"yes","enableDefaultFallbackLanguage":"yes",)"
                                R"("disableEntryExitAnimations":"no","enableInboxPolling":"no","enableLogging":"yes",)"
                                R"("enableAutomaticThemeSwitching":"yes","disableErrorReporting":"no",)"
                                R"("screenOrientation":1,"supportedFileFormats":["token"]})";
    const std::string articles =
        R"(articles {"enableContactUs":"after_viewing_faqs","gotoConversationAfterContactUs":"no","requireEmail":"no",)"
        R"("hideNameAndEmail":"no","enableFullPrivacy":"no","showSearchOnNewConversation":"no",)"
        R"("showConversationResolutionQuestion":"yes","enableTypingIndicator":"yes","showConversationInfoScreen":"yes"})";
    Service service;
    NoDevice device;
    GameSettings gameSettings;
    SupportSettings settings;
    UserModel user;
    user.id_user = "first";
    const auto container = engine::MakeOwned<engine::Container>();
    container->Bind<ISupportService>().To(service);
    container->Bind<IDeviceInfo>().To(device);
    container->Bind<GameSettings>().To(gameSettings);
    container->Bind<SupportSettings>().To(settings);
    container->Bind<UserModel>().To(user);
    container->Bind<PushMessaging>().To<PushMessaging>();
    container->Bind<SupportSystem>().To<SupportSystem>();
    container->Start();
    EXPECT_THAT(service.Told(), ElementsAre(install, "login first first"));

    auto& messages = container->Get<PushMessaging>();
    messages.tokenReceived.Raise("A");
    messages.messageReceived.Raise(engine::Json::Parse(R"({"text":"1"})"));
    messages.messageReceived.Raise(engine::Json::Parse(R"({"origin":"shop"})"));
    messages.messageReceived.Raise(engine::Json::Parse(R"({"origin":"support","text":"2"})"));
    EXPECT_THAT(service.Told(), ElementsAre("token A", R"(message {"origin":"support","text":"2"})"));

    user.id_user = "second";
    engine::Preferences::The().SetString("last_token", "B");
    container->Get<SupportSystem>().ShowFAQS();
    EXPECT_THAT(service.Told(), ElementsAre(install, "login second second", "token B", articles));

    std::string opened;
    const auto before = engine::log::Listen([&](engine::LogLevel, std::string_view text) { opened = text; });
    container->Get<SupportSystem>().OpenMail();
    EXPECT_EQ(opened, "") << "nobody would read it";
    settings.supportAddress = "chief@example.com";
    gameSettings.APP_NAME = "Tea & Cake";
    container->Get<SupportSystem>().OpenMail();
    engine::log::Listen(before);
    EXPECT_THAT(opened, StartsWith("Opening mailto:chief@example.com?subject=Tea%20%26%20Cake%2C%20support&body="
                                   "%0A%20%0A%20%0A%20%0A%0A-----"));
    EXPECT_THAT(opened, HasSubstr("-%0AUser%20id%3A%20second%0A%20Nick%3A%20%0A%20Platform%3A%20"));
}

TEST(ReviewTest, ThePlayerIsAskedUntilTheyAgreeOnce) {
    TutorialProgressService::CompleteAll();
    const PlayedGame game;
    game.Get<ZonesSystem>().Find("C01_RECEPTION_WINDOW_01")->build.LevelUpInstantly();
    auto& popup = game.Get<BinaryChoicePopupController>();
    const auto isAsked = [&game] {
        game.Get<IReviewService>().AskForReview();
        PlayedGame::Advance(7);
        return game.Get<BinaryChoicePopup>().IsVisible();
    };
    EXPECT_FALSE(isAsked()) << "there is no page to rate it on";
    game.Get<GameSettings>().URL_GOOGLE_PLAY = "https://example.com";
    game.Get<UISystem>().Open("SettingsMenu");
    EXPECT_FALSE(isAsked()) << "they are busy";
    game.Get<UISystem>().HideTopMostMenu();
    EXPECT_TRUE(isAsked());
    popup.OnCancelButtonClicked();
    PlayedGame::Advance(1);
    EXPECT_TRUE(isAsked());
    popup.OnConfirmButtonClicked();
    PlayedGame::Advance(1);
    EXPECT_FALSE(game.Get<BinaryChoicePopup>().IsVisible());
    EXPECT_FALSE(isAsked());
}

} // namespace
} // namespace game
