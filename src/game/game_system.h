#pragma once

#include "engine/inject/container.h"

namespace game {

class IMessageBusGlobalSubscriber;
class QuillanUISystem;
struct ICameraService;
struct IMusicService;
struct ISaveService;
struct ITimeService;
struct ITutorialService;
struct LoginErrorEvent;

/// How GameSystem runs a service, which is bound as both and stands in the lists of game_system.cpp:
///
///     class CardsSystem final : public Object, public ICardsSystem, public GamePart<ICardsSystem>
template <class Service>
struct GamePart {
    virtual ~GamePart() = default;
    virtual void Initialize() {}
    virtual void Dispose() {}
    /// While the game is played.
    virtual void Tick(float /*deltaTime*/) {}
};

/// Has something to say or to do once the player sees the station again. Bound as its interface and as this, and listed
/// in quillan_ui_system.cpp, in the order in which they are asked.
template <class Service>
struct AfterMenus {
    virtual ~AfterMenus() = default;
    virtual void OnLastMenuClosed() = 0;
};

/// Calls these parts, in this order: `ForParts<GamePart, CardsSystem, PeopleSystem>(container, begin)`.
template <template <class> class Part, class... Services, class Call>
void ForParts(engine::Container& container, Call&& call) {
    (call(container.Get<Part<Services>>()), ...);
}

/// Says in which order the game's services begin, tick and end. The camera, the music and the menus always run, the
/// others while the game is played. Then it is also saved whenever the player looks away.
class GameSystem final : public engine::Object, public engine::Tickable {
public:
    bool IsPlaying() const { return _isPlaying; }
    void Pause() { SetPlaying(false); }
    void Resume() { SetPlaying(true); }

    void Initialize();
    /// Leaves the city. All of it can be initialised again.
    void Dispose();
    void Tick() override;

private:
    void OnMade() override;
    void SetPlaying(bool isPlaying);
    void OnLoginError(const LoginErrorEvent& event);
    void OnFocus(bool hasFocus);
    void OnPause(bool isPaused);
    void OnLoseFocus();

    bool _isPlaying = false;
    bool _isInBackground = false;
    bool _isOver = false; ///< the session is lost; only a new start helps
    engine::Injected<engine::Container> _container;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    engine::Injected<ISaveService> _saveService;
    engine::Injected<ICameraService> _cameraService;
    engine::Injected<ITimeService> _timeService;
    engine::Injected<IMusicService> _musicService;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<ITutorialService> _tutorialService;
};

} // namespace game
