#include "engine/text/content.h"

#include <fmt/format.h>

#include <cmath>
#include <set>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/parse.h"

namespace engine {
namespace {

std::set<std::string>& Reported() {
    static std::set<std::string> reported;
    return reported;
}

bool IsBlank(char c) {
    return c == ' ' || c == '\t' || c == '\r';
}

/// A comment starts with a # at the line's start or one that stands alone: inside a line #FFCC00 is a colour.
size_t CommentStart(std::string_view line) {
    bool quoted = false;
    bool first = true;
    for (size_t i = 0; i < line.size(); ++i) {
        if (line[i] == '"' && (i == 0 || line[i - 1] != '\\')) quoted = !quoted;
        if (!quoted && line[i] == '#') {
            const bool alone = (i == 0 || IsBlank(line[i - 1])) && (i + 1 == line.size() || IsBlank(line[i + 1]));
            if (first || alone) return i;
        }
        if (!IsBlank(line[i])) first = false;
    }
    return line.size();
}

std::optional<float> ToNumber(std::string_view word) {
    if (word.starts_with('+')) word.remove_prefix(1);
    constexpr float largest = 1e9f; // nobody means more, or "nan"
    const auto number = ParseNumber<float>(word);
    return number && std::abs(*number) <= largest ? number : std::nullopt;
}

} // namespace

ContentError::ContentError(std::string inFile, int inLine, std::string_view reason)
    : std::runtime_error(inLine > 0 ? fmt::format("{}:{}: {}", inFile, inLine, reason)
                                    : fmt::format("{}: {}", inFile, reason)),
      file(std::move(inFile)),
      line(inLine) {}

void ReportContent(const ContentError& error) {
    if (Reported().insert(error.what()).second) log::Error("{}", error.what());
}
int ReportedContentErrors() {
    return static_cast<int>(Reported().size());
}
void ForgetContentErrors() {
    Reported().clear();
}

Line::Line(std::shared_ptr<const std::string> file, int number, std::string_view text)
    : _file(std::move(file)), _number(number), _text(text) {
    size_t at = 0;
    while (at < _text.size() && IsBlank(_text[at])) ++at;
    _indent = static_cast<int>(at);
    while (at < _text.size()) {
        if (IsBlank(_text[at])) {
            ++at;
        } else if (_text[at] == '"') {
            Piece piece{{}, at++, true};
            while (at < _text.size() && _text[at] != '"') {
                if (_text[at] == '\\' && at + 1 < _text.size()) {
                    ++at;
                    piece.text += _text[at] == 'n' ? '\n' : _text[at];
                } else {
                    piece.text += _text[at];
                }
                ++at;
            }
            if (at == _text.size()) Fail("the closing quotation mark is missing");
            ++at;
            _words.push_back(std::move(piece));
        } else {
            const size_t start = at;
            bool quoted = false; // a word may hold a quoted text, as in Say("good morning")
            while (at < _text.size() && (quoted || !IsBlank(_text[at])))
                if (_text[at++] == '"') quoted = !quoted;
            if (quoted) Fail("the closing quotation mark is missing");
            _words.push_back({_text.substr(start, at - start), start, false});
        }
    }
}

bool Line::Take(std::string_view word) {
    if (AtEnd() || _words[_next].quoted || _words[_next].text != word) return false;
    ++_next;
    return true;
}

std::string_view Line::Word(std::string_view wanted) {
    if (AtEnd()) Fail(fmt::format("{} is missing", wanted));
    return _words[_next++].text;
}

float Line::Number(std::string_view wanted) {
    const std::string_view word = Word(wanted);
    const auto value = ToNumber(word);
    if (!value) Fail(fmt::format("{} has to be a number, not \"{}\"", wanted, word));
    return *value;
}

int Line::Integer(std::string_view wanted) {
    const std::string_view word = Peek();
    const float value = Number(wanted);
    if (value != std::trunc(value)) Fail(fmt::format("{} is not a whole number", wanted));
    return ParseNumber<int>(word).value_or(static_cast<int>(value)); // a float has only seven digits
}

std::optional<float> Line::MaybeNumber() {
    if (AtEnd() || _words[_next].quoted) return std::nullopt;
    const auto value = ToNumber(_words[_next].text);
    if (value) ++_next;
    return value;
}

std::string_view Line::Rest() const {
    return AtEnd() ? std::string_view() : std::string_view(_text).substr(_words[_next].at);
}

void Line::End() const {
    if (!AtEnd()) Fail(fmt::format("\"{}\" is not understood here", _words[_next].text));
}

void Line::Fail(std::string_view reason) const {
    throw ContentError(*_file, _number, reason);
}

std::vector<Line> ReadLines(std::string_view file, std::string_view text, int firstNumber) {
    std::vector<Line> lines;
    const auto name = std::make_shared<const std::string>(file);
    for (int number = firstNumber; !text.empty(); ++number) {
        const size_t end = text.find('\n');
        std::string_view line = text.substr(0, end);
        text.remove_prefix(end == std::string_view::npos ? text.size() : end + 1);
        line = line.substr(0, CommentStart(line));
        while (!line.empty() && IsBlank(line.back())) line.remove_suffix(1);
        if (!line.empty()) lines.emplace_back(name, number, line);
    }
    return lines;
}

std::vector<Line> ReadDataLines(const std::string& path) {
    const auto text = ReadDataFile(path);
    if (!text) throw ContentError(path, 0, "can't be read");
    std::vector<Line> lines = ReadLines(path, *text);
    if (lines.empty()) throw ContentError(path, 0, "there is nothing in it");
    return lines;
}

void ReadRows(const std::string& path, const std::function<void(Line&)>& read) {
    std::vector<Line> lines;
    try {
        lines = ReadDataLines(path);
    } catch (const ContentError& error) {
        ReportContent(error);
    }
    for (Line& line : lines) try {
            read(line);
        } catch (const ContentError& error) {
            ReportContent(error);
        }
}

} // namespace engine
