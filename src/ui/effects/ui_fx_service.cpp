#include "ui/effects/ui_fx_service.h"

#include "engine/canvas/canvas.h"
#include "engine/input/input.h"

namespace game {

using engine::Rect;

const auto uiFxService = engine::ComponentType::Of<UIFxService>("UIFxService");

void UIFxService::List(engine::Fields& f) {
    f("_moneyExplosion", _money.explosion)("_moneyTrail", _money.trail)("_moneyTarget", _money.target);
    f("_gemsExplosion", _gems.explosion)("_gemsTrail", _gems.trail)("_gemsTarget", _gems.target);
}

void UIFxService::OnAwake() {
    for (const Kind* kind : {&_money, &_gems})
        if (kind->trail) kind->trail->Host().SetActive(false);
}

void UIFxService::AddMoneyAnimated(double amount, const glm::vec2& uiPosition, std::string label) {
    Fly(_money, uiPosition, {.money = amount, .label = std::move(label)});
}
void UIFxService::AddMoneyAnimated(double amount, const glm::vec3& worldOrigin, std::string label) {
    AddMoneyAnimated(amount, ConvertWorldToCanvasPoint(worldOrigin), std::move(label));
}
void UIFxService::AddGemsAnimated(int amount, const glm::vec2& uiPosition) {
    Fly(_gems, uiPosition, {.gems = amount});
}
void UIFxService::AddGemsAnimated(int amount, const glm::vec3& worldOrigin) {
    AddGemsAnimated(amount, ConvertWorldToCanvasPoint(worldOrigin));
}

void UIFxService::ShowMoneyExplosion() {
    Explode(_money);
}
void UIFxService::ShowGemsExplosion() {
    Explode(_gems);
}

void UIFxService::Explode(const Kind& kind) {
    _soundService->PlaySound(Sounds::MoneyExplosion);
    if (kind.explosion) kind.explosion->Play();
}

void UIFxService::Fly(const Kind& kind, const glm::vec2& from, Reward reward) {
    const auto pending = _pending.emplace_back(std::make_shared<const Reward>(std::move(reward)));
    if (!kind.trail) {
        Pay(pending);
        return;
    }
    Rect* trail = kind.trail->Host().GetRect();
    engine::Sequence flight(*this);
    flight.SetId("UI");
    flight.AppendCallback([&kind, trail, from] {
        trail->SetPosition(from);
        trail->Host().SetActive(true);
        kind.trail->Play();
    });
    flight.Append(engine::Animate(*trail, &Rect::ScreenPosition, &Rect::SetScreenPosition,
                                  kind.target->Host().GetRect()->ScreenPosition(), 1));
    flight.AppendCallback([this, &kind, trail, pending] {
        Pay(pending);
        kind.target->Play();
        trail->Host().SetActive(false);
    });
    flight.OnComplete([this] { _soundService->PlaySound(Sounds::MoneyUpdate); });
}

void UIFxService::PayPending() {
    while (!_pending.empty()) Pay(_pending.front());
}

void UIFxService::Pay(const std::shared_ptr<const Reward>& reward) {
    const auto paid = reward; // it may be the list's own
    if (std::erase(_pending, paid) == 0) return;
    if (paid->gems != 0)
        _accounts->AddGems(paid->gems);
    else
        _accounts->AddMoney(paid->money, paid->label);
}

glm::vec2 UIFxService::ConvertWorldToCanvasPoint(const glm::vec3& worldPoint) const {
    const glm::vec2 middle = engine::Screen::The().Size() / 2.0f;
    const glm::vec2 seen = _cameraService->Camera().ScreenPoint(worldPoint).value_or(middle);
    return (seen - middle) / Host().GetRect()->DrawnBy()->Scale();
}

} // namespace game
