#include "engine/record/settings.h"

#include <fmt/format.h>

#include <cmath>

#include "engine/base/parse.h"

namespace engine {
namespace {

Json ToValue(Line& line) {
    const bool isQuoted = line.NextIsQuoted();
    const std::string_view word = line.Word("a value");
    if (isQuoted) return word;
    if (const auto whole = ParseNumber<int64_t>(word)) return *whole;
    if (const auto number = ParseNumber<double>(word)) {
        if (!std::isfinite(*number)) line.Fail(fmt::format("{} is not a number", word));
        return *number;
    }
    if (word == "true" || word == "false") return word == "true";
    if (word == "none") return {};
    return word;
}

} // namespace

void WordReader::AddWords(Line& line, Json::Array& words) {
    while (!line.AtEnd()) words.push_back(ToValue(line));
}

void WordReader::AddDeeper(int indent, Json::Array& words) {
    while (Below(indent)) {
        const int own = lines[at].Indent();
        Line line = lines[at++];
        if (line.Take("-")) {
            Json::Array item;
            AddWords(line, item);
            AddDeeper(own, item);
            words.push_back(std::move(item));
        } else {
            AddWords(line, words);
            AddDeeper(own, words);
        }
    }
}

namespace detail {

void ReadMembers(const std::string& path, const std::function<void(const Json&)>& read) {
    WordReader reader;
    try {
        reader.lines = ReadDataLines(path);
    } catch (const ContentError& error) {
        ReportContent(error);
    }
    while (reader.at < reader.lines.size()) {
        const Line& first = reader.lines[reader.at];
        const ReadingLine reading(first);
        try {
            Json::Array words;
            Line line = reader.lines[reader.at++];
            reader.AddWords(line, words);
            reader.AddDeeper(first.Indent(), words);
            read(words);
        } catch (const ContentError& error) {
            ReportContent(error);
        } catch (const JsonError& error) {
            ReportContent(ContentError(first.File(), first.Number(), error.what()));
        }
    }
}

/// "game::TimeService::Settings" is in settings/TimeService.Settings.txt.
std::string SettingsPath(std::string_view type) {
    if (const size_t space = type.find("::"); space != type.npos) type.remove_prefix(space + 2);
    std::string path = "settings/";
    for (; type.find("::") != std::string_view::npos; type.remove_prefix(type.find("::") + 2))
        path.append(type.substr(0, type.find("::"))) += '.';
    return path.append(type) + ".txt";
}

} // namespace detail
} // namespace engine
