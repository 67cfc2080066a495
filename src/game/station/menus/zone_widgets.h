#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/input/gestures.h"
#include "framework/assets/assets.h"
#include "framework/ui/parts/button.h"
#include "framework/ui/parts/widget.h"
#include "framework/views/pools.h"
#include "game/station/menus/level_price.h"

/// The parts of a department's menu. They show, and ask the menu's controller for what the player wants done.
namespace game {

struct CriminalCasesUISettings;
struct ICameraService;
struct ITutorialService;
class CitySystem;
class GameplayEventsListener;
class IconedLabelWidget;
class MoneyService;
class SelectZoneButton;
class StatDisplayerWidget;
class ZoneGameplayStatsService;
class ZoneMenuController;
class ZoneQuillanController;

/// By the order of their records; those that share one stay as they stand.
void SortZones(std::vector<ZoneQuillanController*>& zones);

/// Shows one side of a department, for as long as it has its data.
class ZoneQuillanControllerWidget : public BaseWidget {
public:
    void SetData(ZoneQuillanController& zone);
    void DisposeData();
    /// Does nothing without data.
    void Refresh();

protected:
    virtual void SetDataInternal() {}
    virtual void DisposeDataInternal() {}
    virtual void RefreshInternal() = 0;

    engine::Ref<ZoneQuillanController> Zone;

private:
    bool _hasData = false; // also when the zone is gone with its city
};

/// The chosen element: what it is, what its next level brings, and what that costs.
class BuildWidget final : public BaseWidget {
public:
    void SetData(SelectZoneButton& button);
    /// Nothing is chosen: there is nothing to buy.
    void Clear();
    void RefreshButtons();

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void OnBuildButtonClicked();
    void RefreshLabels();
    void RefreshStats();

    engine::Ref<engine::Image> icon;
    engine::Ref<engine::Label> title, description, levelLabel, buildLabel;
    engine::Ref<LevelPrice> price;
    engine::Ref<StatDisplayerWidget> moneyStat, capacityStat, speedStat, energyStat, techStat;
    engine::Ref<ButtonBase> buildButton;
    engine::Ref<engine::SceneObject> maxFakeButton; // in its place at the highest level

    engine::Injected<ZoneMenuController> _controller;
    engine::Ref<SelectZoneButton> buttonAsociated;
};

/// An element in the row, with its level and whether it can get better.
class SelectZoneButton final : public engine::Component {
public:
    engine::Event<SelectZoneButton&> OnSelectButtonPressed;

    ZoneQuillanController* Zone() const { return zone.Get(); }
    const engine::Sprite& CurrentIcon() const { return icon->Sprite(); }
    bool IsSelected() const { return isSelected; }
    /// None switches it off.
    void SetData(ZoneQuillanController* zone);
    void SetSelected(bool value);
    void RefreshData();

    void List(engine::Fields& f) override;

private:
    struct Look {
        engine::Sprite background;
        engine::Colour icon;
        void List(engine::Fields& f) { f("background", background)("icon", icon); }
    };

    void OnAwake() override;
    void OnClick();

    engine::Ref<engine::Image> background, icon;
    engine::Ref<engine::SceneObject> levelUpPanel, levelZeroPanel, levelMaxPanel;
    engine::Ref<engine::Label> levelUpLabel, levelMaxLabel;
    std::vector<Look> looks; // not built, built, selected
    engine::Injected<IAssetProvider> _assetProvider;
    engine::Ref<ZoneQuillanController> zone;
    bool isSelected = false;
};

/// The department's elements in a row. One is chosen; the camera goes there, and it shines.
class SelectSubzoneWidget final : public ZoneQuillanControllerWidget {
public:
    /// Of the chosen element; hidden while that gets its next level.
    static void ShowZoneHighlight(const ZoneQuillanController& zone);
    static void HideZoneHighlight(const ZoneQuillanController& zone);
    /// Instead of the first one.
    void Select(const ZoneQuillanController& element);

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void SetDataInternal() override;
    void DisposeDataInternal() override;
    void RefreshInternal() override;

