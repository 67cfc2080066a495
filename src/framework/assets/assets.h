#pragma once

#include <any>
#include <map>
#include <typeinfo>

#include "engine/canvas/sprite.h"
#include "engine/inject/container.h"
#include "engine/record/settings.h"
#include "framework/message_bus.h"

namespace game {

/// When a bundle that an asset came from may be closed.
enum class CleanType { ON_EXIT_SCENE, MANUAL };

/// Closes the bundles whose assets belonged to the scene.
struct ExitSceneEvent : IMessageBusEvent {};

struct AssetRequest {
    const std::type_info& type;
    std::string_view name;
    bool closeBundle = false; ///< at once, if the asset came from one
    CleanType cleanType = CleanType::ON_EXIT_SCENE;
};

/// Gives every asset that the game asks for by name or by resource path ("Quillan/UI/Icons/money"): a picture
/// (engine::Sprite) or a template (engine::TemplateName).
struct IAssetProvider {
    virtual ~IAssetProvider() = default;
    /// If nobody has it: a marker for a picture, else none.
    template <class T = engine::Sprite>
    T ProvideResourceByName(std::string_view name, bool closeBundle = false,
                            CleanType cleanType = CleanType::ON_EXIT_SCENE) {
        const std::any found = Provide({typeid(T), name, closeBundle, cleanType});
        return found.has_value() ? std::any_cast<T>(found) : T();
    }
    virtual std::any Provide(const AssetRequest& request) = 0;
    /// Gives back what was taken from a bundle. False if it came from none.
    virtual bool UnloadResource(std::string_view name) = 0;
};
struct IProvideFromAtlas {
    virtual ~IProvideFromAtlas() = default;
    virtual engine::Sprite ProvideSpriteFromAtlasByName(std::string_view name) = 0;
};

/// Pictures that the game knows by other names than their files have. The case of letters doesn't matter.
class Atlas final : public engine::Settings<Atlas> {
public:
    struct SpriteData {
        std::string name;
        engine::Sprite sprite;
        void List(engine::Fields& f) { f("name", name)("sprite", sprite); }
    };
    std::vector<SpriteData> spritesData;
    void List(engine::Fields& f) { f("spritesData", spritesData); }

    /// Lets GetSprite find what is listed. Of several with the same name the first counts.
    void Setup();
    /// Lists one more, unless there is one of that name.
    void AddSprite(const std::string& name, const engine::Sprite& sprite);
    /// None if there is none.
    engine::Sprite GetSprite(std::string_view name) const;

private:
    std::map<std::string, engine::Sprite, std::less<>> _atlasDict;
};

/// Where AssetManager looks, besides the downloaded bundles.
struct CustomAtlasSettings : engine::Settings<CustomAtlasSettings> {
    struct Settings {
        std::vector<std::string> BuildAtlases;       ///< folders of data/sprites; the first picture of a name counts
        std::vector<std::string> BundleAtlasesNames; ///< their bundles are opened at the start
        void List(engine::Fields& f) { f("BuildAtlases", BuildAtlases)("BundleAtlasesNames", BundleAtlasesNames); }
    };
    Settings Atlases;
    void List(engine::Fields& f) { f("Atlases", Atlases); }
};

/// A place where assets are. What isn't there, the next one may have.
class AssetProvider : public engine::Object, public IAssetProvider, public engine::Disposable {
public:
    explicit AssetProvider(AssetProvider* nextProvider = nullptr) : _nextProvider(nextProvider) {}
    std::any Provide(const AssetRequest& request) final;
    bool UnloadResource(std::string_view name) override;
    void Dispose() override {}

protected:
    /// Nothing if it isn't here.
    virtual std::any Look(const AssetRequest& request) = 0;

private:
    AssetProvider* _nextProvider;
};

/// Looks in the downloaded bundles, then among the pictures by the name of their file, whatever folder the path names,
/// then in the Atlas, and at last for a file of exactly that path. A picture that nobody has is reported, and shows as
/// a marker.
class AssetManager final : public engine::Object,
                           public IAssetProvider,
                           public IProvideFromAtlas,
                           public engine::Disposable {
public:
    AssetManager();
    ~AssetManager() override;

    std::any Provide(const AssetRequest& request) override;
    bool UnloadResource(std::string_view name) override;
    engine::Sprite ProvideSpriteFromAtlasByName(std::string_view name) override;
    void Dispose() override;

private:
    void OnMade() override;
    bool HasAtlas() const;

    engine::Injected<CustomAtlasSettings> _settings;
    engine::Injected<Atlas> _atlas;
    engine::Owned<class FromResourcesFolderProvider> _resourcesProvider;
    engine::Owned<class FromAtlasProvider> _atlasProvider;
    engine::Owned<class FromTarvoNewAtlasSystemProvider> _newSystemAtlasProvider;
    engine::Owned<class FromBundleProvider> _bundleProvider;
};

} // namespace game
