#pragma once

#include <tuple>

#include "engine/inject/container.h"

namespace engine {

/// How machines name somebody or something of the game. Specialise it, and functions take and return them:
///
///     template <>
///     struct engine::ById<Worker> {
///         Worker* Find(int id) const { return workers->Find(id); } ///< null if there is none
///         static int IdOf(const Worker& worker) { return worker.id; }
///         Injected<Workers> workers;
///         /// Said of an id, in an action, if it is an error that there is none. May be left out.
///         static constexpr char missing[] = "There is no worker {} for {}";
///     };
///
/// An id may have several parts: parameters of Find, a std::tuple from IdOf.
template <class T>
struct ById;

} // namespace engine
