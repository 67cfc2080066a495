#pragma once

#include <set>
#include <string>

#include "engine/canvas/controls.h"
#include "engine/canvas/label.h"
#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/menu/sliding_menu.h"
#include "framework/ui/parts/widget.h"
#include "game/adverts/video_button.h"

/// What the player sees of the income bonus.
namespace game {

class IncomeBonusService;
class IncreaseIncomeMenuController;
class MoneyMultiplierService;
class ShopMenuController;
struct ISpecialWorkersSystem;

/// On the HUD, whichever is more: double income and the time that is left of it, or what staff adds for good.
class MiniX2Widget final : public BaseWidget {
public:
    void ShowRemainingTime(float seconds);
    void HideRemainingTime();
    /// Once for each worker.
    void AddSpecialWorkerBonus(const std::string& workerId, float multiplier);

    void List(engine::Fields& f) override;

private:
    enum class Mode { Unknown, Multiplier, Unlimited };

    void InitializeInternal() override;
    void OnOpenMenuButtonClicked();
    void ShowWhatCounts();

    engine::Ref<engine::Label> _timeLabel, _workerMultiplierLabel;
    engine::Ref<engine::CanvasGroup> _multiplierArea, _unlimitedArea;
    engine::Ref<ButtonBase> openMenuButton;
    engine::Injected<IncreaseIncomeMenuController> _incomeMenuController;
    float _seconds = 0; // on the label
    Mode _mode = Mode::Unknown;
    std::set<std::string> _specialWorkers;
    float _workersBonus = 0; // of all of them
    engine::Tween _sequence; // to this mode
};

/// The time that is left, and a video that adds more.
class IncreaseX2Widget final : public BaseWidget {
public:
    /// There is room for all the time that a video adds.
    bool HasRoom() const;

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void TickInternal(float) override { UpdateTime(); }
    void UpdateTime();
    float SecondsToAdd() const;
    void OnVideoWatched();

    int _minutesToAdd = 30;
    engine::Ref<engine::Slider> _bar;
    engine::Ref<engine::Label> _timeLabel;
    engine::Ref<VideoButton> _increaseTimeButton;
    engine::Injected<IncomeBonusService> _incomeBonus;
};

/// In place of the video once staff raises the income as much for good: who it is, and by how much.
class TreasurersWidget final : public engine::Component {
public:
    void Refresh();
    void List(engine::Fields& f) override { f("_bonusLabel", _bonusLabel)("_faces", _faces); }

private:
    engine::Ref<engine::Label> _bonusLabel;
    std::vector<engine::Ref<engine::SceneObject>> _faces; // each named after its worker
    engine::MaybeInjected<ISpecialWorkersSystem> _workers;
    engine::MaybeInjected<MoneyMultiplierService> _multiplierService;
};

/// The way to the shop's staff, while there is still somebody to hire.
class ExtendBonusWidget final : public BaseWidget {
public:
    void List(engine::Fields& f) override { f("_getButton", _getButton); }

private:
    void InitializeInternal() override;
    void OnStaff(const AdvertsBusEvent&) { Refresh(); } // the shop opens over the menu
    void Refresh();
    void OnGetButtonClick();

    engine::Ref<ButtonBase> _getButton;
    engine::MaybeInjected<ISpecialWorkersSystem> _workers;
    engine::MaybeInjected<ShopMenuController> _shop;
};

class IncreaseIncomeMenu final : public SlidingMenu {
public:
    void List(engine::Fields& f) override;

private:
    void PreShow() override;
    void PostHide() override;
    void TickInternal(float deltaTime) override;
    /// Nobody watches a video for nothing.
    void ShowWhatHelps();

    engine::Ref<engine::SceneObject> _videoMessage;
    engine::Ref<IncreaseX2Widget> _increaseX2Widget;
    engine::Ref<TreasurersWidget> _treasurersWidget;
    engine::Ref<ExtendBonusWidget> _extendBonusWidget;
    engine::Injected<IncomeBonusService> _incomeBonus;
};

class IncreaseIncomeMenuController final : public MenuController<IncreaseIncomeMenu> {};

} // namespace game
