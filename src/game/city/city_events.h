#pragma once

#include "framework/message_bus.h"

/// What the rest of the game does when a city comes, changes and goes.
namespace game {

class CityController;
struct CitySaveModel;
struct ICameraService;

/// Lives with a city. It is bound as its interface and as this, and stands in the lists of city_events.cpp:
///
///     class QuestSystem final : public Object, public CityPart<QuestSystem>
template <class Service>
struct CityPart {
    virtual ~CityPart() = default;
    /// The city stands, with all its zones. For a new one, saved is null.
    virtual void OnCityReady(CityController& /*city*/, const CitySaveModel* /*saved*/) {}
    virtual void OnCityLeft() {}
};

// For the message bus

/// Everybody is there; the HUD tells of this city from now on.
struct CityShownEvent : IMessageBusEvent {
    CityController* city = nullptr;
};
struct CityProgressEvent : IMessageBusEvent {
    float progress = 0; ///< from 0 to 1
};

/// Says in which order all who live with a city come and go.
class CityEventsListener final : public engine::Object {
public:
    void OnCitySceneLoaded(CityController& city);
    void OnCityReady(CityController& city, const CitySaveModel* saved);
    void OnCityProgressChanged(CityController& city);
    void OnCityReadyToUnload(CityController& city);

private:
    engine::Injected<engine::Container> _container;
    engine::Injected<ICameraService> _cameraService;
    engine::Injected<IMessageBus> _messageBus;
};

} // namespace game
