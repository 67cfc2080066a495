#pragma once

#include <array>
#include <optional>

#include "engine/inject/container.h"
#include "game/cases/criminal_case_type.h"
#include "game/gamedata/records.h"

namespace game {

struct ICardsSystem;

enum class ConfessionStepChoiceType { Good, Neutral, Bad };

/// Something that the player can say.
struct ConfessionStepChoiceModel {
    std::string textKey; ///< in the sheet "INTERROGATIONS"
    ConfessionStepChoiceType type;
};

/// What the suspect says, and three answers to it: one of each kind, in any order. What each kind is worth is drawn
/// when the step is made.
class ConfessionStepModel {
public:
    static constexpr int CHOICES = 3;

    explicit ConfessionStepModel(const ConfessionStepStaticModel& staticModel);

    const ConfessionStepStaticModel& staticModel;

    /// Null if there is none at this place.
    const ConfessionStepChoiceModel* GetChoice(int index) const;
    /// The latest one counts.
    void SelectChoice(int index);
    bool HasSelectedChoice() const { return _selected.has_value(); }
    /// Good until something was chosen.
    ConfessionStepChoiceType SelectedChoiceType() const { return _selected.value_or(ConfessionStepChoiceType::Good); }
    /// A share of the pressure at which everybody talks.
    float Pressure() const { return _selected ? _pressures[static_cast<size_t>(*_selected)] : 0; }

private:
    std::array<ConfessionStepChoiceModel, CHOICES> _choices;
    std::array<float, CHOICES> _pressures; // by kind
    std::optional<ConfessionStepChoiceType> _selected;
};

/// A prisoner who may confess. It takes three steps, and is won if the chosen answers put enough pressure on them.
class ConfessionController final : public engine::Object {
public:
    ConfessionController(int id, CriminalCaseType type, std::vector<ConfessionStepModel> steps)
        : id(id), type(type), _steps(std::move(steps)) {}

    const int id; ///< from 1 on, in this run of the game only
    const CriminalCaseType type;

    const std::vector<ConfessionStepModel>& Steps() const { return _steps; }
    /// Null if there are fewer.
    ConfessionStepModel* GetStep(int index);

    float TotalPressure() const;
    float PressureThreshold() const;
    bool IsSuccessful() const { return TotalPressure() >= PressureThreshold(); }

private:
    std::vector<ConfessionStepModel> _steps;
    engine::Injected<ICardsSystem> _cardsSystem;
};

/// Confessions come sooner and more easily by this factor; 1 without the interrogator's card.
float InterrogatorCardFactor(const ICardsSystem& cardsSystem);

} // namespace game
