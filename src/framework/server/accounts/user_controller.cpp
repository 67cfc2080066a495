#include "framework/server/accounts/user_controller.h"

#include "engine/inject/installer.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/accounts/call_user_controller.h"
#include "framework/server/accounts/login.h"
#include "framework/server/calls/call_events.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/start/restart_manager.h"

namespace game {
namespace {

/// The player, as the framework around the account asks for them.
class Player final : public engine::Object, public IPlayerActivity {
    bool IsTutorialRunning() const override { return _user->isTutorialRunning; }
    engine::Injected<UserModel> _user;
};

const engine::Installer installer("DIUserControllerInstaller", [](engine::Container& container) {
    container.Bind<UserController>().To<UserController>();
    container.Bind<CallUserController>().To<CallUserController>();
    container.Bind<IPlayerActivity>().To<Player>();
});

} // namespace

void UserController::Predict(const CallBase& call, const std::vector<std::string>& resources,
                             std::function<void()> again) {
    if (!std::exchange(_hearsOfAnswers, true))
        _messageBus->SubscribeToGlobalBus(engine::On<&UserController::OnCallSuccess>(*this));
    Prediction prediction{call, {}, std::move(again)};
    for (const std::string& resource : resources)
        prediction.resources.emplace_back(resource, GetResourceAmount(resource));
    _predictions.push_back(std::move(prediction));
}

void UserController::OnCallSuccess(const CallSuccessEvent& event) {
    if (dynamic_cast<const CallUserRegisterLogin*>(&event.Call)) _predictions.clear(); // a restart forgets all calls
    std::erase_if(_predictions, [](const Prediction& entry) { return !entry.call || entry.call->IsOver(); });
    for (const Prediction& entry : _predictions) {
        for (const auto& [resource, amount] : entry.resources)
            if (engine::Observable<int>* owned = _user->resources.Find(resource)) *owned = amount;
        if (entry.again) entry.again();
    }
}

engine::Observable<int>* UserController::Find(std::string_view name) const {
    return name == elo ? &_user->elo : _user->resources.Find(name);
}

int UserController::GetResourceAmount(std::string_view resourceName) const {
    return _user->AmountOf(resourceName);
}

int UserController::AddResourceAmount(std::string_view resourceName, int amount) {
    engine::Observable<int>* resource = _user->resources.Find(resourceName);
    if (!resource) return 0;
    *resource = resource->Get() + amount;
    return resource->Get();
}

bool UserController::ConvertResourcesFromPremium(const std::string& premiumResource, const std::string& resourceName,
                                                 int amount) {
    if (!_prices) return false;
    const int cost = _prices->GetPremiumForResource(resourceName, amount);
    if (GetResourceAmount(premiumResource) <= cost) return false;
    const auto call = _callFactory->Create(CallUserConvertResource);
    call->Set("resource", resourceName).Set("amount", amount);
    call->Call({}, engine::On<&UserController::OnConversionFailed>(*this));
    SpendResource(premiumResource, cost);
    AddResourceAmount(resourceName, amount);
    Predict(*call, {premiumResource, resourceName});
    return true;
}

void UserController::OnConversionFailed(CallBase&) {
    _messageBus->Notify(SyncErrorEvent{{}, 0});
}

int UserController::GetUserCurrentLevel() const {
    const CharacterDynamicModel* character = _dynamicModel->GetMainCharacter();
    return character && !character->id.empty() ? character->level.Get() : -1; // a new player's is an empty record
}

bool UserController::SubscribeLocal(std::string_view resourceName, const Handler& handler) {
    engine::Observable<int>* resource = Find(resourceName);
    if (!resource) return false;
    resource->changed.Add(handler);
    _localSubscriptions.emplace_back(resourceName, handler);
    return true;
}

void UserController::UnSubscribeLocal(std::string_view resourceName, const Handler& handler) {
    if (engine::Observable<int>* resource = Find(resourceName)) resource->changed.Remove(handler);
    const auto kept = std::ranges::find(_localSubscriptions, std::pair(std::string(resourceName), handler));
    if (kept != _localSubscriptions.end()) _localSubscriptions.erase(kept);
}

void UserController::UnSubscribeLocalAll() {
    for (const auto& [resource, handler] : std::vector(_localSubscriptions)) UnSubscribeLocal(resource, handler);
}

} // namespace game
