#include "kit/demo/example_menus.h"

#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "framework/server/calls/call_events.h"
#include "framework/ui/menu/ui_animations.h"
#include "kit/demo/level_menu.h"
#include "kit/editor/game_editor.h"
#include "kit/services/service_section.h"
#include "kit/tutorial/tutorial.h"

namespace game::kit {
namespace {

const auto mainMenu = engine::ComponentType::Of<ExampleMainMenu>("ExampleMainMenu");
const auto navigationMenu = engine::ComponentType::Of<ExampleNavigationMenu>("ExampleNavigationMenu");
const auto gachaMenu = engine::ComponentType::Of<ExampleGachaMenu>("ExampleGachaMenu");
const auto uiSystem = engine::ComponentType::Of<ExampleUISystem>("ExampleUISystem");

/// Opens any menu of the scene.
class MenusSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        for (MenuControllerBase* menu : SceneContainer().All<MenuControllerBase>())
            if (GameEditorUI::Button(menu->MenuName())) _menus->Open(menu->MenuName());
        if (GameEditorUI::Button("ExampleSalesMenu")) _menus->ShowSalesMenu();
    }

private:
    engine::Injected<ExampleUISystem> _menus;
};

const engine::Installer installer("ExampleMenusInstaller", [](engine::Container& container) {
    container.Bind<ExampleUISystem, UISystem>().From(&engine::InScene<ExampleUISystem>);
    container.Bind<engine::Each<ServiceSection>>().To<MenusSection>("All menus");
    BindMenu<LevelMenu, LevelMenuController>(container);
});

constexpr float mainMenuSlide = 100; // upwards
constexpr float gachaMenuSlide = -200;
constexpr float stageWidth = 2.4f;      // that the preview's camera sees
constexpr glm::vec3 offStage(0, 0, 20); // behind the preview's camera

} // namespace

// ExampleMainMenu

engine::Tween ExampleMainMenu::ShowInternal() {
    return UIAnimations::AppearVertical(Group(), _restY + mainMenuSlide, _restY);
}

engine::Tween ExampleMainMenu::HideInternal() {
    return UIAnimations::DisappearVertical(Group(), 0, mainMenuSlide);
}

// ExampleNavigationMenu

void ExampleNavigationMenu::List(engine::Fields& f) {
    Menu::List(f);
    f("gachaButton", _gachaButton)("salesButton", _salesButton);
}

void ExampleNavigationMenu::InitializeInternal() {
    Use(*_gachaButton, engine::On<&ExampleNavigationMenu::OnGachaClicked>(*this));
    Use(*_salesButton, engine::On<&ExampleNavigationMenu::OnSalesClicked>(*this));
}

engine::Tween ExampleNavigationMenu::ShowInternal() {
    return UIAnimations::FadeIn(Group());
}

engine::Tween ExampleNavigationMenu::HideInternal() {
    return UIAnimations::FadeOut(Group());
}

/// The buttons lead nowhere where the menus are somebody else's.
void ExampleNavigationMenu::OnGachaClicked() {
    if (auto* system = dynamic_cast<ExampleUISystem*>(&*_uiSystem)) system->ShowGachaMenu();
}

void ExampleNavigationMenu::OnSalesClicked() {
    if (auto* system = dynamic_cast<ExampleUISystem*>(&*_uiSystem)) system->ShowSalesMenu();
}

// ExampleGachaMenu

void ExampleGachaMenu::List(engine::Fields& f) {
    Menu::List(f);
    f("iconsGrid", _iconsGrid)("characterPlaceHolder", _characterPlaceHolder)("previewCamera", _previewCamera);
    f("hint", _hint);
    f("iconGachaView", _iconGachaView)("characterGachaView", _characterGachaView);
}

void ExampleGachaMenu::InitializeInternal() {
    _previewCamera->SetActive(false);
}

engine::Tween ExampleGachaMenu::ShowInternal() {
    return UIAnimations::AppearVertical(Group(), gachaMenuSlide, 0);
}

engine::Tween ExampleGachaMenu::HideInternal() {
    return UIAnimations::DisappearVertical(Group(), 0, gachaMenuSlide);
}

