#pragma once

#include "engine/canvas/scroll_view.h"
#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/menu/sliding_menu.h"
#include "framework/ui/parts/widget.h"
#include "game/support/support.h"

namespace game::standin {

/// Questions, each of which leads to its answer.
class HelpPage final : public SlidingMenu {
public:
    /// By its name on the page; the list if there is none.
    void ShowTopic(std::string_view topic);

    void List(engine::Fields& f) override;

    /// From an article to the list, from there out.
    void OnAndroidBackButtonClicked() override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void PreShow() override { _list->Need<engine::ScrollView>().SetOffset({0, 0}); }
    void ShowList() { ShowTopic(""); }

    engine::Ref<engine::SceneObject> _list, _article;
    engine::Ref<engine::Image> _icon;
    engine::Ref<engine::Label> _title, _text;
    engine::Ref<ButtonBase> _backButton;
};

/// A question on the page. Its object bears the name of its texts in the sheet "HELP".
class HelpTopic final : public BaseWidget {
    void InitializeInternal() override;
    void Open();
};

/// Takes the place of the support service. Nobody reads what players would write, and the page says so.
class HelpDesk final : public MenuController<HelpPage>, public ISupportService {
    void Install(const std::string&, const std::string&, const std::string&, const engine::Json&) override {}
    void Login(const std::string&, const std::string&) override {}
    void RegisterDeviceToken(const std::string&) override {}
    void HandlePushNotification(const engine::Json&) override {}
    void ShowConversation(const engine::Json&) override { Open("Contact"); }
    void ShowFAQs(const std::string& section, const engine::Json&) override { Open(section); }
    void Open(std::string_view topic);
};

} // namespace game::standin
