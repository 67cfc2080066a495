#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/flow/flow.h"
#include "engine/scene/scene_object.h"

namespace engine {

/// A scene that is being loaded over several frames.
struct SceneLoading {
    float progress = 0; ///< 0 to 1
    bool isDone = false;
    Ref<SceneObject> scene; ///< none if it couldn't be loaded
};

/// All that is in the world: the loaded scenes, each an object of its name, and the things that outlive them.
class Scenes {
public:
    static Scenes& The();

    /// Above everything; searches from here find whatever is active.
    SceneObject& Root() { return *_root; }
    /// For what stays when scenes are replaced.
    SceneObject& Persistent() { return *_persistent; }

    enum class Mode { Replace, Add };
    /// Loads data/scenes/NAME.txt. When it returns, the scene's objects are awake, have what they need from this
    /// container, and can be found. A scene that names installers has a container of its own below this one; that
    /// starts as soon as the scene stands, and is disposed just before it ends. A file that can't be used is reported
    /// and gives an empty scene.
    SceneObject& Load(const std::string& name, Mode mode, Container& container);
    /// The same, spread over the next frames.
    std::shared_ptr<SceneLoading> LoadAsync(std::string name, Mode mode, Container& container);
    /// An empty scene.
    SceneObject& Make(const std::string& name, Container& container);
    void Unload(const std::string& name);
    /// All but what is persistent.
    void UnloadAll();

    SceneObject* Find(std::string_view name) const;
    bool IsLoaded(std::string_view name) const { return Find(name) != nullptr; }
    /// The scene that counts as the current one: the last one loaded in Replace mode or set; once that is gone, another
    /// one. Null while none is loaded.
    SceneObject* Active() const;
    void SetActive(SceneObject& scene) { _current = &scene; }

    /// Updates every active component in hierarchy order. The frame loop calls it.
    void Update();
    /// Something was added or moved: the order of updates is found anew before the next frame's.
    void ForgetOrder() { _orderKnown = false; }
    /// For a component that is destroyed; the others keep theirs.
    void LeaveOrder(const Component& component) { _order[static_cast<size_t>(component._turn)] = nullptr; }

    /// Unloads everything, also what is persistent.
    void Clear();

private:
    Scenes();
    Flow<> RunLoading(std::string name, Mode mode, Ref<Container> container, std::shared_ptr<SceneLoading> loading);

    Container _nothing; // answers the needs of the roots, which have none
    Owned<SceneObject> _root;
    SceneObject* _persistent = nullptr;
    Ref<SceneObject> _current;
    std::vector<Component*> _order; // null where one was destroyed
    bool _orderKnown = false;
};

/// The first component of a class among the scenes that this container answers, also if it is switched off. For
/// services that are parts of a scene: `container.Bind<Kernel>().From(&InScene<Kernel>)`.
template <class T>
T* InScene(Container& container) {
    for (const auto& scene : Scenes::The().Root().Children()) {
        if (!scene->IsAtHomeIn(container)) continue;
        if (T* found = scene->GetBelow<T>(Include::Inactive)) return found;
    }
    return nullptr;
}

} // namespace engine
