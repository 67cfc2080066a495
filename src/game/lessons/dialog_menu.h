#pragma once

#include "engine/canvas/label.h"
#include "framework/ui/menu/menu_controller.h"

namespace game {

/// Machines use the names, and so do the faces in the dialog's template.
enum class EDialogFace { Serious, Happy, Satisfied, Surprised, Angry };

/// What somebody says, and with which face.
struct DialogData {
    std::string messageKey, messageSheet;
    EDialogFace face = EDialogFace::Serious;
};

/// Somebody explains. A line is typed letter by letter: a tap shows the rest of it, the next one goes on.
class DialogMenu final : public Menu {
public:
    static constexpr std::string_view continueButton = "DialogBackgroundButton"; ///< as wide as the screen

    /// Is said once the menu has appeared, or at once if it is open: the box stays, its text changes.
    void SetDialog(const DialogData& dialog, std::function<void()> onLineFinishedDisplaying = {});
    /// Over another menu the speaker is small and stands below, as they mostly explain what is there.
    void MakeRoom(bool isOverMenu);
    /// The player has gone on.
    bool IsLineDismissed() const { return _isDismissed; }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    engine::Tween ShowInternal() override;
    engine::Tween HideInternal() override;
    void HideInstantlyInternal() override;
    void PreShow() override;
    void PostShow() override { StartDialog(); }
    /// The back key goes on, too.
    void OnCloseButtonClicked() override { OnContinueButtonClicked(); }
    void OnContinueButtonClicked();

    void StartDialog();
    void ShowFace(std::string_view name) const;

    int _charactersPerSecond = 40;
    float _boxShown = 0; // above the lower edge
    engine::Ref<engine::CanvasGroup> _backgroundContainer, _renderCanvasGroup, _messageContainer, _labelCanvasGroup;
    engine::Ref<ButtonBase> _backgroundButton;
    engine::Ref<engine::SceneObject> _nextMessageArrow, _character;
    engine::Ref<engine::Label> _messageLabel;
    std::string _currentText;
    EDialogFace _currentFace = EDialogFace::Serious;
    engine::Tween _lineSequence, _transitionSequence;
    std::function<void()> _onLineFinishedDisplaying;
    bool _isDismissed = false;
    double _timeTyped = 0; // when all of a line stood there, unless a tap had asked for it
    engine::Injected<ISoundService> _soundService;
};

class DialogMenuController final : public MenuController<DialogMenu> {
public:
    /// Over when the player has gone on; never if the dialog is closed before. The dialog stays open for the next line.
    /// Calls the function once all of the line can be read.
    engine::Flow<> ShowDialog(DialogData dialog, std::function<void()> onLineFinishedDisplaying = {});
    /// Over when it is closed.
    engine::Flow<> HideDialog();
};

} // namespace game
