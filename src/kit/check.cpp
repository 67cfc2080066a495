#include "kit/check.h"

#include <fmt/format.h>

#include <filesystem>

#include "engine/base/extra_files.h"
#include "engine/base/files.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/text/content.h"
#include "framework/gamedata/authored.h"
#include "framework/gamedata/game_static_model.h"
#include "kit/prizes/gacha.h"

namespace game::kit {
namespace {

using engine::Json;

const std::filesystem::path folder = "kit";

/// All documents, by their paths: "server/player".
Json ReadDocuments() {
    Json documents = Json::Object();
    for (const std::filesystem::path path : engine::DataFiles(folder, ".json")) {
        try {
            const std::string name = path.lexically_relative(folder).replace_extension().generic_string();
            documents[name] = Json::Parse(engine::ReadDataFile(path).value_or(""));
        } catch (const engine::JsonError& error) {
            engine::ReportContent(engine::ContentError(path, 0, error.what()));
        }
    }
    return documents;
}

const Json::Object& MembersOf(const Json* object) {
    static const Json::Object none;
    const auto* members = object ? object->As<Json::Object>() : nullptr;
    return members ? *members : none;
}

/// Quests name their goals, and lotteries their prizes, in ways of their own: these make tables of them to be checked.
void AddGoals(Json& tables) {
    Json& goals = tables["tables/quests/goals"] = Json::Object();
    for (const auto& [id, quest] : MembersOf(tables.Find("tables/quests"))) {
        QuestStaticModel record;
        engine::Codec<QuestStaticModel>::Read(quest, record);
        for (size_t i = 0; i < std::min(record.goal_check.size(), record.goal_parameter.size()); ++i)
            goals[fmt::format("{} {}", id, i)] =
                Json::Object{{"type", record.goal_check[i]}, {"parameter", record.goal_parameter[i]}};
    }
}
void AddPrizes(Json& tables) {
    Json& all = tables["server/lotteries/prizes"] = Json::Object();
    for (const auto& [category, prizes] : MembersOf(tables.Find("server/lotteries/categories"))) {
        std::vector<PrizeCategory> records;
        engine::Codec<decltype(records)>::Read(prizes, records);
        for (const PrizeCategory& prize : records) {
            const bool isChoice = prize.json.starts_with('%');
            all[fmt::format("{} {}", category, all.As<Json::Object>()->size())] =
                Json::Object{{"type", prize.type}, {"json", engine::Write(Split(prize.json.substr(isChoice), ","))}};
        }
    }
}

void CheckNames(const Json& documents) {
    Json tables = Json::Object(), own = Json::Object();
    for (const auto& [name, document] : MembersOf(&documents)) {
        if (name.starts_with("tables/") && document.Is<Json::Object>())
            tables[name] = own[name.substr(7)] = document; // AuthoredGameData reports others
        if (!name.starts_with("server/")) continue;
        for (const auto& [member, table] : MembersOf(&document))
            if (table.Is<Json::Object>()) tables[name + "/" + member] = table;
    }
    GameStaticModel records;
    engine::Read(own, records);
    CheckRead(own, engine::Write(records), "kit/tables");

    const Json all = AuthoredGameData("kit/tables");
    for (const auto& [name, table] : MembersOf(all.Find("gameData"))) tables["game/" + name] = table;
    for (const char* table : {"game/resources", "game/items", "server/lotteries/gachas"})
        tables[table]["none"] = Json::Object();
    const Json hero = tables["server/player/main_player"], inbox = tables["server/player/inbox"];
    tables["server/player/characters"]["MAIN_PLAYER-U"] = hero;
    tables["server/player/messages"] = Json(MembersOf(inbox.Find("messages")));
    AddGoals(tables);
    AddPrizes(tables);
    CheckReferences(tables, "kit");
}

void CheckBundles() {
    engine::Container nothing;
    std::error_code none;
    for (const auto& bundle : std::filesystem::directory_iterator(engine::DataFolder() / folder / "bundles", none)) {
        engine::ExtraDataFiles::Files files;
        const std::filesystem::path here = folder / "bundles" / bundle.path().filename();
        for (const char* ending : {".txt", ".svg"})
            for (const std::filesystem::path path : engine::DataFiles(here, ending))
                files[path.lexically_relative(here).generic_string()] = engine::ReadDataFile(path).value_or("");
        const engine::ExtraDataFiles opened(std::move(files));
        engine::SceneObject& scene = engine::Scenes::The().Make("bundle", nothing);
        for (const auto& [path, text] : opened.All())
            if (path.starts_with("templates/"))
                engine::Create(std::filesystem::path(path.substr(10)).replace_extension().generic_string(), scene);
        engine::Scenes::The().Clear();
        engine::FreeDestroyed();
    }
}

} // namespace

void CheckKit() {
    const Json documents = ReadDocuments();
    try {
        CheckNames(documents);
    } catch (const std::exception& error) {
        engine::ReportContent(engine::ContentError(folder, 0, error.what()));
    }
    CheckBundles();
}

} // namespace game::kit
