#include <fmt/format.h>

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/navigation/navigation.h"
#include "engine/scene/collider.h"
#include "engine/world/model_view.h"
#include "game/city/road_view.h"
#include "game/town/town.h"

namespace game {
namespace {

using engine::Collider;
using engine::ModelView;
using engine::Random;

constexpr float gap = 4.5f;    // from the middle of one car to that of the next
constexpr float nose = 1.3f;   // from its middle
constexpr float patience = 25; // seconds that a car waits before it drives although others cross its way:
constexpr float rush = 4;      // they may all wait for each other in a circle

struct Car final : engine::Component {
    engine::Ref<ModelView> view;
    engine::Ref<Collider> body;
    int number = 0;
    size_t road = 0;
    float way = 0, speed = 0;
    float waited = 0; // seconds; below 0 while it has lost patience
    glm::vec3 place{0};
};

/// Cars that drive along the roads of the city on this object, again and again, and stop for its people.
class Traffic final : public engine::Component {
public:
    std::vector<std::string> roads;    ///< points of these names, in their order, are a road
    std::vector<std::string> vehicles; ///< models/vehicles
    int count = 4;
    float speed = 6; ///< units a second
    void List(engine::Fields& f) override { f("roads", roads)("vehicles", vehicles)("count", count)("speed", speed); }

    void OnAwake() override {
        const auto& city = Host().Need<ModelView>();
        for (const std::string& name : roads) {
            const RoadView road(city, name);
            if (road.EndNodeIndex() < 1) throw std::runtime_error("there is no road " + name);
            _roads.emplace_back(road.CalculatePath(0, road.EndNodeIndex()));
        }
        for (int i = 0; i < count; ++i) {
            auto& object = Host().Parent()->AddChild(fmt::format("Car {}", i + 1));
            Car& car = object.Add<Car>();
            car.number = i;
            car.body = object.Add<Collider>();
            car.body->middle = {0, 0.6f, 0};
            car.body->size = {1.15f, 1.2f, 2.5f};
            car.body->isSolid = true;
            object.Add<engine::Animator>(); // also for a look that can't be read
            car.view = object.Add<ModelView>();
            object.layer = "Gameplay";
            object.AddChild("Headlights").Add<ModelView>().Show("vehicles/headlights");
            Host().Need<Town>().cars.push_back(&object);
            SendOut(car);
            for (int tries = 0; tries < 20 && (tries == 0 || IsCrowded(car)); ++tries)
                car.way = Random::The().Float(0, _roads[car.road].Length());
            Place(car);
            _cars.push_back(&car);
        }
    }

    void OnUpdate() override {
        const float seconds = engine::Clock::The().Delta();
        for (Car* one : _cars) {
            Car& car = *one;
            const float wanted = IsCrossed(car) || IsBlocked(car) ? 0 : speed;
            car.speed += std::clamp(wanted - car.speed, -12 * seconds, 4 * seconds);
            car.way += car.speed * seconds;
            car.waited = car.waited >= 0 && car.speed > 0.1f ? 0 : car.waited + seconds;
            if (car.waited > patience) car.waited = -rush;
            if (car.way > _roads[car.road].Length()) SendOut(car);
            Place(car);
        }
    }

private:
    glm::vec3 PlaceAt(size_t road, float way) const { return _roads[road].PlaceAt(way); }

    void SendOut(Car& car) {
        car.road = static_cast<size_t>(Random::The().Int(0, static_cast<int>(_roads.size())));
        car.way = 0;
        while (IsCrowded(car)) car.way -= gap; // behind those who haven't left yet
        car.speed = speed;
        car.view->Host().Get<engine::Animator>()->SetBool("engine", Random::The().Int(0, 3) == 0); // if it has a siren
        car.view->Show("vehicles/" +
                       vehicles[static_cast<size_t>(Random::The().Int(0, static_cast<int>(vehicles.size())))]);
    }

