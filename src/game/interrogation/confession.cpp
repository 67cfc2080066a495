#include "game/interrogation/confession.h"

#include "engine/base/random.h"
#include "game/cards/cards_system.h"

namespace game {
namespace {

constexpr float successThreshold = 0.85f;

int Draw(size_t count) {
    return engine::Random::The().Int(0, static_cast<int>(count));
}

/// Bounds in per cent.
float DrawPressure(const std::vector<float>& bounds) {
    return engine::Random::The().Float(bounds.at(0), bounds.at(1)) / 100;
}

} // namespace

ConfessionStepModel::ConfessionStepModel(const ConfessionStepStaticModel& staticModel)
    : staticModel(staticModel),
      _pressures{DrawPressure(staticModel.goodOptionsPressure), DrawPressure(staticModel.neutralOptionsPressure),
                 DrawPressure(staticModel.badOptionsPressure)} {
    using enum ConfessionStepChoiceType;
    std::vector<size_t> free = {0, 1, 2};
    const auto deal = [&](ConfessionStepChoiceType type, const std::vector<std::string>& textKeys) {
        const auto place = free.begin() + Draw(free.size());
        _choices[*place] = {textKeys.at(static_cast<size_t>(Draw(textKeys.size()))), type};
        free.erase(place);
    };
    deal(Good, staticModel.goodOptions);
    deal(Neutral, staticModel.neutralOptions);
    deal(Bad, staticModel.badOptions);
}

const ConfessionStepChoiceModel* ConfessionStepModel::GetChoice(int index) const {
    return index >= 0 && index < CHOICES ? &_choices[static_cast<size_t>(index)] : nullptr;
}

void ConfessionStepModel::SelectChoice(int index) {
    if (const ConfessionStepChoiceModel* choice = GetChoice(index)) _selected = choice->type;
}

ConfessionStepModel* ConfessionController::GetStep(int index) {
    return index >= 0 && index < std::ssize(_steps) ? &_steps[static_cast<size_t>(index)] : nullptr;
}

float ConfessionController::TotalPressure() const {
    float total = 0;
    for (const ConfessionStepModel& step : _steps) total += step.Pressure();
    return total;
}

float ConfessionController::PressureThreshold() const {
    return successThreshold / InterrogatorCardFactor(*_cardsSystem);
}

float InterrogatorCardFactor(const ICardsSystem& cardsSystem) {
    return 1 + cardsSystem.Bonus("EVENT_INTERROGATOR_01") / 100;
}

} // namespace game
