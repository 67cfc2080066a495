#pragma once

#include <chrono>

namespace engine {

/// A moment in universal time. Files and servers give it as whole seconds since 1970.
using DateTime = std::chrono::sys_time<std::chrono::milliseconds>;
using TimeSpan = std::chrono::milliseconds;

} // namespace engine
