#pragma once

#include "engine/base/object.h"
#include "engine/record/fields.h"

namespace game {

/// Reads and writes the program's own JSON. What a document means for a record is told in engine/record/fields.h; a
/// document that can't be read throws an engine::JsonError.
class JsonSystem final : public engine::Object {
public:
    template <class T>
    static T DeserializeObject(std::string_view rawData) {
        T made{};
        engine::Codec<T>::Read(engine::Json::Parse(rawData), made);
        return made;
    }
    /// Fills what exists, in place.
    template <class T>
    static void PopulateObject(std::string_view rawData, T& target) {
        engine::Codec<T>::Read(engine::Json::Parse(rawData), target);
    }
    /// Adds new records and updates those that are there, except with what is null or empty in the new one.
    template <class K, engine::Listed V>
    static void PopulateDictionary(engine::OrderedMap<K, V>& data, engine::OrderedMap<K, V> deserialized) {
        for (auto& [key, value] : deserialized) {
            if (V* known = data.Find(key))
                engine::Read(engine::Write(value, {.omitNull = true, .typeNames = false}), *known,
                             engine::Fields::Way::Merge);
            else
                data.Set(key, std::move(value));
        }
    }
    template <class T>
    static std::string SerializeObject(const T& data) {
        return engine::Write(data).Write();
    }
};
using IJsonSystem = JsonSystem;

} // namespace game
