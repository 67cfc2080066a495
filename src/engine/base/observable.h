#pragma once

#include "engine/base/handler.h"

namespace engine {

/// A value that tells its listeners of every assignment that changes it.
template <class T>
class Observable {
public:
    Observable() = default;
    explicit Observable(T value) : _value(std::move(value)) {}
    Observable(const Observable&) = delete;
    Observable(Observable&&) noexcept = default;

    const T& Get() const { return _value; }
    operator const T&() const { return _value; }
    Observable& operator=(T value) {
        if (value == _value) return *this;
        _value = std::move(value);
        // Each gets a copy: it may remove the record in which this stands, or set another value for the next ones.
        changed.RaiseEach([this](const auto& listener) { listener(T(_value)); });
        return *this;
    }
    Observable& operator=(const Observable& other) { return *this = other._value; }

    Event<const T&> changed;

private:
    T _value{};
};

} // namespace engine
