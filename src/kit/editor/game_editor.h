#pragma once

#include "engine/canvas/rect.h"
#include "engine/input/input.h"
#include "engine/record/settings.h"
#include "engine/scene/template.h"
#include "framework/server/accounts/account_events.h"

/// The developers' own menu: a bar with a button for each page, and the open page below it on the left. Whoever holds a
/// finger still for a second shows or hides it, in games that were started with --developer. It steps aside for every
/// menu that opens, and may be called back above that.
namespace game::kit {

/// Makes a developer's game of the one that is about to start: --developer.
void StartForDevelopers();

/// The container of the scene that runs, for objects outside that scene.
engine::Container& SceneContainer();

/// A page of the editor. It signs up by `GameEditor::instance->RegisterMenu(*this)`.
class IGameEditorMenu : public engine::Object {
public:
    explicit IGameEditorMenu(std::string name, bool showInMenuBar = true)
        : name(std::move(name)), showInMenuBar(showInMenuBar) {}

    const std::string name;
    const bool showInMenuBar;

    virtual void Enable() {}  ///< it becomes the open page
    virtual void Disable() {} ///< it was that until now
    /// What it consists of (game_editor_ui.h), in every frame while it is open.
    virtual void DrawEditor() = 0;
    /// What it shows in the world, such as DebugLines.
    virtual void DrawGizmos() {}

protected:
    /// A service of the game as it runs now. Pages outlive scenes, so none is kept.
    template <class T>
    static T& Get() {
        return SceneContainer().Get<T>();
    }
};

/// Sizes in units of the canvas.
struct PlatformGameEditorSettings {
    int menuBarHeight = 40;
    int menuBarPadding = 5; ///< around the bar and the page
    int menuBarButtonWidth = 100;
    int menuWidth = 250;   ///< of the page
    int menuButtonW = 100; ///< for pages that want buttons of one width
    int fontSize = 15;
    int toggleSize = 10; ///< free around a toggle's mark

    int menuY() const { return menuBarHeight + menuBarPadding; } ///< where the page begins

    void List(engine::Fields& f);
};

struct GameEditorSettings final : engine::Settings<GameEditorSettings> {
    PlatformGameEditorSettings desktopUI, mobileUI;
    const PlatformGameEditorSettings* currentPlatformSettings = &mobileUI;

    void EnableMobileUI() { currentPlatformSettings = &mobileUI; }
    void EnableDesktopUI() { currentPlatformSettings = &desktopUI; }

    void List(engine::Fields& f) { f("desktopUI", desktopUI)("mobileUI", mobileUI); }
};

class GameEditor final : public engine::Component {
public:
    static constexpr float TOGGLE_PRESS_TIME = 1;        ///< seconds
    static constexpr float MAX_PRESS_DISTANCE_SQR = 4.0; ///< pixels, squared

    /// The one that there is.
    static inline engine::Ref<GameEditor> instance;

    bool isShown = false;
    void Toggle() { isShown = !isShown; }
    /// Whether a point lies on it; from the upper left, in units of the canvas.
    bool InGameEditor(float x, float y) const;

    // Pages, by their names. One that doesn't exist, or that exists already, is an error

    void RegisterMenu(IGameEditorMenu& menu);
    /// The open page, or null.
    IGameEditorMenu* GetCurrentMenu() const { return Find(_current); }
    bool IsMenuSelected() const { return !_current.empty(); }
    /// Opens a page, from which PopMenu leads back to this one.
    void PushMenu(const std::string& menuName);
    void PopMenu();
    void GoBack() { PopMenu(); }
    /// Opens a page, from which PopMenu leads back to this one and no further.
    void StartNewMenuStack(const std::string& menuName);
    /// Opens a page, or none, and changes nothing else.
    void EnableMenu(const std::string& dispName);
    /// Closes the page.
    void ClearMenu();

    const PlatformGameEditorSettings& Settings() const { return *_settings->currentPlatformSettings; }

    void List(engine::Fields& f) override { f("bar", _bar)("buttons", _buttons)("page", _page); }
    void OnAwake() override;

private:
    IGameEditorMenu* Find(std::string_view name) const;
    IGameEditorMenu& Need(const std::string& name) const;
    void Update();
    void FollowPress();
    void StepAside();
    void OnLoginError(const LoginErrorEvent&) { isShown = false; }
    void RefreshGUIStyle();
    void DrawBar();
    void DrawPage(IGameEditorMenu& menu);

    engine::Injected<GameEditorSettings> _settings;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    engine::Ref<engine::SceneObject> _bar, _buttons, _page;

    std::vector<engine::Ref<IGameEditorMenu>> _menus; // in the order in which they signed up
    std::string _current;                             // empty: no page is open
    std::vector<std::string> _stack;                  // of pages to return to, the next one last
    std::string _drawn;                               // whose things stand on the page

    engine::FirstFinger _finger; // that presses
    glm::vec2 _pressPosition{0};
    float _pressTime = 0;
    bool _isPressHandled = false;
};

} // namespace game::kit
