#pragma once

#include <memory>
#include <string>

#include "engine/canvas/rect.h"
#include "engine/tween/tween.h"
#include "engine/world/particles.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/sound/sound_service.h"
#include "game/money/gems.h"

namespace game {

class MoneyService;

/// Makes rewards visible: a burst, then coins or gems that fly to their counter, each reward with a trail of its own.
/// Money is credited when it arrives, a second later. Gems are only shown: the server has given them already. Places
/// are on the canvas, counted from its middle.
class UIFxService final : public engine::Component {
public:
    void List(engine::Fields& f) override;

    void AddMoneyAnimated(double amount, const glm::vec2& uiPosition, std::string label);
    void AddMoneyAnimated(double amount, const glm::vec3& worldOrigin, std::string label);
    void AddGemsAnimated(int amount, const glm::vec2& uiPosition);
    void AddGemsAnimated(int amount, const glm::vec3& worldOrigin);
    void ShowMoneyExplosion();
    void ShowGemsExplosion();

    /// Credits at once what is still in the air. To be called before the game is saved or left.
    void PayPending();

    glm::vec2 ConvertWorldToCanvasPoint(const glm::vec3& worldPoint) const;

private:
    /// One kind of reward: the effects and the place of its counter.
    struct Kind {
        engine::Ref<engine::Particles> explosion, trail, target;
        std::vector<engine::Ref<engine::Particles>> moreTrails; // made when several rewards fly at once
    };
    struct Reward {
        Kind* kind;
        double amount;
        std::string label;
    };

    void OnAwake() override;
    void Explode(const Kind& kind);
    void Fly(const glm::vec2& from, Reward reward);
    /// One that isn't in the air.
    static engine::Particles& FreeTrail(Kind& kind);
    void Pay(const std::shared_ptr<const Reward>& reward);

    Kind _money, _gems;
    std::vector<std::shared_ptr<const Reward>> _pending;

    engine::Injected<MoneyService> _moneyService;
    engine::Injected<IGemsService> _gemsService;
    engine::Injected<ISoundService> _soundService;
    engine::Injected<ICameraService> _cameraService;
};

} // namespace game
