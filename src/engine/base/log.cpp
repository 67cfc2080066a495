#include "engine/base/log.h"

#include <spdlog/sinks/dup_filter_sink.h>
#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>

#include <algorithm>
#include <vector>

namespace engine::log {
namespace {

bool enabled = true;
LogLevel streamLevel = LogLevel::Info;
Listener listener;

spdlog::logger& Stream() {
    static const auto logger = [] {
        // What fails in every frame needn't say so in every frame.
        const auto onlyNews = std::make_shared<spdlog::sinks::dup_filter_sink_st>(std::chrono::seconds(10));
        onlyNews->add_sink(std::make_shared<spdlog::sinks::stderr_color_sink_st>());
        auto made = std::make_shared<spdlog::logger>("game", onlyNews);
        made->set_pattern("%H:%M:%S.%e %^%L%$ %v");
        return made;
    }();
    return *logger;
}

std::vector<std::string> traced;

} // namespace

void Trace(const std::string& part, bool on) {
    std::erase(traced, part);
    if (on) traced.push_back(part);
}

bool IsTraced(std::string_view name) {
    return std::ranges::any_of(traced, [name](const std::string& part) { return name.find(part) != name.npos; });
}

void Write(LogLevel level, std::string_view text) {
    if (!enabled) return;
    if (listener) listener(level, text);
    if (level < streamLevel) return;
    constexpr spdlog::level::level_enum levels[] = {spdlog::level::info, spdlog::level::info, spdlog::level::warn,
                                                    spdlog::level::err};
    Stream().log(levels[static_cast<int>(level)], spdlog::string_view_t(text.data(), text.size()));
}

void SetEnabled(bool on) {
    enabled = on;
}
void SetStreamLevel(LogLevel level) {
    streamLevel = level;
}
Listener Listen(Listener next) {
    return std::exchange(listener, std::move(next));
}

} // namespace engine::log
