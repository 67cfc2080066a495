#include "engine/inject/installer.h"
#include "framework/server/accounts/authentication.h"
#include "framework/server/calls/call_analytics.h"
#include "framework/server/calls/call_engine.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/downloader.h"
#include "framework/server/calls/geo_ip.h"
#include "framework/server/calls/payments.h"
#include "framework/server/core_server_settings.h"
#include "framework/server/crypt/secrets.h"
#include "framework/server/crypt/signing.h"
#include "framework/server/server_time.h"
#include "framework/start/tasks.h"

namespace game {

const engine::Installer coreServer("DICoreServerInstaller", [](engine::Container& container) {
    container.Bind<SecurityInternalSettings>().To<SecurityInternalSettings>();
    container.Bind<CoreServerSettings>().To<CoreServerSettings>();
    container.Bind<ServerTimeController, ITimeProvider>().To<ServerTimeController>();
    container.Bind<IWebCallEngine>().To<WebCallJsonEngine>();
    container.Bind<Payments>().To<Payments>();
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
        _payments->Stop();
        _downloader->StopEngine();
        engine::StopAllOf(*_geoIp);
        Complete();
    }
    engine::Injected<IWebCallEngine> _engine;
    engine::Injected<Payments> _payments;
    engine::Injected<IGenericDownloader> _downloader;
    engine::Injected<ICallGeoIp> _geoIp;
};
const auto& stopWebCallEngine = engine::ComponentType::Of<TaskStopWebCallEngine>("TaskStopWebCallEngine");

} // namespace game
