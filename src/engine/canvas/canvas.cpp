#include "engine/canvas/canvas.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <limits>

#include "engine/canvas/graphic.h"
#include "engine/canvas/image.h"
#include "engine/draw/window.h"
#include "engine/input/input.h"
#include "engine/input/pointer.h"
#include "engine/scene/scenes.h"
#include "engine/world/camera.h"

namespace engine {
namespace {

const auto canvas = ComponentType::Of<Canvas>("Canvas");
const auto group = ComponentType::Of<CanvasGroup>("CanvasGroup");
const auto mask = ComponentType::Of<Mask>("Mask");

constexpr float widestRoom = 960; // as on the widest upright screens; what is beside it shows the world
constexpr float fingertip = 88;
constexpr int pixelsAFrame = 300'000, unseenAFrame = 100'000; // of pictures that are made
constexpr const char* layers[] = {"World", "Default", "UI"};  // from back to front

const char* vertexProgram = R"(
    layout(location = 0) in vec2 place;
    layout(location = 1) in vec2 at;
    layout(location = 2) in vec4 colour;
    layout(location = 3) in uvec2 kind;
    uniform vec2 screen;
    out vec2 texel;
    out vec4 tint;
    flat out uvec2 look;
    void main() {
        texel = at;
        tint = colour;
        look = kind;
        gl_Position = vec4(place / screen * 2.0 - 1.0, 0.0, 1.0);
    })";

// Samplers can't be chosen by a number that differs from pixel to pixel.
const char* fragmentProgram = R"(
    uniform sampler2D page0, page1, page2, page3, page4, page5, page6, page7;
    uniform float pageSize;
    in vec2 texel;
    in vec4 tint;
    flat in uvec2 look;
    out vec4 colour;
    vec4 Read(vec2 at) {
        switch (look.x) {
            case 0u: return textureLod(page0, at, 0.0);
            case 1u: return textureLod(page1, at, 0.0);
            case 2u: return textureLod(page2, at, 0.0);
            case 3u: return textureLod(page3, at, 0.0);
            case 4u: return textureLod(page4, at, 0.0);
            case 5u: return textureLod(page5, at, 0.0);
            case 6u: return textureLod(page6, at, 0.0);
            default: return textureLod(page7, at, 0.0);
        }
    }
    void main() {
        colour = Read(texel / pageSize) * tint;
        if (look.y != 0u) colour.rgb = vec3(dot(colour.rgb, vec3(0.3, 0.59, 0.11)));
    })";

bool CanBePressed(const SceneObject& object) {
    const auto* listener = object.Get<PointerListener>();
    return listener && listener->Listens();
}

/// What is seen of a rectangle's children: with a mask beside it only what lies inside.
std::optional<Box> ClipBelow(const Rect& rect, const Placement& place, const std::optional<Box>& clip) {
    if (!rect.Beside().mask) return clip;
    const Box area = place * rect.Area();
    return clip ? clip->Within(area) : area;
}

bool IsSmall(const Ref<Graphic>& graphic) {
    const auto* image = dynamic_cast<const Image*>(graphic.Get());
    return !image || image->WantedWidth() * image->WantedHeight(0) < 100'000; // pixels of the reference
}

} // namespace

// Canvas

void Canvas::List(Fields& f) {
    f("layer", _layer)("order", _order)("overrides", _overrides)("match", _match);
    f("unitsToWorld", _unitsToWorld)("largest", _largest);
}

void Canvas::OnEnable() {
    if (!GetRect().Parent()) GetRect().Refit(); // the screen may have changed meanwhile
    Canvases::The().ForgetOrder();
    _changed = true;
}

void Canvas::OnDisable() {
    std::erase(Canvases::The()._sorted, this);
}

void Canvas::SetSorting(std::string_view layer, int order) {
    _layer = layer;
    _order = order;
    _overrides = true;
    Canvases::The().ForgetOrder();
    GetRect().OnFamilyChanged(); // it may be drawn apart from now on
}

float Canvas::MatchWidthOrHeight() const {
    const glm::vec2 screen = Screen::The().Size();
    return _match.value_or(screen.x / screen.y <= reference.x / reference.y ? 0.0f : 1.0f);
}

void Canvas::SetMatchWidthOrHeight(float match) {
    _match = match;
    GetRect().Refit();
}

float Canvas::Scale() const {
    const glm::vec2 shares = Screen::The().Size() / reference;
    return glm::mix(shares.x, shares.y, MatchWidthOrHeight());
}

glm::vec2 Canvas::Room() const {
    const glm::vec2 room = Screen::The().Size() / Scale();
    return {std::min(room.x, widestRoom), room.y};
}

