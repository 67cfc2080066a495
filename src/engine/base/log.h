#pragma once

#include <fmt/core.h>

#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

enum class LogLevel { Info, Traced, Warning, Error };

/// The engine's log. Lines go to the standard error stream and to whoever listens.
namespace log {

void Write(LogLevel level, std::string_view text);
/// Off: nothing is written, listeners included.
void SetEnabled(bool enabled);
/// Lines below this level stay out of the stream; the listener still gets them.
void SetStreamLevel(LogLevel level);
/// Gets every line; an empty function takes the listener away. Returns the one before.
using Listener = std::function<void(LogLevel, std::string_view)>;
Listener Listen(Listener listener);

/// Makes everybody whose name contains this text log what they do, or stops that.
void Trace(const std::string& part, bool on);
/// Whether somebody of this name should log what they do.
bool IsTraced(std::string_view name);

template <class... Args>
void Info(fmt::format_string<Args...> format, Args&&... args) {
    Write(LogLevel::Info, fmt::format(format, std::forward<Args>(args)...));
}
/// What somebody asked for by `Trace`.
template <class... Args>
void Traced(fmt::format_string<Args...> format, Args&&... args) {
    Write(LogLevel::Traced, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void Warning(fmt::format_string<Args...> format, Args&&... args) {
    Write(LogLevel::Warning, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void Error(fmt::format_string<Args...> format, Args&&... args) {
    Write(LogLevel::Error, fmt::format(format, std::forward<Args>(args)...));
}

} // namespace log

/// The boundary around a callback: an error thrown inside is logged and ends only that callback.
/// `what` names the callback in the log; it is read when that has failed, so the callback may change it. Tells whether
/// it came through.
template <class What, class F>
bool Guarded(const What& what, F&& callback) {
    try {
        callback();
        return true;
    } catch (const std::exception& error) {
        log::Error("{}: {}", what, error.what());
    } catch (...) {
        log::Error("{}: unknown error", what);
    }
    return false;
}

} // namespace engine
