#include "engine/canvas/particle_image.h"

#include <glm/trigonometric.hpp>

#include "engine/canvas/painter.h"
#include "engine/world/particles.h"

namespace engine {
namespace {

const auto type = ComponentType::Of<ParticleImage>("ParticleImage");

constexpr double longestWay = 1.5; // seconds

} // namespace

void ParticleImage::OnUpdate() {
    const Particles* particles = Host().Get<Particles>();
    if (!particles || !particles->IsPlaying()) {
        if (_way.empty()) return;
        _way.clear(); // the last picture still shows what flew
    } else {
        const double now = particles->Time();
        _way.push_back({now, GetRect().ScreenPosition()});
        while (_way.front().time < now - longestWay) _way.pop_front();
    }
    GetRect().Redraw();
}

glm::vec2 ParticleImage::WaySince(double then) const {
    if (_way.empty()) return {0, 0};
    auto place = _way.rbegin();
    while (std::next(place) != _way.rend() && place->time > then) ++place;
    const Placement toScreen = GetRect().ToScreen();
    return glm::inverse(toScreen.axes) * (toScreen.origin - place->onScreen);
}

void ParticleImage::Draw(Painter& painter) const {
    const Particles* particles = Host().Get<Particles>();
    if (!particles) return;
    particles->ForEach([&](const Particles::Particle& one) {
        if (one.emitter->sprite.empty()) return;
        const float whole = one.emitter->size.y, scale = one.size / whole, angle = glm::radians(one.turn.x);
        const glm::vec2 across = glm::vec2(std::cos(angle), std::sin(angle)) * scale;
        const Placement where{{across, glm::vec2(-across.y, across.x)},
                              glm::vec2(one.place) - WaySince(particles->Time() - one.age)};
        painter.Picture(Sprite(one.emitter->sprite), {glm::vec2(-whole / 2), glm::vec2(whole / 2)}, {}, where);
    });
}

} // namespace engine