Placement Canvas::ToScreen() const {
    if (IsInWorld()) return ToScreenFromWorld();
    const float scale = Scale();
    return {glm::mat2(scale), {(Screen::The().Size().x - Room().x * scale) * 0.5f, 0}};
}

/// All in one point if the camera can't see that place.
Placement Canvas::ToScreenFromWorld() const {
    const Camera* camera = Camera::Main();
    const glm::vec3 at = Host().WorldPosition();
    const auto middle = camera ? camera->ScreenPoint(at) : std::nullopt;
    if (!middle || glm::distance(at, camera->Host().WorldPosition()) > camera->farthest) return {glm::mat2(0), {0, 0}};
    const float unit = glm::distance(*middle, *camera->ScreenPoint(at + camera->Right()));
    const float scale = std::min(unit / _unitsToWorld, _largest * Scale());
    return {glm::mat2(scale), *middle - GetRect().ToParent().origin * scale};
}

float Canvas::Density() const {
    if (!IsInWorld()) return Scale();
    return std::exp2(std::round(std::log2(_around.place.axes[0].x))); // few sizes, though the camera zooms smoothly
}

Canvas::Surroundings Canvas::Around() const {
    const Rect* parent = GetRect().Parent();
    if (!parent) {
        const Placement place = ToScreen();
        const Box screen{{0, 0}, Screen::The().Size()};
        const bool isSeen =
            !IsInWorld() || (place.axes[0].x > 0 && screen.Meets(place * GetRect().ToParent() * GetRect().Reach()));
        return isSeen ? Surroundings{place, 1, std::nullopt, true} : Surroundings{{}, 0, std::nullopt, false};
    }
    Surroundings around{parent->ToScreen(), 1, std::nullopt, true};
    for (const Rect* rect = parent; rect; rect = rect->Parent()) {
        const Rect::Parts& parts = rect->Beside();
        if (parts.group) {
            around.alpha *= parts.group->Alpha();
            around.isTouched = around.isTouched && parts.group->blocksRaycasts;
        }
        if (parts.mask) around.clip = ClipBelow(*rect, rect->ToScreen(), around.clip);
    }
    return around;
}

void CanvasGroup::SetAlpha(float alpha) {
    if (alpha == _alpha) return;
    _alpha = alpha;
    if (IsActive()) GetRect().Redraw();
}

bool CanvasGroup::LetsReact(const SceneObject& object) {
    for (const SceneObject* above = &object; above; above = above->Parent())
        if (const auto* around = above->Get<CanvasGroup>(); around && around->IsEnabled() && !around->interactable)
            return false;
    return true;
}

// Canvases

Canvases& Canvases::The() {
    static Canvases& canvases = *new Canvases;
    return canvases;
}

Canvases::Canvases() {
    Window::The().drawInterface.Add(On<&Canvases::Draw>(*this));
    Window::The().graphicsLost.Add(On<&Canvases::SendAnew>(*this));
}

void Canvases::SendAnew() {
    _areGraphicsLost = true;
    _quads = 0;
}

void Canvases::Sort() {
    if (std::exchange(_isSorted, true)) return;
    const auto isBehind = [](const Canvas* a, const Canvas* b) {
        const auto place = [](const Canvas* of) {
            const auto* layer = std::find(std::begin(layers), std::end(layers), of->SortingLayer());
            return std::pair(layer, of->SortingOrder());
        };
        return place(a) < place(b);
    };
    _sorted.clear();
    Scenes::The().Root().Visit(Include::Active, [&](SceneObject& object) {
        const Rect* rect = object.GetRect();
        Canvas* found = rect ? rect->OwnCanvas() : nullptr;
        if (found && found->IsActive()) _sorted.insert(std::ranges::upper_bound(_sorted, found, isBehind), found);
        return false;
    });
}

int Canvases::Refresh() {
    Sort();
    const bool isResized = std::exchange(_screen, Window::The().Size()) != Window::The().Size();
    _atlas.BeginFrame(isResized ? std::numeric_limits<int>::max() : pixelsAFrame);
    if (isResized) {
        _atlas.ForgetAll();
        for (Canvas* each : _sorted)
            if (!each->GetRect().Parent()) each->GetRect().Refit();
        Preload(Scenes::The().Root());
    }
    const bool areGraphicsLost = std::exchange(_areGraphicsLost, false);
    const bool beginsAnew = areGraphicsLost || isResized || (_atlas.IsFull() && !_atlas.MakeRoom(SeenPages()));
    if (beginsAnew) _atlas.Clear();
    int changed = 0;
    for (Canvas* each : _sorted) {
        const Canvas::Surroundings around = each->Around();
        if (!each->_changed && around == each->_around && !beginsAnew) continue;
        each->_around = around;
        Build(*each);
        if (_atlas.TakeLate()) each->_changed = true;
        ++changed;
    }
    if (beginsAnew)
        _atlas.Settle(); // a long frame already: what is hidden waits for the next one
    else
        PreloadMore();
    return changed;
}

