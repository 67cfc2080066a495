#pragma once

#include <map>
#include <memory>
#include <set>

#include "engine/canvas/sprite.h"
#include "engine/inject/container.h"
#include "engine/record/settings.h"
#include "kernel/gamedata/game_static_model.h"
#include "kernel/message_bus.h"

namespace game {

/// When a bundle that an asset came from may be closed.
enum class CleanType { ON_EXIT_SCENE, MANUAL };

/// Gives every picture that the game asks for by name or by resource path ("Quillan/UI/Icons/money").
struct IAssetProvider {
    virtual ~IAssetProvider() = default;
    /// A picture that nobody has is reported, and shows as a marker.
    virtual engine::Sprite ProvideResourceByName(std::string_view name, bool closeBundle = false,
                                                 CleanType cleanType = CleanType::ON_EXIT_SCENE) = 0;
    /// Gives back what was taken from a bundle. False if it came from none.
    virtual bool UnloadResource(std::string_view name) = 0;
};

/// Closes the bundles whose assets belonged to the scene.
struct ExitSceneEvent : IMessageBusEvent {};

struct IAssetBundle {
    virtual ~IAssetBundle() = default;
    /// None if the bundle doesn't hold it. The name is in small letters.
    virtual engine::Sprite Load(std::string_view name) = 0;
};
/// Opens bundles that were downloaded. A build that ships with all its pictures binds none.
struct IBundleSource {
    virtual ~IBundleSource() = default;
    /// Null if it can't be had.
    virtual std::unique_ptr<IAssetBundle> Open(const BundleModel& bundle) = 0;
};

/// Pictures that the game knows by other names than their files have.
struct SpriteAtlas : engine::Settings<SpriteAtlas> {
    struct SpriteData {
        std::string name;
        engine::Sprite sprite;
        void List(engine::Fields& f) { f("name", name)("sprite", sprite); }
    };
    std::vector<SpriteData> spritesData;
    void List(engine::Fields& f) { f("spritesData", spritesData); }
};

/// Where AssetManager looks, besides the downloaded bundles.
struct CustomAtlasSettings : engine::Settings<CustomAtlasSettings> {
    struct Settings {
        std::vector<std::string> BuildAtlases;       ///< folders of data/sprites; the first one with a name has it
        std::vector<std::string> BundleAtlasesNames; ///< their bundles are opened at the start
        void List(engine::Fields& f) { f("BuildAtlases", BuildAtlases)("BundleAtlasesNames", BundleAtlasesNames); }
    };
    Settings Atlases;
    void List(engine::Fields& f) { f("Atlases", Atlases); }
};

/// Looks in the downloaded bundles, then among the pictures by the name of their file, whatever folder the path names,
/// then in the SpriteAtlas. The case of letters doesn't matter.
class AssetManager final : public engine::Object, public IAssetProvider, public engine::Disposable {
public:
    engine::Sprite ProvideResourceByName(std::string_view name, bool closeBundle = false,
                                         CleanType cleanType = CleanType::ON_EXIT_SCENE) override;
    bool UnloadResource(std::string_view name) override;
    void Dispose() override;

private:
    struct OpenedBundle {
        std::unique_ptr<IAssetBundle> bundle;
        int assetsCount = 0; // how many were handed out
    };

    void OnMade() override;
    void OnExitScene(const ExitSceneEvent&);
    void AddFile(const std::string& path);
    engine::Sprite FromBundle(const std::string& key, bool closeBundle);
    engine::Sprite FromFiles(std::string_view name) const;

    engine::Injected<IMessageBus> _bus;
    engine::Injected<IGameStaticModel> _gameModel;
    engine::Injected<CustomAtlasSettings> _settings;
    engine::Injected<SpriteAtlas> _atlas;
    engine::MaybeInjected<IBundleSource> _bundles;
    std::map<std::string, OpenedBundle, std::less<>> _openedBundles;
    std::set<std::string> _toCleanOnExitScene;
    std::map<std::string, std::string, std::less<>> _files; // the sprites' names by the names of their files
};

} // namespace game
