#pragma once

#include "engine/machine/machine.h"
#include "engine/scene/template.h"

namespace game {

/// The handle of the state machine on its object, for the controller that drives it. Machines below it in the scene
/// belong to it as a tree: an event goes to the innermost one that is enabled, and a tick updates the one chain of
/// enabled machines from here inwards. Of several enabled siblings only the first one lives.
class Fsm : public engine::Component {
public:
    const std::string& Name() const { return Host().Name(); }
    /// The name of the first enabled machine below; "Main" if there is none.
    const std::string& FsmEnabled() const;
    Fsm* Parent() const { return _parent.Get(); }
    /// Whether the machine runs; the component itself is never switched off.
    bool IsEnabled() const { return _fsm && _fsm->IsEnabled(); }

    /// Gives every action of the whole tree its services, and leaves the tree disabled. Call it before all else, even
    /// before you set a variable. May be repeated.
    void Initialize();
    void Dispose();
    void Tick();
    /// This machine alone.
    void Enable() { _fsm->Enable(); }
    /// This machine and all below it.
    void Disable();
    void SendEvent(std::string_view eventName);
    /// For machines that need to know who drives them.
    virtual void SetReferences(engine::Object& /*controller*/) {}

    // Variables of this machine. One that is missing is reported, and reads as 0, false or the empty text.

    void SetFloat(std::string_view name, float value) { Set(name, value); }
    void SetInt(std::string_view name, int value) { Set(name, value); }
    void SetString(std::string_view name, std::string value) { Set(name, std::move(value)); }
    void SetBool(std::string_view name, bool value) { Set(name, value); }
    float GetFloat(std::string_view name) const { return Get<float>(name); }
    int GetInt(std::string_view name) const { return Get<int>(name); }
    std::string GetString(std::string_view name) const { return Get<std::string>(name); }
    bool GetBool(std::string_view name) const { return Get<bool>(name); }

    /// In this machine and in every one below it.
    void SetGlobalFloat(std::string_view name, float value) { SetGlobal(name, value); }
    void SetGlobalInt(std::string_view name, int value) { SetGlobal(name, value); }
    void SetGlobalString(std::string_view name, const std::string& value) { SetGlobal(name, value); }
    void SetGlobalBool(std::string_view name, bool value) { SetGlobal(name, value); }

    /// These are set only where they exist, without a word.
    void SetVector3(std::string_view name, const glm::vec3& value) { _fsm->Set(name, value); }
    void SetQuaternion(std::string_view name, const glm::quat& value) { _fsm->Set(name, value); }
    void SetGameObject(std::string_view name, engine::SceneObject& value);

    /// What a scene doesn't name, Initialize finds.
    void List(engine::Fields& f) override {
        f("_fsm", _fsm)("_children", _children)("_parent", _parent)("isManualUpdate", isManualUpdate);
    }
    /// It runs only when it is ticked, not by itself in every frame.
    bool isManualUpdate = true;

protected:
    virtual void InitializeInternal() {}
    virtual void DisposeInternal() {}

private:
    void SetReferences();
    Fsm* EnabledChild() const;
    void ReportMissing(std::string_view variable) const;
    template <class T>
    void Set(std::string_view name, T value);
    template <class T>
    void SetGlobal(std::string_view name, const T& value);
    template <class T>
    T Get(std::string_view name) const;

    engine::MaybeInjected<engine::Container> _container;
    engine::Ref<engine::Machine> _fsm;
    std::vector<engine::Ref<Fsm>> _children; // all below, not only the nearest
    engine::Ref<Fsm> _parent;
};

/// What controllers and views know it as.
using IFsm = Fsm;

// How it is done.

template <class T>
void Fsm::Set(std::string_view name, T value) {
    if (!_fsm->Set(name, std::move(value))) ReportMissing(name);
}

template <class T>
void Fsm::SetGlobal(std::string_view name, const T& value) {
    Set(name, value);
    for (const auto& child : _children)
        if (child) child->Set(name, value);
}

template <class T>
T Fsm::Get(std::string_view name) const {
    if (const T* variable = _fsm->Variable<T>(name)) return *variable;
    ReportMissing(name);
    return {};
}

} // namespace game