void ExampleGachaMenu::AssociatePrizes(const std::vector<GachaPrizesModel>& prizes) {
    const auto show = [](const GachaPrizesModel& prize, const engine::TemplateName& view, engine::SceneObject& parent) {
        engine::SceneObject& made = view.Create(parent);
        made.GetBelow<GachaPrizeView>(engine::Include::Inactive)->Setup(prize);
        return engine::Ref(&made);
    };
    for (const GachaPrizesModel& prize : prizes) {
        const GachaType type = TypeOf(prize);
        if (type == GachaType::RESOURCES) _iconsCreated.push_back(show(prize, _iconGachaView, *_iconsGrid));
        if (type == GachaType::CHARACTERS) _characterCreated = show(prize, _characterGachaView, *_characterPlaceHolder);
    }
    const auto& characters = _characterPlaceHolder->Children();
    const float width = stageWidth / static_cast<float>(std::max<size_t>(characters.size(), 2)); // of each one's place
    float place = -width * static_cast<float>(characters.size()) / 2;
    for (const auto& character : characters) {
        character->SetPosition({place + width / 2, 0, 0});
        place += width;
    }
    ShowHint();
}

void ExampleGachaMenu::PreShow() {
    _previewCamera->SetActive(true);
    ShowHint();
}

/// Characters of earlier spins stay in the scene, but nobody sees them with the next ones.
void ExampleGachaMenu::PostHide() {
    _previewCamera->SetActive(false);
    for (const auto& icon : std::exchange(_iconsCreated, {}))
        if (icon) icon->Destroy();
    if (_characterCreated) _characterCreated->Destroy();
    const auto& others = _characterPlaceHolder->Children();
    while (!others.empty()) {
        others.front()->SetPosition(offStage);
        others.front()->SetParent(*_characterPlaceHolder->Parent());
    }
}

// ExampleUISystem

void ExampleUISystem::List(engine::Fields& f) {
    UISystem::List(f);
    f("navigationMenu", _navigationMenu)("gachaMenu", _gachaMenu)("salesMenu", _salesMenu);
}

void ExampleUISystem::InitializeInternal() {
    _navigationMenu->Initialize();
    _gachaMenu->Initialize();
    _salesMenu->Initialize();
    _mainMenu->Initialize();
    _mainMenu->HideInstantly(); // only then it can appear
    ShowMainMenu();
    _navigationMenu->HideInstantly();
    ShowNavigationMenu();
    _messageBus->Subscribe(engine::On<&ExampleUISystem::OnPrizesDrawn>(*this));
}

void ExampleUISystem::DisposeInternal() {
    _messageBus->UnSubscribe(engine::On<&ExampleUISystem::OnPrizesDrawn>(*this));
    _navigationMenu->Dispose();
    _gachaMenu->Dispose();
    _salesMenu->Dispose();
}

void ExampleUISystem::OnPrizesDrawn(const EventGachaCallSuccessful& event) {
    ShowPrizes(event.prizes).Detach();
}

engine::Flow<> ExampleUISystem::ShowPrizes(std::vector<GachaPrizesModel> prizes) {
    co_await engine::Until([this] { return !_gachaMenu->IsHiding(); }); // or the new prizes would go with the old ones
    _gachaMenu->AssociatePrizes(prizes);
    ShowGachaMenu();
}

/// Hides the developers' page, which would cover the menu, and skips the tutorial: the player found the way without it.
void ExampleUISystem::OnMenuShowStarted(Menu& menu) {
    if (&menu == _navigationMenu.Get()) return;
    if (GameEditor::instance) GameEditor::instance->isShown = false;
    for (TutorialController* tutorial : engine::Scenes::The().Root().AllBelow<TutorialController>())
        if (tutorial->IsRunning()) {
            tutorial->SetProgress(TutorialController::COMPLETED_PROGRESS_LEVEL);
            tutorial->SkipTutorial();
        }
}

void ExampleUISystem::TickInternal(float) {
    if (engine::Input::The().WentDown(engine::Key::Digit1)) ShowNavigationMenu();
}

} // namespace game::kit
