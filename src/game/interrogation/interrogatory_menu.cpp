#include "game/interrogation/interrogatory_menu.h"

#include <algorithm>
#include <numeric>

#include "engine/inject/installer.h"
#include "engine/record/enum_names.h"
#include "engine/reports.h"
#include "engine/scene/scenes.h"
#include "framework/text/words.h"
#include "framework/ui/menu/ui_animations.h"
#include "framework/ui/sound/muffling.h"
#include "game/interrogation/confession_service.h"
#include "game/people/criminal.h"
#include "game/squads/people_group.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;

const ComponentType* const types[] = {
    &ComponentType::Of<InterrogatoryCheck>("InterrogatoryCheck"),
    &ComponentType::Of<PressureBarWidget>("PressureBarWidget"),
    &ComponentType::Of<InterrogatoryMiniGameMenu>("InterrogatoryMiniGameMenu"),
};

const engine::Installer installer("InterrogationGameInstaller", [](engine::Container& container) {
    BindMenu<InterrogatoryMiniGameMenu, InterrogatoryMiniGameMenuController>(container);
});

} // namespace

// InterrogatoryCheck

void InterrogatoryCheck::Reset() {
    for (const auto& image : {goodImage, neutralImage, badImage}) image->SetActive(false);
}

void InterrogatoryCheck::SetConfessionType(ConfessionStepChoiceType type) {
    const engine::Ref<engine::SceneObject> images[] = {goodImage, neutralImage, badImage};
    Reset();
    images[static_cast<size_t>(type)]->SetActive(true);
    UIAnimations::BounceIn(Host());
}

// PressureBarWidget

void PressureBarWidget::List(engine::Fields& f) {
    f("_bar", _bar)("_fill", _fill)("_thresholdMarker", _thresholdMarker);
    f("_belowColour", _belowColour)("_enoughColour", _enoughColour);
}

void PressureBarWidget::Show(float pressure) {
    _bar->SetValue(pressure);
    _fill->SetColour(pressure >= _threshold ? _enoughColour : _belowColour);
}

void PressureBarWidget::ResetBar() {
    _rise.Kill();
    Show(0);
}

void PressureBarWidget::SetThreshold(float threshold) {
    _threshold = std::clamp(threshold, 0.0f, 1.0f);
    _thresholdMarker->SetAnchors({_threshold, 0.5f}, {_threshold, 0.5f});
}

void PressureBarWidget::SetPressure(float pressure) {
    pressure = std::clamp(pressure, 0.0f, 1.0f);
    const auto riseTo = [this](float value, engine::Ease ease) {
        constexpr float duration = 0.5f; // seconds
        return engine::Animate(*this, &PressureBarWidget::Shown, &PressureBarWidget::Show, value, duration)
            .SetEase(ease);
    };
    _rise.Kill();
    _rise = engine::Sequence(*this)
                .Append(riseTo(std::midpoint(Shown(), pressure), engine::Ease::InExpo))
                .Append(riseTo(pressure, engine::Ease::OutExpo));
}

// The view

void InterrogatoryMiniGameMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("_fsm", _fsm)("_calm", _calm)("_worried", _worried)("_confesses", _confesses)("_silent", _silent);
    f("_continueButtons", _continueButtons);
}

std::vector<ButtonBase*> InterrogatoryMiniGameMenu::Buttons() const {
    return Host().AllBelow<ButtonBase>(engine::Include::Inactive);
}

void InterrogatoryMiniGameMenu::InitializeInternal() {
    _fsm->Initialize();
    for (ButtonBase* button : Buttons()) button->Initialize();
    for (const auto& button : _continueButtons)
        button->onClick.Add(On<&InterrogatoryMiniGameMenu::OnContinueButtonClicked>(*this));
}

void InterrogatoryMiniGameMenu::DisposeInternal() {
    for (const auto& button : _continueButtons)
        button->onClick.Remove(On<&InterrogatoryMiniGameMenu::OnContinueButtonClicked>(*this));
    for (ButtonBase* button : Buttons()) button->Dispose();
    _fsm->Dispose();
}

void InterrogatoryMiniGameMenu::ShowSuspect(const std::string& picture) {
    _calm->SetSprite(engine::Sprite(picture));
    _worried->SetSprite(engine::Sprite(picture + "_worried"));
    _confesses->SetSprite(engine::Sprite(picture + "_confess"));
    _silent->SetSprite(engine::Sprite(picture));
    for (const auto& face : {_calm, _worried, _confesses}) face->Host().SetActive(face == _calm);
}

void InterrogatoryMiniGameMenu::PostHide() {
    _fsm->Disable();
}

// The controller

void InterrogatoryMiniGameMenuController::OnMade() {
    engine::Reports::The().Add("confession", On<&InterrogatoryMiniGameMenuController::Report>(*this));
}

/// The one that was shown last, unless it is over, at the question that is asked.
void InterrogatoryMiniGameMenuController::Report(engine::Json& report) {
    if (!_confession) return;
    const int asked = _menu->Machine().GetInt("currentStep");
    const ConfessionStepModel* step = _confession->GetStep(asked);
    report["type"] = engine::EnumName(_confession->type);
    report["step"] = asked;
    report["pressure"] = _confession->TotalPressure();
    report["threshold"] = _confession->PressureThreshold();
    for (int i = 0; step && i < ConfessionStepModel::CHOICES; ++i)
        report["answers"].Add(engine::EnumName(step->GetChoice(i)->type));
}

void InterrogatoryMiniGameMenuController::InitializeInternal() {
    _menu->onHide.Add(On<&InterrogatoryMiniGameMenuController::OnMenuHidden>(*this));
}

void InterrogatoryMiniGameMenuController::DisposeInternal() {
    _menu->onHide.Remove(On<&InterrogatoryMiniGameMenuController::OnMenuHidden>(*this));
    if (_menu->IsVisible()) EndQuestioning(); // the player was taken out of it
    _party = nullptr;
}

void InterrogatoryMiniGameMenuController::EndQuestioning() {
    if (_confession) _confessionService->RemoveConfession(_confession->type);
    if (const auto party = std::exchange(_party, {})) party->SendEvent("CONFESSION_PLAYED");
    Muffle(false, 0.3f);
}

engine::Flow<> InterrogatoryMiniGameMenuController::ShowMenu(ConfessionController& confession,
                                                             PeopleGroupController& party) {
    _confession = confession;
    _party = party;
    constexpr int looks = 2; // of each crime
    const CriminalController* prisoner = party.Interrogation.Prisoner();
    const int look = prisoner ? prisoner->model.id % looks : 0;
    const std::string type(engine::EnumName(confession.type));
    _menu->ShowSuspect(fmt::format("criminals/suspect_{}_{}", ToLower(type), look + 1));
    _menu->Machine().SetInt("ConfessionId", confession.id);
    _menu->Machine().SetString("ConfessionType", type);
    _menu->Machine().SetInt("GroupId", party.id);
    _menu->Machine().SetBool("IsLesson", ConfessionService::IsLesson());
    return MenuController::ShowMenu();
}

} // namespace game
