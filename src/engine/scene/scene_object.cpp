#include "engine/scene/scene_object.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/scene/scenes.h"

namespace engine {

namespace {

/// Tells everybody in a list what they haven't heard yet. Callbacks may add, remove and move what is being walked, so
/// it is over only when nobody had anything left to hear.
template <class List, class Tell>
void TellAll(const List& all, Tell&& tell) {
    for (bool isNews = true; isNews;) {
        isNews = false;
        for (size_t i = 0; i < all.size(); ++i) isNews |= tell(*all[i]);
    }
}

} // namespace

// Component

Component::~Component() {
    if (_turn >= 0) Scenes::The().LeaveOrder(*this);
}

void Component::SetEnabled(bool enabled) {
    if (std::exchange(_enabled, enabled) == enabled || !_host) return;
    _host->TellRectOfFamily();
    Refresh();
}

void Component::SetUpdating(bool updates) {
    _updates = updates;
    TakeTurn();
}

/// One that is switched off keeps its turn.
void Component::TakeTurn() {
    if (_active && _updates && _turn < 0) Scenes::The().ForgetOrder();
}

bool Component::Refresh() {
    const bool active = _enabled && _host->_active && IsAlive();
    if (active == _active) return false;
    if (active && !_awake) {
        const auto isThis = [this](const auto& component) { return component.get() == this; };
        if (std::ranges::none_of(_host->_components, isThis)) return false; // it hears of its end just now
        _awake = true;
        Guarded(_host->_name, [this] { OnAwake(); });
        if (!IsAlive() || !_enabled || !_host->_active || _active) return true; // it switched itself off, or on
    }
    _active = active;
    TakeTurn();
    Guarded(_host->_name, [this] { _active ? OnEnable() : OnDisable(); });
    return true;
}

bool Component::End() {
    if (!std::exchange(_awake, false)) return false;
    Guarded(_host->_name, [this] { OnDestroy(); });
    return true;
}

void Component::RunUpdate() {
    Guarded(_host->_name, [this] {
        if (!std::exchange(_started, true)) OnStart();
        if (_active) OnUpdate();
    });
}

// ComponentType

namespace {
std::map<std::string_view, ComponentType, std::less<>>& Types() {
    static std::map<std::string_view, ComponentType, std::less<>> types;
    return types;
}
} // namespace

const ComponentType& ComponentType::Add(const char* name, Owned<Component> (*make)()) {
    ComponentType& type = Types()[name];
    if (type.make) throw std::logic_error("two components are named " + std::string(name));
    type.name = name;
    type.make = make;
    return type;
}

const ComponentType* ComponentType::Find(std::string_view name) {
    const auto found = Types().find(name);
    return found == Types().end() ? nullptr : &found->second;
}

const std::vector<std::string_view>& ComponentType::Members() const {
    if (_members.empty()) {
        Fields naming = Fields::Naming(_members);
        make()->List(naming);
    }
    return _members;
}

// SceneObject

SceneObject::SceneObject(std::string name, Container* container) : _name(std::move(name)), _container(container) {}

std::string SceneObject::Path() const {
    return _parent && _parent->_parent ? _parent->Path() + "/" + _name : _name;
}

void SceneObject::SetActive(bool active) {
    if (std::exchange(_activeSelf, active) != active && _rect) _rect->OnSwitched();
    Refresh();
}

void SceneObject::SetAsleep(bool asleep) {
    if (std::exchange(_asleep, asleep) == asleep) return;
    if (_rect && _activeSelf) _rect->Redraw();
    Refresh();
}

bool SceneObject::Refresh() {
    const bool active = _activeSelf && !_asleep && _parent && _parent->_active && !_dying;
    if (active == _active) return false;
    _active = active;
    RefreshParts();
    return true;
}

void SceneObject::RefreshParts() {
    const auto refresh = [this, active = _active](auto& part) { return _active == active && part.Refresh(); };
    TellAll(_components, refresh);
    TellAll(_children, refresh);
}

void SceneObject::Destroy() {
    if (!IsAlive() || _dying) return;
    Die();
    if (!_parent) return;
    _parent->LetGo(*this);
    _parent->TellRectOfFamily();
}

void SceneObject::Die() {
    _dying = true;
    SetActive(false); // OnDisable, from here down
    RefreshParts();   // for those who hadn't got it yet when a callback ended this
    // From the last one on, since a callback may still add something.
    const auto endChildren = [this] {
        while (!_children.empty()) {
            SceneObject& last = *_children.back();
            last.Die();
            LetGo(last);
        }
    };
    endChildren();
    TellAll(_components, [](Component& component) { return component.End(); });
    endChildren();
    _components.clear();
}

/// None if it isn't there any more.
Owned<SceneObject> SceneObject::LetGo(const SceneObject& child) {
    const auto at =
        std::find_if(_children.rbegin(), _children.rend(), [&](auto& each) { return each.get() == &child; });
    if (at == _children.rend()) return nullptr;
    Owned<SceneObject> gone = std::move(*at);
    _children.erase(std::next(at).base());
    return gone;
}

/// It has another place among the others, with all below it.
void SceneObject::ForgetOrder() const {
    Visit(Include::Inactive, [](const SceneObject& object) {
        if (object._rect) Canvases::The().ForgetOrder();
        const bool isInOrder = std::ranges::any_of(object._components, [](auto& each) { return each->_turn >= 0; });
        if (isInOrder) Scenes::The().ForgetOrder();
        return isInOrder && object._rect;
    });
}

bool SceneObject::IsBeingDestroyed() const {
    return _dying || (_parent && _parent->IsBeingDestroyed());
}

void SceneObject::FailFor(std::string_view missing) const {
    throw std::logic_error(Path() + " has no " + std::string(missing.substr(missing.rfind(':') + 1)));
}

SceneObject& SceneObject::AddChild(std::string name) {
    return Adopt(MakeOwned<SceneObject>(std::move(name), _container.Get()));
}

SceneObject& SceneObject::Adopt(Owned<SceneObject> child) {
    SceneObject& adopted = *child;
    adopted._parent = this;
    adopted.MarkMoved();
    _children.push_back(std::move(child));
    if (adopted._rect) adopted._rect->OnAdopted();
    TellRectOfFamily();
    adopted.Refresh();
    return adopted;
}

void SceneObject::SetParent(SceneObject& parent, Keep place) {
    if (parent.IsBelow(*this) || &parent == this) throw std::logic_error(_name + " can't be put below itself");
    if (&parent == _parent || _dying || !parent.IsAlive()) return;
    const glm::mat4 world = World();
    const glm::quat turn = WorldRotation();
    Owned<SceneObject> self = _parent->LetGo(*this);
    _parent->TellRectOfFamily();
    _parent = &parent;
    parent._children.push_back(std::move(self));
    if (_rect) _rect->OnAdopted();
    parent.TellRectOfFamily();
    _moved = false;
    MarkMoved();
    if (place == Keep::World && _parent->HasRoom()) {
        SetLocal(glm::inverse(_parent->World()) * world);
        if (!HasRoom()) SetWorldRotation(turn); // a matrix scaled to 0 doesn't tell how it is turned
    }
    ForgetOrder();
    Refresh();
}

size_t SceneObject::SiblingIndex() const {
    if (!_parent) return 0;
    const auto& siblings = _parent->_children;
    return static_cast<size_t>(
        std::find_if(siblings.begin(), siblings.end(), [this](auto& child) { return child.get() == this; }) -
        siblings.begin());
}

void SceneObject::SetSiblingIndex(size_t index) {
    if (!_parent || !IsAlive()) return;
    auto& siblings = _parent->_children;
    const auto from = siblings.begin() + static_cast<std::ptrdiff_t>(SiblingIndex());
    const auto to = siblings.begin() + static_cast<std::ptrdiff_t>(std::min(index, siblings.size() - 1));
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
    _parent->TellRectOfFamily();
    ForgetOrder();
}

bool SceneObject::IsBelow(const SceneObject& other) const {
    for (const SceneObject* object = _parent; object; object = object->_parent)
        if (object == &other) return true;
    return false;
}

void SceneObject::Attach(Owned<Component> component) {
    component->_host = this;
    if (auto* rect = dynamic_cast<Rect*>(component.get())) _rect = rect;
    _components.push_back(std::move(component));
    TellRectOfFamily();
}

void SceneObject::TellRectOfTurn() {
    _rect->OnTurned();
}

void SceneObject::TellRectOfFamily() {
    if (_rect) _rect->OnFamilyChanged();
}

void SceneObject::Wake(Component& component) {
    Guarded(_name, [&component] { Container::TellMade(component); });
    if (component.IsAlive()) component.Refresh();
}

void SceneObject::Remove(Component& component) {
    const auto held = std::ranges::find(_components, &component, &Owned<Component>::get);
    if (held == _components.end()) return; // it is on its way out
    // Taken out before it hears of its end, so that nobody finds it and switches it on again.
    const Owned<Component> removed = std::move(*held);
    _components.erase(held);
    component.SetEnabled(false);
    component.End();
    if (&component == _rect) _rect = nullptr;
    TellRectOfFamily();
}

SceneObject* SceneObject::Find(std::string_view path, Include which) const {
    const size_t slash = path.find('/');
    const std::string_view first = path.substr(0, slash);
    SceneObject* found = nullptr;
    Visit(which, [&](SceneObject& object) {
        if (&object == this || object._name != first) return false;
        found = &object;
        for (std::string_view rest = path; found && rest.find('/') != std::string_view::npos;) {
            rest.remove_prefix(rest.find('/') + 1);
            const std::string_view next = rest.substr(0, rest.find('/'));
            SceneObject* child = nullptr;
            for (const auto& candidate : found->_children) {
                if (candidate->_name != next || (which == Include::Active && !candidate->_active)) continue;
                child = candidate.get();
                break;
            }
            found = child;
        }
        return found != nullptr;
    });
    return found;
}

SceneObject* SceneObject::FindByTag(std::string_view wanted) const {
    SceneObject* found = nullptr;
    Visit(Include::Active, [&](SceneObject& object) {
        if (object.tag == wanted && &object != this) found = &object;
        return found != nullptr;
    });
    return found;
}

void SceneObject::UpdateWorld() const {
    const glm::mat3 turn = glm::mat3_cast(_rotation);
    _world = glm::mat4(glm::vec4(turn[0] * _scale.x, 0), glm::vec4(turn[1] * _scale.y, 0),
                       glm::vec4(turn[2] * _scale.z, 0), glm::vec4(_position, 1));
    if (_parent) _world = _parent->World() * _world;
    _moved = false;
}

glm::quat SceneObject::WorldRotation() const {
    return _parent ? _parent->WorldRotation() * _rotation : _rotation;
}

/// Whether a place in the world can be given as one below this object: not if that is scaled to nothing.
bool SceneObject::HasRoom() const {
    return std::isnormal(glm::determinant(glm::mat3(World())));
}

void SceneObject::SetWorldPosition(const glm::vec3& position) {
    if (!_parent)
        SetPosition(position);
    else if (_parent->HasRoom())
        SetPosition(glm::vec3(glm::inverse(_parent->World()) * glm::vec4(position, 1)));
}

void SceneObject::SetWorldRotation(const glm::quat& rotation) {
    SetRotation(_parent ? glm::inverse(_parent->WorldRotation()) * rotation : rotation);
}

void SceneObject::SetLocal(const glm::mat4& local) {
    glm::mat3 axes(local);
    _scale = {glm::length(axes[0]), glm::length(axes[1]), glm::length(axes[2])};
    if (glm::determinant(axes) < 0) _scale.x = -_scale.x; // a mirror image
    for (int i = 0; i < 3; ++i)
        if (_scale[i] != 0) axes[i] /= _scale[i];
    _rotation = glm::quat_cast(axes);
    SetPosition(glm::vec3(local[3]));
}

} // namespace engine
