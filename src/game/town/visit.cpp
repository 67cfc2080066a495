#include "engine/base/clock.h"
#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "game/clock/time_scheduled.h"
#include "game/hud/quillan_ui_system.h"
#include "game/town/resident.h"
#include "ui/camera/camera_service.h"
#include "ui/select/select_service.h"
#include "ui/sound/music_service.h"
#include "ui/sound/sound_service.h"

namespace game {
namespace {

/// A part of the city's model that can be tapped.
struct Room {
    std::string name;
    glm::vec2 size{1};
    float zoom = 0.25f; ///< from where it is looked at
    void List(engine::Fields& f) { f("name", name)("size", size)("zoom", zoom); }
};

/// Lets the player look round in the city whose model stands on its object: all of it at first, never beyond its edge.
/// Departments, people and cars answer a tap.
class Visit final : public engine::Component, public ISelectServiceEventsListener {
public:
    void List(engine::Fields& f) override { f("rooms", _rooms); }

private:
    void OnStart() override {
        auto& city = Host().Need<engine::ModelView>();
        for (const Room& room : _rooms) {
            engine::SceneObject& floor = *city.At(room.name);
            floor.layer = "Gameplay";
            floor.Add<engine::Collider>().size = {room.size.x, 0.1f, room.size.y};
        }
        _camera->Initialize();
        _camera->SetLimits(*city.At("Camera_min"), *city.At("Camera_max"));
        _camera->CenterOnPoint(city.At("Zoom")->WorldPosition(), 1, 0.45f, 0).Detach();
        for (TimeScheduled* element : Host().Parent()->AllBelow<TimeScheduled>(engine::Include::Inactive))
            _time->Register(*element);
        _select->Initialize();
        _ui->Initialize();
        _ui->ShowMainMenu();
    }
    void OnUpdate() override {
        _camera->Tick(engine::Clock::The().Delta());
        _music->Tick(engine::Clock::The().Delta());
        _ui->Tick(engine::Clock::The().Delta());
    }
    void OnDestroy() override {
        _ui->Dispose();
        _select->Dispose();
        _camera->Dispose();
    }

    void OnSceneObjectSelected(engine::SceneObject& tapped) override {
        const auto room = std::ranges::find(_rooms, tapped.Name(), &Room::name);
        if (room != _rooms.end()) {
            _sound->PlaySound(AudioConstants::ELEMENT_SELECTED);
            _camera->CenterOnPoint(tapped.WorldPosition(), room->zoom, 0, 0.5f).Detach();
            Hop(tapped, {1, 1.25f, 1}); // its people stay where they are
        } else if (tapped.Get<Resident>()) {
            _sound->PlaySound(Sounds::DialogSmile);
            Hop(tapped, glm::vec3(1.25f));
        } else {
            _sound->PlaySound(Sounds::BusHorn);
            Hop(tapped, glm::vec3(1.15f));
        }
    }
    static void Hop(engine::SceneObject& tapped, const glm::vec3& scale) {
        engine::Tweens::The().Complete(tapped);
        engine::Animate(tapped, &engine::SceneObject::Scale, &engine::SceneObject::SetScale, scale, 0.3f)
            .SetEase(engine::Ease::Flash);
    }

    std::vector<Room> _rooms;
    engine::Injected<ICameraService> _camera;
    engine::Injected<ISelectService> _select;
    engine::Injected<ITimeService> _time;
    engine::Injected<IMusicService> _music;
    engine::Injected<ISoundService> _sound;
    engine::Injected<QuillanUISystem> _ui;
};
const auto visit = engine::ComponentType::Of<Visit>("Visit");

const engine::Installer installer("VisitInstaller", [](engine::Container& container) {
    container.Bind<ISelectServiceEventsListener>().From(&engine::InScene<Visit>);
});

} // namespace
} // namespace game