    void OnButtonPressed(SelectZoneButton& button);
    void SelectButton(SelectZoneButton& button);
    void DeselectCurrent();

    engine::Ref<engine::SceneObject> poolContainer;
    engine::TemplateName buttonPrefab;
    engine::Ref<BuildWidget> buildWidget;
    engine::Injected<ICameraService> _cameraService;
    engine::Injected<ISoundService> _soundService;
    engine::Injected<GameplayEventsListener> _gameplayEventsListener;
    std::optional<InternalPool<SelectZoneButton>> pool;
    std::vector<engine::Ref<SelectZoneButton>> buttonsInScene;
    engine::Ref<SelectZoneButton> selectedButton;
};

/// The department's files, by crime, and for how many there is room in its cabinet.
class CabinetWidget final : public ZoneQuillanControllerWidget {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void SetDataInternal() override;
    void DisposeDataInternal() override;
    void RefreshInternal() override;
    void ShowCriminalFiles();
    void OnButtonReleased();

    engine::Ref<engine::Label> capacityLabel;
    engine::Ref<LevelPrice> price;
    engine::Ref<ButtonBase> upgradeButton;
    engine::Ref<engine::SceneObject> crimes; // a label for each
    engine::Ref<engine::SceneObject> noFiles;
    engine::Injected<ZoneMenuController> _controller;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<CriminalCasesUISettings> _iconManager;
    engine::Ref<ZoneQuillanController> cabinetZone;
};

/// The department's staff: how many there are, what they get done, what they cost.
class WorkersWidget final : public ZoneQuillanControllerWidget {
public:
    bool StatsAnimationEnabled = false; ///< values hop when they change

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void RefreshInternal() override;
    void ShowStat(engine::SceneObject& group, engine::Label& label, const std::string& text) const;
    void OnHireButtonClicked();
    void OnFireButtonClicked();

    engine::Ref<ButtonBase> hireButton, fireButton;
    engine::Ref<engine::Image> workerIcon;
    engine::Ref<engine::Label> titleLabel, workersCountLabel, speedLabel, salariesLabel;
    engine::Ref<engine::SceneObject> hiredGroup, casesPerHourGroup, salariesGroup;
    engine::Ref<engine::SceneObject> arrivalsGroup; ///< so nobody hires more than have something to do
    engine::Ref<engine::Label> arrivalsLabel;
    engine::Injected<ZoneMenuController> _controller;
    engine::Injected<IAssetProvider> _assetProvider;
    engine::Injected<ZoneGameplayStatsService> _zoneStatsService;
};

/// What the department's elements bring in together.
class ZoneResourcesUsedWidget final : public ZoneQuillanControllerWidget {
public:
    void List(engine::Fields& f) override;

private:
    void RefreshInternal() override;

    engine::Ref<IconedLabelWidget> moneyLabel, energyLabel, techLabel;
};

/// Leads to the departments before and after, by buttons and by swipes over the city.
class PaginationWidget final : public ZoneQuillanControllerWidget {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void SetDataInternal() override;
    void DisposeDataInternal() override;
    void RefreshInternal() override;

    void PaginateToPreviousZone() { PaginateTo(previousZone); }
    void PaginateToNextZone() { PaginateTo(nextZone); }
    void PaginateTo(const engine::Ref<ZoneQuillanController>& zone);
    void OnSwipeEnd(const engine::Gesture& gesture);

    engine::Ref<ButtonBase> previousZoneButton, nextZoneButton;
    engine::Ref<engine::Rect> swippableArea;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<ICameraService> _cameraService;
    engine::Injected<ZoneMenuController> _controller;
    engine::Injected<ISoundService> _soundService;
    engine::Injected<ITutorialService> _tutorialService;
    engine::Ref<ZoneQuillanController> nextZone, previousZone; // none where there is no other
};

/// The city behind the menu. A tap closes the menu, a swipe doesn't.
class ZoneMenuBackground final : public engine::RectPart, public engine::PointerListener {
public:
    engine::Event<const glm::vec2&> onClick; ///< with the place on the screen
    void OnPointerClick(engine::Pointer& pointer) override;
};

} // namespace game
