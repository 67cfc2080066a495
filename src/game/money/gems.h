#pragma once

#include "framework/message_bus.h"
#include "game/money/currency.h"
#include "game/save/saved_features.h"

namespace game {

class CallBase;
class CallFactory;
class GachaSpinSystem;
class UserModel;
struct ISaveService;
struct OnCallBaseOk;

/// The player's gems were counted anew.
struct GemsBusEvent : IMessageBusEvent {
    int total = 0;
};

/// The hard currency. The server counts it, but nobody waits for that: what is spent counts at once, and the server is
/// paid when it can be reached.
class GemsService final : public engine::Object {
public:
    static constexpr int GEMS_PER_MINUTE = 2;

    int Gems() const { return _currency->GetPremiumAmount(); }
    /// Tells whoever shows them; the server has given them already.
    void AddGems(int amount) { _currency->AddPremiumResource(amount); }
    /// Does nothing if there are too few, and tells whether there were enough. The game is saved at once, with what was
    /// bought in the same frame.
    bool SpendGems(int amount) { return HasEnoughtGems(amount) && _currency->SpendPremiumResource(amount); }
    bool HasEnoughtGems(int amount) const;
    /// What it costs to have something at once that takes so many seconds more.
    int CalculateGemsCost(double time) const;

private:
    engine::Injected<ICurrencyController> _currency;
    engine::Injected<GachaSpinSystem> _packs;
};
using IGemsService = GemsService;

class CurrencyPremiumResourceProvider final : public engine::Object,
                                              public ICurrencyPremiumResourceProvider,
                                              public ISavedGems {
public:
    /// Without what is spent but not yet paid to the server, and without the price of packs that are still to come.
    int GetActualAmount() const override;
    void Add(int amount) override;
    void Spend(int amount) override;
    std::vector<int> Unpaid() const override { return _unpaid; }
    void LoadUnpaid(const std::vector<int>& amounts) override;

private:
    void OnMade() override;
    void OnServerAnswers(const OnCallBaseOk&) { Pay(); }
    void Pay();
    void OnAnswer(const CallBase& call, int expected);

    std::vector<int> _unpaid; // prices of what the player has got, of which the server doesn't know
    bool _isPaying = false;   // the first of them
    bool _isLoaded = false;
    engine::Injected<UserModel> _userModel;
    engine::Injected<GachaSpinSystem> _packs;
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<IMessageBus> _messageBus;
    engine::MaybeInjected<ICurrencyEventListener> _listener;
    engine::MaybeInjected<ISaveService> _saveService;
};

/// This game keeps its soft money with each city, so there is nothing to store.
class CurrencyPersistenceService final : public engine::Object, public ICurrencyPersistenceService {
public:
    CurrencySaveModel Load() override { return _model; }
    void Save(const CurrencySaveModel& model) override { _model = model; }

private:
    CurrencySaveModel _model;
};

} // namespace game
