#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/ordered_map.h"

namespace game {

/// Something that analytics are told. Each kind is a record of its own.
struct IEvent {
    virtual ~IEvent() = default;
};

struct ErrorEvent final : IEvent {
    enum class ESeverity { Info, Warning, Error, Critical, Debug };

    ErrorEvent(std::string name, ESeverity severity, std::string message)
        : Name(std::move(name)), Severity(severity), Message(std::move(message)) {}

    std::string Name;
    ESeverity Severity;
    std::string Message;
};

/// What happened in the game or on the way to its server. Categories lead from the general to the particular.
struct DesignEvent final : IEvent {
    using Texts = engine::OrderedMap<std::string, std::string>;

    explicit DesignEvent(std::string name, Texts parameters = {}, std::vector<std::string> categories = {},
                         std::optional<float> value = {})
        : Name(std::move(name)), Value(value), Parameters(std::move(parameters)), Categories(std::move(categories)) {}

    std::string Name;
    std::optional<float> Value;
    Texts Parameters;
    std::vector<std::string> Categories;
};

/// The player got or spent something.
struct ResourceEvent final : IEvent {
    enum class EType { Addition, Substraction };

    ResourceEvent(EType type, std::string itemType, std::string itemId, int resourceAmount, std::string resourceType)
        : OperationType(type),
          ItemType(std::move(itemType)),
          ItemId(std::move(itemId)),
          ResourceAmount(resourceAmount),
          ResourceType(std::move(resourceType)) {}

    EType OperationType;
    std::string ItemType; ///< where it came from or went to, such as "Quest"
    std::string ItemId;
    int ResourceAmount;
    std::string ResourceType; ///< the resource's id
};

struct CompleteRegistrationEvent final : IEvent {};

/// The one way by which events leave the game.
struct IAnalyticsProvider {
    virtual ~IAnalyticsProvider() = default;
    virtual void Initialize() {}
    virtual void SetUserId(const std::string& /*userId*/) {}
    virtual void SetCurrencyCode(const std::string& /*currencyCode*/) {}
    /// The player is back after a pause.
    virtual void Resume() {}
    /// Tells whether it was delivered.
    virtual bool SendEvent(const IEvent& event) = 0;
};

} // namespace game