Atlas::PageSet Canvases::SeenPages() const {
    Atlas::PageSet seen;
    for (const Canvas* each : _sorted)
        for (const CanvasVertex& vertex : each->_vertices) seen.set(vertex.page);
    return seen;
}

void Canvases::Preload(const SceneObject& hidden) {
    // It may be asked for again before its turn has come.
    std::erase_if(_preloading, [&](const Ref<Graphic>& known) { return !known || known->Host().IsBelow(hidden); });
    // The last one is made first. That is a large one, while a loading screen still hides how long it takes.
    for (Graphic* graphic : hidden.AllBelow<Graphic>(Include::Inactive))
        _preloading.emplace(IsSmall(graphic) ? std::ranges::partition_point(_preloading, IsSmall) : _preloading.end(),
                            graphic);
    // Its first frame would take several times as long if it had to ask for this memory, bit by bit.
    constexpr size_t corners = 4096; // about a full screen: of a long list no more is drawn
    Canvas* canvas = hidden.Get<Canvas>();
    if (!canvas || canvas->_vertices.capacity() > 0) return;
    canvas->_vertices.resize(corners);
    canvas->_vertices.clear();
}

void Canvases::PreloadMore() {
    // A millisecond at most, a tenth of it when all is there.
    const size_t enoughMade = _atlas.MadeCount() + 8;
    const size_t enoughSeen = _preloading.size() - std::min<size_t>(_preloading.size(), 16);
    const auto isEnough = [&] {
        return _atlas.MadeCount() >= enoughMade || _atlas.Left() <= pixelsAFrame - unseenAFrame;
    };
    _atlas.SetAhead(true);
    while (_preloading.size() > enoughSeen && !isEnough()) {
        const Ref<Graphic> next = std::move(_preloading.back());
        _preloading.pop_back();
        const Canvas* canvas = next && !next->IsActive() ? next->GetRect().DrawnBy() : nullptr;
        if (!canvas || canvas->IsInWorld()) continue;
        const Placement place = next->GetRect().ToScreen();
        const Box screen{{0, 0}, Screen::The().Size()}; // and what a list soon shows
        if (!(place * next->Reach()).Meets(screen.Grown(screen.max.y / 2))) continue;
        _painter.Begin(_unseen, canvas->Density());
        for (const float scale : {1.0f, 0.5f}) { // at rest, and while it grows
            _painter.SetPlace(place * Placement{glm::mat2(scale), {0, 0}}, 1, std::nullopt);
            next->Draw(_painter);
        }
        if (!_atlas.TakeLate()) continue;
        _preloading.push_back(next);
        break;
    }
    _atlas.SetAhead(false);
}

void Canvases::Build(Canvas& of) {
    of._changed = false;
    of._isSent = false;
    _painter.Begin(of._vertices, of._around.alpha > 0 ? of.Density() : 1);
    if (of._around.alpha > 0) DrawBelow(of.GetRect(), of._around.place, of._around.alpha, of._around.clip);
}

void Canvases::DrawBelow(const Rect& rect, const Placement& outer, float alpha, const std::optional<Box>& clip) {
    const Rect::Parts& parts = rect.Beside();
    if (parts.group) alpha *= parts.group->Alpha();
    if (alpha <= 0.002f) return;
    const Placement place = outer * rect.ToParent();
    if (clip && !clip->Meets(place * rect.Reach())) return;
    if (parts.graphic) {
        _painter.SetPlace(place, alpha, clip);
        parts.graphic->Draw(_painter);
    }
    const std::optional<Box> inside = ClipBelow(rect, place, clip);
    for (const auto& child : rect.Host().Children()) {
        const Rect* below = child->GetRect();
        if (below && below->IsActive() && !below->OwnCanvas()) DrawBelow(*below, place, alpha, inside);
    }
}

SceneObject* Canvases::ObjectAt(const glm::vec2& pixels) {
    Sort();
    Search search{pixels};
    for (size_t i = _sorted.size(); i-- > 0;) {
        const Canvas& each = *_sorted[i];
        const Canvas::Surroundings around = each.Around();
        if (!around.isTouched) continue;
        if (SearchBelow(each.GetRect(), around.place, around.clip, search)) break;
    }
    // A touch just beside a button is meant for it, also on a larger button that it stands on, but not on any other.
    if (!search.nearest || !search.touched) return search.nearest ? search.nearest : search.touched;
    for (SceneObject* above = search.touched; above; above = above->Parent())
        if (CanBePressed(*above)) return search.nearest->IsBelow(*above) ? search.nearest : search.touched;
    return search.nearest;
}

