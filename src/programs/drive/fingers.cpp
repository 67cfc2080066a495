#include <glm/vector_relational.hpp>

#include <cstdio>

#include "engine/canvas/canvas.h"
#include "engine/record/enum_names.h"
#include "engine/scene/scenes.h"
#include "engine/world/camera.h"
#include "programs/drive/drive.h"

/// Fingers, wheel and keys. Scripts give places in the 720 x 1280 reference, from the upper left.

using engine::Line;

namespace {

void Touch(engine::InputEvent::Kind kind, glm::vec2 position) {
    engine::Input::The().Add({.kind = kind, .position = position});
}

std::string Under(const glm::vec2& position) {
    if (const engine::SceneObject* element = engine::Canvases::The().ObjectAt(position)) return element->Path();
    if (!engine::Camera::Main()) return "nothing";
    const auto hit = engine::Collider::Cast(engine::Camera::Main()->RayThrough(position));
    if (!hit) return "nothing";
    const engine::SceneObject& thing = hit->collider->Host();
    const auto* view = thing.Get<engine::ModelView>();
    return view ? thing.Name() + " (" + view->ModelName() + ")" : thing.Name();
}

} // namespace

glm::vec2 Drive::ToScreen(glm::vec2 place) {
    const glm::vec2 screen = engine::Screen::The().Size();
    return glm::vec2(place.x / 720, 1 - place.y / 1280) * screen;
}

glm::vec2 Drive::Place(Line& line) {
    const float x = line.Number("X");
    return ToScreen({x, line.Number("Y")});
}

/// Of an element of the interface, or else of something in the world.
engine::Pointers::TapPlace Drive::FindTapPlace(std::string_view name) {
    engine::Pointers::TapPlace found = engine::Pointers::FindTapPlace(name);
    const engine::SceneObject* thing = engine::Scenes::The().Root().Find(name);
    if (found.trouble.empty() || !thing || thing->GetRect()) return found;
    const glm::vec3 middle = thing->WorldPosition() + glm::vec3(0, 0.6f, 0);
    const auto place = engine::Camera::Main() ? engine::Camera::Main()->ScreenPoint(middle) : std::nullopt;
    const glm::vec2 screen = engine::Screen::The().Size();
    if (!place || glm::any(glm::lessThan(*place, glm::vec2(0))) || glm::any(glm::greaterThan(*place, screen)))
        return {{}, std::string(name) + " is outside the screen"};
    if (const auto* cover = engine::Canvases::The().ObjectAt(*place))
        return {{}, std::string(name) + " is covered by " + cover->Path()};
    return {*place, {}};
}

/// Says what it touches: an element of the interface, or somebody or something in the world.
void Drive::Tap(Line& line) {
    if (const auto x = line.MaybeNumber()) return TapAt(ToScreen({*x, line.Number("Y")}));
    const engine::Pointers::TapPlace found = FindTapPlace(line.Word("NAME or X"));
    if (!found.trouble.empty()) line.Fail(found.trouble);
    TapAt(found.place);
}

void Drive::TapAt(glm::vec2 position) {
    std::printf("%s\n", Under(position).c_str());
    Press(position);
}

void Drive::Press(glm::vec2 position) {
    using Kind = engine::InputEvent::Kind;
    Touch(Kind::Down, position);
    Frames(0.05);
    Touch(Kind::Up, position);
    Frames(0.05);
}

bool Drive::TapIfPossible(std::string_view name) {
    const engine::Pointers::TapPlace found = FindTapPlace(name);
    if (found.trouble.empty()) Press(found.place);
    return found.trouble.empty();
}

void Drive::Drag(Line& line) {
    using Kind = engine::InputEvent::Kind;
    const glm::vec2 from = Place(line), to = Place(line);
    const float seconds = line.Number("SECONDS");
    const int steps = std::max(2, static_cast<int>(seconds * 30));
    Touch(Kind::Down, from);
    for (int i = 1; i <= steps; ++i) {
        Frames(seconds / static_cast<float>(steps));
        Touch(Kind::Move, glm::mix(from, to, static_cast<float>(i) / static_cast<float>(steps)));
    }
    Frames(1.0 / 30);
    Touch(Kind::Up, to);
    Frames(1.0 / 30);
}

void Drive::Pinch(Line& line) {
    engine::Input::The().Add({.kind = engine::InputEvent::Kind::Wheel,
                              .position = engine::Screen::The().Size() * 0.5f,
                              .wheel = line.Number("DELTA")});
    Frames(1.0 / 30);
}

void Drive::Finger(Line& line) {
    using Kind = engine::InputEvent::Kind;
    const int finger = line.Integer("NUMBER");
    const Kind kind = line.Take("down") ? Kind::Down : line.Take("up") ? Kind::Up : Kind::Move;
    if (kind == Kind::Move && !line.Take("move")) line.Fail("down, move or up is missing");
    engine::Input::The().Add({.kind = kind, .position = Place(line), .finger = finger});
    Frames(1.0 / 30);
}

void Drive::PressKey(Line& line) {
    using Kind = engine::InputEvent::Kind;
    using engine::Key;
    engine::Input& input = engine::Input::The();
    const bool isShifted = line.Take("shift");
    if (isShifted) input.Add({.kind = Kind::KeyDown, .key = Key::LeftShift});
    if (line.Take("escape")) {
        input.Press(Key::Escape);
    } else if (line.Take("backspace")) {
        input.Add({.kind = Kind::Text, .text = "\b"});
    } else {
        const auto key = engine::EnumValue<Key>(line.Word("KEY"));
        if (!key) line.Fail("the game doesn't listen to this key");
        input.Press(*key);
    }
    Frames(1.0 / 30);
    if (isShifted) input.Add({.kind = Kind::KeyUp, .key = Key::LeftShift});
}

/// Into the text field that was tapped.
void Drive::Type(Line& line) {
    engine::Input::The().Add({.kind = engine::InputEvent::Kind::Text, .text = std::string(line.Word("TEXT"))});
    Frames(1.0 / 30);
}
