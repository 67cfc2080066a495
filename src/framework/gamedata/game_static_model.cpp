#include "framework/gamedata/game_static_model.h"

#include "engine/base/log.h"
#include "engine/crypto.h"
#include "engine/preferences.h"
#include "engine/record/fields.h"
#include "framework/analytics.h"

namespace game {
namespace {

// The keys under which the device keeps things.
constexpr std::string_view localUserId = "lpid";
constexpr std::string_view cacheBundleName = "gdbn";
constexpr std::string_view cacheBundleCrc = "gdc";
constexpr std::string_view cacheBundleContent = "gdf";

} // namespace

void GameStaticModel::List(engine::Fields& f) {
    f("crcList", crcList)("inApps", inApps)("inGames", inGames)("resources", resources)("characters", characters);
    f("leveling", leveling)("items", items)("buildings", buildings)("inventories", inventories)("config", config);
    f("spins", spins)("bundles", bundles)("arenas", arenas)("questGroups", questGroups)("quests", quests);
    f("chests", chests);
}

void GameStaticModel::Clear() {
    std::vector<std::string_view> names;
    engine::Fields naming = engine::Fields::Naming(names);
    List(naming);
    engine::Json::Object nothing;
    for (const std::string_view name : names) nothing.emplace_back(name, nullptr);
    engine::Read(nothing, *this);
}

std::string GameStaticModel::GetCrc(std::string_view id) const {
    const std::string* crc = Get(crcList, "Crc", id);
    return crc ? *crc : "";
}

std::vector<const ResourceStaticModel*> GameStaticModel::GetResourcesArray() const {
    std::vector<const ResourceStaticModel*> records;
    for (const auto& [id, resource] : resources) records.push_back(&resource);
    return records;
}

std::string GameStaticModel::Serialized(std::string_view table) const {
    return engine::Write(*this).Find(table)->Write();
}

std::optional<std::string> GameStaticModel::GetPremiumResourceId() const {
    for (const auto& [id, resource] : resources)
        if (resource.premium) return resource.id;
    return std::nullopt;
}

void GameStaticModel::SendMissingDefinitionError(std::string_view elementType, std::string_view templateId) const {
    const std::string message = fmt::format("Missing static of type {} with id {}", elementType, templateId);
    engine::log::Error("{}", message);
    if (_analytics) _analytics->SendEvent(ErrorEvent("MISSING_STATIC", ErrorEvent::ESeverity::Critical, message));
}

std::string GameStaticModel::LocalUserId() const {
    return engine::ProtectedPreferences::The().Get(localUserId);
}

bool GameStaticModel::IsLocalUserIdOutOfReach() const {
    return engine::ProtectedPreferences::The().IsOutOfReach(localUserId);
}

void GameStaticModel::SetLocalUserId(std::string_view id) {
    engine::ProtectedPreferences::The().Set(localUserId, id);
}

bool GameStaticModel::Set(engine::Record& target, std::string_view content) {
    try {
        const engine::Json document = engine::Json::Parse(content);
        if (!document.Is<engine::Json::Object>()) throw engine::JsonError("no object of tables");
        engine::Check(document, target);
        engine::Read(document, target);
        return true;
    } catch (const std::exception& error) {
        engine::log::Error("UNABLE TO DESERIALIZE GAME STATIC DATA CONTENT. FORCING RELOAD. {}", error.what());
        return false;
    }
}

bool GameStaticModel::UseBundleInCache(engine::Record& target, std::string_view bundleName, std::string_view crc) {
    const auto& cache = engine::ProtectedPreferences::The();
    if (cache.Get(cacheBundleName) != bundleName || cache.Get(cacheBundleCrc) != crc) return false;
    const std::string content = cache.Get(cacheBundleContent);
    const std::string found = engine::Md5(content);
    if (found != crc) {
        engine::log::Info("GameData cache file wrong CRC. Local={} Remote={} Requesting a new file.", found, crc);
        return false;
    }
    engine::log::Info("Using GameData from cache! {}", bundleName);
    return Set(target, content);
}

bool GameStaticModel::SetAndSave(engine::Record& target, std::string_view bundleName, std::string_view content) {
    if (!Set(target, content)) return false;
    auto& cache = engine::ProtectedPreferences::The();
    cache.Set(cacheBundleName, bundleName);
    cache.Set(cacheBundleCrc, engine::Md5(content));
    cache.Set(cacheBundleContent, content);
    engine::log::Info("New game data used and saved for next boot ups {}", bundleName);
    return true;
}

} // namespace game
