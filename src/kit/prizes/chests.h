#pragma once

#include <functional>

#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/calls/catalogue.h"
#include "kit/buildings/resources_warehouse.h"
#include "kit/warehouses/data_warehouse.h"

namespace game {
class CallFactory;
class GameStaticModel;
class ServerTimeController;
class UserModel;
} // namespace game

/// Chests that open after a time, or at once for premium currency. The server draws what is in them.
namespace game::kit {

class ChestModel final : public engine::Object {
public:
    ChestModel(ChestDynamicModel& record, const ChestStaticModel& theTemplate) : data(record), Template(theTemplate) {}

    ChestDynamicModel& data;
    const ChestStaticModel& Template;

    /// Until it can be opened; negative after that. All the time that it takes while its opening hasn't begun.
    engine::TimeSpan TimeLeft(engine::DateTime now) const;
};
using ChestWarehouse = DataWarehouse<ChestModel>;

/// What can be done with a chest. The game and its server go by the same rows.
struct ChestOperation {
    CallKind call;
    bool isOpening; ///< whether its opening has to have begun
    bool isPaid;    ///< instead of waiting until the time is over

    /// ChestsNone if it can be done. The price isn't checked. Null stands for a chest that doesn't exist.
    int Check(const ChestDynamicModel* chest, engine::DateTime now) const;
};
namespace ChestOperations {
inline constexpr ChestOperation StartOpen{CallStartOpen, false, false}, OpenInstantly{CallOpenInstantly, false, true},
    FinishOpen{CallFinishOpen, true, false}, FinishOpenFree{CallFinishOpenFree, true, false},
    FinishOpenInstantly{CallFinishOpenInstantly, true, true};
}
/// The price of not waiting for so long.
int PremiumFor(engine::TimeSpan timeLeft, const ResourcesWarehouse& resources);

class ChestSystem final : public engine::Object {
public:
    using Id = const std::string&;

    // One of these is called, once, unless it is empty

    using OnChestStartOpenSuccess = std::function<void()>;
    using OnChestSuccess = std::function<void(const std::vector<GachaPrizesModel>& prizes)>;
    /// One of the ErrorCodes, before the call returns; ResultCallError if it was the server that refused.
    using OnChestError = std::function<void(int errorCode)>;

    // An opened chest is gone. The inventory index is its key among the player's chests

    void StartOpen(Id chestId, OnChestStartOpenSuccess onSuccess, OnChestError onError);
    void OpenInstantly(Id chestId, Id chestInventoryIndex, OnChestSuccess onSuccess, OnChestError onError) {
        Open(ChestOperations::OpenInstantly, chestId, chestInventoryIndex, std::move(onSuccess), std::move(onError));
    }
    void FinishOpen(Id chestId, Id chestInventoryIndex, OnChestSuccess onSuccess, OnChestError onError) {
        Open(ChestOperations::FinishOpen, chestId, chestInventoryIndex, std::move(onSuccess), std::move(onError));
    }
    void FinishOpenFree(Id chestId, OnChestSuccess onSuccess, OnChestError onError) {
        Open(ChestOperations::FinishOpenFree, chestId, chestId, std::move(onSuccess), std::move(onError));
    }
    void FinishOpenInstantly(Id chestId, Id chestInventoryIndex, OnChestSuccess onSuccess, OnChestError onError) {
        Open(ChestOperations::FinishOpenInstantly, chestId, chestInventoryIndex, std::move(onSuccess),
             std::move(onError));
    }

    /// Before a chest's opening begins, only its ChestModel knows the time, and so the price.
    engine::TimeSpan GetOpenTimeLeft(const ChestDynamicModel& chest) const;
    engine::TimeSpan GetOpenTimeLeft(const ChestModel& chest) const;
    int GetOpenInstantlyPriceQuantity(engine::TimeSpan timeLeft) const;
    /// Of a chest or a record; tells the time, too.
    int GetOpenInstantlyPriceQuantity(const auto& chest, engine::TimeSpan& timeLeft) const {
        return GetOpenInstantlyPriceQuantity(timeLeft = GetOpenTimeLeft(chest));
    }
    std::string GetOpenInstantlyPriceResource() const;
    /// What the player can pay with. For whoever asks for many prices at once.
    ResourcesWarehouse Resources() const;
    /// Whether the player can pay what the record says.
    bool ValidateResources(const ChestDynamicModel& chest) const;

    /// Null if there is none.
    ChestDynamicModel* GetChest(Id chestId, bool& isFreeChest) const;
    /// From what the player has, and from the scene that runs now: the one in which it was opened may be gone.
    static void RemoveChest(GameDynamicModel& data, Id chestId, Id chestInventoryIndex, bool isFreeChest);

private:
    void Open(const ChestOperation& operation, Id chestId, Id chestInventoryIndex, OnChestSuccess onSuccess,
              OnChestError onError);
    using OnAnswer = std::function<void(CallBase& call, bool isFreeChest)>;
    void Ask(const ChestOperation& operation, Id chestId, OnAnswer onOk, OnChestError onError);
    static void CallChestErrorCallback(int errorCode, const OnChestError& errorCallback) {
        if (errorCallback) errorCallback(errorCode);
    }

    engine::Injected<GameDynamicModel> _data;
    engine::Injected<GameStaticModel> _gameData;
    engine::Injected<UserModel> _player;
    engine::Injected<ServerTimeController> _clock;
    engine::Injected<CallFactory> _calls;
    engine::Injected<IWarehouse<ChestModel>> _chests;
};

} // namespace game::kit
