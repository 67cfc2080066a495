#include "engine/base/log.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/machine/machine.h"
#include "engine/record/enum_names.h"
#include "engine/text/localization.h"
#include "game/interrogation/confession_service.h"
#include "game/interrogation/interrogatory_menu.h"
#include "game/quests/gameplay_statistics.h"
#include "game/squads/people_groups_system.h"
#include "game/wanted/special_criminal.h"

/// What the machine of the questioning's screen does, and the party that opens it.
namespace game {
namespace {

using engine::ActionType;
using engine::In;
using engine::Injected;
using engine::Out;
using engine::Parameters;
using engine::Ref;

/// About the current confession to a crime. Nothing happens if there is none any more, and the action finishes.
struct InterrogatoryBaseAction : engine::Action {
    In<std::string> confessionType;
    Injected<ConfessionService> confessionService;

    void List(Parameters& p) override { p("confessionType", confessionType); }
    void OnEnter() final {
        if (ConfessionController* confession = FindConfession()) return OnEnterInternal(*confession);
        engine::log::Error("Failed to find confession with type {}. Ignoring action.", confessionType.Get());
        Finish();
    }
    virtual void OnEnterInternal(ConfessionController& confession) = 0;
    ConfessionController* FindConfession() const {
        const auto type = engine::EnumValue<CriminalCaseType>(confessionType.Get());
        return type ? confessionService->GetCurrentConfession(*type) : nullptr;
    }
};

// Beginning and end

struct OpenInterrogatoryMenuAction final : InterrogatoryBaseAction {
    In<int> GroupId;
    Injected<PeopleGroupsSystem> groupsSystem;
    Injected<InterrogatoryMiniGameMenuController> menuController;
    void List(Parameters& p) override {
        InterrogatoryBaseAction::List(p);
        p("GroupId", GroupId);
    }
    void OnEnterInternal(ConfessionController& confession) override {
        if (PeopleGroupController* party = groupsSystem->Find(GroupId))
            menuController->ShowMenu(confession, *party).Detach();
    }
};

struct InitializeInterrogatoryMenu final : InterrogatoryBaseAction {
    Out<int> totalSteps;
    In<std::vector<Ref<InterrogatoryCheck>>> checks;
    In<Ref<PressureBarWidget>> pressureBar;
    void List(Parameters& p) override {
        InterrogatoryBaseAction::List(p);
        p("totalSteps", totalSteps)("checks", checks)("pressureBar", pressureBar);
    }
    void OnEnterInternal(ConfessionController& confession) override {
        const auto steps = std::ssize(confession.Steps());
        totalSteps = static_cast<int>(steps);
        for (int i = 0; const Ref<InterrogatoryCheck>& check : checks.Get()) {
            check->Reset();
            check->Host().SetActive(i++ < steps);
        }
        const Ref<PressureBarWidget> bar = pressureBar;
        bar->SetThreshold(confession.PressureThreshold());
        bar->ResetBar();
    }
};

struct EndConfessionAction final : InterrogatoryBaseAction {
    void OnEnterInternal(ConfessionController& confession) override {
        confessionService->RemoveConfession(confession.type);
    }
};

// A question

struct ConfigureCurrentStep final : InterrogatoryBaseAction {
    In<int> stepIndex;
    Out<std::string> criminalText, answer1Text, answer2Text, answer3Text;
    void List(Parameters& p) override {
        InterrogatoryBaseAction::List(p);
        p("stepIndex", stepIndex)("criminalText", criminalText);
        p("answer1Text", answer1Text)("answer2Text", answer2Text)("answer3Text", answer3Text);
    }
    void OnEnterInternal(ConfessionController& confession) override {
        const ConfessionStepModel* step = confession.GetStep(stepIndex);
        if (!step) return;
        const auto text = [](const std::string& key) { return std::string(engine::Text(key, "INTERROGATIONS")); };
        criminalText = text(step->staticModel.criminalDialog);
        answer1Text = text(step->GetChoice(0)->textKey);
        answer2Text = text(step->GetChoice(1)->textKey);
        answer3Text = text(step->GetChoice(2)->textKey);
    }
};

/// Until the player presses one of three buttons.
struct PlayerInteractionInterrogatoryAction final : InterrogatoryBaseAction {
    In<std::vector<Ref<ButtonBase>>> buttons;
    In<int> currentStep;
    Out<int> SelectedChoiceIndex;
    Out<std::string> SelectedChoiceLocalized;

