#pragma once

#include <map>

#include "framework/message_bus.h"
#include "framework/server/accounts/user_controller.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/server_time.h"
#include "kit/buildings/player_buildings.h"
#include "kit/warehouses/data_warehouse.h"

namespace game {
struct IAnalyticsProvider;
}

namespace game::kit {

/// A template of the game data and a record of the player's. AtLevel tells what the template says of a level:
///
///     AtLevel(building.Template.build_duration, building.Level() + 1)
class Building final : public engine::Object {
public:
    /// One whose template is gone can do nothing, but is still there.
    Building(const BuildingStaticModel* theTemplate, SharedBuilding data);

    const BuildingStaticModel& Template;
    const SharedBuilding Data; ///< the rules and the player's table have the same one

    const std::string& Id() const { return Data->id; }
    const std::string& TemplateId() const { return Template.id; }
    int Level() const { return Data->level; } ///< -1 until it stands
    int MaxLevel() const { return static_cast<int>(Template.build_duration.size()) - 1; }
    bool IsBuilding() const { return Data->bIsBuilding != 0; }
    bool IsBoosted() const { return Data->bIsBoosted != 0; }

    // A level takes two resources, by the indices 0 and 1

    const std::string& GetBuildResource(int level, int resourceIndex) const; ///< "none" for any other index
    int GetBuildCost(int level, int resourceIndex) const;
};
using BuildingWarehouse = DataWarehouse<Building>;

struct BuildingCreatedEvent : IMessageBusEvent {
    Building& building;
};
struct BuildingFinishedEvent : IMessageBusEvent {
    Building& building;
};

struct BuildingOperation;

/// The player's buildings. What the rules allow is done and paid for at once, and the server is asked to do the same.
/// Its answer brings the building as it is there; what it refuses isn't taken back here. Workers count as busy, or
/// as free again, only after that answer: until then two buildings may be begun with one worker, and the server refuses
/// the second.
///
/// Operations answer with one of the ErrorCodes, BuildingsNone if all is well, and take the level that the building
/// has. The server always takes the price, whatever `spendResources` says.
class BuildingSystem : public engine::Object {
public:
    using Id = const std::string&;

    /// Loads the rules with what the player has. Until then they refuse everything.
    void Init();

    int Create(Id id, Id templateId, bool spendResources = true);
    int CreateInstantly(Id id, Id templateId, bool spendResources = true);
    int Build(Id id, int level, bool spendResources = true);
    int BuildInstantly(Id id, int level, bool spendResources = true);
    int CancelBuild(Id id);
    int FinishBuild(Id id); ///< the building produces only from this call on
    int FinishBuildInstantly(Id id, bool spendResources = true);
    int BoostProduction(Id id);

    // Both give the units. The player has them once the server has answered

    virtual int CollectResources(Id id);
    int ProduceAndCollectResources(Id id);

    /// False if it was cancelled before it stood, though whoever shows it may still have its model.
    bool IsThere(Id id) const { return _data->GetBuilding(id) != nullptr; }
    /// By the time of the last update.
    bool CheckBuildCompletion(Id id) { return _rules.CheckBuildCompletion(id); }
    /// Seconds until `level`, the one being built, is reached; -1 for a building that isn't there.
    int CalculateBuildRemainingTime(Id id, int level);
    int CalculateRemainingBoostTime(Id id);
    /// Ends a boost whose time is over. Tells whether there is still one.
    bool UpdateBoostState(Id id);
    /// What is collected or won may exceed it.
    int GetMaxCapacity(Id resourceName) { return _rules.GetMaxCapacity(resourceName); }
    /// What so much of a resource is worth in premium currency.
    int GetPremiumForResource(Id resourceName, int amount) const;
    /// For a building that is still to be created.
    std::string GetNewBuildingId(Id templateId) const;

    void Update();
    void UpdateTime() { _rules.UpdateTime(ClampToInt(_serverTime->GetServerTimestamp())); }
    void UpdateResources();

private:
    int Do(const BuildingOperation& operation, Id id, bool isPaid, const std::function<void()>& rule);
    void AddBuilding(Id id);
    void ForgetIfGone(Id id);
    /// Does an operation again that was undone by the answer to an earlier call.
    void Restore(Id id, const std::optional<BuildingDynamicModel>& record, int xp);
    void Send(const BuildingOperation& operation, const BuildingOperationRecord& done, int level);
    /// Reports what was gained and spent, if the server's record is the expected one.
    void TellFlow(const BuildingOperation& operation, const BuildingOperationRecord& done,
                  const std::optional<BuildingDynamicModel>& expected) const;

    PlayerBuildings _rules;
    engine::Injected<GameStaticModel> _gameData;
    engine::Injected<GameDynamicModel> _data;
    engine::Injected<UserModel> _player;
    engine::Injected<UserController> _userController;
    engine::Injected<BuildingWarehouse> _buildings;
    engine::Injected<CallFactory> _calls;
    engine::Injected<ServerTimeController> _serverTime;
    engine::Injected<IMessageBusGlobalSubscriber> _globalBus;
    engine::Injected<IAnalyticsProvider> _analytics;
};

/// Finishes buildings when it is time, and tells the message bus of new and finished ones. It has to be enabled.
class BuildingsEventsDispatcher final : public engine::Object, public engine::Initializable, public engine::Tickable {
public:
    float checkCycle = 1; ///< seconds between two looks

    void Enable();
    void Disable() { _isEnabled = false; }
    bool IsEnabled() const { return _isEnabled; }

    void Initialize() override;
    void Tick() override;

private:
    struct BuildingStateNode {
        bool isBuilding = false;
        int level = -1;
    };
    void CheckForEvents();
    bool IsFinished(const Building& building, const BuildingStateNode& before);
    void Remember(const Building& building);

    std::map<std::string, BuildingStateNode> _buildingsStateHistory; // as they were at the last look
    float _timeElapsed = 0;
    bool _isInitialized = false;
    bool _isEnabled = false;
    engine::Injected<BuildingWarehouse> _buildings;
    engine::Injected<BuildingSystem> _buildingSystem;
    engine::Injected<IMessageBus> _messageBus;
};

} // namespace game::kit
