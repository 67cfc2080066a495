#include "game/game_system.h"

#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/machine/call.h"
#include "framework/server/accounts/account_events.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/sound/music_service.h"
#include "framework/ui/world/select_service.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/hud/quillan_ui_system.h"
#include "game/lessons/tutorial.h"
#include "game/money/income_bonus.h"
#include "game/save/save_service.h"
#include "game/station/jobs/world_fx.h"

namespace game {

class CitizenReportsService;
class ConfessionService;
class CriminalCasesSystem;
class OffersSystem;
class PeopleGroupsSystem;
class PeopleSystem;
class UnitWalkSystem;
struct ICardsSystem;
struct IRotatingEventsService;
struct ISpecialWorkersSystem;

template <class Service>
using Part = GamePart<Service>; // known here by its name alone

/// Calls these services, in this order.
template <class... Services, class Call>
static void ForAll(engine::Container& container, Call&& call) {
    (call(container.Get<Services>()), ...);
}

const engine::Installer installer("GameInstaller",
                                  [](engine::Container& container) { container.Bind<GameSystem>().To<GameSystem>(); });

void GameSystem::OnMade() {
    SetPlaying(false);
    auto& app = engine::AppEvents::The();
    app.focused.Add(engine::On<&GameSystem::OnFocus>(*this));
    app.paused.Add(engine::On<&GameSystem::OnPause>(*this));
    app.quitting.Add(engine::On<&GameSystem::OnLoseFocus>(*this));
    _messageBus->Subscribe(engine::On<&GameSystem::OnLoginError>(*this));
}

void GameSystem::SetPlaying(bool isPlaying) {
    _isPlaying = isPlaying && !_isOver;
    engine::Clock::The().isPlaying = _isPlaying;
}

void GameSystem::OnLoginError(const LoginErrorEvent&) {
    OnLoseFocus(); // saves, unless another device plays on
    _isOver = true;
    Pause();
}

/// A service that fails ends the start. Without it the game would crash later, far from the cause.
void GameSystem::Initialize() {
    const auto initialize = []<class Service>(Service& part) {
        try {
            part.Initialize();
        } catch (const std::exception& error) {
            throw std::runtime_error(fmt::format("{} can't begin: {}", engine::TypeName<Service>(), error.what()));
        }
    };
    ForAll<Part<IRotatingEventsService>, Part<ICardsSystem>, Part<UnitWalkSystem>, CitySystem, Part<PeopleSystem>,
           Part<PeopleGroupsSystem>, ICameraService, ISelectService, QuillanUISystem, Part<CriminalCasesSystem>,
           Part<ISpecialWorkersSystem>, IncomeBonusService, ProgressService, Part<ITutorialService>,
           Part<CitizenReportsService>, Part<ConfessionService>>(*_container, initialize);
    _timeService->SetGameTime(1200);
}

/// A service that fails doesn't stop the others, or the player couldn't leave the city.
void GameSystem::Dispose() {
    const auto dispose = [](auto& part) { engine::Guarded("leaving the game", [&] { part.Dispose(); }); };
    // Confessions before the parties that would end them.
    ForAll<Part<ITutorialService>, Part<ConfessionService>, ICameraService, CitySystem, ISaveService,
           Part<PeopleSystem>, Part<PeopleGroupsSystem>, ISelectService, QuillanUISystem, Part<CriminalCasesSystem>,
           Part<ISpecialWorkersSystem>, IncomeBonusService, Part<ICardsSystem>, WorldFxService,
           Part<IRotatingEventsService>, Part<CitizenReportsService>, Part<UnitWalkSystem>>(*_container, dispose);
}

void GameSystem::Tick() {
    const float deltaTime = engine::Clock::The().Delta();
    _cameraService->Tick(deltaTime);
    _musicService->Tick(deltaTime);
    _uiSystem->Tick(deltaTime);
    if (!_isPlaying) return;
    const auto tick = [deltaTime]<class Service>(Service& part) {
        engine::Guarded(engine::TypeName<Service>(), [&] { part.Tick(deltaTime); }); // the others go on
    };
    ForAll<CitySystem, Part<PeopleGroupsSystem>, Part<OffersSystem>, Part<PeopleSystem>, ITimeService,
           Part<CriminalCasesSystem>, Part<ISpecialWorkersSystem>, IncomeBonusService, Part<IRotatingEventsService>,
           Part<CitizenReportsService>, Part<UnitWalkSystem>>(*_container, tick);
}

void GameSystem::OnFocus(bool hasFocus) {
    if (!hasFocus) OnLoseFocus();
}
void GameSystem::OnPause(bool isPaused) {
    if (isPaused) OnLoseFocus();
    _isInBackground = isPaused;
}
/// Also saves while a lesson holds the game, as the player may still buy something. A saved game isn't saved again in
/// the background: whoever closes it there is paid for all the time since.
void GameSystem::OnLoseFocus() {
    if (_isInBackground && _saveService->IsWritten()) return;
    const bool isHeld = !_isOver && _tutorialService->IsAnyTutorialRunning();
    if (_isPlaying || isHeld) _saveService->Save();
}

// What machines do with the game

namespace {

/// Should the program be killed while the game stands still, the player finds it as it was.
void PauseGame(GameSystem& gameSystem, ISaveService& saveService) {
    if (gameSystem.IsPlaying()) saveService.Save();
    gameSystem.Pause();
}

void SetGameTime(ITimeService& timeService, int time) {
    timeService.SetGameTime(time);
    timeService.Tick(1); // so that everybody hears of it now
}

std::optional<std::tuple<glm::vec3, glm::quat>> SelectOutOfMapPoint(const CitySystem& citySystem) {
    const CityController* city = citySystem.CurrentCity();
    if (!city || city->View()->QuillanOutOfMapPoints().empty()) return {};
    const ScenePoint& point = *engine::Random::The().Any(city->View()->QuillanOutOfMapPoints());
    return {{point.position, point.rotation}};
}

using engine::ActionType;
using engine::Call;
const ActionType* const actions[] = {
    &ActionType::Of<Call<PauseGame>>("PauseGame"),
    &ActionType::Of<Call<&GameSystem::Resume>>("ResumeGame"),
    &ActionType::Of<Call<SetGameTime>>("SetGameTime"),
    &ActionType::Of<Call<SelectOutOfMapPoint>>("CitySelectQuillanOutOfMapPoint"),
};

} // namespace
} // namespace game
