#include "engine/record/fields.h"

#include <fmt/format.h>

#include <cctype>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <map>
#include <typeindex>

#include "engine/base/parse.h"

namespace engine {
namespace {

struct KnownType {
    std::string name;
    std::unique_ptr<Record> (*make)();
};

std::map<std::type_index, KnownType>& KnownTypes() {
    static std::map<std::type_index, KnownType> types;
    return types;
}

/// Null, or an empty text, list or object.
bool IsNone(const Json& value) {
    const auto* text = value.As<std::string>();
    const auto* items = value.As<Json::Array>();
    const auto* members = value.As<Json::Object>();
    return value.IsNull() || (text && text->empty()) || (items && items->empty()) || (members && members->empty());
}

/// Throws if the document names another type than this one.
void CheckType(const Json::Object& members, const std::type_info& type) {
    if (members.empty() || members[0].first != "$type") return;
    const auto own = KnownTypes().find(type);
    if (own == KnownTypes().end() || members[0].second != Json(own->second.name))
        throw JsonError(members[0].second.Write() + " is not the type that belongs here");
}

} // namespace

Fields& Fields::Member(const char* name, void* member, const detail::MemberType& type, unsigned flags) {
    if (_names) {
        _names->push_back(name);
    } else if (_to) {
        if (flags & ReadOnly) return *this;
        if ((flags & OmitZero) && type.isZero(member)) return *this;
        Json value = type.write(member, _options);
        if (!_options.omitNull || !IsNone(value)) _to->emplace_back(name, std::move(value));
    } else {
        try {
            ReadMember(_from->Find(name), member, type, flags);
        } catch (const JsonError& error) {
            throw error.In(name);
        }
    }
    return *this;
}

void Fields::ReadMember(const Json* value, void* member, const detail::MemberType& type, unsigned flags) const {
    if (_mode == Mode::Merge && (!value || value->IsNull())) {
        if (type.neverNull) type.clear(member);
        return;
    }
    if (!value || (value->IsNull() && (flags & KeepOnNull))) return;
    if (_mode == Mode::Check) return type.check(*value, member);
    if ((flags & Replace) && type.clear) type.clear(member);
    const bool isMerged = (flags & MergeRecords) && type.merge;
    (isMerged ? type.merge : type.read)(*value, member);
}

bool Fields::IsAfter(std::string_view name, std::string_view other) const {
    // In one list of members the later one has the higher address.
    return _from && std::greater<>()(_from->Find(name), _from->Find(other));
}

RecordType::RecordType(const char* name, const std::type_info& type, std::unique_ptr<Record> (*make)()) {
    KnownTypes()[type] = {name, make};
}

std::unique_ptr<Record> RecordType::Make(std::string_view name) {
    for (const auto& [type, known] : KnownTypes())
        if (known.name == name) return known.make();
    throw JsonError(fmt::format("there is no type \"{}\"", name));
}

std::string_view RecordType::NameOf(const Record& record) {
    const auto found = KnownTypes().find(typeid(record));
    return found == KnownTypes().end() ? std::string_view() : std::string_view(found->second.name);
}

namespace detail {

void ReadRecord(const Json& from, void* record, const std::type_info& type, void (*list)(void* record, Fields&),
                Fields::Mode mode) {
    if (const auto* words = from.As<Json::Array>()) {
        std::vector<std::string_view> names;
        Fields naming = Fields::Naming(names);
        list(record, naming);
        return ReadRecord(ByName(*words, names), record, type, list, mode);
    }
    const auto* members = from.As<Json::Object>();
    if (!members) Expected("an object", from);
    CheckType(*members, type);
    Fields fields = Fields::Reading(from, mode);
    list(record, fields);
}

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

void Expected(const char* kind, const Json& found) {
    throw JsonError(fmt::format("{} expected, not {}", kind, Shortened(found.Write(), 40)));
}

Json::Object ByName(const Json::Array& words, const std::vector<std::string_view>& names) {
    Json::Object members;
    Json::Array* values = nullptr;
    for (const Json& word : words) {
        const auto* text = word.As<std::string>();
        // A word straight after a name is its value, whatever it says.
        const bool isName =
            text && (!values || !values->empty()) && std::find(names.begin(), names.end(), *text) != names.end();
        if (isName) {
            members.emplace_back(*text, Json::Array());
            values = members.back().second.As<Json::Array>();
        } else if (values) {
            values->push_back(word);
        } else {
            throw JsonError(fmt::format("\"{}\" is not known here", text ? *text : word.Write()));
        }
    }
    for (auto& [name, value] : members) {
        auto& list = *value.As<Json::Array>();
        if (list.empty()) throw JsonError(fmt::format("{} has no value", name));
        if (list.size() > 1 || list[0].Is<Json::Array>()) continue;
        Json only = std::move(list[0]);
        value = std::move(only);
    }
    return members;
}

int64_t ToInteger(const Json& from, int64_t lowest, int64_t highest) {
    std::optional<int64_t> value;
    if (const auto* integer = from.As<int64_t>()) {
        value = *integer;
    } else if (const auto* number = from.As<double>()) {
        if (std::abs(*number) < 9e18) value = std::llround(*number);
    } else if (const auto* text = from.As<std::string>()) {
        value = ParseNumber<int64_t>(*text);
    }
    if (!value) Expected("a whole number", from);
    if (*value < lowest || *value > highest) throw JsonError(fmt::format("{} is out of range", *value));
    return *value;
}

double ToNumber(const Json& from) {
    if (const auto* integer = from.As<int64_t>()) return static_cast<double>(*integer);
    if (const auto* number = from.As<double>()) return *number;
    const auto* text = from.As<std::string>();
    const auto value = text ? ParseNumber<double>(*text) : std::nullopt; // reads "Infinity" and "NaN", too
    if (!value) Expected("a number", from);
    return *value;
}

double Shortest(float value) {
    if (!std::isfinite(value)) return value;
    char text[32];
    const char* end = std::to_chars(text, text + sizeof text, value).ptr;
    return *ParseNumber<double>({text, end});
}

std::string KeyText(int64_t key) {
    return std::to_string(key);
}

} // namespace detail

void Codec<DateTime>::Read(const Json& from, DateTime& date) {
    static constexpr const char* kinds[] = {"Null",   "Boolean",    "Integer",    "Float",
                                            "String", "StartArray", "StartObject"};
    const auto* seconds = from.As<int64_t>();
    if (!seconds)
        throw JsonError(fmt::format("Unexpected token parsing date. Expected Integer, got {}.", kinds[from.Kind()]));
    constexpr int64_t endOfYear9999 = 253402300799;
    if (*seconds < -endOfYear9999 || *seconds > endOfYear9999)
        throw JsonError(fmt::format("{} is out of range", *seconds));
    date = DateTime(std::chrono::seconds(*seconds));
}

Json Codec<DateTime>::Write(DateTime date, WriteOptions) {
    if (date < DateTime()) throw JsonError("Unix epoc starts January 1st, 1970");
    return int64_t{std::chrono::duration_cast<std::chrono::seconds>(date.time_since_epoch()).count()};
}

} // namespace engine
