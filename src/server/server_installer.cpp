#include "engine/inject/installer.h"
#include "kernel/start/tasks.h"
#include "server/accounts/authentication.h"
#include "server/calls/call_analytics.h"
#include "server/calls/call_engine.h"
#include "server/calls/call_factory.h"
#include "server/calls/downloader.h"
#include "server/calls/geo_ip.h"
#include "server/core_server_settings.h"
#include "server/crypt/secrets.h"
#include "server/crypt/signing.h"
#include "server/server_time.h"

namespace game {

const engine::Installer coreServer("DICoreServerInstaller", [](engine::Container& container) {
    container.Bind<SecurityInternalSettings>().To<SecurityInternalSettings>();
    container.Bind<CoreServerSettings>().To<CoreServerSettings>();
    container.Bind<ServerTimeController, ITimeProvider>().To<ServerTimeController>();
    container.Bind<IWebCallEngine>().To<WebCallJsonEngine>();
    container.Bind<WebCallJsonEngineEventsHandler>().To<WebCallJsonEngineEventsHandler>();
    container.Bind<ISecuritySigner>().To<CallSecuritySigner>();
    container.Bind<IGenericDownloader>().To<GenericDownloader>();
    container.Bind<CallFactory>().To<CallFactory>();
    container.Bind<ICallGeoIp>().To<CallGeoIp>();
});

const engine::Installer authentication("DIAuthenticationSystemInstaller", [](engine::Container& container) {
    container.Bind<IAuthenticationSystem>().To<AndroidAuthenticationSystem>();
});

/// Before the game starts over: nothing that was asked in the old one may be answered in the new one.
class TaskStopWebCallEngine final : public Task {
    void DoStart() override {
        _engine->Stop();
        _downloader->StopEngine();
        engine::StopAllOf(*_geoIp);
        Complete();
    }
    engine::Injected<IWebCallEngine> _engine;
    engine::Injected<IGenericDownloader> _downloader;
    engine::Injected<ICallGeoIp> _geoIp;
};
const auto& stopWebCallEngine = engine::ComponentType::Of<TaskStopWebCallEngine>("TaskStopWebCallEngine");

} // namespace game