    void List(Parameters& p) override {
        InterrogatoryBaseAction::List(p);
        p("buttons", buttons)("currentStep", currentStep);
        p("SelectedChoiceIndex", SelectedChoiceIndex)("SelectedChoiceLocalized", SelectedChoiceLocalized);
    }
    void OnEnterInternal(ConfessionController&) override {
        for (size_t i = 0; const Ref<ButtonBase>& button : buttons.Get()) {
            button->SetInteractable(true);
            button->onClick.Add(Presses()[i++]);
        }
    }
    void OnExit() override {
        for (size_t i = 0; const Ref<ButtonBase>& button : buttons.Get()) button->onClick.Remove(Presses()[i++]);
    }

private:
    using Self = PlayerInteractionInterrogatoryAction;
    std::array<engine::Handler<>, 3> Presses() {
        return {engine::On<&Self::Press<0>>(*this), engine::On<&Self::Press<1>>(*this),
                engine::On<&Self::Press<2>>(*this)};
    }
    template <int index>
    void Press() {
        ConfessionController* confession = FindConfession();
        if (ConfessionStepModel* step = confession ? confession->GetStep(currentStep) : nullptr)
            step->SelectChoice(index);
        SelectedChoiceIndex = index;
        if (const auto* text = Owner().Variable<std::string>(fmt::format("Answer{}Localized", index + 1)))
            SelectedChoiceLocalized = *text;
        for (int i = 0; const Ref<ButtonBase>& button : buttons.Get()) button->SetInteractable(i++ == index);
        Finish();
    }
};

// How good the answer was

struct AnimateStepCheckBox final : InterrogatoryBaseAction {
    In<std::vector<Ref<InterrogatoryCheck>>> checks;
    In<int> currentStep;
    void List(Parameters& p) override {
        InterrogatoryBaseAction::List(p);
        p("checks", checks)("currentStep", currentStep);
    }
    void OnEnterInternal(ConfessionController& confession) override {
        if (const ConfessionStepModel* step = confession.GetStep(currentStep))
            checks.Get().at(static_cast<size_t>(currentStep.Get()))->SetConfessionType(step->SelectedChoiceType());
    }
};

struct SetInterrogatoryPressureAction final : InterrogatoryBaseAction {
    In<Ref<PressureBarWidget>> pressureBar;
    Out<bool> isOverThreshold;
    void List(Parameters& p) override {
        InterrogatoryBaseAction::List(p);
        p("pressureBar", pressureBar)("isOverThreshold", isOverThreshold);
    }
    void OnEnterInternal(ConfessionController& confession) override {
        pressureBar.Get()->SetPressure(confession.TotalPressure());
        isOverThreshold = confession.IsSuccessful();
    }
};

struct GetInterrogationStepAnswerType final : InterrogatoryBaseAction {
    In<int> step, optionIndex;
    Out<std::string> storeType;
    void List(Parameters& p) override {
        InterrogatoryBaseAction::List(p);
        p("step", step)("optionIndex", optionIndex)("storeType", storeType);
    }
    void OnEnterInternal(ConfessionController& confession) override {
        const ConfessionStepModel* asked = confession.GetStep(step);
        if (const ConfessionStepChoiceModel* choice = asked ? asked->GetChoice(optionIndex) : nullptr)
            storeType = std::string(engine::EnumName(choice->type));
    }
};

// Whom it brings closer

struct GetConfessionData final : InterrogatoryBaseAction {
    Out<float> storeNormalizedPressure, storePressureThreshold;
    Out<int> storeTotalSteps;
    Out<std::string> storeCriminalName, storeGoalVisualProgress;
    Out<float> storeGoalProgress;
    Out<engine::Sprite> storeAvatarSprite;

    void List(Parameters& p) override {
        InterrogatoryBaseAction::List(p);
        p("storeNormalizedPressure", storeNormalizedPressure)("storePressureThreshold", storePressureThreshold);
        p("storeTotalSteps", storeTotalSteps)("storeCriminalName", storeCriminalName);
        p("storeGoalVisualProgress", storeGoalVisualProgress)("storeGoalProgress", storeGoalProgress);
        p("storeAvatarSprite", storeAvatarSprite);
    }
    void OnEnterInternal(ConfessionController& confession) override {
        storeNormalizedPressure = confession.TotalPressure();
        storePressureThreshold = confession.PressureThreshold();
        storeTotalSteps = static_cast<int>(confession.Steps().size());
        const std::optional<ConfessionGoal> goal = confessionService->FindGoal(confession.type);
        if (!goal) return;
        storeCriminalName = goal->criminal.TextOf("_TITLE");
        storeGoalVisualProgress = goal->VisualProgress();
        storeGoalProgress = goal->NormalizedProgress();
        storeAvatarSprite = goal->criminal.GetAvatar();
    }
};

struct ConfigureWinOutcome final : InterrogatoryBaseAction {
    In<Ref<engine::Image>> portrait;
    In<Ref<engine::Label>> goalLabel;
    In<Ref<engine::Slider>> slider;
    void List(Parameters& p) override {
        InterrogatoryBaseAction::List(p);
        p("portrait", portrait)("goalLabel", goalLabel)("slider", slider);
    }
    void OnEnterInternal(ConfessionController& confession) override {
        const std::optional<ConfessionGoal> goal = confessionService->FindGoal(confession.type);
        if (!goal)
            return engine::log::Error("No candidate criminals found for criminal case {}",
                                      engine::EnumName(confession.type));
        portrait.Get()->SetSprite(goal->criminal.GetAvatar());
        goalLabel.Get()->SetText(goal->VisualProgress());
        slider.Get()->SetValue(goal->NormalizedProgress());
    }
};

struct AddConfessionStatisticAction final : InterrogatoryBaseAction {
    Injected<GameplayStatisticsService> statisticsService;
    void OnEnterInternal(ConfessionController& confession) override {
        statisticsService->OnConfession(confession.type);
    }
};

const ActionType* const actions[] = {
    &ActionType::Of<OpenInterrogatoryMenuAction>("OpenInterrogatoryMenuAction"),
    &ActionType::Of<InitializeInterrogatoryMenu>("InitializeInterrogatoryMenu"),
    &ActionType::Of<EndConfessionAction>("EndConfessionAction"),
    &ActionType::Of<ConfigureCurrentStep>("ConfigureCurrentStep"),
    &ActionType::Of<PlayerInteractionInterrogatoryAction>("PlayerInteractionInterrogatoryAction"),
    &ActionType::Of<AnimateStepCheckBox>("AnimateStepCheckBox"),
    &ActionType::Of<SetInterrogatoryPressureAction>("SetInterrogatoryPressureAction"),
    &ActionType::Of<GetInterrogationStepAnswerType>("GetInterrogationStepAnswerType"),
    &ActionType::Of<GetConfessionData>("GetConfessionData"),
    &ActionType::Of<ConfigureWinOutcome>("ConfigureWinOutcome"),
    &ActionType::Of<AddConfessionStatisticAction>("AddConfessionStatisticAction"),
};

} // namespace
} // namespace game
