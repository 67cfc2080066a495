#pragma once

#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "engine/canvas/atlas.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/painter.h"
#include "engine/canvas/rect.h"
#include "engine/draw/gl.h"

namespace engine {

/// Draws what is below it in one go, from memory for as long as nothing changes. The outermost one fills the screen;
/// one inside it stands above or below others by its layer and order, for the eye and for fingers alike.
///
/// One with `unitsToWorld` stands in the world at its object's place, facing the camera, as large as its rectangle
/// says; `unitsToWorld` of its units are one of the world's. However close the camera comes, it is never shown larger
/// than `largest` times the size that it has on a screen's canvas.
class Canvas final : public RectPart {
public:
    /// The size that everything is designed for.
    static constexpr glm::vec2 reference{720, 1280};

    const std::string& SortingLayer() const { return _layer; }
    int SortingOrder() const { return _order; }
    bool OverridesSorting() const { return _overrides; }
    /// From the lowest layer "World" over "Default" to "UI", then by order, then by place in the tree.
    void SetSorting(std::string_view layer, int order);
    void SetSortingOrder(int order) { SetSorting(_layer, order); }

    /// Which side of the reference stays on screens of another shape: 0 its width, 1 its height. For the outermost one.
    /// Unless it is set, wider screens keep the height, others the width: so no menu has less room than designed for.
    float MatchWidthOrHeight() const;
    void SetMatchWidthOrHeight(float match);

    /// Drawn by itself, not as a part of the canvas around it.
    bool IsApart() const { return _overrides || !GetRect().Parent(); }
    void MarkChanged() { _changed = true; }

    /// The screen in units of the reference, and how many pixels a unit has. Wide screens have the game in the middle.
    glm::vec2 Room() const;
    float Scale() const;
    Placement ToScreen() const;
    bool IsInWorld() const { return _unitsToWorld > 0; }

    void List(Fields& f) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Canvases;

    std::string _layer = "Default";
    int _order = 0;
    bool _overrides = false;
    std::optional<float> _match;
    float _unitsToWorld = 0;
    float _largest = std::numeric_limits<float>::infinity();

    /// What the things around a canvas do to it.
    struct Surroundings {
        Placement place;
        float alpha = 1;
        std::optional<Box> clip;
        bool isTouched = true;
        bool operator==(const Surroundings&) const = default;
    };
    Surroundings Around() const;
    Placement ToScreenFromWorld() const;
    /// How many pixels a unit has in the pictures and letters that it is drawn with.
    float Density() const;

    bool _changed = true;
    Surroundings _around; // when it was last built
    std::vector<CanvasVertex> _vertices;
    bool _isSent = false; // the chip has these vertices
    Buffer _buffer;
    VertexLayout _layout;
};

/// What its object and all below it have in common.
class CanvasGroup final : public RectPart {
public:
    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha);
    /// Buttons, switches and sliders in it react.
    bool interactable = true;
    /// Fingers touch what is in it.
    bool blocksRaycasts = true;

    /// Whether all groups around an object let it react.
    static bool LetsReact(const SceneObject& object);

    void List(Fields& f) override {
        f("alpha", _alpha)("interactable", interactable)("blocksRaycasts", blocksRaycasts);
    }

private:
    float _alpha = 1;
};

/// Nothing below its object is seen or touched outside its rectangle. If that is turned, the upright box around it
/// counts.
class Mask final : public RectPart {};

/// All canvases that are switched on.
class Canvases {
public:
    static Canvases& The();

    /// The topmost thing under a point of the screen that stops fingers, or null. What can be pressed is felt in at
    /// least 88 by 88, but takes no touch away from its neighbours.
    SceneObject* ObjectAt(const glm::vec2& pixels);

    /// Makes the pictures and letters of something hidden, a few a frame, so that it can appear without a halt.
    void Preload(const SceneObject& hidden);

    /// Things have changed their places in the tree.
    void ForgetOrder() { _isSorted = false; }

    /// Works out anew what has changed since the last time. Tells how many canvases had.
    int Refresh();
    void Draw(const Target& target);
    /// Gives the chip what has changed.
    void Send();

private:
    friend class Canvas;
    Canvases();

    /// A finger that looks for what it touches, from the front to the back.
    struct Search {
        glm::vec2 point;
        SceneObject* touched = nullptr; ///< exactly
        SceneObject* nearest = nullptr; ///< of those that can be pressed beside their edge
        float distance = 1e9f;
    };

    void SendAnew();
    void Sort();
    void Build(Canvas& canvas);
    void DrawBelow(const Rect& rect, const Placement& outer, float alpha, const std::optional<Box>& clip);
    bool SearchBelow(const Rect& rect, const Placement& outer, const std::optional<Box>& clip, Search& search) const;
    Atlas::PageSet SeenPages() const;
    void PreloadMore();

    std::vector<Canvas*> _sorted; // from back to front
    bool _isSorted = false;
    glm::ivec2 _screen{0};
    Atlas _atlas;
    Painter _painter{_atlas};
    std::vector<Ref<Graphic>> _preloading; // the last one is made next
    std::vector<CanvasVertex> _unseen;
    std::vector<uint32_t> _unpacked;
    std::vector<Texture> _pages;
    std::optional<Shader> _shader;
    Buffer _corners{GL_ELEMENT_ARRAY_BUFFER};
    size_t _quads = 0; // for how many there are corners
    bool _areGraphicsLost = false;
};

} // namespace engine
