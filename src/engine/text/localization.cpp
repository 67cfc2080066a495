#include "engine/text/localization.h"

#include <SDL_locale.h>
#include <SDL_stdinc.h>

#include <algorithm>

#include "engine/base/files.h"
#include "engine/record/json.h"
#include "engine/text/content.h"

namespace engine {
namespace {

/// All of languages.txt. English is always there, so that something can be said even if that file can't be read.
struct KnownLanguages {
    std::vector<Language> spoken;
    std::vector<SystemLanguage> devices;

    static const KnownLanguages& The() {
        static const KnownLanguages known;
        return known;
    }
    const Language* Find(std::string_view code) const {
        const auto found = std::ranges::find(spoken, code, &Language::code);
        return found == spoken.end() ? nullptr : &*found;
    }
    const SystemLanguage* FindDevice(std::string_view locale) const {
        for (const SystemLanguage& language : devices) {
            if (!locale.starts_with(language.tag)) continue;
            const std::string_view rest = locale.substr(language.tag.size());
            if (rest.empty() || std::string_view("_-.@").find(rest[0]) != std::string_view::npos) return &language;
        }
        return nullptr;
    }

private:
    KnownLanguages() {
        ReadRows("texts/languages.txt", [this](Line& line) { Read(line); });
        if (!Find("EN")) spoken.push_back({"EN", "English", {",", "."}});
        if (devices.empty()) devices.push_back({"en", "English", {",", "."}, "EN"});
    }
    void Read(Line& line) {
        SystemLanguage device;
        device.tag = line.Word("a tag");
        if (FindDevice(device.tag)) line.Fail("there is already a line for " + device.tag);
        device.name = line.Word("its name in English");
        device.culture = ReadCulture(line);
        device.code = line.AtEnd() ? "EN" : line.Word("a folder");
        if (!line.AtEnd()) {
            std::string name(line.Word("its name"));
            if (DataFiles("texts/" + device.code, ".json").empty())
                line.Fail("there is no folder texts/" + device.code);
            spoken.push_back({device.code, std::move(name), device.culture, line.Take("myriads")});
        }
        line.End();
        if (!Find(device.code)) line.Fail("no line above says what " + device.code + " is called");
        devices.push_back(std::move(device));
    }
    static NumberCulture ReadCulture(Line& line) {
        static constexpr std::pair<std::string_view, NumberCulture> cultures[] = {
            {"1,234.5", {",", "."}}, {"1.234,5", {".", ","}}, {"1_234,5", {"\u00A0", ","}}};
        const std::string_view sample = line.Word("a number");
        for (const auto& [written, culture] : cultures)
            if (written == sample) return culture;
        line.Fail("1,234.5 or 1.234,5 or 1_234,5 expected");
    }
};

} // namespace

Localization& Localization::The() {
    static Localization localization;
    return localization;
}

const std::vector<Language>& Localization::Languages() {
    return KnownLanguages::The().spoken;
}

Localization::Localization() : _current(KnownLanguages::The().Find("EN")) {}

Localization::Sheets Localization::Load(std::string_view code) {
    Sheets sheets;
    const std::string folder = "texts/" + std::string(code);
    for (const std::string& path : DataFiles(folder, ".json")) {
        Sheet& sheet = sheets[std::filesystem::path(path).stem().string()];
        try {
            const Json document = Json::Parse(ReadDataFile(path).value_or(""));
            const auto* texts = document.As<Json::Object>();
            if (!texts) throw JsonError("it has to be an object of texts");
            for (const auto& [key, value] : *texts) {
                const auto* text = value.As<std::string>();
                if (!text)
                    ReportContent(ContentError(path, 0, key + ": this isn't a text"));
                else if (!sheet.emplace(key, *text).second)
                    ReportContent(ContentError(path, 0, key + ": it is there twice"));
            }
        } catch (const JsonError& error) {
            ReportContent(ContentError(path, 0, error.what()));
        }
    }
    return sheets;
}

bool Localization::SwitchLanguage(std::string_view code) {
    const Language* language = KnownLanguages::The().Find(code);
    Sheets sheets = language ? Load(code) : Sheets();
    if (sheets.empty()) return false;
    _before = std::exchange(_sheets, std::move(sheets));
    _missing.clear();
    _current = language;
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
        const std::string file = "texts/" + _current->code + "/" + std::string(sheet) + ".json";
        ReportContent(ContentError(file, 0, "there is no \"" + *missing + "\""));
    }
    return *missing;
}

const SystemLanguage* SystemLanguage::Find(std::string_view locale) {
    return KnownLanguages::The().FindDevice(locale);
}

const SystemLanguage& SystemLanguage::Of(std::string_view locale) {
    const SystemLanguage* found = Find(locale);
    return found ? *found : KnownLanguages::The().devices[0];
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
