#include "game/wanted/film/criminal_arrested_menu.h"

#include "game/wanted/special_criminal.h"

namespace game {
namespace {

using engine::Animate;
using engine::CanvasGroup;
using engine::ComponentType;
using engine::SceneObject;

const ComponentType* const types[] = {
    &ComponentType::Of<CriminalArrestedMenuInfoContent>("CriminalArrestedMenuInfoContent"),
    &ComponentType::Of<CriminalArrestedMenu>("CriminalArrestedMenu"),
};

engine::Tween Fade(CanvasGroup& group, float alpha, float duration) {
    return Animate(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, alpha, duration);
}

} // namespace

void CriminalArrestedMenuInfoContent::SetData(const SpecialCriminalController& criminal) {
    _criminalIcon->SetSprite(criminal.GetAvatar());
    _nameLabel->SetText(criminal.TextOf("_TITLE"));
    _caughtMessageLabel->SetText(criminal.TextOf("_CAUGHT_MESSAGE"));
}

// The menu

void CriminalArrestedMenu::List(engine::Fields& f) {
    Menu::List(f);
    f("_background", _background)("_title", _title)("_content", _content);
    f("_infoContent", _infoContent)("_rewardsWidget", _rewardsWidget);
}

void CriminalArrestedMenu::SetData(const SpecialCriminalController& criminal) {
    _infoContent->SetData(criminal);
    _rewardsWidget->SetData(criminal);
}

engine::Tween CriminalArrestedMenu::ShowInternal() {
    engine::Rect& title = _title->GetRect();
    engine::Sequence show(*this);
    show.AppendCallback([&title] {
        title.SetPosition({0, TITLE_POS_Y_CENTERED});
        title.Host().SetScale(glm::vec3(10));
    });
    show.Append(Fade(*_title, 1, 0.4f).SetEase(engine::Ease::InCubic)); // or the ribbon flashes while it bounces
    show.Join(Animate(title.Host(), &SceneObject::Scale, &SceneObject::SetScale, glm::vec3(1), 0.5f)
                  .SetEase(engine::Ease::OutBounce));
    show.AppendInterval(0.8f);
    show.Append(Animate(title, &engine::Rect::Position, &engine::Rect::SetPosition, glm::vec2(0, TITLE_POS_Y), 0.3f));
    show.Append(Fade(*_background, 1, 0.3f)).Join(Fade(*_content, 1, 0.3f));
    return show;
}

engine::Tween CriminalArrestedMenu::HideInternal() {
    engine::Sequence hide(*this);
    for (CanvasGroup* group : Groups()) hide.Insert(0, Fade(*group, 0, 0.5f));
    return hide;
}

void CriminalArrestedMenu::ShowInstantlyInternal() {
    for (CanvasGroup* group : Groups()) group->SetAlpha(1);
    _title->GetRect().SetPosition({0, TITLE_POS_Y});
}

void CriminalArrestedMenu::HideInstantlyInternal() {
    for (CanvasGroup* group : Groups()) group->SetAlpha(0);
}

void CriminalArrestedMenu::PreHide() {
    if (const auto tell = std::exchange(onClose, nullptr)) tell();
}

// The controller

void CriminalArrestedMenuController::SetCriminal(const SpecialCriminalController& criminal) {
    _menu->SetData(criminal);
    engine::Canvases::The().Preload(_menu->Host()); // while the film is seen
}

engine::Flow<> CriminalArrestedMenuController::ShowCriminalArrestedMenu(std::function<void()> onClose) {
    _menu->onClose = std::move(onClose);
    co_await ShowMenu();
    if (_uiSystem->IsOnStack(*_menu)) co_return;
    if (const auto tell = std::exchange(_menu->onClose, nullptr)) tell();
}

} // namespace game
