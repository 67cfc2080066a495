#include "game/hud/badges.h"

#include <algorithm>

#include "engine/tween/tween.h"
#include "game/city/city_system.h"
#include "game/money/money_service.h"
#include "game/zones/zones_system.h"
#include "ui/menu/ui_animations.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::Injected;

/// A city waits for its first visit.
class CitiesMenuBadgeCondition final : public IBadgeConditional {
    bool ShouldBadgeBeVisible() const override {
        return std::ranges::any_of(_citySystem->Cities(), [](const auto& city) {
            return city->progress.IsUnlocked() && !city->progress.IsVisited();
        });
    }
    Injected<CitySystem> _citySystem;
};

/// A locked district costs less than there is.
class DistrictMenuBadgeCondition final : public IBadgeConditional {
    bool ShouldBadgeBeVisible() const override {
        const CityController* city = _citySystem->CurrentCity();
        return city && std::ranges::any_of(city->districts.Districts(), [this](const auto& district) {
                   return !district->model.IsUnlocked() && district->GetLevelUpCost(1) < _moneyService->Money();
               });
    }
    Injected<CitySystem> _citySystem;
    Injected<MoneyService> _moneyService;
};

/// A department can be built.
class ManagementMenuBadgeCondition final : public IBadgeConditional {
    bool ShouldBadgeBeVisible() const override {
        return _zonesSystem->FindFirst([](const ZoneQuillanController& zone) {
            return !zone.hierarchy.Children().empty() && !zone.IsBuilt() && !zone.build.IsBuilding() &&
                   zone.HaveEnoughtToUpgrade();
        }) != nullptr;
    }
    Injected<ZonesSystem> _zonesSystem;
};

const ComponentType* const types[] = {
    &ComponentType::Of<AlertIndicator>("AlertIndicator"),
    &ComponentType::Of<CitiesMenuBadgeCondition>("CitiesMenuBadgeCondition"),
    &ComponentType::Of<DistrictMenuBadgeCondition>("DistrictMenuBadgeCondition"),
    &ComponentType::Of<ManagementMenuBadgeCondition>("ManagementMenuBadgeCondition"),
};

} // namespace

void AlertIndicator::InitializeInternal() {
    _condition = Host().Get<IBadgeConditional>();
    _image = Host().Get<engine::Image>();
    _button = Host().GetAbove<ButtonBase>();
}

void AlertIndicator::Refresh() {
    const bool isVisible = _condition && _button && _button->IsInteractable() && _condition->ShouldBadgeBeVisible();
    if (isVisible == _image->IsEnabled()) return;
    _image->SetEnabled(isVisible);
    if (isVisible) UIAnimations::BounceIn(Host());
}

} // namespace game
