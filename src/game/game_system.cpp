#include "game/game_system.h"

#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/machine/action.h"
#include "framework/server/accounts/account_events.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/sound/music_service.h"
#include "framework/ui/world/select_service.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/hud/quillan_ui_system.h"
#include "game/money/income_bonus.h"
#include "game/save/save_service.h"
#include "game/station/work/world_fx.h"

namespace game {

// Parts of the game that may be missing
class CitizenReportsService;
class ConfessionService;
class CriminalCasesSystem;
class PeopleGroupsSystem;
class PeopleSystem;
class UnitWalkSystem;
struct ICardsSystem;
struct IRotatingEventsService;
struct ISpecialWorkersSystem;
struct ITutorialService;

const engine::Installer installer("GameInstaller",
                                  [](engine::Container& container) { container.Bind<GameSystem>().To<GameSystem>(); });

template <class... Services, class Call>
void GameSystem::ForParts(Call&& call) const {
    const auto callOne = [&call](auto* part) {
        if (part) call(*part);
    };
    (callOne(container->Find<GamePart<Services>>()), ...);
}

void GameSystem::OnMade() {
    auto& app = engine::AppEvents::The();
    app.focused.Add(engine::On<&GameSystem::OnFocus>(*this));
    app.paused.Add(engine::On<&GameSystem::OnPause>(*this));
    app.quitting.Add(engine::On<&GameSystem::OnLoseFocus>(*this));
    messageBus->Subscribe(engine::On<&GameSystem::OnLoginError>(*this));
}

void GameSystem::SetPlaying(bool isPlaying) {
    _isPlaying = isPlaying && !_isOver;
    engine::Clock::The().isPlaying = _isPlaying;
}

void GameSystem::OnLoginError(const LoginErrorEvent&) {
    _isOver = true;
    Pause();
}

// One service that fails doesn't take the others with it: the player could neither leave a city nor enter one.

void GameSystem::Initialize() {
    const auto initialize = [](auto& part) { engine::Guarded("initialising the game", [&] { part.Initialize(); }); };
    ForParts<IRotatingEventsService, ICardsSystem, UnitWalkSystem>(initialize);
    initialize(*citySystem);
    ForParts<PeopleSystem, PeopleGroupsSystem>(initialize);
    initialize(*cameraService);
    initialize(*selectService);
    initialize(*uiSystem);
    ForParts<CriminalCasesSystem, ISpecialWorkersSystem>(initialize);
    initialize(*incomeBonusService);
    initialize(*progressService);
    ForParts<ITutorialService, CitizenReportsService, ConfessionService>(initialize);
    timeService->SetGameTime(1200);
}

void GameSystem::Dispose() {
    const auto dispose = [](auto& part) { engine::Guarded("leaving the game", [&] { part.Dispose(); }); };
    ForParts<ITutorialService>(dispose);
    dispose(*cameraService);
    dispose(*citySystem);
    dispose(*saveService);
    ForParts<PeopleSystem, PeopleGroupsSystem, ConfessionService>(dispose);
    dispose(*selectService);
    dispose(*uiSystem);
    ForParts<CriminalCasesSystem, ISpecialWorkersSystem>(dispose);
    dispose(*incomeBonusService);
    ForParts<ICardsSystem>(dispose);
    dispose(*worldFxService);
    ForParts<IRotatingEventsService, CitizenReportsService, UnitWalkSystem>(dispose);
}

void GameSystem::Tick() {
    const float deltaTime = engine::Clock::The().Delta();
    cameraService->Tick(deltaTime);
    musicService->Tick(deltaTime);
    uiSystem->Tick(deltaTime);
    if (!_isPlaying) return;
    const auto tick = [deltaTime](auto& part) { part.Tick(deltaTime); };
    citySystem->Tick(deltaTime);
    ForParts<PeopleGroupsSystem, PeopleSystem>(tick);
    timeService->Tick(deltaTime);
    ForParts<CriminalCasesSystem, ISpecialWorkersSystem>(tick);
    incomeBonusService->Tick(deltaTime);
    ForParts<IRotatingEventsService, CitizenReportsService, UnitWalkSystem>(tick);
}

void GameSystem::OnFocus(bool hasFocus) {
    if (!hasFocus) OnLoseFocus();
}
void GameSystem::OnPause(bool isPaused) {
    if (isPaused) OnLoseFocus();
}
void GameSystem::OnLoseFocus() {
    if (_isPlaying) saveService->Save();
}

// What machines do with the game

namespace {

/// Whoever leaves while the game stands still finds it as it was: later it isn't saved.
struct PauseGame final : engine::Action {
    engine::Injected<GameSystem> gameSystem;
    engine::Injected<ISaveService> saveService;
    void OnEnter() override {
        if (gameSystem->IsPlaying()) saveService->Save();
        gameSystem->Pause();
    }
};
struct ResumeGame final : engine::Action {
    engine::Injected<GameSystem> gameSystem;
    void OnEnter() override { gameSystem->Resume(); }
};
struct SetGameTime final : engine::Action {
    engine::In<int> time;
    engine::Injected<ITimeService> timeService;
    void List(engine::Parameters& p) override { p("time", time); }
    void OnEnter() override {
        timeService->SetGameTime(time);
        timeService->Tick(1); // so that everybody hears of it now
    }
};
struct CitySelectQuillanOutOfMapPoint final : engine::Action {
    engine::Out<glm::vec3> storeWorldPoint;
    engine::Out<glm::quat> storeRotation;
    engine::Injected<CitySystem> citySystem;
    void List(engine::Parameters& p) override { p("storeWorldPoint", storeWorldPoint)("storeRotation", storeRotation); }
    void OnEnter() override {
        const CityController* city = citySystem->CurrentCity();
        if (!city || city->View()->QuillanOutOfMapPoints().empty()) return;
        const auto& points = city->View()->QuillanOutOfMapPoints();
        const ScenePoint& point = *engine::Random::The().Any(points);
        storeWorldPoint = point.position;
        storeRotation = point.rotation;
    }
};

const auto pauseGame = engine::ActionType::Of<PauseGame>("PauseGame");
const auto resumeGame = engine::ActionType::Of<ResumeGame>("ResumeGame");
const auto setGameTime = engine::ActionType::Of<SetGameTime>("SetGameTime");
const auto outOfMapPoint = engine::ActionType::Of<CitySelectQuillanOutOfMapPoint>("CitySelectQuillanOutOfMapPoint");

} // namespace
} // namespace game
