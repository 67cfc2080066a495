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

} // namespace game
