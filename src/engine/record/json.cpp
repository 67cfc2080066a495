#include "engine/record/json.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/base/log.h"
#include "engine/base/parse.h"

namespace engine {
namespace {

/// Builds our values straight from the library's reader.
class Builder {
public:
    explicit Builder(Json& root) : _slots{&root} {}

    bool null() { return Put(Json()); }
    bool boolean(bool value) { return Put(value); }
    bool number_integer(int64_t value) { return Put(value); }
    bool number_unsigned(uint64_t value) {
        return value <= INT64_MAX ? Put(static_cast<int64_t>(value)) : Put(static_cast<double>(value));
    }
    bool number_float(double value, const std::string&) { return Put(value); }
    bool string(std::string& value) { return Put(std::move(value)); }
    bool binary(std::vector<uint8_t>&) { return false; }
    bool start_object(size_t) { return Open(Json::Object()); }
    bool end_object() { return Close(); }
    bool start_array(size_t) { return Open(Json::Array()); }
    bool end_array() { return Close(); }
    bool key(std::string& name) {
        auto& members = *_open.back()->As<Json::Object>();
        members.emplace_back(std::move(name), Json());
        _slots.back() = &members.back().second;
        return true;
    }
    bool parse_error(size_t position, const std::string&, const nlohmann::detail::exception& error) {
        failedAt = position;
        reason = error.what();
        return false;
    }

    size_t failedAt = 0;
    std::string reason;

private:
    bool Put(Json value) {
        Target() = std::move(value);
        return true;
    }
    bool Open(Json container) {
        if (_open.size() == deepest) {
            reason = "nested too deeply";
            return false;
        }
        Json& target = Target();
        target = std::move(container);
        _open.push_back(&target);
        _slots.push_back(nullptr);
        return true;
    }
    bool Close() {
        _open.pop_back();
        _slots.pop_back();
        return true;
    }
    Json& Target() {
        if (!_open.empty() && _open.back()->Is<Json::Array>()) return _open.back()->Add(Json());
        return *_slots.back();
    }

    static constexpr size_t deepest = 200; // values are freed by recursion

    std::vector<Json*> _open;  // containers under way; an element's address holds while it is the last one
    std::vector<Json*> _slots; // where the next value goes, for each of them and the root
};

/// How many bytes the text's first letter has in UTF-8; 0 if it begins with none.
size_t LetterSize(std::string_view text) {
    const auto byte = [text](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
    const unsigned first = byte(0), second = byte(1);
    if (first < 0x80) return 1;
    // Some second bytes would spell a letter longer than need be, half a pair of UTF-16, or what is beyond Unicode.
    const unsigned lowest = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
    const unsigned highest = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
    if (first < 0xC2 || first > 0xF4 || second < lowest || second > highest) return 0;
    const size_t size = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    for (size_t i = 2; i < size; ++i)
        if ((byte(i) & 0xC0) != 0x80) return 0;
    return size;
}

void WriteText(std::string_view text, std::string& out) {
    out += '"';
    for (size_t at = 0; at < text.size(); ++at) {
        const char c = text[at];
        switch (c) {
            case '"':
                out += "\\\"";
                break;
            case '\\':
                out += "\\\\";
                break;
            case '\n':
                out += "\\n";
                break;
            case '\r':
                out += "\\r";
                break;
            case '\t':
                out += "\\t";
                break;
            default:
                if (static_cast<unsigned char>(c) < 0x20) {
                    fmt::format_to(std::back_inserter(out), "\\u{:04x}", static_cast<unsigned>(c));
                } else if (const size_t size = LetterSize(text.substr(at)); size > 0) {
                    out += text.substr(at, size);
                    at += size - 1;
                } else {
                    out += "\uFFFD";
                }
        }
    }
    out += '"';
}

void WriteDouble(double value, std::string& out) {
    if (!std::isfinite(value)) {
        out += std::isnan(value) ? "\"NaN\"" : value > 0 ? "\"Infinity\"" : "\"-Infinity\"";
        return;
    }
    char text[32];
    const std::string_view written(text, std::to_chars(text, text + sizeof text, value).ptr);
    out += written;
    if (written.find_first_of(".e") == std::string_view::npos) out += ".0";
}

void WriteValue(const Json& value, std::string& out) {
    if (auto* flag = value.As<bool>()) {
        out += *flag ? "true" : "false";
    } else if (auto* integer = value.As<int64_t>()) {
        fmt::format_to(std::back_inserter(out), "{}", *integer);
    } else if (auto* number = value.As<double>()) {
        WriteDouble(*number, out);
    } else if (auto* text = value.As<std::string>()) {
        WriteText(*text, out);
    } else if (auto* items = value.As<Json::Array>()) {
        out += '[';
        for (auto& item : *items) {
            if (&item != items->data()) out += ',';
            WriteValue(item, out);
        }
        out += ']';
    } else if (auto* members = value.As<Json::Object>()) {
        out += '{';
        for (auto& member : *members) {
            if (&member != members->data()) out += ',';
            WriteText(member.first, out);
            out += ':';
            WriteValue(member.second, out);
        }
        out += '}';
    } else {
        out += "null";
    }
}

} // namespace

Json Json::Parse(std::string_view text) {
    Json root;
    Builder builder(root);
    if (!nlohmann::json::sax_parse(text, &builder)) {
        const auto line = 1 + std::count(text.begin(), text.begin() + std::min(builder.failedAt, text.size()), '\n');
        // "[json.exception.parse_error.101] parse error at line 1, column 5: …" — the reason is what follows
        const size_t colon = builder.reason.find(": ");
        throw JsonError(fmt::format("line {}: {}", line,
                                    colon == std::string::npos ? builder.reason : builder.reason.substr(colon + 2)));
    }
    return root;
}

std::vector<Json> ParseLines(std::string_view text) {
    std::vector<Json> documents;
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find('\n', start), text.size());
        const std::string_view line = text.substr(start, end - start);
        start = end + 1;
        if (line.empty()) continue;
        try {
            documents.push_back(Json::Parse(line));
        } catch (const JsonError&) {
            log::Warning("a damaged line of a saved file is left out");
        }
    }
    return documents;
}

std::string Json::Write() const {
    std::string out;
    WriteValue(*this, out);
    return out;
}

const Json* Json::Find(std::string_view member) const {
    const auto* members = As<Object>();
    if (!members) return nullptr;
    // From the end: of two members with one name the last one counts.
    for (auto at = members->rbegin(); at != members->rend(); ++at)
        if (at->first == member) return &at->second;
    return nullptr;
}

Json& Json::operator[](std::string_view member) {
    if (const Json* found = Find(member)) return const_cast<Json&>(*found);
    if (IsNull()) _value = Object();
    auto& members = std::get<Object>(_value);
    members.emplace_back(member, Json());
    return members.back().second;
}

Json& Json::Add(Json item) {
    if (IsNull()) _value = Array();
    auto& items = std::get<Array>(_value);
    items.push_back(std::move(item));
    return items.back();
}

std::string Shortened(std::string text, size_t maxBytes) {
    if (text.size() <= maxBytes) return text;
    while (maxBytes > 0 && IsContinuationByte(text[maxBytes])) --maxBytes;
    text.resize(maxBytes);
    return text + "…";
}

JsonError JsonError::In(std::string_view member) const {
    JsonError outer(fmt::format("{}{}{}", member, _hasPath ? "." : ": ", what()));
    outer._hasPath = true;
    return outer;
}

} // namespace engine
