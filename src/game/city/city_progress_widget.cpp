#include "game/city/city_progress_widget.h"

#include <algorithm>
#include <cmath>

#include "framework/ui/menu/ui_animations.h"
#include "framework/ui/sound/sound_service.h"

namespace game {
namespace {

const auto& progress = engine::ComponentType::Of<CityProgressWidget>("CityProgressWidget");
const auto& step = engine::ComponentType::Of<CityProgressStepWidget>("CityProgressStepWidget");

} // namespace

void CityProgressStepWidget::Show(bool unlocked, bool animated) {
    if (animated && !unlocked && !_isUnlocked) return; // nothing to be seen, or it goes already
    _sequence.Kill();
    _isUnlocked = unlocked;
    if (animated && unlocked) {
        constexpr float large = 4, comes = 0.3f, stays = 0.7f, lands = 0.3f; // seconds but for the first
        const auto grow = [&area = unlockedArea->Host()](float size, float duration) {
            return engine::Animate(area, &engine::SceneObject::Scale, &engine::SceneObject::SetScale, glm::vec3(size),
                                   duration);
        };
        _soundService->PlaySound(Sounds::ProductUnlocked);
        unlockedArea->Host().SetActive(true);
        engine::Sequence earned(*this);
        earned.Append(grow(large, comes).SetEase(engine::Ease::OutBack)).AppendInterval(stays);
        _sequence = earned.Append(grow(1, lands));
    } else if (animated) {
        _sequence = UIAnimations::BouncyScaleOut(*unlockedArea);
    } else {
        unlockedArea->Host().SetScale(glm::vec3(unlocked ? 1 : 0));
        unlockedArea->Host().SetActive(unlocked);
    }
}

void CityProgressWidget::List(engine::Fields& f) {
    f("progressBar", progressBar)("stepPrefab", stepPrefab)("stepsContainer", stepsContainer);
    f("progressUpdatedParticle", progressUpdatedParticle);
}

void CityProgressWidget::InitializeInternal() {
    constexpr size_t usualSteps = 5;
    pool = std::make_unique<InternalPool<CityProgressStepWidget>>(stepPrefab, *stepsContainer, usualSteps);
}

void CityProgressWidget::DisposeInternal() {
    _sequence.Kill();
    steps.clear();
    pool.reset();
    progressBar->SetValue(0);
}

void CityProgressWidget::SetData(int stepsCount) {
    if (!pool || std::ssize(steps) == stepsCount) return;
    _sequence.Kill(); // its next star may be gone
    for (const auto& marker : std::exchange(steps, {})) pool->Despawn(*marker);
    for (int i = 0; i < stepsCount; ++i) steps.emplace_back(pool->Spawn());
}

int CityProgressWidget::UnlockedStepsCount() const {
    return static_cast<int>(std::ranges::count_if(steps, [](const auto& marker) { return marker->IsUnlocked(); }));
}

void CityProgressWidget::ShowProgress(float progress, bool animated) {
    // In single precision, as the city counts its steps.
    const float reached = static_cast<float>(steps.size()) * progress;
    const int currentStep = static_cast<int>(std::floor(reached));
    const bool isComplete = currentStep >= static_cast<int>(steps.size());
    const float share = reached - static_cast<float>(currentStep);
    // The last part fills more slowly, or the bar would look full without a star.
    constexpr float end = 0.8f, pace = 0.7f;
    const float progressToNextStep = isComplete ? 1 : std::min(share, end + (share - end) * pace);
    _sequence.Kill();
    animated ? ShowAnimated(currentStep, progressToNextStep) : ShowInstantly(currentStep, progressToNextStep);
}

void CityProgressWidget::ShowInstantly(int currentStep, float progressToNextStep) {
    for (int i = 0; const auto& marker : steps)
        i++ < currentStep ? marker->ShowUnlocked(false) : marker->ShowLocked(true);
    progressBar->SetValue(progressToNextStep);
}

void CityProgressWidget::ShowAnimated(int currentStep, float progressToNextStep) {
    if (progressUpdatedParticle) progressUpdatedParticle->Play();
    engine::Sequence sequence(*this);
    const float value = progressBar->Value();
    const int before = UnlockedStepsCount();
    for (int i = before; i < currentStep; ++i) {
        sequence.Append(FillBar(1, 1 - value));
        sequence.AppendCallback([this, i] {
            steps[static_cast<size_t>(i)]->ShowUnlocked(true);
            progressBar->SetValue(0);
        });
    }
    for (int i = before - 1; i >= currentStep; --i) {
        sequence.Append(FillBar(0, value));
        sequence.AppendCallback([this, i] {
            steps[static_cast<size_t>(i)]->ShowLocked(true);
            progressBar->SetValue(1);
        });
    }
    sequence.Append(FillBar(progressToNextStep, progressToNextStep).SetEase(engine::Ease::OutBack));
    _sequence = sequence;
}

engine::Tween CityProgressWidget::FillBar(float value, float duration) const {
    return engine::Animate(*progressBar, &engine::Slider::Value, &engine::Slider::SetValue, value, duration)
        .SetEase(engine::Ease::Linear);
}

} // namespace game
