#pragma once

#include "framework/ui/menu/popups.h"
#include "game/shop/platform_store.h"

namespace game {
class QuillanGameStaticModel;
struct InAppStaticModel;
} // namespace game

namespace game::standin {

class Receipts;
class ServerService;

/// What becomes of a purchase.
struct StoreOutcome {
    enum Kind : int { Ask, Buy, Cancel, Decline, Fail, None };
    Kind kind = Ask;          ///< Ask: the player decides. None: this device has no store.
    bool isLate = false;      ///< the game hears of it long after it was paid
    bool isSentTwice = false; ///< the game hears of it twice
};

/// Stands where the store would ask for the money.
class StorePopup final : public Popup {
public:
    void SetData(const InAppStaticModel& product, const StoreProduct& described);
    /// Whoever closes it doesn't buy.
    StoreOutcome::Kind Answer() const { return _answer; }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    template <StoreOutcome::Kind Answer>
    void End() {
        _answer = Answer;
        OnCloseButtonClicked();
    }

    StoreOutcome::Kind _answer = StoreOutcome::Cancel;
    engine::Ref<engine::Image> _picture;
    engine::Ref<engine::Label> _productLabel, _priceLabel;
    engine::Ref<ButtonBase> _buyButton, _cancelButton, _declineButton, _failButton;
};

/// Sells what the game data lists. No money moves.
class Store final : public MenuController<StorePopup>, public IPlatformStore {
public:
    /// What all purchases come to, from now on.
    static inline StoreOutcome outcome;

    void Initialize(engine::Ref<IStoreListener> listener) override { Open(std::move(listener)).Detach(); }
    void Purchase(std::string product, std::string saleId) override;
    void ConfirmPurchase(std::string_view receiptId) override;
    bool HasReceipt(std::string_view product) const override;
    /// Those last thirty days, and end by themselves.
    std::optional<StoreSubscription> FindSubscription(std::string_view product) const override;

private:
    engine::Flow<> Open(engine::Ref<IStoreListener> listener);
    engine::Flow<> Sell(std::string product, std::string saleId);
    bool HasForGood(const InAppStaticModel& product) const;
    engine::Flow<StoreOutcome::Kind> AskPlayer(const InAppStaticModel& product);
    const InAppStaticModel* Find(std::string_view product) const;
    Receipts& Paid() const;

    engine::Ref<IStoreListener> _listener;
    engine::Injected<ServerService> _serverService;
    engine::Injected<QuillanGameStaticModel> _gameData;
};

} // namespace game::standin
