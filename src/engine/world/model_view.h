#pragma once

#include <span>

#include "engine/scene/scene_object.h"
#include "engine/world/animator.h"
#include "engine/world/material.h"

namespace engine {

struct Batch;
struct PlaceRows;

/// Shows a model at its object's place. Models placed on that one which have a name or move become objects below this
/// one, each with a view of its own: find them by name, show another look there, or switch them off. A model that moves
/// gets an Animator.
class ModelView final : public Component {
public:
    ~ModelView() override;

    void List(Fields& f) override { f("model", _name)("long", length)("material", _materialName); }

    /// Shows another look; nothing for an empty name. What stood on the old one is destroyed with it.
    void Show(const std::string& model);
    const std::string& ModelName() const { return _name; }
    /// What is shown: parts, points in the order of the file, layers.
    const Model& Shape() const { return *_model; }

    void SetMaterial(std::string_view name) { _material = &Material::Get(name); }
    const std::string& MaterialName() const { return _material->name; }

    /// The object that stays at the part or the first point of this name, however that moves: for what hangs or is
    /// carried there. Made when it is first asked for; null if the model has no such part or point. A point's object is
    /// a child of its part's. Switch it off while nothing is there: following a part costs time in every frame.
    SceneObject* At(std::string_view partOrPoint);
    /// Where a point is in the world, and how it is turned.
    glm::mat4 PointWorld(const Model::Point& point) const;

    float length = 1; ///< how long a model of length 1 is drawn; for walls and fences

    void OnMade() override;
    void OnEnable() override;
    void OnDisable() override;

    /// Lets objects follow their parts. The frame loop calls it.
    static void MoveParts();

private:
    friend class Scenery;

    struct PartObject {
        Ref<SceneObject> object;
        int part;
    };

    void AddPlaced(const Model::Placed& placed);
    SceneObject& ObjectOf(int part);
    static bool IsInUse(const PartObject& part);
    /// Where the parts are now, for a model that stands at `world`.
    std::span<const PlaceRows> PartPlaces(const glm::mat4& world) const;

    std::string _name;
    std::string _materialName = "plain";
    std::shared_ptr<const Model> _model;
    const Material* _material = &Material::Get("plain");
    Animator* _animator = nullptr; // lives as long as this
    std::vector<PartObject> _parts;
    std::vector<Ref<SceneObject>> _others; // that belong to what is shown
    Batch* _batch = nullptr;               // of the models that are drawn; null while it is inactive
    size_t _placeInBatch = 0;
};

} // namespace engine
