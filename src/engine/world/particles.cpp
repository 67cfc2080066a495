#include "engine/world/particles.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/record/settings.h"
#include "engine/scene/placement.h"
#include "engine/world/scenery.h"

namespace engine {
namespace {

const auto type = ComponentType::Of<Particles>("Particles");

std::vector<Particles*>& Playing() {
    static std::vector<Particles*> playing;
    return playing;
}

/// A number from 0 to 1 that is always the same for the same arguments, so that nothing about a particle need be kept.
float Chance(uint32_t seed, int index, uint32_t what) {
    uint32_t x = seed ^ (static_cast<uint32_t>(index) * 0x9E3779B9u + what * 0x85EBCA6Bu);
    x = (x ^ (x >> 16)) * 0x7FEB352Du;
    x = (x ^ (x >> 15)) * 0x846CA68Bu;
    return static_cast<float>((x ^ (x >> 16)) >> 8) / 16777216.0f;
}

} // namespace

const Effect& Effect::Get(const std::string& name) {
    static std::map<std::string, Effect> known;
    const auto found = known.find(name);
    if (found != known.end()) return found->second;
    Effect& effect = known[name];
    const std::string path = "effects/" + name + ".txt";
    ReadFileInto(path, effect);
    for (const Emitter& emitter : effect.emitters)
        if (effect.loops && emitter.seconds < emitter.life.y)
            ReportContent(ContentError(path, 0, "as it loops, seconds has to be at least the longest life"));
    return effect;
}

Particles::Particles() = default;
Particles::~Particles() {
    std::ranges::replace(Playing(), this, nullptr);
}

double Particles::Time() const {
    return runsInPause ? Clock::The().Now() : Clock::The().Played();
}

void Particles::Play() {
    Begin();
    for (const auto& child : Host().Children())
        for (Particles* below : child->AllBelow<Particles>()) below->Begin();
}

void Particles::Stop() {
    End();
    for (const auto& child : Host().Children())
        for (Particles* below : child->AllBelow<Particles>(Include::Inactive)) below->End();
}

void Particles::Begin() {
    if (std::ranges::find(Playing(), this) == Playing().end()) Playing().push_back(this);
    _begin = Time();
    _stop = HUGE_VAL;
    _chance = static_cast<uint32_t>(Random::The().Bits());
    const Effect& wanted = Effect::Get(effect);
    if (std::exchange(_playing, &wanted) == &wanted) return;
    _swarms.clear();
    for (const Effect::Emitter& emitter : wanted.emitters)
        _swarms.push_back(std::make_unique<Swarm>(Model::Get(emitter.model)));
}

void Particles::End() {
    _stop = std::min(_stop, Time());
}

std::optional<Particles::Particle> Particles::At(const Effect::Emitter& emitter, int index) const {
    double birth = _begin + static_cast<double>(emitter.seconds) * index / emitter.amount;
    const double now = Time();
    uint32_t round = 0;
    if (_playing->loops && now > birth) {
        round = static_cast<uint32_t>((now - birth) / emitter.seconds);
        birth += static_cast<double>(emitter.seconds) * round;
    }
    // Particles of the same index in two emitters must not fly the same way.
    const auto kind = static_cast<uint32_t>(&emitter - _playing->emitters.data());
    auto between = [&, what = kind * 16](const glm::vec2& range) mutable {
        return glm::mix(range.x, range.y, Chance(_chance + round, index, ++what));
    };
    const auto age = static_cast<float>(now - birth);
    const float life = between(emitter.life);
    if (age < 0 || age >= life || birth >= _stop) return std::nullopt;

    const float away = glm::radians(emitter.spread) * std::sqrt(between({0, 1}));
    const float around =
        (static_cast<float>(index) + between({0, 1})) / static_cast<float>(emitter.amount) * glm::two_pi<float>();
    const glm::vec3 way(std::sin(away) * std::sin(around), std::cos(away), std::sin(away) * std::cos(around));
    const glm::vec3 fall(0, emitter.gravity * age * age * 0.5f, 0);
    const float share = age / life; // it grows fast and vanishes slowly
    const float size = between(emitter.size) * std::min(1.0f, share * 8) * (1 - share * share);
    const float turn = between({0, 360}) + emitter.spin * age;
    return Particle{&emitter, way * (between(emitter.speed) * age) - fall, {turn, turn * 0.7f, 0}, size, age};
}

void Particles::StepAll() {
    const size_t count = Playing().size(); // what begins now has its first step in the next frame
    for (size_t i = 0; i < count; ++i)
        if (Particles* particles = Playing()[i]; particles && particles->IsAlive())
            Guarded("particles", [particles] { particles->Step(); });
    std::erase_if(Playing(), [](const Particles* particles) { return !particles || !particles->IsPlaying(); });
}

void Particles::Step() {
    double end = 0;
    for (size_t i = 0; i < _playing->emitters.size(); ++i) {
        const Effect::Emitter& emitter = _playing->emitters[i];
        const double lastBirth = _playing->loops ? _stop : std::min(_stop, _begin + emitter.seconds);
        end = std::max(end, lastBirth + emitter.life.y);
        auto& places = _swarms[i]->places;
        places.clear();
        if (!IsActive()) continue;
        for (int index = 0; index < emitter.amount; ++index)
            if (const auto one = At(emitter, index))
                places.push_back(Host().World() * glm::translate(glm::mat4(1), one->place) * Turned(one->turn) *
                                 glm::scale(glm::mat4(1), glm::vec3(one->size)));
    }
    if (Time() < end) return;
    _begin = -1;
    ended.Raise();
}

} // namespace engine
