#include <fmt/format.h>

#include "framework/debug.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/login.h"
#include "framework/server/accounts/user_controller.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/core_server_settings.h"
#include "framework/start/restart_manager.h"
#include "game/save/save_service.h"
#include "game/shop/in_apps.h"
#include "game/shop/in_games.h"
#include "game/special_workers/special_workers_system.h"
#include "kit/editor/game_editor.h"
#include "kit/editor/game_editor_ui.h"
#include "kit/editor/server_calls.h"

/// The five pages that every developer's game has.
namespace game::kit {
namespace {

using namespace GameEditorUI;

/// Whether the game server answers, and what it was asked.
class CoreServerGameEditorMenu final : public IGameEditorMenu {
public:
    CoreServerGameEditorMenu() : IGameEditorMenu("CoreServer") {}

    void Listen() { _model.Listen(); }

    void Enable() override {
        _position = {0, 0};
        _echo = "Not sent";
    }
    void DrawEditor() override {
        StartScroll(_position);
        StartRow();
        if (Button("Echo")) Send();
        Label(_echo);
        if (Button("Clear")) _model.Clear();
        EndRow();
        for (ServerCallDebugEntry& entry : _model.calls) {
            const std::string title =
                fmt::format("{} {:.0f}s: {}, {}", entry.route, entry.time, entry.resultCode, entry.errorCode);
            entry.isOpen = StartCollapse(title, entry.isOpen);
            if (entry.isOpen) {
                Label(entry.url);
                Label(Beginning(entry.call));
                Label(Beginning(entry.response()));
            }
            EndCollapse();
        }
        EndScroll();
    }

private:
    void Send() {
        _echo = "Sent, not replied";
        const auto call = Get<CallFactory>().Create(CallEcho);
        call->Set("voice", "Echo test string");
        call->Call(engine::On<&CoreServerGameEditorMenu::OnOk>(*this),
                   engine::On<&CoreServerGameEditorMenu::OnFail>(*this));
    }
    void OnOk(CallBase&) { _echo = "echo success"; }
    void OnFail(CallBase&) { _echo = "echo fail"; }

    /// Questions and answers may hold a whole game.
    static std::string Beginning(const std::string& text) {
        constexpr size_t letters = 600, bytesOfALetter = 4;
        const auto pieces = Debug::Chop(text.substr(0, letters * bytesOfALetter), letters);
        return pieces.empty() ? "" : pieces.front();
    }

    glm::vec2 _position{0};
    std::string _echo;
    ServerCallDebugModel _model;
};

/// Buys whatever is sold, and tells how the last purchase of each kind has ended.
class InAppGameEditorMenu final : public IGameEditorMenu {
public:
    InAppGameEditorMenu() : IGameEditorMenu("InApp") {}

    void Enable() override {
        _position = {0, 0};
        _areSkusOpen = _areInAppsOpen = _areInGamesOpen = false;
    }
    void DrawEditor() override {
        StartScroll(_position);
        auto& native = Get<NativeInAppSystem>();
        auto& inApps = Get<InAppSystem>();
        auto& inGames = Get<InGameSystem>();
        const auto& gameData = Get<GameStaticModel>();

        _areSkusOpen = StartCollapse("Skus", _areSkusOpen);
        if (_areSkusOpen) {
            Status("Native InApp", native.LastPurchaseResult());
            for (const std::string& sku : native.Skus)
                if (Button(sku)) native.Purchase(sku).Detach();
        }
        EndCollapse();

        _areInAppsOpen = StartCollapse("InApps", _areInAppsOpen);
        if (_areInAppsOpen) {
            Status("InApp", inApps.LastPurchaseResult());
            for (const auto& [id, inApp] : gameData.inApps)
                if (Button(inApp.code + "(" + id + ")")) Buy(inApp).Detach();
        }
        EndCollapse();

        _areInGamesOpen = StartCollapse("InGames", _areInGamesOpen);
        if (_areInGamesOpen) {
            Status("InGame", inGames.LastPurchaseResult());
            for (const auto& [id, inGame] : gameData.inGames)
                if (Button(inGame.code + "(" + id + ")")) inGames.Purchase(inGame, "Editor").Detach();
        }
        EndCollapse();
        EndScroll();
    }

private:
    /// Staff that was bought begins at once, as in the shop.
    static engine::Flow<> Buy(const InAppStaticModel& inApp) {
        co_await Get<InAppSystem>().Purchase(inApp, "STANDARD");
        if (auto* staff = SceneContainer().Find<ISpecialWorkersSystem>()) staff->Refresh();
    }
    static void Status(const std::string& what, PURCHASE_RESULT result) {
        constexpr const char* words[] = {" error", " in process", " success", " canceled"};
        if (const auto index = static_cast<size_t>(result); index < std::size(words)) Label(what + words[index]);
    }

