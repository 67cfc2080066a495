#pragma once

#include "engine/record/fields.h"

namespace game {

/// Which pictures an atlas was packed from: their assets' ids by their names.
class AtlasData {
public:
    std::string Name; ///< the packing tag
    engine::OrderedMap<std::string, std::string> spriteAtlas;

    void List(engine::Fields& f) { f("Name", Name)("spriteAtlas", spriteAtlas); }
    /// Unless there is one of that name.
    void AddSprite(const std::string& name, const std::string& guid);
    void Delete(std::string_view name) { spriteAtlas.Remove(name); }
    void Delete(const std::vector<std::string>& names);
    std::vector<std::string> GetAllGUID() const;
    std::string GetGUIDAt(size_t index) const { return GetAllGUID().at(index); }
    size_t Count() const { return spriteAtlas.Size(); }
};

/// All atlases by packing tag, for tools that pack them.
class SpritesDB {
public:
    static constexpr const char* PATH = "Assets/Resources/Atlas.json"; ///< below the data folder

    engine::OrderedMap<std::string, AtlasData> atlases;

    void List(engine::Fields& f) { f("atlases", atlases); }
    void Add(const std::string& packingTag, const std::string& name, const std::string& guid);
    std::vector<std::string> GetAllPackingTags() const { return atlases.Keys(); }
    std::vector<std::string> GetAllSprites() const;
    /// Null, with a line in the log, if there aren't so many.
    AtlasData* GetAtlasAt(size_t index);
    void DeleteAtlas(size_t index);
    size_t AtlasCount() const { return atlases.Size(); }
    size_t SpritesCount() const { return GetAllSprites().size(); }
    void Save() const;
};

} // namespace game
