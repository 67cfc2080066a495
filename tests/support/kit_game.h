#pragma once

#include <cmath>

#include "engine/base/random.h"
#include "engine/canvas/controls.h"
#include "engine/frame.h"
#include "framework/debug.h"
#include "framework/start/app.h"
#include "framework/start/kernel.h"
#include "game/gamedata/quillan_game_models.h"
#include "kit/editor/game_editor.h"
#include "kit/kit.h"
#include "kit/services/service_section.h"
#include "kit/tutorial/tutorial.h"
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
    /// What the game knows otherwise than its server; empty if they agree. When a boost is over, and what lies in no
    /// inventory, only one side knows.
    static std::string Disagreement() {
        standin::GameServer& server = Scene().Get<standin::ServerService>().Server();
        standin::Account& account = *server.FindAccount(Scene().Get<UserModel>().id_user);
        QuillanGameDynamicModel there;
        engine::Read(server.DynamicData(account), there);
        auto theirs = Seen(there, account.player);
        std::string text;
        for (const auto& [name, seen] : Seen(Scene().Get<GameDynamicModel>(), Scene().Get<UserModel>())) {
            if (theirs[name] != seen) text += fmt::format("{} is {}, at the server {}\n", name, seen, theirs[name]);
            theirs.erase(name);
        }
        for (const auto& [name, seen] : theirs) text += fmt::format("{} is only at the server: {}\n", name, seen);
        return text;
    }

    /// Any button that the page "Services" shows, but those that lead away from there.
    static void PressSomething() {
        auto sections = Scene().All<ServiceSection>();
        std::erase_if(sections, [](ServiceSection* section) {
            const bool leadsAway = section->name == "Scenes";
            if (leadsAway) section->isOpen = false;
            return leadsAway;
        });
        if (engine::Random::The().Int(0, 5) == 0)
            for (ServiceSection* section : sections) section->isOpen = false;
        if (std::ranges::none_of(sections, &ServiceSection::isOpen)) Pick(sections).isOpen = true;
        GameEditor::instance->isShown = true;
        Advance(0.1);
        const engine::SceneObject* page = GameEditor::instance->Host().Find("Page"); // none when the game starts over
        if (page) Pick(page->AllBelow<engine::Button>()).clicked.Raise();
        Advance(std::pow(10.0f, engine::Random::The().Float(-1, 1)));
    }

    static engine::SceneObject& SceneObject() { return *engine::Scenes::The().Find("Template"); }
    static engine::Container& Scene() { return SceneObject().Home(); }

    std::optional<App> app;

private:
    static std::map<std::string, std::string> Seen(const GameDynamicModel& data, const UserModel& player) {
        std::map<std::string, std::string> seen;
        for (const auto& [id, amount] : player.resources) seen[id] = std::to_string(amount);
        for (const auto& [id, building] : data.buildings)
            seen[id] = fmt::format("{}, level {}, {}", building->templateId, building->level, building->bIsBuilding);
        for (const auto& [id, inventory] : data.inventories)
            for (const auto& [place, slot] : inventory.slots)
                if (const ItemDynamicModel* item = data.items.Find(slot.itemId))
                    seen[fmt::format("{} {}", id, place)] = engine::Write(*item).Write();
        const engine::Json all = engine::Write(data);
        for (const char* table : {"characters", "quests", "playerChests", "freeChests", "friends", "inbox", "sales"})
            for (const auto& [id, record] : *all.Find(table)->As<engine::Json::Object>())
                seen[std::string(table) + " " + id] = record.Write();
        return seen;
    }
    template <class T>
    static T& Pick(const std::vector<T*>& all) {
        return *all[static_cast<size_t>(engine::Random::The().Int(0, static_cast<int>(all.size())))];
    }
};

} // namespace game::kit
