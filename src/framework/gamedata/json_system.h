#pragma once

#include "engine/base/object.h"
#include "engine/record/protected.h"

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
    /// A record of a type that is only known by its name.
    static std::unique_ptr<engine::Record> DeserializeObject(std::string_view type, std::string_view rawData) {
        std::unique_ptr<engine::Record> made = engine::RecordType::Make(type);
        engine::ReadText(rawData, *made);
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
                             engine::Fields::Mode::Merge);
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

// How documents hold what is neither record, number nor text.

using ScriptArrayConverter = engine::Codec<engine::Json::Array>;
using UnixDateTimeConverter = engine::Codec<engine::DateTime>;
template <class T>
using ProtectedValueJsonConverter = engine::Codec<engine::Protected<T>>;
using Vector2Converter = engine::Codec<glm::vec2>;
using Vector3Converter = engine::Codec<glm::vec3>;
using IntObservablePropertyConverter = engine::Codec<engine::Observable<int>>;
using StringObservablePropertyConverter = engine::Codec<engine::Observable<std::string>>;

template <class T>
using JsonCreationConverter = engine::JsonCreationConverter<T>;
template <class T>
using IJsonCreationConverter = JsonCreationConverter<T>;

} // namespace game
