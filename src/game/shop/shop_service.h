#pragma once

#include <string_view>

namespace game {

/// What the player buys for money.
struct IShopService {
    virtual ~IShopService() = default;
    /// The store knows that it was paid for. It may need a while after a start to say so.
    virtual bool HasPurchased(std::string_view productId) const = 0;
};

} // namespace game
