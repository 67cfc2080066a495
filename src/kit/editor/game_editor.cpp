#include "kit/editor/game_editor.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/clock.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "framework/debug.h"
#include "framework/start/app.h"
#include "game/hud/quillan_ui_system.h"
#include "kit/editor/game_editor_ui.h"

namespace game::kit {
namespace {

const auto gameEditor = engine::ComponentType::Of<GameEditor>("GameEditor");

const engine::Installer installer("DIGameEditorInstaller", [](engine::Container& container) {
    container.Bind<GameEditorSettings>().To<GameEditorSettings>();
});

} // namespace

const auto option = App::options.emplace("--developer", StartForDevelopers);

void StartForDevelopers() {
    if (std::exchange(Debug::isDebugBuild, true)) return;
    App::persistentScenes.emplace_back("Developer");
}

engine::Container& SceneContainer() {
    return engine::Scenes::The().Root().Children().back()->Home();
}

void PlatformGameEditorSettings::List(engine::Fields& f) {
    f("menuBarHeight", menuBarHeight)("menuBarPadding", menuBarPadding)("menuBarButtonWidth", menuBarButtonWidth);
    f("menuWidth", menuWidth)("menuButtonW", menuButtonW)("fontSize", fontSize)("toggleSize", toggleSize);
}

void GameEditor::OnAwake() {
    if (instance) return Host().Destroy();
    instance = this;
    _settings->EnableMobileUI();
    RefreshGUIStyle();
    engine::FrameLoop::The().Add(engine::Phase::Moved, engine::On<&GameEditor::Update>(*this));
    _messageBus->SubscribeToGlobalBus(engine::On<&GameEditor::OnLoginError>(*this));
}

/// Its parts themselves are styled as they are made.
void GameEditor::RefreshGUIStyle() {
    const PlatformGameEditorSettings& settings = Settings();
    const float padding = static_cast<float>(settings.menuBarPadding);
    _bar->GetRect()->SetBox(engine::Tie::TopEdge,
                            {padding, padding, padding, static_cast<float>(settings.menuBarHeight)});
    _page->GetRect()->SetBox(engine::Tie::LeftEdge, {padding, static_cast<float>(settings.menuY()),
                                                     static_cast<float>(settings.menuWidth), padding});
}

bool GameEditor::InGameEditor(float x, float y) const {
    const PlatformGameEditorSettings& settings = Settings();
    if (!isShown) return false;
    return y < static_cast<float>(settings.menuY()) ||
           (IsMenuSelected() && x < static_cast<float>(settings.menuWidth + settings.menuBarPadding));
}

// Pages

IGameEditorMenu* GameEditor::Find(std::string_view name) const {
    const auto found = std::ranges::find_if(_menus, [name](const auto& menu) { return menu && menu->name == name; });
    return found == _menus.end() ? nullptr : found->Get();
}

void GameEditor::RegisterMenu(IGameEditorMenu& menu) {
    if (Find(menu.name)) throw std::invalid_argument("there is a page " + menu.name + " already");
    _menus.emplace_back(&menu);
}

IGameEditorMenu& GameEditor::Need(const std::string& name) const {
    if (IGameEditorMenu* menu = Find(name)) return *menu;
    throw std::invalid_argument("there is no page " + name);
}

void GameEditor::EnableMenu(const std::string& dispName) {
    IGameEditorMenu* next = dispName.empty() ? nullptr : &Need(dispName);
    if (IGameEditorMenu* last = GetCurrentMenu()) last->Disable();
    _current = dispName;
    if (next) next->Enable();
}

void GameEditor::PushMenu(const std::string& menuName) {
    Need(menuName);
    if (IsMenuSelected()) _stack.push_back(_current);
    EnableMenu(menuName);
}

void GameEditor::PopMenu() {
    if (_stack.empty()) return;
    const std::string last = _stack.back();
    _stack.pop_back();
    EnableMenu(last);
}

void GameEditor::StartNewMenuStack(const std::string& menuName) {
    _stack.clear();
    PushMenu(menuName);
}

void GameEditor::ClearMenu() {
    _stack.clear();
    EnableMenu("");
}

// Each frame, when all else has moved

void GameEditor::Update() {
    FollowPress();
    StepAside();
    _bar->SetActive(isShown);
    if (isShown) DrawBar();
    IGameEditorMenu* menu = GetCurrentMenu();
    _page->SetActive(isShown && menu);
    if (!isShown || !menu) return;
    DrawPage(*menu);
    engine::Guarded(menu->name, [menu] { menu->DrawGizmos(); });
}

/// Hides the editor when a menu opens. The kit's example menus do that themselves, as one of them is always open.
void GameEditor::StepAside() {
    const auto* game = SceneContainer().Find<QuillanUISystem>();
    const Menu* top = game ? game->TopMostMenu() : nullptr;
    if (top && top->IsShowing()) isShown = false;
}

/// A press counts if the finger is near its first place when the second is over, wherever it was in between.
void GameEditor::FollowPress() {
    for (const engine::InputEvent& event : engine::Input::The().Events()) {
        if (!_finger.Follow(event) || !_finger.IsDown()) continue;
        _pressPosition = _finger.Position();
        _pressTime = 0;
        _isPressHandled = false;
    }
    if (!Debug::isDebugBuild || !_finger.IsDown()) return;
    _pressTime += engine::Clock::The().Delta();
    if (_isPressHandled || _pressTime < TOGGLE_PRESS_TIME) return;
    _isPressHandled = true;
    const glm::vec2 moved = _finger.Position() - _pressPosition;
    if (glm::dot(moved, moved) >= MAX_PRESS_DISTANCE_SQR) return;
    Toggle();
    engine::Input::The().Add({.kind = engine::InputEvent::Kind::Cancel}); // what lies under the finger isn't meant
}

void GameEditor::DrawBar() {
    GameEditorUI::Draw(*_buttons, [this] {
        for (size_t i = 0; i < _menus.size(); ++i) { // a page may sign up others
            if (!_menus[i] || !_menus[i]->showInMenuBar) continue;
            const std::string& name = _menus[i]->name;
            const bool isOpen = name == _current;
            if (!GameEditorUI::PageButton(name, static_cast<float>(Settings().menuBarButtonWidth), isOpen)) continue;
            if (isOpen)
                ClearMenu();
            else
                StartNewMenuStack(name);
        }
    });
}

void GameEditor::DrawPage(IGameEditorMenu& menu) {
    // Nothing of another page is taken over.
    if (std::exchange(_drawn, _current) != _current) GameEditorUI::Draw(*_page, [] {});
    GameEditorUI::Draw(*_page, [&menu] { menu.DrawEditor(); });
}

} // namespace game::kit
