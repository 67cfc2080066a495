#pragma once

#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/date.h"
#include "engine/base/observable.h"
#include "engine/base/ordered_map.h"
#include "engine/record/enum_names.h"
#include "engine/record/json.h"

/// Records describe themselves once, by a List function that names each member as files name it:
///
///     struct Door : Record {
///         std::string name;
///         float width = 1.2f;
///         int guests = 0;
///         void List(Fields& f) override { f("name", name)("door_width", width)("guests", guests, OmitZero); }
///     };
///
/// The same list reads and writes game data, saves, server calls, templates and settings. Reading fills what exists in
/// place: members that the document doesn't name stay, a list grows, a map's named keys get new records.
///
/// Whole numbers beyond 2^53 are written, but can't be read again: keep seeds and hashes as texts.
namespace engine {

enum FieldFlags : unsigned {
    Plain = 0,
    Replace = 1,       ///< what the member holds is dropped before reading
    KeepOnNull = 2,    ///< a null in the document leaves the member as it is
    OmitZero = 4,      ///< not written while it is zero or empty: only for members that begin like that
    ReadOnly = 8,      ///< never written
    MergeRecords = 16, ///< a map's records that exist are merged with those of the document, not replaced
};

struct WriteOptions {
    /// Leaves out what is null or empty: few members can be null, so empty ones count as that. Only for records whose
    /// texts and lists begin empty: others would come back with their first content.
    bool omitNull = false;
    bool typeNames = true; ///< "$type" where a record's type differs from the declared one
};

/// How a type is read from JSON and written to it: `Read(const Json&, T&)` fills in place, `Write(const T&, options)`.
/// Specialise it for a type of your own that is no record.
template <class T>
struct Codec;

namespace detail {
/// All that is made anew for each type of member.
struct MemberType {
    bool neverNull;
    bool (*isZero)(const void* member);
    Json (*write)(const void* member, WriteOptions);
    void (*read)(const Json&, void* member);
    void (*merge)(const Json&, void* member); ///< null unless records can be merged
    void (*check)(const Json&, void* member); ///< changes nothing
    void (*clear)(void* member);              ///< null for what can only be filled in place
};
template <class T>
extern const MemberType memberType;
} // namespace detail

class Fields {
public:
    enum class Mode {
        Fill,
        Merge, ///< nulls don't count, and numbers and flags that the document leaves out become 0
        Check, ///< members stay as they are; what Fill would throw is thrown
    };
    /// Reads members from a JSON object.
    static Fields Reading(const Json& from, Mode mode = Mode::Fill) {
        Fields fields(&from, nullptr, nullptr, {});
        fields._mode = mode;
        return fields;
    }
    static Fields Writing(Json::Object& to, WriteOptions options) { return Fields(nullptr, &to, nullptr, options); }
    /// Only collects the names, in their order.
    static Fields Naming(std::vector<std::string_view>& names) { return Fields(nullptr, nullptr, &names, {}); }

    template <class T>
    Fields& operator()(const char* name, T& member, unsigned flags = Plain) {
        return Member(name, &member, detail::memberType<T>, flags);
    }

    /// Members hold what the document says. Not so while they are only checked.
    bool IsReading() const { return _from && _mode != Mode::Check; }
    /// The document names the first member after the second. For two that speak of the same thing.
    bool IsAfter(std::string_view name, std::string_view other) const;

private:
    Fields(const Json* from, Json::Object* to, std::vector<std::string_view>* names, WriteOptions options)
        : _from(from), _to(to), _names(names), _options(options) {}
    Fields& Member(const char* name, void* member, const detail::MemberType& type, unsigned flags);
    void ReadMember(const Json* value, void* member, const detail::MemberType& type, unsigned flags) const;

