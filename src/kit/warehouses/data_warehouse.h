#pragma once

#include <ranges>

#include "engine/base/log.h"
#include "engine/base/ordered_map.h"
#include "kit/base/collections.h"

namespace game::kit {

/// Runtime models by id, each linked to the others that it refers to. Models may be registered in any order: one whose
/// references can't be resolved yet waits and is tried again by every later pass.
template <class T>
class DataWarehouse : public engine::Object {
    using Dictionary = engine::OrderedMap<std::string, engine::Owned<T>>;

public:
    /// Takes the model over. A second one of the same id is refused with a warning.
    virtual void Register(const std::string& id, engine::Owned<T> model) {
        if (_dictionary.Has(id)) {
            engine::log::Warning("#Warehouse# Model element with id {} is already in warehouse {}", id, Name());
            return;
        }
        _failedElements.Enqueue(model.get());
        _dictionary.Set(id, std::move(model));
    }
    void RegisterAndResolve(const std::string& id, engine::Owned<T> model) {
        Register(id, std::move(model));
        ResolveReferences(id);
    }
    void Unregister(std::string_view id) {
        if (T* model = Find(id)) {
            _failedElements.Remove(model);
            _dictionary.Remove(id);
        } else {
            engine::log::Warning("#Warehouse# Model elemen with id {} is not registered in the warehouse {}", id,
                                 Name());
        }
    }
    void Clear() {
        _failedElements.Clear();
        _dictionary.Clear();
    }

    /// Null if there is none.
    T* Find(std::string_view id) const {
        const auto* model = _dictionary.Find(id);
        return model ? model->get() : nullptr;
    }
    /// The models for which this is true, looked for while they are walked.
    template <std::predicate<const T&> Filter>
    auto Find(Filter filter) const {
        return *this | std::views::filter(std::move(filter));
    }
    /// Walks the models in the order in which they were registered.
    class Walk {
    public:
        using value_type = T;
        using difference_type = std::ptrdiff_t;

        explicit Walk(const Dictionary& dictionary) : _at(dictionary.begin()) {}
        T& operator*() const { return *_at->second; }
        Walk& operator++() {
            ++_at;
            return *this;
        }
        void operator++(int) { ++_at; }
        friend bool operator==(const Walk& walk, std::nullptr_t) { return walk._at == nullptr; }

    private:
        decltype(std::declval<const Dictionary&>().begin()) _at;
    };
    Walk begin() const { return Walk(_dictionary); }
    std::nullptr_t end() const { return nullptr; }

    /// Resolves this model, and whatever waited for it. True if this one could be resolved, or if none waits any more.
    bool ResolveReferences(std::string_view id) {
        T* model = Find(id);
        if (!model || !ResolveReferences(*model)) return ResolveFailed();
        _failedElements.Remove(model);
        ResolveFailed();
        return true;
    }
    /// Resolves every model anew.
    bool ResolveAllReferences() {
        _failedElements.Clear();
        for (T& model : *this)
            if (!ResolveReferences(model)) _failedElements.Enqueue(&model);
        return _failedElements.Count() == 0 || ResolveFailed();
    }
    /// Tries those that wait, twice if need be, since the first pass may have made room for the second.
    bool ResolvePending() { return ResolveFailed() || ResolveFailed(); }
    /// Tries each of those that wait once.
    bool ResolveFailed() {
        bool all = true;
        for (size_t left = _failedElements.Count(); left > 0; --left) {
            T* model = _failedElements.Dequeue();
            if (ResolveReferences(*model)) continue;
            _failedElements.Enqueue(model);
            all = false;
        }
        return all;
    }

    /// Looks up what the model refers to and stores it there. False if something isn't there yet.
    virtual bool ResolveReferences(T&) { return true; }

private:
    static std::string_view Name() { return engine::TypeName<DataWarehouse>(); }

    Dictionary _dictionary;
    LinkedQueue<T*> _failedElements;
};

template <class T>
using IWarehouse = DataWarehouse<T>;

} // namespace game::kit
