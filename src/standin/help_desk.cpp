#include "standin/help_desk.h"

#include "engine/inject/installer.h"
#include "engine/text/localization.h"
#include "framework/text/words.h"

namespace game::standin {
namespace {

const auto& helpPage = engine::ComponentType::Of<HelpPage>("HelpPage");
const auto& helpTopic = engine::ComponentType::Of<HelpTopic>("HelpTopic");

const engine::Installer installer("HelpDeskInstaller", [](engine::Container& container) {
    BindMenu<HelpPage, HelpDesk, ISupportService>(container);
});

} // namespace

void HelpPage::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("_list", _list)("_article", _article)("_icon", _icon)("_title", _title)("_text", _text);
    f("_backButton", _backButton);
}

void HelpPage::InitializeInternal() {
    Use(*_backButton, engine::On<&HelpPage::ShowList>(*this));
    for (HelpTopic* topic : _list->AllBelow<HelpTopic>(engine::Include::Inactive)) topic->Initialize();
}

void HelpPage::DisposeInternal() {
    for (HelpTopic* topic : _list->AllBelow<HelpTopic>(engine::Include::Inactive)) topic->Dispose();
}

void HelpPage::ShowTopic(std::string_view name) {
    const engine::SceneObject* topic = name.empty() ? nullptr : _list->Find(name, engine::Include::Inactive);
    _list->SetActive(!topic);
    _article->SetActive(topic);
    if (!topic) return;
    const std::string key = "HELP_" + ToUpper(name);
    _icon->SetSprite(topic->Find("Icon", engine::Include::Inactive)->Need<engine::Image>().Sprite());
    _title->SetText(engine::Text(key + "_TITLE", "HELP"));
    _text->SetText(engine::Text(key + "_TEXT", "HELP"));
}

void HelpPage::OnAndroidBackButtonClicked() {
    _article->IsActiveSelf() ? ShowList() : SlidingMenu::OnAndroidBackButtonClicked();
}

void HelpTopic::InitializeInternal() {
    Use(Host().Need<ButtonBase>(), engine::On<&HelpTopic::Open>(*this));
}

void HelpTopic::Open() {
    Host().GetAbove<HelpPage>()->ShowTopic(Host().Name());
}

void HelpDesk::Open(std::string_view topic) {
    _menu->ShowTopic(topic);
    ShowMenu().Detach();
}

} // namespace game::standin
