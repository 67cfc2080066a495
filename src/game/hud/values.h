#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "framework/ui/parts/widget.h"
#include "game/cases/criminal_case_type.h"
#include "game/cases/criminal_cases_ui_settings.h"

/// Small parts of which menus show values.
namespace game {

class MoneyBalanceCalculatorService;

/// The icon of a type of crime, marked while it is new.
class CriminalCaseIndicator final : public BaseWidget {
public:
    void Show(CriminalCaseType criminalCaseType, bool isNew);

    void List(engine::Fields& f) override { f("_icon", _icon)("_newArea", _newArea); }

private:
    engine::Ref<engine::Image> _icon;
    engine::Ref<engine::CanvasGroup> _newArea;
    engine::Injected<CriminalCasesUISettings> _iconManager;
};

/// A picture with a text.
class IconedLabelWidget final : public BaseWidget {
public:
    void Configure(std::string_view text, const engine::Sprite& sprite);
    /// As money is written. With autoHide it is only there for values above 0.
    void SetResourceValue(double value, bool autoHide);

    void List(engine::Fields& f) override { f("icon", icon)("label", label); }

private:
    engine::Ref<engine::Image> icon;
    engine::Ref<engine::Label> label;
};

/// A value as it is, and how the next level changes it. What is nothing is hidden.
class StatDisplayerWidget final : public BaseWidget {
public:
    void ShowMoney(double current, double next);
    void ShowInt(int current, int next);
    /// 0.25 is written "25%".
    void ShowPercentage(float current, float next);

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override { Host().SetActive(false); }
    void Show(bool hasCurrent, bool hasNext, const std::string& current, double change, const std::string& changeText);

    engine::Ref<engine::Label> currentValueLabel, deltaValueLabel;
    engine::Colour positiveDeltaColor, negativeDeltaColor;
};

/// What the station earns and spends in a game hour.
class TotalBalanceWidget final : public BaseWidget {
public:
    void RefreshData();

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override { RefreshData(); }

    engine::Ref<engine::Label> _incomeLabel, _expensesLabel, _totalLabel;
    engine::Colour _positive, _negative;
    engine::Injected<MoneyBalanceCalculatorService> _moneyBalanceService;
};

} // namespace game
