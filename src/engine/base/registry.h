#pragma once

#include "engine/base/object.h"
#include "engine/base/ordered_map.h"

namespace engine {

/// Owns all things of one kind, by id and in the order in which they were made.
template <class Id, class Thing>
class Registry {
public:
    const OrderedMap<Id, Owned<Thing>>& All() const { return _all; }
    /// Null if there is none of that id and class.
    template <class Kind = Thing>
    Kind* Find(const auto& id) const {
        const auto* found = _all.Find(id);
        return found ? dynamic_cast<Kind*>(found->get()) : nullptr;
    }
    /// All of a class that pass.
    template <class Kind = Thing, class Filter>
    std::vector<Kind*> FindAll(Filter&& filter) const {
        std::vector<Kind*> found;
        for (const auto& [id, thing] : _all)
            if (auto* match = dynamic_cast<Kind*>(thing.get()); match && filter(*match)) found.push_back(match);
        return found;
    }
    template <class Kind = Thing>
    std::vector<Kind*> FindAll() const {
        return FindAll<Kind>([](const Kind&) { return true; });
    }
    /// Null if none passes.
    template <class Kind = Thing, class Filter>
    Kind* FindFirst(Filter&& filter) const {
        for (const auto& [id, thing] : _all)
            if (auto* match = dynamic_cast<Kind*>(thing.get()); match && filter(*match)) return match;
        return nullptr;
    }
    /// Removes a thing once it has let go of all that it holds. Nothing happens if there is none of that id.
    void Remove(Id id) {
        Thing* thing = Find(id);
        if (!thing) return;
        thing->Dispose();
        _all.Remove(id);
    }

protected:
    OrderedMap<Id, Owned<Thing>> _all;
};

} // namespace engine
