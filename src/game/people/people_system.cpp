#include "game/people/people_system.h"

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/reports.h"
#include "engine/scene/scenes.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/people/people_looks.h"
#include "game/people/people_view.h"

namespace game {

const engine::Installer installer("PeopleGameInstaller", [](engine::Container& container) {
    container.Bind<PeopleSystem, GamePart<PeopleSystem>>().To<PeopleSystem>();
    container.Bind<PeopleViewsPoolService>().From(&engine::InScene<PeopleViewsPoolService>);
    container.Bind<GameVisualSettings>().To<GameVisualSettings>();
});

// Classes

namespace {
auto& Classes() {
    static std::map<PeopleKind, PeopleClass::Make> classes;
    return classes;
}
} // namespace

PeopleClass::PeopleClass(PeopleKind kind, Make make) {
    Classes()[kind] = make;
}

PeopleClass::Make PeopleClass::Find(PeopleKind kind) {
    const auto found = Classes().find(kind);
    return found == Classes().end() ? nullptr : found->second;
}

// People

void PeopleSystem::OnMade() {
    engine::Reports::The().Add("people", engine::On<&PeopleSystem::Report>(*this));
}

/// Those in the table of people, and special ones in tables of their own.
const PeopleQuillanStaticModel* PeopleSystem::FindStaticModel(const std::string& id) const {
    if (const auto* person = _gameStaticModel->people.Find(id)) return person;
    if (const auto* worker = _gameStaticModel->specialWorkers.Find(id)) return worker;
    return _gameStaticModel->specialCriminals.Find(id);
}

PeopleQuillanController* PeopleSystem::Create(const std::string& templateId) {
    const PeopleQuillanStaticModel* staticModel = FindStaticModel(templateId);
    const PeopleClass::Make make = staticModel ? PeopleClass::Find(PeopleType::Of(staticModel->type).kind) : nullptr;
    const int id = _lastGeneratedId + 1;
    if (!make) {
        engine::log::Error("Failed to create model for people {} with static {}. Type {} is not supported.", id,
                           templateId, staticModel ? staticModel->type : "Unknown");
        return nullptr;
    }
    _lastGeneratedId = id;
    return (_all[id] = make(*_container, id, *staticModel)).get();
}

void PeopleSystem::Dispose() {
    for (const int id : _all.Keys()) Remove(id);
}

void PeopleSystem::Tick(float deltaTime) {
    for (const auto& [id, person] : _all) person->Tick(deltaTime);
}

void PeopleSystem::Report(engine::Json& people) {
    engine::OrderedMap<std::string, int> count;
    for (const auto& [id, person] : _all) ++count[person->model.quillanStaticModel.type];
    people = engine::Json::Object();
    for (const auto& [type, number] : count) people[type] = number;
}

} // namespace game
