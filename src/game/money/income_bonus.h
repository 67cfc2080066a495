#pragma once

#include "engine/inject/container.h"
#include "game/save/saved_features.h"

namespace game {

struct IncomeBonusStaticModel;
class MiniX2Widget;
class MoneyBalanceCalculatorService;
class MoneyMultiplierService;
class QuillanGameStaticModel;
struct ISaveService;

/// Multiplies the income while its time runs. Watched videos add time. Its time stands still where it is of no use,
/// because staff or the event's key decide the income.
class IncomeBonusService final : public engine::Object, public ISavedIncomeBonus {
public:
    /// 1 while no time is left.
    float Multiplier() const;
    float FullMultiplier() const; ///< whether time is left or not
    float BonusSecondsRemaining() const override { return _secondsRemaining; }
    float MaxBonusTime() const; ///< seconds
    /// The player would earn more by it where they are.
    bool IsOfUse() const;
    bool IsRunning() const { return _secondsRemaining > 0 && IsOfUse(); }

    void Initialize();
    void Dispose() {}
    /// While the game plays, and for the time away.
    void Tick(float deltaTime);
    void LoadRemainingTime(float seconds) { Change(seconds); }
    /// Never more than the maximum. Somebody watched a video for it, so the game is saved at once.
    void AddTime(float seconds);

private:
    void Change(float seconds);

    const IncomeBonusStaticModel* _staticModel = nullptr;
    float _secondsRemaining = 0;

    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::MaybeInjected<MoneyBalanceCalculatorService> _balanceCalculator;
    engine::MaybeInjected<MoneyMultiplierService> _multiplierService;
    engine::MaybeInjected<MiniX2Widget> _widget;
    engine::MaybeInjected<ISaveService> _saveService;
};

} // namespace game
