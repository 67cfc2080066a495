#pragma once

#include "engine/inject/container.h"
#include "engine/scene/component.h"

namespace game {

class CardsSystem;
class CityController;
class CitySystem;
class DialogMenuController;
class MoneyService;
class ProgressService;
class QuillanGameDynamicModel;
class TutorialProgressService;
class TutorialSettings;

namespace kit {

/// What a developer does to the running game with the left Shift key and another one:
///
///     A             ten trillion more money
///     L             the next level of every zone of the city
///     P             all lessons are completed but the last, "Prestige"; the one that runs ends
///     F1, F2, F3    the next level of one of the staff that the live event gives: jailer, intern, investigator
class DebugInput final : public engine::Object {
public:
    /// Once a frame. Of several keys the first one of this list counts.
    void ProcessInput();
    void SkipAllTutorialsExceptPrestige();

private:
    void AddMoney();
    void LevelUpZones();
    void RaiseEventSpecialWorker(const std::string& id);

    engine::Injected<CitySystem> _citySystem;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<ProgressService> _progressService;
    engine::Injected<TutorialSettings> _tutorialSettings;
    engine::Injected<TutorialProgressService> _tutorialProgressService;
    engine::Injected<DialogMenuController> _dialog;
    engine::Injected<CardsSystem> _cardsSystem;
    engine::Injected<QuillanGameDynamicModel> _dynamicModel;
};

/// All that a city can have, its staff and the districts, as if the player had paid for it and waited.
void BuildEverything(CityController& city);

/// Makes the button beside it give money.
class AddMoneyButton final : public engine::Component {
public:
    int amountToAdd = 500;

    void List(engine::Fields& f) override { f("amountToAdd", amountToAdd); }
    void OnAwake() override;

private:
    void OnClick();

    engine::Injected<MoneyService> _moneyService;
};

} // namespace kit
} // namespace game
