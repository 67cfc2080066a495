#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "engine/world/camera.h"
#include "engine/world/model_view.h"

namespace engine {

struct ModelOnChip;

/// Many of one model that need no objects of their own: what flies about.
struct Swarm {
    explicit Swarm(std::shared_ptr<const Model> model);
    Swarm(const Swarm&) = delete;
    ~Swarm();

    const std::shared_ptr<const Model> model;
    std::vector<glm::mat4> places; ///< in the world
};

/// All that show the same model. They are drawn in one call.
struct Batch {
    std::shared_ptr<const Model> model;
    std::vector<ModelView*> views;
    std::vector<const Swarm*> swarms;
    // What is seen in the running frame
    int first = 0; ///< number of the first view's first row
    int count = 0;
    std::shared_ptr<ModelOnChip> onChip; ///< made by who draws
};

/// Everything in the world that can be seen.
class Scenery {
public:
    static Scenery& The();

    void Add(ModelView& view);
    void Remove(ModelView& view);
    void Add(const Swarm& swarm) { BatchOf(swarm.model).swarms.push_back(&swarm); }
    void Remove(const Swarm& swarm) { std::erase(BatchOf(swarm.model).swarms, &swarm); }

    /// Finds what is seen and writes down how it stands. Whoever is outside still counts where its shadow may fall in.
    /// Needs no graphics library.
    void Collect(const Frustum& seen);
    std::vector<std::unique_ptr<Batch>>& Batches() { return _batches; }
    /// For each view that is seen: two rows for its look, then three for the place of each part. Filled up to a whole
    /// line of the texture that holds them.
    std::span<const glm::vec4> Rows() const { return {_rows.data(), _used}; }
    static constexpr int rowsAcross = 1024;
    static int RowsOf(const Model& model) { return 2 + 3 * static_cast<int>(model.parts.size()); }

private:
    Batch& BatchOf(const std::shared_ptr<const Model>& model);
    void Write(Batch& batch, const Frustum& seen);
    /// What will be written soon.
    static void PrefetchNext(const std::vector<ModelView*>& views, size_t at);

    std::vector<std::unique_ptr<Batch>> _batches;
    std::vector<glm::vec4> _rows; // only ever grows
    size_t _used = 0;
};

} // namespace engine
