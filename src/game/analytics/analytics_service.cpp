#include "game/analytics/analytics_service.h"

#include "engine/base/files.h"

namespace game {

constexpr uintmax_t longestFile = 1 << 20;

void AnalyticsService::Tell(std::string_view what, engine::Json::Object details) const {
    const std::filesystem::path file = engine::SaveFolder() / "analytics" / (_name + ".txt");
    std::error_code error;
    if (std::filesystem::file_size(file, error) > longestFile && !error)
        std::filesystem::rename(file, file.string() + ".before", error);
    details.emplace(details.begin(), "call", what);
    engine::AppendFile(file, engine::Json(std::move(details)).Write() + "\n");
}

} // namespace game
