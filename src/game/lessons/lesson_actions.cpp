#include "engine/base/log.h"
#include "engine/machine/action.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/world/select_service.h"
#include "game/city/city_system.h"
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

/// What the machines of the lessons do with the game.
namespace game {
namespace {

using engine::Action;
using engine::ActionType;
using engine::In;
using engine::Injected;
using engine::MachineEvent;
using engine::Out;
using engine::Parameters;

// Lessons

struct CompleteTutorialStep final : Action {
    In<EQuillanTutorial> Tutorial;
    In<int> Step;
    Injected<TutorialProgressService> progressService;
    void List(Parameters& p) override { p("Tutorial", Tutorial)("Step", Step); }
    void OnEnter() override { progressService->CompleteStep(Tutorial, Step); }
};

/// Whoever has done that already, before they were told to, goes on with what they haven't.
struct StartTutorial final : Action {
    In<EQuillanTutorial> tutorial;
    Injected<Lessons> lessons;
    Injected<TutorialService> tutorialService;
    void List(Parameters& p) override { p("tutorial", tutorial); }
    void OnEnter() override {
        if (lessons->ShouldBeCompleted(tutorial))
            tutorialService->TryStartAnyTutorial();
        else
            tutorialService->StartTutorial(tutorial);
    }
};

struct FinishTutorial final : Action {
    In<EQuillanTutorial> tutorial;
    Injected<TutorialService> tutorialService;
    Injected<ISelectService> selectService;
    void List(Parameters& p) override { p("tutorial", tutorial); }
    void OnEnter() override {
        selectService->Unlock();
        tutorialService->FinishTutorial(tutorial);
    }
};

struct CheckFsmBool final : Action {
    In<bool> variable;
    MachineEvent onTrue, onFalse;
    void List(Parameters& p) override { p("variable", variable)("onTrue", onTrue)("onFalse", onFalse); }
    void OnEnter() override { Send(variable ? onTrue : onFalse); }
};

// Words and signs

/// While somebody speaks, nothing else reacts.
struct ShowTutorialDialog final : Action {
    In<std::string> MessageKey, MessageSheet;
    In<bool> HideOnExit, UnlockInputOnExit, UnlockCameraOnExit;
    In<EDialogFace> Face;
    MachineEvent FinishEvent;
    Injected<ISelectService> selectService;
    Injected<ICameraService> cameraService;
    Injected<DialogMenuController> dialogMenuController;

