#pragma once

namespace game {

class CityController;
class RotatingEventController;
struct ISaveService;
struct RotatingEventSaveModel;

/// The live event, as the rest of the game asks for it. One at a time, and only for players who know the lessons.
struct IRotatingEventsService {
    virtual ~IRotatingEventsService() = default;
    /// The planned one, be it to come, under way or over; null if there is none. It may not be for this player yet.
    virtual const RotatingEventController* CurrentEvent() const = 0;
    /// There is one for this player.
    virtual bool HasEvent() const = 0;
    /// And it is under way.
    virtual bool IsEventActive() const = 0;
    /// The player is there, and it is almost over: nobody offers them anything any more for a video or for gems.
    virtual bool IsTooLateHere() const = 0;
    virtual bool HasEventMasterKey() const = 0;
    /// The player has its key, which doubles what is done in its city, and helps nowhere else.
    bool KeyWorksIn(const CityController& city) const;

    // The saved game

    virtual RotatingEventSaveModel Save() const = 0;
    /// Call it once a game is loaded, before its city is chosen: from then on it holds what belongs to this event.
    virtual void Load(ISaveService& saves) = 0;
    /// Whoever was left in the city of an event that is over by now finds themselves at home, and is told why.
    virtual void OnBroughtHome() = 0;
};

} // namespace game
