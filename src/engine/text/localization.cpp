#include "engine/text/localization.h"

#include <SDL_locale.h>
#include <SDL_stdinc.h>

#include <algorithm>
#include <array>

#include "engine/base/files.h"
#include "engine/record/enum_names.h"
#include "engine/record/json.h"
#include "engine/text/content.h"

namespace engine {
namespace {

constexpr std::string_view noBreakSpace = "\u00A0";
constexpr NumberCulture commaThenPoint{",", "."};
constexpr NumberCulture pointThenComma{".", ","};
constexpr NumberCulture spaceThenComma{noBreakSpace, ","};

constexpr std::array languages{
    Language{LanguageCode::ES, "Español", pointThenComma},     Language{LanguageCode::EN, "English", commaThenPoint},
    Language{LanguageCode::DE, "Deutsch", pointThenComma},     Language{LanguageCode::RU, "Русский", spaceThenComma},
    Language{LanguageCode::FR, "Français", spaceThenComma},    Language{LanguageCode::ZH, "简体中文", commaThenPoint},
    Language{LanguageCode::ZH_TW, "繁體中文", commaThenPoint}, Language{LanguageCode::KO, "한국어", commaThenPoint},
    Language{LanguageCode::JA, "日本語", commaThenPoint},
};

const Language& LanguageOf(LanguageCode code) {
    return languages[static_cast<size_t>(code)];
}

// A tag with a country stands before the one without.
constexpr SystemLanguage systemLanguages[] = {
    {"en", "English", commaThenPoint},
    {"es", "Spanish", pointThenComma},
    {"de", "German", pointThenComma},
    {"fr", "French", spaceThenComma},
    {"ru", "Russian", spaceThenComma},
    {"zh_TW", "ChineseTraditional", commaThenPoint},
    {"zh_HK", "ChineseTraditional", commaThenPoint},
    {"zh_MO", "ChineseTraditional", commaThenPoint},
    {"zh_Hant", "ChineseTraditional", commaThenPoint},
    {"zh", "ChineseSimplified", commaThenPoint},
    {"ja", "Japanese", commaThenPoint},
    {"ko", "Korean", commaThenPoint},
    {"ca", "Catalan", pointThenComma},
    {"eu", "Basque", pointThenComma},
    {"ar", "Arabic", commaThenPoint},
    {"cs", "Czech", spaceThenComma},
    {"da", "Danish", pointThenComma},
    {"el", "Greek", pointThenComma},
    {"fi", "Finnish", spaceThenComma},
    {"he", "Hebrew", commaThenPoint},
    {"hu", "Hungarian", spaceThenComma},
    {"id", "Indonesian", pointThenComma},
    {"it", "Italian", pointThenComma},
    {"nl", "Dutch", pointThenComma},
    {"nb", "Norwegian", spaceThenComma},
    {"pl", "Polish", spaceThenComma},
    {"pt", "Portuguese", pointThenComma},
    {"ro", "Romanian", pointThenComma},
    {"sv", "Swedish", spaceThenComma},
    {"th", "Thai", commaThenPoint},
    {"tr", "Turkish", pointThenComma},
    {"uk", "Ukrainian", spaceThenComma},
    {"vi", "Vietnamese", pointThenComma},
};

} // namespace

Localization& Localization::The() {
    static Localization localization;
    return localization;
}

std::span<const Language> Localization::Languages() {
    return languages;
}

Localization::Localization() : _current(&LanguageOf(LanguageCode::EN)) {}

Localization::Sheets Localization::Load(LanguageCode code) {
    Sheets sheets;
    const std::string folder = "texts/" + std::string(EnumName(code));
    for (const std::string& path : DataFiles(folder, ".json")) {
        Sheet& sheet = sheets[std::filesystem::path(path).stem().string()];
        try {
            const Json document = Json::Parse(ReadFile(DataFolder() / path).value_or(""));
            const auto* texts = document.As<Json::Object>();
            if (!texts) throw JsonError("no object of texts");
            for (const auto& [key, value] : *texts) {
                const auto* text = value.As<std::string>();
                if (!text) throw JsonError("no text").In(key);
                sheet[key] = *text;
            }
        } catch (const JsonError& error) {
            ReportContent(ContentError(path, 0, error.what()));
        }
    }
    return sheets;
}

bool Localization::SwitchLanguage(LanguageCode code) {
    Sheets sheets = Load(code);
    if (sheets.empty()) return false;
    _before = std::exchange(_sheets, std::move(sheets));
    _missing.clear();
    _current = &LanguageOf(code);
    _isLoaded = true;
    languageChanged.Raise();
    _before.clear();
    return true;
}

std::string Localization::Translated(const std::string& text) const {
    for (const auto& [name, before] : _before) {
        const auto known = std::ranges::find(before, text, &Sheet::value_type::second);
        const auto sheet = _sheets.find(name);
        if (known == before.end() || sheet == _sheets.end()) continue;
        if (const auto now = sheet->second.find(known->first); now != sheet->second.end()) return now->second;
    }
    return text;
}

const std::string& Localization::Text(std::string_view key, std::string_view sheet) {
    if (!_isLoaded) {
        _isLoaded = true;
        _sheets = Load(_current->code);
    }
    if (sheet.empty()) sheet = defaultSheet;
    if (const auto texts = _sheets.find(sheet); texts != _sheets.end())
        if (const auto text = texts->second.find(key); text != texts->second.end()) return text->second;

    const auto [missing, isNew] = _missing.emplace(key);
    if (isNew) {
        const std::string file = "texts/" + std::string(EnumName(_current->code)) + "/" + std::string(sheet) + ".json";
        ReportContent(ContentError(file, 0, "there is no \"" + *missing + "\""));
    }
    return *missing;
}

const SystemLanguage* SystemLanguage::Find(std::string_view locale) {
    for (const SystemLanguage& language : systemLanguages) {
        if (!locale.starts_with(language.tag)) continue;
        const std::string_view rest = locale.substr(language.tag.size());
        if (rest.empty() || std::string_view("_-.@").find(rest[0]) != std::string_view::npos) return &language;
    }
    return nullptr;
}

const SystemLanguage& SystemLanguage::Of(std::string_view locale) {
    const SystemLanguage* found = Find(locale);
    return found ? *found : systemLanguages[0];
}

std::string SystemLanguage::DeviceLocale() {
    SDL_Locale* preferred = SDL_GetPreferredLocales();
    std::string locale;
    if (preferred && preferred->language) {
        locale = preferred->language;
        if (preferred->country) locale += std::string("_") + preferred->country;
    }
    SDL_free(preferred);
    return locale;
}

const NumberCulture& NumberCulture::Device() {
    static const NumberCulture& device = SystemLanguage::Of(SystemLanguage::DeviceLocale()).culture;
    return device;
}

const NumberCulture& NumberCulture::Current() {
    return Localization::The().Current().culture;
}

} // namespace engine
