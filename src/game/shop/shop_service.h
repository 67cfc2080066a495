#pragma once

#include <string>
#include <string_view>

#include "engine/flow/flow.h"
#include "engine/inject/container.h"

namespace game {

class GameSystem;
class InAppSystem;
class LoadingPopupController;
class NativeInAppSystem;
class SupportPopupController;
class UIFxService;
struct ISoundService;
struct ISpecialWorkersSystem;
struct NativeInApp;

/// What the player buys for money.
struct IShopService {
    virtual ~IShopService() = default;
    /// The store knows that it was paid for. It may need a while after a start to say so.
    virtual bool HasPurchased(std::string_view productId) const = 0;
    /// From the tap to what becomes of it.
    virtual bool IsBuying() const = 0;
};

/// Runs the shop's purchases, and shows the player what becomes of them. What was paid and hasn't come is delivered as
/// soon as the server answers.
class ShopService final : public engine::Object, public IShopService {
public:
    bool HasPurchased(std::string_view sku) const override;
    bool IsBuying() const override { return _purchase.IsRunning(); }
    /// Does nothing while another purchase is under way.
    void Purchase(std::string sku);

    /// Null if the store doesn't sell it.
    const NativeInApp* FindInApp(std::string_view sku) const;
    /// 0 if it gives none.
    int GemsReward(std::string_view sku) const;

private:
    void OnMade() override;
    engine::Flow<> Buy(std::string sku);
    engine::Flow<> DeliverPaid();
    void OnDelivered(const std::string& sku);

    engine::Flow<> _purchase;
    engine::Injected<InAppSystem> _inApps;
    engine::Injected<NativeInAppSystem> _nativeInApps;
    engine::Injected<GameSystem> _gameSystem;
    engine::Injected<ISpecialWorkersSystem> _specialWorkers;
    engine::Injected<UIFxService> _uiFxService;
    engine::Injected<ISoundService> _soundService;
    engine::Injected<LoadingPopupController> _loadingPopupController;
    engine::Injected<SupportPopupController> _supportPopupController;
};

} // namespace game
