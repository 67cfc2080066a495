#pragma once

#include <string>
#include <vector>

#include "engine/base/log.h"
#include "engine/canvas/colour.h"

/// The lines by which the game's modules say what went wrong inside them. They go nowhere unless somebody who looks for
/// a fault switches them on; what everybody should read goes to the engine's log directly.
namespace game::Debug {

inline bool isDebugBuild = false; ///< the program was started for a developer: with --developer

inline bool isLogging = false;

template <class... Args>
void Log(fmt::format_string<Args...> format, Args&&... args) {
    if (isLogging) engine::log::Info(format, std::forward<Args>(args)...);
}
template <class... Args>
void LogWarning(fmt::format_string<Args...> format, Args&&... args) {
    if (isLogging) engine::log::Warning(format, std::forward<Args>(args)...);
}
template <class... Args>
void LogError(fmt::format_string<Args...> format, Args&&... args) {
    if (isLogging) engine::log::Error(format, std::forward<Args>(args)...);
}

inline void LogException(const std::exception& exception) {
    LogError("{}", exception.what());
}
template <class... Args>
void Assert(bool condition, fmt::format_string<Args...> format, Args&&... args) {
    if (!condition) LogError(format, std::forward<Args>(args)...);
}

/// A line in the world, for this frame.
void DrawLine(const glm::vec3& a, const glm::vec3& b, const engine::Colour& color = {});
/// Pieces of so many letters each, the last one shorter if need be.
std::vector<std::string> Chop(std::string_view value, size_t length);

/// What the engine's log says beside warnings, errors and what is traced.
inline void EnableLogs() {
    engine::log::SetStreamLevel(engine::LogLevel::Info);
}
inline void DisableLogs() {
    engine::log::SetStreamLevel(engine::LogLevel::Traced);
}

} // namespace game::Debug
