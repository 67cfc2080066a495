#pragma once

#include <any>
#include <typeinfo>

#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "framework/gamedata/static_records.h"
#include "framework/start/micro_task.h"

/// Assets that are downloaded in bundles. A build that ships with all its assets binds no IBundleSource.
namespace game {

struct IAssetBundle {
    virtual ~IAssetBundle() = default;
    /// A picture (engine::Sprite) or a template (engine::TemplateName); nothing if the bundle doesn't hold it.
    virtual std::any Load(const std::type_info& type, std::string_view name) = 0;
    virtual std::vector<std::string> GetAssetNames() const = 0;
    /// Whoever holds this can go on using what was loaded when the bundle is closed.
    virtual std::shared_ptr<const void> Loaded() const { return nullptr; }
};

/// A bundle on its way.
struct IBundleRequest {
    virtual ~IBundleRequest() = default;
    virtual bool IsDone() const = 0;
    virtual float Progress() const = 0; ///< 0 to 1
    /// Returns when it is done.
    virtual void Wait() = 0;

    std::unique_ptr<IAssetBundle> bundle; ///< null until it is done, and after an error
    std::string error;
};
struct IBundleSource {
    virtual ~IBundleSource() = default;
    virtual std::unique_ptr<IBundleRequest> Request(const std::string& url, const Hash128& hash, uint32_t crc) = 0;
};

struct RepositoryConfig {
    engine::Ref<engine::Object> monoB; ///< who downloads it; the download ends with it
    std::string bundleName;
    std::string url;
    Hash128 hash{};
    uint32_t version = 0;
    uint32_t crc = 0;
    MicroTaskError taskOnError;
};

/// One bundle that is kept open for whoever knows its name.
class BundleRepository final : public engine::Object {
public:
    explicit BundleRepository(RepositoryConfig config) : _config(std::move(config)) {}

    /// What downloads the bundle when it is run.
    engine::Owned<Promise> InitializeRepositoryTask();
    bool Initialized() const { return !_error; }
    /// Of the running download; 0 if there is none.
    float Progress() const { return _www ? _www->Progress() : 0; }
    const std::string& Name() const { return _config.bundleName; }
    uint32_t Version() const { return _config.version; }
    /// What was loaded stays.
    void CloseBundle();
    std::vector<std::string> GetAssetNames() const;

    /// Null before the download, and once it was let go.
    std::unique_ptr<IAssetBundle> assetBundle;

private:
    engine::Flow<> Download(MicroTaskError onError);

    RepositoryConfig _config;
    std::shared_ptr<IBundleRequest> _www; // of the running download; a second one shares it
    std::shared_ptr<const void> _loaded;  // from a bundle that is closed
    bool _error = true;
    engine::MaybeInjected<IBundleSource> _source;
};

/// Downloaded bundles by name.
class BundleRepositories final : public engine::Object {
public:
    /// Does nothing if there is one of that name.
    void CreateNewBundleRepositoryWithConfig(RepositoryConfig config);
    bool IsRepositoryInitializated(std::string_view name) const;
    void UnloadRepository(std::string_view name) { _bundles.Remove(name); }
    /// Null if there is none.
    BundleRepository* Find(std::string_view name) const;

    /// Nothing if there is no such asset.
    template <class T = engine::TemplateName>
    T GetResourceFromBundle(std::string_view bundleName, std::string_view resourceName) const {
        const BundleRepository* found = Find(bundleName);
        if (!found || !found->assetBundle) return T();
        const std::any asset = found->assetBundle->Load(typeid(T), resourceName);
        return asset.has_value() ? std::any_cast<T>(asset) : T();
    }
    template <class T>
    std::vector<T> GetResourcesFromBundle(std::string_view bundleName) const {
        std::vector<T> assets;
        if (const BundleRepository* found = Find(bundleName))
            for (const std::string& name : found->GetAssetNames())
                if (T asset = GetResourceFromBundle<T>(bundleName, name)) assets.push_back(std::move(asset));
        return assets;
    }
    /// The templates whose copies have such a component.
    template <class T>
    std::vector<engine::TemplateName> GetResourcesFromBundleWithComponent(std::string_view bundleName) const {
        auto templates = GetResourcesFromBundle<engine::TemplateName>(bundleName);
        std::erase_if(templates, [](const engine::TemplateName& made) {
            engine::SceneObject& trial = engine::CreateInactive(made.name, engine::Scenes::The().Persistent());
            const bool hasIt = trial.Get<T>() != nullptr;
            trial.Destroy();
            return !hasIt;
        });
        return templates;
    }

    /// Closes bundles. What was loaded from them stays.
    void FreeBundleResourcesByName(std::string_view bundleName);
    void FreeBundlesResources();
    float GetBundleProgress(std::string_view bundleName) const;

private:
    engine::Injected<engine::Container> _container;
    engine::OrderedMap<std::string, engine::Owned<BundleRepository>> _bundles;
};

} // namespace game