/// Tells whether the finger touches something here, so that it reaches nothing behind.
bool Canvases::SearchBelow(const Rect& rect, const Placement& outer, const std::optional<Box>& clip,
                           Search& search) const {
    const Rect::Parts& parts = rect.Beside();
    if (parts.group && !parts.group->blocksRaycasts) return false;
    const Placement place = outer * rect.ToParent();
    if (!(place * rect.Reach().Grown(fingertip / 2)).Has(search.point)) return false;
    const std::optional<Box> inside = ClipBelow(rect, place, clip);
    const auto& children = rect.Host().Children();
    for (size_t i = children.size(); i-- > 0;) {
        const Rect* below = children[i]->GetRect();
        if (!below || !below->IsActive() || below->OwnCanvas()) continue;
        if (SearchBelow(*below, place, inside, search)) return true;
    }
    if (!parts.graphic || !parts.graphic->isHit || (clip && !clip->Has(search.point))) return false;
    if (place.axes[0] == glm::vec2(0) || place.axes[1] == glm::vec2(0)) return false; // scaled to nothing
    const glm::vec2 point = place.Inverse() * search.point;
    const Box area = rect.Area();
    if (area.Has(point)) {
        search.touched = &rect.Host();
        return true;
    }
    const glm::vec2 beside = glm::max(glm::max(area.min - point, point - area.max), glm::vec2(0));
    const glm::vec2 more = glm::max(glm::vec2(0), (fingertip - area.Size()) * 0.5f);
    if (beside.x > more.x || beside.y > more.y || glm::length(beside) >= search.distance) return false;
    if (!CanBePressed(rect.Host())) return false;
    search.nearest = &rect.Host();
    search.distance = glm::length(beside);
    return false;
}

void Canvases::Send() {
    if (!_shader) {
        _shader.emplace("the interface", vertexProgram, fragmentProgram);
        _unpacked.resize(Atlas::maxPixels + 4 * Atlas::pageSize); // once for all, as new memory takes long
    }
    while (_pages.size() < _atlas.Pages()) _pages.emplace_back(Texture::Kind::Colour, glm::ivec2(Atlas::pageSize));
    for (const Atlas::Fresh& fresh : _atlas.TakeFresh()) {
        fresh.picture->Unpack(_unpacked);
        _pages[fresh.page].Update(fresh.at - 1, fresh.picture->Size() + 2, _unpacked.data());
    }
    size_t most = 0;
    for (const Canvas* each : _sorted) most = std::max(most, each->_vertices.size() / 4);
    if (most <= _quads) return;
    _quads = most * 2;
    std::vector<uint32_t> corners;
    corners.reserve(_quads * 6);
    for (uint32_t i = 0; i < _quads * 4; i += 4)
        for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) corners.push_back(i + corner);
    _corners.Fill(std::span<const uint32_t>(corners));
}

void Canvases::Draw(const Target& target) {
    Refresh();
    if (!Window::The().IsOpen()) // a picture is looked at for longer than a frame: nothing on it may be late
        while (std::ranges::any_of(_sorted, &Canvas::_changed)) Refresh();
    if (_sorted.empty()) return;
    Send();
    _shader->Use();
    _shader->Set("screen", glm::vec2(target.Size()));
    _shader->Set("pageSize", static_cast<float>(Atlas::pageSize));
    static constexpr const char* names[] = {"page0", "page1", "page2", "page3", "page4", "page5", "page6", "page7"};
    for (size_t i = 0; i < std::size(names) && !_pages.empty(); ++i)
        _shader->Set(names[i], _pages[std::min(i, _pages.size() - 1)], static_cast<int>(i));
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    for (Canvas* each : _sorted) {
        if (each->_vertices.empty()) continue;
        if (!std::exchange(each->_isSent, true)) {
            constexpr size_t stride = sizeof(CanvasVertex);
            each->_buffer.Stream(std::span<const CanvasVertex>(each->_vertices));
            each->_layout.Add(0, each->_buffer, 2, GL_FLOAT, stride, offsetof(CanvasVertex, place));
            each->_layout.Add(1, each->_buffer, 2, GL_FLOAT, stride, offsetof(CanvasVertex, at));
            each->_layout.Add(2, each->_buffer, 4, GL_UNSIGNED_BYTE, stride, offsetof(CanvasVertex, colour), true);
            each->_layout.AddIntegers(3, each->_buffer, 2, GL_UNSIGNED_BYTE, stride, offsetof(CanvasVertex, page));
            each->_layout.SetIndices(_corners);
        }
        each->_layout.Bind();
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(each->_vertices.size() / 4 * 6), GL_UNSIGNED_INT, nullptr);
    }
    glDisable(GL_BLEND);
}

} // namespace engine
