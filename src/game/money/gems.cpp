#include "game/money/gems.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <numeric>

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_events.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/error_codes.h"
#include "game/cards/card_packs.h"
#include "game/money/currency_statistic.h"
#include "game/save/save_service.h"

namespace game {
namespace {

class CurrencyEventsListener final : public engine::Object, public ICurrencyEventListener {
    void OnGemsAdded(int, int total) override { _messageBus->Notify(GemsBusEvent{.total = total}); }
    void OnGemsSpent(int, int total) override { _messageBus->Notify(GemsBusEvent{.total = total}); }

    engine::Injected<IMessageBus> _messageBus;
};

const engine::Installer installer("GemsModuleInstaller", [](engine::Container& container) {
    container.Bind<IGemsService>().To<GemsService>();
    container.Bind<ICurrencyController>().To<CurrencyController>();
    container.Bind<ICurrencyPremiumResourceProvider, ISavedGems>().To<CurrencyPremiumResourceProvider>();
    container.Bind<ICurrencyPersistenceService>().To<CurrencyPersistenceService>();
    container.Bind<ICurrencyEventListener>().To<CurrencyEventsListener>();
    container.Bind<ICurrencyStatistic>().To<CurrencyStatistic>();
});

} // namespace

/// The price of a pack that waits for its answer is kept back: it may still have to be paid.
bool GemsService::HasEnoughtGems(int amount) const {
    return amount <= Gems() - _packs->GemsDue(true);
}

/// For each minute that has begun.
int GemsService::CalculateGemsCost(double time) const {
    return static_cast<int>(std::clamp(std::ceil(time / 60) * GEMS_PER_MINUTE, 0.0, double{INT_MAX}));
}

void CurrencyPremiumResourceProvider::OnMade() {
    _messageBus->Subscribe(engine::On<&CurrencyPremiumResourceProvider::OnServerAnswers>(*this));
}

int CurrencyPremiumResourceProvider::GetActualAmount() const {
    const int spent = std::reduce(_unpaid.begin(), _unpaid.end()) + _packs->GemsDue(false);
    return std::max(_userModel->AmountOf("gems") - spent, 0); // the server may have been paid, and not have said so
}

void CurrencyPremiumResourceProvider::Add(int amount) {
    if (_listener) _listener->OnGemsAdded(amount, GetActualAmount());
}

void CurrencyPremiumResourceProvider::Spend(int amount) {
    if (amount <= 0) return;
    _unpaid.push_back(amount);
    if (_listener) _listener->OnGemsSpent(amount, GetActualAmount());
    if (_saveService) _saveService->SaveSoon();
    Pay();
}

void CurrencyPremiumResourceProvider::LoadUnpaid(const std::vector<int>& amounts) {
    if (std::exchange(_isLoaded, true)) return;
    _unpaid.insert(_unpaid.begin(), amounts.begin(), amounts.end());
    Pay();
}

/// One after another while the server answers, and again as soon as it does. If it took an amount, but its answer was
/// lost, that amount counts twice until then.
void CurrencyPremiumResourceProvider::Pay() {
    if (_isPaying || _unpaid.empty()) return;
    _isPaying = true;
    const int amount = _unpaid.front();
    const auto call = _callFactory->Create(CallUsePremium);
    call->Set("amount", amount);
    const auto end = [self = engine::Ref(this), expected = _userModel->AmountOf("gems") - amount](CallBase& answered) {
        if (self) self->OnAnswer(answered, expected);
    };
    call->Call(end, end);
}

/// More are left than expected if the server refuses, or had been paid before the game was killed.
void CurrencyPremiumResourceProvider::OnAnswer(const CallBase& call, int expected) {
    _isPaying = false;
    if (call.result != ErrorCodes::ResultOK) engine::log::Warning("Currency premium resource provider response failed");
    const bool isRefused = call.errorCode == ErrorCodes::InGameInsufficientResources;
    if (call.result != ErrorCodes::ResultOK && !isRefused) return; // later
    const int amount = _unpaid.front();
    _unpaid.erase(_unpaid.begin());
    if (_userModel->AmountOf("gems") != expected) Add(amount);
    Pay();
}

} // namespace game
