#pragma once

#include "engine/record/json.h"

namespace engine {

/// A document a line, as files have them that grow by each change. Lines that a crash has spoiled are left out.
std::vector<Json> ParseLines(std::string_view text);

} // namespace engine
