#include "game/wanted/special_criminals.h"

#include <fmt/ranges.h>

#include "engine/inject/installer.h"
#include "engine/reports.h"
#include "game/city/city_controller.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/people/people_system.h"
#include "game/save/city_records.h"
#include "game/wanted/special_criminal_events.h"
#include "game/wanted/special_criminal_menu.h"

namespace game {

const engine::Installer installer("SpecialCriminalsInstaller", [](engine::Container& container) {
    container.Bind<SpecialCriminalSystem, CityPart<SpecialCriminalSystem>, AfterMenus<SpecialCriminalSystem>>()
        .To<SpecialCriminalSystem>();
    container.Bind<SpecialCriminalEventsListener, IQuestEventListener>().To<SpecialCriminalEventsListener>();
    BindMenu<SpecialCriminalMenu, SpecialCriminalMenuController>(container);
});

void SpecialCriminalSystem::OnMade() {
    engine::Reports::The().Add("wanted", engine::On<&SpecialCriminalSystem::Report>(*this));
}

SpecialCriminalController* SpecialCriminalSystem::Find(std::string_view id) const {
    const auto found = FindAll([id](const SpecialCriminalController& criminal) { return criminal.Id() == id; });
    return found.empty() ? nullptr : found.front();
}

/// In the live event's city only those of the event are wanted.
bool SpecialCriminalSystem::IsWantedIn(int cityLevel, const SpecialCriminalStaticModel& record) const {
    if (record.cityLevel != cityLevel || cityLevel != EVENT_CITY_LEVEL) return record.cityLevel == cityLevel;
    const RotatingEventController* event = _rotatingEvents->CurrentEvent();
    return event && event->Goals.GetCriminalIndexByStaticId(record.id) >= 0;
}

void SpecialCriminalSystem::OnCityReady(CityController& city, const CitySaveModel* saved) {
    for (const auto& [id, record] : _gameStaticModel->specialCriminals) {
        if (!IsWantedIn(city.Level(), record)) continue;
        if (auto* criminal = dynamic_cast<SpecialCriminalController*>(_peopleSystem->Create(id)))
            _criminals.emplace_back(criminal);
    }
    if (saved)
        for (const SpecialCriminalSaveModel& model : saved->specialCriminals)
            if (SpecialCriminalController* criminal = Find(model.id)) criminal->Load(model);
    Refresh();
}

void SpecialCriminalSystem::OnCityLeft() {
    for (const auto& criminal : std::exchange(_criminals, {}))
        if (criminal) _peopleSystem->Remove(criminal->model.id);
}

void SpecialCriminalSystem::OnLastMenuClosed() {
    _listener->OnLastMenuClosed(); // before the next one is told of
    Refresh();
}

std::vector<SpecialCriminalSaveModel> SpecialCriminalSystem::Save() const {
    std::vector<SpecialCriminalSaveModel> saved;
    for (const SpecialCriminalController* criminal : All()) saved.push_back(criminal->Save());
    return saved;
}

void SpecialCriminalSystem::Refresh() {
    _questSystem->RefreshAllGroups();
    for (SpecialCriminalController* criminal : All()) criminal->Refresh();
}

/// How much is known of each, and below that how far the quests are.
void SpecialCriminalSystem::Report(engine::Json& report) {
    for (const SpecialCriminalController* criminal : All()) {
        report[criminal->Id()] = criminal->IsArrested()   ? "arrested"
                                 : criminal->IsRevealed() ? "revealed"
                                 : criminal->IsDetected() ? "detected"
                                                          : "unknown";
        for (int i = 0; i < criminal->progress.QuestsCount(); ++i) {
            const QuestController* quest = criminal->progress.FindQuest(i);
            const std::string name = fmt::format("{}_Q{}", criminal->Id(), i + 1);
            report[name] =
                quest ? fmt::format("{}", fmt::join(quest->GetDynamicModel().visual_progress, " ")) : "claimed";
        }
    }
}

} // namespace game
