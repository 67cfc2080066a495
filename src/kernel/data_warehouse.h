#pragma once

#include "engine/base/log.h"
#include "engine/base/ordered_map.h"
#include "kernel/collections.h"

namespace game {

/// Runtime models by id, each linked to the others that it refers to. Models may be registered in any order: one whose
/// references can't be resolved yet waits and is tried again by every later pass.
template <class T>
class DataWarehouse : public engine::Object {
public:
    /// Takes the model over. A second one of the same id is refused with a warning.
    void Register(const std::string& id, engine::Owned<T> model) {
        if (_models.Has(id)) {
            engine::log::Warning("#Warehouse# Model element with id {} is already in warehouse {}", id, Name());
            return;
        }
        _unresolved.Enqueue(model.get());
        _models.Set(id, std::move(model));
    }
    void RegisterAndResolve(const std::string& id, engine::Owned<T> model) {
        Register(id, std::move(model));
        ResolveReferences(id);
    }
    void Unregister(std::string_view id) {
        if (T* model = Find(id)) {
            _unresolved.Remove(model);
            _models.Remove(id);
        } else {
            engine::log::Warning("#Warehouse# Model elemen with id {} is not registered in the warehouse {}", id,
                                 Name());
        }
    }
    void Clear() {
        _unresolved.Clear();
        _models.Clear();
    }

    /// Null if there is none.
    T* Find(std::string_view id) const {
        const auto* model = _models.Find(id);
        return model ? model->get() : nullptr;
    }
    template <std::predicate<const T&> Filter>
    std::vector<T*> Find(Filter filter) const {
        std::vector<T*> found;
        for (const auto& [id, model] : _models)
            if (filter(*model)) found.push_back(model.get());
        return found;
    }
    /// Walks ids and models in the order in which they were registered.
    auto begin() const { return _models.begin(); }
    auto end() const { return _models.end(); }

    /// Resolves this model, and whatever waited for it. False if something still waits.
    bool ResolveReferences(std::string_view id) {
        T* model = Find(id);
        if (!model || !ResolveReferences(*model)) return ResolveFailed();
        _unresolved.Remove(model);
        ResolveFailed();
        return true;
    }
    /// Resolves every model anew.
    bool ResolveAllReferences() {
        _unresolved.Clear();
        for (const auto& [id, model] : _models)
            if (!ResolveReferences(*model)) _unresolved.Enqueue(model.get());
        return _unresolved.Count() == 0 || ResolveFailed();
    }
    /// Tries those that wait, twice if need be, since the first pass may have made room for the second.
    bool ResolvePending() { return ResolveFailed() || ResolveFailed(); }
    /// Tries each of those that wait once.
    bool ResolveFailed() {
        bool all = true;
        for (size_t left = _unresolved.Count(); left > 0; --left) {
            T* model = _unresolved.Dequeue();
            if (ResolveReferences(*model)) continue;
            _unresolved.Enqueue(model);
            all = false;
        }
        return all;
    }

protected:
    /// Looks up what the model refers to and stores it there. False if something isn't there yet.
    virtual bool ResolveReferences(T&) { return true; }

private:
    static std::string_view Name() { return engine::TypeName<DataWarehouse>(); }

    engine::OrderedMap<std::string, engine::Owned<T>> _models;
    LinkedQueue<T*> _unresolved;
};

template <class T>
using IWarehouse = DataWarehouse<T>;

} // namespace game
