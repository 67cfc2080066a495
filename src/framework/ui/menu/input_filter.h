#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/scene_object.h"

namespace game {

/// Says which elements of a scene's interface react to fingers; what outlives scenes always does, and so does what
/// covers everything. Tutorials let the player touch only what they speak of, and a locked selection lets nothing
/// through. The names are those of the objects that would hear the press, not of the pictures on them. Only the filter
/// that was made last counts; once that is destroyed, everything reacts.
class FilteredInputModule final : public engine::Object {
public:
    FilteredInputModule();

    /// None: everything reacts, and every click counts as the expected one.
    std::optional<std::string> clickableObject;
    /// React as well, but aren't the expected ones.
    std::vector<std::string> clickableWithoutCallbackObjects;
    std::function<void()> onTouchHandled;   ///< the expected element was clicked
    std::function<void()> onTouchUnhandled; ///< somebody tapped what doesn't react, or nothing

    bool IsFilterEnabled() const { return clickableObject && !clickableObject->empty(); }
    /// Nothing reacts but what is listed.
    void Lock();
    void Unlock() { clickableObject.reset(); }

    bool IsClickable(const engine::SceneObject& target, bool& isMainClickableGO) const;

private:
    void OnTapped(bool wasClick);

    bool _isMainTouched = false; // by the press or click that is being judged
};

} // namespace game