    const Json* _from;
    Json::Object* _to;
    std::vector<std::string_view>* _names;
    WriteOptions _options;
    Mode _mode = Mode::Fill;
};

/// A record whose own type may differ from the declared one. Registered types are named by "$type" in documents.
struct Record {
    virtual ~Record() = default;
    virtual void List(Fields&) {}
};

template <class T>
concept Listed = requires(T& record, Fields& fields) { record.List(fields); };

/// Makes a record type known by the name that "$type" gives it. Stands once beside the type's List function.
class RecordType {
public:
    template <class T>
    static RecordType Of(const char* name) {
        return RecordType(name, typeid(T), [] { return std::unique_ptr<Record>(new T()); });
    }
    RecordType(const char* name, const std::type_info& type, std::unique_ptr<Record> (*make)());
    /// A new record of the type that the document names; throws a JsonError if no such type is known.
    static std::unique_ptr<Record> Make(std::string_view name);
    /// Empty if the type was never registered.
    static std::string_view NameOf(const Record& record);
};

/// Makes the records of a type for which documents give no "$type": what needs services is made by whoever has them.
/// Works for as long as it lives; the last one made counts.
template <class T>
class JsonCreationConverter {
public:
    JsonCreationConverter() : _before(std::exchange(current, this)) {}
    JsonCreationConverter(const JsonCreationConverter&) = delete;
    virtual ~JsonCreationConverter() {
        JsonCreationConverter** held = &current;
        while (*held != this) held = &(*held)->_before;
        *held = _before;
    }
    /// A new one, still empty, for this object of a document.
    virtual std::unique_ptr<T> Create(const Json::Object& object) = 0;

