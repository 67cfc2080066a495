#include "game/lessons/tutorial_progress.h"

#include <fmt/format.h>

#include "engine/base/log.h"
#include "engine/preferences.h"
#include "engine/record/enum_names.h"
#include "framework/analytics.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "game/interrogation/confession_service.h"

namespace game {

std::string TutorialSetting::Id() const {
    return std::string(engine::EnumName(_id));
}

const TutorialSetting* TutorialSettings::Find(EQuillanTutorial id) const {
    const auto found = std::ranges::find(_tutorials, id, &TutorialSetting::_id);
    return found == _tutorials.end() ? nullptr : &*found;
}

void TutorialProgressService::CompleteStep(EQuillanTutorial id, int step) {
    const TutorialSetting* tutorial = _settings->Find(id);
    if (!tutorial) return;
    Remember(*tutorial, step);
    Report(fmt::format("{:02}", step), *tutorial, true);
    if (step == 1)
        Report("Start", *tutorial);
    else if (IsCompleted(id))
        Complete(id);
}

void TutorialProgressService::Complete(EQuillanTutorial id) {
    const TutorialSetting* tutorial = _settings->Find(id);
    if (!tutorial) return;
    Remember(*tutorial, tutorial->_steps);
    const auto call = _callFactory->Create(CallProgressSet);
    call->Set("chapter", tutorial->Id()).Set("current_level", tutorial->_steps);
    call->Call();
    Report("Finish", *tutorial);
}

bool TutorialProgressService::IsCompleted(EQuillanTutorial id) const {
    const TutorialSetting* tutorial = _settings->Find(id);
    return tutorial && LastCompletedStep(id) >= tutorial->_steps;
}

int TutorialProgressService::LastCompletedStep(EQuillanTutorial id) const {
    const std::string_view name = engine::EnumName(id);
    const auto onDevice = static_cast<int>(engine::Preferences::The().GetInt(name));
    return std::max(onDevice, _dynamicModel->GetProgressLevel(name));
}

void TutorialProgressService::CompleteAll() {
    constexpr int more = 100; // than any lesson has steps
    for (int id = 1; !engine::EnumName(static_cast<EQuillanTutorial>(id)).empty(); ++id)
        engine::Preferences::The().SetInt(engine::EnumName(static_cast<EQuillanTutorial>(id)), more);
    engine::Preferences::The().SetInt(ConfessionService::lesson, more);
}

void TutorialProgressService::Remember(const TutorialSetting& tutorial, int step) {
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
