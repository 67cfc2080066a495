#include "kit/tutorial/tutorial.h"

#include "engine/inject/installer.h"
#include "framework/debug.h"
#include "framework/game_settings.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/start/tasks.h"
#include "framework/ui/menu/input_filter.h"
#include "game/analytics/events.h"
#include "game/lessons/pointers.h"

namespace game::kit {

using engine::ComponentType;
using engine::State;

// Whether, and from where

bool TutorialController::CanBeEnabled() const {
    if (!_fsm || (Debug::isDebugBuild && _settings->TUTORIAL_DISABLED)) return false;
    const auto* condition = Host().Get<ITutorialCondition>();
    return (!condition || condition->CanEnableTutorial()) && !IsTutorialCompleted();
}

bool TutorialController::IsEarlierValidResumableStep(const ResumableTutorialStep* newStep,
                                                     const ResumableTutorialStep* previousEarliestStep) {
    if (!newStep || !newStep->ShouldResume()) return false;
    return !previousEarliestStep || newStep->tutorialStep.Get() < previousEarliestStep->tutorialStep.Get();
}

void TutorialController::Enable() {
    if (_isRunning) return;
    const State* target = nullptr;
    const ResumableTutorialStep* earliest = nullptr;
    for (const State& state : _fsm->File()->States()) {
        const ResumableTutorialStep* step = nullptr;
        const std::vector<engine::Action*> actions = _fsm->Actions(state);
        const bool isTarget = std::ranges::all_of(actions, [&](engine::Action* action) {
            if (auto* finish = dynamic_cast<FinishTutorial*>(action)) {
                finish->SetFinishCallback([self = engine::Ref(this)] { self->OnFinished(); });
                return false;
            }
            step = dynamic_cast<ResumableTutorialStep*>(action);
            return IsEarlierValidResumableStep(step, earliest);
        });
        if (!isTarget || actions.size() < state.steps.size()) continue; // the others change variables
        target = &state;
        earliest = step;
    }
    if (!target) {
        if (SetProgress(COMPLETED_PROGRESS_LEVEL)) TrackTutorialCompletion();
        if (finishCallback) finishCallback();
        return;
    }
    _isRunning = true;
    _userModel->isTutorialRunning = true;
    _userModel->currentTutorialId = tutorialId;
    _fsm->Enable();
    _fsm->GoTo(*target);
}

void TutorialController::OnFinished() {
    _fsm->Disable();
    _isRunning = false;
    if (finishCallback) finishCallback();
}

void TutorialController::Disable() {
    _isRunning = false;
    if (_userModel->currentTutorialId == tutorialId) LetGo();
    if (_fsm) _fsm->Disable();
}

template <class T>
std::vector<T*> TutorialController::AllActions() const {
    std::vector<T*> all;
    for (const State& state : _fsm->File()->States())
        for (engine::Action* action : _fsm->Actions(state))
            if (T* found = dynamic_cast<T*>(action)) all.push_back(found);
    return all;
}

void TutorialController::SkipTutorial() {
    const auto steps = AllActions<ResumableTutorialStep>();
    const ResumableTutorialStep* earliest = nullptr;
    for (const ResumableTutorialStep* step : steps)
        if (IsEarlierValidResumableStep(step, earliest)) earliest = step;
    for (ResumableTutorialStep* step : steps)
        if (earliest && step->tutorialStep.Get() >= earliest->tutorialStep.Get()) step->SkipTutorialStep();
    const auto ends = AllActions<FinishTutorial>();
    if (!ends.empty()) return ends.front()->DoFinishTutorial();
    LetGo();
    Disable();
}

void Unfilter(FilteredInputModule& inputModule) {
    inputModule.clickableObject.reset();
    inputModule.clickableWithoutCallbackObjects.clear();
    inputModule.onTouchHandled = inputModule.onTouchUnhandled = nullptr;
}

void TutorialController::LetGo() {
    Unfilter(*_inputModule);
    _pointer->Hide();
    _userModel->isTutorialRunning = false;
    _userModel->currentTutorialId.clear();
}

void FinishTutorial::DoFinishTutorial() {
    auto& controller = Owner().Host().Need<TutorialController>();
    controller.LetGo();
    controller.TrackTutorialCompletion();
    if (_finishCallback) _finishCallback();
}

// How far

int TutorialController::GetProgress() const {
    return _gameDynamicModel->GetProgressLevel(ProgressId());
}

int TutorialController::GetTrackingProgress() const {
    return _gameDynamicModel->GetProgressLevel(TrackingProgressId());
}

bool TutorialController::SetProgress(int level) {
    if (IsTutorialCompleted() || (level != COMPLETED_PROGRESS_LEVEL && GetProgress() >= level)) return false;
    DoSetProgress(level, ProgressId());
    return true;
}

bool TutorialController::SetTrackingProgress(int level) {
    if (GetTrackingProgress() >= level) return false;
    DoSetProgress(level, TrackingProgressId());
    return true;
}

void TutorialController::DoSetProgress(int level, const std::string& progressId) const {
    _callFactory->Create(CallProgressSet)->Set("chapter", progressId).Set("current_level", level).Call();
}

void TutorialController::TrackTutorialStep(int step) {
    for (int untold = GetTrackingProgress() + 1; untold <= step; ++untold)
        _analyticsProvider->SendEvent(DesignEvent(std::to_string(untold), {}, {"Tutorial", tutorialId}, 0.0f));
    SetTrackingProgress(step);
}

void TutorialController::TrackTutorialCompletion() const {
    _analyticsProvider->SendEvent(TutorialCompletionEvent(tutorialId));
}

namespace {

// Its tasks

/// Complete when the tutorial is over, or when it needn't begin.
class TaskInitTutorial final : public Task {
public:
    void StopTutorial() {
        _tutorial->ResetTutorial();
        _tutorial->Disable();
    }

private:
    void List(engine::Fields& f) override {
        Task::List(f);
        f("tutorial", _tutorial);
    }
    void DoStart() override {
        if (!_tutorial->CanBeEnabled()) return Complete();
        _tutorial->finishCallback = [self = engine::Ref(this)] {
            if (self) self->Complete();
        };
        if (!_tutorial->IsRunning()) _tutorial->Enable();
    }

    engine::Ref<TutorialController> _tutorial;
};

class TaskStopAllTutorials final : public Task {
    void DoStart() override {
        for (TaskInitTutorial* task : engine::Scenes::The().Root().AllBelow<TaskInitTutorial>()) task->StopTutorial();
        Complete();
    }
};

/// Lets services ask for the tutorials of its scene by their progress ids.
class DITutorialControllersInstaller final : public engine::Component {
    void List(engine::Fields& f) override { f("tutorials", _tutorials); }
    void OnMade() override {
        for (const auto& tutorial : _tutorials)
            Host().Home().Bind<TutorialController>(tutorial->ProgressId()).To(*tutorial);
    }
    std::vector<engine::Ref<TutorialController>> _tutorials;
};

const ComponentType* const components[] = {
    &ComponentType::Of<TutorialController>("TutorialController"),
    &ComponentType::Of<TaskInitTutorial>("TaskInitTutorial"),
    &ComponentType::Of<TaskStopAllTutorials>("TaskStopAllTutorials"),
    &ComponentType::Of<DITutorialControllersInstaller>("DITutorialControllersInstaller"),
};

/// The hand that shows what to press is the game's.
const engine::Installer installer("TutorialPointerInstaller", [](engine::Container& container) {
    container.Bind<TutorialPointer>().From(&engine::InScene<TutorialPointer>);
});

} // namespace
} // namespace game::kit
