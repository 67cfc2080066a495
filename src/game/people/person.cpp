#include "game/people/person.h"

#include "engine/base/log.h"
#include "game/people/people_view.h"

namespace game {

PeopleQuillanModel::PeopleQuillanModel(int id, const PeopleQuillanStaticModel& staticModel)
    : id(id), quillanStaticModel(staticModel), type(PeopleType::Of(staticModel.type)) {}

engine::Machine* PeopleQuillanController::Fsm() const {
    return _view ? &_view->Fsm() : nullptr;
}

void PeopleQuillanController::SendEvent(std::string_view eventName) const {
    if (engine::Machine* machine = Fsm()) machine->SendEvent(eventName);
}

void PeopleQuillanController::SpawnInWorld() {
    if (_view) return;
    _view = _viewsPool->Spawn(model.type);
    if (!_view) {
        engine::log::Error("Failed to spawn people {} of type {} using the pool", model.id,
                           model.quillanStaticModel.type);
        return;
    }
    _view->Initialize(fmt::format("{} {}", model.quillanStaticModel.type, model.id));
    SetVariable("PeopleId", model.id);
    Navigation.BindView(*_view);
    Animation.BindView(*_view);
    SpawnInWorldInternal();
    Fsm()->Enable();
}

void PeopleQuillanController::DespawnFromWorld() {
    if (!_view) return;
    Fsm()->Disable();
    Navigation.UnbindView();
    Animation.UnbindView();
    _viewsPool->Despawn(*_view);
    _view = nullptr;
}

void PeopleQuillanController::Dispose() {
    if (std::exchange(_isDisposed, true)) return; // their machine may ask for it again
    DisposeInternal();
    DespawnFromWorld();
}

void PeopleQuillanController::DisposeInternal() {
    Slots.Dispose();
    Job.Dispose();
    CriminalCase.FreeCriminalCase();
    Group.RemoveFromGroup();
}

void PeopleQuillanController::Tick(float deltaTime) {
    if (_view) {
        _view->Fsm().Update();
        Navigation.Tick();
    }
    TickInternal(deltaTime);
}

} // namespace game
