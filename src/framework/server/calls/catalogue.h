#pragma once

#include "framework/server/calls/call.h"

/// Nearly every kind of call: its command, its parameters, and what is read of the answer. All names are the server's,
/// as they are.
namespace game {

inline constexpr std::string_view purchase =
                                      "price inApp idfa quantity quantityStrign currencyCode packName saleId receipt",
                                  buildingReply = "player dynamicData buildingId message",
                                  chestReply = "dynamicData gameData player prizes",
                                  prizeChanges = "resources items characters";

// clang-format off

// What this game asks

inline constexpr CallKind
    CallGameDataRefresh{"GameData/Refresh", "id_user", "gameData"},
    CallProgressSet{"Progress/Set", "chapter current_level", "dynamicData", CallKind::AtStart},
    CallQuestsRefresh{"/Quests/Refresh", "", "player dynamicData"};

// What pays or gives, after the part of the player's record that changes by it

inline constexpr CallKind
    CallUsePremium = Once("resources", {"/User/UsePremium", "amount", "player"}),
    CallInApp = Once("resources", {"Buy/InApp", purchase, "player dynamicData prizes tid"}),
    CallInGame = Once("resources", {"Buy/InGame", "inGame", "player dynamicData prizes", CallKind::AtStart}),
    CallPurchaseSale = Once("resources sales", {"Sales/Purchase", purchase, "player dynamicData prizes tid noSales"}),
    CallSpinLaunch = Once("premiumResearches",
        {"/Spin/Launch", "spin", "prizes dynamicData gameData player", CallKind::AtCreation, true}),
    CallQuestsClaim = Once("questGroups",
        {"/Quests/Claim", "quest_group quest_id", "player dynamicData questGachaReward"}),
    CallUnlockRotatingEventReward = Once("rotating_events_claimed_rewards premiumResearches",
        {"RotatingEvents/ClaimPrize", "event_id reward_ids", "player dynamicData prizes"}),
    CallStartOpen = Once("playerChests", {"/ChestsService/StartOpen", "time# id", "dynamicData gameData player"}),
    CallOpenInstantly = Once(prizeChanges,
        {"/ChestsService/OpenInstantly", "time# id", chestReply, CallKind::AtCreation, true}),
    CallFinishOpen = Once(prizeChanges,
        {"/ChestsService/FinishOpen", "time# id", chestReply, CallKind::AtCreation, true}),
    CallFinishOpenFree = Once(prizeChanges,
        {"/FreeChestsService/FinishOpen", "time# id", chestReply, CallKind::AtCreation, true}),
    CallFinishOpenInstantly = Once(prizeChanges,
        {"/ChestsService/FinishOpenInstantly", "time# id", chestReply, CallKind::AtCreation, true}),
    CallInBoxClaim = Once("inbox", {"/InBox/Claim", "message_id", "player dynamicData prizes"}),
    CallCreateClan = Once("clanId",
        {"Clan/CreateClan", "clanId name description visuals", "dynamicData player", CallKind::AtStart}),
    CallJoinClan = Once("clanId", {"Clan/JoinClan", "clanId", "dynamicData player", CallKind::AtStart}),
    CallLeaveClan = Once("clanId", {"Clan/LeaveClan", "clanId", "dynamicData player", CallKind::AtStart});

// The player's account

inline constexpr CallKind
    CallCheckLink{"User/CheckLink", "id", "playerLevel"},
    CallUpdateLink{"User/UpdateLink", "id idUser socialNetwork realName email extra forceOverride", "player"},
    CallUpdateNick{"User/UpdateNick", "nick", "player"},
    CallUserUpdateToken{"User/UpdateToken", "id_user platform token language", "session"};

// What the server offers and this game has no use for

inline constexpr CallKind
    CallCreate{"BuildingService/Create", "Time# Id templateId", buildingReply},
    CallCreateInstantly{"/BuildingService/CreateInstantly", "Time# Id templateId", buildingReply},
    CallCreateMainBuilding{"/BuildingService/CreateMainBuilding", "Time# Id", buildingReply},
    CallLevelUp{"/BuildingService/LevelUp", "Time# Id", buildingReply},
    CallLevelUpInstantly = Cumulative({"/BuildingService/LevelUpInstantly", "Time# Id", buildingReply}),
    CallCancelLevelUp{"/BuildingService/CancelLevelUp", "Time# Id", buildingReply},
    CallFinishLevelUp{"/BuildingService/FinishLevelUp", "Time# Id", buildingReply},
    CallFinishLevelUpInstantly{"/BuildingService/FinishLevelUpInstantly", "Time# Id", buildingReply},
    CallProduce{"/BuildingService/Produce", "Time# Id", buildingReply},
    CallCollect{"/BuildingService/Collect", "Time# Id", "player dynamicData buildingId message productionValue"},
    CallBoost{"/BuildingService/Boost", "Time# Id", buildingReply},
    CallCharacterEvolve{"/CharacterService/EvolveCharacter", "time# id", "message dynamicData id"},
    CallCraftItem = Cumulative({"Item/Craft",
        "Time# item dynamic_id craft_inventory quantity", "message model dynamicData"}),
    CallImproveItem = Cumulative({"/ItemService/ImproveItem", "Time# Id", "message model dynamicData"}),
    CallMove = Cumulative({"/InventoryService/Move",
        "time# dynamicInventoryId sourceSlotId# targetInventoryId targetSlotId#", "dynamicData message inventoryId"}),
    CallRemove = Cumulative({"/InventoryService/Remove", "time# dynamicInventoryId dynamicItemId quantity#",
        "dynamicData message inventoryId"}),
    CallSwap = Cumulative({"/InventoryService/Swap", "time# dynamicInventoryId sourceSlotId# targetSlotId#",
        "dynamicData message inventoryId"}),
    CallInBoxRefresh{"/InBox/Refresh", "", "player dynamicData"},
    CallInBoxDelete{"/InBox/Delete", "message_id", "player dynamicData"},
    CallAddMessage{"/ChatService/AddMessage", "channel message", ""},
    CallGetHistory{"/ChatService/GetHistory", "channel", "chat_history"},
    CallInvite{"Friends/Invite", "nick", ""},
    CallAccept{"Friends/Accept", "message_id nick", "player dynamicData"},
    CallCancel{"Friends/Cancel", "message_id nick", "player dynamicData"},
    CallRefreshFriends{"Friends/Refresh", "", "player dynamicData"},
    CallRemoveFriends{"Friends/Delete", "nicks", "player dynamicData"},
    CallSendGift{"Friends/SendGift", "nick", "player dynamicData"},
    CallRefreshRanking{"/User/RefreshRanking", "", "rankingData"},
    CallRefreshCombatLog{"CombatLog/RefreshData", "id_user time", "", CallKind::NoSession},
    CallFindClan{"Clan/FindClan", "fuzzyName", "dynamicData clanIds", CallKind::AtStart},
    CallFindClanSuggestions{"Clan/FindSuggestions", "", "dynamicData clanIds", CallKind::AtStart},
    CallGetClanInfo{"Clan/GetClanInfo", "clanId", "dynamicData", CallKind::AtStart},
    CallKickPlayerFromClan{"Clan/KickPlayer", "clanId memberId", "dynamicData", CallKind::AtStart},
    CallUpdateClanDetails{"Clan/UpdateClanVisuals", "description visuals", "dynamicData", CallKind::AtStart},
    CallChangeAvatar{"User/ChangeAvatar", "avatar", "player"},
    CallUserConvertResource = Cumulative({"User/ConvertResource", "resource amount", "player", CallKind::AtStart}),
    CallUserFillWarehouse{"User/FillWarehouse", "resource percentage", "player", CallKind::AtStart},
    CallRefreshSales{"Sales/Refresh", "", "player dynamicData noSales"},
    CallPurchaseIncrementalSale{"IncrementalSales/Purchase", "incrementalSaleId",
        "player dynamicData noIncrementalSales characters_created items_created"},
    CallRefreshIncrementalSales{"IncrementalSales/Refresh", "", "player dynamicData noIncrementalSales"},
    CallEcho{"echo", "voice", "message", CallKind::NoSession};

// clang-format on

} // namespace game
