#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/scene/component.h"

namespace game {

class EnergyService;
class MoneyService;
class SimplePopupController;
class TechService;
class ZoneQuillanController;

/// What a zone's next level takes. Whatever the player has too little of stands on a plate of another colour. Whoever
/// presses the button nevertheless reads where energy and tech come from.
class LevelPrice final : public engine::Component {
public:
    void Show(const ZoneQuillanController& zone);

    void List(engine::Fields& f) override;
    void OnMade() override;

private:
    enum Kind : size_t { money, energy, tech };
    /// Hidden where nothing is needed.
    struct Need {
        engine::Ref<engine::SceneObject> panel;
        engine::Ref<engine::Image> plate;
        engine::Ref<engine::Label> label;
        engine::Colour enoughPlate, enoughLabel; // as drawn
        void List(engine::Fields& f) { f("panel", panel)("plate", plate)("label", label); }
    };

    void Show(Kind kind, bool isNeeded, const std::string& amount, bool isEnough) const;
    void TellWhatIsMissing();

    std::vector<Need> needs;                   // by kind; those that aren't listed aren't shown
    engine::Colour lackingPlate, lackingLabel; // of whatever there is too little of
    std::string missing;                       // "ENERGY", "TECH" or nothing
    engine::Injected<SimplePopupController> _popup;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<EnergyService> _energyService;
    engine::Injected<TechService> _techService;
};

} // namespace game
