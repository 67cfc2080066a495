#include "standin/server_service.h"

#include "engine/base/files.h"
#include "engine/inject/installer.h"
#include "engine/text/localization.h"
#include "framework/server/core_server_settings.h"

namespace game::standin {

namespace {

/// Where the device says that it is, in place of what its address would tell.
std::string DeviceCountry() {
    const std::string locale = engine::SystemLanguage::DeviceLocale();
    const size_t language = locale.find('_');
    return language == std::string::npos ? "ND" : locale.substr(language + 1, 2);
}

} // namespace

const engine::Installer installer("StandInServerInstaller", [](engine::Container& container) {
    container.Bind<ServerService>().To<ServerService>();
});

void ServerService::Initialize() {
    if (!_settings->IsBuiltIn()) return;
    _address = _settings->Address();
    engine::Web::The().AnswerFrom(_address, [this](const engine::WebRequest& request) {
        return Server().Answer(request.url.substr(_address.size()), request.form);
    });
}

void ServerService::Dispose() {
    if (!_address.empty()) engine::Web::The().AnswerFrom(_address, nullptr);
}

GameServer& ServerService::Server() {
    if (!_server)
        _server = std::make_unique<GameServer>(
            GameServer::Setup{.secret = _settings->serverHash(),
                              .folder = folder.empty() ? engine::SaveFolder() / "server" : folder,
                              .country = DeviceCountry(),
                              .kit = kit});
    return *_server;
}

} // namespace game::standin
