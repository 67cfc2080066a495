#include "game/station/check.h"

#include <fmt/format.h>

#include <map>
#include <set>

#include "engine/base/files.h"
#include "engine/text/content.h"
#include "framework/assets/assets.h"
#include "framework/text/words.h"
#include "game/city/city_controller.h"
#include "game/clock/time_scheduled.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/people/people_type.h"
#include "game/station/department_type.h"
#include "game/station/zone_view.h"

namespace game {
namespace {

using engine::Model;

void Report(const std::string& file, const std::string& fault) {
    engine::ReportContent(engine::ContentError(file, 0, fault));
}

/// Furniture without which nothing happens in a department.
constexpr std::pair<Purpose, std::string_view> needed[] = {
    {Purpose::Visits, "ServiceWindow"},
    {Purpose::Visits, "FileCabinet"},
    {Purpose::Calls, "CitizenReportsDesk"},
    {Purpose::Calls, "FileCabinet"},
    {Purpose::Investigation, "FileCabinet"},
    {Purpose::Arrest, "FileCabinet"},
    {Purpose::Interrogation, "InterrogationRoom"},
};

/// Everything that stands in the cities, and which records it has.
struct Stations {
    const QuillanGameStaticModel& gameData;
    std::set<std::string> used;
    std::map<std::string, std::string, std::less<>> ids;                    ///< and in which city's model they stand
    std::map<const engine::MachineFile*, const DepartmentType*> workplaces; ///< the first one of those who behave so

    void CheckCity(const std::string& path) {
        const auto city = Model::Get(path.substr(7, path.size() - 7 - 4)); // below models/, without .txt
        for (const Model::Placed& room : city->placed) {
            if (room.name != "Room") continue;
            const std::string& department = city->parts[static_cast<size_t>(room.part)].name;
            CheckZone(path, department, room.model);
            std::set<std::string> furniture;
            int places = 0; // in cells for those who are wanted
            for (const Model::Placed& element : city->placed) {
                if (element.part != room.part || &element == &room) continue;
                if (!element.name.starts_with(department + "_")) {
                    if (!element.name.empty() && element.model.starts_with("zones/"))
                        Report(path, fmt::format("{} doesn't begin with {}_", element.name, department));
                    continue;
                }
                CheckZone(path, element.name, element.model);
                if (const auto* record = gameData.zones.Find(ZoneView::TemplateOf(element.name))) {
                    furniture.insert(record->zoneType);
                    if (record->zoneType == "CellSpecial")
                        places += GetValueFromArray(record->maxWorkers, record->maxLevel - 1);
                }
            }
            if (places > 0) CheckWanted(path, department, places);
            if (const auto* record = gameData.zones.Find(department)) CheckPurpose(*record, furniture);
        }
    }

