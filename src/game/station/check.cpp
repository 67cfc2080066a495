#include "game/station/check.h"

#include <fmt/format.h>

#include <set>

#include "engine/base/files.h"
#include "engine/text/content.h"
#include "framework/assets/assets.h"
#include "framework/text/words.h"
#include "game/clock/time_scheduled.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/station/zone_view.h"

namespace game {
namespace {

using engine::Model;

void Report(const std::string& file, const std::string& fault) {
    engine::ReportContent(engine::ContentError(file, 0, fault));
}

/// Everything that stands in the cities, and which records it has.
struct Stations {
    const QuillanGameStaticModel& gameData;
    std::set<std::string> used;

    void CheckCity(const std::string& path) {
        const auto city = Model::Get(path.substr(7, path.size() - 7 - 4)); // below models/, without .txt
        for (const Model::Placed& room : city->placed) {
            if (room.name != "Room") continue;
            const std::string& department = city->parts[static_cast<size_t>(room.part)].name;
            CheckZone(path, department, room.model);
            for (const Model::Placed& element : city->placed)
                if (element.part == room.part && element.name.starts_with(department + "_"))
                    CheckZone(path, element.name, element.model);
        }
    }

private:
    void CheckZone(const std::string& city, const std::string& id, const std::string& model) {
        const std::string record = ZoneView::TemplateOf(id);
        if (!used.insert(record).second) return;
        if (!gameData.zones.Find(record)) Report(city, fmt::format("{}: gamedata/zones.json has no {}", id, record));
        for (const std::string& look : ZoneView::LooksOf(model))
            if (!Model::Exists(look)) Report(city, fmt::format("{}: there is no model {}", id, look));
    }
};

} // namespace

void CheckStations(const QuillanGameStaticModel& gameData) {
    TimeScheduled::CheckHours();
    Atlas pictures;
    engine::ReadFileInto("settings/Atlas.txt", pictures);
    pictures.Setup();
    Stations stations{gameData, {}};
    for (const std::string& path : engine::DataFiles("models/cities", ".txt")) stations.CheckCity(path);
    for (const auto& [id, zone] : gameData.zones) {
        if (!stations.used.contains(id)) Report("gamedata/zones.json", id + " stands nowhere");
        if (!zone.criminalCasesTypes.empty() && !gameData.zones.Find(id + "_FILECABINET"))
            Report("gamedata/zones.json", fmt::format("{0} gets files, but there is no {0}_FILECABINET", id));
        const std::string picture = fmt::format("sprites/icons/{}.svg", ToLower(zone.workerType));
        if (!zone.workerType.empty() && !engine::HasDataFile(picture) &&
            !pictures.GetSprite("Quillan/UI/Icons/icon_" + zone.workerType))
            Report("gamedata/zones.json", fmt::format("{}.worker_type: the data has no {}", id, picture));
    }
}

} // namespace game
