#include "framework/ui/menu/menu.h"

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/input/pointer.h"

namespace game {
namespace {

/// What lies beside a menu: a tap there leads back, as the back key does. A finger that slides doesn't.
class ClosesMenu final : public engine::RectPart, public engine::PointerListener {
    void OnPointerClick(engine::Pointer& pointer) override {
        if (glm::distance(pointer.position, pointer.pressPosition) > engine::Screen::The().DragThreshold()) return;
        Menu* menu = Host().GetAbove<Menu>();
        if (menu && !menu->HasJustOpened()) menu->OnAndroidBackButtonClicked();
    }
};
const auto& closesMenu = engine::ComponentType::Of<ClosesMenu>("ClosesMenu");

} // namespace

using engine::Sequence;
namespace log = engine::log;

/// By the clock, as nobody ticks the popup of a failed login.
bool Menu::HasJustOpened() const {
    return engine::Clock::The().Now() - _timeShown < 0.5;
}

void Menu::CountAsJustOpened() {
    _timeShown = engine::Clock::The().Now();
}

int Menu::SortingOrder() const {
    return _canvas->SortingOrder();
}

void Menu::Initialize() {
    if (_isInitialized) return;
    _canvas = Host().Get<engine::Canvas>();
    _canvasGroup = Host().Get<engine::CanvasGroup>();
    if (closeButton) Use(*closeButton, engine::On<&Menu::OnCloseButtonClicked>(*this));
    InitializeInternal();
    _isVisible = Host().IsActive();
    _isInitialized = true;
    engine::Canvases::The().Preload(Host());
}

void Menu::Use(ButtonBase& button, const engine::Handler<>& onClick) {
    button.Initialize();
    _buttons.push_back({button, onClick});
}

void Menu::Prepare() {
    PrepareInternal();
    engine::Canvases::The().Preload(Host());
}

void Menu::Dispose() {
    if (!_isInitialized) return;
    _canvasGroup->interactable = false; // a button that is still held presses nothing when it goes
    UnSubscribeToEvents();
    for (const UsedButton& used : std::exchange(_buttons, {}))
        if (used.button) used.button->Dispose();
    _subscriptions.clear();
    DisposeInternal();
    _isInitialized = _hasFocus = false;
    if (!_transition.IsActive()) return;
    _transition.Kill();
    _change = Change::None;
    _isTransitioning = false;
    Host().SetActive(false);
}

void Menu::SubscribeToEvents() {
    UnSubscribeToEvents();
    for (const UsedButton& used : _buttons)
        if (used.button) used.button->onClick.Add(used.onClick);
    for (const auto& subscribe : _subscriptions) subscribe(true);
    SubscribeToEventsInternal();
    _isSubscribedToEvents = true;
}

void Menu::UnSubscribeToEvents() {
    if (!_isSubscribedToEvents) return;
    UnSubscribeToEventsInternal();
    for (const UsedButton& used : _buttons)
        if (used.button) used.button->onClick.Remove(used.onClick);
    for (const auto& subscribe : _subscriptions) subscribe(false);
    _isSubscribedToEvents = false;
}

void Menu::GainFocus() {
    _hasFocus = true;
    SubscribeToEvents();
    Refresh(); // it has heard nothing meanwhile
    GainFocusInternal();
}

void Menu::LoseFocus() {
    _hasFocus = false;
    UnSubscribeToEvents();
    LoseFocusInternal();
}

Sequence Menu::Show() {
    log::Info("#UI# Showing menu {}", Host().Name());
    if (_isTransitioning) return Refuse("is transitioning. Show operation ignored.");
    if (_isVisible) return Refuse("is already visible. Show operation ignored.");
    return Play(Change::Show);
}

Sequence Menu::Hide() {
    log::Info("#UI# Hidding menu {}", Host().Name());
    if (_isTransitioning) return Refuse("is transitioning. Hide operation ignored.");
    if (!_isVisible) return Refuse("is already hidden. Hide operation ignored.");
    return Play(Change::Hide);
}

Sequence Menu::Refuse(const char* why) const {
    Sequence sequence(*this);
    sequence.AppendCallback([this, why] { log::Warning("#UI# Menu {} {}", Host().Name(), why); });
    return sequence;
}

Sequence Menu::Play(Change change) {
    const bool shows = change == Change::Show;
    Sequence sequence(*this);
    sequence.AppendCallback([this, shows] { shows ? StartShow() : StartHide(); });
    sequence.Append(shows ? ShowInternal() : HideInternal());
    sequence.AppendCallback([this, shows] { shows ? EndShow() : EndHide(); });
    _transition = sequence;
    _change = change;
    return sequence;
}

void Menu::StartShow() {
    log::Info("#UI# Starting to show menu {}", Host().Name());
    Refresh();
    PreShow();
    _isTransitioning = true;
    _canvasGroup->interactable = false;
    _canvasGroup->blocksRaycasts = true;
    Host().SetActive(true);
}

void Menu::EndShow() {
    log::Info("#UI# Menu {} finished showing.", Host().Name());
    _change = Change::None;
    _isVisible = true;
    _isTransitioning = false;
    _canvasGroup->interactable = true;
    _canvasGroup->blocksRaycasts = true;
    _visibleElapsedTime = 0;
    _timeShown = engine::Clock::The().Now();
    PostShow();
    onShow.Raise(*this);
}

void Menu::StartHide() {
    log::Info("#UI# Starting to hide menu {}", Host().Name());
    PreHide();
    _isTransitioning = true;
    _canvasGroup->interactable = false;
    _canvasGroup->blocksRaycasts = true;
}

void Menu::EndHide() {
    log::Info("#UI# Menu {} finished hidding.", Host().Name());
    _change = Change::None;
    _isVisible = false;
    _isTransitioning = false;
    _canvasGroup->interactable = false;
    _canvasGroup->blocksRaycasts = false;
    Host().SetActive(false);
    PostHide();
    onHide.Raise(*this);
}

void Menu::ShowInstantly() {
    Refresh();
    PreShow();
    _isVisible = true;
    _isTransitioning = false;
    Host().SetActive(true);
    ShowInstantlyInternal();
    PostShow();
}

void Menu::HideInstantly() {
    PreHide();
    _isVisible = false;
    _isTransitioning = false;
    Host().SetActive(false);
    HideInstantlyInternal();
    PostHide();
}

void Menu::ChangeSortOrder(std::string_view layerName, int order) {
    const int shift = order - _canvas->SortingOrder();
    if (shift != 0)
        for (engine::Canvas* canvas : Host().AllBelow<engine::Canvas>(engine::Include::Inactive))
            if (canvas != _canvas.Get() && canvas->OverridesSorting())
                canvas->SetSortingOrder(canvas->SortingOrder() + shift);
    _canvas->SetSorting(layerName, order);
}

void Menu::Tick(float deltaTime) {
    if (!_isVisible) return;
    _visibleElapsedTime += deltaTime;
    _sinceRefresh += deltaTime;
    if (_sinceRefresh >= 1) {
        _sinceRefresh = 0;
        Refresh();
    }
    TickInternal(deltaTime);
}

void Menu::OnAndroidBackButtonClicked() {
    if (closeButton)
        closeButton->onClick.Raise();
    else
        OnCloseButtonClicked();
}

} // namespace game
