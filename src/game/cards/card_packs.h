#pragma once

#include <string>
#include <vector>

#include "engine/flow/activity.h"
#include "engine/flow/flow.h"
#include "engine/inject/container.h"
#include "framework/gamedata/dynamic_records.h"

/// A pack of cards is drawn by the server. From its answer on the cards are the player's, whatever happens to the game.
namespace game {

class CallFactory;
class CardController;
class CardsPackOpeningMenuController;
class CardsSystem;
class GemsService;
class LoadingPopupController;
class Payments;
class QuillanGameStaticModel;
class QuillanUISystem;
class ServerTimeController;
class SimplePopupController;
class UserController;
struct IAnalyticsProvider;
struct IRotatingEventsService;
struct ISaveService;

/// What came out of a pack.
struct CardPackOpeningResult {
    struct Card {
        engine::Ref<const CardController> card;
        int fragments = 0; ///< that it brought
    };
    std::string cardPackId;
    std::vector<Card> cards; ///< each once, in the order in which they were drawn

    void AddFragments(const CardController& card, int fragments);
};

/// Asks the server to draw.
class GachaSpinSystem final : public engine::Object {
public:
    struct Answer {
        int errorCode = 0; ///< 0: it was drawn
        std::vector<GachaPrizesModel> prizes;
    };
    engine::Flow<Answer> LaunchSpin(std::string spinId);
    /// Packs that were asked for, but no answer came: they may be paid. Launching one again gives that same pack.
    std::vector<std::string> Unsettled() const;
    bool IsUnsettled(std::string_view spinId) const;
    /// What these packs cost: those asked for before the player's record was last read, or those since then. Nobody may
    /// spend it on anything else meanwhile.
    int GemsDue(bool isOlderThanRecord) const;
    /// The id of the pack that the server calls so; the server's own name if there is none.
    std::string FindId(const std::string& gacha) const;

private:
    /// 0 if nothing is against it.
    int FindError(const std::string& spinId) const;

    engine::Injected<QuillanGameStaticModel> _gameData;
    engine::Injected<ServerTimeController> _serverTime;
    engine::Injected<UserController> _userController;
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<Payments> _payments;
};

/// Opens packs, one after the other, while the player watches.
class CardPacksOpenerService final : public engine::Object {
public:
    /// Buys it. Over when the player has seen all cards, or why there are none.
    engine::Flow<> OpenCardsPack(std::string packId);
    /// Opens what the server has just given, for gems or for something else. The pack may go by the server's name for
    /// it.
    engine::Flow<> ShowCards(std::string pack, std::vector<GachaPrizesModel> prizes);
    /// The player waits for a pack or looks through one.
    bool IsWatched() const { return _watched.IsUnderWay(); }

private:
    void OnMade() override { DeliverUnsettled().Detach(); }
    /// Packs whose answer was lost come as soon as the server can be reached, also after another start.
    engine::Flow<> DeliverUnsettled();
    engine::Flow<> Deliver(std::string packId);
    engine::Flow<> TellWhyNot(const std::string& packId);
    bool HasMasterKey() const;
    void TellAnalyticsOfMasterKey();

    engine::Activity _work;    // a pack is being opened
    engine::Activity _next;    // a player has asked for a pack meanwhile
    engine::Activity _watched; // like _work, but what is fetched behind the player's back doesn't count
    std::string _late;         // the pack that was delivered last, if nobody has bought one since
    engine::Injected<GachaSpinSystem> _gachaSpinSystem;
    engine::Injected<CardsSystem> _cardsSystem;
    engine::Injected<CardsPackOpeningMenuController> _packOpeningMenuController;
    engine::Injected<LoadingPopupController> _loadingPopupController;
    engine::Injected<SimplePopupController> _simplePopupController;
    engine::Injected<GemsService> _gemsService;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
    engine::Injected<ISaveService> _saveService;
};

} // namespace game
