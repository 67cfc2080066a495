#include "engine/base/log.h"
#include "engine/machine/call.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/world/select_service.h"
#include "game/cards/card_packs.h"
#include "game/city/city_system.h"
#include "game/hud/quillan_ui_system.h"
#include "game/lessons/dialog_menu.h"
#include "game/lessons/lessons.h"
#include "game/lessons/pointers.h"
#include "game/lessons/tutorial_service.h"
#include "game/money/money_service.h"
#include "game/people/citizen.h"
#include "game/people/people_view.h"
#include "game/save/save_service.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/zones_system.h"
#include "game/wanted/special_criminal_menu.h"

/// What the machines of the lessons do with the game.
namespace game {
namespace {

using engine::ActionType;
using engine::Call;
using engine::Flow;
using engine::Ref;
using engine::SceneObject;
using engine::log::Error;

// Lessons

/// Whoever has done that already, before they were told to, goes on with what they haven't.
void StartTutorial(TutorialService& tutorialService, const TutorialProgressService& progress, const Lessons& lessons,
                   EQuillanTutorial tutorial) {
    if (progress.IsCompleted(tutorial) || lessons.ShouldBeCompleted(tutorial))
        tutorialService.TryStartAnyTutorial();
    else
        tutorialService.StartTutorial(tutorial);
}

void FinishTutorial(TutorialService& tutorialService, ISelectService& selectService, EQuillanTutorial tutorial) {
    selectService.Unlock();
    tutorialService.FinishTutorial(tutorial);
}

bool IsTrue(bool variable) {
    return variable;
}

// Words and signs

/// The player has opened something of which no lesson tells: the shop, say, or a pack of cards.
bool IsElsewhere(const QuillanUISystem& uiSystem, const SpecialCriminalMenu& criminals,
                 const CardPacksOpenerService& packs, std::string_view line) {
    const bool isAboutCriminals = criminals.IsVisible() && line.starts_with("SPECIALCRIMINAL_");
    return packs.IsWatched() || (!uiSystem.IsStationInView() && !isAboutCriminals);
}

/// While somebody speaks, nothing else reacts. They wait for whoever is busy elsewhere.
Flow<> ShowDialog(DialogMenuController& dialog, const QuillanUISystem& uiSystem, const SpecialCriminalMenu& criminals,
                  const CardPacksOpenerService& packs, ISelectService& selectService, ICameraService& cameraService,
                  std::string key, std::string sheet, bool hideOnExit, bool unlockInputOnExit, bool unlockCameraOnExit,
                  EDialogFace face, std::function<void()> onFinished) {
    if (IsElsewhere(uiSystem, criminals, packs, key)) {
        selectService.Unlock();
        co_await engine::Until([&] { return !IsElsewhere(uiSystem, criminals, packs, key); });
    }
    selectService.Lock(DialogMenu::continueButton);
    cameraService.Lock();
    co_await dialog.ShowDialog({key, sheet, face});
    if (hideOnExit) co_await dialog.HideDialog();
    if (unlockInputOnExit) selectService.Unlock();
    if (unlockCameraOnExit) cameraService.Unlock();
    if (onFinished) onFinished();
}

void PointAt(TutorialPointer& pointer, const std::string& element, const glm::vec3& offset) {
    pointer.ShowPointerOver(element, glm::vec2(offset));
}

engine::Tween PointAtObject(TutorialWorldPointer& pointer, const Ref<SceneObject>& element, const glm::vec3& offset) {
    return element ? pointer.Show(*element, offset) : engine::Tween();
}

// Money

void AddMoney(MoneyService& moneyService, float amount) {
    moneyService.AddMoney(amount, "LESSON");
}

/// Gives the player enough for the zone's next level, and so much on top.
void AddMoneyForUpgrade(MoneyService& moneyService, const ZoneQuillanController& zone, float extraAmount) {
    const double cost = zone.money.CalculateBuildCost(zone.model.level + 1) + extraAmount;
    if (cost > moneyService.Money()) moneyService.AddMoney(cost - moneyService.Money(), "LESSON");
}

// People

template <bool isEnabled>
void SetPeopleSpawn(const CitySystem& citySystem) {
    if (CityController* city = citySystem.CurrentCity()) city->citizensAutoSpawn.IsSpawnEnabled = isEnabled;
}

std::optional<std::tuple<Ref<SceneObject>, int>> SpawnCitizen(const CitySystem& citySystem, CriminalCaseType type,
                                                              const glm::vec3& place) {
    CityController* city = citySystem.CurrentCity();
    CitizenController* citizen = city ? city->people.SpawnCitizen() : nullptr;
    if (!citizen) {
        Error("Nobody comes to the city.");
        return {};
    }
    citizen->SetCriminalCaseType(type);
    citizen->Navigation.Teleport(place, glm::quat(1, 0, 0, 0));
    return {{citizen->View()->Host(), citizen->model.id}};
}

void Save(ISaveService& saveService) {
    saveService.Save();
}

const ActionType* const types[] = {
    &ActionType::Of<Call<&TutorialProgressService::CompleteStep>>("CompleteTutorialStep"),
    &ActionType::Of<Call<StartTutorial>>("StartTutorial"),
    &ActionType::Of<Call<FinishTutorial>>("FinishTutorial"),
    &ActionType::Of<Call<IsTrue>>("CheckFsmBool"),
    &ActionType::Of<Call<ShowDialog>>("ShowTutorialDialog"),
    &ActionType::Of<Call<&DialogMenuController::HideDialog>>("HideTutorialDialog"),
    &ActionType::Of<Call<PointAt>>("ShowScreenPointerOverElement"),
    &ActionType::Of<Call<&TutorialPointer::Hide>>("HideScreenPointer"),
    &ActionType::Of<Call<PointAtObject>>("ShowWorldPointerOverElement"),
    &ActionType::Of<Call<&TutorialWorldPointer::Hide>>("HideWorldPointer"),
    &ActionType::Of<Call<AddMoney>>("AddMoneyAmount"),
    &ActionType::Of<Call<AddMoneyForUpgrade>>("AddEnoughMoneyToAffordUpgrade"),
    &ActionType::Of<Call<SetPeopleSpawn<true>>>("EnablePeopleSpawn"),
    &ActionType::Of<Call<SetPeopleSpawn<false>>>("DisablePeopleSpawn"),
    &ActionType::Of<Call<SpawnCitizen>>("SpawnCitizen"),
    &ActionType::Of<Call<&ZoneMenuController::OnZoneHireWorkerButtonClicked>>("HireWorkerAction"),
    &ActionType::Of<Call<Save>>("SaveGameAction"),
};

} // namespace
} // namespace game
