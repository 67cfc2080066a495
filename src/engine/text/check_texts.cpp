#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "engine/base/files.h"
#include "engine/canvas/text_layout.h"
#include "engine/record/json.h"
#include "engine/text/content.h"
#include "engine/text/localization.h"

namespace engine {
namespace {

/// `*` stands for any letters, also none.
bool Fits(std::string_view text, std::string_view pattern) {
    if (pattern.empty()) return text.empty();
    if (pattern[0] != '*') return !text.empty() && text[0] == pattern[0] && Fits(text.substr(1), pattern.substr(1));
    for (size_t skipped = 0; skipped <= text.size(); ++skipped)
        if (Fits(text.substr(skipped), pattern.substr(1))) return true;
    return false;
}

/// How many letters wide a text is: a Chinese, Japanese or Korean sign takes the room of two.
int Width(std::string_view text) {
    int width = 0;
    for (const char32_t letter : ToCodePoints(text)) width += letter >= 0x2E80 ? 2 : 1;
    return width;
}

/// The different "{…}" of a text.
std::set<std::string_view> Parameters(std::string_view text) {
    std::set<std::string_view> found;
    for (size_t open = text.find('{'); open != std::string_view::npos; open = text.find('{', open + 1))
        found.insert(text.substr(open, std::min(text.find('}', open), text.size() - 1) - open + 1));
    return found;
}

struct LengthRule {
    std::string sheet, keys;
    int inEnglish, inOthers;
};

std::vector<LengthRule> LengthRules() {
    std::vector<LengthRule> rules;
    ReadRows("texts/lengths.txt", [&rules](Line& line) {
        LengthRule rule;
        rule.sheet = line.Word("a sheet");
        rule.keys = line.Word("a pattern of keys");
        rule.inEnglish = line.Integer("the most letters in English");
        rule.inOthers = line.Integer("the most letters in other languages");
        line.End();
        rules.push_back(std::move(rule));
    });
    return rules;
}

using Place = std::pair<std::string, std::string>; // sheet and key

std::map<Place, std::string> AllTexts(std::string_view language) {
    std::map<Place, std::string> all;
    for (const auto& [sheet, texts] : Localization::Load(language))
        for (const auto& [key, text] : texts) all[{sheet, key}] = text;
    return all;
}

/// Whether our fonts have all its letters.
bool CanBeShown(std::string_view text) {
    std::u32string letters = ToCodePoints(text);
    std::erase(letters, U'\n');
    std::vector<Glyph> glyphs;
    Fonts::The().Shape(letters, glyphs);
    return std::ranges::count(glyphs, 0, &Glyph::id) == 0;
}

/// Whether a line could begin with a mark, or end with an opening one: French puts a space there that doesn't break.
bool HasLooseMark(std::string_view text) {
    constexpr std::array loose{" !", " ?", " :", " ;", " »", "« "};
    return std::ranges::any_of(loose, [text](std::string_view mark) { return text.find(mark) != text.npos; });
}

/// Empty if the text is in order.
std::string FaultIn(const std::string& text, const std::string& english, int maxLetters) {
    if (text.find_first_not_of(' ') == std::string::npos) return "empty";
    if (Parameters(text) != Parameters(english)) return "other parameters than in English: " + text;
    if (text.find_first_of("\"'`") != std::string::npos || text.find("...") != std::string::npos)
        return "straight quotes, apostrophes or backticks, or three dots: " + text;
    if (HasLooseMark(text)) return "a plain space beside a mark, where a line may break: " + text;
    if (!CanBeShown(text)) return "letters that no font of the game has: " + text;
    const int width = Width(text);
    return width > maxLetters ? fmt::format("{} letters, lengths.txt allows {}: {}", width, maxLetters, text) : "";
}

/// A folder that no line of languages.txt names is one that nobody gets to read.
void CheckFolders() {
    for (const std::string& path : DataFiles("texts", ".json")) {
        const std::string folder = std::filesystem::path(path).parent_path().filename();
        if (std::ranges::find(Localization::Languages(), folder, &Language::code) == Localization::Languages().end())
            ReportContent(ContentError("texts/languages.txt", 0, "there is no language " + folder));
    }
}

} // namespace

void CheckTexts() {
    CheckFolders();
    const std::vector<LengthRule> rules = LengthRules();
    const auto english = AllTexts("EN");
    for (const Language& language : Localization::Languages()) {
        const bool isEnglish = language.code == "EN";
        const auto texts = AllTexts(language.code);
        const auto report = [&language](const Place& place, std::string_view fault) {
            const std::string file = fmt::format("texts/{}/{}.json", language.code, place.first);
            const bool hasSheet = HasDataFile(file); // else it is told of once
            ReportContent(ContentError(file, 0, hasSheet ? fmt::format("{}: {}", place.second, fault) : "missing"));
        };
        for (const auto& [place, text] : english)
            if (!texts.contains(place)) report(place, "missing");
        for (const auto& [place, text] : texts) {
            const auto pattern = english.find(place);
            if (pattern == english.end()) {
                report(place, "not in English");
                continue;
            }
            const auto rule = std::find_if(rules.begin(), rules.end(), [&place = place](const LengthRule& candidate) {
                return candidate.sheet == place.first && Fits(place.second, candidate.keys);
            });
            const int limit = rule == rules.end() ? 1000 : isEnglish ? rule->inEnglish : rule->inOthers;
            const std::string fault = FaultIn(text, pattern->second, limit);
            if (!fault.empty()) report(place, fault);
        }
    }
}

} // namespace engine
