#include "engine/world/light.h"
#include "game/town/resident.h"

/// What passers-by can do. data/machines/actions.txt explains it to those who write machines.
namespace game {
namespace {

using engine::Action;
using engine::ActionType;
using engine::In;
using engine::MachineEvent;
using engine::Parameters;

struct TownAction : Action {
    Resident& Me() const { return Owner().Host().Need<Resident>(); }
};

struct TownChoose final : TownAction {
    In<std::string> wanted;
    MachineEvent found, none;
    void List(Parameters& p) override { p("wanted", wanted)("found", found)("none", none); }
    void OnEnter() override { Send(Me().Choose(wanted.Get()) ? found : none); }
};
const auto choose = ActionType::Of<TownChoose>("TownChoose");

struct TownWalk final : TownAction {
    void OnEnter() override { Me().Walk(); }
};
const auto walk = ActionType::Of<TownWalk>("TownWalk");

struct TownSettle final : TownAction {
    void OnEnter() override { Me().Settle(); }
};
const auto settle = ActionType::Of<TownSettle>("TownSettle");

struct TownIsDark final : TownAction {
    MachineEvent yes, no;
    void List(Parameters& p) override { p("yes", yes)("no", no); }
    void OnEnter() override {
        const float day = engine::GlobalValues::The().Get("_CyclePosition").x;
        Send(engine::Light::At(day).lamps > 0.5f ? yes : no);
    }
};
const auto isDark = ActionType::Of<TownIsDark>("TownIsDark");

} // namespace
} // namespace game
