#pragma once

#include "framework/analytics.h"

/// What the game itself tells analytics, besides what the framework does (framework/analytics.h).
namespace game {

/// A purchase in the store.
struct BusinessEvent final : IEvent {
    BusinessEvent(std::string itemType, std::string itemId, float price, std::string priceString, std::string currency,
                  std::string screen)
        : ItemType(std::move(itemType)),
          ItemId(std::move(itemId)),
          Price(price),
          PriceString(std::move(priceString)),
          Currency(std::move(currency)),
          Screen(std::move(screen)) {}

    std::string ItemType, ItemId;
    float Price;
    std::string PriceString; ///< as the store shows it
    std::string Currency;
    std::string Screen; ///< where it was made
};

struct CheckoutInitiatedEvent final : IEvent {
    CheckoutInitiatedEvent(std::string itemType, std::string itemId, float price, std::string currency)
        : itemType(std::move(itemType)), itemId(std::move(itemId)), price(price), currency(std::move(currency)) {}

    std::string itemType, itemId;
    float price;
    std::string currency;
    bool isPaymentInfoAvailable = true;
};

struct VideoAdEvent final : IEvent {
    enum class VIDEO_AD_EVENT_ACTION { Printed, Cancelled, Saw, Available, NoVideos, MaxVideos };

    VideoAdEvent(VIDEO_AD_EVENT_ACTION action, std::string zone, std::string adProvider)
        : action(action), zone(std::move(zone)), adProvider(std::move(adProvider)) {}

    std::string Name = "VIDEO";
    VIDEO_AD_EVENT_ACTION action;
    std::string zone; ///< what the video was offered for
    std::string adProvider;
};

struct LevelAchievedEvent final : IEvent {
    LevelAchievedEvent(int level, int score) : level(level), score(score) {}
    int level, score;
};

struct TutorialCompletionEvent final : IEvent {
    explicit TutorialCompletionEvent(std::string tutorialId) : tutorialId(std::move(tutorialId)) {}
    std::string tutorialId;
    bool success = true;
};

struct RateEvent final : IEvent {
    RateEvent(float maxRatingValue, float ratingValue) : ratingValue(ratingValue), maxRatingValue(maxRatingValue) {}
    std::string contentId = "APP_RATE", contentType = "APP_RATE";
    float ratingValue, maxRatingValue;
};

struct SocialShareEvent final : IEvent {
    explicit SocialShareEvent(std::string description) : description(std::move(description)) {}
    std::string description;
};

struct SocialInviteEvent final : IEvent {
    explicit SocialInviteEvent(std::string description) : description(std::move(description)) {}
    std::string description;
};

struct AchievementUnlockedEvent final : IEvent {
    explicit AchievementUnlockedEvent(std::string description) : description(std::move(description)) {}
    std::string description;
};

struct LoginEvent final : IEvent {};
struct OpenedFromPushNotificationEvent final : IEvent {};

} // namespace game
