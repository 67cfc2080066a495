#include "engine/inject/installer.h"
#include "engine/input/input.h"
#include "engine/machine/call.h"
#include "engine/scene/scenes.h"
#include "engine/world/model_view.h"
#include "framework/fsm.h"
#include "kit/base/colours.h"

/// A cube that two machines turn: one leaves it to the other, and gets it back.
namespace game::kit {
namespace {

using engine::ActionType;
using engine::Call;
using engine::ModelView;
using engine::Ref;
using engine::SceneObject;

/// By so many degrees at each update, about one of its own axes.
template <int axis>
class Turn final : public engine::Action {
    void List(engine::Parameters& p) override { p("cube", _cube)("speed", _speed); }
    void OnUpdate() override {
        glm::vec3 about(0);
        about[axis] = 1;
        const Ref<SceneObject> cube = _cube;
        cube->SetRotation(cube->Rotation() * glm::angleAxis(glm::radians(_speed.Get()), about));
    }
    engine::In<Ref<SceneObject>> _cube;
    engine::In<float> _speed;
};

void GoToChild(const Ref<Fsm>& childObject) {
    childObject->Enable();
}

/// Switches the child off before its parent gets the event, as the parent may switch it on again at once.
void ReturnToParent(const Ref<Fsm>& fsmObject, const std::string& eventToParent) {
    fsmObject->Disable();
    if (Fsm* parent = fsmObject->Parent()) parent->SendEvent(eventToParent);
}

void Reset(const Ref<SceneObject>& cube) {
    cube->SetRotation(glm::quat(1, 0, 0, 0));
}

void SetRandomMaterialColor(const Ref<ModelView>& cube) {
    cube->SetMaterial(RandomColour());
}

const ActionType* const actions[] = {
    &ActionType::Of<Turn<1>>("AnimateHorizontal"),
    &ActionType::Of<Turn<0>>("AnimateVertical"),
    &ActionType::Of<Call<GoToChild>>("GoToChild"),
    &ActionType::Of<Call<ReturnToParent>>("ReturnToParent"),
    &ActionType::Of<Call<Reset>>("Reset"),
    &ActionType::Of<Call<SetRandomMaterialColor>>("SetRandomMaterialColor"),
};

/// Tells the machine which button of the mouse was let go; a finger is the left one.
class FSMDemoController final : public engine::Component {
    void List(engine::Fields& f) override { f("machine", _fsm); }
    void OnStart() override {
        engine::Clock::The().isPlaying = true;
        _fsm->Initialize();
        _fsm->Enable();
        _fsm->SetGlobalFloat("Speed", 5);
    }
    void OnUpdate() override {
        _fsm->Tick();
        const auto& input = engine::Input::The();
        const auto isUp = [](const engine::InputEvent& event) { return event.kind == engine::InputEvent::Kind::Up; };
        if (std::ranges::any_of(input.Events(), isUp)) _fsm->SendEvent("LeftClick");
        if (input.WentUp(engine::Key::MiddleButton)) _fsm->SendEvent("MiddleClick");
        if (input.WentUp(engine::Key::RightButton)) _fsm->SendEvent("RightClick");
    }

    Ref<Fsm> _fsm;
};
const auto controller = engine::ComponentType::Of<FSMDemoController>("FSMDemoController");

/// Starts a machine a second after its scene.
class ExampleScript final : public engine::Object, public engine::Initializable, public engine::Disposable {
    void Initialize() override {
        _machine->Enable();
        engine::Sequence().AppendInterval(1).AppendCallback([machine = Ref(*_machine)] {
            if (machine) machine->SendEvent("START");
        });
    }
    void Dispose() override { _machine->Disable(); }

    engine::Injected<engine::Machine> _machine;
};

engine::Machine* FindExample(engine::Container&) {
    const SceneObject* example = engine::Scenes::The().Root().Find("Example");
    return example ? example->Get<engine::Machine>() : nullptr;
}

const engine::Installer installer("ExampleScriptInstaller", [](engine::Container& container) {
    container.Bind<engine::Machine>().From(&FindExample);
    container.Bind<ExampleScript>().To<ExampleScript>();
});

} // namespace
} // namespace game::kit
