#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <optional>

#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/scene/collider.h"
#include "engine/scene/template.h"
#include "engine/world/model_view.h"
#include "game/streets/road_view.h"

namespace game {
namespace {

using engine::Collider;

/// A tram, a ferry, a boat: it has a road of the city's model for itself, and goes there again and again.
class Shuttle final : public engine::Component {
public:
    engine::Ref<engine::ModelView> city;
    std::string road;       ///< points of the model, in their order
    float speed = 4;        ///< units a second
    glm::vec2 pause{5, 15}; ///< seconds at the end, least and most
    bool returns = false;   ///< backwards, as ferries do; else it begins anew

    void List(engine::Fields& f) override {
        f("city", city)("road", road)("speed", speed)("pause", pause)("returns", returns);
    }

    void OnStart() override {
        const RoadView points(*city, road);
        _road.emplace(points.CalculatePath(0, points.EndNodeIndex()));
        _way = returns ? _road->Length() : engine::Random::The().Float(0, _road->Length());
        _pause = returns ? AnyPause() : 0;
        Place();
    }

    void OnUpdate() override {
        if (!_road || !engine::Clock::The().isPlaying) return;
        const float seconds = engine::Clock::The().Delta();
        if (auto* animator = Host().Get<engine::Animator>()) animator->SetBool("engine", _pause <= 0);
        if (_pause > 0) {
            _pause -= seconds;
            if (_pause <= 0) SetOut();
            return;
        }
        const float left = _isBack ? _way : _road->Length() - _way;
        const float slow = std::sqrt(2 * braking * left) + 0.1f; // so that it comes to a halt at the end
        const float wanted = IsSomebodyAhead() ? 0 : std::min(speed, slow);
        _speed += std::clamp(wanted - _speed, -4 * braking * seconds, braking * seconds);
        _way += (_isBack ? -_speed : _speed) * seconds;
        if (_way <= 0 || _way >= _road->Length()) _pause = AnyPause();
        Place();
    }

private:
    static constexpr float braking = 1; // units a second, each second

    float AnyPause() const { return engine::Random::The().Float(pause.x, pause.y); }

    void SetOut() {
        _speed = 0;
        if (returns)
            _isBack = _way > 0;
        else
            _way = 0;
    }

    void Place() {
        const glm::vec3 front = _road->PlaceAt(_way + 1), back = _road->PlaceAt(_way - 1), ahead = front - back;
        Host().SetPosition(_road->PlaceAt(_way));
        Host().SetRotation(glm::angleAxis(std::atan2(ahead.x, ahead.z), glm::vec3(0, 1, 0)));
    }

    /// On foot, and nearer than it needs to stop. Only those who have a body can hit anybody.
    bool IsSomebodyAhead() const {
        const auto* body = Host().Get<Collider>();
        if (!body) return false;
        const float nose = body->size.z / 2, reach = _speed * _speed / (8 * braking) + 1;
        bool isAhead = false;
        Collider::Near(_road->PlaceAt(_way + nose + reach / 2), reach / 2 + 0.6f, [&](const Collider& other) {
            isAhead |= other.isSolid && other.shape == Collider::Shape::Ball;
        });
        return isAhead;
    }

    std::optional<Way> _road;
    float _way = 0, _speed = 0, _pause = 0;
    bool _isBack = false;
};
const auto shuttle = engine::ComponentType::Of<Shuttle>("Shuttle");

} // namespace
} // namespace game