    void List(Parameters& p) override {
        p("MessageKey", MessageKey)("MessageSheet", MessageSheet)("HideOnExit", HideOnExit);
        p("UnlockInputOnExit", UnlockInputOnExit)("UnlockCameraOnExit", UnlockCameraOnExit);
        p("Face", Face)("FinishEvent", FinishEvent);
    }
    void OnEnter() override {
        selectService->Lock(DialogMenu::continueButton);
        cameraService->Lock();
        Show(ThisVisit()).Detach();
    }
    engine::Flow<> Show(engine::Visit visit) {
        co_await dialogMenuController->ShowDialog({MessageKey, MessageSheet, Face});
        if (HideOnExit) co_await dialogMenuController->HideDialog();
        if (UnlockInputOnExit) selectService->Unlock();
        if (UnlockCameraOnExit) cameraService->Unlock();
        visit.Send(FinishEvent);
    }
};

struct HideTutorialDialog final : Action {
    Injected<DialogMenuController> dialogMenuController;
    void OnEnter() override { Hide(ThisVisit()).Detach(); }
    engine::Flow<> Hide(engine::Visit visit) {
        co_await dialogMenuController->HideDialog();
        visit.Finish();
    }
};

struct ShowScreenPointerOverElement final : Action {
    In<std::string> ElementName;
    In<glm::vec3> Offset;
    Injected<TutorialPointer> pointer;
    void List(Parameters& p) override { p("ElementName", ElementName)("Offset", Offset); }
    void OnEnter() override { pointer->ShowPointerOver(ElementName, glm::vec2(Offset.Get())); }
};

struct HideScreenPointer final : Action {
    Injected<TutorialPointer> pointer;
    void OnEnter() override { pointer->Hide(); }
};

struct ShowWorldPointerOverElement final : Action {
    In<engine::Ref<engine::SceneObject>> SceneElement;
    In<glm::vec3> Offset;
    Injected<TutorialWorldPointer> pointer;
    void List(Parameters& p) override { p("SceneElement", SceneElement)("Offset", Offset); }
    void OnEnter() override {
        const engine::Ref<engine::SceneObject> element = SceneElement;
        if (!element) return Finish();
        pointer->Show(*element, Offset).Listen([visit = ThisVisit()] { visit.Finish(); });
    }
};

struct HideWorldPointer final : Action {
    Injected<TutorialWorldPointer> pointer;
    void OnEnter() override {
        pointer->Hide().Listen([visit = ThisVisit()] { visit.Finish(); });
    }
};

// Money

struct AddMoneyAmount final : Action {
    In<float> amount;
    Injected<MoneyService> moneyService;
    void List(Parameters& p) override { p("amount", amount); }
    void OnEnter() override { moneyService->AddMoney(amount, ""); }
};

/// The player can pay its next level, and has so much besides.
struct AddEnoughMoneyToAffordUpgrade final : Action {
    In<std::string> ZoneId;
    In<float> ExtraAmount;
    Injected<ZonesSystem> zonesSystem;
    Injected<MoneyService> moneyService;
    void List(Parameters& p) override { p("ZoneId", ZoneId)("ExtraAmount", ExtraAmount); }
    void OnEnter() override {
        const std::string id = ZoneId;
        const ZoneQuillanController* zone = zonesSystem->Find(id);
        if (!zone) return engine::log::Error("Zone {} not found.", id);
        const double cost = zone->money.CalculateBuildCost(zone->model.level + 1) + ExtraAmount;
        if (cost > moneyService->Money()) moneyService->AddMoney(cost - moneyService->Money(), "");
    }
};

// People

template <bool isEnabled>
struct SetPeopleSpawn final : Action {
    Injected<CitySystem> citySystem;
    void OnEnter() override {
        if (CityController* city = citySystem->CurrentCity()) city->citizensAutoSpawn.IsSpawnEnabled = isEnabled;
    }
};

struct SpawnCitizen final : Action {
    In<CriminalCaseType> CriminalCase;
    Out<engine::Ref<engine::SceneObject>> SpawnedPeople;
    In<glm::vec3> WorldPosition;
    Out<int> storeCitizenId;
    Injected<CitySystem> citySystem;
    void List(Parameters& p) override {
        p("CriminalCase", CriminalCase)("SpawnedPeople", SpawnedPeople)("WorldPosition", WorldPosition);
        p("storeCitizenId", storeCitizenId);
    }
    void OnEnter() override {
        CityController* city = citySystem->CurrentCity();
        CitizenController* citizen = city ? city->people.SpawnCitizen() : nullptr;
        if (!citizen) return engine::log::Error("Nobody comes to the city.");
        citizen->SetCriminalCaseType(CriminalCase);
        citizen->Navigation.Teleport(WorldPosition, glm::quat(1, 0, 0, 0));
        SpawnedPeople = engine::Ref<engine::SceneObject>(citizen->View()->Host());
        storeCitizenId = citizen->model.id;
    }
};

struct HireWorkerAction final : Action {
    In<std::string> zoneID;
    Injected<ZoneMenuController> zoneMenuController;
    Injected<ZonesSystem> zonesSystem;
    void List(Parameters& p) override { p("zoneID", zoneID); }
    void OnEnter() override {
        const std::string id = zoneID;
        if (ZoneQuillanController* zone = zonesSystem->Find(id))
            zoneMenuController->OnZoneHireWorkerButtonClicked(*zone);
        else
            engine::log::Error("Zone not found.");
    }
};

struct SaveGameAction final : Action {
    Injected<ISaveService> saveService;
    void OnEnter() override { saveService->Save(); }
};

const ActionType* const types[] = {
    &ActionType::Of<CompleteTutorialStep>("CompleteTutorialStep"),
    &ActionType::Of<StartTutorial>("StartTutorial"),
    &ActionType::Of<FinishTutorial>("FinishTutorial"),
    &ActionType::Of<CheckFsmBool>("CheckFsmBool"),
    &ActionType::Of<ShowTutorialDialog>("ShowTutorialDialog"),
    &ActionType::Of<HideTutorialDialog>("HideTutorialDialog"),
    &ActionType::Of<ShowScreenPointerOverElement>("ShowScreenPointerOverElement"),
    &ActionType::Of<HideScreenPointer>("HideScreenPointer"),
    &ActionType::Of<ShowWorldPointerOverElement>("ShowWorldPointerOverElement"),
    &ActionType::Of<HideWorldPointer>("HideWorldPointer"),
    &ActionType::Of<AddMoneyAmount>("AddMoneyAmount"),
    &ActionType::Of<AddEnoughMoneyToAffordUpgrade>("AddEnoughMoneyToAffordUpgrade"),
    &ActionType::Of<SetPeopleSpawn<true>>("EnablePeopleSpawn"),
    &ActionType::Of<SetPeopleSpawn<false>>("DisablePeopleSpawn"),
    &ActionType::Of<SpawnCitizen>("SpawnCitizen"),
    &ActionType::Of<HireWorkerAction>("HireWorkerAction"),
    &ActionType::Of<SaveGameAction>("SaveGameAction"),
};

} // namespace
} // namespace game
