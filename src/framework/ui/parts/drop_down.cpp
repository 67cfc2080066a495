#include "framework/ui/parts/drop_down.h"

#include "framework/ui/parts/button.h"

namespace game {
namespace {

const auto& dropDown = engine::ComponentType::Of<DropDown>("DropDown");
const auto& dropDownOption = engine::ComponentType::Of<DropDownOption>("DropDownOption");

} // namespace

void DropDown::List(engine::Fields& f) {
    f("label", _label)("open", _open)("beside", _beside)("scroll", _scroll)("option", _option);
}

void DropDown::OnAwake() {
    auto& button = Host().Need<ButtonBase>();
    button.Initialize();
    button.onClick.Add(engine::On<&DropDown::Open>(*this));
    _beside->clicked.Add(engine::On<&DropDown::Close>(*this));
}

void DropDown::SetOptions(const std::vector<std::string>& options) {
    engine::SceneObject& list = _scroll->content->Host();
    while (!list.Children().empty()) list.Children().back()->Destroy();
    for (const std::string& option : options) {
        engine::SceneObject& row = _option.Create(list);
        row.SetName(option); // by which a test taps it
        row.Need<DropDownOption>().SetText(option);
    }
    Select(options.empty() ? "" : options.front());
}

void DropDown::Select(const std::string& option) {
    _selected = option;
    _label->SetText(option);
    Close();
}

void DropDown::Open() {
    _open->SetActive(true);
    for (const auto& row : _scroll->content->Host().Children()) {
        auto& option = row->Need<DropDownOption>();
        option.Mark(option.Text() == _selected);
        if (option.Text() == _selected) _scroll->Center(*row->GetRect());
    }
}

void DropDownOption::OnAwake() {
    Host().Need<engine::Button>().clicked.Add(engine::On<&DropDownOption::OnClick>(*this));
}

} // namespace game
