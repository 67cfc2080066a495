#pragma once

#include <fmt/core.h>

#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/object.h"
#include "engine/base/parse.h"
#include "engine/record/enum_names.h"

namespace game::kit {

/// A name that a plain enumeration doesn't know.
class EnumBaseParseException : public std::invalid_argument {
    using invalid_argument::invalid_argument;
};

/// Base of enumerations whose values are objects:
///
///     class ItemType final : public EnumBaseType {
///     public:
///         using EnumBaseType::EnumBaseType;
///         static const ItemType NONE, CHEST;
///         static std::vector<const ItemType*> Members() { return {&NONE, &CHEST}; }
///         const ItemType& GetDefaultValue() const override { return NONE; }
///     };
class EnumBaseType {
public:
    /// Numbered across all enumerations together, in the order in which values are made.
    int Value;
    std::string Name;

    explicit EnumBaseType(std::string_view name);
    virtual ~EnumBaseType() = default;
    const std::string& ToString() const { return Name; }
    /// What a name counts as that the enumeration doesn't know.
    virtual const EnumBaseType& GetDefaultValue() const = 0;

    /// Sorts the highest value first and none last.
    int CompareTo(const EnumBaseType* other) const { return other ? other->Value - Value : -1; }
    bool Equals(const EnumBaseType* other) const { return other && *this == *other; }
    friend bool operator==(const EnumBaseType& a, const EnumBaseType& b) { return a.Value == b.Value; }

    /// The value of that name, whatever the case of its letters and the blanks around it. An unknown one is logged and
    /// gives the default. The values may be members of another class, U.
    template <class T, class U = T>
        requires std::is_base_of_v<EnumBaseType, T>
    static const T& Parse(std::string_view name) {
        name = engine::Trimmed(name);
        for (const T* member : U::Members())
            if (engine::detail::EqualIgnoringCase(member->Name, name)) return *member;
        LogUnknown(name, engine::TypeName<T>());
        return T("new").GetDefaultValue();
    }
    /// The same for a plain enumeration, where an unknown name is an error.
    template <class T>
        requires std::is_enum_v<T>
    static T Parse(std::string_view name) {
        const std::optional<T> value = engine::EnumValue<T>(engine::Trimmed(name));
        if (!value) throw EnumBaseParseException(fmt::format("{} is not a {}", name, engine::TypeName<T>()));
        return *value;
    }
    template <class T, class... U>
    static std::vector<T> Parse(const std::vector<std::string>& names) {
        std::vector<T> values;
        for (const std::string& name : names) values.push_back(Parse<T, U...>(std::string_view(name)));
        return values;
    }

private:
    static void LogUnknown(std::string_view name, std::string_view type);
};

} // namespace game::kit
