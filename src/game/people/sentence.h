#pragma once

#include "engine/inject/container.h"

namespace game {

class CriminalController;
class GameplayStatisticsService;
class PeopleSystem;
class ZoneCellController;

/// The time that a criminal has to sit. It passes in a cell only, by the game's clock; durations are hour × 100 +
/// minute.
class CriminalSentenceSubController {
public:
    explicit CriminalSentenceSubController(CriminalController& criminal) : criminal(criminal) {}

    /// Null outside.
    ZoneCellController* Cell() const { return _cell.Get(); }
    int SentenceRemainingGameTime() const { return _sentenceRemainingGameTime; }
    bool IsSentenced() const { return _isSentenced; }
    bool HasFinished() const { return _hasFinished; }

    /// Counts as a solved case, unless they were sentenced before.
    void AssignCell(ZoneCellController& cell);
    void FreeCell();

    /// All of it, or what is left of one that was interrupted.
    void StartSentence();
    /// The cell is free, and the machine hears of it. Nothing happens if none is running.
    void FinishSentence();
    void AdvanceSentenceTime(int unifiedDuration);
    void OnGameMinuteElapsed();

    void Load(int sentenceRemainingTime) { _sentenceRemainingGameTime = sentenceRemainingTime; }

private:
    CriminalController& criminal;
    engine::Ref<ZoneCellController> _cell;
    int _sentenceRemainingGameTime = 0;
    bool _isSentenced = false;
    bool _hasFinished = false;
    engine::Injected<GameplayStatisticsService> _statisticsService;
};

/// For everybody who sits.
void PassMinuteOfSentences(const PeopleSystem& people);

} // namespace game
