// How much longer it takes to read a large game-data document into its tables than the JSON library alone needs to
// parse it. Both are measured in one run, so the ratio holds on any machine; it should stay below 3.

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <memory>
#include <nlohmann/json.hpp>

#include "engine/base/log.h"
#include "engine/record/fields.h"
#include "framework/gamedata/authored.h"
#include "game/gamedata/quillan_game_models.h"

namespace {

struct Login final : engine::Record {
    game::QuillanGameStaticModel gameData;
    void List(engine::Fields& f) override { f("gameData", gameData); }
};

/// The authored tables, with every record as many times as it takes to reach this size.
std::string Document(size_t bytes) {
    engine::Json document = game::AuthoredGameData();
    const size_t copies = bytes / document.Write().size() + 1;
    for (auto& [name, table] : *document["gameData"].As<engine::Json::Object>()) {
        auto& records = *table.As<engine::Json::Object>();
        const engine::Json::Object authored = records;
        for (size_t copy = 1; copy < copies; ++copy)
            for (const auto& [id, record] : authored) records.emplace_back(fmt::format("{}_{}", id, copy), record);
    }
    return document.Write();
}

/// The fastest of several runs, in milliseconds. Throwing away what a run made doesn't count.
template <class Run>
double Fastest(Run&& run) {
    using Clock = std::chrono::steady_clock;
    double fastest = 1e9;
    for (int i = 0; i < 7; ++i) {
        const auto start = Clock::now();
        const auto made = run();
        fastest = std::min(fastest, std::chrono::duration<double, std::milli>(Clock::now() - start).count());
    }
    return fastest;
}

} // namespace

int main() {
    const std::string document = Document(5'000'000);
    const double library = Fastest([&] { return nlohmann::json::parse(document); });
    const double tables = Fastest([&] {
        auto login = std::make_unique<Login>();
        if (!game::GameStaticModel::Set(*login, document)) std::abort();
        return login;
    });
    fmt::print("{:.1f} MB: library {:.1f} ms, into tables {:.1f} ms, ratio {:.2f}\n",
               static_cast<double>(document.size()) / 1e6, library, tables, tables / library);
    return tables / library <= 3 ? 0 : 1;
}
