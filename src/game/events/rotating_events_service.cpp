#include "game/events/rotating_events_service.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/reports.h"
#include "game/cards/cards_system.h"
#include "game/city/city_system.h"
#include "game/events/rotating_events_rewards.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/lessons/tutorial.h"
#include "game/save/game_save_model.h"
#include "game/save/save_service.h"

namespace game {
namespace {

namespace log = engine::log;

const engine::Installer installer("RotatingEventsInstaller", [](engine::Container& container) {
    container
        .Bind<RotatingEventsService, IRotatingEventsService, GamePart<IRotatingEventsService>,
              AfterMenus<IRotatingEventsService>>()
        .To<RotatingEventsService>();
    container.Bind<RotatingEventsRewardsService>().To<RotatingEventsRewardsService>();
    container.Bind<RotatingEventsEventListener>().To<RotatingEventsEventListener>();
});

} // namespace

// The event

void RotatingEventsService::Initialize() {
    _event.reset();
    const auto& planned = _dynamicModel->rotatingEvent;
    if (!planned) return log::Info("#RotatingEvent# No Rotating Event data was retrieved from dynamic model");
    const RotatingEventStaticModel* event = _staticModel->rotatingEvents.Find(planned->templateID);
    if (!event)
        return log::Error("#RotatingEvents# Could not find Rotating Event static model with ID :{}",
                          planned->templateID);
    const auto rewards = RewardsOf(*event);
    if (std::ranges::count(rewards, nullptr) == std::ssize(rewards)) return;
    _event = _container->Make<RotatingEventController>(RotatingEventModel{*event, *planned, rewards, {}});
}

std::vector<const RotatingEventRewardStaticModel*> RotatingEventsService::RewardsOf(
    const RotatingEventStaticModel& event) const {
    std::vector<const RotatingEventRewardStaticModel*> rewards;
    for (const std::string& id : event.rewardIds) {
        rewards.push_back(_staticModel->rotatingEventsRewards.Find(id));
        if (!rewards.back())
            log::Error("#RotatingEvents# Could not find Rotating Event Reward static model with ID: {}", id);
    }
    return rewards;
}

void RotatingEventsService::Tick(float) {
    if (HasEvent() && _event->HasFinished()) _listener->OnRotatingEventFinished(_event->UniqueId());
}

void RotatingEventsService::OnLastMenuClosed() {
    if (!HasEvent() || _event->HasFinished()) _listener->BringHome();
}

const RotatingEventController* RotatingEventsService::Find(std::string_view eventId) const {
    return _event && _event->UniqueId() == eventId ? _event.get() : nullptr;
}

bool RotatingEventsService::IsTooLateHere() const {
    return _citySystem->IsInEventCity() && _event && _event->IsAlmostOver();
}

bool IRotatingEventsService::KeyWorksIn(const CityController& city) const {
    return city.IsEventCity() && HasEventMasterKey();
}

/// A key of an earlier event opens nothing.
bool RotatingEventsService::HasEventMasterKey() const {
    const CardController* key = _cardsSystem->Find(CardsSystem::EVENT_MASTER_KEY_ID);
    return HasEvent() && key && key->EventId() == _event->UniqueId();
}

// The saved game

bool RotatingEventsService::HasLearnedEnough() const {
    const EQuillanTutorial due = _tutorialService->FindTutorialToStart();
    return due == EQuillanTutorial::Unknown || due > EQuillanTutorial::SpecialCriminal;
}

RotatingEventSaveModel RotatingEventsService::Save() const {
    if (!HasEvent()) return {};
    return {_event->UniqueId(), _event->model.inAppsPurchased, nullptr};
}

/// Another device may know of no lesson before a city is there, but a saved event proves that they were learned.
void RotatingEventsService::Load(ISaveService& saves) {
    if (!_isEnabled) _isEnabled = !saves.SaveModel().rotatingEvent.eventId.empty() || HasLearnedEnough();
    saves.TurnToEvent(HasEvent() ? _event->UniqueId() : "");
    if (HasEvent()) _event->model.inAppsPurchased = saves.SaveModel().rotatingEvent.inAppsPurchased;
}

void RotatingEventsService::SetEventInAppAsPurchased(const std::string& sku) {
    if (HasEvent()) _event->model.inAppsPurchased.push_back(sku);
}

bool RotatingEventsService::IsEventInAppPurchased(std::string_view sku) const {
    return HasEvent() && std::ranges::count(_event->model.inAppsPurchased, sku) > 0;
}

// What is told of it

void RotatingEventsService::OnMade() {
    engine::Reports::The().Add("event", engine::On<&RotatingEventsService::Report>(*this));
}

void RotatingEventsService::Report(engine::Json& event) {
    if (!HasEvent()) return;
    const RotatingEventProgressSubController& goals = _event->Goals;
    event["id"] = _event->UniqueId();
    event["start"] = _event->TimeToStart();
    event["end"] = _event->TimeToFinish();
    for (int criminal = 0; criminal < goals.CriminalsCount(); ++criminal) {
        engine::Json& shown = event["criminals"][goals.GetCriminalStaticId(criminal)] = engine::Json::Array();
        for (int goal = 0; goal < goals.GetCriminalGoalsCount(criminal); ++goal)
            shown.Add(goals.IsRewardClaimed(criminal, goal)
                          ? "claimed"
                          : fmt::format("{}/{} {}", goals.GetGoalCurrentAmount(criminal, goal),
                                        goals.GetGoalTargetAmount(criminal, goal), goals.GetGoalType(criminal, goal)));
    }
    event["claimed"] = _userModel->rotating_events_claimed_rewards;
}

} // namespace game
