#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace engine {

/// A JSON document or a part of one. Objects keep the order of their members.
class Json {
public:
    using Array = std::vector<Json>;
    using Object = std::vector<std::pair<std::string, Json>>;

    Json() = default;
    Json(std::nullptr_t) {}
    Json(bool value) : _value(value) {}
    Json(int value) : _value(int64_t{value}) {}
    Json(int64_t value) : _value(value) {}
    Json(double value) : _value(value) {}
    Json(std::string value) : _value(std::move(value)) {}
    Json(std::string_view value) : _value(std::string(value)) {}
    Json(const char* value) : _value(std::string(value)) {}
    Json(Array value) : _value(std::move(value)) {}
    Json(Object value) : _value(std::move(value)) {}
    Json(const Json&) = default;
    Json(Json&&) noexcept = default;
    /// By value: in `save["best"] = save["score"]` the copy is made before a new member moves the others.
    Json& operator=(Json value) noexcept {
        _value = std::move(value._value);
        return *this;
    }

    /// Reads a text. One that is not JSON throws a JsonError that names line and reason.
    static Json Parse(std::string_view text);
    /// Compact; doubles in the shortest form that reads back the same, always with a point or an exponent. Infinities
    /// and NaN become texts, and bytes that are no letters U+FFFD: as they are they would make the document unreadable.
    std::string Write() const;

    bool IsNull() const { return Is<std::monostate>(); }
    /// 0 null, 1 truth value, 2 whole number, 3 number, 4 text, 5 array, 6 object
    size_t Kind() const { return _value.index(); }
    bool IsNumber() const { return Is<int64_t>() || Is<double>(); }
    template <class T>
    bool Is() const {
        return std::holds_alternative<T>(_value);
    }
    template <class T>
    const T* As() const {
        return std::get_if<T>(&_value);
    }
    template <class T>
    T* As() {
        return std::get_if<T>(&_value);
    }

    /// A member of an object, or null where there is none or this is no object.
    const Json* Find(std::string_view member) const;
    /// A member of an object, made if it is new. Turns null into an object. The reference is good until the next new
    /// member is made.
    Json& operator[](std::string_view member);
    /// Appends to an array. Turns null into an array.
    Json& Add(Json item);

    bool operator==(const Json&) const = default;

private:
    std::variant<std::monostate, bool, int64_t, double, std::string, Array, Object> _value;
};

/// A document a line, as files have them that grow by each change. Lines that a crash has spoiled are left out.
std::vector<Json> ParseLines(std::string_view text);

/// The text, or its beginning if it has more bytes than this. Letters stay whole.
std::string Shortened(std::string text, size_t maxBytes);

/// A document can't be read: `what()` leads from the outermost member to the value at fault. It quotes no more of the
/// document than a line of the log can hold.
class JsonError : public std::runtime_error {
public:
    explicit JsonError(const std::string& reason) : std::runtime_error(Shortened(reason, 300)) {}
    /// The same error, seen from one member further out.
    JsonError In(std::string_view member) const;

private:
    bool _hasPath = false;
};

} // namespace engine
