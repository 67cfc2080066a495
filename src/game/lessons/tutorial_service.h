#pragma once

#include <initializer_list>

#include "game/game_system.h"
#include "game/lessons/tutorial_progress.h"

namespace game {

class CitySystem;
class DialogMenu;
class FilteredInputModule;
class Lessons;
class SpecialCriminalMenuController;
class TutorialPointer;
class TutorialWorldPointer;
struct ISelectService;

/// Gives the lessons, one at a time. Each is told by its machine in the scene; it hears what happens in the game.
class TutorialService final : public engine::Object,
                              public ITutorialService,
                              public GamePart<ITutorialService>,
                              public AfterMenus<ITutorialService> {
public:
    bool IsAnyTutorialRunning() const override { return _current != nullptr; }
    EQuillanTutorial FindTutorialToStart() override;
    void OnGameplayEventOccurred(std::string_view event) override;

    bool TryStartAnyTutorial() override { return TryStart({}); }
    bool TryStartMoneyRelatedTutorial() override { return TryStart({EQuillanTutorial::UnlockDistrict}); }
    bool TryStartSpecialCriminalRelatedTutorial() override { return TryStart({EQuillanTutorial::SpecialCriminal}); }
    void OnLastMenuClosed() override { TryStart({EQuillanTutorial::Prestige}); }

    /// Also one that was completed. Nothing happens if there is none.
    void StartTutorial(EQuillanTutorial id);
    /// It counts as completed. Afterwards none is running, whichever that was. Nothing is unlocked or resumed: only a
    /// lesson's own machine calls this, when it has done that itself.
    void FinishTutorial(EQuillanTutorial id);

    void Initialize() override;
    void Dispose() override { Stop(); }
    void OnMade() override;

private:
    /// Starts the lesson that is due, if it is one of these or none are given. A later one waits for those before it.
    bool TryStart(std::initializer_list<EQuillanTutorial> allowed);
    void Stop();
    void Report(engine::Json& tutorial);
    /// What the player is asked to tap; empty if nothing.
    std::string WantedTap() const;

    const TutorialSetting* _current = nullptr; ///< null while none runs
    engine::Injected<TutorialSettings> _settings;
    engine::Injected<TutorialProgressService> _progressService;
    engine::Injected<Lessons> _lessons;
    engine::Injected<engine::Container> _container;
    engine::Injected<GameSystem> _gameSystem;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<FilteredInputModule> _inputFilter;
    engine::Injected<ISelectService> _selectService;
    engine::Injected<SpecialCriminalMenuController> _specialCriminalMenuController;
    engine::Injected<DialogMenu> _dialogMenu;
    engine::Injected<TutorialPointer> _screenPointer;
    engine::Injected<TutorialWorldPointer> _worldPointer;
};

} // namespace game
