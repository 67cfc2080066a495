#pragma once

#include "engine/base/random.h"
#include "game/station/zone_controller.h"

namespace game {

/// Chooses one of those that are offered: the first, or any. It keeps no list, as people look for something all the
/// time.
template <class T>
class Choice {
public:
    explicit Choice(bool isRandom) : _isRandom(isRandom) {}

    void Offer(T& candidate) {
        ++_count;
        if (!_chosen || (_isRandom && engine::Random::The().Int(0, _count) == 0)) _chosen = &candidate;
    }
    /// Null if nothing was offered.
    T* Chosen() const { return _chosen; }

private:
    const bool _isRandom;
    int _count = 0;
    T* _chosen = nullptr;
};

/// Calls `visit` with everything of this type that is built in the zone, which may be null.
template <class F>
void ForChildZones(const ZoneQuillanController* parent, const std::string& childType, F&& visit) {
    if (!parent) return;
    for (const ZoneQuillanController* child : parent->hierarchy.Children())
        if (child->Is(childType) && child->IsBuilt()) visit(*child);
}

} // namespace game
