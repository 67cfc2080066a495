#pragma once

#include "engine/canvas/sprite.h"
#include "engine/flow/flow.h"
#include "people/criminal.h"

namespace game {

class QuestController;
class QuestGroupController;
class QuestSystem;
class QuillanGameStaticModel;
class SpecialCriminalController;
class SpecialCriminalEventsListener;
class ZoneCellController;
struct IAssetProvider;
struct QuestGroupStaticModel;
struct QuestStaticModel;

/// The quests that lead to a wanted criminal, in the order of their group: the chain, which the player claims one by one,
/// and after it the arrest. What the server has rewarded has left the group.
class SpecialCriminalProgressSubController {
public:
    explicit SpecialCriminalProgressSubController(const SpecialCriminalController& criminal) : criminal(criminal) {}

    int QuestsCount() const; ///< of the chain
    int ClaimedQuestsCount() const;
    bool IsQuestClaimed(int index) const;
    bool IsQuestCompleted(int index) const; ///< or claimed
    /// The whole chain is claimed.
    bool CanBeArrested() const;

    /// Null if it is claimed, or there is none. After the chain comes the arrest.
    QuestController* FindQuest(int index) const;
    QuestController* GetArrestQuest() const { return FindQuest(QuestsCount()); }
    /// Its place in the chain, by the id in the game data; -1 if it isn't there.
    int FindIndexOfQuest(std::string_view staticId) const;

    /// What a quest brings of a resource, claimed or not.
    int CalculateReward(int index, std::string_view resource) const;

private:
    friend SpecialCriminalController;
    const QuestGroupStaticModel* GroupRecord() const;
    /// Null if the server doesn't know it.
    QuestGroupController* QuestGroup() const;
    std::string_view FindStaticIdOfQuest(int index) const;

    const SpecialCriminalController& criminal;
    std::vector<std::string> _claimedNow; ///< the server is still being asked
    engine::Injected<QuestSystem> _questSystem;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
};

/// A wanted criminal. They are detected when the player comes close to them, revealed for money, and arrested when their
/// chain of quests is claimed; from then on they sit in a special cell. None of this is ever taken back.
class SpecialCriminalController : public CriminalController {
public:
    using CriminalController::CriminalController;

    SpecialCriminalProgressSubController progress{*this};

    const std::string& Id() const { return model.quillanStaticModel.id; }
    const SpecialCriminalStaticModel& StaticModel() const { return *_staticModel; }
    virtual bool IsDetected() const { return _state.isDetected; }
    virtual bool IsRevealed() const { return _state.isRevealed; }
    virtual bool IsArrested() const { return _state.isArrested; }
    /// Who hasn't been detected isn't known to the player at all.
    bool IsKnown() const { return IsDetected() || IsRevealed() || IsArrested(); }

    void Detect() { _state.isDetected = true; }
    void Reveal() { _state.isRevealed = true; }
    /// The reward of a quest of the chain. Over when the answer has been shown.
    engine::Flow<> ClaimQuestReward(int index);
    /// They are arrested whatever the server says to it; the money comes at once, and the gems once it agrees.
    engine::Flow<> Arrest();

    /// A special cell with room. For somebody who is arrested already one is built where there is none; else null.
    ZoneCellController* FindCellToArrest() const;
    /// With the arrest.
    int GetArrestMoneyReward() const { return progress.CalculateReward(progress.QuestsCount(), "money"); }
    engine::Sprite GetAvatar() const;

    /// Detects them if they are due, and puts them where they belong: into a cell, or out of sight.
    void Refresh();

    SpecialCriminalSaveModel Save() const;
    void Load(const SpecialCriminalSaveModel& saveModel);

private:
    void OnMade() override;
    void SpawnInWorldInternal() override;
    bool ShouldBeDetected() const;
    engine::Flow<const QuestStaticModel*> Claim(int index);

    const SpecialCriminalStaticModel* _staticModel = nullptr;
    SpecialCriminalSaveModel _state;
    engine::Injected<SpecialCriminalEventsListener> _listener;
    engine::Injected<IAssetProvider> _assetProvider;
};

} // namespace game
