#pragma once

#include <string>

#include "engine/base/handler.h"
#include "engine/record/json.h"

namespace engine {

/// What a running game tells of itself to whoever plays it without hands: a JSON value a key. Every subsystem adds its
/// own keys, which last as long as the object that answers them.
class Reports {
public:
    static Reports& The();

    void Add(std::string key, const Handler<Json&>& answer);
    /// The value of one key; of all of them, as an object, if the key is empty. Null for a key that nobody answers.
    Json Ask(std::string_view key = {});

private:
    struct Entry {
        std::string key;
        Handler<Json&> answer;
    };
    std::vector<Entry> _entries;
};

} // namespace engine
