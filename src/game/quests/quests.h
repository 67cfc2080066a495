#pragma once

#include "engine/flow/flow.h"
#include "framework/gamedata/dynamic_records.h"
#include "game/city/city_events.h"

/// Tasks for the player, in groups. The server says which are open and gives the reward of each, once; how far the
/// player has come is measured here, by what the game counts, unless only the server knows that.
namespace game {

class CallFactory;
class GameDynamicModel;
class GameStaticModel;
class QuestController;
struct IQuestPersistentService;
struct QuestStaticModel;

/// What a quest gives of a resource.
int RewardOf(const QuestStaticModel& quest, std::string_view resource);

/// What a kind of goals is measured by. Bound under the name that the game data uses for it.
struct IGoalChecker {
    virtual ~IGoalChecker() = default;
    virtual int GetActualValue(std::string_view parameter) const = 0;
};

/// Whoever tells the player.
struct IQuestEventListener {
    virtual ~IQuestEventListener() = default;
    virtual void OnQuestGoalCompleted(const QuestController& quest, int goalIndex) = 0;
    /// The server has given its reward, wherever the player is by then.
    virtual void OnQuestRewarded(const QuestStaticModel& quest) = 0;
};

/// An open quest. It may become incomplete again when what it counts gets less.
class QuestController final : public engine::Object {
public:
    QuestController(const QuestDynamicModel& model, const QuestStaticModel& definition);

    const QuestDynamicModel& GetDynamicModel() const { return _model; }
    const QuestStaticModel& GetStaticModel() const { return _definition; }
    bool IsCompleted() const { return _model.is_completed; }
    /// Of all goals, 0 to 1.
    float MeanProgress() const;

    void RefreshProgressAll();
    /// Takes over what the server decides.
    void SyncWithServer(const QuestDynamicModel& model);
    void Save(IQuestPersistentService& saved) const;

private:
    /// Goes on with what is saved of it, or begins to count.
    void OnMade() override;
    void Take(const QuestDynamicModel& model);
    /// Tells whether the goal is reached.
    bool RefreshProgress(size_t goal);
    int GetActualAmount(size_t goal) const;

    QuestDynamicModel _model;
    const QuestStaticModel& _definition;
    engine::Injected<engine::Container> _checkers;
    engine::Injected<IQuestPersistentService> _saved;
    engine::MaybeInjected<IQuestEventListener> _listener;
};

class QuestGroupController final : public engine::Object {
public:
    explicit QuestGroupController(std::string id) : _id(std::move(id)) {}

    /// Those that are open, by id. One whose reward was claimed isn't there any more.
    const engine::OrderedMap<std::string, engine::Owned<QuestController>>& Quests() const { return _quests; }

    /// Its reward was given. False if that is known already.
    bool Close(const std::string& questId);
    void SyncWithServer();
    void Refresh();
    void Save(IQuestPersistentService& saved) const;

private:
    void OnMade() override { SyncWithServer(); }
    void Add(const std::string& questId);

    const std::string _id;
    engine::OrderedMap<std::string, engine::Owned<QuestController>> _quests;
    engine::Injected<GameStaticModel> _staticModel;
    engine::Injected<GameDynamicModel> _dynamicModel;
    engine::Injected<engine::Container> _container;
};

/// The groups that the player has. They last as long as the city that is played, whose counters they are measured by.
class QuestSystem final : public engine::Object, public CityPart<QuestSystem> {
public:
    /// To be called when the city's counters are there. Only these groups, or all of them.
    void Initialize(const std::optional<std::vector<std::string>>& groupIds = {});
    void Dispose();
    void OnCityReady(CityController&, const CitySaveModel*) override { Initialize(); }
    void OnCityLeft() override { Dispose(); }
    /// Not between two cities.
    bool IsInitialized() const { return _isInitialized; }

    /// Null if the player has none such.
    QuestGroupController* GetQuestGroup(std::string_view groupId) const;
    /// Asks the server for a quest's reward. False if it says no or doesn't answer: then it can be asked again.
    engine::Flow<bool> Claim(std::string groupId, std::string questId);
    /// Measures all goals anew, or those of one group.
    void RefreshAllGroups();
    void RefreshById(std::string_view groupId);
    void Save();

private:
    bool IsReadyTo(std::string_view what) const;

    bool _isInitialized = false;
    engine::OrderedMap<std::string, engine::Owned<QuestGroupController>> _groups;
    engine::Injected<GameDynamicModel> _dynamicModel;
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<IQuestPersistentService> _saved;
    engine::MaybeInjected<IQuestEventListener> _listener;
    engine::Injected<engine::Container> _container;
};

} // namespace game
