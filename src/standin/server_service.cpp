#include "standin/server_service.h"

#include "engine/base/files.h"
#include "engine/inject/installer.h"
#include "framework/server/core_server_settings.h"

namespace game::standin {

const engine::Installer installer("StandInServerInstaller", [](engine::Container& container) {
    container.Bind<ServerService>().To<ServerService>();
});

void ServerService::Initialize() {
    if (!_settings->IsBuiltIn()) return;
    _address = _settings->Address();
    // It keeps its data beside the saved game, and makes itself ready when it is asked for the first time.
    const GameServer::Setup setup{.secret = _settings->serverHash(), .folder = engine::SaveFolder() / "server"};
    const auto server = std::make_shared<std::unique_ptr<GameServer>>();
    engine::Web::The().AnswerFrom(_address, [=, this](const engine::WebRequest& request) {
        if (!*server) *server = std::make_unique<GameServer>(setup);
        return (*server)->Answer(request.url.substr(_address.size()), request.form);
    });
}

void ServerService::Dispose() {
    if (!_address.empty()) engine::Web::The().AnswerFrom(_address, nullptr);
}

} // namespace game::standin
