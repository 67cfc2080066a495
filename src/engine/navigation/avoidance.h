#pragma once

#include "engine/scene/collider.h"

namespace engine {

/// Steering and avoidance: how somebody on foot shares the ground with others. It steps aside for whoever is in the
/// way, stays behind who is slower, lets cars pass that can't stop any more. It only tells how; the walker adds it to
/// where its way leads. Where Navigation knows no free ground, nobody steps aside for another walker.
class Avoidance {
public:
    /// Once a frame. The place is on the way, the direction of length 1 leads along it, the speed is in units a second.
    void Step(const Collider& self, const glm::vec3& place, const glm::vec3& forward, float speed);
    /// Begins anew, for somebody who sets out.
    void Forget() { *this = {}; }

    /// How far beside its way the walker goes.
    const glm::vec3& Aside() const { return _aside; }
    /// The share of its speed that others leave.
    float Pace() const { return _pace; }

private:
    struct Surroundings;
    void LookRound(const Collider& self, const glm::vec3& place, const glm::vec3& forward, float speed);
    float ChooseLine(const Surroundings& seen, float speed) const;
    void ChooseStep(const Surroundings& seen, float line, float speed);

    glm::vec3 _aside{0}, _forward{0};
    float _pace = 1;
    float _sideways = 0; // units a second, to the right
    float _held = 0;     // seconds that others have held it up
    float _waited = 0;   // for cars, in seconds

    // What it made up its mind to when it last looked round
    double _looksAgain = 0;
    float _wantedSideways = 0;
    float _wantedPace = 1;
    glm::vec3 _offRoad{0};     // the direction of a small step that lets a car pass; 0: none is needed
    glm::vec3 _fromCar{0};     // the same while the car just misses it
    bool _isOffGround = false; // where nobody may walk
    bool _isBeforeCar = false;
    bool _isCarMoving = false;
    bool _isRoadTaken = false; // by a car that is coming a little further ahead, where others wait
};

} // namespace engine
