#include "game/game_system.h"

#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/machine/call.h"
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
}

void GameSystem::SetPlaying(bool isPlaying) {
    _isPlaying = isPlaying;
    engine::Clock::The().isPlaying = isPlaying;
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
