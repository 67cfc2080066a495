#include "game/money/gems.h"

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_factory.h"
#include "game/hud/quillan_main_menu.h"
#include "game/money/currency_statistic.h"

namespace game {
namespace {

constexpr CallKind CallUsePremium{"/User/UsePremium", "amount", "player"};

class CurrencyEventsListener final : public engine::Object, public ICurrencyEventListener {
    void OnGemsAdded(int, int total) override { Show(total); }
    void OnGemsSpent(int, int total) override { Show(total); }
    void Show(int total) const {
        if (!_mainMenu) return;
        _mainMenu->ShowGems(total, 1);
        _mainMenu->RefreshAlertIndicators();
    }

    engine::MaybeInjected<QuillanMainMenu> _mainMenu;
};

const engine::Installer installer("GemsModuleInstaller", [](engine::Container& container) {
    container.Bind<IGemsService>().To<GemsService>();
    container.Bind<ICurrencyController>().To<CurrencyController>();
    container.Bind<ICurrencyPremiumResourceProvider>().To<CurrencyPremiumResourceProvider>();
    container.Bind<ICurrencyPersistenceService>().To<CurrencyPersistenceService>();
    container.Bind<ICurrencyEventListener>().To<CurrencyEventsListener>();
    container.Bind<ICurrencyStatistic>().To<CurrencyStatistic>();
});

} // namespace

int CurrencyPremiumResourceProvider::GetActualAmount() const {
    const auto* gems = _userModel->resources.Find("gems");
    return gems ? gems->Get() : 0;
}

void CurrencyPremiumResourceProvider::Add(int amount) {
    if (_listener) _listener->OnGemsAdded(amount, GetActualAmount());
}

void CurrencyPremiumResourceProvider::Spend(int amount) {
    const engine::Ref<CurrencyPremiumResourceProvider> self = this; // the city may be left before the answer comes
    const auto call = _callFactory->Create(CallUsePremium);
    call->Set("amount", amount);
    call->Call(
        [self, amount](CallBase&) {
            if (self && self->_listener) self->_listener->OnGemsSpent(amount, self->GetActualAmount());
        },
        [](CallBase&) { engine::log::Warning("Currency premium resource provider response failed"); });
}

} // namespace game
