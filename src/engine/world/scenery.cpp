#include "engine/world/scenery.h"

#include <algorithm>

#include "engine/world/pose.h"

namespace engine {

Scenery& Scenery::The() {
    static Scenery& scenery = *new Scenery; // outlives all that is in it
    return scenery;
}

void Scenery::Add(ModelView& view) {
    const auto known = std::ranges::find(_batches, view._model, &Batch::model);
    Batch* batch = known == _batches.end() ? nullptr : known->get();
    if (!batch) {
        _batches.push_back(std::make_unique<Batch>());
        batch = _batches.back().get();
        batch->model = view._model;
    }
    view._batch = batch;
    view._placeInBatch = batch->views.size();
    batch->views.push_back(&view);
}

void Scenery::Remove(ModelView& view) {
    Batch* batch = std::exchange(view._batch, nullptr);
    if (!batch) return;
    ModelView* last = batch->views.back();
    batch->views[view._placeInBatch] = last;
    last->_placeInBatch = view._placeInBatch;
    batch->views.pop_back();
}

namespace {

bool IsSeen(const Frustum& seen, const glm::mat4& world, const glm::vec4& bounds) {
    const glm::vec4 middle = world * glm::vec4(glm::vec3(bounds), 1);
    const auto square = [&world](int axis) { return glm::dot(world[axis], world[axis]); };
    const float radius = bounds.w * std::sqrt(std::max({square(0), square(1), square(2)}));
    for (const glm::vec4& plane : seen)
        if (glm::dot(plane, middle) < -radius) return false;
    return true;
}

} // namespace

void Scenery::Collect(const Frustum& seen) {
    size_t used = 0;
    for (const auto& batch : _batches) {
        const Model& model = *batch->model;
        batch->first = static_cast<int>(used);
        batch->count = 0;
        if (batch->views.empty()) continue;
        const auto rows = static_cast<size_t>(RowsOf(model));
        const glm::vec4 bounds = model.Bounds();
        if (used + batch->views.size() * rows > _rows.size()) _rows.resize((used + batch->views.size() * rows) * 2);
        for (const ModelView* view : batch->views) {
            const glm::mat4& world = view->Host().World();
            if (!IsSeen(seen, world, bounds)) continue;
            glm::vec4* row = &_rows[used];
            const Material& material = *view->_material;
            *row++ = glm::vec4(material.tint, material.cover);
            *row++ = {view->length, material.grey, material.glow, 0};
            const glm::mat4* places = view->PartPlaces(world);
            for (size_t part = 0; part < model.parts.size(); ++part) row = WriteRows(places[part], row);
            used += rows;
            ++batch->count;
        }
    }
    _used = (used + rowsAcross - 1) / rowsAcross * rowsAcross;
    if (_rows.size() < _used) _rows.resize(_used);
}

void Scenery::ReleaseUnused() {
    std::erase_if(_batches, [](const auto& batch) { return batch->views.empty(); });
}

} // namespace engine
