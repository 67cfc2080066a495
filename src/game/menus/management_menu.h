#pragma once

#include "game/menus/department_cards.h"
#include "ui/menu/menu_controller.h"

namespace game {

class GemsService;
class MoneyService;
class QuillanUISystem;
class TotalBalanceWidget;
class ZonesSystem;

/// The station: its balance, and a card for each department below the headline of its category.
class ManagementMenu final : public Menu {
public:
    /// Shows the departments as they are by now, each with the card that goes with that.
    void Refresh();

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    engine::Tween ShowInternal() override;
    engine::Tween HideInternal() override;
    void PreShow() override;
    void PostShow() override;
    void PreHide() override;
    void PostHide() override;
    void TickInternal(float deltaTime) override;

    std::vector<ZoneQuillanController*> GetDepartments() const;
    void SpawnDepartments();
    void DespawnDepartments();

    engine::Ref<engine::CanvasGroup> container;
    engine::Ref<TotalBalanceWidget> totalBalanceWidget;
    engine::Ref<engine::SceneObject> _container; // of the cards
};

/// Builds departments for whoever taps on their cards.
class ManagementMenuController final : public MenuController<ManagementMenu> {
public:
    /// Buys a department's first level, unless it is built or being built.
    void OnBuildButtonClicked(ZoneQuillanController& zone);
    /// Has it finished at once, for gems.
    void OnFinishBuildButtonClicked(ZoneQuillanController& zone);

private:
    /// In the world, over the department.
    void PlayBuildAnimation(const ZoneQuillanController& zone, bool usesGems);

    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<GemsService> _gemsService;
};

} // namespace game
