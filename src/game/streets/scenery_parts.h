#pragma once

#include "engine/scene/scene_object.h"

namespace game {

/// A day of its own length in place of the game's, or one hour that stays where no clock runs.
class SetDayCycleTime final : public engine::Component {
public:
    bool isAnimated = true;
    float secondsPerDay = 10;
    float dayProgress = 0; ///< 0 to 1, from midnight to midnight

    void SetDayCycle(float progress);
    /// For whoever lets somebody choose the hour.
    void OnDayProgressChanged(float progress) { SetDayCycle(progress); }

    void List(engine::Fields& f) override;

private:
    void OnAwake() override {
        if (!isAnimated) SetDayCycle(dayProgress);
    }
    void OnUpdate() override;

    double _timeElapsed = 0;
};

} // namespace game