    glm::vec2 _position{0};
    bool _areSkusOpen = false, _areInAppsOpen = false, _areInGamesOpen = false;
};

/// Who plays, what they have, and how to become somebody else.
class PlayerInfoGameEditorMenu final : public IGameEditorMenu {
public:
    PlayerInfoGameEditorMenu() : IGameEditorMenu("Player") {}

    void Enable() override {
        _position = {0, 0};
        _newLocalUserId = Get<GameStaticModel>().LocalUserId();
    }
    void DrawEditor() override {
        StartScroll(_position);
        StartRow();
        if (Button("Register")) StartAgainAs("");
        if (Button("Relogin")) StartAgainAs(_newLocalUserId);
        EndRow();
        _newLocalUserId = TextField("LocalUserId", _newLocalUserId);
        const auto& player = Get<UserController>();
        Label("ID: " + player.GetIdUser());
        for (const std::string& id : PlayersOfThisDevice())
            if (id != player.GetIdUser() && Button("Before: " + id)) _newLocalUserId = id;
        _areResourcesOpen = StartCollapse("Resources", _areResourcesOpen);
        if (_areResourcesOpen)
            for (const std::string& resource : Get<GameStaticModel>().Resources())
                Label(fmt::format("{} {}", resource, player.GetResourceAmount(resource)));
        EndCollapse();
        EndScroll();
    }

private:
    /// Without an id, the start registers a new player. The station is saved first, as the old player may come back.
    static void StartAgainAs(const std::string& id) {
        if (auto* game = SceneContainer().Find<ISaveService>()) game->Save();
        Get<CoreServerSettings>().session.clear(); // nothing is saved any more, which would keep the old one's id
        Get<GameStaticModel>().SetLocalUserId(id);
        Get<IMessageBusGlobalSubscriber>().Notify(SyncErrorEvent{{}, 0});
    }

    glm::vec2 _position{0};
    std::string _newLocalUserId;
    bool _areResourcesOpen = false;
};

/// Shows what pages can be made of.
class TestUIGameEditorMenu final : public IGameEditorMenu {
public:
    TestUIGameEditorMenu() : IGameEditorMenu("TestUI") {}

    void Enable() override {
        _position = {0, 0};
        if (_string.empty()) _string = _values.front();
        _isIntOpen = _isStringOpen = _isOpen = false;
    }
    void DrawEditor() override {
        Box("Current SceneController");
        const SceneModel* scene = Get<Kernel>().CurrentScene();
        Label(scene ? scene->sceneControllerName : "");
        Box("Test Settings");
        StartScroll(_position);
        if (Button("TestUI2")) GameEditor::instance->PushMenu("TestUI2");
        StartGroup();
        _toggle = Toggle("Toggle", _toggle);
        SeparatorThin();
        _int = IntField("IntField", _int);
        SeparatorMedium();
        _float = FloatField("FloatField", _float);
        SeparatorWide();
        _text = TextField("TextField", _text);
        EndGroup();
        _isOpen = StartCollapse("Collapsible", _isOpen);
        if (_isOpen) {
            _index = ListPicker("ListPickerInt", _index, _values, _isIntOpen);
            _string = ListPicker("ListPickerStr", _string, _values, _isStringOpen);
        }
        EndCollapse();
        EndScroll();
    }

private:
    const std::vector<std::string> _values{"Value1", "Value2", "Value3"};
    glm::vec2 _position{0};
    bool _toggle = false;
    int _int = 0;
    float _float = 0;
    std::string _text;
    int _index = 0;
    std::string _string;
    bool _isIntOpen = false, _isStringOpen = false, _isOpen = false;
};

/// Shows that pages can lead to others, and back.
class TestUIGameEditorMenu2 final : public IGameEditorMenu {
public:
    TestUIGameEditorMenu2() : IGameEditorMenu("TestUI2", false) {}

    void Enable() override { _position = {0, 0}; }
    void DrawEditor() override {
        Box("Test Settings 2");
        StartScroll(_position);
        _text = TextField("IntField", _text);
        BackButton();
        EndScroll();
    }

private:
    glm::vec2 _position{0};
    std::string _text;
};

/// Has them all, and signs them up.
class GameEditorRegister final : public engine::Component {
    void OnAwake() override {
        for (IGameEditorMenu* menu :
             std::initializer_list<IGameEditorMenu*>{&_testUi, &_testUi2, &_coreServer, &_inApp, &_player})
            GameEditor::instance->RegisterMenu(*menu);
        _coreServer.Listen();
    }

    TestUIGameEditorMenu _testUi;
    TestUIGameEditorMenu2 _testUi2;
    CoreServerGameEditorMenu _coreServer;
    InAppGameEditorMenu _inApp;
    PlayerInfoGameEditorMenu _player;
};

const auto gameEditorRegister = engine::ComponentType::Of<GameEditorRegister>("GameEditorRegister");

} // namespace
} // namespace game::kit
