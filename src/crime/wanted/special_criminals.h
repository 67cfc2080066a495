#pragma once

#include "engine/flow/flow.h"
#include "engine/inject/container.h"
#include "engine/record/json.h"
#include "game/save/city_records.h"

namespace game {

class PeopleSystem;
class QuestSystem;
class QuillanGameStaticModel;
class SpecialCriminalController;

/// The wanted criminals of the city that is played.
class SpecialCriminalSystem final : public engine::Object {
public:
    /// In the order of the game data.
    const std::vector<engine::Ref<SpecialCriminalController>>& Criminals() const { return _criminals; }
    /// Null if there is none of that id here.
    SpecialCriminalController* Find(std::string_view id) const;

    /// A city is entered; the quests are there.
    void Initialize(int cityLevel, const std::vector<SpecialCriminalSaveModel>& saved);
    /// It is left.
    void Dispose();
    std::vector<SpecialCriminalSaveModel> Save() const;
    /// Counts all quests anew, detects who is due, and puts everybody where they belong. To be called when the player has
    /// built or bought something, or has closed the last menu.
    void Refresh();

private:
    void OnMade() override;
    void Report(engine::Json& report);

    std::vector<engine::Ref<SpecialCriminalController>> _criminals;
    engine::Injected<PeopleSystem> _peopleSystem;
    engine::Injected<QuestSystem> _questSystem;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
};

/// The film of an arrest.
struct IArrestCinematicService {
    virtual ~IArrestCinematicService() = default;
    /// Over when the city can be seen again.
    virtual engine::Flow<> PlayCinematic(std::string specialCriminalId) = 0;
};

} // namespace game