    void Place(Car& car) const {
        // Between its axles: so the tail follows the front round a corner.
        const glm::vec3 front = PlaceAt(car.road, car.way + 0.8f), back = PlaceAt(car.road, car.way - 0.8f);
        engine::SceneObject& object = car.view->Host();
        car.place = (front + back) * 0.5f;
        object.SetPosition(car.place);
        const glm::vec3 ahead = front - back;
        if (glm::length(ahead) > 0.1f)
            object.SetRotation(glm::angleAxis(std::atan2(ahead.x, ahead.z), glm::vec3(0, 1, 0)));
        auto* wheels = object.Get<engine::Animator>();
        wheels->SetBool("isMoving", car.speed > 0.1f);
        wheels->SetFloat("walk_speed", car.speed);
    }

    /// Another car is on the next bit of its way. Of two who are in each other's way the first one drives.
    bool IsBlocked(const Car& car) const {
        bool isBlocked = car.waited >= 0 && WouldStopOnCrossing(car);
        Collider::Near(car.place, gap + 1, [&](const Collider& body) {
            const Car* other = isBlocked || &body == car.body.Get() ? nullptr : body.Host().Get<Car>();
            if (!other || (car.waited < 0 && !HaveOneWay(*other, car))) return;
            isBlocked = IsBefore(*other, car) && !(car.number < other->number && IsBefore(car, *other));
        });
        return isBlocked;
    }
    /// It comes to a crossing for people, and behind that there is no room for it yet.
    bool WouldStopOnCrossing(const Car& car) const {
        const auto isCrossing = [&](float ahead) {
            return engine::Navigation::The().IsFree(PlaceAt(car.road, car.way + ahead));
        };
        if (isCrossing(nose) || !(isCrossing(nose + 0.7f) || isCrossing(nose + 1.4f))) return false;
        const glm::vec3 next = PlaceAt(car.road, car.way + gap + 2);
        return std::ranges::any_of(_cars, [&](const Car* other) {
            return other->speed < speed / 2 && glm::distance(next, other->place) < 2 && HaveOneWay(*other, car);
        });
    }
    /// Somebody is on the next bit of its way, or about to step there.
    bool IsCrossed(const Car& car) const {
        bool isCrossed = false;
        Collider::Near(car.place, gap + 1, [&](const Collider& body) {
            if (isCrossed || !body.isSolid || body.shape != Collider::Shape::Ball) return;
            const glm::vec3 place = body.Host().Position(), step = body.Host().Rotation() * glm::vec3(0, 0, 1.2f);
            const bool walks = glm::length(body.Velocity()) > 0.3f;
            // Who stands beside the way lets the car pass.
            isCrossed =
                IsBefore(place, walks ? 0.65f : 0.5f, car) || (walks && IsBefore(place + step, 0.6f, car, 2.5f));
        });
        return isCrossed;
    }
    static bool HaveOneWay(const Car& a, const Car& b) {
        const glm::vec3 ahead(0, 0, 1);
        return glm::dot(a.view->Host().Rotation() * ahead, b.view->Host().Rotation() * ahead) > 0.7f;
    }
    bool IsCrowded(const Car& car) const {
        const glm::vec3 place = PlaceAt(car.road, car.way);
        return std::ranges::any_of(
            _cars, [&](const Car* other) { return other != &car && glm::distance(place, other->place) < gap; });
    }
    /// Its nose, middle or tail.
    bool IsBefore(const Car& other, const Car& car) const {
        const glm::vec3 half = other.view->Host().Rotation() * glm::vec3(0, 0, 0.8f);
        return IsBefore(other.place, 1, car) || IsBefore(other.place + half, 1, car) ||
               IsBefore(other.place - half, 1, car);
    }
    /// Within this distance of the car's way; lanes are 1.6 apart.
    bool IsBefore(const glm::vec3& place, float distance, const Car& car, float ahead = 1.5f) const {
        if (glm::distance(car.place, place) > gap + distance) return false;
        for (; ahead <= gap; ahead += 0.75f)
            if (glm::distance(place, PlaceAt(car.road, car.way + ahead)) < distance) return true;
        return false;
    }

    std::vector<Way> _roads;
    std::vector<Car*> _cars;
};
const auto traffic = engine::ComponentType::Of<Traffic>("Traffic");

} // namespace
} // namespace game
