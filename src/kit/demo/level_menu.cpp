#include "kit/demo/level_menu.h"

#include "engine/canvas/controls.h"

namespace game::kit {
namespace {

const auto& menu = engine::ComponentType::Of<LevelMenu>("LevelMenu");
const auto& row = engine::ComponentType::Of<LevelCellView>("LevelCellView");

constexpr int levels = 1000;
constexpr int sceneOfAll = 2;

} // namespace

void LevelCellView::OnAwake() {
    Host().Need<engine::Button>().clicked.Add(engine::On<&LevelCellView::OnCellViewClick>(*this));
}

void LevelCellView::OnCellViewClick() {
    _kernel->EnterScene(sceneOfAll);
}

void LevelMenu::List(engine::Fields& f) {
    Menu::List(f);
    f("scroller", _scroller)("levelCellView", _levelCellView);
}

void LevelMenu::InitializeInternal() {
    engine::SceneObject& list = _scroller->content->Host();
    if (!list.Children().empty()) return; // it was initialised before
    for (int i = 0; i < levels; ++i) {
        engine::SceneObject& level = _levelCellView.Create(list);
        level.SetName("Level " + std::to_string(i));
        level.Need<LevelCellView>().Show(level.Name());
    }
}

} // namespace game::kit
