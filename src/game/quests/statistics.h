#pragma once

#include "engine/inject/container.h"
#include "game/city/city_events.h"
#include "game/save/city_records.h"

namespace game {

/// A counter was set.
struct StatisticBusEvent : IMessageBusEvent {};

/// Named counters of the city that is played. What was never counted is 0. Integers, doubles and floats have names of
/// their own: the same one may stand for three numbers.
class StatisticsSystem final : public engine::Object, public CityPart<StatisticsSystem> {
public:
    /// Goes on with what a city has saved.
    void Load(const StatisticsSaveModel& saved) { _values = saved; }
    const StatisticsSaveModel& Save() const { return _values; }
    void Clear() { _values = {}; }
    void OnCityReady(CityController&, const CitySaveModel* saved) override {
        if (!saved) Clear(); // else they are loaded already: its zones needed them
    }
    void OnCityLeft() override { Clear(); }

    int GetInt(std::string_view id) const { return Get(_values.intValues, id); }
    double GetDouble(std::string_view id) const { return Get(_values.doubleValues, id); }
    float GetFloat(std::string_view id) const { return Get(_values.floatValues, id); }
    void SetInt(std::string_view id, int value) { Set(_values.intValues, id, value); }
    void SetDouble(std::string_view id, double value) { Set(_values.doubleValues, id, value); }
    void SetFloat(std::string_view id, float value) { Set(_values.floatValues, id, value); }
    void AddInt(std::string_view id, int value) { SetInt(id, GetInt(id) + value); }
    void AddDouble(std::string_view id, double value) { SetDouble(id, GetDouble(id) + value); }
    void AddFloat(std::string_view id, float value) { SetFloat(id, GetFloat(id) + value); }

private:
    template <class T>
    using Values = engine::OrderedMap<std::string, T>;

    template <class T>
    static T Get(const Values<T>& values, std::string_view id) {
        const T* value = values.Find(id);
        return value ? *value : T();
    }
    template <class T>
    void Set(Values<T>& values, std::string_view id, T value) {
        values.Set(std::string(id), value);
        OnValueChanged(id, value);
    }
    void OnValueChanged(std::string_view id, double value);

    StatisticsSaveModel _values;
    engine::MaybeInjected<IMessageBus> _messageBus;
};

} // namespace game
