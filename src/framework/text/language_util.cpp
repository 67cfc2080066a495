#include "framework/text/language_util.h"

#include "engine/base/log.h"

namespace game {

const engine::SystemLanguage& GetDeviceLanguage() {
    const std::string locale = engine::SystemLanguage::DeviceLocale();
    const engine::SystemLanguage* language = engine::SystemLanguage::Find(locale);
    engine::log::Info("Android locale detected: {}", language ? language->name : locale);
    if (!language) engine::log::Info("NO SE PUEDE TRASLADAR EL IDIOMA A LOS CODIGOS DE TARVO");
    return engine::SystemLanguage::Of(locale);
}

engine::LanguageCode GetLanguageCode(const engine::SystemLanguage& language) {
    using enum engine::LanguageCode;
    static constexpr std::pair<std::string_view, engine::LanguageCode> codes[] = {
        {"Basque", ES},  {"Catalan", ES}, {"Spanish", ES},  {"Chinese", ZH_TW}, {"ChineseTraditional", ZH_TW},
        {"French", FR},  {"German", DE},  {"Japanese", JA}, {"Korean", KO},     {"ChineseSimplified", ZH},
        {"Russian", RU},
    };
    for (const auto& [name, code] : codes)
        if (name == language.name) return code;
    return EN;
}

} // namespace game
