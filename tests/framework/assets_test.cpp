#include "framework/assets/assets.h"

#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "engine/frame.h"
#include "engine/preferences.h"
#include "engine/text/content.h"
#include "engine/web/web.h"
#include "framework/assets/sprites_db.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/downloaded_bundles.h"
#include "standin/game_server.h"
#include "support/folder.h"
#include "support/kit_game.h"

namespace game {
namespace {

/// One bundle, which holds every name that begins with "b_".
struct Bundles final : engine::Object, IBundleSource {
    struct Bundle final : IAssetBundle {
        explicit Bundle(int& opened) : open(opened) { ++open; }
        ~Bundle() override { --open; }
        std::any Load(const std::type_info& type, std::string_view name) override {
            if (type != typeid(engine::Sprite) || !name.starts_with("b_")) return {};
            return engine::Sprite::Find("icons/gem");
        }
        std::vector<std::string> GetAssetNames() const override { return {"b_gold", "button"}; }
        int& open;
    };
    struct Download final : IBundleRequest {
        explicit Download(const bool& isDone) : isDone(isDone) {}
        bool IsDone() const override { return isDone; }
        float Progress() const override { return 0.5f; }
        void Wait() override {}
        const bool& isDone;
    };
    int open = 0;
    bool isDone = false;
    std::string error;
    std::unique_ptr<IBundleRequest> Request(const std::string&, const Hash128&, uint32_t) override {
        auto request = std::make_unique<Download>(isDone);
        request->error = error;
        if (error.empty()) request->bundle = std::make_unique<Bundle>(open);
        return request;
    }
};

class AssetsTest : public testing::Test {
protected:
    AssetsTest() {
        container.Bind<IMessageBus>().To(bus);
        container.Bind<IGameStaticModel>().To(data);
        container.Bind<IBundleSource>().To(bundles);
        container.Bind<CustomAtlasSettings>().To<CustomAtlasSettings>();
        container.Bind<Atlas>().To<Atlas>();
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
    EXPECT_EQ(assets.ProvideResourceByName<engine::TemplateName>("world_camera").name, "world_camera");
    EXPECT_FALSE(assets.ProvideResourceByName<engine::TemplateName>("nobody"));
}

TEST_F(AssetsTest, BundlesStayOpenWhileTheirAssetsAreInUse) {
    for (const char* id : {"b_gold", "shop"}) data.bundles[id].name = id;
    for (const auto& [asset, bundle] : {std::pair("b_gold", "b_gold"), {"money", "b_gold"}, {"b_gem", "shop"}})
        engine::Preferences::The().SetString(asset, bundle);
    auto& assets = container.Get<IAssetProvider>();
    EXPECT_EQ(assets.ProvideResourceByName("B_Gold").Name(), "icons/gem");
    assets.ProvideResourceByName("b_gold", false, CleanType::MANUAL);
    EXPECT_EQ(bundles.open, 1);
    EXPECT_TRUE(assets.UnloadResource("b_gold(Clone)"));
    EXPECT_EQ(bundles.open, 1);
    bus.Notify(ExitSceneEvent());
    EXPECT_EQ(bundles.open, 0);
    EXPECT_FALSE(assets.UnloadResource("b_gold"));

    for (int i = 0; i < 2; ++i) assets.ProvideResourceByName("b_gold");
    EXPECT_EQ(bundles.open, 1);
    bus.Notify(ExitSceneEvent());
    EXPECT_EQ(bundles.open, 0) << "given back as often as it was taken";

    assets.ProvideResourceByName("b_gold", true);
    EXPECT_EQ(assets.ProvideResourceByName("money").Name(), "icons/money") << "the bundle lacks it";
    EXPECT_EQ(bundles.open, 0);

    assets.ProvideResourceByName("b_gem");
    EXPECT_FALSE(assets.UnloadResource("b_gem")) << "a bundle of another name stays";
    EXPECT_EQ(bundles.open, 1);
    dynamic_cast<engine::Disposable&>(assets).Dispose();
    EXPECT_EQ(bundles.open, 0);
}

TEST_F(AssetsTest, RepositoriesDownloadTheirBundle) {
    container.Bind<BundleRepositories>().To<BundleRepositories>();
    auto& repositories = container.Get<BundleRepositories>();
    std::string fault;
    const auto download = [&](const char* name) {
        repositories.CreateNewBundleRepositoryWithConfig(
            {.monoB = bus, .bundleName = name, .url = "there", .taskOnError = [&](auto& error) {
                 fault = error.what();
             }});
        return repositories.Find(name)->InitializeRepositoryTask();
    };
    const auto task = download("shop"), second = download("shop");
    task->Run();
    second->Run();
    engine::FrameLoop::The().Step(0.1);
    EXPECT_EQ(repositories.GetBundleProgress("shop"), 0.5f);
    EXPECT_FALSE(repositories.IsRepositoryInitializated("shop"));
    bundles.isDone = true;
    engine::FrameLoop::The().Step(0.1);
    EXPECT_TRUE(repositories.IsRepositoryInitializated("shop"));
    EXPECT_EQ(repositories.GetBundleProgress("shop"), 0);
    EXPECT_TRUE(repositories.GetResourceFromBundle<engine::Sprite>("shop", "b_gold"));
    EXPECT_FALSE(repositories.GetResourceFromBundle("shop", "b_gold")) << "no template";
    EXPECT_EQ(repositories.GetResourcesFromBundle<engine::Sprite>("shop").size(), 1u);
    repositories.FreeBundlesResources();
    EXPECT_EQ(bundles.open, 0);

    bundles.error = "gone";
    const auto other = download("other");
    other->Run();
    engine::FrameLoop::The().Step(0.1);
    EXPECT_EQ(fault, "WWW download had an error:gone (url:there)");
    EXPECT_FALSE(repositories.IsRepositoryInitializated("other"));
}

/// The scene BundleTester, in the program as a developer starts it.
TEST(DownloadedBundles, AreThereForWhoeverAsksForTheirAssets) {
    const kit::KitGame game;
    kit::KitGame::Advance(5);
    const auto count = [](const char* name) {
        size_t copies = 0;
        engine::Scenes::The().Find("BundleTester")->Visit(engine::Include::Active, [&](engine::SceneObject& object) {
            copies += object.Name() == name;
            return false;
        });
        return copies;
    };
    for (const bool isAnswered : {true, false}) { // the second time they are on the device
        auto& scenes = engine::Scenes::The();
        scenes.Load("BundleTester", engine::Scenes::Mode::Add, kit::KitGame::Scene());
        standin::GameServer::faults = {standin::ServerFaults::Drop, isAnswered ? 0 : 100};
        kit::KitGame::Advance(6.5);
        standin::GameServer::faults = {};
        EXPECT_EQ(count("goldIcon"), 1u);
        EXPECT_EQ(count("redGoldIcon"), 2u);
        EXPECT_EQ(count("Slime_Blue"), 1u);
        scenes.Unload("BundleTester");
    }
    EXPECT_EQ(engine::ReportedContentErrors(), 0);
    auto& source = kit::KitGame::Scene();
    const auto request = source.Make<DownloadedBundles>()->Request("bundles/goldicon", {1, 2}, 0);
    kit::KitGame::Advance(1);
    EXPECT_TRUE(request->IsDone());
    EXPECT_FALSE(request->bundle) << "somebody has changed it";
}

TEST(DownloadedBundles, NameATemplateAndItsPictureOnce) {
    const std::string text = R"({"sprites/duck.svg":"","templates/duck.txt":""})", server = "https://server.invalid/";
    engine::Web::The().AnswerFrom(server, [text](const engine::WebRequest&) { return engine::WebReply{.body = text}; });
    const auto request = DownloadedBundles().Request(server + "ducks", DownloadedBundles::HashOf(text), 0);
    engine::FrameLoop::The().Step(0.1);
    engine::Web::The().AnswerFrom(server, nullptr);
    ASSERT_TRUE(request->IsDone() && request->bundle) << request->error;
    EXPECT_EQ(request->bundle->GetAssetNames(), std::vector<std::string>{"duck"});
}

TEST(DownloadedBundles, MayGoBeforeTheirAssets) {
    const kit::KitGame game;
    engine::Scenes::The().Load("BundleTester", engine::Scenes::Mode::Add, kit::KitGame::Scene());
    kit::KitGame::Advance(1);
    engine::SceneObject& scene = *engine::Scenes::The().Find("BundleTester");
    auto& assets = scene.Home().Get<IAssetProvider>();
    for (const bool closeBundle : {true, false}) {
        const auto found = assets.ProvideResourceByName<engine::TemplateName>("goldIcon", closeBundle);
        EXPECT_TRUE(found.Create(scene).Get<engine::Image>()) << closeBundle;
    }
    EXPECT_TRUE(assets.UnloadResource("goldIcon"));
    EXPECT_TRUE(engine::HasDataFile("sprites/bundled_goldicon.svg")) << "it may be drawn in another size";
}

TEST(SpritesDB, KnowsWhatAnAtlasWasPackedFrom) {
    const TestData data;
    SpritesDB database;
    database.Add("shop", "gold", "1");
    database.Add("shop", "gold", "2");
    database.Add("map", "city", "3");
    EXPECT_EQ(database.GetAtlasAt(0)->GetAllGUID(), std::vector<std::string>{"1"});
    EXPECT_EQ(database.GetAtlasAt(2), nullptr);
    database.DeleteAtlas(0);
    database.Save();
    EXPECT_EQ(engine::ReadFile(data.path / SpritesDB::PATH),
              R"({"atlases":{"map":{"Name":"map","spriteAtlas":{"city":"3"}}}})");
}

} // namespace
} // namespace game
