#include "framework/server/calls/geo_ip.h"

#include <fmt/format.h>

#include "engine/preferences.h"
#include "framework/server/connected.h"

namespace game {
namespace {

using engine::WebReply;

class GeoIpTest : public Connected {
protected:
    /// What the login is told, and after how many frames; -1 if never.
    std::pair<std::string, int> Localize(WebReply reply) {
        engine::Web::The().AnswerFrom(address, [reply](const engine::WebRequest&) { return reply; });
        int frames = 0, doneAfter = -1;
        geoIp.Localize([&] {
            EXPECT_EQ(doneAfter, -1) << "told twice";
            doneAfter = frames;
        });
        while (++frames < 5) Frames(1);
        return {geoIp.geoData().geoplugin_countryCode, doneAfter};
    }
    static WebReply Country(const char* code) {
        return {.body = fmt::format(R"({{"geoplugin_countryCode":"{}"}})", code)};
    }
    CallGeoIp& geoIp = container->Get<CallGeoIp>();
};

TEST_F(GeoIpTest, OnlyTheFirstStartWaitsForTheCountry) {
    using Answer = std::pair<std::string, int>;
    const WebReply bad[] = {{.status = 0, .outcome = WebReply::Dropped},
                            {.status = 404, .body = "{}"},
                            {.body = "<html>Please pay</html>"},
                            {.body = "[]"},
                            {.body = R"({"geoplugin_countryCode":{}})"}};
    for (const WebReply& reply : bad) EXPECT_EQ(Localize(reply), Answer("ND", 1));
    EXPECT_FALSE(engine::Preferences::The().Has("geoip_data"));
    EXPECT_EQ(Localize(Country("ES")), Answer("ES", 1));
    EXPECT_EQ(Localize(Country("FR")), Answer("ES", 0)) << "the answer is for the next start";
    EXPECT_EQ(Localize(bad[0]), Answer("FR", 0));
    engine::Preferences::The().SetString("geoip_data", "damaged");
    EXPECT_EQ(Localize(Country("IT")), Answer("IT", 1));
}

TEST_F(GeoIpTest, NobodyHasToWait) {
    engine::Web::The().AnswerFrom(address, [](const engine::WebRequest&) { return Country("ES"); });
    geoIp.Localize({});
    Frames(2);
    EXPECT_EQ(geoIp.geoData().geoplugin_countryCode, "ES");
    geoIp.Localize({}); // with the answer that is kept now
}

TEST_F(GeoIpTest, ASilentServiceIsNotWaitedForLong) {
    engine::Web::The().faults.delay = 1e9;
    engine::Web::The().AnswerFrom(address, [](const engine::WebRequest&) { return WebReply(); });
    bool isDone = false;
    geoIp.Localize([&] { isDone = true; });
    for (int second = 0; second < 6; ++second) engine::FrameLoop::The().Step(1);
    engine::Web::The().faults = {};
    EXPECT_TRUE(isDone);
}

} // namespace
} // namespace game
