#pragma once

#include <map>

#include "engine/base/handler.h"
#include "engine/scene/component.h"
#include "engine/world/model.h"

namespace engine {

class Animator;

/// Something that happens beside a clip. Model files name it below a state, with its members; its type is made known by
/// a RecordType.
struct StateBehaviour : Record {
    size_t layer = 0; ///< of its state

    virtual void OnEnter(Animator&) {}
    virtual void OnUpdate(Animator&) {}
    virtual void OnExit(Animator&) {}

    /// Throws a JsonError if no behaviour has this name.
    static std::unique_ptr<StateBehaviour> Make(std::string_view name);
};

/// Moves the parts of a model. Others say by parameters what is going on; the model's layers say what is played and
/// heard for it. It counts time by the clock: also without a picture, and while its object is inactive.
class Animator final : public Component {
public:
    ~Animator() override;

    bool runsInPause = false; ///< also while the game stands still
    void List(Fields& f) override { f("runsInPause", runsInPause); }

    // Parameters. What the model doesn't know is kept and moves nothing. Changes show from this frame's animators step
    // on.
    bool GetBool(std::string_view name) const { return Get(name) != 0; }
    void SetBool(std::string_view name, bool value) { Set(name, value, false); }
    int GetInt(std::string_view name) const { return static_cast<int>(Get(name)); }
    void SetInt(std::string_view name, int value) { Set(name, static_cast<float>(value), false); }
    float GetFloat(std::string_view name) const { return Get(name); }
    void SetFloat(std::string_view name, float value) { Set(name, value, false); }
    /// Stays on until a state has taken it, which then plays once.
    void SetTrigger(std::string_view name) { Set(name, 1, true); }

    /// Plays a state from this second on, whatever its parameter says: one that loops until a parameter changes, others
    /// to their end. A state further up in the same layer takes over in the next step if its parameter holds. Nothing
    /// happens if the model has no state of this name.
    void Play(std::string_view state, float seconds = 0);
    /// Forgets all parameters and begins anew.
    void Rebind();

    /// A state that was played once has come to its end, or was left before, if only because another model is shown.
    /// Told in the animators step, when each layer has its new state.
    Event<std::string_view> finished;

    /// The state that a layer plays; empty if none.
    std::string_view State(size_t layer = 0) const;
    /// How many times it has played, with the share of the running one.
    double LoopsPlayed(size_t layer = 0) const;

    /// The model view says what there is to move.
    void SetModel(std::shared_ptr<const Model> model);
    /// How each part stands now. Takes one pose for each part, all at rest.
    void Pose(PartPose* parts);

    /// Changes states and tells what ended. The frame loop calls it.
    static void StepAll();

private:
    struct Value {
        std::string name;
        float value;
        bool isTrigger;
    };
    struct Playing {
        const Model::State* state = nullptr;
        double since = 0; // on the clock
        double from = 0;  // seconds of the clip, earlier loops included, that had passed then
        float speed = 0;
        float first = 0;     // the second of the clip that it began with
        double ends = 0;     // of what was started by a trigger or by Play; 0: it lasts for as long as it holds
        double soundsAt = 0; // when it is to be heard again
    };
    struct Fade {
        PartPose from;
        double since = 0;
        float length = 0;
    };

    /// What others are still to be told of a state.
    struct News {
        enum { Entered, Left, Finished } what;
        std::shared_ptr<const Model> model; // that the state belongs to
        const Model::State* state;
        size_t layer;
    };

    double Time() const;
    float Get(std::string_view name) const;
    void Set(std::string_view name, float value, bool isTrigger);
    void NeedStep();
    void Step();
    void Choose(size_t layer);
    void Tell();
    bool Holds(const Model::State& state) const;
    void Start(size_t layer, const Model::State& state, float seconds, bool isEndless);
    void Enter(size_t layer, const Model::State* state, float seconds);
    void Leave(size_t layer);
    void SetSpeed(size_t layer);
    double Passed(const Playing& playing) const;
    void KeepPose(const Model::State* before, const Model::State* after);
    void RunBehaviours(const News& news, void (StateBehaviour::*what)(Animator&));

    void BeginSound(size_t layer);
    void EndSound(size_t layer);
    void PlaySound(const std::vector<const AudioClip*>& clips, float volume);
    void PlanSound(size_t layer, double seconds);
    void PlayPlanned(size_t layer, double at);
    static void PlayAllPlanned();

    std::shared_ptr<const Model> _model;
    std::vector<Playing> _layers;
    std::vector<Value> _values;
    std::vector<News> _news;
    std::vector<Fade> _fades; // one for each part; empty until something fades
    double _fadeEnd = -1;
    uint64_t _seenUntil = 0; // a frame: until then changes fade
    bool _hasBegun = false;
    bool _isChanged = false;
    bool _needsStep = false;
    struct Behaviours {
        std::shared_ptr<const Model> model;
        std::vector<std::unique_ptr<StateBehaviour>> all;
    };
    std::map<const Model::State*, std::shared_ptr<Behaviours>> _behaviours;
};

} // namespace engine
