#include "kit/editor/game_editor_ui.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "engine/canvas/controls.h"
#include "engine/canvas/label.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/scroll_view.h"
#include "engine/canvas/text_field.h"
#include "engine/text/numbers.h"
#include "kit/editor/game_editor.h"

namespace game::kit::GameEditorUI {
namespace {

using engine::Include;
using engine::SceneObject;
using engine::Tie;

/// Beside everything that was drawn.
struct Drawn final : engine::Component {
    void OnClick() { isTouched = true; }

    const char* part = "";  // the template that it was made of
    bool isTouched = false; // clicked since it was drawn last, or typed in at that time
    float shown = 0;        // the value of its switch or slider when it was drawn last
};

/// An open group, and which of its children comes next.
struct Group {
    SceneObject& object;
    size_t next = 0;
};
std::vector<Group> groups;

void EndChildren(SceneObject& object, size_t from, size_t end) {
    for (; end > from; --end) object.Children()[end - 1]->Destroy();
}

void Style(SceneObject& made) {
    const GameEditor* editor = GameEditor::instance.Get();
    if (!editor) return;
    const PlatformGameEditorSettings& settings = editor->Settings();
    for (auto* label : made.AllBelow<engine::Label>(Include::Inactive))
        label->SetSize(static_cast<float>(settings.fontSize));
    if (const auto* toggle = made.Get<engine::Toggle>())
        toggle->mark->GetRect()->SetBox(Tie::All, glm::vec4(static_cast<float>(settings.toggleSize)));
}

/// The next thing of the open group, which is the one of the last frame if there was one like it.
Drawn& Next(const char* part, std::string_view name) {
    Group& group = groups.back();
    const auto& children = group.object.Children();
    for (size_t i = group.next; i < children.size(); ++i) {
        auto& drawn = children[i]->Need<Drawn>();
        if (drawn.part != std::string_view(part) || children[i]->Name() != name) continue;
        EndChildren(group.object, group.next++, i);
        return drawn;
    }
    SceneObject& made = engine::Create(std::string("ui/parts/editor/") + part, group.object);
    made.SetName(std::string(name));
    made.SetSiblingIndex(group.next++);
    Style(made);
    auto& drawn = made.Add<Drawn>();
    drawn.part = part;
    if (auto* button = made.Get<engine::Button>()) button->clicked.Add(engine::On<&Drawn::OnClick>(drawn));
    return drawn;
}

SceneObject& Start(const char* part, std::string_view name) {
    SceneObject& object = Next(part, name).Host();
    groups.push_back({object});
    return object;
}

void End() {
    const Group& group = groups.back();
    EndChildren(group.object, group.next, group.object.Children().size());
    groups.pop_back();
}

SceneObject& Text(const char* part, std::string_view name, std::string_view text) {
    SceneObject& object = Next(part, name).Host();
    object.GetBelow<engine::Label>(Include::Inactive)->SetText(text);
    return object;
}

/// Shows a value, unless the player has changed it since it was drawn. Answers what it is then.
template <class Control, class Value>
Value Follow(Drawn& drawn, Control& control, Value (Control::*get)() const, void (Control::*set)(Value), Value val) {
    if (static_cast<float>((control.*get)()) == drawn.shown) (control.*set)(val);
    val = (control.*get)();
    drawn.shown = static_cast<float>(val);
    return val;
}

bool TakeClick(const SceneObject& button) {
    return std::exchange(button.Need<Drawn>().isTouched, false);
}

/// In a row, a button takes the room that the others leave; elsewhere it is as high as its words.
bool Button(const char* part, std::string_view name, std::string_view text) {
    const auto* around = groups.back().object.Get<engine::Layout>();
    const SceneObject& button = Text(part, name, text);
    button.Need<engine::LayoutElement>().grow = around && around->kind == engine::Layout::Kind::Row ? 1 : 0;
    return TakeClick(button);
}

void Caption(std::string_view text) {
    Text("caption", "Caption", text);
}

void Separator(float height) {
    Next("separator", "Separator").Host().GetRect()->SetLeast({0, height});
}

/// Reads a number from the allowed characters of a text and skips the others; `val` if that gives no number.
template <class Number>
Number Parsed(std::string text, std::string_view allowed, Number val) {
    std::erase_if(text, [allowed](char letter) { return allowed.find(letter) == std::string_view::npos; });
    Number parsed = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), parsed);
    return error == std::errc() && end == text.data() + text.size() ? parsed : val;
}

} // namespace

void Label(std::string_view text) {
    Text("label", "Label", text);
}

void Box(std::string_view text) {
    Text("box", "Box", text);
}

bool Button(std::string_view text) {
    return Button("button", text, text);
}

