#include "engine/world/lamp_map.h"

#include <algorithm>

#include "engine/world/palette.h"
#include "engine/world/scenery.h"

namespace engine {
namespace {

constexpr int across = 512;     // pixels
constexpr float beyond = 0.15f; // the light of a room ends a little outside its walls

} // namespace

void LampMap::Update() {
    std::swap(_sources, _before);
    _sources.clear();
    for (const auto& batch : Scenery::The().Batches())
        if (!batch->model->lamps.empty())
            for (const ModelView* view : batch->views) _sources.push_back({batch->model.get(), view->Host().World()});
    const bool isSamePalette = std::exchange(_paletteVersion, Palette::The().Version()) == Palette::The().Version();
    if (_picture && isSamePalette && _sources == _before) return;

    std::vector<Pool> pools;
    for (const auto& [model, place] : _sources)
        for (const Model::Lamp& lamp : model->lamps) pools.emplace_back(lamp, place);
    Draw(pools);
}

LampMap::Pool::Pool(const Model::Lamp& lamp, const glm::mat4& place) : fills(lamp.fills) {
    const glm::vec3 at(place * glm::vec4(lamp.middle, 1));
    const glm::vec3 reach = glm::abs(glm::vec3(place[0])) * lamp.size.x + glm::abs(glm::vec3(place[2])) * lamp.size.y;
    middle = {at.x, at.z};
    size = {reach.x, reach.z};
    colour = glm::pow(glm::vec3(Palette::The()[lamp.colour]), glm::vec3(2.2f));
}

float LampMap::Pool::StrengthAt(const glm::vec2& point) const {
    const glm::vec2 away = point - middle;
    if (!fills) {
        const glm::vec2 share = away / size * 2.0f;
        const float strength = std::max(0.0f, 1 - glm::dot(share, share));
        return strength * strength;
    }
    const glm::vec2 inside = size * 0.5f - glm::abs(away);
    const float nearMiddle = std::max(0.0f, 1 - glm::dot(away, away) * 4 / glm::dot(size, size));
    return glm::smoothstep(-beyond, 0.35f, std::min(inside.x, inside.y)) * (0.72f + 0.28f * nearMiddle);
}

void LampMap::Draw(const std::vector<Pool>& pools) {
    glm::vec2 low(0), high(0);
    for (const Pool& pool : pools) {
        low = &pool == pools.data() ? pool.middle - pool.size : glm::min(low, pool.middle - pool.size);
        high = &pool == pools.data() ? pool.middle + pool.size : glm::max(high, pool.middle + pool.size);
    }
    const glm::vec2 corner = low - 1.0f; // outside the lamps' reach all is dark, also beyond the edge
    const glm::vec2 pixel = (high - low + 2.0f) / static_cast<float>(across);
    _area = {corner, pixel * static_cast<float>(across)};

    std::vector<glm::u8vec4> light(across * across, glm::u8vec4(0, 0, 0, 255));
    for (const Pool& pool : pools) {
        const glm::ivec2 first((pool.middle - pool.size * 0.5f - beyond - corner) / pixel);
        const glm::ivec2 last((pool.middle + pool.size * 0.5f + beyond - corner) / pixel);
        for (int y = std::max(0, first.y); y <= std::min(across - 1, last.y); ++y) {
            for (int x = std::max(0, first.x); x <= std::min(across - 1, last.x); ++x) {
                glm::u8vec4& lit = light[static_cast<size_t>(y * across + x)];
                const float strength = pool.StrengthAt(corner + (glm::vec2(x, y) + 0.5f) * pixel);
                const glm::vec3 sum = glm::vec3(lit) + pool.colour * strength * 255.0f;
                lit = glm::u8vec4(glm::min(sum, glm::vec3(255)), 255);
            }
        }
    }
    if (!_picture) _picture = Texture(Texture::Kind::Colour, glm::ivec2(across));
    _picture.Update({0, 0}, glm::ivec2(across), light.data());
}

} // namespace engine
