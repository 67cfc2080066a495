#pragma once

#include "game/save/save_service.h"
#include "game/save/saved_features.h"

namespace game {

class Payments;
class UIFxService;
struct IRotatingEventsService;
struct ISpecialWorkersSystem;

class SaveModelGeneratorService final : public engine::Object, public ISaveModelGeneratorService {
public:
    /// The played city as it is, and the others as they were saved last. Without a played city there are none.
    GameSaveModel GenerateSaveModel(const GameSaveModel& previousSaveModel) override;

private:
    void TakeOverOtherCities(const GameSaveModel& from, GameSaveModel& to, int currentLevel) const;

    engine::Injected<ISavedCities> _citySystem;
    engine::Injected<ISpecialWorkersSystem> _specialWorkersSystem;
    engine::Injected<ISavedIncomeBonus> _bonusService;
    engine::Injected<IRotatingEventsService> _rotatingEventsService;
    engine::MaybeInjected<ISavedGems> _gems;
    engine::MaybeInjected<Payments> _payments;
    engine::MaybeInjected<UIFxService> _rewardsInTheAir;
};

} // namespace game
