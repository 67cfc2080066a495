#include "game/analytics/providers.h"

#include <algorithm>
#include <cmath>

#include "engine/text/numbers.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/text/words.h"

namespace game {
namespace {

using engine::Json;
using Details = Json::Object;

constexpr size_t longestMessage = 8192;

template <class Kind>
const Kind* As(const IEvent& event) {
    return dynamic_cast<const Kind*>(&event);
}

std::string OnlyLetters(std::string text) {
    std::erase_if(text, [](unsigned char letter) { return letter > 127 || !std::isalpha(letter); });
    return text;
}

/// "Hats & Coats" is "HatsAndCoats".
std::string ItemName(const std::string& id) {
    std::string name;
    for (const char letter : id)
        if (letter == '&')
            name += "And";
        else if (letter != ' ')
            name += letter;
    return name;
}

std::string DesignName(const DesignEvent& event) {
    std::string name;
    for (const std::string& category : event.Categories) name += category + ":";
    return name + event.Name;
}

std::string VideoName(const VideoAdEvent& event) {
    using Action = VideoAdEvent::VIDEO_AD_EVENT_ACTION;
    const std::string action(engine::EnumName(event.action));
    switch (event.action) {
        case Action::Saw:
            return action + ":" + event.adProvider + ":" + event.zone + ":" + event.Name;
        case Action::Printed:
        case Action::Cancelled:
            return action + ":" + event.zone + ":" + event.Name;
        default:
            return action + ":Statistics:" + event.Name;
    }
}

/// The event, if the player spent a resource that is sold for money; else null.
const ResourceEvent* AsPremiumSpending(const IEvent& event, const GameStaticModel& gameData) {
    const auto* resource = As<ResourceEvent>(event);
    if (!resource || resource->OperationType != ResourceEvent::EType::Substraction) return nullptr;
    const ResourceStaticModel* kind = gameData.resources.Find(resource->ResourceType);
    return kind && kind->premium ? resource : nullptr;
}

Details Texts(const DesignEvent::Texts& parameters) {
    Details texts;
    for (const auto& [name, text] : parameters) texts.emplace_back(name, text);
    return texts;
}

/// A number as the player's language writes it.
std::string Localized(float value) {
    return engine::Number(value).Write("", engine::NumberCulture::Device());
}

} // namespace

// GameMetricsAnalyticsProvider

void GameMetricsAnalyticsProvider::Initialize() {
    if (!_analyticsSettings->areAnalyticsEnabled()) return;
    Json::Array currencies;
    for (const std::string& currency : _analyticsSettings->resourceCurrencies) {
        const std::string letters = OnlyLetters(currency);
        currencies.push_back(letters.empty() ? letters : currency);
    }
    _service.Tell("initialize", {{"currencies", currencies}});
}

bool GameMetricsAnalyticsProvider::SendEvent(const IEvent& event) {
    if (!_analyticsSettings->areAnalyticsEnabled()) return true;
    if (const auto* design = As<DesignEvent>(event)) {
        Details details{{"event", DesignName(*design)}};
        if (design->Value) details.emplace_back("value", engine::Write(*design->Value));
        _service.Tell("design", std::move(details));
    } else if (const auto* bought = As<BusinessEvent>(event)) {
        // Whole cents: 4.99 is a hair less than that in a float.
        const auto cents = static_cast<int64_t>(std::floor(std::round(double{bought->Price} * 1000) / 10));
        _service.Tell("business", {{"currency", bought->Currency},
                                   {"amount", cents},
                                   {"itemType", bought->ItemType},
                                   {"itemId", ItemName(bought->ItemId)},
                                   {"cartType", bought->Screen}});
    } else if (const auto* resource = As<ResourceEvent>(event)) {
        const bool isAddition = resource->OperationType == ResourceEvent::EType::Addition;
        _service.Tell("resource", {{"flow", isAddition ? "source" : "sink"},
                                   {"currency", OnlyLetters(resource->ResourceType)},
                                   {"amount", resource->ResourceAmount},
                                   {"itemType", resource->ItemType},
                                   {"itemId", resource->ItemId}});
    } else if (const auto* error = As<ErrorEvent>(event)) {
        const size_t length = error->Message.size() > longestMessage ? longestMessage - 1 : error->Message.size();
        _service.Tell("error", {{"severity", ToLower(engine::EnumName(error->Severity))},
                                {"message", error->Message.substr(0, length)}});
    } else if (const auto* video = As<VideoAdEvent>(event)) {
        _service.Tell("design", {{"event", VideoName(*video)}});
    }
    return true;
}

// SocialAnalyticsProvider

void SocialAnalyticsProvider::Initialize() {
    if (!_analyticsSettings->areAnalyticsEnabled()) return;
    _service.Tell("initialize");
    _service.Tell("activate");
}

void SocialAnalyticsProvider::Resume() {
    if (_analyticsSettings->areAnalyticsEnabled()) _service.Tell("activate");
}

bool SocialAnalyticsProvider::SendEvent(const IEvent& event) {
    if (!_analyticsSettings->areAnalyticsEnabled()) return true;
    if (const auto* bought = As<BusinessEvent>(event)) {
        _service.Tell("purchase", {{"amount", engine::Write(bought->Price)},
                                   {"currency", bought->Currency},
                                   {"number_of_items", 1},
                                   {"content_type", bought->ItemType},
                                   {"content_id", bought->ItemId}});
    } else if (const auto* design = As<DesignEvent>(event)) {
        if (design->Parameters.IsEmpty()) return false;
        Details details{{"event", design->Name}};
        if (design->Value) details.emplace_back("value", engine::Write(*design->Value));
        details.emplace_back("parameters", Texts(design->Parameters));
        _service.Tell("event", std::move(details));
    } else if (const auto* spent = AsPremiumSpending(event, *_gameStaticModel)) {
        _service.Tell(
            "spent_credits",
            {{"value", spent->ResourceAmount}, {"content_type", spent->ItemType}, {"content_id", spent->ItemId}});
    } else if (const auto* achieved = As<LevelAchievedEvent>(event)) {
        _service.Tell("level_achieved", {{"level", achieved->level}});
    } else if (As<CompleteRegistrationEvent>(event)) {
        _service.Tell("registration_complete");
    } else if (const auto* tutorial = As<TutorialCompletionEvent>(event)) {
        _service.Tell("tutorial_completion",
                      {{"success", int{tutorial->success}}, {"content_id", tutorial->tutorialId}});
    } else if (const auto* checkout = As<CheckoutInitiatedEvent>(event)) {
        _service.Tell("checkout_initiated", {{"value", engine::Write(checkout->price)},
                                             {"number_of_items", 1},
                                             {"content_type", checkout->itemType},
                                             {"content_id", checkout->itemId},
                                             {"currency", checkout->currency},
                                             {"payment_info_available", int{checkout->isPaymentInfoAvailable}}});
    } else if (const auto* rated = As<RateEvent>(event)) {
        _service.Tell("rating", {{"value", engine::Write(rated->ratingValue)},
                                 {"content_type", rated->contentType},
                                 {"content_id", rated->contentId},
                                 {"max_rating_value", engine::Write(rated->maxRatingValue)}});
    } else if (const auto* unlocked = As<AchievementUnlockedEvent>(event)) {
        _service.Tell("achievement_unlocked", {{"description", unlocked->description}});
    }
    return true;
}

// AttributionAnalyticsProvider

void AttributionAnalyticsProvider::Setup(const std::string& applicationId) {
    if (!_analyticsSettings->areAnalyticsEnabled()) return;
    engine::log::Info("#Analytics# the attribution service starts");
    _service.Tell("start", {{"application", applicationId}});
    _callbacks->OnConversionData("{}"); // nobody was sent here by an advert
}

void AttributionAnalyticsProvider::SetUserId(const std::string& userId) {
    if (_analyticsSettings->areAnalyticsEnabled()) _service.Tell("user", {{"id", userId}});
}

void AttributionAnalyticsProvider::SetCurrencyCode(const std::string& currencyCode) {
    if (_analyticsSettings->areAnalyticsEnabled()) _service.Tell("currency", {{"code", currencyCode}});
}

bool AttributionAnalyticsProvider::SendEvent(const IEvent& event) {
    if (!_analyticsSettings->areAnalyticsEnabled()) return true;
    if (const auto* bought = As<BusinessEvent>(event)) {
        _service.Tell("purchase", {{"content_type", bought->ItemType},
                                   {"content_id", bought->ItemId},
                                   {"currency", bought->Currency},
                                   {"quantity", "1"},
                                   {"revenue", fmt::format("{}", bought->Price)}});
    } else if (const auto* design = As<DesignEvent>(event)) {
        _service.Tell(ToDashSeparated(design->Name), Texts(design->Parameters));
    } else if (const auto* spent = AsPremiumSpending(event, *_gameStaticModel)) {
        _service.Tell("spent_credits", {{"price", std::to_string(spent->ResourceAmount)},
                                        {"content_type", spent->ItemType},
                                        {"content_id", spent->ItemId}});
    } else if (const auto* achieved = As<LevelAchievedEvent>(event)) {
        _service.Tell("level_achieved",
                      {{"level", std::to_string(achieved->level)}, {"score", std::to_string(achieved->score)}});
    } else if (As<CompleteRegistrationEvent>(event)) {
        _service.Tell("registration_complete");
    } else if (const auto* tutorial = As<TutorialCompletionEvent>(event)) {
        _service.Tell("tutorial_completion",
                      {{"success", tutorial->success ? "True" : "False"}, {"content_id", tutorial->tutorialId}});
    } else if (const auto* rated = As<RateEvent>(event)) {
        _service.Tell("rating", {{"value", Localized(rated->ratingValue)},
                                 {"content_type", rated->contentType},
                                 {"content_id", rated->contentId},
                                 {"max_rating_value", Localized(rated->maxRatingValue)}});
    } else if (const auto* unlocked = As<AchievementUnlockedEvent>(event)) {
        _service.Tell("achievement_unlocked", {{"description", unlocked->description}});
    } else if (const auto* shared = As<SocialShareEvent>(event)) {
        _service.Tell("share", {{"description", shared->description}});
    } else if (const auto* invited = As<SocialInviteEvent>(event)) {
        _service.Tell("invite", {{"description", invited->description}});
    } else if (As<LoginEvent>(event)) {
        _service.Tell("login");
    } else if (As<OpenedFromPushNotificationEvent>(event)) {
        _service.Tell("opened_from_push_notification");
    }
    return true;
}

// CloudAnalyticsProvider

void CloudAnalyticsProvider::Initialize() {
    _service.Tell("initialize");
    IsInitialized = true;
}

bool CloudAnalyticsProvider::SendEvent(const IEvent& event) {
    if (!IsInitialized) return false;
    if (const auto* design = As<DesignEvent>(event))
        _service.Tell("DESIGN:" + DesignName(*design), Texts(design->Parameters));
    else if (const auto* bought = As<BusinessEvent>(event))
        _service.Tell("BUSSINESS:" + bought->ItemType + ":" + ItemName(bought->ItemId));
    else if (const auto* video = As<VideoAdEvent>(event))
        _service.Tell("VIDEO:" + VideoName(*video));
    return true;
}

// EditorAnalyticsProvider

bool EditorAnalyticsProvider::SendEvent(const IEvent& event) {
    if (const auto* design = As<DesignEvent>(event)) {
        std::string text = ToReadableString(design->Categories, "/");
        text = "#Analytics# [Design -> " + text + (text.empty() ? "" : "/") + design->Name + "]";
        for (const auto& [name, value] : design->Parameters) text += "\n" + name + ":" + value;
        if (design->Value) text += "\n" + Localized(*design->Value);
        Debug::Log("{}", text);
    } else if (const auto* resource = As<ResourceEvent>(event)) {
        const bool isAddition = resource->OperationType == ResourceEvent::EType::Addition;
        Debug::Log("#Analytics# [Resource -> {}{} {} in {} ({})", isAddition ? "+" : "-", resource->ResourceAmount,
                   resource->ResourceType, resource->ItemId, resource->ItemType);
    } else if (const auto* error = As<ErrorEvent>(event)) {
        Debug::Log("#Analytics# [Error -> {}: {}", error->Name, error->Message);
    } else if (const auto* bought = As<BusinessEvent>(event)) {
        Debug::Log("#Analytics# [Business -> Purchased {} ({}) for {} ", bought->ItemId, bought->ItemType,
                   bought->PriceString);
    } else {
        return false;
    }
    return true;
}

} // namespace game
