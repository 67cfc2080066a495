#pragma once

#include <functional>

#include "engine/flow/flow.h"
#include "engine/inject/container.h"
#include "engine/record/fields.h"

namespace game {

struct CoreServerSettings;
struct IAnalyticsProvider;

/// Where the device seems to be. Members are named as the service names them.
struct GeoIpResult {
    std::string geoplugin_request, geoplugin_status, geoplugin_credit;
    std::string geoplugin_city, geoplugin_region, geoplugin_areaCode, geoplugin_dmaCode;
    std::string geoplugin_countryCode = "ND";
    std::string geoplugin_countryName = "No disp";
    std::string geoplugin_continentCode = "ND";
    std::string geoplugin_latitude, geoplugin_longitude, geoplugin_regionCode, geoplugin_regionName;
    std::string geoplugin_currencyCode, geoplugin_currencySymbol, geoplugin_currencySymbol_UTF8;
    std::string geoplugin_currencyConverter;
    void List(engine::Fields& f);
};

/// Asks a service for the player's country. The device keeps the answer for the next start, so that only the first one
/// waits, and that not for long.
class CallGeoIp final : public engine::Object {
public:
    /// Calls it once: at once with the last start's answer, or else as soon as there is one or none is to be had.
    /// Who asked before isn't called any more.
    void Localize(std::function<void()> onDone);
    const GeoIpResult& geoData() const { return _geoData; }

private:
    engine::Flow<> Refresh(std::string url, std::function<void()> onDone);

    engine::Injected<CoreServerSettings> _settings;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
    GeoIpResult _geoData;
    engine::Flow<> _refresh;
};
using ICallGeoIp = CallGeoIp;

} // namespace game
