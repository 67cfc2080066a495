#pragma once

#include <memory>

#include "engine/canvas/canvas.h"
#include "engine/canvas/controls.h"
#include "engine/canvas/image.h"
#include "engine/tween/tween.h"
#include "engine/world/particles.h"
#include "framework/ui/parts/widget.h"
#include "framework/views/pools.h"

namespace game {

struct ISoundService;

/// A star of a city's progress.
class CityProgressStepWidget final : public BaseWidget {
public:
    bool IsUnlocked() const { return _isUnlocked; }
    /// Animated, nobody can miss that it was earned.
    void ShowUnlocked(bool animated) { Show(true, animated); }
    void ShowLocked(bool animated) { Show(false, animated); }

    void List(engine::Fields& f) override { f("background", background)("unlockedArea", unlockedArea); }

private:
    void Show(bool unlocked, bool animated);

    engine::Ref<engine::Image> background;
    engine::Ref<engine::CanvasGroup> unlockedArea;
    engine::Injected<ISoundService> _soundService;
    engine::Tween _sequence;
    bool _isUnlocked = false;
};

/// How far a city has got: a star for each step, and a bar that fills towards the next one.
class CityProgressWidget final : public BaseWidget {
public:
    /// The stars keep their look until ShowProgress.
    void SetData(int stepsCount);
    /// From 0 to 1. Animated, the bar fills once for each star.
    void ShowProgress(float progress, bool animated);
    int UnlockedStepsCount() const;

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void ShowInstantly(int currentStep, float progressToNextStep);
    void ShowAnimated(int currentStep, float progressToNextStep);
    engine::Tween FillBar(float value, float duration) const;

    engine::Ref<engine::Slider> progressBar;
    engine::TemplateName stepPrefab;
    engine::Ref<engine::SceneObject> stepsContainer;
    engine::Ref<engine::Particles> progressUpdatedParticle; // may be missing
    std::unique_ptr<InternalPool<CityProgressStepWidget>> pool;
    std::vector<engine::Ref<CityProgressStepWidget>> steps;
    engine::Tween _sequence;
};

} // namespace game
