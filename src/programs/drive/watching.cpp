#include <fmt/format.h>

#include <cstdio>
#include <glm/geometric.hpp>
#include <map>

#include "engine/base/clock.h"
#include "framework/ui/camera/camera_service.h"
#include "game/city/city_system.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/vehicles/vehicles_system.h"
#include "programs/drive/drive.h"

/// Looks at every frame for what nobody should get to see: people who blink out or jump, cars that spin round, bodies
/// inside each other.

using engine::Collider;
using engine::Line;

namespace {

constexpr double frame = 1.0 / 30;
constexpr float small = 0.3f;       // times its size: what is smaller may come and go
constexpr float longestJump = 0.3f; // units a frame
constexpr float fastestTurn = 12;   // degrees a frame, of a car
constexpr float touching = 0.3f;    // units between the middles of two people
constexpr float beside = 0.8f;      // units from a door: somebody may stand before it
constexpr float passing = 0.5f;     // units a second, from which on one passes the other
constexpr double moment = 0.5;      // seconds for which people may be together
constexpr double again = 2;         // seconds of rest after which the same is told anew

/// Somebody or something as it is seen in a frame.
struct Body {
    const Collider* collider;
    const engine::State* state; // null: none
    bool isVehicle;
    float size; // 0: out of sight
    glm::vec3 place, front;
    std::optional<glm::vec3> step = std::nullopt; // since the frame before

    template <class View>
    static Body Of(const View& view, bool isVehicle) {
        return {.collider = view.Host().template Get<Collider>(),
                .state = view.Fsm().CurrentState(),
                .isVehicle = isVehicle,
                .size = view.Look().IsEnabled() ? view.Host().Scale().y : 0,
                .place = view.Position(),
                .front = view.Rotation() * glm::vec3(0, 0, 1)};
    }
};

class Watcher {
public:
    explicit Watcher(engine::Container& game) : _game(game), _bodies(Everybody()) {}

    void Look() {
        const auto before = std::exchange(_bodies, Everybody());
        for (const auto& [name, body] : before)
            if (!_bodies.contains(name) && IsInView(body) && !IsAtDoor(body)) Tell(name, body, "is gone");
        for (auto& [name, body] : _bodies) {
            if (const auto last = before.find(name); last != before.end())
                Compare(last->second, name, body);
            else if (IsInView(body) && !IsAtDoor(body))
                Tell(name, body, "is new");
            if (IsInView(body)) LookInside(name, body);
        }
    }
    int Named() const { return _named; }

private:
    /// By name. What flies isn't among them: there the model moves, not the body.
    std::map<std::string, Body> Everybody() const {
        std::map<std::string, Body> all;
        for (const auto* person : _game.Get<game::PeopleSystem>().FindAll([](const auto& one) { return one.View(); }))
            all.emplace(person->View()->Host().Name(), Body::Of(*person->View(), false));
        for (const auto& [id, vehicle] : _game.Get<game::VehiclesSystem>().All())
            if (const auto* view = vehicle->View(); view && view->movementType == game::VehicleMovementType::Roads)
                all.emplace(view->Host().Name(), Body::Of(*view, true));
        return all;
    }
    /// Wherever the player could look now.
    bool IsInView(const Body& body) const {
        return body.size > small && _game.Get<game::ICameraService>().CanShow(body.place);
    }

    /// Visitors come out of houses and go into them.
    bool IsAtDoor(const Body& body) const {
        const auto isThere = [&body](const auto& door) { return glm::distance(door.position, body.place) < beside; };
        return std::ranges::any_of(_game.Get<game::CitySystem>().CurrentCity()->View()->CitizensSpawnPoints(), isThere);
    }

    void Compare(const Body& before, const std::string& name, Body& body) {
        body.step = body.place - before.place;
        if (IsInView(before) && body.size <= 0) return Tell(name, before, "vanishes");
        if (!IsInView(before) && !IsInView(body)) return;
        if (before.size <= 0) return Tell(name, body, "appears");
        const glm::vec3 step = *body.step, usual = before.step.value_or(step);
        const float jump = std::min(glm::length(step), glm::length(step - usual));
        if (jump > longestJump) Tell(name, body, fmt::format("jumps {:.2f}", jump));
        const float turn = glm::degrees(std::acos(std::clamp(glm::dot(body.front, before.front), -1.0f, 1.0f)));
        if (body.isVehicle && turn > fastestTurn) Tell(name, body, fmt::format("turns {:.0f} degrees", turn));
    }

    /// People may pass each other, but neither stand nor walk as one. Inside a vehicle are only those who get in or
    /// out, and they are smaller then.
    void LookInside(const std::string& name, const Body& body) {
        if (body.size < 1) return;
        const glm::vec3 place = body.collider->Place();
        Collider::Near(place, 0, [&](const Collider& near) {
            const auto other = _bodies.find(near.Host().Name());
            if (&near == body.collider || other == _bodies.end() || !IsInView(other->second)) return;
            const bool isVehicle = other->second.isVehicle;
            const bool passes = glm::distance(near.Place(), place) > touching ||
                                glm::distance(near.Velocity(), body.collider->Velocity()) > passing;
            if (!isVehicle && (body.isVehicle || name > other->first || passes)) return;
            const double now = engine::Clock::The().Now();
            auto& [since, last] = _together[{name, other->first}];
            if (now - std::exchange(last, now) > moment) since = now;
            if (isVehicle || now - since > moment) Tell(name, body, "is inside " + other->first);
        });
    }

    void Tell(const std::string& name, const Body& body, const std::string& what) {
        const double now = engine::Clock::The().Now();
        const auto [told, isFirst] = _told.try_emplace(name + what.substr(0, what.find(' ')), now);
        if (!isFirst && now - std::exchange(told->second, now) < again) return;
        ++_named;
        std::printf("%6.1f s at %.1f %.1f: %s (%s) %s\n", engine::Clock::The().Played(), body.place.x, body.place.z,
                    name.c_str(), body.state ? body.state->name.c_str() : "", what.c_str());
    }

    struct Contact {
        double since = 0, last = -1;
    };
    engine::Container& _game;
    int _named = 0;
    std::map<std::string, Body> _bodies;
    std::map<std::pair<std::string, std::string>, Contact> _together;
    std::map<std::string, double> _told; // when, by who and what
};

} // namespace

/// Brings a place in the city to the middle of the picture, with a zoom from 0, the nearest, to 1, the farthest.
void Drive::LookAt(Line& line) {
    auto& camera = PlayedGame(line).Get<game::ICameraService>();
    const float x = line.Number("X"), z = line.Number("Z");
    camera.ZoomTo(line.MaybeNumber().value_or(0), 0).Detach();
    Frames(frame); // from afar it can't get everywhere
    camera.CenterOnPoint({x, 0, z}, 0).Detach();
    Frames(frame);
}

/// Names who vanishes or appears where the player could look, who jumps, which car spins round, and who is inside whom.
/// Times are those of a trace.
void Drive::Watch(Line& line) {
    const float seconds = line.Number("SECONDS");
    Watcher watcher(PlayedGame(line));
    const double start = engine::Clock::The().Played();
    for (double left = seconds; left > 0 && !_hasQuit; left -= frame) {
        Frames(frame, frame);
        watcher.Look();
    }
    std::printf("%d named from %.1f to %.1f s\n", watcher.Named(), start, engine::Clock::The().Played());
}
