#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/scene/scene_object.h"

namespace engine {

struct Swarm;

/// What flies about for a moment, from data/effects/NAME.txt:
///
///     emitters
///         - model effects/puff amount 12 life .5 .9 speed 1 2.5 spread 80 size .3 .6
///         - model effects/spark amount 20 seconds .3 speed 3 5 gravity 9 size .1 .2 spin 360
///
/// Pairs of numbers are the least and the most; each one gets something in between.
struct Effect {
    struct Emitter {
        std::string model;  ///< what flies in the world
        std::string sprite; ///< what flies on the interface
        int amount = 10;
        float seconds = 0; ///< how long they keep coming; 0: all at once
        glm::vec2 life{0.5f, 1};
        glm::vec2 speed{1, 2};
        float spread = 45; ///< degrees to all sides of straight up
        float gravity = 0;
        glm::vec2 size{1};
        float spin = 0; ///< degrees a second

        void List(Fields& f) {
            f("model", model)("sprite", sprite)("amount", amount)("seconds", seconds)("life", life)("speed", speed)(
                "spread", spread)("gravity", gravity)("size", size)("spin", spin);
        }
    };
    std::vector<Emitter> emitters;
    bool loops = false; ///< begins anew until it is stopped

    void List(Fields& f) { f("emitters", emitters)("loops", loops); }

    /// Reads it once. One that can't be used is reported and shows nothing.
    static const Effect& Get(const std::string& name);
};

/// Plays an effect at its object's place.
class Particles final : public Component {
public:
    Particles();
    ~Particles() override;

    std::string effect;
    bool playsAtOnce = false; ///< whenever it is switched on
    bool runsInPause = false; ///< also while the game stands still

    void List(Fields& f) override { f("effect", effect)("playsAtOnce", playsAtOnce)("runsInPause", runsInPause); }

    /// From the beginning, with all effects on the objects below.
    void Play();
    /// Nothing new comes, here and below; what flies ends its way.
    void Stop();
    bool IsPlaying() const { return _begin >= 0; }
    /// The last one is gone. Told by the clock: also without a picture, and while its object is inactive.
    Event<> ended;

    struct Particle {
        const Effect::Emitter* emitter;
        glm::vec3 place; ///< seen from the object
        glm::vec3 turn;
        float size;
        float age; ///< seconds
    };
    /// Calls the visitor for each one that flies now.
    template <class Visitor>
    void ForEach(Visitor&& visitor) const {
        if (!IsPlaying()) return;
        for (const Effect::Emitter& emitter : _playing->emitters)
            for (int i = 0; i < emitter.amount; ++i)
                if (const auto particle = At(emitter, i)) visitor(*particle);
    }

    /// Seconds on the clock that it goes by.
    double Time() const;

    void OnEnable() override {
        if (playsAtOnce) Play();
    }

    /// Moves everything and tells what ended. The frame loop calls it.
    static void StepAll();

private:
    void Begin();
    void End();
    std::optional<Particle> At(const Effect::Emitter& emitter, int index) const;
    void Step();

    const Effect* _playing = nullptr; // or played last
    double _begin = -1;               // on the clock; below 0 while nothing plays
    double _stop = 0;                 // nothing is born from then on
    uint32_t _chance = 0;
    std::vector<std::unique_ptr<Swarm>> _swarms; // one for each emitter
};

} // namespace engine
