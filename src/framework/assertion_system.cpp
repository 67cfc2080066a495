#include "framework/assertion_system.h"

#include <execinfo.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <memory>

#include "engine/inject/installer.h"

namespace game {
namespace {

/// The calls that led here, innermost first.
std::string StackText() {
    void* calls[64];
    const int count = backtrace(calls, static_cast<int>(std::size(calls)));
    const std::unique_ptr<char*, decltype(&std::free)> names(backtrace_symbols(calls, count), &std::free);
    return names ? fmt::format("{}", fmt::join(names.get(), names.get() + count, "\n")) : "";
}

} // namespace

const engine::Installer debugSettings("DebugSettings", [](engine::Container& container) {
    container.Bind<AssertionSystemSettings>().To<AssertionSystemSettings>();
});
const engine::Installer installer("DiAssertionSystemInstaller", [](engine::Container& container) {
    container.Bind<AssertionSystem>().To<AssertionSystem>();
});

bool AssertionSystem::AreSame(float a, float b) {
    const float largest = std::max(std::abs(a), std::abs(b));
    return std::abs(a - b) < std::max(1e-6f * largest, std::numeric_limits<float>::epsilon() * 8);
}

bool AssertionSystem::Check(bool holds, std::string_view expected, std::string_view received,
                            std::string_view errorMessage, EErrorMode errorMode) {
    const bool isError = holds == (errorMode == EErrorMode::OnTrue);
    if (!isError || !_settings->SendAnalyticOnError || !_analyticsProvider) return holds;
    _analyticsProvider->SendEvent(ErrorEvent(
        "ASSERTION_FAILED", ErrorEvent::ESeverity::Debug,
        fmt::format("{}\nExpected: {} Received: {}\nStack: {}", errorMessage, expected, received, StackText())));
    return holds;
}

} // namespace game
