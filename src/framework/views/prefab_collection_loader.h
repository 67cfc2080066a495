#pragma once

#include "engine/flow/flow.h"
#include "engine/scene/template.h"

namespace game {

/// Shows one of a family of templates below a container, and swaps it: "Zone_Locked", "Zone_Building", "Zone_01".
class PrefabCollectionLoader final : public engine::Object {
public:
    /// For services that are given their loaders' maker.
    struct Factory final : engine::Object {
        static engine::Owned<PrefabCollectionLoader> Create(std::string folderPath, std::string prefix,
                                                            engine::SceneObject& containerInScene) {
            return engine::MakeOwned<PrefabCollectionLoader>(std::move(folderPath), std::move(prefix),
                                                             containerInScene);
        }
    };

    /// The family's names begin with the prefix; its files lie in that folder of data/templates. Adopts the first child
    /// of the container whose name contains the prefix.
    PrefabCollectionLoader(std::string folderPath, std::string prefix, engine::SceneObject& containerInScene);

    /// What is shown, or null.
    engine::SceneObject* InstanceInScene() const { return _instance.Get(); }
    /// Keeps what is shown if it is this one already. Null, with an error in the log, if there is no such template.
    engine::SceneObject* Load(std::string_view suffix);
    /// The same a frame later; meanwhile nothing is shown. Only the latest request counts, the others end with what is
    /// shown then.
    engine::Flow<engine::Ref<engine::SceneObject>> LoadAsync(std::string suffix);
    /// Also takes back a request that is still under way.
    void Unload();
    void Dispose() { Unload(); }

private:
    std::string NameOf(std::string_view suffix) const;
    bool IsShown(std::string_view name) const { return _instance && _instance->Name() == name; }
    engine::SceneObject* Instantiate(const std::string& name);

    std::string _folderPath; // empty or with a slash at its end
    std::string _prefix;
    engine::Ref<engine::SceneObject> _container;
    engine::Ref<engine::SceneObject> _instance;
    int _request = 0; // what was asked for before the last Unload is not made any more
};

} // namespace game
