#pragma once

#include <map>

#include "engine/machine/machine.h"

namespace engine {

/// What traced machines do (log::Trace), as people read it: a line for each time that one gets somewhere, with how it
/// got there and what it has learnt on the way.
///
///     24.1 Citizen 1              -> Look YES -> ToWindow   Window C01_RECEPTION_WINDOW_01
///
/// A machine that looked round and is back in the state that it was in is no news. `Trace("steps", true)` gives a line
/// for every event and every state instead, at once.
class TraceLog {
public:
    static TraceLog& The();

    void Add(const Machine& teller, std::string_view what, std::string_view more);
    /// Nothing more happens now to a machine that was in this state.
    void End(const Machine& teller, const State* before);

private:
    struct Memory {
        Ref<const Machine> whose;
        std::vector<Value> variables;
    };
    void Tell();
    std::string News(const Machine& teller);

    Ref<const Machine> _teller;
    std::string _text; // what it has to say so far
    std::map<const Machine*, Memory> _told;
};

} // namespace engine
