#include "progress/lessons/tutorial_progress.h"

#include <fmt/format.h>

#include "engine/base/log.h"
#include "engine/preferences.h"
#include "engine/record/enum_names.h"
#include "kernel/analytics.h"
#include "kernel/gamedata/game_dynamic_model.h"
#include "server/calls/call_factory.h"
#include "server/calls/catalogue.h"

namespace game {

std::string TutorialSetting::Id() const {
    return std::string(engine::EnumName(_id));
}

TutorialSetting* TutorialSettings::Find(EQuillanTutorial id) {
    const auto found = std::ranges::find(_tutorials, id, &TutorialSetting::_id);
    return found == _tutorials.end() ? nullptr : &*found;
}

void TutorialProgressService::Load() {
    for (TutorialSetting& tutorial : _settings->Tutorials()) {
        const std::string id = tutorial.Id();
        const ProgressDynamicModel* record = _dynamicModel->GetProgressByTemplateId(id);
        tutorial.lastCompletedStep = record ? record->currentLevel : 0;
        engine::log::Info("#Tutorial# {}: step {} on this device, {} at the server.", id,
                          engine::Preferences::The().GetInt(id), tutorial.lastCompletedStep);
    }
}

void TutorialProgressService::CompleteStep(EQuillanTutorial id, int step) {
    TutorialSetting* tutorial = _settings->Find(id);
    if (!tutorial) return;
    Remember(*tutorial, step);
    Report(fmt::format("{:02}", step), *tutorial, true);
    if (step == 1)
        Report("Start", *tutorial);
    else if (IsCompleted(id))
        Complete(id);
}

void TutorialProgressService::Complete(EQuillanTutorial id) {
    TutorialSetting* tutorial = _settings->Find(id);
    if (!tutorial) return;
    Remember(*tutorial, tutorial->_steps);
    const auto call = _callFactory->Create(CallProgressSet);
    call->Set("chapter", tutorial->Id()).Set("current_level", tutorial->_steps);
    call->Call();
    Report("Finish", *tutorial);
}

bool TutorialProgressService::IsCompleted(EQuillanTutorial id) const {
    const TutorialSetting* tutorial = _settings->Find(id);
    if (!tutorial) return false;
    return std::max(engine::Preferences::The().GetInt(tutorial->Id()), tutorial->lastCompletedStep) >= tutorial->_steps;
}

void TutorialProgressService::Remember(TutorialSetting& tutorial, int step) const {
    tutorial.lastCompletedStep = step;
    engine::Preferences::The().SetInt(tutorial.Id(), step);
    engine::log::Info("#Tutorial# Completed step {} of tutorial {} on device.", step, tutorial.Id());
}

void TutorialProgressService::Report(std::string name, const TutorialSetting& tutorial, bool isStep) const {
    if (!_analytics) return;
    std::vector<std::string> categories{"Tutorial", tutorial.Id()};
    if (isStep) categories.emplace_back("Steps");
    _analytics->SendEvent(DesignEvent(std::move(name), {}, std::move(categories)));
}

} // namespace game
