#include "kit/demo/example_gameplay.h"

#include "engine/base/log.h"
#include "engine/world/camera.h"
#include "framework/ui/screen.h"
#include "kit/demo/example_menus.h"
#include "kit/demo/example_sales_menu.h"

namespace game::kit {
namespace {

using engine::Include;

class DemoTest : public testing::Test {
protected:
    DemoTest() {
        gameplay.Initialize();
        gameplay.Resume();
        Pass(1);
    }
    ~DemoTest() override { engine::Scenes::The().Clear(); }

    static void Pass(double seconds) {
        for (double left = seconds; left > 1e-9; left -= 0.1) engine::FrameLoop::The().Step(0.1);
    }
    static void Tap(const char* name) {
        const auto [place, trouble] = engine::Pointers::FindTapPlace(name);
        EXPECT_EQ(trouble, "");
        for (const auto kind : {engine::InputEvent::Kind::Down, engine::InputEvent::Kind::Up})
            engine::Input::The().Add({.kind = kind, .position = place});
        Pass(1);
    }
    std::string Top() const {
        const Menu* menu = ui.TopMostMenu();
        return menu ? menu->Host().Name() : "";
    }
    float YOfMainMenu() const { return screen.Find("ExampleMainMenu")->GetRect()->ScreenPosition().y; }

    engine::Owned<engine::Container> container = Installed(
        {"AudioInstaller", "DIMessageBusInstaller", "DIEventSystemInstaller", "DIUIInstaller", "DISalesInstaller"});
    engine::SceneObject& scene = engine::Scenes::The().Make("Template", *container);
    engine::SceneObject& screen = engine::Create("ui/example_screen", scene);
    ExampleGameplaySystem& gameplay = screen.Need<ExampleGameplaySystem>();
    ExampleUISystem& ui = screen.Need<ExampleUISystem>();
};

TEST_F(DemoTest, LeadsFromMenuToMenu) {
    EXPECT_EQ(Top(), "ExampleNavigationMenu");
    const float rest = YOfMainMenu();
    ui.HideMainMenu().Detach();
    Pass(1);
    ui.ShowMainMenu();
    Pass(1);
    EXPECT_EQ(YOfMainMenu(), rest) << "it comes back to where it was";

    Tap("Button - Gacha");
    EXPECT_EQ(Top(), "ExampleGachaMenu");
    Tap("CloseButton");
    EXPECT_EQ(Top(), "ExampleNavigationMenu");
    for (const engine::Key key : {engine::Key::Digit1, engine::Key::Escape}) {
        ui.HideTopMostMenu();
        Pass(1);
        engine::Input::The().Press(key);
        Pass(1);
        EXPECT_EQ(Top(), "ExampleNavigationMenu");
    }

    gameplay.Pause();
    ui.HideTopMostMenu();
    engine::Input::The().Press(engine::Key::Digit1);
    Pass(1);
    EXPECT_EQ(Top(), "") << "nobody listens while it is paused";
}

TEST_F(DemoTest, LaysOutThePrizesOfASpin) {
    std::vector<std::string> errors;
    engine::log::Listen([&errors](engine::LogLevel level, std::string_view text) {
        if (level == engine::LogLevel::Error) errors.emplace_back(text);
    });
    ui.ShowGachaMenu();
    auto& menu = screen.Find("ExampleGachaMenu", Include::Inactive)->Need<ExampleGachaMenu>();
    const GachaPrizesModel coins{"RESOURCES", "coins", 50, true}, hero{"characters", "Hero"}, sword{"ITEMS", "sword"};
    menu.AssociatePrizes({coins, sword, hero, {"RESOURCES", "nothing", 3}, {"CHARACTERS", "nobody"}});
    menu.AssociatePrizes({hero});
    Pass(1);
    EXPECT_EQ(errors, (std::vector<std::string>{"Unable to load nothingIcon from resources",
                                                "Unable to find nobody in resources"}));
    engine::log::Listen({});

    const auto icons = screen.AllBelow<IconGachaView>();
    ASSERT_EQ(icons.size(), 2);
    EXPECT_EQ(icons[0]->imgHolder->Sprite().Name(), "icons/money");
    EXPECT_EQ(icons[0]->imgHolder->Colour(), icons[0]->highlightColor);
    EXPECT_NE(icons[1]->imgHolder->Colour(), icons[1]->highlightColor);
    EXPECT_EQ(icons[0]->valueText->Text(), "50");
    const auto characters = screen.AllBelow<CharacterGachaView>();
    ASSERT_EQ(characters.size(), 3);
    for (size_t i = 1; i < characters.size(); ++i)
        EXPECT_GT(characters[i]->Host().Position().x, characters[i - 1]->Host().Position().x + 0.5f) << "side by side";
    EXPECT_TRUE(engine::Camera::Main());

    ui.HideTopMostMenu();
    Pass(1);
    EXPECT_TRUE(screen.AllBelow<IconGachaView>(Include::Inactive).empty());
    EXPECT_EQ(screen.AllBelow<CharacterGachaView>(Include::Inactive).size(), 2) << "those of earlier spins stay";
    EXPECT_FALSE(engine::Camera::Main());
}

TEST_F(DemoTest, ShowsPrizesThatComeWhileTheLastOnesGo) {
    const auto spin = [this] { ui.ShowPrizes({{"RESOURCES", "coins", 50}}).Detach(); };
    spin();
    Pass(1);
    ui.HideTopMostMenu();
    Pass(0.1);
    spin();
    Pass(1);
    EXPECT_EQ(screen.AllBelow<IconGachaView>().size(), 1);
    EXPECT_EQ(Top(), "ExampleGachaMenu");
}

TEST_F(DemoTest, HasAButtonForEachSale) {
    const auto buttons = [this] { return screen.AllBelow<SaleButton>().size(); };
    auto& sales = container->Get<SalesWarehouse>();
    const auto offer = [&sales](const std::string& id) {
        sales.Register(id, engine::MakeOwned<Sale>(SaleDynamicModel{.id = id}));
    };
    for (const char* id : {"SPRING", "SUMMER"}) offer(id);
    for (int i = 0; i < 2; ++i) {
        ui.ShowSalesMenu();
        Pass(1);
        EXPECT_EQ(buttons(), 2);
        if (i == 0) ui.HideTopMostMenu();
        Pass(1);
    }

    sales.Clear();
    offer("AUTUMN");
    Tap("SaleButton");
    EXPECT_EQ(buttons(), 3) << "the old ones stay, beside the one that there is now";
    const SaleButton& first = *screen.GetBelow<SaleButton>();
    EXPECT_EQ(first.Host().Get<engine::Image>()->Sprite().Name(), "pieces/btn_red") << "there is no such sale any more";
    EXPECT_FALSE(first.Host().Get<engine::Button>()->interactable);

    ui.HideTopMostMenu();
    Pass(1);
    ui.ShowSalesMenu();
    Pass(1);
    EXPECT_EQ(buttons(), 1);
    EXPECT_EQ(screen.GetBelow<SaleButton>()->Host().Get<engine::Image>()->Sprite().Name(), "pieces/btn_blue");
}

} // namespace
} // namespace game::kit
