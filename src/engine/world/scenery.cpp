#include "engine/world/scenery.h"

#include <algorithm>

#include "engine/base/memory.h"
#include "engine/world/pose.h"

namespace engine {
namespace {

bool IsUnused(const std::unique_ptr<Batch>& batch) {
    return batch->views.empty() && batch->swarms.empty();
}
const CacheTrim trim([] { std::erase_if(Scenery::The().Batches(), IsUnused); });

} // namespace

Swarm::Swarm(std::shared_ptr<const Model> model) : model(std::move(model)) {
    Scenery::The().Add(*this);
}
Swarm::~Swarm() {
    Scenery::The().Remove(*this);
}

Scenery& Scenery::The() {
    static Scenery& scenery = *new Scenery; // outlives all that is in it
    return scenery;
}

Batch& Scenery::BatchOf(const std::shared_ptr<const Model>& model) {
    const auto known = std::ranges::find(_batches, model, &Batch::model);
    if (known != _batches.end()) return **known;
    _batches.push_back(std::make_unique<Batch>());
    _batches.back()->model = model;
    return *_batches.back();
}

void Scenery::Add(ModelView& view) {
    view._batch = &BatchOf(view._model);
    view._placeInBatch = view._batch->views.size();
    view._batch->views.push_back(&view);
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

/// The ball round a model that is drawn longer.
glm::vec4 Lengthened(const glm::vec4& bounds, float length) {
    const float more = (length - 1) / 2;
    return bounds + glm::vec4(more, 0, 0, std::abs(more));
}

bool IsSeen(const Frustum& seen, const glm::mat4& world, const glm::vec4& bounds) {
    const glm::vec4 middle = world * glm::vec4(glm::vec3(bounds), 1);
    const auto square = [&world](int axis) { return glm::dot(world[axis], world[axis]); };
    float radius = bounds.w * std::sqrt(std::max({square(0), square(1), square(2)}));
    radius += 0.65f * std::max(0.0f, middle.y + radius); // its shadow may fall in
    for (const glm::vec4& plane : seen)
        if (glm::dot(plane, middle) < -radius) return false;
    return true;
}

} // namespace

void Scenery::Collect(const Frustum& seen) {
    _used = 0;
    for (const auto& batch : _batches) {
        batch->first = static_cast<int>(_used);
        batch->count = 0;
        if (!IsUnused(batch)) Write(*batch, seen);
    }
    _used = (_used + rowsAcross - 1) / rowsAcross * rowsAcross;
    if (_rows.size() < _used) _rows.resize(_used);
}

void Scenery::PrefetchNext(const std::vector<ModelView*>& views, size_t at) {
    if (at + 6 < views.size()) Prefetch(*views[at + 6]);
    if (at + 3 >= views.size()) return;
    const ModelView& soon = *views[at + 3];
    Prefetch(soon.Host());
    if (soon._animator) Prefetch(*soon._animator);
}

void Scenery::Write(Batch& batch, const Frustum& seen) {
    const Model& model = *batch.model;
    const glm::vec4 bounds = model.Bounds() + glm::vec4(0, 0, 0, model.Movement());
    const auto rows = static_cast<size_t>(RowsOf(model));
    size_t most = batch.views.size();
    for (const Swarm* swarm : batch.swarms) most += swarm->places.size();
    if (_used + most * rows > _rows.size()) _rows.resize((_used + most * rows) * 2);

    glm::vec4* row = &_rows[_used];
    for (size_t i = 0; i < batch.views.size(); ++i) {
        PrefetchNext(batch.views, i);
        const ModelView* view = batch.views[i];
        const glm::mat4& world = view->Host().World();
        if (!IsSeen(seen, world, Lengthened(bounds, view->length))) continue;
        const Material& material = *view->_material;
        *row++ = glm::vec4(material.tint, material.cover);
        *row++ = {view->length, material.grey, material.glow, 0};
        for (const PlaceRows& part : view->PartPlaces(world)) row = part.Write(row);
        ++batch.count;
    }
    for (const Swarm* swarm : batch.swarms) {
        for (const glm::mat4& place : swarm->places) {
            *row++ = {1, 1, 1, 0};
            *row++ = {1, 0, 0, 0};
            for (const Model::Part& part : model.parts) row = ToRows(place * part.still).Write(row);
            ++batch.count;
        }
    }
    _used += static_cast<size_t>(batch.count) * rows;
}

} // namespace engine
