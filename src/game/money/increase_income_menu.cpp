#include "game/money/increase_income_menu.h"

#include <cmath>

#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "engine/text/numbers.h"
#include "framework/text/durations.h"
#include "framework/ui/menu/ui_animations.h"
#include "game/money/hourly_balance.h"
#include "game/money/income_bonus.h"
#include "game/shop/shop_menu.h"
#include "game/special_workers/special_workers_system.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;

const auto& miniX2 = ComponentType::Of<MiniX2Widget>("MiniX2Widget");
const auto& increaseX2 = ComponentType::Of<IncreaseX2Widget>("IncreaseX2Widget");
const auto& treasurers = ComponentType::Of<TreasurersWidget>("TreasurersWidget");
const auto& extendBonus = ComponentType::Of<ExtendBonusWidget>("ExtendBonusWidget");
const auto& increaseIncomeMenu = ComponentType::Of<IncreaseIncomeMenu>("IncreaseIncomeMenu");

const engine::Installer installer("IncomeBonusGameInstaller", [](engine::Container& container) {
    container.Bind<MiniX2Widget>().From(&engine::InScene<MiniX2Widget>);
    BindMenu<IncreaseIncomeMenu, IncreaseIncomeMenuController>(container);
});

} // namespace

// MiniX2Widget

void MiniX2Widget::List(engine::Fields& f) {
    f("_timeLabel", _timeLabel)("_workerMultiplierLabel", _workerMultiplierLabel);
    f("_multiplierArea", _multiplierArea)("_unlimitedArea", _unlimitedArea)("openMenuButton", openMenuButton);
}

void MiniX2Widget::InitializeInternal() {
    _specialWorkers.clear();
    _seconds = _workersBonus = 0;
    _mode = Mode::Unknown;
    Use(*openMenuButton, On<&MiniX2Widget::OnOpenMenuButtonClicked>(*this));
}

void MiniX2Widget::OnOpenMenuButtonClicked() {
    _incomeMenuController->ShowMenu().Detach();
}

void MiniX2Widget::ShowRemainingTime(float seconds) {
    if (std::abs(seconds - _seconds) >= 1) {
        _seconds = seconds;
        _timeLabel->SetText(ToShortReadableTime(seconds));
    }
    ShowWhatCounts();
}

void MiniX2Widget::HideRemainingTime() {
    _seconds = 0;
    ShowWhatCounts();
}

void MiniX2Widget::AddSpecialWorkerBonus(const std::string& workerId, float multiplier) {
    if (!_specialWorkers.insert(workerId).second) return;
    _workersBonus += multiplier - 1;
    _workerMultiplierLabel->SetText(engine::FillText("+{0:P0}", _workersBonus));
    ShowWhatCounts();
}

void MiniX2Widget::ShowWhatCounts() {
    const float doubled = _seconds > 0 ? 1 : 0;
    const bool isByStaff = _workersBonus > 0 && _workersBonus >= doubled; // then the time stands still
    _timeLabel->Host().SetActive(_seconds > 0 && !isByStaff);
    const Mode mode = isByStaff ? Mode::Unlimited : Mode::Multiplier;
    if (mode == std::exchange(_mode, mode)) return;
    engine::Ref<engine::CanvasGroup> shown = _multiplierArea, hidden = _unlimitedArea;
    if (mode == Mode::Unlimited) std::swap(shown, hidden);
    _sequence.Complete();
    _sequence = UIAnimations::BouncyScaleIn(*shown).Join(UIAnimations::BouncyScaleOut(*hidden));
}

// IncreaseX2Widget

void IncreaseX2Widget::List(engine::Fields& f) {
    f("_minutesToAdd", _minutesToAdd)("_bar", _bar)("_timeLabel", _timeLabel);
    f("_increaseTimeButton", _increaseTimeButton);
}

void IncreaseX2Widget::InitializeInternal() {
    Use(*_increaseTimeButton);
    _increaseTimeButton->onVideoWatched.Add(On<&IncreaseX2Widget::OnVideoWatched>(*this));
    UpdateTime();
}

void IncreaseX2Widget::DisposeInternal() {
    _increaseTimeButton->onVideoWatched.Remove(On<&IncreaseX2Widget::OnVideoWatched>(*this));
}

float IncreaseX2Widget::SecondsToAdd() const {
    constexpr int secondsInMinute = 60;
    return static_cast<float>(_minutesToAdd * secondsInMinute);
}

bool IncreaseX2Widget::HasRoom() const {
    return _incomeBonus->BonusSecondsRemaining() + SecondsToAdd() <= _incomeBonus->MaxBonusTime();
}

void IncreaseX2Widget::OnVideoWatched() {
    _incomeBonus->AddTime(SecondsToAdd());
}

void IncreaseX2Widget::UpdateTime() {
    const float left = _incomeBonus->BonusSecondsRemaining(), most = _incomeBonus->MaxBonusTime();
    _timeLabel->SetText(ToLongReadableTime(left));
    _bar->SetValue(most > 0 ? left / most : 0);
    _increaseTimeButton->Host().SetActive(HasRoom());
    _timeLabel->Host().SetActive(left > 0);
    _bar->Host().SetActive(left > 0);
}

// TreasurersWidget

void TreasurersWidget::Refresh() {
    if (!_workers || !_multiplierService) return;
    _bonusLabel->SetText(engine::FillText("+{0:P0}", _multiplierService->Multiplier() - 1));
    for (const auto& face : _faces) face->SetActive(_workers->IsHired(face->Name()));
}

// ExtendBonusWidget

void ExtendBonusWidget::InitializeInternal() {
    Use(*_getButton, On<&ExtendBonusWidget::OnGetButtonClick>(*this));
    Subscribe(On<&ExtendBonusWidget::OnStaff>(*this));
    Refresh();
}

void ExtendBonusWidget::Refresh() {
    Host().SetActive(_workers && _workers->IsAnyLocked("Money"));
}

void ExtendBonusWidget::OnGetButtonClick() {
    if (_shop) _shop->ShowMoneyShop();
}

// IncreaseIncomeMenu

void IncreaseIncomeMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("_videoMessage", _videoMessage)("_increaseX2Widget", _increaseX2Widget)("_treasurersWidget", _treasurersWidget);
    f("_extendBonusWidget", _extendBonusWidget);
}

void IncreaseIncomeMenu::PreShow() {
    _increaseX2Widget->Initialize();
    _extendBonusWidget->Initialize();
    ShowWhatHelps();
}

void IncreaseIncomeMenu::TickInternal(float deltaTime) {
    _increaseX2Widget->Tick(deltaTime);
    ShowWhatHelps();
}

void IncreaseIncomeMenu::ShowWhatHelps() {
    const bool isVideoOfUse = _incomeBonus->IsOfUse();
    _videoMessage->SetActive(isVideoOfUse && _increaseX2Widget->HasRoom());
    _increaseX2Widget->Host().SetActive(isVideoOfUse);
    _treasurersWidget->Host().SetActive(!isVideoOfUse);
    _treasurersWidget->Refresh();
}

void IncreaseIncomeMenu::PostHide() {
    _increaseX2Widget->Dispose();
    _extendBonusWidget->Dispose();
}

} // namespace game
