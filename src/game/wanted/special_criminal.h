#pragma once

#include <set>

#include "engine/canvas/sprite.h"
#include "engine/flow/flow.h"
#include "game/people/criminal.h"

namespace game {

class CitySystem;
class MoneyService;
class QuestController;
class QuestGroupController;
class QuestSystem;
class QuillanGameStaticModel;
class SpecialCriminalController;
class SpecialCriminalEventsListener;
class ZoneCellController;
class ZonesSystem;
struct IAssetProvider;
struct ITimeService;
struct QuestStaticModel;
struct SpecialCriminalSaveModel;

/// The quests that lead to a wanted criminal, in the order of their group: the chain, which the player claims one by
/// one, and after it the arrest. What the server has rewarded has left the group.
class SpecialCriminalProgressSubController {
public:
    explicit SpecialCriminalProgressSubController(const SpecialCriminalController& criminal) : criminal(criminal) {}

    int QuestsCount() const; ///< of the chain; 0 without one
    int ClaimedQuestsCount() const;
    bool IsQuestClaimed(int index) const;
    bool IsQuestCompleted(int index) const; ///< or claimed
    /// The whole chain is claimed, and the arrest isn't. Not before the server has agreed to all of it.
    bool CanBeArrested() const {
        return _claimedNow.empty() && ClaimedQuestsCount() == QuestsCount() && GetArrestQuest() &&
               !IsQuestClaimed(QuestsCount());
    }

    /// Null if it is claimed, or there is none. The one after the chain is the arrest.
    QuestController* FindQuest(int index) const;
    QuestController* GetArrestQuest() const { return FindQuest(QuestsCount()); }
    /// What a quest brings of a resource, claimed or not.
    int CalculateReward(int index, std::string_view resource) const;

    /// Null if the server has none: then nobody gets any further until it has.
    QuestGroupController* QuestGroup() const;

private:
    friend SpecialCriminalController;
    const std::vector<std::string>& StaticIds() const;
    const QuestStaticModel* FindDefinition(int index) const;

    const SpecialCriminalController& criminal;
    std::set<int> _claimedNow; ///< the server is being asked for these
    engine::Injected<QuestSystem> _questSystem;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
};

/// Something that has to be done before somebody can be arrested.
struct ArrestStep {
    std::string counter; ///< the statistic that it is measured by
    int amount = 0, target = 0;
    bool isClaimed = false; ///< its reward
};

/// A wanted criminal. They are detected when the player comes close to them, revealed for money, and arrested when
/// their chain of quests is claimed; from then on they sit in a special cell. None of this is ever taken back.
class SpecialCriminalController : public CriminalController {
public:
    using CriminalController::CriminalController;

    SpecialCriminalProgressSubController progress{*this};

    const std::string& Id() const { return model.quillanStaticModel.id; }
    const SpecialCriminalStaticModel& StaticModel() const { return *_staticModel; }
    virtual bool IsDetected() const { return _isDetected; }
    virtual bool IsRevealed() const { return _isRevealed; }
    virtual bool IsArrested() const { return _isArrested; }
    /// It is the player's turn: there is money to reveal them, one of the first quests to claim, or an arrest to order.
    /// Don't ask this of a live event's criminals.
    bool IsWaiting(int firstQuests) const;

    /// What leads to their arrest, in order.
    virtual std::vector<ArrestStep> Steps() const;
    /// What the arrest brings of something: money, gems, or fragments of a card.
    virtual int GetArrestReward(std::string_view resource) const {
        return progress.CalculateReward(progress.QuestsCount(), resource);
    }

    void Detect() { _isDetected = true; }
    void Reveal() { _isRevealed = true; }
    /// The reward of a quest of the chain. Tells whether the server gives it. The quest has to be completed: the
    /// server doesn't check that.
    engine::Flow<bool> ClaimQuestReward(int index);
    /// They are arrested whatever the server says to it: the money comes in any case, the gems when it agrees.
    engine::Flow<> Arrest();

    /// The special cell where they sit or could. For somebody who is arrested one is built if all are full; else null.
    ZoneCellController* FindCellToArrest();
    engine::Sprite GetAvatar() const;
    /// In the game's language: TextOf("_TITLE") is the name by which they are known.
    std::string TextOf(std::string_view what) const;

    /// Detects them if they are due, and puts them where they belong: into their cell, or out of sight.
    void Refresh();

    SpecialCriminalSaveModel Save() const;
    void Load(const SpecialCriminalSaveModel& saveModel);

private:
    void OnMade() override;
    void SpawnInWorldInternal() override;
    bool IsSpecialCriminalDetected() const;
    /// The server has rewarded the arrest, or there is nothing to reward.
    bool IsArrestClaimed() const;
    /// Tells whether the server agrees.
    engine::Flow<bool> Claim(int index);

    const SpecialCriminalStaticModel* _staticModel = nullptr;
    bool _isDetected = false, _isRevealed = false, _isArrested = false;
    engine::Injected<SpecialCriminalEventsListener> _listener;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<GameplayStatisticsService> _statisticsService;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<QuestSystem> _questSystem;
    engine::Injected<ITimeService> _timeService;
    engine::Injected<IAssetProvider> _assetProvider;
};

} // namespace game
