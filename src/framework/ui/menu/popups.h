#pragma once

#include <functional>

#include "engine/canvas/label.h"
#include "framework/ui/menu/menu_controller.h"

/// The four popups that the whole game uses. Callers use the controllers and pass texts in the player's language. Each
/// popup is there once: a second request while it is open replaces its texts and callbacks, and one that comes while it
/// disappears waits until it is gone.
namespace game {

/// What the four have in common: a panel with a title and a message that bounces in over a dimmed game.
class Popup : public Menu {
public:
    void SetData(std::string_view titleText, std::string_view messageText);
    void List(engine::Fields& f) override;

protected:
    /// Most letters that it will ever need are made before somebody waits for them.
    void PrepareInternal() override;
    engine::Tween ShowInternal() override;
    engine::Tween HideInternal() override;
    void ShowInstantlyInternal() override { blackBackground->SetAlpha(1); }
    void HideInstantlyInternal() override { blackBackground->SetAlpha(0); }
    void OnEnable() override;
    void OnDisable() override;

private:
    void Translate();

    engine::Ref<engine::CanvasGroup> blackBackground, container;
    engine::Ref<engine::Label> titleLabel, messageLabel;
};

// A question with yes and no

struct IBinaryChoicePopupEventsListener {
    virtual ~IBinaryChoicePopupEventsListener() = default;
    virtual void OnConfirmButtonClicked() = 0;
    virtual void OnCancelButtonClicked() = 0;
};

class BinaryChoicePopup final : public Popup {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;

    engine::Ref<ButtonBase> yesButton, noButton;
    engine::Injected<IBinaryChoicePopupEventsListener> _listener;
};

class BinaryChoicePopupController final : public MenuController<BinaryChoicePopup>,
                                          public IBinaryChoicePopupEventsListener {
public:
    using Callback = std::function<void()>;
    /// "Yes" runs its callback and leaves the popup open: the caller closes it. "No" closes it, then runs its callback.
    /// The back key only closes it.
    void ShowMenu(std::string titleText, std::string messageText, Callback onConfirm, Callback onCancel = {}) {
        Ask(std::move(titleText), std::move(messageText), std::move(onConfirm), std::move(onCancel)).Detach();
    }

    void OnConfirmButtonClicked() override;
    void OnCancelButtonClicked() override;

private:
    void DisposeInternal() override;
    engine::Flow<> Ask(std::string titleText, std::string messageText, Callback onConfirm, Callback onCancel);
    /// Runs a callback, but not for a second answer to the same question.
    void Answer(const Callback& callback, bool closes);

    Callback onConfirmCallback, onCancelCallback;
};

// A message that the player closes

struct ISimplePopupEventsListener {
    virtual ~ISimplePopupEventsListener() = default;
    virtual void OnSimplePopupClosed() = 0;
};

class SimplePopup final : public Popup {
    void PreHide() override { _listener->OnSimplePopupClosed(); }

    engine::Injected<ISimplePopupEventsListener> _listener;
};

class SimplePopupController final : public MenuController<SimplePopup>, public ISimplePopupEventsListener {
public:
    /// `onClosed` runs once, as soon as the popup begins to disappear.
    engine::Flow<> ShowMenu(std::string titleText, std::string messageText, std::function<void()> onClosed = {});
    /// Over when the popup has disappeared.
    engine::Flow<> ShowModalMenu(std::string titleText, std::string messageText);

    void OnSimplePopupClosed() override;

private:
    void DisposeInternal() override { onClosed = nullptr; }

    std::function<void()> onClosed;
    int timesClosed = 0;
};

// A wait that the caller ends

/// Nothing on it can be pressed.
struct ILoadingPopupEventsListener {};

class LoadingPopup final : public Popup {
public:
    void List(engine::Fields& f) override;

private:
    void PreShow() override { Group().SetAlpha(0); } ///< nobody reads of a wait that is over at once
    void TickInternal(float deltaTime) override;

    std::vector<engine::Ref<engine::Image>> badges; // light up one after the other
};

class LoadingPopupController final : public MenuController<LoadingPopup>, public ILoadingPopupEventsListener {
public:
    engine::Flow<> ShowMenu(std::string titleText, std::string messageText);
    /// Closes this popup and no other menu, also if the player closed it before. One that waits to appear never does.
    engine::Flow<> HideMenu();
    using MenuController::WaitUntilSettled;

private:
    bool isRequested = false;
};

// A message about a failed purchase

/// Its one button only closes it.
struct ISupportPopupEventsListener {};

class SupportPopup final : public Popup {};

class SupportPopupController final : public MenuController<SupportPopup>, public ISupportPopupEventsListener {
public:
    void ShowMenu(std::string titleText, std::string messageText) {
        ShowMenuWith(std::move(titleText), std::move(messageText)).Detach();
    }
};

} // namespace game
