#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/scene_object.h"
#include "engine/text/content.h"

/// Scenes and templates are text files, an object a line, its components and their members below it:
///
///     # a door that closes by itself
///     object Door at 1 0 2 turn 90 tag Doors layer Gameplay
///         ModelView model building/door
///         Door
///             openFor 2.5
///             handle Leaf/Handle                 # a reference: a path below this object, or else below the file's
///             sounds
///                 - name door_open volume 0.5    # a list of records, one a line
///         Light off                              # a component that is switched off
///         object Leaf size 1 2 1 off             # an object that is switched off
///         use sign as Sign at 0 2 0              # a copy of templates/sign.txt …
///             Label text "Exit"                  # … with other members
///             in Plate/Screw                     # … also further down
///                 ModelView model props/gold
///
/// A value is the words up to the next member's name. A text stands in quotes if it has blanks, looks like a number
/// (007 would become 7) or is the word `none`, which would be read as an empty text.
///
/// A scene may begin with `install GameInstaller …`: then it has a container of its own, filled by these installers.
namespace engine {

/// A file that was read, ready to be built any number of times.
class Template {
public:
    /// Reads data/NAME.txt once. A file that can't be used is reported, and null.
    static std::shared_ptr<const Template> Get(const std::string& name);
    /// Forgets what was read, for changed files. Objects stay.
    static void ForgetAll();

    /// Builds the file's first object below a parent, with all it needs from the parent's container.
    SceneObject& Create(SceneObject& parent, bool isActive = true) const;
    /// Builds all of the file's objects below a parent.
    void CreateAll(SceneObject& parent) const;

    /// Whether the file names installers.
    bool HasInstallers() const { return !_installers.empty(); }
    /// Runs them, in the order of the file.
    void Install(Container& container) const;

private:
    struct Part {
        Line line;
        const ComponentType* type;
        Json members;
        bool isOff;
    };
    struct Node {
        explicit Node(Line line) : line(std::move(line)) {}
        Line line;
        std::string name; // empty: keep the one that the copied template gives
        std::string copied;
        std::string path; // of `in`: further down in what was copied
        std::optional<glm::vec3> position, turn, size;
        std::optional<std::string> tag, layer;
        bool isOff = false;
        std::vector<Part> parts;
        std::vector<Node> children;
    };
    struct Reader;
    struct Builder;

    std::string _name;
    std::vector<Line> _installers;
    std::vector<Node> _nodes;
};

/// Builds data/templates/NAME.txt below a parent. An empty object of that name if the file can't be used.
SceneObject& Create(const std::string& name, SceneObject& parent);
/// The same, but inactive: for what is set up, or kept for later, before it wakes.
SceneObject& CreateInactive(const std::string& name, SceneObject& parent);

/// A template that a member names. Naming one that doesn't exist is an error where it is read.
struct TemplateName {
    std::string name;
    explicit operator bool() const { return !name.empty(); }
    SceneObject& Create(SceneObject& parent) const { return engine::Create(name, parent); }
    /// The component of an inactive copy. Throws a JsonError if the template has none such.
    template <class T>
    T& CreateInactive(SceneObject& parent) const;
};

template <>
struct Codec<TemplateName> {
    static void Read(const Json& from, TemplateName& value);
    static Json Write(const TemplateName& value, WriteOptions) { return value.name; }
};

/// A scene as files name it: by its file in data/scenes.
struct SceneName {
    std::string name;
};

template <>
struct Codec<SceneName> {
    static void Read(const Json& from, SceneName& value);
    static Json Write(const SceneName& value, WriteOptions) { return value.name; }
};

namespace detail {
/// What a path in a file being built means; throws a JsonError if there is no such object.
SceneObject* Linked(const Json& path);
[[noreturn]] void NoSuchComponent(const SceneObject& object, std::string_view type);
} // namespace detail

template <class T>
T& TemplateName::CreateInactive(SceneObject& parent) const {
    SceneObject& made = engine::CreateInactive(name, parent);
    T* found = made.Get<T>();
    if (found) return *found;
    made.Destroy();
    detail::NoSuchComponent(made, TypeName<T>());
}

/// References in files are paths. They are read when the whole tree stands.
template <>
struct Codec<Ref<SceneObject>> {
    static void Read(const Json& from, Ref<SceneObject>& reference) { reference = detail::Linked(from); }
    static Json Write(const Ref<SceneObject>& reference, WriteOptions) {
        return reference ? Json(reference->Path()) : Json();
    }
};
template <class T>
    requires std::is_base_of_v<Component, T>
struct Codec<Ref<T>> {
    static void Read(const Json& from, Ref<T>& reference) {
        SceneObject* object = detail::Linked(from);
        reference = object ? object->Get<T>() : nullptr;
        if (object && !reference) detail::NoSuchComponent(*object, TypeName<T>());
    }
    static Json Write(const Ref<T>& reference, WriteOptions) {
        return reference ? Json(reference->Host().Path()) : Json();
    }
};

} // namespace engine
