#include "kernel/assets.h"

#include <gtest/gtest.h>

#include "engine/preferences.h"
#include "engine/text/content.h"

namespace game {
namespace {

/// One bundle, which holds every name that begins with "b_".
struct Bundles final : engine::Object, IBundleSource {
    struct Bundle final : IAssetBundle {
        explicit Bundle(int& opened) : open(opened) { ++open; }
        ~Bundle() override { --open; }
        engine::Sprite Load(std::string_view name) override {
            return name.starts_with("b_") ? engine::Sprite::Find("icons/gem") : engine::Sprite();
        }
        int& open;
    };
    int open = 0;
    std::unique_ptr<IAssetBundle> Open(const BundleModel&) override { return std::make_unique<Bundle>(open); }
};

class AssetsTest : public testing::Test {
protected:
    AssetsTest() {
        container.Bind<IMessageBus>().To(bus);
        container.Bind<IGameStaticModel>().To(data);
        container.Bind<IBundleSource>().To(bundles);
        container.Bind<CustomAtlasSettings>().To<CustomAtlasSettings>();
        container.Bind<SpriteAtlas>().To<SpriteAtlas>();
        container.Bind<IAssetProvider>().To<AssetManager>();
    }
    MessageBus bus;
    GameStaticModel data;
    Bundles bundles;
    engine::Container container;
};

TEST_F(AssetsTest, PicturesAreFoundByWhateverTheGameCallsThem) {
    const std::pair<const char*, const char*> cases[] = {
        {"Quillan/UI/Icons/money", "icons/money"},
        {"Quillan/UI/Icons/Cards/icon_doughnut_box", "cards/icon_doughnut_box"},
        {"Quillan/UI/Icons/SpecialCriminals/C01_WANTED_THEFT", "criminals/C01_WANTED_THEFT"},
        {"Quillan/UI/Icons/SpecialCriminals/icon_snowball_boss", "criminals/SNOWBALL_BOSS"},
        {"Quillan/UI/Icons/SpecialWorkers/NO_ADS", "workers/NO_ADS"},
        {"Quillan/UI/Icons/CityIcons/unknown", "icons/city_unknown"},
        {"quillan/ui/icons/icon_archivist", "icons/archive"},
        {"icon_basic_gacha", "packs/icon_basic_gacha"},
    };
    auto& assets = container.Get<IAssetProvider>();
    for (const auto& [name, sprite] : cases) EXPECT_EQ(assets.ProvideResourceByName(name).Name(), sprite);
    EXPECT_EQ(engine::ReportedContentErrors(), 0);
    EXPECT_TRUE(assets.ProvideResourceByName("Quillan/UI/Icons/nobody")) << "a marker";
    EXPECT_EQ(engine::ReportedContentErrors(), 1);
}

TEST_F(AssetsTest, BundlesStayOpenWhileTheirAssetsAreInUse) {
    data.bundles["shop"].name = "shop";
    engine::Preferences::The().SetString("b_gold", "shop");
    engine::Preferences::The().SetString("money", "shop");
    auto& assets = container.Get<IAssetProvider>();
    EXPECT_EQ(assets.ProvideResourceByName("B_Gold").Name(), "icons/gem");
    assets.ProvideResourceByName("b_gold", false, CleanType::MANUAL);
    EXPECT_EQ(bundles.open, 1);
    EXPECT_TRUE(assets.UnloadResource("b_gold(Clone)"));
    EXPECT_EQ(bundles.open, 1);
    bus.Notify(ExitSceneEvent());
    EXPECT_EQ(bundles.open, 0);
    EXPECT_FALSE(assets.UnloadResource("b_gold"));

    assets.ProvideResourceByName("b_gold", true);
    EXPECT_EQ(assets.ProvideResourceByName("money").Name(), "icons/money") << "the bundle lacks it";
    EXPECT_EQ(bundles.open, 0);
}

} // namespace
} // namespace game
