#include "framework/assets/sprites_db.h"

#include "engine/base/files.h"
#include "engine/base/log.h"

namespace game {

void AtlasData::AddSprite(const std::string& name, const std::string& guid) {
    if (!spriteAtlas.Has(name)) spriteAtlas.Set(name, guid);
}

void AtlasData::Delete(const std::vector<std::string>& names) {
    for (const std::string& name : names) Delete(name);
}

std::vector<std::string> AtlasData::GetAllGUID() const {
    std::vector<std::string> ids;
    for (const auto& [name, guid] : spriteAtlas) ids.push_back(guid);
    return ids;
}

void SpritesDB::Add(const std::string& packingTag, const std::string& name, const std::string& guid) {
    AtlasData& atlas = atlases[packingTag];
    atlas.Name = packingTag;
    atlas.AddSprite(name, guid);
}

std::vector<std::string> SpritesDB::GetAllSprites() const {
    std::vector<std::string> names;
    for (const auto& [tag, atlas] : atlases)
        for (const auto& [name, guid] : atlas.spriteAtlas) names.push_back(name);
    return names;
}

AtlasData* SpritesDB::GetAtlasAt(size_t index) {
    const std::vector<std::string> tags = GetAllPackingTags();
    if (index < tags.size()) return atlases.Find(tags[index]);
    engine::log::Info("There is no atlas {}", index);
    return nullptr;
}

void SpritesDB::DeleteAtlas(size_t index) {
    if (const AtlasData* atlas = GetAtlasAt(index)) atlases.Remove(std::string(atlas->Name));
}

void SpritesDB::Save() const {
    engine::WriteFile(engine::DataFolder() / PATH, engine::Write(*this).Write());
}

} // namespace game
