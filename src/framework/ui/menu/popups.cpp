#include "framework/ui/menu/popups.h"

#include <algorithm>
#include <cmath>

#include "engine/inject/installer.h"
#include "engine/text/localization.h"
#include "framework/ui/menu/ui_animations.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::Flow;
using engine::On;

const auto& binaryChoice = ComponentType::Of<BinaryChoicePopup>("BinaryChoicePopup");
const auto& simple = ComponentType::Of<SimplePopup>("SimplePopup");
const auto& loading = ComponentType::Of<LoadingPopup>("LoadingPopup");
const auto& support = ComponentType::Of<SupportPopup>("SupportPopup");

const engine::Installer installer("PopupsInstaller", [](engine::Container& container) {
    BindMenu<BinaryChoicePopup, BinaryChoicePopupController, IBinaryChoicePopupEventsListener>(container);
    BindMenu<SimplePopup, SimplePopupController, ISimplePopupEventsListener>(container);
    BindMenu<LoadingPopup, LoadingPopupController, ILoadingPopupEventsListener>(container);
    BindMenu<SupportPopup, SupportPopupController, ISupportPopupEventsListener>(container);
});

} // namespace

// Popup

void Popup::List(engine::Fields& f) {
    Menu::List(f);
    f("blackBackground", blackBackground)("container", container);
    f("titleLabel", titleLabel)("messageLabel", messageLabel);
}

void Popup::PrepareInternal() {
    SetData(engine::Text("UI_WARNING"), engine::Text("UI_ERROR_MESSAGE") + engine::Text("UI_ARE_YOU_SURE"));
}

void Popup::SetData(std::string_view titleText, std::string_view messageText) {
    titleLabel->SetText(titleText);
    messageLabel->SetText(messageText);
}

void Popup::OnEnable() {
    engine::Localization::The().languageChanged.Add(On<&Popup::Translate>(*this));
}

void Popup::OnDisable() {
    engine::Localization::The().languageChanged.Remove(On<&Popup::Translate>(*this));
}

void Popup::Translate() {
    for (const auto& label : {titleLabel, messageLabel})
        label->SetText(engine::Localization::The().Translated(label->Text()));
}

engine::Tween Popup::ShowInternal() {
    return UIAnimations::FadeIn(*blackBackground).Join(UIAnimations::BouncyScaleIn(*container));
}

engine::Tween Popup::HideInternal() {
    return UIAnimations::FadeOut(*blackBackground).Join(UIAnimations::BouncyScaleOut(*container));
}

// A question with yes and no

void BinaryChoicePopup::List(engine::Fields& f) {
    Popup::List(f);
    f("yesButton", yesButton)("noButton", noButton);
}

void BinaryChoicePopup::InitializeInternal() {
    Use(*yesButton, On<&IBinaryChoicePopupEventsListener::OnConfirmButtonClicked>(*_listener));
    Use(*noButton, On<&IBinaryChoicePopupEventsListener::OnCancelButtonClicked>(*_listener));
}

Flow<> BinaryChoicePopupController::Ask(std::string titleText, std::string messageText, Callback onConfirm,
                                        Callback onCancel) {
    co_await ShowMenuWith(std::move(titleText), std::move(messageText));
    onConfirmCallback = std::move(onConfirm);
    onCancelCallback = std::move(onCancel);
}

void BinaryChoicePopupController::OnConfirmButtonClicked() {
    Answer(onConfirmCallback, false);
}

void BinaryChoicePopupController::OnCancelButtonClicked() {
    Answer(onCancelCallback, true);
}

void BinaryChoicePopupController::Answer(const Callback& callback, bool closes) {
    if (!_uiSystem->IsOnStack(*_menu)) return;
    if (closes) HideMenu().Detach();
    if (const Callback answer = callback) answer(); // a copy: it may ask the next question
}

void BinaryChoicePopupController::DisposeInternal() {
    onConfirmCallback = onCancelCallback = nullptr;
}

// A message that the player closes

Flow<> SimplePopupController::ShowMenu(std::string titleText, std::string messageText, std::function<void()> closed) {
    co_await ShowMenuWith(std::move(titleText), std::move(messageText));
    onClosed = std::move(closed);
}

Flow<> SimplePopupController::ShowModalMenu(std::string titleText, std::string messageText) {
    co_await ShowMenuWith(std::move(titleText), std::move(messageText));
    const int before = timesClosed;
    while (timesClosed == before || _menu->IsHiding()) co_await engine::Seconds(pollInterval);
}

void SimplePopupController::OnSimplePopupClosed() {
    ++timesClosed;
    if (const auto closed = std::exchange(onClosed, nullptr)) closed();
}

// A wait that the caller ends

void LoadingPopup::List(engine::Fields& f) {
    Popup::List(f);
    f("badges", badges);
}

void LoadingPopup::TickInternal(float) {
    constexpr float patience = 0.5f, fade = 0.1f; // seconds
    Group().SetAlpha(std::clamp((VisibleElapsedTime() - patience) / fade, 0.0f, 1.0f));
    constexpr float secondsEach = 0.25f, dimmest = 0.35f, largest = 64.0f / 48;
    const float count = static_cast<float>(badges.size());
    const float brightest = std::fmod(VisibleElapsedTime() / secondsEach, count);
    for (size_t i = 0; i < badges.size(); ++i) {
        const float away = std::abs(static_cast<float>(i) - brightest);
        const float light = 1 - std::min({away, count - away, 2.0f}) / 2;
        badges[i]->SetColour(engine::Colour().WithAlpha(glm::mix(dimmest, 1.0f, light)));
        badges[i]->Host().SetScale(glm::vec3(glm::mix(1.0f, largest, std::max(0.0f, light * 2 - 1))));
    }
}

Flow<> LoadingPopupController::ShowMenu(std::string titleText, std::string messageText) {
    isRequested = true;
    co_await WaitUntilSettled();
    if (isRequested) co_await ShowMenuWith(std::move(titleText), std::move(messageText));
}

Flow<> LoadingPopupController::HideMenu() {
    isRequested = false;
    while (!isRequested && _uiSystem->IsOnStack(*_menu)) {
        const bool isCovered = _uiSystem->TopMostMenu() != &*_menu;
        if (!isCovered && !_menu->IsShowing()) co_return co_await MenuController::HideMenu();
        co_await engine::Seconds(pollInterval);
    }
}

} // namespace game
