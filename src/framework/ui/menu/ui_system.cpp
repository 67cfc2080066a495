#include "framework/ui/menu/ui_system.h"

#include "engine/base/log.h"
#include "engine/reports.h"
#include "engine/scene/scenes.h"
#include "framework/start/kernel.h"
#include "framework/ui/menu/input_filter.h"
#include "framework/ui/menu/menu_controller.h"

namespace game {
namespace {

constexpr int sortOrderStep = 100;
constexpr const char* transitions = "UI stack"; // the id of all that is under way

} // namespace

using engine::Sequence;
namespace log = engine::log;

void UISystem::List(engine::Fields& f) {
    f("_menusInitialSortOrder", _menusInitialSortOrder)("_uiContainer", _uiContainer);
    f("_menusContainer", _menusContainer)("_topBarRect", _topBarRect)("_mainMenu", _mainMenu);
}

void UISystem::OnMade() {
    engine::Reports::The().Add("menus", engine::On<&UISystem::Report>(*this));
}

void UISystem::Report(engine::Json& menus) {
    menus["top"] = TopMostMenu() ? TopMostMenu()->Host().Name() : "";
    for (const auto& menu : _menusStack) menus["open"].Add(menu->Host().Name());
}

void UISystem::Initialize() {
    _menusStack.clear();
    AdjustForNotch();
    ForEachMenu(&MenuControllerBase::Initialize);
    InitializeInternal();
    _mainMenu->Initialize();
    _mainMenu->HideInstantly();
}

void UISystem::PrepareMenus() {
    ForEachMenu(&MenuControllerBase::Prepare);
}

void UISystem::Dispose() {
    engine::Tweens::The().Kill(transitions);
    ForEachMenu(&MenuControllerBase::Dispose);
    DisposeInternal();
    _mainMenu->Dispose();
    for (const auto& menu : _menusStack)
        if (menu) menu->Host().SetActive(false);
    _menusStack.clear();
}

void UISystem::ForEachMenu(void (MenuControllerBase::*what)()) const {
    for (MenuControllerBase* menu : _container->All<MenuControllerBase>())
        engine::Guarded("menu", [&] { (menu->*what)(); });
}

MenuControllerBase* UISystem::FindMenu(std::string_view name) const {
    for (MenuControllerBase* menu : _container->All<MenuControllerBase>())
        if (menu->MenuName() == name) return menu;
    return nullptr;
}

void UISystem::Open(std::string_view name) const {
    MenuControllerBase* menu = FindMenu(name);
    if (!menu) return log::Error("#UI# There is no menu {}", name);
    menu->ShowMenu().Detach();
}

void UISystem::Tick(float deltaTime) {
    // A menu that was destroyed while it was open would keep those below it from being closed.
    std::erase_if(_menusStack, [](const auto& menu) { return !menu; });
    const auto& filter = _inputModule->clickableObject;
    const bool isBackOpen = !filter || filter->empty() || *filter == "BackButton";
    if (isBackOpen && engine::Input::The().WentDown(engine::Key::Escape) && !IsCovered()) {
        if (Menu* top = TopMostMenu())
            top->OnAndroidBackButtonClicked();
        else
            ShowCloseGamePopup();
    }
    _mainMenu->Tick(deltaTime);
    if (Menu* top = TopMostMenu()) top->Tick(deltaTime);
    TickInternal(deltaTime);
}

bool UISystem::IsCovered() {
    return engine::Scenes::The().Root().GetBelow<ICover>() != nullptr;
}

bool UISystem::HasLargeSafeAreaAtTop() {
    constexpr float largestFrame = 0.05f; // of the height; a notch takes more
    return CalculateSafeResolutionVerticalDelta() > engine::Screen::The().Size().y * largestFrame;
}

bool UISystem::IsScreenIphoneXResolution() {
    const glm::vec2 size = engine::Screen::The().Size();
    return size.x / size.y <= 0.4621f;
}

float UISystem::CalculateSafeResolutionVerticalDelta() {
    return engine::Screen::The().Size().y - engine::Screen::The().SafeSize().y;
}

float UISystem::CalculateSafeResolutionHorizontalDelta() {
    return engine::Screen::The().Size().x - engine::Screen::The().SafeSize().x;
}

void UISystem::AdjustForNotch() {
    const float room = HasNotch() ? 0 : 80; // that everything below leaves for a notch
    _topBarRect->SetPosition({0, room});
    _menusContainer->SetPosition({0, room / 2});
    _menusContainer->SetSize(1, _uiContainer->SizeDelta().y + room);
}

bool UISystem::IsOnStack(const Menu& menu) const {
    return std::find(_menusStack.begin(), _menusStack.end(), &menu) != _menusStack.end();
}

Sequence UISystem::ShowMenu(Menu& menu) {
    Sequence sequence(menu);
    sequence.SetId(transitions);
    if (IsOnStack(menu) || menu.IsVisible()) {
        sequence.AppendCallback(
            [] { log::Info("#UI# Menu is already somewhere in the menus stack. It can't be shown again."); });
        return sequence;
    }
    if (menu.IsTransitioning()) {
        sequence.AppendCallback([] {
            log::Info("#UI# Menu is transitioning. The show commands will be ignored to not break the animations.");
        });
        return sequence;
    }
    // Not from the one below: it may have been opened just now, too, and not be in its place yet.
    const int order = _menusInitialSortOrder + sortOrderStep * static_cast<int>(_menusStack.size());
    _menusStack.push_back(&menu);
    sequence.AppendCallback([this, &menu, order] {
        if (Menu* top = TopMostMenu()) top->LoseFocus();
        menu.Host().SetActive(true);
        menu.ChangeSortOrder("UI", order);
        OnMenuShowStarted(menu);
    });
    sequence.Append(menu.Show());
    sequence.AppendCallback([this, &menu] {
        const auto close = engine::On<&UISystem::OnMenuCloseButtonClicked>(*this);
        menu.onCloseButtonClicked.Remove(close); // it still has this one if it was open when the player travelled
        menu.onCloseButtonClicked.Add(close);
        menu.GainFocus();
        OnMenuShowFinished(menu);
    });
    return sequence;
}

Sequence UISystem::HideMenu(Menu& menu) {
    Sequence sequence(menu);
    sequence.SetId(transitions);
    const char* refusal = nullptr;
    if (!IsOnStack(menu))
        refusal = "is not on the menus stack. Ignoring the hide command.";
    else if (menu.IsTransitioning() || menu.IsShowing())
        refusal = "is transitioning. Ignoring hide command to avoid breaking the animations.";
    else if (menu.mustStayOpen)
        refusal = "still waits for an answer. Ignoring the hide command.";
    else if (TopMostMenu() != &menu)
        refusal =
            "is not the top most menu. Ignoring hide command. You should close menus in order from top to bottom.";
    if (refusal) {
        // No error: the player may have been quicker than whoever asks.
        sequence.AppendCallback([&menu, refusal] { log::Warning("#UI# Menu {} {}", menu.Host().Name(), refusal); });
        return sequence;
    }
    _menusStack.pop_back();
    sequence.AppendCallback([this, &menu] {
        menu.onCloseButtonClicked.Remove(engine::On<&UISystem::OnMenuCloseButtonClicked>(*this));
        menu.LoseFocus();
        OnMenuHideStarted(menu);
    });
    sequence.Append(menu.Hide());
    sequence.AppendCallback([this, &menu] {
        OnMenuHideFinished(menu);
        menu.Host().SetActive(false);
    });
    if (Menu* below = TopMostMenu())
        sequence.AppendCallback([this, below = engine::Ref(below)] {
            if (below && IsOnStack(*below)) below->GainFocus(); // unless it was closed meanwhile
        });
    else
        OnLastMenuClosed();
    return sequence;
}

void UISystem::HideTopMostMenu() {
    if (Menu* top = TopMostMenu()) HideMenu(*top);
}

void UISystem::OnMenuCloseButtonClicked(Menu& menu) {
    if (TopMostMenu() == &menu)
        HideTopMostMenu();
    else
        // Another finger has opened the one on top.
        log::Warning("#UI# Received close button event from a menu that's not at the top. Ignoring it.");
}

void UISystem::ShowMainMenu(std::function<void()> onFinished) {
    if (_mainMenu->IsVisible()) {
        if (onFinished) onFinished();
        return;
    }
    _mainMenu->Show().OnComplete([this, onFinished = std::move(onFinished)] {
        _mainMenu->GainFocus();
        if (onFinished) onFinished();
    });
}

engine::Flow<> UISystem::HideMainMenu(std::function<void()> onFinished) {
    _mainMenu->LoseFocus();
    Sequence hide = _mainMenu->Hide();
    if (onFinished) hide.OnComplete(std::move(onFinished));
    while (hide.IsActive()) co_await engine::EndOfFrame();
}

} // namespace game
