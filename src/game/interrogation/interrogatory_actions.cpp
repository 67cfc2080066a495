#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/machine/call.h"
#include "engine/machine/machine.h"
#include "engine/record/enum_names.h"
#include "engine/text/localization.h"
#include "game/interrogation/confession_service.h"
#include "game/interrogation/interrogatory_menu.h"
#include "game/quests/gameplay_statistics.h"
#include "game/squads/people_groups_system.h"
#include "game/wanted/special_criminal.h"

/// What the interrogation screen's machine does, and how a party opens it.
namespace game {
namespace {

using engine::ActionType;
using engine::Call;
using engine::In;
using engine::Out;
using engine::Ref;
using Checks = std::vector<Ref<InterrogatoryCheck>>;

// Beginning and end

void OpenMenu(ConfessionController& confession, InterrogatoryMiniGameMenuController& menu,
              PeopleGroupController& party) {
    menu.ShowMenu(confession, party).Detach();
}

/// Tells how many steps there are.
int PrepareMenu(const ConfessionController& confession, const Checks& checks, const Ref<PressureBarWidget>& bar) {
    const int steps = static_cast<int>(confession.Steps().size());
    for (int i = 0; const Ref<InterrogatoryCheck>& check : checks) {
        check->Reset();
        check->Host().SetActive(i++ < steps);
    }
    bar->SetThreshold(confession.PressureThreshold());
    bar->ResetBar();
    return steps;
}

void EndConfession(const ConfessionController& confession, ConfessionService& confessionService) {
    confessionService.RemoveConfession(confession.type);
}

void CountConfession(const ConfessionController& confession, GameplayStatisticsService& statisticsService) {
    statisticsService.OnConfession(confession.type);
}

// A question

/// What the suspect says, and the three answers.
std::optional<std::tuple<std::string, std::string, std::string, std::string>> TextsOf(ConfessionController& confession,
                                                                                      int stepIndex) {
    const ConfessionStepModel* step = confession.GetStep(stepIndex);
    if (!step) return {};
    const auto text = [](const std::string& key) { return std::string(engine::Text(key, "INTERROGATIONS")); };
    const auto choice = [&](int index) { return text(step->GetChoice(index)->textKey); };
    return {{text(step->staticModel.criminalDialog), choice(0), choice(1), choice(2)}};
}

/// Until the player presses one of three buttons.
struct PlayerInteractionInterrogatoryAction final : engine::Action {
    In<std::string> confessionType;
    In<std::vector<Ref<ButtonBase>>> buttons;
    In<int> currentStep;
    Out<int> SelectedChoiceIndex;
    Out<std::string> SelectedChoiceLocalized;
    engine::ById<ConfessionController> confessions;

    void List(engine::Parameters& p) override {
        p("confessionType", confessionType)("buttons", buttons)("currentStep", currentStep);
        p("SelectedChoiceIndex", SelectedChoiceIndex)("SelectedChoiceLocalized", SelectedChoiceLocalized);
    }
    void OnEnter() override {
        if (!confessions.Find(confessionType.Get())) return Finish();
        _asked = engine::Clock::The().RealNow();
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
        constexpr double moment = 0.5; // seconds in which a finger may still be tapping away what was said before
        if (engine::Clock::The().RealNow() - _asked < moment) return;
        ConfessionController* confession = confessions.Find(confessionType.Get());
        if (ConfessionStepModel* step = confession ? confession->GetStep(currentStep) : nullptr)
            step->SelectChoice(index);
        SelectedChoiceIndex = index;
        if (const auto* text = Owner().Variable<std::string>(fmt::format("Answer{}Localized", index + 1)))
            SelectedChoiceLocalized = *text;
        for (int i = 0; const Ref<ButtonBase>& button : buttons.Get()) button->SetInteractable(i++ == index);
        Finish();
    }

    double _asked = 0; ///< seconds since the start
};

// How good the answer was

void CheckStep(ConfessionController& confession, const Checks& checks, int index) {
    if (const ConfessionStepModel* step = confession.GetStep(index))
        checks.at(static_cast<size_t>(index))->SetConfessionType(step->SelectedChoiceType());
}

/// Tells whether there is enough. A tuple makes that a result; a mere bool would send events.
std::tuple<bool> ShowPressure(const ConfessionController& confession, const Ref<PressureBarWidget>& bar) {
    bar->SetPressure(confession.TotalPressure());
    return confession.IsSuccessful();
}

std::optional<std::string> TypeOfAnswer(ConfessionController& confession, int stepIndex, int choiceIndex) {
    const ConfessionStepModel* step = confession.GetStep(stepIndex);
    const ConfessionStepChoiceModel* choice = step ? step->GetChoice(choiceIndex) : nullptr;
    if (!choice) return {};
    return std::string(engine::EnumName(choice->type));
}

// Whom it brings closer

/// The pressure, how much is needed, and the steps; then of the wanted criminal, if there is one, the name, the
/// progress as a text and as a share, and the picture.
std::tuple<float, float, int, std::string, std::string, float, engine::Sprite> DataOf(
    const ConfessionController& confession, const ConfessionService& confessionService) {
    const std::optional<ConfessionGoal> goal = confessionService.FindGoal(confession.type);
    return {confession.TotalPressure(),
            confession.PressureThreshold(),
            static_cast<int>(confession.Steps().size()),
            goal ? goal->criminal.TextOf("_TITLE") : "",
            goal ? goal->VisualProgress() : "",
            goal ? goal->NormalizedProgress() : 0,
            goal ? goal->criminal.GetAvatar() : engine::Sprite()};
}

void ShowGoal(const ConfessionController& confession, const ConfessionService& confessionService,
              const Ref<engine::Image>& portrait, const Ref<engine::Label>& label, const Ref<engine::Slider>& slider) {
    const std::optional<ConfessionGoal> goal = confessionService.FindGoal(confession.type);
    if (!goal)
        return engine::log::Error("No candidate criminals found for criminal case {}",
                                  engine::EnumName(confession.type));
    portrait->SetSprite(goal->criminal.GetAvatar());
    label->SetText(goal->VisualProgress());
    slider->SetValue(goal->NormalizedProgress());
}

const ActionType* const actions[] = {
    &ActionType::Of<Call<OpenMenu>>("OpenInterrogatoryMenuAction"),
    &ActionType::Of<Call<PrepareMenu>>("InitializeInterrogatoryMenu"),
    &ActionType::Of<Call<EndConfession>>("EndConfessionAction"),
    &ActionType::Of<Call<CountConfession>>("AddConfessionStatisticAction"),
    &ActionType::Of<Call<TextsOf>>("ConfigureCurrentStep"),
    &ActionType::Of<PlayerInteractionInterrogatoryAction>("PlayerInteractionInterrogatoryAction"),
    &ActionType::Of<Call<CheckStep>>("AnimateStepCheckBox"),
    &ActionType::Of<Call<ShowPressure>>("SetInterrogatoryPressureAction"),
    &ActionType::Of<Call<TypeOfAnswer>>("GetInterrogationStepAnswerType"),
    &ActionType::Of<Call<DataOf>>("GetConfessionData"),
    &ActionType::Of<Call<ShowGoal>>("ConfigureWinOutcome"),
};

} // namespace
} // namespace game
