#pragma once

#include <functional>

#include "engine/machine/action.h"

/// Actions that are alike but for one function. Their base finds whom they are about, its Subject, and calls
/// OnEnterInternal with it.
namespace game {

/// One that needs to know no more.
template <class Base, auto Do>
struct Simple final : Base {
    void OnEnterInternal(typename Base::Subject& subject) override { std::invoke(Do, subject); }
};

inline constexpr char yesEvent[] = "yesEvent", noEvent[] = "noEvent";

/// A yes or no, with the names of its events.
template <class Base, auto IsSo, const auto& yes = yesEvent, const auto& no = noEvent>
struct Question final : Base {
    engine::MachineEvent onYes, onNo;

    void List(engine::Parameters& p) override {
        Base::List(p);
        p(yes, onYes)(no, onNo);
    }
    void OnEnterInternal(typename Base::Subject& subject) override {
        this->Send(std::invoke(IsSo, subject) ? onYes : onNo);
    }
};

} // namespace game
