#include "framework/server/accounts/authentication.h"

#include <fmt/format.h>

#include "engine/preferences.h"
#include "engine/scene/scenes.h"
#include "framework/server/accounts/device.h"
#include "framework/server/accounts/login.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/connected.h"

namespace game {
namespace {

using engine::Preferences;
using testing::ElementsAre;
using testing::IsEmpty;

struct GamesService final : engine::Object, IGamesService {
    bool isWorking = true;
    bool isSignedIn = false;
    int asked = 0;

    void Activate() override {}
    void Authenticate(std::function<void(bool, const std::string&)> onDone) override {
        ++asked;
        isSignedIn = isWorking;
        onDone(isWorking, "g");
    }
    bool IsAuthenticated() const override { return isSignedIn; }
    std::string UserId() const override { return "g"; }
    void SignOut() override { isSignedIn = false; }
    void ShowAchievements(std::function<void()> onClosed) override { onClosed(); }
};

class AuthenticationTest : public Connected {
protected:
    AuthenticationTest() {
        engine::Installer::Run("DITaskManagerInstaller", *container);
        engine::Installer::Run("DIAuthenticationSystemInstaller", *container);
        container->Bind<IGamesService>().To(service);
        engine::Web::The().AnswerFrom(address, [this](const engine::WebRequest& request) {
            asked.push_back(request.url.substr(request.url.find("User/")));
            if (changesMind) service.isSignedIn = false;
            return engine::WebReply{.body = fmt::format(R"({{"result":2,"errorCode":{}}})", linkError)};
        });
    }
    ~AuthenticationTest() override { engine::Scenes::The().Clear(); }

    /// One start of the game, up to and with the login. Tells whether the sign-in was offered.
    bool Start() {
        engine::Scenes::The().Clear();
        auto& scene = engine::Scenes::The().Make("Scene", *container);
        auto& task = scene.Add<TaskAuthenticate>();
        auto& manager = scene.Add<TaskManager>();
        manager.taskContainer = scene;
        const int before = service.asked;
        manager.StartTasks();
        EXPECT_TRUE(task.IsCompleted());
        container->Get<IMessageBusGlobalSubscriber>().Notify(LoginOkEvent());
        Frames(10);
        return service.asked > before;
    }

    GamesService service;
    int linkError = 1902;
    bool changesMind = false; ///< signs out again before the server answers
    std::vector<std::string> asked;
};

TEST_F(AuthenticationTest, IsOfferedOnceAndAgainToWhoeverWasSignedIn) {
    service.isWorking = false;
    EXPECT_TRUE(Start());
    EXPECT_FALSE(Start()) << "whoever declined is left in peace";
    EXPECT_THAT(asked, IsEmpty());

    Preferences::The().SetInt("HasBeenAuthenticated", true);
    service.isWorking = true;
    EXPECT_TRUE(Start());
    EXPECT_FALSE(Start()) << "still signed in";
    service.isSignedIn = false;
    EXPECT_TRUE(Start());
    container->Get<IAuthenticationSystem>().SignOff();
    EXPECT_FALSE(Start()) << "the player's own wish";
}

TEST_F(AuthenticationTest, EachPlatformHasItsWay) {
    EditorAuthenticationSystem editor;
    editor._forceEditorSocial = true;
    const auto android = container->Make<AndroidAuthenticationSystem>();
    const auto other = container->Make<IOsAuthenticationSystem>();
    const struct {
        IAuthenticationSystem& system;
        const char *network, *user, *reported;
        bool isLeft; ///< when the game signs the player off
    } cases[] = {{*android, "GooglePlay", "g", "Social:Google Play Game Services:Authentication:Success", true},
                 {*other, "GameCenter", "g", "Social:Game Center:Authentication:Success", false},
                 {editor, "Editor", "forcedSocialUserId000001", nullptr, true}};
    for (const auto& [system, network, user, reported, isLeft] : cases) {
        analytics.events.clear();
        std::string heard;
        const auto hear = [&heard](const std::string& text) { heard = text; };
        system.Authenticate(hear, [](const std::string&) { FAIL(); });
        EXPECT_EQ(heard, user);
        EXPECT_EQ(system.GetUserId(), user);
        EXPECT_STREQ(system.SocialNetworkName(), network);
        EXPECT_EQ(analytics.events, reported ? std::vector<std::string>{reported} : std::vector<std::string>());
        system.SignOff();
        EXPECT_EQ(system.IsAuthenticated(), !isLeft) << network;
        service.isSignedIn = false;
    }
    editor._forceEditorSocial = false;
    editor.Authenticate([](const std::string&) { FAIL(); },
                        [](const std::string& text) { EXPECT_FALSE(text.empty()); });
}

TEST_F(AuthenticationTest, LinksNobodyWhoSignedOutAgain) {
    changesMind = true;
    Start();
    EXPECT_THAT(asked, ElementsAre("User/CheckLink"));
}

TEST_F(AuthenticationTest, LinksAnAccountThatNobodyHas) {
    Start();
    EXPECT_THAT(asked, ElementsAre("User/CheckLink", "User/UpdateLink"));
    service.isSignedIn = false;
    linkError = 1901;
    Start();
    EXPECT_THAT(asked, ElementsAre("User/CheckLink", "User/UpdateLink", "User/CheckLink"));
    service.isSignedIn = false;
    container->Get<UserModel>().social_network_data["GooglePlay"].id = "g";
    Start();
    EXPECT_EQ(asked.size(), 3u) << "the server knows the link";
}

} // namespace
} // namespace game
