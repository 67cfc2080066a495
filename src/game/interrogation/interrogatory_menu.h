#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/image.h"
#include "engine/record/json.h"
#include "framework/fsm.h"
#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/menu/sliding_menu.h"
#include "game/interrogation/confession.h"

/// The screen on which the player questions a prisoner. What happens there is told by its machine,
/// screens/interrogation.
namespace game {

class ConfessionService;
class PeopleGroupController;

/// How good an answer was.
class InterrogatoryCheck final : public engine::Component {
public:
    void Reset();
    void SetConfessionType(ConfessionStepChoiceType type);

    void List(engine::Fields& f) override {
        f("goodImage", goodImage)("neutralImage", neutralImage)("badImage", badImage);
    }

private:
    engine::Ref<engine::SceneObject> goodImage, neutralImage, badImage;
};

/// How much pressure there is, and with how much a prisoner confesses. Both from 0 to 1.
class PressureBarWidget final : public engine::Component {
public:
    void ResetBar();
    void SetThreshold(float threshold);
    /// It rises there within a second.
    void SetPressure(float pressure);

    void List(engine::Fields& f) override;

private:
    void Show(float pressure);
    float Shown() const { return _bar->Value(); }

    engine::Ref<engine::Slider> _bar;
    engine::Ref<engine::Image> _fill;
    engine::Ref<engine::Rect> _thresholdMarker;
    engine::Colour _belowColour, _enoughColour;
    float _threshold = 1;
    engine::Tween _rise;
};

class InterrogatoryMiniGameMenu final : public SlidingMenu {
public:
    /// The suspect's three faces, and the portrait for an end without a confession.
    void ShowSuspect(const std::string& picture);
    Fsm& Machine() const { return *_fsm; }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void PreShow() override { _fsm->Initialize(); }
    void PostShow() override { _fsm->Enable(); }
    void PostHide() override;
    void TickInternal(float) override { _fsm->Tick(); }
    /// The back key and the like: whoever has begun to question goes on to the end.
    void OnCloseButtonClicked() override {}
    void OnContinueButtonClicked() { _fsm->SendEvent("TAP"); }
    std::vector<ButtonBase*> Buttons() const;

    engine::Ref<Fsm> _fsm;
    engine::Ref<engine::Image> _calm, _worried, _confesses, _silent;
    std::vector<engine::Ref<ButtonBase>> _continueButtons;
};

class InterrogatoryMiniGameMenuController final : public MenuController<InterrogatoryMiniGameMenu> {
public:
    /// The party hears when it is over. A confession that wasn't played to its end is over, too.
    engine::Flow<> ShowMenu(ConfessionController& confession, PeopleGroupController& party);
    /// A party has the screen, from the call that shows it until nothing is seen of it. Others wait.
    bool IsTaken() const { return static_cast<bool>(_party); }

private:
    void OnMade() override;
    void InitializeInternal() override;
    void DisposeInternal() override;
    void Report(engine::Json& report);
    void OnMenuHidden(Menu&) { EndQuestioning(); }
    void EndQuestioning();

    engine::Ref<ConfessionController> _confession;
    engine::Ref<PeopleGroupController> _party;
    engine::Injected<ConfessionService> _confessionService;
};

} // namespace game
