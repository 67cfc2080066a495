#pragma once

#include <functional>

#include "engine/machine/machine.h"
#include "engine/scene/template.h"

/// Tutorials for any game. Each is a machine, whose states say what may be pressed and what is remembered:
///
///     object Tutorial
///         Machine off file kit/tutorial
///         TutorialController fsm self tutorialId DEMO
///     …
///         object TaskInitTutorial
///             TaskInitTutorial tutorial Tutorial
namespace game {

class CallFactory;
class FilteredInputModule;
class GameDynamicModel;
class TutorialPointer;
class UserModel;
struct GameSettings;
struct IAnalyticsProvider;

namespace kit {

class ResumableTutorialStep;

/// Everything reacts to fingers again, and the tutorial no longer hears of touches.
void Unfilter(FilteredInputModule& inputModule);

/// A component beside a tutorial that says when the tutorial may begin.
struct ITutorialCondition {
    virtual ~ITutorialCondition() = default;
    virtual bool CanEnableTutorial() const = 0;
};

/// Decides whether a tutorial runs and where it begins. The server remembers how far the player got, and how much of
/// that analytics know; so a change counts only when its answer has come.
class TutorialController : public engine::Component {
public:
    using OnTutorialFinished = std::function<void()>;
    static constexpr int COMPLETED_PROGRESS_LEVEL = 100000;

    std::string tutorialId;
    OnTutorialFinished finishCallback;

    std::string ProgressId() const { return "tutorial_" + tutorialId; }
    std::string TrackingProgressId() const { return "tutorial_track_" + tutorialId; }

    /// Not if it has no machine, was completed, or has a condition that isn't met; nor if settings forbid tutorials to
    /// developers.
    bool CanBeEnabled() const;
    bool IsRunning() const { return _isRunning; }
    /// Begins at the last state that does nothing or has only steps that may be resumed. Without one it counts as done.
    void Enable();
    void Disable();
    virtual void ResetTutorial() {}
    /// Tells the steps that are left that they are skipped, and ends it. It begins again at the next start, unless
    /// SetProgress(COMPLETED_PROGRESS_LEVEL) is called, too.
    void SkipTutorial();

    // Levels only rise, and nothing comes after the completed one. False if there is nothing to tell the server

    bool IsTutorialCompleted() const { return GetProgress() == COMPLETED_PROGRESS_LEVEL; }
    int GetProgress() const; ///< -1 before the first one
    bool SetProgress(int level);
    int GetTrackingProgress() const;
    bool SetTrackingProgress(int level);

    void TrackTutorialStep(int step);
    void TrackTutorialCompletion() const;
    /// Everything reacts again, nothing is pointed at, and no tutorial is the current one.
    void LetGo();

    /// May be resumed, and comes before the other one, if there is one.
    static bool IsEarlierValidResumableStep(const ResumableTutorialStep* newStep,
                                            const ResumableTutorialStep* previousEarliestStep);

    void List(engine::Fields& f) override { f("fsm", _fsm)("tutorialId", tutorialId); }

private:
    void DoSetProgress(int level, const std::string& progressId) const;
    void OnFinished();
    template <class T>
    std::vector<T*> AllActions() const;

    engine::Ref<engine::Machine> _fsm;
    bool _isRunning = false;
    engine::Injected<UserModel> _userModel;
    engine::Injected<FilteredInputModule> _inputModule;
    engine::Injected<TutorialPointer> _pointer;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
    engine::Injected<GameDynamicModel> _gameDynamicModel;
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<GameSettings> _settings;
};

// Actions that a tutorial looks for

/// Ends the tutorial. Has to be the first action of its state. SetTutorialProgress has to store that it was completed.
class FinishTutorial final : public engine::Action {
public:
    void SetFinishCallback(TutorialController::OnTutorialFinished callback) { _finishCallback = std::move(callback); }
    void DoFinishTutorial();

private:
    void OnEnter() override { DoFinishTutorial(); }
    TutorialController::OnTutorialFinished _finishCallback;
};

/// Marks a state where a tutorial that was left may go on. This one never allows it; a game's own steps say when.
class ResumableTutorialStep : public engine::Action {
public:
    engine::In<int> tutorialStep;

    void List(engine::Parameters& p) override { p("tutorialStep", tutorialStep); }
    virtual bool ShouldResume() const { return false; }
    virtual void SkipTutorialStep() {}
};

} // namespace kit
} // namespace game
