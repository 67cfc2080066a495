#include "game/lessons/dialog_menu.h"

#include "engine/base/clock.h"
#include "engine/record/enum_names.h"
#include "engine/text/localization.h"
#include "framework/ui/menu/ui_animations.h"
#include "framework/ui/sound/sound_service.h"

namespace game {
namespace {

const auto& menuType = engine::ComponentType::Of<DialogMenu>("DialogMenu");

constexpr float boxHidden = -100;           // above the lower edge
constexpr const char* restingFace = "Rest"; // before anything is said

/// How a line begins, in the order of the faces.
constexpr const char* voices[] = {Sounds::DialogMouthClosed, Sounds::DialogSmile, Sounds::DialogShy,
                                  Sounds::DialogMouthOpened, Sounds::DialogAngry};

} // namespace

using engine::Sequence;

void DialogMenu::List(engine::Fields& f) {
    Menu::List(f);
    f("_charactersPerSecond", _charactersPerSecond)("_backgroundContainer", _backgroundContainer);
    f("_backgroundButton", _backgroundButton)("_nextMessageArrow", _nextMessageArrow);
    f("_messageContainer", _messageContainer)("_labelCanvasGroup", _labelCanvasGroup)("_messageLabel", _messageLabel);
    f("_renderCanvasGroup", _renderCanvasGroup)("_character", _character);
}

void DialogMenu::InitializeInternal() {
    Use(*_backgroundButton, engine::On<&DialogMenu::OnContinueButtonClicked>(*this));
}

void DialogMenu::SetDialog(const DialogData& dialog, std::function<void()> onLineFinishedDisplaying) {
    if (IsVisible() && _lineSequence.IsActive()) _lineSequence.Complete(); // whoever waits for it isn't left waiting
    _onLineFinishedDisplaying = std::move(onLineFinishedDisplaying);
    _currentText = engine::Text(dialog.messageKey, dialog.messageSheet);
    _currentFace = dialog.face;
    _isDismissed = false;
    if (!IsVisible()) return;
    _transitionSequence.Kill();
    Sequence change(*this);
    change.Append(UIAnimations::FadeOut(*_labelCanvasGroup)).AppendCallback([this] { StartDialog(); });
    change.Append(UIAnimations::FadeIn(*_labelCanvasGroup));
    _transitionSequence = change;
}

void DialogMenu::MakeRoom(bool isOverMenu) {
    using engine::Tie;
    _boxShown = isOverMenu ? 12 : 108;
    engine::SceneObject &speaker = _renderCanvasGroup->Host(), &box = _messageContainer->Host();
    speaker.GetRect()->SetBox(Tie::Bottom, isOverMenu ? glm::vec4(-246, 28, 164, 180) : glm::vec4(-164, 235, 376, 414));
    _messageLabel->GetRect().SetBox(Tie::TopEdge,
                                    isOverMenu ? glm::vec4(196, 16, 48, 164) : glm::vec4(32, 28, 64, 138));
    (isOverMenu ? speaker : box).SetSiblingIndex(SIZE_MAX); // it stands in front
}

void DialogMenu::PreShow() {
    _messageLabel->SetText("");
    _nextMessageArrow->SetActive(false);
    ShowFace(restingFace);
}

engine::Tween DialogMenu::ShowInternal() {
    Sequence show(*this);
    show.Append(UIAnimations::FadeIn(*_backgroundContainer)).AppendInterval(0.2f);
    show.Append(UIAnimations::FadeIn(*_renderCanvasGroup));
    return show.Join(UIAnimations::AppearVertical(*_messageContainer, boxHidden, _boxShown));
}

engine::Tween DialogMenu::HideInternal() {
    Sequence hide(*this);
    hide.Append(UIAnimations::FadeOut(*_renderCanvasGroup));
    hide.Join(UIAnimations::DisappearVertical(*_messageContainer, 0, boxHidden - _boxShown));
    return hide.Append(UIAnimations::FadeOut(*_backgroundContainer));
}

void DialogMenu::HideInstantlyInternal() {
    for (const auto& part : {_backgroundContainer, _renderCanvasGroup, _messageContainer}) part->SetAlpha(0);
}

void DialogMenu::StartDialog() {
    _lineSequence.Kill();
    _nextMessageArrow->SetActive(false);
    ShowFace(engine::EnumName(_currentFace));
    _soundService->PlaySound(voices[static_cast<size_t>(_currentFace)]);
    Sequence line(*this);
    line.Append(UIAnimations::Type(*_messageLabel, _currentText, static_cast<float>(_charactersPerSecond)));
    line.AppendCallback([this] {
        _timeTyped = engine::Clock::The().Now();
        _nextMessageArrow->SetActive(true);
        if (const auto tell = std::exchange(_onLineFinishedDisplaying, {})) tell();
    });
    _lineSequence = line;
}

void DialogMenu::OnContinueButtonClicked() {
    constexpr double late = 0.4; // seconds: whoever taps as the last letters appear means to see them
    if (_lineSequence.IsActive()) {
        _lineSequence.Complete();
        _timeTyped = 0;
    } else if (engine::Clock::The().Now() - _timeTyped > late) {
        _isDismissed = true;
    }
}

void DialogMenu::ShowFace(std::string_view name) const {
    for (const auto& face : _character->Children()) face->SetActive(face->Name() == name);
}

// The controller

engine::Flow<> DialogMenuController::ShowDialog(DialogData dialog, std::function<void()> onLineFinishedDisplaying) {
    co_await WaitUntilSettled();
    _menu->SetDialog(dialog, std::move(onLineFinishedDisplaying));
    if (!_uiSystem->IsOnStack(*_menu)) {
        _menu->MakeRoom(_uiSystem->TopMostMenu() != nullptr);
        co_await ShowMenu();
    }
    co_await engine::Until([this] { return _menu->IsLineDismissed(); });
}

engine::Flow<> DialogMenuController::HideDialog() {
    while (_uiSystem->IsOnStack(*_menu)) { // whatever has come up above it goes first
        co_await HideMenu();
        co_await engine::Seconds(pollInterval);
    }
    co_await WaitUntilSettled();
}

} // namespace game