    /// What a new city begins with.
    void CheckBeginning(const std::string& scene) const {
        std::string city;
        bool areZones = false; // what stands outdoors has names, too
        engine::ReadRows("scenes/" + scene + ".txt", [&](engine::Line& line) {
            if (line.Take("ModelView") && line.Take("model")) city = fmt::format("models/{}.txt", line.Peek());
            const bool isListed = line.Take("-");
            if (!isListed) areZones = line.Peek() == "zones";
            if (!isListed || !areZones || !line.Take("name")) return;
            const auto zone = ids.find(line.Peek());
            if (zone == ids.end() || zone->second != city) line.Fail(fmt::format("{} has no {}", city, line.Peek()));
        });
    }

private:
    /// Nobody uses a point of an unknown name, unless another point leads there.
    static void CheckPoints(const Model& model) {
        for (const Model::Point& point : model.points)
            if (!engine::EnumValue<SlotType>(point.name) &&
                std::ranges::count(model.points, point.name, &Model::Point::at) == 0)
                Report("models/" + model.name + ".txt", "nobody uses the point " + point.name);
    }
    /// Whoever finds no place is never caught. Those of live events come and go.
    void CheckWanted(const std::string& path, const std::string& department, int places) const {
        int wanted = 0;
        for (const auto& [id, criminal] : gameData.specialCriminals)
            if (criminal.cityLevel != EVENT_CITY_LEVEL)
                wanted += department.starts_with(fmt::format("C{:02}_", criminal.cityLevel));
        if (wanted > places)
            Report(path, fmt::format("{}: its special cells have {} places for {} wanted criminals", department, places,
                                     wanted));
    }
    void CheckPurpose(const ZoneQuillanStaticModel& zone, const std::set<std::string>& furniture) {
        const DepartmentType& type = DepartmentType::Of(zone.zoneType);
        if (type.purpose == Purpose::None)
            return Report("settings/departments.txt",
                          fmt::format("there is no row for {}, the type of {}", zone.zoneType, zone.id));
        const auto purpose = engine::EnumName(type.purpose);
        const auto lacks = [&](std::string_view what) {
            Report("gamedata/zones.json", fmt::format("{} is for {}, but has no {}", zone.id, purpose, what));
        };
        for (const auto& [where, what] : needed)
            if (where == type.purpose && !furniture.contains(std::string(what))) lacks(what);
        const bool hasCases = type.purpose == Purpose::Investigation || type.purpose == Purpose::Arrest;
        if (hasCases && zone.criminalCasesTypes.empty()) lacks("crimes");
        if (zone.workerType.empty()) return;
        const auto* machine = PeopleType::Of(zone.workerType).machine.get();
        const DepartmentType& other = *workplaces.emplace(machine, &type).first->second;
        if (other.purpose != type.purpose)
            Report("settings/departments.txt",
                   fmt::format("{} is for {}, but its staff does the same as in {}, which is for {}", type.name,
                               purpose, other.name, engine::EnumName(other.purpose)));
    }
    void CheckZone(const std::string& city, const std::string& id, const std::string& model) {
        const std::string record = ZoneView::TemplateOf(id);
        if (const auto [known, isNew] = ids.emplace(id, city); !isNew)
            Report(city, fmt::format("{} stands in {} already", id, known->second));
        if (!used.insert(record).second) return;
        if (!gameData.zones.Find(record)) Report(city, fmt::format("{}: gamedata/zones.json has no {}", id, record));
        for (const std::string& look : ZoneView::LooksOf(model))
            if (Model::Exists(look))
                CheckPoints(*Model::Get(look));
            else
                Report(city, fmt::format("{}: there is no model {}", id, look));
    }
};

/// Furniture of which the table doesn't know would look the same at every level.
void CheckLooks() {
    std::set<std::string> listed, unlisted;
    engine::ReadRows("models/looks.txt", [&listed](engine::Line& line) {
        const std::string folder(line.Word("a folder"));
        listed.insert(folder);
        while (!line.AtEnd())
            if (const auto look = fmt::format("zones/{}/{}", folder, line.Word("a look")); !Model::Exists(look))
                line.Fail("there is no model " + look);
    });
    for (const std::string& path : engine::DataFiles("models/zones", ".txt")) {
        const std::filesystem::path file(path);
        const std::string folder = file.parent_path().lexically_relative("models/zones"), look = file.stem();
        if (std::isdigit(static_cast<unsigned char>(look[0])) && look > "1" && !listed.contains(folder))
            unlisted.insert(folder);
    }
    for (const std::string& folder : unlisted)
        Report("models/looks.txt", folder + " isn't listed, so each of its levels looks like the first one");
}

/// Nobody pays for a vehicle that no squad of its city takes.
void CheckVehicle(const ZoneQuillanStaticModel& place, const QuillanGameStaticModel& gameData) {
    const auto vehicle = engine::EnumValue<VehicleType>(place.zoneType);
    if (!vehicle) return;
    const std::string city = place.id.substr(0, place.id.find('_') + 1);
    for (const auto& [id, zone] : gameData.zones) {
        const DepartmentType& type = DepartmentType::Of(zone.zoneType);
        const bool hasSquads = id.starts_with(city) && type.purpose == Purpose::Arrest;
        if (hasSquads && std::ranges::count(type.vehicles, *vehicle) > 0) return;
    }
    Report("gamedata/zones.json", place.id + ": no squad of its city takes it");
}

} // namespace

void CheckStations(const QuillanGameStaticModel& gameData) {
    TimeScheduled::CheckHours();
    Atlas pictures;
    engine::ReadFileInto("settings/Atlas.txt", pictures);
    pictures.Setup();
    for (const auto& [id, city] : gameData.cityLevels)
        for (const char* shape : {"", "_round"})
            if (const auto name = fmt::format("Quillan/UI/Icons/CityIcons/{}{}", id.substr(id.rfind('_') + 1), shape);
                !pictures.GetSprite(name))
                Report("settings/Atlas.txt", fmt::format("there is no {}, the picture of {}", name, id));
    Stations stations{gameData};
    for (const std::string& path : engine::DataFiles("models/cities", ".txt")) stations.CheckCity(path);
    for (const auto& [id, city] : gameData.cityLevels) stations.CheckBeginning(city.sceneName);
    CheckLooks();
    std::set<std::string> types;
    for (const auto& [id, zone] : gameData.zones) {
        types.insert(zone.zoneType);
        CheckVehicle(zone, gameData);
        if (!stations.used.contains(id)) Report("gamedata/zones.json", id + " stands in no city");
        const std::string picture = fmt::format("sprites/icons/{}.svg", ToLower(zone.workerType));
        if (!zone.workerType.empty() && !engine::HasDataFile(picture) &&
            !pictures.GetSprite("Quillan/UI/Icons/icon_" + zone.workerType))
            Report("gamedata/zones.json", fmt::format("{}.worker_type: the data has no {}", id, picture));
    }
    for (const DepartmentType& type : DepartmentType::All())
        if (!types.contains(type.name)) Report("settings/departments.txt", "no zone is of the type " + type.name);
}

} // namespace game
