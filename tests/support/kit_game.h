#pragma once

#include "engine/frame.h"
#include "framework/debug.h"
#include "framework/start/app.h"
#include "framework/start/kernel.h"
#include "kit/kit.h"
#include "kit/tutorial/tutorial.h"
#include "standin/kit/kit_command.h"
#include "standin/server_service.h"

namespace game::kit {

/// The real program as --kit starts it. It stands in the kit's scene.
class KitGame {
public:
    enum class Tutorial { Skipped, Running };
    explicit KitGame(Tutorial tutorial = Tutorial::Skipped) {
        Open();
        app.emplace();
        Advance(5);
        if (tutorial == Tutorial::Skipped) Scene().Get<TutorialController>("tutorial_DEMO").SkipTutorial();
    }
    ~KitGame() {
        app.reset();
        App::persistentScenes.resize(1);
        Debug::isDebugBuild = false;
    }
    static void Advance(double seconds) {
        for (; seconds > 0; seconds -= 0.02) engine::FrameLoop::The().Step(0.02);
    }
    /// The names of what the game knows otherwise than its server; empty if they agree.
    static std::string Disagreement() {
        standin::GameServer& server = Scene().Get<standin::ServerService>().Server();
        const standin::Account& account = *server.FindAccount(Scene().Get<UserModel>().id_user);
        standin::KitRecords records(server.ledger, &account);
        engine::Json ours = engine::Write(Scene().Get<GameDynamicModel>()), theirs = engine::Write(records.Player());
        ours["resources"] = engine::Write(Scene().Get<UserModel>().resources);
        theirs["resources"] = engine::Write(account.player.resources);
        std::string names;
        for (const char* name : {"resources", "buildings", "items", "inventories", "playerChests", "freeChests"})
            if (Sorted(ours[name]) != Sorted(theirs[name])) names += std::string(name) + " ";
        return names;
    }
    static engine::SceneObject& SceneObject() { return *engine::Scenes::The().Find("Template"); }
    static engine::Container& Scene() { return SceneObject().Home(); }

    std::optional<App> app;

private:
    static engine::Json Sorted(engine::Json json) {
        if (auto* members = json.As<engine::Json::Object>()) {
            for (auto& [name, value] : *members) value = Sorted(std::move(value));
            std::ranges::sort(*members, {}, &engine::Json::Object::value_type::first);
        }
        return json;
    }
};

} // namespace game::kit
