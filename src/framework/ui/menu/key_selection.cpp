#include "framework/ui/menu/key_selection.h"

#include <glm/geometric.hpp>

#include <limits>

#include "engine/base/clock.h"
#include "engine/canvas/scroll_view.h"
#include "engine/input/pointer.h"

namespace game {
namespace {

using engine::Input;
using engine::InputEvent;
using engine::Key;
using engine::Pointers;

const auto keySelection = engine::ComponentType::Of<KeySelection>("KeySelection");

constexpr std::pair<Key, glm::vec2> directions[] = {
    {Key::Up, {0, 1}}, {Key::Down, {0, -1}}, {Key::Left, {-1, 0}}, {Key::Right, {1, 0}}};
constexpr int finger = 99;    // presses like any other
constexpr float glide = 0.2f; // seconds until a list shows what was chosen in its middle

} // namespace

void KeySelection::OnUpdate() {
    const Input& input = Input::The();
    const double now = engine::Clock::The().RealNow();
    for (const auto& [key, direction] : directions) {
        if (input.WentDown(key))
            _next = now + repeatDelay;
        else if (input.IsHeld(key) && now >= _next)
            _next = now + 1 / stepsPerSecond;
        else
            continue;
        Move(direction);
    }
    for (const InputEvent& event : input.Events())
        if (event.kind == InputEvent::Kind::Down && event.finger != finger) _selected = nullptr;
    if (_selected && input.WentDown(Key::Enter)) Press();
    ShowFrame();
}

/// Something else may lie over it by now, such as what it opened.
bool KeySelection::CanPress() const {
    return _selected && _selected->IsActive() && Pointers::FindTapPlace(*_selected).trouble.empty();
}

void KeySelection::Move(const glm::vec2& direction) {
    constexpr float elsewhere = 1e5f; // farther than anything in that direction
    const bool isFirst = !CanPress();
    const glm::vec2 from = isFirst ? engine::Screen::The().Size() * 0.5f : Pointers::FindTapPlace(*_selected).place;
    engine::SceneObject* nearest = nullptr;
    float least = std::numeric_limits<float>::infinity();
    for (engine::SceneObject* object : Pointers::FindAll()) {
        const glm::vec2 way = Pointers::FindTapPlace(*object).place - from;
        const float ahead = glm::dot(way, direction), aside = glm::length(way - ahead * direction);
        const bool isThere = ahead > 0 && aside <= 2 * ahead;
        if (object == _selected.Get() || (!isThere && !isFirst)) continue;
        const float distance = isThere ? ahead + 2 * aside : elsewhere + glm::length(way);
        if (distance < least) least = distance, nearest = object;
    }
    if (!nearest) return;
    _selected = nearest;
    for (engine::SceneObject* above = nearest->Parent(); above; above = above->Parent())
        if (auto* list = above->Get<engine::ScrollView>()) return list->Center(*nearest->GetRect(), glide);
}

void KeySelection::Press() const {
    if (!CanPress()) return;
    const glm::vec2 place = Pointers::FindTapPlace(*_selected).place;
    for (const auto kind : {InputEvent::Kind::Down, InputEvent::Kind::Up})
        Input::The().Add({.kind = kind, .position = place, .finger = finger});
}

void KeySelection::ShowFrame() const {
    const bool isShown = CanPress();
    frame->Host().SetActive(isShown);
    if (!isShown) return;
    constexpr float margin = 8;
    const auto corners = _selected->GetRect()->Corners();
    const engine::Placement toFrame = Host().GetRect()->ToScreen().Inverse();
    const glm::vec2 least = toFrame * glm::vec2(0) + margin, most = toFrame * engine::Screen::The().Size() - margin;
    const glm::vec2 low = glm::max(toFrame * corners[0], least), high = glm::min(toFrame * corners[2], most);
    frame->SetPosition((low + high) * 0.5f);
    for (const int axis : {0, 1}) frame->SetSize(axis, std::abs(high[axis] - low[axis]) + 2 * margin);
}

} // namespace game
