#include "framework/fsm.h"

#include "engine/base/log.h"

namespace game {

const auto& fsmType = engine::ComponentType::Of<Fsm>("Fsm");

void Fsm::SetReferences() {
    _fsm = Host().Get<engine::Machine>();
    _children.clear();
    for (Fsm* fsm : Host().AllBelow<Fsm>(engine::Include::Inactive))
        if (fsm != this) _children.emplace_back(fsm);
    for (engine::SceneObject* object = Host().Parent(); object && !_parent; object = object->Parent())
        if (object->IsActive()) _parent = object->Get<Fsm>();
    for (const auto& child : _children) child->SetReferences();
}

void Fsm::Initialize() {
    if (!_fsm) SetReferences();
    _fsm->SetManual(isManualUpdate);
    if (_container) _fsm->Initialize(*_container.Get());
    for (const auto& child : _children)
        if (child) child->Initialize();
    Disable();
    InitializeInternal();
}

void Fsm::Dispose() {
    DisposeInternal();
    Disable();
    for (const auto& child : _children)
        if (child) child->Dispose();
}

Fsm* Fsm::EnabledChild() const {
    for (const auto& child : _children)
        if (child && child->IsEnabled()) return child.Get();
    return nullptr;
}

const std::string& Fsm::FsmEnabled() const {
    static const std::string none = "Main";
    const Fsm* child = EnabledChild();
    return child ? child->Name() : none;
}

void Fsm::Tick() {
    for (const Fsm* fsm = this; fsm && fsm->IsEnabled(); fsm = fsm->EnabledChild()) fsm->_fsm->Update();
}

void Fsm::Disable() {
    for (const auto& child : _children)
        if (child && child->IsEnabled()) child->Disable();
    if (_fsm) _fsm->Disable();
}

void Fsm::SendEvent(std::string_view eventName) {
    const Fsm* innermost = this;
    while (const Fsm* child = innermost->EnabledChild()) innermost = child;
    innermost->_fsm->SendEvent(eventName);
}

void Fsm::SetGameObject(std::string_view name, engine::SceneObject& value) {
    _fsm->Set<std::any>(name, engine::Ref<engine::SceneObject>(value));
}

void Fsm::ReportMissing(std::string_view variable) const {
    engine::log::Error("Fsm {} has no variable named {}", Name(), variable);
}

} // namespace game
