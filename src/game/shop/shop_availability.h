#pragma once

#include <string_view>

#include "engine/inject/container.h"

namespace game {

struct ISpecialWorkersSystem;
struct IVideoService;

/// What the shop still sells: nobody pays for staff that they have.
class ShopAvailability final : public engine::Object {
public:
    bool IsAvailable(std::string_view sku) const;

private:
    engine::Injected<ISpecialWorkersSystem> _specialWorkers;
    engine::Injected<IVideoService> _videoService;
};

} // namespace game
