#include "game/hud/ui_fx_service.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/particle_image.h"
#include "engine/input/input.h"
#include "game/money/money_service.h"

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
    Fly(uiPosition, {&_money, amount, std::move(label)});
}
void UIFxService::AddMoneyAnimated(double amount, const glm::vec3& worldOrigin, std::string label) {
    AddMoneyAnimated(amount, ConvertWorldToCanvasPoint(worldOrigin), std::move(label));
}
void UIFxService::AddGemsAnimated(int amount, const glm::vec2& uiPosition) {
    Fly(uiPosition, {&_gems, static_cast<double>(amount), ""});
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

engine::Particles& UIFxService::FreeTrail(Kind& kind) {
    const engine::SceneObject& first = kind.trail->Host();
    if (!first.IsActiveSelf()) return *kind.trail;
    for (const auto& trail : kind.moreTrails)
        if (!trail->Host().IsActiveSelf()) return *trail;
    engine::SceneObject& object = first.Parent()->AddChild(first.Name());
    object.Add<Rect>().SetBox(engine::Tie::Middle, glm::vec4(0, 0, first.GetRect()->Size()));
    auto& trail = object.Add<engine::Particles>();
    trail.effect = kind.trail->effect;
    trail.runsInPause = kind.trail->runsInPause;
    object.Add<engine::ParticleImage>();
    kind.moreTrails.emplace_back(trail);
    return trail;
}

void UIFxService::Fly(const glm::vec2& from, Reward reward) {
    Kind& kind = *reward.kind;
    const auto pending = _pending.emplace_back(std::make_shared<const Reward>(std::move(reward)));
    if (!kind.trail) {
        Pay(pending);
        return;
    }
    engine::Particles& trail = FreeTrail(kind);
    Rect& place = *trail.Host().GetRect();
    place.SetPosition(from);
    trail.Host().SetActive(true);
    engine::Sequence flight(*this);
    flight.AppendCallback([&trail] { trail.Play(); });
    flight.Append(engine::Animate(place, &Rect::ScreenPosition, &Rect::SetScreenPosition,
                                  kind.target->Host().GetRect()->ScreenPosition(), 1));
    flight.AppendCallback([this, &kind, &trail, pending] {
        Pay(pending);
        kind.target->Play();
        trail.Host().SetActive(false);
    });
    flight.OnComplete([this] { _soundService->PlaySound(Sounds::MoneyUpdate); });
}

void UIFxService::PayPending() {
    while (!_pending.empty()) Pay(_pending.front());
}

void UIFxService::Pay(const std::shared_ptr<const Reward>& reward) {
    const auto paid = reward; // reward may be the list's own entry, which is erased
    if (std::erase(_pending, paid) == 0) return;
    if (paid->kind == &_gems)
        _gemsService->AddGems(static_cast<int>(paid->amount));
    else
        _moneyService->AddMoney(paid->amount, paid->label);
}

glm::vec2 UIFxService::ConvertWorldToCanvasPoint(const glm::vec3& worldPoint) const {
    const glm::vec2 middle = engine::Screen::The().Size() / 2.0f;
    const glm::vec2 seen = _cameraService->Camera().ScreenPoint(worldPoint).value_or(middle);
    return (seen - middle) / Host().GetRect()->DrawnBy()->Scale();
}

} // namespace game
