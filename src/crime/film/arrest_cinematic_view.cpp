/*
 * Stages the film of an arrest in the world and clears it away again. Initialize must succeed
 * first: it gathers the actors in _peopleDictionary under the ids the film uses, with their own
 * machines switched off. Play then enables the host's machine, which runs the film and reports its
 * end in the variable hasFinished. Teleport looks actors up by the same ids, and Dispose stops the
 * machine before it sends them away.
 */
#include "crime/film/arrest_cinematic_view.h"

#include "crime/film/criminal_arrested_menu.h"
#include "crime/wanted/special_criminals.h"
#include "engine/base/log.h"
#include "game/gamedata/quillan_game_models.h"
#include "people/people_system.h"
#include "people/people_view.h"

namespace game {

const auto& type = engine::ComponentType::Of<ArrestCinematicView>("ArrestCinematicView");

engine::Machine& ArrestCinematicView::Fsm() const {
    return Host().Need<engine::Machine>();
}

bool ArrestCinematicView::Initialize(const std::string& specialCriminalId) {
    SpecialCriminalController* criminal = _specialCriminalSystem->Find(specialCriminalId);
    // HasFinished dereferences this variable without a check, so a machine that lacks it is
    // refused here.
    if (!criminal || !Fsm().Variable<bool>("hasFinished")) return false;
    // The machine finds places as objects.
    auto& set = Host().Need<engine::ModelView>();
    for (const engine::Model::Point& point : set.Shape().points) set.At(point.name);

    AddActor("CRIMINAL", criminal);
    criminal->Animation.EnableState("wives");
    _criminalArrestedMenuController->SetCriminal(*criminal);
    for (const auto& [id, person] : _gameStaticModel->people) {
        if (person.type != "Quillan") continue;
        // Both officers are made from the same record, the first of type Quillan; the break keeps
        // later ones from replacing them.
        for (const char* officer : {"QUILLAN_1", "QUILLAN_2"}) AddActor(officer, _peopleSystem->Create(id));
        break;
    }
    return true;
}

/// From now on they do only what the film says.
void ArrestCinematicView::AddActor(const std::string& id, PeopleQuillanController* person) {
    if (!person) return;
    person->SpawnInWorld();
    if (engine::Machine* machine = person->Fsm()) machine->Disable();
    _peopleDictionary[id].person = person;
}

void ArrestCinematicView::Play() {
    Fsm().Enable();
}

bool ArrestCinematicView::HasFinished() const {
    return *Fsm().Variable<bool>("hasFinished");
}

void ArrestCinematicView::Dispose() {
    Fsm().Disable();
    // The dictionary is emptied before the loop, so a second call finds nobody to send away.
    for (const auto& [id, actor] : std::exchange(_peopleDictionary, {})) {
        if (!actor.person) continue;
        actor.person->DespawnFromWorld();
        // The officers were created for the film, so they are removed; the criminal was only
        // looked up and lives on.
        if (id != "CRIMINAL") _peopleSystem->Remove(actor.person->model.id);
    }
}

PeopleQuillanController* ArrestCinematicView::GetPeopleQuillanController(std::string_view id) const {
    const auto found = _peopleDictionary.find(id);
    return found == _peopleDictionary.end() ? nullptr : found->second.person.Get();
}

void ArrestCinematicView::Teleport(std::string_view id, const engine::SceneObject& point) {
    PeopleQuillanController* person = GetPeopleQuillanController(id);
    if (!person) return engine::log::Error("Nobody plays {} in the film", id);
    person->Navigation.Teleport(point.WorldPosition(), point.WorldRotation());

    const engine::Model::Point* place = Host().Need<engine::ModelView>().Shape().FindPoint(point.Name());
    // The person was found under this id, so the entry exists. It remembers the running clip,
    // which has to be switched off before the point's own clip starts.
    std::string& plays = _peopleDictionary.find(id)->second.plays;
    if (!plays.empty()) person->Animation.DisableState(plays);
    plays = place ? place->clip : "";
    if (!plays.empty()) person->Animation.EnableState(plays);
}

} // namespace game
