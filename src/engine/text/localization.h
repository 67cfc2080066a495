#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/handler.h"
#include "engine/text/numbers.h"

namespace engine {

/// A language of the game: a folder in data/texts, with a file for each sheet, and a row in languages.txt.
struct Language {
    std::string code; ///< its folder: "EN", "ZH_TW"
    std::string name; ///< as its speakers write it
    NumberCulture culture;
    bool countsByMyriads = false; ///< large amounts go by ten thousands
};

/// All texts that players read, by key and sheet, in one language at a time.
class Localization {
public:
    static Localization& The();
    static const std::vector<Language>& Languages();

    /// The text of a key. One that is missing shows its key, and is reported once. Good until the language changes.
    const std::string& Text(std::string_view key, std::string_view sheet = defaultSheet);
    /// False if there is nothing to speak in that language; the current one then stays.
    bool SwitchLanguage(std::string_view code);
    const Language& Current() const { return *_current; }

    /// After a switch: labels read their texts anew.
    Event<> languageChanged;
    /// While that is raised: a text of the previous language in the current one. Unchanged if its key isn't found.
    std::string Translated(const std::string& text) const;

    static constexpr std::string_view defaultSheet = "UI";

    using Sheet = std::map<std::string, std::string, std::less<>>;
    using Sheets = std::map<std::string, Sheet, std::less<>>;
    /// All sheets of a language as they stand in its files.
    static Sheets Load(std::string_view code);

private:
    Localization();

    const Language* _current;
    Sheets _sheets;
    Sheets _before; // of the language that is being left
    bool _isLoaded = false;
    std::set<std::string, std::less<>> _missing;
};

/// `Text("UI_UPGRADE")`, `Text("DETECTIVE", "PEOPLE")`.
inline const std::string& Text(std::string_view key, std::string_view sheet = Localization::defaultSheet) {
    return Localization::The().Text(key, sheet);
}

/// Reports what is wrong in data/texts: English is the pattern for the keys and parameters of all other languages, and
/// no text may be longer than its place on the screen (lengths.txt).
void CheckTexts();

/// A language that a device can be set to, whether the game speaks it or not: a row of data/texts/languages.txt.
struct SystemLanguage {
    std::string tag;  ///< "es", "zh_TW"
    std::string name; ///< in English, in one word: "Spanish", "ChineseTraditional"
    NumberCulture culture;
    std::string code; ///< of the game's language that suits its speakers

    /// What the player's device is set to, as "zh_TW"; empty if that can't be told.
    static std::string DeviceLocale();
    /// Null for a language that isn't known.
    static const SystemLanguage* Find(std::string_view locale);
    /// English for one that isn't known.
    static const SystemLanguage& Of(std::string_view locale);
};

} // namespace engine