    static inline JsonCreationConverter* current = nullptr;

private:
    JsonCreationConverter* _before;
};

/// Fills a record from an object, or from the words of an authored line (`width 2 name "Front door"`).
template <Listed T>
void Read(const Json& from, T& record, Fields::Mode mode = Fields::Mode::Fill);
/// Throws the error that Read would throw, and changes nothing.
template <Listed T>
void Check(const Json& from, T& record) {
    Read(from, record, Fields::Mode::Check);
}
/// Fills a record from a JSON text.
template <Listed T>
void ReadText(std::string_view text, T& record) {
    Read(Json::Parse(text), record);
}
template <class T>
Json Write(const T& value, WriteOptions options = {}) {
    return Codec<T>::Write(value, options);
}

// How it is done.

namespace detail {
[[noreturn]] void Expected(const char* kind, const Json& found);
/// Groups the words of a line by the names among them.
Json::Object ByName(const Json::Array& words, const std::vector<std::string_view>& names);
int64_t ToInteger(const Json& from, int64_t lowest, int64_t highest);
double ToNumber(const Json& from);
/// A float as the double that is written with the same digits: 0.1f becomes 0.1.
double Shortest(float value);
std::string KeyText(int64_t key);
void ReadRecord(const Json& from, void* record, const std::type_info& type, void (*list)(void* record, Fields&),
                Fields::Mode mode);
/// Zero, empty or none.
template <class T>
bool IsZero(const T& value) {
    if constexpr (requires(T list) { list.clear(); })
        return value.empty();
    else if constexpr (requires { value == T(); })
        return value == T();
    else
        return false;
}
/// The record that a map's value is or shares.
template <class T>
T& RecordIn(T& value) {
    return value;
}
template <class T>
T& RecordIn(std::shared_ptr<T>& value) {
    if (!value) value = std::make_shared<T>();
    return *value;
}
/// Types whose values can't be null.
template <class T>
inline constexpr bool neverNull = std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, DateTime>;
template <class T>
inline constexpr bool neverNull<Observable<T>> = neverNull<T>;

template <class T>
constexpr MemberType MemberTypeOf() {
    MemberType type{
        .neverNull = neverNull<T>,
        .isZero = [](const void* member) { return IsZero(*static_cast<const T*>(member)); },
        .write = [](const void* member,
                    WriteOptions options) { return Codec<T>::Write(*static_cast<const T*>(member), options); },
        .read = [](const Json& from, void* member) { Codec<T>::Read(from, *static_cast<T*>(member)); },
    };
    if constexpr (requires(const Json& from, T& member) { Codec<T>::Merge(from, member); })
        type.merge = [](const Json& from, void* member) { Codec<T>::Merge(from, *static_cast<T*>(member)); };
    if constexpr (std::is_default_constructible_v<T> && std::is_move_assignable_v<T>) {
        type.clear = [](void* member) { *static_cast<T*>(member) = T(); };
        type.check = [](const Json& from, void*) {
            T unused{};
            Codec<T>::Read(from, unused);
        };
    } else {
        type.check = [](const Json& from, void* member) { Check(from, *static_cast<T*>(member)); };
    }
    return type;
}
template <class T>
constexpr MemberType memberType = MemberTypeOf<T>();
} // namespace detail

template <Listed T>
void Read(const Json& from, T& record, Fields::Mode mode) {
    const auto list = [](void* record, Fields& fields) { static_cast<T*>(record)->List(fields); };
    detail::ReadRecord(from, &record, typeid(record), list, mode);
}

template <Listed T>
struct Codec<T> {
    static void Read(const Json& from, T& record) {
        if constexpr (std::is_default_constructible_v<T> && std::is_move_assignable_v<T>) {
            if (from.IsNull()) {
                record = T();
                return;
            }
        }
        engine::Read(from, record);
    }
    static Json Write(const T& record, WriteOptions options) {
        Json::Object members;
        Fields fields = Fields::Writing(members, options);
        const_cast<T&>(record).List(fields); // listing members for writing changes none
        return members;
    }
};

template <>
struct Codec<bool> {
    static void Read(const Json& from, bool& value) {
        const bool* flag = from.As<bool>();
        if (!flag) detail::Expected("true or false", from);
        value = *flag;
    }
    static Json Write(bool value, WriteOptions) { return value; }
};

template <std::integral T>
struct Codec<T> {
    static void Read(const Json& from, T& value) {
        using Limits = std::numeric_limits<T>;
        constexpr int64_t most = int64_t{1} << 53; // more isn't whole everywhere, and times would overflow when added
        constexpr bool isLong = sizeof(T) == 8;
        constexpr auto lowest = isLong && Limits::is_signed ? -most : static_cast<int64_t>(Limits::min());
        constexpr auto highest = isLong ? most : static_cast<int64_t>(Limits::max());
        value = static_cast<T>(detail::ToInteger(from, lowest, highest));
    }
    static Json Write(T value, WriteOptions) { return static_cast<int64_t>(value); }
};

template <std::floating_point T>
struct Codec<T> {
    static void Read(const Json& from, T& value) { value = static_cast<T>(detail::ToNumber(from)); }
    static Json Write(T value, WriteOptions) {
        if constexpr (std::is_same_v<T, float>) return detail::Shortest(value);
        return value;
    }
};

template <>
struct Codec<std::string> {
    static void Read(const Json& from, std::string& value) {
        if (from.IsNull()) {
            value.clear();
        } else if (const auto* text = from.As<std::string>()) {
            value = *text;
        } else if (from.IsNumber() || from.Is<bool>()) {
            value = from.Write();
        } else {
            detail::Expected("a text", from);
        }
    }
    static Json Write(const std::string& value, WriteOptions) { return value; }
};

/// Written as numbers, read from numbers and names.
template <class T>
    requires std::is_enum_v<T>
struct Codec<T> {
    static void Read(const Json& from, T& value) {
        if (const auto* name = from.As<std::string>()) {
            const auto found = EnumValue<T>(*name);
            if (!found) throw JsonError("there is no \"" + *name + "\"");
            value = *found;
        } else {
            value = static_cast<T>(detail::ToInteger(from, INT32_MIN, INT32_MAX));
        }
    }
    static Json Write(T value, WriteOptions) { return static_cast<int64_t>(value); }
};

template <>
struct Codec<Json> {
    static void Read(const Json& from, Json& value) { value = from; }
    static Json Write(const Json& value, WriteOptions) { return value; }
};

/// A list of anything is always replaced.
template <>
struct Codec<Json::Array> {
    static void Read(const Json& from, Json::Array& list) {
        const auto* items = from.As<Json::Array>();
        if (!items) detail::Expected("a list", from);
        list = *items;
    }
    static Json Write(const Json::Array& list, WriteOptions) { return list; }
};

/// Whole seconds since 1970; what is left of one is cut off.
template <>
struct Codec<DateTime> {
    static void Read(const Json& from, DateTime& date);
    static Json Write(DateTime date, WriteOptions);
};

template <class T>
struct Codec<std::optional<T>> {
    static void Read(const Json& from, std::optional<T>& value) {
        if (from.IsNull()) {
            value.reset();
            return;
        }
        if (!value) value.emplace();
        Codec<T>::Read(from, *value);
    }
    static Json Write(const std::optional<T>& value, WriteOptions options) {
        return value ? Codec<T>::Write(*value, options) : Json();
    }
};

/// A list gets the document's items after its own. A single value counts as a list of one.
template <class T>
struct Codec<std::vector<T>> {
    static void Read(const Json& from, std::vector<T>& list) {
        if (from.IsNull()) {
            list.clear();
            return;
        }
        const auto* items = from.As<Json::Array>();
        if (!items) {
            Add(from, list);
            return;
        }
        list.reserve(list.size() + items->size());
        for (size_t i = 0; i < items->size(); ++i) {
            try {
                Add((*items)[i], list);
            } catch (const JsonError& error) {
                throw error.In(detail::KeyText(static_cast<int64_t>(i)));
            }
        }
    }
    static Json Write(const std::vector<T>& list, WriteOptions options) {
        Json::Array items;
        items.reserve(list.size());
        for (const T& item : list) items.push_back(Codec<T>::Write(item, options));
        return items;
    }

private:
    static void Add(const Json& from, std::vector<T>& list) {
        T item{};
        Codec<T>::Read(from, item);
        list.push_back(std::move(item));
    }
};

/// A map gets each key of the document set and keeps the others. Keys may be texts, integers or enumerations.
template <class K, class V>
struct Codec<OrderedMap<K, V>> {
    static void Read(const Json& from, OrderedMap<K, V>& map) {
        if (from.IsNull())
            map.Clear();
        else
            ReadMembers(from, map, [](const K&, const Json&) { return false; });
    }
    /// Keeps the records that are there and merges them with those of the document. Null leaves one as it is.
    static void Merge(const Json& from, OrderedMap<K, V>& map)
        requires requires(V& value, Fields& fields) { detail::RecordIn(value).List(fields); }
    {
        if (from.IsNull()) return;
        ReadMembers(from, map, [&map](const K& key, const Json& member) {
            V* known = map.Find(key);
            if (known && !member.IsNull()) engine::Read(member, detail::RecordIn(*known), Fields::Mode::Merge);
            return known != nullptr;
        });
    }
    static Json Write(const OrderedMap<K, V>& map, WriteOptions options) {
        Json::Object members;
        for (const auto& [key, value] : map) members.emplace_back(Name(key), Codec<V>::Write(value, options));
        return members;
    }

private:
    template <class Update>
    static void ReadMembers(const Json& from, OrderedMap<K, V>& map, Update&& update) {
        const auto* members = from.As<Json::Object>();
        if (!members) detail::Expected("an object", from);
        for (const auto& [name, member] : *members) {
            try {
                const K key = Key(name);
                if (update(key, member)) continue;
                V value{};
                Codec<V>::Read(member, value);
                map.Set(key, std::move(value));
            } catch (const JsonError& error) {
                throw error.In(name);
            }
        }
    }
    static K Key(const std::string& name) {
        if constexpr (std::is_same_v<K, std::string>) {
            return name;
        } else {
            K key{};
            const bool isName = std::is_enum_v<K> && !name.empty() && name[0] > '9';
            Codec<K>::Read(isName ? Json(name) : Json::Parse(name), key);
            return key;
        }
    }
    static std::string Name(const K& key) {
        if constexpr (std::is_same_v<K, std::string>) {
            return key;
        } else {
            if constexpr (std::is_enum_v<K>)
                if (const std::string_view name = EnumName(key); !name.empty()) return std::string(name);
            return detail::KeyText(static_cast<int64_t>(key));
        }
    }
};

/// A record behind a pointer: null, or of the declared type, or of the one that "$type" names.
template <class P>
    requires requires(P p) { p.reset(); } && std::is_base_of_v<Record, typename P::element_type>
struct Codec<P> {
    using T = typename P::element_type;
    static void Read(const Json& from, P& pointer) {
        if (from.IsNull()) {
            pointer.reset();
            return;
        }
        if (auto* converter = JsonCreationConverter<T>::current) {
            const auto* members = from.As<Json::Object>();
            if (!members) detail::Expected("an object", from);
            pointer = P(converter->Create(*members).release());
            engine::Read(from, *pointer);
            return;
        }
        const Json* type = from.Find("$type");
        const std::string* name = type ? type->As<std::string>() : nullptr;
        if (name && (!pointer || RecordType::NameOf(*pointer) != *name)) {
            std::unique_ptr<Record> made = RecordType::Make(*name);
            T* fitting = dynamic_cast<T*>(made.get());
            if (!fitting) throw JsonError("a " + *name + " doesn't belong here");
            made.release();
            pointer = P(fitting);
        } else if (!pointer) {
            if constexpr (std::is_abstract_v<T>)
                throw JsonError("its $type is missing");
            else
                pointer = P(new T());
        }
        engine::Read(from, *pointer);
    }
    static Json Write(const P& pointer, WriteOptions options) {
        if (!pointer) return {};
        Json::Object members;
        if (options.typeNames && !JsonCreationConverter<T>::current && typeid(*pointer) != typeid(T)) {
            const std::string_view name = RecordType::NameOf(*pointer);
            if (name.empty()) throw JsonError("a record type without a name can't be written here");
            members.emplace_back("$type", name);
        }
        Fields fields = Fields::Writing(members, options);
        pointer->List(fields);
        return members;
    }
};

/// A plain record that several hold is read and written as if it stood here itself, so that all of them see the change.
/// A null is read as an empty record: use OmitZero for one that may be missing.
template <Listed T>
    requires(!std::is_base_of_v<Record, T>)
struct Codec<std::shared_ptr<T>> {
    static void Read(const Json& from, std::shared_ptr<T>& shared) { Codec<T>::Read(from, detail::RecordIn(shared)); }
    static Json Write(const std::shared_ptr<T>& shared, WriteOptions options) {
        return shared ? Codec<T>::Write(*shared, options) : Json();
    }
};

/// Reads into the observable that is there, so its listeners hear of it.
template <class T>
struct Codec<Observable<T>> {
    static void Read(const Json& from, Observable<T>& value) {
        T read{};
        Codec<T>::Read(from, read);
        value = std::move(read);
    }
    static Json Write(const Observable<T>& value, WriteOptions options) {
        return Codec<T>::Write(value.Get(), options);
    }
};

/// Written as {"x": 1.0, "y": 2.0}; read from that or from a list of numbers.
template <int N, class T>
struct Codec<glm::vec<N, T>> {
    static void Read(const Json& from, glm::vec<N, T>& vector) {
        if (const auto* items = from.As<Json::Array>()) {
            if (items->size() != N) throw JsonError(detail::KeyText(N) + " numbers expected");
            for (int i = 0; i < N; ++i) Codec<T>::Read((*items)[static_cast<size_t>(i)], vector[i]);
        } else if (from.Is<Json::Object>()) {
            for (int i = 0; i < N; ++i)
                if (const Json* part = from.Find(names[i])) Codec<T>::Read(*part, vector[i]);
        } else {
            detail::Expected("a vector", from);
        }
    }
    static Json Write(const glm::vec<N, T>& vector, WriteOptions options) {
        Json::Object members;
        for (int i = 0; i < N; ++i) members.emplace_back(names[i], Codec<T>::Write(vector[i], options));
        return members;
    }

private:
    static constexpr const char* names[] = {"x", "y", "z", "w"};
};

} // namespace engine
