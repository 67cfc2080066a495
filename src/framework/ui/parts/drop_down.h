#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/label.h"
#include "engine/canvas/scroll_view.h"
#include "engine/scene/template.h"

namespace game {

/// Shows one of several texts, and opens a list of all below it.
class DropDown final : public engine::Component {
public:
    /// The first one is chosen.
    void SetOptions(const std::vector<std::string>& options);
    /// Empty if there are none.
    const std::string& Selected() const { return _selected; }
    /// Closes the list, too.
    void Select(const std::string& option);

    void List(engine::Fields& f) override;

private:
    void OnAwake() override;
    void OnDisable() override { Close(); }
    void Open();
    void Close() { _open->SetActive(false); }

    std::string _selected;
    engine::Ref<engine::Label> _label;
    engine::Ref<engine::SceneObject> _open; // with the list and all around it
    engine::Ref<engine::Button> _beside;
    engine::Ref<engine::ScrollView> _scroll;
    engine::TemplateName _option;
};

/// An entry in the list.
class DropDownOption final : public engine::Component {
public:
    void SetText(std::string_view text) { _label->SetText(text); }
    const std::string& Text() const { return _label->Text(); }
    void Mark(bool isChosen) { _chosen->SetActive(isChosen); }

    void List(engine::Fields& f) override { f("label", _label)("chosen", _chosen); }

private:
    void OnAwake() override;
    void OnClick() { Host().GetAbove<DropDown>()->Select(Text()); }

    engine::Ref<engine::Label> _label;
    engine::Ref<engine::SceneObject> _chosen;
};

} // namespace game
