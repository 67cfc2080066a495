#pragma once

#include "engine/machine/machine.h"
#include "engine/scene/template.h"
#include "game/lessons/tutorial.h"

namespace game {

class CallFactory;
class GameDynamicModel;
struct IAnalyticsProvider;

/// A lesson in the game's scene: its machine, and the step with which it ends.
struct TutorialSetting {
    EQuillanTutorial _id = EQuillanTutorial::Unknown;
    int _steps = 0;
    engine::Ref<engine::Machine> sceneView;

    std::string Id() const;
    void List(engine::Fields& f) { f("_id", _id)("_steps", _steps)("sceneView", sceneView); }
};

/// All lessons, in the order in which they are given.
class TutorialSettings final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("_tutorials", _tutorials); }

    const std::vector<TutorialSetting>& Tutorials() const { return _tutorials; }
    /// Null if there is none.
    const TutorialSetting* Find(EQuillanTutorial id) const;

private:
    std::vector<TutorialSetting> _tutorials;
};

/// How far the player has got in each lesson. This device remembers every step, the server what was completed; either
/// of them is enough.
class TutorialProgressService final : public engine::Object {
public:
    /// The last step completes the lesson, unless it is the first one, too.
    void CompleteStep(EQuillanTutorial id, int step);
    void Complete(EQuillanTutorial id);
    bool IsCompleted(EQuillanTutorial id) const;
    int LastCompletedStep(EQuillanTutorial id) const;

    /// This device knows all lessons from now on: for whoever tests something else.
    static void CompleteAll();

private:
    static void Remember(const TutorialSetting& tutorial, int step);
    void Report(std::string name, const TutorialSetting& tutorial, bool isStep = false) const;

    engine::Injected<TutorialSettings> _settings;
    engine::Injected<GameDynamicModel> _dynamicModel;
    engine::Injected<CallFactory> _callFactory;
    engine::MaybeInjected<IAnalyticsProvider> _analytics;
};

} // namespace game
