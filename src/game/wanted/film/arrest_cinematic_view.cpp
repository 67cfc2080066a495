#include "game/wanted/film/arrest_cinematic_view.h"

#include <array>
#include <glm/geometric.hpp>

#include "engine/base/log.h"
#include "engine/scene/collider.h"
#include "engine/tween/tween.h"
#include "engine/world/camera.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/wanted/film/criminal_arrested_menu.h"
#include "game/wanted/special_criminals.h"

namespace game {

constexpr std::array films{"screens/arrest_film", "screens/arrest_film_bushes", "screens/arrest_film_queue"};

const auto& type = engine::ComponentType::Of<ArrestCinematicView>("ArrestCinematicView");

engine::Machine& ArrestCinematicView::Fsm() const {
    return Host().Need<engine::Machine>();
}

bool ArrestCinematicView::Initialize(const std::string& specialCriminalId) {
    size_t place = 0; // whoever comes next in the game data hides elsewhere
    for (const auto& [id, record] : _gameStaticModel->specialCriminals) {
        if (id == specialCriminalId) break;
        ++place;
    }
    Fsm().SetFile(engine::MachineFile::Get(films[place % films.size()]));

    SpecialCriminalController* criminal = _specialCriminalSystem->Find(specialCriminalId);
    auto& set = Host().Need<engine::ModelView>();
    const bool isThere = !set.Shape().points.empty() && Host().GetBelow<engine::Camera>();
    if (!criminal || !isThere || !Fsm().Variable<bool>("hasFinished")) {
        engine::log::Error("There is no film of the arrest of {}", specialCriminalId);
        return false;
    }
    // The machine finds places as objects.
    for (const engine::Model::Point& point : set.Shape().points) set.At(point.name);

    AddActor("CRIMINAL", criminal, "wives");
    criminal->sentence.FreeCell(); // or the station would earn by them during the film
    _criminalArrestedMenuController->SetCriminal(*criminal);
    for (const auto& [id, person] : _gameStaticModel->people) {
        if (person.type != "Quillan") continue;
        for (const char* officer : {"QUILLAN_1", "QUILLAN_2"}) AddActor(officer, _peopleSystem->Create(id));
        break;
    }
    return true;
}

/// From now on they do only what the film says.
void ArrestCinematicView::AddActor(const std::string& id, PeopleQuillanController* person, const std::string& always) {
    if (!person) return;
    person->SpawnInWorld();
    if (engine::Machine* machine = person->Fsm()) machine->Disable();
    // In the city people stop before each other.
    if (PeopleView* view = person->View()) {
        view->Host().Need<engine::Collider>().SetEnabled(false);
        view->Interior().ShowInsideMaterial();
    }
    if (!always.empty()) person->Animation.EnableState(always);
    _peopleDictionary[id] = {person, always, ""};
}

void ArrestCinematicView::Play() {
    Fsm().Enable();
}

bool ArrestCinematicView::HasFinished() const {
    return *Fsm().Variable<bool>("hasFinished");
}

void ArrestCinematicView::Dispose() {
    Fsm().Disable();
    for (const auto& [id, actor] : std::exchange(_peopleDictionary, {})) {
        if (!actor.person) continue;
        actor.person->DespawnFromWorld();
        if (id != "CRIMINAL") _peopleSystem->Remove(actor.person->model.id);
    }
}

PeopleQuillanController* ArrestCinematicView::GetPeopleQuillanController(std::string_view id) const {
    const auto found = _peopleDictionary.find(id);
    return found == _peopleDictionary.end() ? nullptr : found->second.person.Get();
}

void ArrestCinematicView::Teleport(std::string_view id, const engine::SceneObject& point) {
    PeopleQuillanController* person = GetPeopleQuillanController(id);
    PeopleView* view = person ? person->View() : nullptr;
    if (!view) return engine::log::Warning("Nobody plays {} in the film", id);
    Actor& actor = _peopleDictionary.find(id)->second;
    const bool isCut = glm::distance(view->Position(), point.WorldPosition()) > 0.3f;
    const glm::quat from = view->Rotation(), to = point.WorldRotation();
    person->Navigation.Teleport(point.WorldPosition(), to);
    // After a jump they have their new pose at once; where they stood, they change over to it.
    if (isCut) {
        view->Animator().Rebind();
        if (!actor.always.empty()) person->Animation.EnableState(actor.always);
    } else {
        if (!actor.plays.empty()) person->Animation.DisableState(actor.plays);
        const auto turn = [view, from, to](float share) { view->Host().SetRotation(glm::slerp(from, to, share)); };
        turn(0);
        engine::Animate(*view, [] { return 0.0f; }, turn, 1.0f, 0.2f);
    }
    const engine::Model::Point* place = Host().Need<engine::ModelView>().Shape().FindPoint(point.Name());
    actor.plays = place ? place->clip : "";
    if (actor.plays.empty()) return;
    person->Animation.EnableState(actor.plays);
    person->Animation.PlayAnimation(actor.plays); // from its beginning, in time with the film
}

} // namespace game
