#include "game/hud/badges.h"

#include <algorithm>

#include "framework/ui/menu/ui_animations.h"
#include "game/city/city_system.h"
#include "game/money/money_service.h"
#include "game/station/zones_system.h"
#include "game/wanted/special_criminals.h"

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

/// The next city can be opened, or only waits for one that is full to be completed.
class NextCityBadgeCondition final : public IBadgeConditional {
    bool ShouldBadgeBeVisible() const override {
        const CityController* next = _progressService->NextCity();
        return next && (_progressService->CanBeUnlocked(next->Level()) || _progressService->IsCompletingDue());
    }
    Injected<ProgressService> _progressService;
};

/// A district can be bought.
class DistrictMenuBadgeCondition final : public IBadgeConditional {
    bool ShouldBadgeBeVisible() const override {
        const CityController* city = _citySystem->CurrentCity();
        return city && std::ranges::any_of(city->districts.Districts(), [this](const auto& district) {
                   return district->CanBeUnlockedFor(_moneyService->Money());
               });
    }
    Injected<CitySystem> _citySystem;
    Injected<MoneyService> _moneyService;
};

/// A department can be built.
class ManagementMenuBadgeCondition final : public IBadgeConditional {
    bool ShouldBadgeBeVisible() const override {
        return _zonesSystem->FindFirst([](const ZoneQuillanController& zone) {
            return zone.IsDepartment() && !zone.IsBuilt() && zone.HaveEnoughtToUpgrade();
        }) != nullptr;
    }
    Injected<ZonesSystem> _zonesSystem;
};

/// A wanted criminal can be revealed or arrested, or one of the next quests on the way there can be claimed.
class SpecialCriminalsBadgeCondition final : public IBadgeConditional {
    static constexpr int MAX_QUESTS_VISIBLE = 3;

    bool ShouldBadgeBeVisible() const override {
        const auto isWaiting = [](const auto& criminal) { return criminal.IsWaiting(MAX_QUESTS_VISIBLE); };
        return !_specialCriminalSystem->FindAll(isWaiting).empty();
    }
    Injected<SpecialCriminalSystem> _specialCriminalSystem;
};

const ComponentType* const types[] = {
    &ComponentType::Of<AlertIndicator>("AlertIndicator"),
    &ComponentType::Of<CitiesMenuBadgeCondition>("CitiesMenuBadgeCondition"),
    &ComponentType::Of<NextCityBadgeCondition>("NextCityBadgeCondition"),
    &ComponentType::Of<DistrictMenuBadgeCondition>("DistrictMenuBadgeCondition"),
    &ComponentType::Of<ManagementMenuBadgeCondition>("ManagementMenuBadgeCondition"),
    &ComponentType::Of<SpecialCriminalsBadgeCondition>("SpecialCriminalsBadgeCondition"),
};

} // namespace

void AlertIndicator::InitializeInternal() {
    _condition = Host().Get<IBadgeConditional>();
    _image = Host().Get<engine::Image>();
    _button = Host().GetAbove<ButtonBase>();
}

void AlertIndicator::Refresh() {
    const bool isLocked = _button && !_button->IsInteractable();
    const bool isVisible = !isLocked && _condition && _condition->ShouldBadgeBeVisible();
    if (isVisible == _image->IsEnabled()) return;
    _image->SetEnabled(isVisible);
    if (isVisible) UIAnimations::BounceIn(Host());
}

} // namespace game