/// A field shows its value as it is, but nobody's typing is corrected while they type.
std::string TextField(std::string_view label, const std::string& val) {
    Start("row", label);
    Caption(label);
    Drawn& drawn = Next("text_field", label);
    auto& field = drawn.Host().Need<engine::TextField>();
    const bool wasTyping = std::exchange(drawn.isTouched, field.IsTyping());
    if (!wasTyping && !field.IsTyping()) field.SetText(val);
    End();
    return field.Text();
}

int IntField(std::string_view label, int val) {
    return Parsed(TextField(label, std::to_string(val)), "-0123456789", val);
}

float FloatField(std::string_view label, float val) {
    const engine::NumberCulture plain{"", "."};
    return Parsed(TextField(label, engine::Number(val).Write("#.0######", plain)), ".0123456789", val);
}

bool Toggle(std::string_view label, bool val) {
    StartRow();
    Caption(label);
    Drawn& drawn = Next("toggle", label);
    val = Follow(drawn, drawn.Host().Need<engine::Toggle>(), &engine::Toggle::IsOn, &engine::Toggle::SetOn, val);
    EndRow();
    return val;
}

float Slider(std::string_view label, float val, float minVal, float maxVal) {
    const float range = maxVal - minVal;
    StartGroup();
    StartRow();
    Caption(label);
    SceneObject& shown = Text("label", "Value", "");
    EndRow();
    Drawn& drawn = Next("slider", label);
    auto& slider = *drawn.Host().GetBelow<engine::Slider>(Include::Inactive);
    const float share = range != 0 ? (val - minVal) / range : 0;
    const float now = Follow(drawn, slider, &engine::Slider::Value, &engine::Slider::SetValue, share);
    if (now != share) val = minVal + now * range;
    EndGroup();
    shown.Get<engine::Label>()->SetText(fmt::format("{:.3f}", val));
    return val;
}

int ListPicker(std::string_view label, int curPick, const std::vector<std::string>& enumNames, bool& isOpen) {
    const int count = static_cast<int>(enumNames.size());
    int picked = curPick >= 0 && curPick < count ? curPick : 0;
    StartGroup();
    StartRow();
    Caption(label);
    if (Button("button", label, enumNames.at(static_cast<size_t>(picked)))) isOpen = !isOpen;
    EndRow();
    for (int i = 0; isOpen && i < count; ++i) {
        const std::string& name = enumNames[static_cast<size_t>(i)];
        StartRow();
        Text("marker", "Marker", i == picked ? ">" : "-");
        if (Button("option", name, name)) {
            picked = i;
            isOpen = false;
        }
        EndRow();
    }
    EndGroup();
    return picked;
}

std::string ListPicker(std::string_view label, std::string_view curPickString,
                       const std::vector<std::string>& enumNames, bool& isOpen) {
    const auto found = std::ranges::find(enumNames, curPickString);
    const auto index = found == enumNames.end() ? 0 : found - enumNames.begin();
    return enumNames[static_cast<size_t>(ListPicker(label, static_cast<int>(index), enumNames, isOpen))];
}

void StartRow() {
    Start("row", "Row");
}

void EndRow() {
    End();
}

void StartGroup() {
    Start("group", "Group");
}

void EndGroup() {
    End();
}

void StartScroll(glm::vec2& position) {
    Drawn& drawn = Next("scroll", "Scroll");
    auto& view = drawn.Host().Need<engine::ScrollView>();
    if (position.y != drawn.shown) view.SetOffset(position);
    position = view.Offset();
    drawn.shown = position.y;
    groups.push_back({view.content->Host()});
}

void EndScroll() {
    End();
}

bool StartCollapse(std::string_view label, bool open) {
    StartGroup();
    open ^= Button("fold", label, (open ? "▼ " : "▷ ") + std::string(label));
    Start("indented", "Indented").SetActive(open);
    return open;
}

void EndCollapse() {
    End();
    EndGroup();
}

void SeparatorWide() {
    Separator(16);
}

void SeparatorMedium() {
    Separator(10);
}

void SeparatorThin() {
    Separator(6);
}

bool BackButton() {
    const bool isClicked = Button("Back");
    if (isClicked) GameEditor::instance->PopMenu();
    return isClicked;
}

void Draw(SceneObject& place, const std::function<void()>& content) {
    groups.clear();
    groups.push_back({place});
    try {
        content();
    } catch (const std::exception& error) {
        while (groups.size() > 1) End();
        Label(error.what());
    }
    while (!groups.empty()) End();
}

bool PageButton(std::string_view name, float width, bool isOpen) {
    const SceneObject& button = Text("page_button", name, name);
    button.GetRect()->SetSize(0, width);
    button.Find("Open", Include::Inactive)->SetActive(isOpen);
    return TakeClick(button);
}

} // namespace game::kit::GameEditorUI
