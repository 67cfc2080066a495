#include "engine/world/model_view.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/scene/placement.h"
#include "engine/world/pose.h"
#include "engine/world/scenery.h"

namespace engine {
namespace {

const auto type = ComponentType::Of<ModelView>("ModelView");

/// Those with objects at parts that may move.
std::vector<ModelView*>& Moving() {
    static std::vector<ModelView*> moving;
    return moving;
}

glm::mat4 PlaceOf(const Model::Point& point) {
    return glm::translate(glm::mat4(1), point.place) * Turned({0, point.turn, 0});
}

} // namespace

ModelView::~ModelView() {
    std::erase(Moving(), this);
}

void ModelView::OnMade() {
    SetMaterial(_materialName);
    Show(_name);
}

void ModelView::OnEnable() {
    Scenery::The().Add(*this);
}
void ModelView::OnDisable() {
    Scenery::The().Remove(*this);
}

void ModelView::Show(const std::string& model) {
    if (_model && model == _name) return;
    _name = model;
    if (_batch) Scenery::The().Remove(*this);
    _model = Model::Get(model);
    if (IsActive()) Scenery::The().Add(*this);

    if (!_animator) _animator = Host().Get<Animator>();
    if (!_animator && !_model->layers.empty()) _animator = &Host().Add<Animator>();
    if (_animator) _animator->SetModel(_model);

    for (const auto& other : std::exchange(_others, {}))
        if (other) other->Destroy();
    for (const PartObject& part : std::exchange(_parts, {}))
        if (part.object) part.object->Destroy();
    std::erase(Moving(), this);
    for (const Model::Placed& placed : _model->placed) AddPlaced(placed);
}

void ModelView::AddPlaced(const Model::Placed& placed) {
    const std::string name = placed.name.empty() ? placed.model.substr(placed.model.rfind('/') + 1) : placed.name;
    SceneObject& object = ObjectOf(placed.part).AddChild(name);
    object.SetLocal(placed.place);
    _others.emplace_back(object);
    ModelView& view = object.Add<ModelView>();
    view.length = placed.length;
    view.Show(placed.model);
    for (const Model::Start& start : placed.plays) view._animator->Play(start.state, start.time);
}

SceneObject* ModelView::At(std::string_view name) {
    if (const int part = _model->FindPart(name); part >= 0) return &ObjectOf(part);
    const Model::Point* point = _model->FindPoint(name);
    if (!point) return nullptr;
    SceneObject& part = ObjectOf(point->part);
    for (const auto& child : part.Children())
        if (child->Name() == name) return child.get();
    SceneObject& object = part.AddChild(point->name);
    object.SetLocal(PlaceOf(*point));
    _others.emplace_back(object);
    return &object;
}

SceneObject& ModelView::ObjectOf(int part) {
    if (part == 0 && !_model->MovesAsAWhole()) return Host();
    for (const PartObject& known : _parts)
        if (known.part == part && known.object) return *known.object;
    SceneObject& object = Host().AddChild(_model->parts[static_cast<size_t>(part)].name);
    object.SetLocal(ToMatrix(PartPlaces(glm::mat4(1))[static_cast<size_t>(part)]));
    if (_animator && _parts.empty()) Moving().push_back(this);
    _parts.push_back({object, part});
    return object;
}

/// Something is at a part, or somebody may ask where the part is.
bool ModelView::IsInUse(const PartObject& part) {
    if (!part.object) return false;
    const auto& things = part.object->Children();
    return things.empty() || std::ranges::any_of(things, [](const auto& thing) { return thing->IsActive(); });
}

void ModelView::MoveParts() {
    for (ModelView* view : Moving()) {
        if (!view->IsActive() || std::ranges::none_of(view->_parts, IsInUse)) continue;
        const auto places = view->PartPlaces(glm::mat4(1));
        for (const PartObject& part : view->_parts)
            if (part.object) part.object->SetLocal(ToMatrix(places[static_cast<size_t>(part.part)]));
    }
}

glm::mat4 ModelView::PointWorld(const Model::Point& point) const {
    return ToMatrix(PartPlaces(Host().World())[static_cast<size_t>(point.part)]) * PlaceOf(point);
}

std::span<const PlaceRows> ModelView::PartPlaces(const glm::mat4& world) const {
    static std::vector<PlaceRows> places; // good until the next call
    static std::vector<PartPose> poses;
    places.resize(_model->parts.size());
    if (_animator) {
        poses.assign(_model->parts.size(), {});
        _animator->Pose(poses.data());
        PlaceParts(*_model, world, poses.data(), places.data());
    } else {
        for (size_t i = 0; i < places.size(); ++i) places[i] = ToRows(world * _model->parts[i].still);
    }
    return places;
}

} // namespace engine
