#include "engine/machine/call.h"
#include "framework/ui/menu/input_filter.h"
#include "framework/ui/sound/sound_service.h"
#include "kit/tutorial/tutorial.h"

/// What the states of a tutorial do.
namespace game::kit {
namespace {

using engine::ActionType;
using engine::Call;

/// Only these objects react. The machine gets an event when the first one is clicked, or something that doesn't react.
void FilterInput(FilteredInputModule& module, engine::Visit visit, const std::string& clickableObject,
                 const std::vector<std::string>& clickableWithoutCallbackObjects) {
    const auto sending = [&visit](std::string_view event) {
        return [visit, event = engine::MachineEvent(event)] { visit.Send(event); };
    };
    module.clickableObject = clickableObject;
    module.clickableWithoutCallbackObjects = clickableWithoutCallbackObjects;
    module.onTouchHandled = sending("OnTouchHandled");
    module.onTouchUnhandled = sending("OnTouchUnhandled");
}

/// Calls a method of the tutorial whose machine this is.
template <auto method>
class OfTutorial final : public engine::Action {
    void List(engine::Parameters& p) override { p(_value); }
    void OnEnter() override {
        auto& tutorial = Owner().Host().template Need<TutorialController>();
        (tutorial.*method)(_value);
    }
    engine::In<int> _value;
};

const ActionType* const types[] = {
    &ActionType::Of<Call<FilterInput>>("FilterInput"),
    &ActionType::Of<Call<Unfilter>>("UnfilterInput"),
    &ActionType::Of<Call<&ISoundService::PlaySound>>("PlaySound"),
    &ActionType::Of<OfTutorial<&TutorialController::SetProgress>>("SetTutorialProgress"),
    &ActionType::Of<OfTutorial<&TutorialController::TrackTutorialStep>>("TrackTutorialStep"),
    &ActionType::Of<FinishTutorial>("FinishTemplateTutorial"),
    &ActionType::Of<ResumableTutorialStep>("ResumableTutorialStep"),
};

} // namespace
} // namespace game::kit
