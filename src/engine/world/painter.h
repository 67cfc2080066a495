#pragma once

#include "engine/draw/overlay.h"
#include "engine/world/camera.h"
#include "engine/world/lamp_map.h"
#include "engine/world/light.h"

namespace engine {

struct Batch;

/// Draws what the cameras see: first the shadow map, the depth of all that the sun sees, then everything in its
/// colours. Each model is one draw call in each of the two.
class WorldPainter {
public:
    static WorldPainter& The();

    void Add(Camera& camera) { _cameras.push_back(&camera); }
    void Remove(Camera& camera) { std::erase(_cameras, &camera); }
    /// Those that are switched on, the last one last.
    const std::vector<Camera*>& Cameras() const { return _cameras; }

private:
    WorldPainter();

    void Draw(const Target& window);
    bool StandsStill(const Camera& camera, const Target& window);
    void DrawView(const Camera& camera, const Target& target);
    void DrawCamera(const Camera& camera, const Target& target, const Light& light);
    void Prepare();
    void SendAnew();
    void SendRows();
    void SortBatches();
    void DrawBatches(const Shader& shader);
    void UpdatePalette();

    /// The sun's view of what a camera sees.
    struct Shadows {
        glm::mat4 toMap;
        glm::ivec2 size; // in texels: the part of the map that is used
        float bias;
        float lift; // so far above a surface its light is read, or steep ones would shade themselves in stripes
    };
    Shadows FitShadows(const Camera& camera) const;

    std::vector<Camera*> _cameras;

    bool _isPrepared = false;
    Shader _depths, _colours, _maskedColours;
    std::optional<Overlay> _copy;
    Texture _shadowMap, _palette;
    Target _shadowTarget;
    int _paletteVersion = -1;
    LampMap _lamps;
    std::vector<const Batch*> _seen; // in the order in which they are drawn
    size_t _look = 0;                // hash of what the camera sees while the game stands still; else 0
    std::unique_ptr<Target> _still;  // its picture, while it stays the same
    std::array<Texture, 3> _rows;    // in turn, so that the chip may still read the last frame's
    size_t _turn = 0;
};

} // namespace engine
