#pragma once

#include "engine/canvas/label.h"
#include "framework/ui/parts/button.h"
#include "game/hud/sliding_widget.h"
#include "game/money/gems.h"

/// The numbers at the top of the HUD. Each hears on the message bus what it shows, and all but the time jump a little
/// when that changes.
namespace game {

struct EnergyBusEvent;
struct GameMinuteEvent;
struct MoneyBalanceEvent;
struct MoneyBusEvent;
struct TechBusEvent;

class ZoneMenuController;
class ZoneQuillanController;
class ZonesSystem;
struct ITimeService;

class MoneyWidget final : public BaseWidget {
public:
    double Amount() const { return _amount; }
    /// Counts from the last amount that it has got to.
    engine::Sequence ShowAmount(double amount, float duration);
    void SetAmount(double amount);

    void List(engine::Fields& f) override { f("label", label); }

private:
    void InitializeInternal() override;
    void OnMoney(const MoneyBusEvent& event);

    engine::Ref<engine::Label> label;
    double _amount = 0;
};

/// What comes in and goes out in a game hour.
class MoneyDeltaWidget final : public BaseWidget {
public:
    double MoneyDelta() const { return _moneyDelta; }
    engine::Tween ShowDelta(double moneyDelta, float duration);
    void SetDelta(double moneyDelta);

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void OnBalance(const MoneyBalanceEvent& event);

    engine::Ref<engine::Label> label;
    engine::Colour possitiveColor, negativeColor;
    double _moneyDelta = 0;
};

class GemsWidget final : public BaseWidget {
public:
    int Amount() const { return _amount; }
    void ShowAmount(int amount, float duration);
    void SetAmount(int amount);

    void List(engine::Fields& f) override { f("gemsLabel", gemsLabel); }

private:
    void InitializeInternal() override;
    void DisposeInternal() override { _sequence.Kill(); }
    void OnGems(const GemsBusEvent& event) { ShowAmount(event.total, 1); }

    engine::Ref<engine::Label> gemsLabel;
    engine::Injected<IGemsService> _gemsService;
    int _amount = 0;
    engine::Tween _sequence;
};

/// How much energy is free. It appears once there is some, and leads to where that is made. Its parent keeps its room.
class EnergyWidget final : public SlidingWidget {
public:
    EnergyWidget() : SlidingWidget(Axis::Horizontal, -200) {}

    void Show(int used, int capacity);

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void OnEnergy(const EnergyBusEvent& event);
    void GoToZone();

    engine::Ref<engine::Label> label;
    engine::Ref<ButtonBase> button;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<ZoneMenuController> _zoneMenuController;
};

/// How much tech is free. It leads to where that is made, or can be built.
class TechWidget final : public BaseWidget {
public:
    void Show(int used, int capacity);

    void List(engine::Fields& f) override { f("label", label)("button", button); }

private:
    void InitializeInternal() override;
    void OnTech(const TechBusEvent& event);
    /// Where tech is made, or can be; null in the live event's city.
    ZoneQuillanController* FindZone() const;
    void GoToZone();

    engine::Ref<engine::Label> label;
    engine::Ref<ButtonBase> button;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<ZoneMenuController> _zoneMenuController;
};

/// The time of day in the game.
class TimeWidget final : public BaseWidget {
public:
    void ShowTime(int unifiedTime);

    void List(engine::Fields& f) override { f("timeLabel", timeLabel); }

private:
    void InitializeInternal() override;
    void OnMinute(const GameMinuteEvent& event);

    engine::Ref<engine::Label> timeLabel;
    engine::Injected<ITimeService> _timeService;
};

} // namespace game
