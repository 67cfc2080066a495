#include "framework/server/calls/geo_ip.h"

#include "engine/base/log.h"
#include "engine/preferences.h"
#include "engine/web/web.h"
#include "framework/analytics.h"
#include "framework/server/core_server_settings.h"

namespace game {
namespace {

constexpr std::string_view preference = "geoip_data";
constexpr double patience = 5; // seconds: nobody waits longer for a country before the game begins

bool Read(std::string_view text, GeoIpResult& result) {
    try {
        const engine::Json document = engine::Json::Parse(text);
        if (!document.Is<engine::Json::Object>()) return false;
        engine::Check(document, result);
        engine::Read(document, result);
        return true;
    } catch (const engine::JsonError&) {
        return false;
    }
}

} // namespace

void GeoIpResult::List(engine::Fields& f) {
    f("geoplugin_request", geoplugin_request)("geoplugin_status", geoplugin_status);
    f("geoplugin_credit", geoplugin_credit)("geoplugin_city", geoplugin_city)("geoplugin_region", geoplugin_region);
    f("geoplugin_areaCode", geoplugin_areaCode)("geoplugin_dmaCode", geoplugin_dmaCode);
    f("geoplugin_countryCode", geoplugin_countryCode)("geoplugin_countryName", geoplugin_countryName);
    f("geoplugin_continentCode", geoplugin_continentCode)("geoplugin_latitude", geoplugin_latitude);
    f("geoplugin_longitude", geoplugin_longitude)("geoplugin_regionCode", geoplugin_regionCode);
    f("geoplugin_regionName", geoplugin_regionName)("geoplugin_currencyCode", geoplugin_currencyCode);
    f("geoplugin_currencySymbol", geoplugin_currencySymbol);
    f("geoplugin_currencySymbol_UTF8", geoplugin_currencySymbol_UTF8);
    f("geoplugin_currencyConverter", geoplugin_currencyConverter);
}

void CallGeoIp::Localize(std::function<void()> onDone) {
    _refresh.Stop();
    _geoData = {};
    if (!onDone) onDone = [] {};
    if (Read(engine::Preferences::The().GetString(preference), _geoData)) {
        engine::log::Info("GEO IP CACHED!");
        std::exchange(onDone, nullptr)();
    }
    const std::string url = _settings->GeoIpURL();
    if (!url.empty())
        _refresh = Refresh(url, std::move(onDone));
    else if (onDone)
        onDone();
}

engine::Flow<> CallGeoIp::Refresh(std::string url, std::function<void()> onDone) {
    engine::log::Info("#networking# Calling geo ip...");
    const engine::WebReply reply = co_await engine::Web::The().Get(url, patience);
    engine::log::Info("#networking# Geo ip result: {}", reply.body);
    GeoIpResult result;
    if (reply.status == 200 && Read(reply.body, result)) {
        engine::Preferences::The().SetString(preference, reply.body);
        if (onDone) _geoData = result;
    } else if (reply.status == 200 && onDone) {
        _analyticsProvider->SendEvent(ErrorEvent("GEOIP_FAILED", ErrorEvent::ESeverity::Error, "Failed to get Geo IP"));
    }
    if (onDone) onDone();
}

} // namespace game
