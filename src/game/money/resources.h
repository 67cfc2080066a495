#pragma once

#include "game/city/city_events.h"

/// Energy and tech: built zones provide room for them, and built zones use it.
namespace game {

class ZoneQuillanModel;
class ZonesSystem;

/// They were counted anew.
struct EnergyBusEvent : IMessageBusEvent {
    int used = 0, capacity = 0;
};
struct TechBusEvent : IMessageBusEvent {
    int used = 0, capacity = 0;
};

/// One of the two. Its numbers are those of the last refresh.
class ResourceService : public engine::Object {
public:
    int ResourcesUsed() const { return _used; } ///< never more than there is
    int ResourcesCapacity() const { return _capacity; }
    /// Whether so much more can be used. An amount below 0 always fits.
    bool HasEnough(int added) const { return _capacity >= _used + added; }

    /// Counts all zones anew. To be called when one was built and when a city was loaded.
    void RefreshData();

protected:
    /// What makes the difference between the two.
    struct Kind {
        int (ZoneQuillanModel::*generated)(int level) const;
        int (ZoneQuillanModel::*consumed)(int level) const;
        void (*tell)(IMessageBus& bus, int used, int capacity);
    };
    explicit ResourceService(const Kind& kind) : _kind(kind) {}

private:
    const Kind _kind;
    int _used = 0, _capacity = 0;

    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<IMessageBus> _messageBus;
};

class EnergyService final : public ResourceService, public CityPart<EnergyService> {
public:
    EnergyService();
    void OnCityReady(CityController&, const CitySaveModel*) override { RefreshData(); }
};

class TechService final : public ResourceService, public CityPart<TechService> {
public:
    TechService();
    void OnCityReady(CityController&, const CitySaveModel*) override { RefreshData(); }
};

} // namespace game
