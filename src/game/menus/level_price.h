#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/scene/component.h"

namespace game {

class EnergyService;
class MoneyService;
class TechService;
class ZoneQuillanController;

/// What a zone's next level takes. Whatever there is too little of stands out.
class LevelPrice final : public engine::Component {
public:
    void Show(const ZoneQuillanController& zone);

    void List(engine::Fields& f) override;

private:
    /// Hidden where nothing is needed.
    struct Need {
        engine::Ref<engine::SceneObject> panel;
        engine::Ref<engine::Label> label;
        void List(engine::Fields& f) { f("panel", panel)("label", label); }
    };

    void Show(const Need& need, const std::string& amount, bool isNeeded, bool isEnough) const;

    Need money, energy, tech;
    engine::Injected<MoneyService> moneyService;
    engine::Injected<EnergyService> energyService;
    engine::Injected<TechService> techService;
};

} // namespace game
