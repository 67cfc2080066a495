#pragma once

#include <string>
#include <string_view>

/// What the server answers and what the client finds out by itself, as numbers that both share. Each feature has a
/// hundred; many begin with the one that stands for "no error".
namespace game {

namespace ErrorCodes {
enum Code : int {
    // Results and framework

    None = 99, ///< no error
    NotImplemented = -1,
    ResultFatalError = 0,
    ResultOK = 1, ///< the only success
    ResultCallError = 2,
    UnexpectedException = 3,
    ConnectionError = 4, ///< no answer, or none that can be read
    ErrorDownloadingGameData = 5,
    UserBanned = 6,
    ProxyError = 7, ///< a proxy answered in place of the server, with a web page
    BadSign = 10,
    BadParameters = 11,
    ClientVersionRequireUpdate = 12, ///< the game is too old for the server
    ServerUnderMaintenance = 13,
    ResultSessionNotFound = 100,
    ResultSessionAnotherDevice = 101, ///< the player logged in somewhere else

    // Buildings

    BuildingsNone = 200,
    BuildingsNoResources = 201,
    BuildingsInvalidOperation = 202,
    BuildingsInvalidDefinition = 203,
    BuildingsMainBuildingMissing = 204,
    BuildingsInvalidMainBuildingLevel = 205,
    BuildingsMaxQuantityReached = 206,
    BuildingsMaxLevelReached = 207,
    BuildingsInvalidTemplateId = 211,
    BuildingsNoProduction = 212,
    BuildingsInvalidInstanceId = 213,
    BuildingsInvalidId = 214,
    BuildingUsedId = 215,
    BuildingStateInvalid = 216,
    BuildingsWorkerNotAvailable = 217,
    BuildingsMaxWorkersUsed = 218,
    BuildingsInvalidTime = 250,

    // Items and skills

    ItemsNone = 300,
    ItemsNotStackable = 301,
    ItemsInvalidOperation = 302,
    ItemsNoQuantity = 304,
    ItemsUnknownError = 310,
    ItemsInvalidTemplateId = 311,
    ItemsInvalidInstanceId = 313,
    ItemsInvalidTime = 350,
    ItemsCraftingInsufficientItems = 351,
    ItemsSourceItemNotFound = 352,
    ItemsCraftingNotEnoughResources = 353,
    ItemsNotUpgradable = 354,
    SkillsNone = 355,
    SkillsNotUpgradable = 356,
    SkillsSourceItemNotFound = 357,
    SkillResourceNoQuantity = 358,

    // User loading

    UnableToLoadUser = 400,

    // Inventory

    InventoryNone = 500,
    InventoryInvalidItem = 501,
    InventoryFull = 507,
    InventoryInvalidTemplateId = 511,
    InventoryInvalidSlot = 512,
    InventoryInvalidInstanceId = 513,
    InventoryInvalidTime = 550,

    // Characters

    CharacterNone = 600,
    CharacterNoResources = 601,
    CharacterNoFragments = 602,
    CharacterInvalidDefinition = 603,
    CharacterMaxLevelNeeded = 605,
    CharacterMaxRarityReached = 607,
    CharacterUnknownError = 610,
    CharacterInvalidTemplateId = 611,
    CharacterInvalidInstanceId = 613,
    CharacterInvalidTime = 650,

    // Gacha and spins

    GachaNotFound = 700,
    GachaConfigurationNotFound = 701,
    SpinsConfigurationNotFound = 702,
    SpinNotFound = 703,
    SpinNotEnoughResources = 704,
    SpinNotActive = 705,
    SpinInvalidDate = 706,

    // Purchases

    InAppNotFound = 800,
    InGameNotFound = 801,
    InGameInsufficientResources = 802,

    // User data

    UsedOrInvalidNick = 900,
    UserAlreadyHasNick = 901,
    UserUnknownResource = 902,
    UserResourcePremiumNotFound = 903,
    UserFillWarehouseInsufficientPremium = 904,
    UserFillAlreadyMax = 905,

    // Player creation

    ResultBIErrorCreatePlayerError = 1000,

    // Quests

    QuestsNotFound = 1100,
    QuestsNotComplete = 1101,
    QuestsUnableToClaimUnknown = 1102,
    QuestsAlreadyClaimed = 1103,

    // Inbox

    InBoxOk = 1200,
    InBoxMessageNotFound = 1201,
    InBoxMessageHasNoRewards = 1202,

    // Sales

    SaleTierNotFound = 1301,
    SaleNotFound = 1302,
    SaleIndexInvalid = 1303,

    // Incremental sales

    IncrementalSaleNotFound = 1401,
    IncrementalSaleNotEnoughtResources = 1402,
    IncrementalSalePurchaseLimitReached = 1403,

    // Friends

    FriendsInvalidUser = 1500,
    FriendsMaxFriendsReached = 1501,
    FriendsUserAlreadyFriend = 1502,
    FriendsUserAlreadyPending = 1503,
    FriendsUserNotPending = 1504,
    FriendsOtherMaxFriendsReached = 1505,
    FriendsNotFriends = 1506,
    FriendsTodayMaxFriendsReached = 1507,

    // Combat log

    CombatLogNone = 1600,
    CombatLogInvalidRevengeId = 1601,
    CombatLogCombatCannotBeAvenged = 1602,
    CombatLogRevengeInvalidOpponent = 1603,

    // Clans

    ClanNone = 1700,
    ClanCreateInvalidName = 1701,
    ClanCreateNameAlreadyUsed = 1702,
    ClanCreateNotEnoughLevel = 1703,
    ClanCreateNotEnoughResources = 1704,
    ClanUserAlreadyBelongsToAClan = 1705,
    ClanUserMustWaitAfterJoinOrBeExpelled = 1706,
    ClanNotInClan = 1707,
    ClanNotEnoughtPermissions = 1708,
    ClanDoesNotExists = 1709,
    ClanJoinMemberLimitReached = 1710,

    // Chests

    ChestsNone = 1800,
    ChestsNotEnoughResources = 1801,
    ChestsInvalidTemplateId = 1811,
    ChestsInvalidInstanceId = 1813,
    ChestsInvalidState = 1816,
    ChestsInvalidTime = 1850,

    // Social network link

    SocialNetworkLinkNone = 1900,
    SocialNetworkLinkAlreadyExists = 1901,
    SocialNetworkLinkDoesNotExist = 1902,

    // Skins

    SkinNone = 2000,
    SkinInvalidOperation = 2002,
    SkinInvalidTemplateId = 2011,
    SkinInvalidTime = 2050,

    // Flash sales

    FlashSalesNone = 2100,
    FlashSalesInvalidId = 2101,
    FlashSalesInvalidStaticId = 2102,
};

/// Answers that carry one of these are no errors of the server, whatever else they say.
bool IsNoError(int code);
} // namespace ErrorCodes

namespace ErrorCodesInverse {
/// The code's name, for analytics.
std::string GetStringFromCode(int code, std::string_view otherwise);
} // namespace ErrorCodesInverse

} // namespace game
