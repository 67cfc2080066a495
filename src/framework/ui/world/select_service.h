#pragma once

#include <string>

#include "engine/canvas/rect.h"
#include "engine/inject/container.h"
#include "engine/input/gestures.h"
#include "engine/scene/scene_object.h"

namespace game {

struct ICameraService;
class FilteredInputModule;

struct ISelectServiceEventsListener {
    virtual ~ISelectServiceEventsListener() = default;
    virtual void OnSceneObjectSelected(engine::SceneObject& sceneObject) = 0;
};

/// What the player taps in the world: objects on the layer "Gameplay" that have a collider themselves.
struct ISelectService {
    virtual ~ISelectService() = default;
    virtual void Initialize() = 0;
    virtual void Dispose() = 0;
    /// From now on only what has exactly this name reacts to taps, in the world and in the interface.
    virtual void Lock(std::string_view objectName) = 0;
    /// However often it was locked.
    virtual void Unlock() = 0;

    /// What a tap there chooses in the world, if nothing lies over it. May be null.
    virtual engine::SceneObject* FindTapped(const glm::vec2& place) const = 0;
    /// The ground under the last tap that chose something.
    virtual const glm::vec3& TappedGround() const = 0;
    /// A tap on this sign counts for what it shows, as long as both can be seen.
    virtual void SetSign(engine::Rect& sign, engine::SceneObject& shown) = 0;

    /// Locks everything: nothing has this name.
    static constexpr std::string_view nothing = "no_object_has_this";
};

class SelectService final : public engine::Object, public ISelectService {
public:
    void Initialize() override;
    void Dispose() override;
    void Lock(std::string_view objectName) override;
    void Unlock() override;
    engine::SceneObject* FindTapped(const glm::vec2& place) const override;
    const glm::vec3& TappedGround() const override { return _tappedGround; }
    void SetSign(engine::Rect& sign, engine::SceneObject& shown) override;

private:
    void OnSimpleTap(const engine::Gesture& gesture);

    engine::Injected<ISelectServiceEventsListener> _listener;
    engine::Injected<ICameraService> _cameraService;
    engine::Injected<FilteredInputModule> _filteredInputModule;
    std::string objectNameFilter;
    glm::vec3 _tappedGround{0};
    glm::vec2 _pressedAt{0}; // the last tap on the interface
    double _timePressed = -1;
    engine::Ref<engine::Rect> _sign;
    engine::Ref<engine::SceneObject> _shown;
};

} // namespace game
