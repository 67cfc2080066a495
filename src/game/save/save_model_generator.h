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
    /// The played city as it is, and the others as they were saved last. Without a played city there are none. What
    /// belongs to a feature that is missing stays as it was saved last.
    GameSaveModel GenerateSaveModel(const GameSaveModel& previousSaveModel) override;

private:
    void TakeOverOtherCities(const GameSaveModel& from, GameSaveModel& to, int currentLevel) const;

    engine::Injected<ISavedCities> citySystem;
    engine::MaybeInjected<ISpecialWorkersSystem> specialWorkersSystem;
    engine::Injected<ISavedIncomeBonus> bonusService;
    engine::MaybeInjected<IRotatingEventsService> rotatingEventsService;
    engine::MaybeInjected<ISavedGems> gems;
    engine::MaybeInjected<Payments> payments;
    engine::MaybeInjected<UIFxService> rewardsInTheAir;
};

} // namespace game
