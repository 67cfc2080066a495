#pragma once

#include "engine/record/json.h"
#include "game/city/city_events.h"
#include "game/game_system.h"
#include "game/wanted/special_criminal.h"

namespace game {

class PeopleSystem;
struct IRotatingEventsService;

/// The wanted criminals of the city that is played.
class SpecialCriminalSystem final : public engine::Object,
                                    public CityPart<SpecialCriminalSystem>,
                                    public AfterMenus<SpecialCriminalSystem> {
public:
    /// Null if there is none of that id here.
    SpecialCriminalController* Find(std::string_view id) const;
    /// Those who pass, in the order of the game data.
    template <class Filter>
    std::vector<SpecialCriminalController*> FindAll(Filter&& filter) const {
        std::vector<SpecialCriminalController*> found;
        for (const auto& criminal : _criminals)
            if (criminal && filter(*criminal)) found.push_back(criminal.Get());
        return found;
    }
    std::vector<SpecialCriminalController*> All() const {
        return FindAll([](const auto&) { return true; });
    }

    /// Its quests are there already.
    void OnCityReady(CityController& city, const CitySaveModel* saved) override;
    void OnCityLeft() override;
    void OnLastMenuClosed() override;
    std::vector<SpecialCriminalSaveModel> Save() const;
    /// Measures all quests anew, detects who is due, and puts everybody where they belong. To be called when the player
    /// has built or bought something.
    void Refresh();

private:
    void OnMade() override;
    bool IsWantedIn(int cityLevel, const SpecialCriminalStaticModel& record) const;
    void Report(engine::Json& report);

    std::vector<engine::Ref<SpecialCriminalController>> _criminals;
    engine::Injected<PeopleSystem> _peopleSystem;
    engine::Injected<QuestSystem> _questSystem;
    engine::Injected<SpecialCriminalEventsListener> _listener;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
};

/// The film of an arrest.
struct IArrestCinematicService {
    virtual ~IArrestCinematicService() = default;
    /// Over when the city can be seen again.
    virtual engine::Flow<> PlayCinematic(std::string specialCriminalId) = 0;
};

} // namespace game
