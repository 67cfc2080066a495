#include "game/money/gems.h"

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "server/accounts/user_model.h"
#include "server/calls/call_factory.h"

namespace game {
namespace {

constexpr CallKind CallUsePremium{"/User/UsePremium", "amount", "player"};

} // namespace

const engine::Installer installer("GemsModuleInstaller", [](engine::Container& container) {
    container.Bind<IGemsService>().To<GemsService>();
    container.Bind<ICurrencyController>().To<CurrencyController>();
    container.Bind<ICurrencyPremiumResourceProvider>().To<CurrencyPremiumResourceProvider>();
    container.Bind<ICurrencyPersistenceService>().To<CurrencyPersistenceService>();
});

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
