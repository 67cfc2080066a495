#include "engine/world/model_view.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/world/pose.h"
#include "engine/world/scenery.h"

namespace engine {
namespace {

const auto type = ComponentType::Of<ModelView>("ModelView");

/// Those that hold something at parts that may move.
std::vector<ModelView*>& Holding() {
    static std::vector<ModelView*> holding;
    return holding;
}

glm::mat4 PlaceOf(const Model::Point& point) {
    return glm::translate(glm::mat4(1), point.place) * Turned({0, point.turn, 0});
}

} // namespace

ModelView::~ModelView() {
    std::erase(Holding(), this);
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
    if (!_animator && !_model->layers.empty()) _animator = Host().Add<Animator>();
    if (_animator) _animator->SetModel(_model);

    for (const auto& placed : std::exchange(_placed, {}))
        if (placed) placed->Destroy();
    for (const Held& held : std::exchange(_held, {}))
        if (held.object) held.object->Destroy();
    std::erase(Holding(), this);
    for (const Model::Placed& placed : _model->placed) AddPlaced(placed);
}

void ModelView::AddPlaced(const Model::Placed& placed) {
    const std::string name = placed.name.empty() ? placed.model.substr(placed.model.rfind('/') + 1) : placed.name;
    SceneObject& object = At(_model->parts[static_cast<size_t>(placed.part)].name)->AddChild(name);
    object.SetLocal(placed.place);
    _placed.emplace_back(object);
    ModelView& view = object.Add<ModelView>();
    view.length = placed.length;
    view.Show(placed.model);
    for (const Model::Start& start : placed.plays) view._animator->Play(start.state, start.time);
}

SceneObject* ModelView::At(std::string_view name) {
    if (name == "base") return &Host();
    for (const Held& held : _held)
        if (held.object && held.object->Name() == name) return held.object.Get();
    if (const Model::Point* point = _model->FindPoint(name)) return &AddAt(*point);
    const int part = _model->FindPart(name);
    return part < 0 ? nullptr : &Hold(std::string(name), part, glm::mat4(1));
}

SceneObject& ModelView::AddAt(const Model::Point& point) {
    return Hold(point.name, point.part, PlaceOf(point));
}

SceneObject& ModelView::Hold(const std::string& name, int part, const glm::mat4& place) {
    SceneObject& object = Host().AddChild(name);
    _held.push_back({object, part, place});
    object.SetLocal(PartPlaces(glm::mat4(1))[part] * place);
    if (_animator && part > 0 && _held.size() == 1) Holding().push_back(this);
    return object;
}

void ModelView::PlaceHeld() {
    const glm::mat4* parts = PartPlaces(glm::mat4(1));
    for (const Held& held : _held)
        if (held.object) held.object->SetLocal(parts[held.part] * held.place);
}

void ModelView::MoveHeld() {
    const auto hangsSomething = [](const Held& held) {
        return held.object && !(held.object->Children().empty() && held.object->Components().empty());
    };
    for (ModelView* view : Holding())
        if (view->IsActive() && std::ranges::any_of(view->_held, hangsSomething)) view->PlaceHeld();
}

glm::mat4 ModelView::PointWorld(const Model::Point& point) const {
    return PartPlaces(Host().World())[point.part] * PlaceOf(point);
}

const glm::mat4* ModelView::PartPlaces(const glm::mat4& world) const {
    static std::vector<glm::mat4> places; // good until the next call
    static std::vector<PartPose> poses;
    places.resize(_model->parts.size());
    if (_animator) {
        poses.assign(_model->parts.size(), {});
        _animator->Pose(poses.data());
        PlaceParts(*_model, world, poses.data(), places.data());
    } else {
        for (size_t i = 0; i < places.size(); ++i) places[i] = world * _model->parts[i].still;
    }
    return places.data();
}

} // namespace engine
