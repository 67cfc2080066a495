#pragma once

#include "engine/machine/machine.h"
#include "engine/scene/template.h"
#include "progress/tutorial.h"

namespace game {

class CallFactory;
class GameDynamicModel;
struct IAnalyticsProvider;

/// A lesson in the game's scene: its machine, and the step with which it ends.
struct TutorialSetting {
    EQuillanTutorial _id = EQuillanTutorial::Unknown;
    int _steps = 0;
    engine::Ref<engine::Machine> sceneView;
    int lastCompletedStep = 0; ///< as far as is known in this run of the game

    std::string Id() const;
    void List(engine::Fields& f) { f("_id", _id)("_steps", _steps)("sceneView", sceneView); }
};

/// All lessons, in the order in which they are given.
class TutorialSettings final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("_tutorials", _tutorials); }

    std::vector<TutorialSetting>& Tutorials() { return _tutorials; }
    /// Null if there is none.
    TutorialSetting* Find(EQuillanTutorial id);

private:
    std::vector<TutorialSetting> _tutorials;
};

/// How far the player has got in each lesson. This device remembers every step, the server what was completed; either of
/// them is enough.
class TutorialProgressService final : public engine::Object {
public:
    /// What the server knows takes the place of what is in memory, but not of what the device remembers.
    void Load();
    /// The last step completes the lesson, unless it is the first one, too.
    void CompleteStep(EQuillanTutorial id, int step);
    void Complete(EQuillanTutorial id);
    bool IsCompleted(EQuillanTutorial id) const;

private:
    void Remember(TutorialSetting& tutorial, int step) const;
    void Report(std::string name, const TutorialSetting& tutorial, bool isStep = false) const;

    engine::Injected<TutorialSettings> _settings;
    engine::Injected<GameDynamicModel> _dynamicModel;
    engine::Injected<CallFactory> _callFactory;
    engine::MaybeInjected<IAnalyticsProvider> _analytics;
};

} // namespace game
