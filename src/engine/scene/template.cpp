#include "engine/scene/template.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <map>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/memory.h"
#include "engine/inject/installer.h"
#include "engine/record/settings.h"
#include "engine/scene/placement.h"

namespace engine {
namespace {

std::map<std::string, std::shared_ptr<const Template>>& Known() {
    static std::map<std::string, std::shared_ptr<const Template>> known;
    return known;
}

const CacheTrim trim([] { std::erase_if(Known(), [](const auto& known) { return known.second.use_count() <= 1; }); });

/// The objects that paths are seen from while members are read.
struct Links {
    SceneObject* self = nullptr;
    SceneObject* file = nullptr;
} links;

/// Stands for a file that can't be used.
SceneObject& AddEmpty(const std::string& name, SceneObject& parent, bool isActive) {
    SceneObject& empty = parent.AddChild(name.substr(name.rfind('/') + 1));
    empty.SetActive(isActive);
    return empty;
}

} // namespace

/// Turns lines into nodes. Deeper indentation belongs to the line above.
struct Template::Reader : WordReader {
    Node ReadNode() {
        Node node(lines[at]);
        Line line = lines[at++];
        const std::string_view kind = line.Word("object, use or in");
        if (kind == "in") {
            node.path = line.Word("a path");
        } else if (kind == "use") {
            node.copied = line.Word("a template");
            if (line.Take("as")) node.name = line.Word("a name");
        } else if (kind == "object") {
            node.name = line.Word("a name");
        } else {
            line.Fail(fmt::format("\"{}\" is neither an object nor a component", kind));
        }
        while (!line.AtEnd()) ReadOption(line, node);
        while (Below(node.line.Indent())) {
            if (NamesPart(lines[at].Peek()))
                node.parts.push_back(ReadPart());
            else
                node.children.push_back(ReadNode());
        }
        return node;
    }

    static void ReadOption(Line& line, Node& node) {
        if (line.Take("at")) {
            node.position = ReadVector(line);
        } else if (line.Take("turn")) {
            node.turn = ReadTurn(line);
        } else if (line.Take("size")) {
            node.size = ReadSize(line);
        } else if (line.Take("tag")) {
            node.tag = line.Word("a tag");
        } else if (line.Take("layer")) {
            node.layer = line.Word("a layer");
        } else if (line.Take("off")) {
            node.isOff = true;
        } else {
            line.End();
        }
    }

    /// Components have capitals, but for one or two.
    static bool NamesPart(std::string_view word) {
        return std::isupper(static_cast<unsigned char>(word[0])) || ComponentType::Find(word);
    }

    Part ReadPart() {
        const Line first = lines[at];
        Line line = lines[at++];
        const std::string name(line.Word("a component"));
        const ComponentType* type = ComponentType::Find(name);
        if (!type) first.Fail(fmt::format("there is no component {}", name));
        const bool isOff = line.Take("off");
        Json::Array words;
        AddWords(line, words);
        AddDeeper(first.Indent(), words);
        try {
            return {first, type, detail::ByName(words, type->Members()), isOff};
        } catch (const JsonError& error) {
            first.Fail(fmt::format("{}: {}", name, error.what()));
        }
    }
};

/// Builds nodes in two passes: first the whole tree with its components, then their members, since these may refer to
/// anything in the tree.
struct Template::Builder {
    struct Unread {
        const Part* part;
        Ref<Component> component;
        SceneObject* file;
    };
    std::vector<SceneObject*> roots;
    std::vector<Unread> unread;
    std::vector<Component*> made;
    std::map<const Component*, const ComponentType*> types;
    std::vector<const Template*> copying; // each stands in the one before

    void BuildRoot(const Node& node, SceneObject& parent, SceneObject* file) {
        Owned<SceneObject> root = MakeOwned<SceneObject>(node.name, parent._container.Get());
        root->_asleep = true; // nothing wakes before it is complete
        roots.push_back(&parent.Adopt(std::move(root)));
        Build(node, *roots.back(), file ? file : roots.back());
    }

    void Build(const Node& node, SceneObject& object, SceneObject* file) {
        FillCopied(node, object);
        Fill(node, object, file);
    }

    /// What the template has that this node is a copy of.
    void FillCopied(const Node& node, SceneObject& object) {
        if (node.copied.empty()) return;
        const auto copied = Get("templates/" + node.copied);
        const bool holdsItself = std::ranges::find(copying, copied.get()) != copying.end();
        if (!copied || copied->_nodes.empty() || holdsItself) {
            const auto reason = holdsItself ? "a template contains itself" : fmt::format("can't use {}", node.copied);
            ReportContent(ContentError(node.line.File(), node.line.Number(), reason));
            return;
        }
        copying.push_back(copied.get());
        const Node& root = copied->_nodes.front();
        if (object._name.empty()) object._name = root.name;
        FillCopied(root, object);
        Fill(root, object, &object);
        copying.pop_back();
    }

    void Fill(const Node& node, SceneObject& object, SceneObject* file) {
        if (node.position) object.SetPosition(*node.position);
        if (node.turn) object.SetRotation(glm::quat_cast(glm::mat3(Turned(*node.turn))));
        if (node.size) object.SetScale(*node.size);
        if (node.tag) object.tag = *node.tag;
        if (node.layer) object.layer = *node.layer;
        if (node.isOff) object._activeSelf = false;
        for (const Part& part : node.parts) AddPart(part, object, file, !node.copied.empty() || !node.path.empty());
        for (const Node& child : node.children) {
            if (child.path.empty()) {
                Build(child, object.AddChild(child.name), file);
            } else if (SceneObject* inside = object.Find(child.path, Include::Inactive)) {
                Fill(child, *inside, file);
            } else {
                ReportContent(ContentError(child.line.File(), child.line.Number(), "there is no " + child.path));
            }
        }
    }

    void AddPart(const Part& part, SceneObject& object, SceneObject* file, bool mayExist) {
        Component* component = nullptr;
        if (mayExist) {
            for (const auto& existing : object._components)
                if (types[existing.get()] == part.type) component = existing.get();
        }
        if (!component) {
            Container::Scope scope(*object._container, part.type->name);
            Owned<Component> fresh;
            if (!Try(part, [&] { fresh = part.type->make(); })) return;
            component = fresh.get();
            types[component] = part.type;
            made.push_back(component);
            object.Attach(std::move(fresh));
        }
        if (part.isOff) component->SetEnabled(false); // nothing is active yet
        unread.push_back({&part, component, file});
    }

    /// What a component throws is reported at its line, and the rest goes on.
    template <class F>
    static bool Try(const Part& part, F&& step) {
        const ReadingLine reading(part.line);
        try {
            step();
            return true;
        } catch (const std::exception& error) {
            ReportContent(ContentError(part.line.File(), part.line.Number(),
                                       fmt::format("{}: {}", part.type->name, error.what())));
            return false;
        }
    }

    /// Reads the members, tells every component that it is made, and wakes the tree.
    void Finish(bool wake) {
        const Links before = links;
        for (const Unread& next : unread) {
            links = {&next.component->Host(), next.file};
            Try(*next.part, [&next] {
                Fields fields = Fields::Reading(next.part->members);
                next.component->List(fields);
            });
        }
        links = before;
        for (Component* component : made)
            if (component->IsAlive())
                Guarded(component->Host().Name(), [component] { Container::TellMade(*component); });
        for (SceneObject* root : roots) {
            if (!root->IsAlive()) continue;
            if (!wake) root->SetActive(false);
            root->SetAsleep(false);
        }
    }
};

std::shared_ptr<const Template> Template::Get(const std::string& name) {
    const auto known = Known().find(name);
    if (known != Known().end()) return known->second;
    std::shared_ptr<Template> made;
    try {
        Reader reader{ReadDataLines(name + ".txt")};
        made = std::make_shared<Template>();
        made->_name = name;
        while (reader.at < reader.lines.size()) {
            if (reader.lines[reader.at].Peek() == "install") {
                made->_installers.push_back(reader.lines[reader.at++]);
                continue;
            }
            if (reader.NamesPart(reader.lines[reader.at].Peek()))
                reader.lines[reader.at].Fail("a component without an object above it");
            made->_nodes.push_back(reader.ReadNode());
        }
    } catch (const ContentError& error) {
        ReportContent(error);
        made = nullptr;
    }
    return Known()[name] = made;
}

void Template::Install(Container& container) const {
    for (Line line : _installers) {
        line.Take("install");
        try {
            while (!line.AtEnd()) Installer::Run(line.Word("an installer"), container);
        } catch (const std::exception& error) {
            ReportContent(ContentError(line.File(), line.Number(), error.what()));
        }
    }
}

void Template::ForgetAll() {
    Known().clear();
}

SceneObject& Template::Create(SceneObject& parent, bool isActive) const {
    if (_nodes.empty()) return AddEmpty(_name, parent, isActive);
    Builder builder;
    builder.BuildRoot(_nodes.front(), parent, nullptr);
    builder.Finish(isActive);
    return *builder.roots.front();
}

void Template::CreateAll(SceneObject& parent) const {
    Builder builder;
    for (const Node& node : _nodes) builder.BuildRoot(node, parent, &parent);
    builder.Finish(true);
}

SceneObject& Create(const std::string& name, SceneObject& parent) {
    const auto found = Template::Get("templates/" + name);
    return found ? found->Create(parent) : AddEmpty(name, parent, true);
}

SceneObject& CreateInactive(const std::string& name, SceneObject& parent) {
    const auto found = Template::Get("templates/" + name);
    return found ? found->Create(parent, false) : AddEmpty(name, parent, false);
}

void Codec<TemplateName>::Read(const Json& from, TemplateName& value) {
    Codec<std::string>::Read(from, value.name);
    if (!value.name.empty() && !HasDataFile("templates/" + value.name + ".txt"))
        throw JsonError(fmt::format("there is no template \"{}\"", value.name));
}

void Codec<SceneName>::Read(const Json& from, SceneName& value) {
    Codec<std::string>::Read(from, value.name);
    if (!value.name.empty() && !HasDataFile("scenes/" + value.name + ".txt"))
        throw JsonError(fmt::format("there is no scene \"{}\"", value.name));
}

namespace detail {

SceneObject* Linked(const Json& path) {
    if (path.IsNull()) return nullptr;
    const auto* text = path.As<std::string>();
    if (!text || !links.self) Expected("a path", path);
    if (*text == "self") return links.self;
    if (SceneObject* below = links.self->Find(*text, Include::Inactive)) return below;
    if (links.file->Name() == *text) return links.file;
    if (SceneObject* elsewhere = links.file->Find(*text, Include::Inactive)) return elsewhere;
    throw JsonError(fmt::format("there is no object \"{}\"", *text));
}

void NoSuchComponent(const SceneObject& object, std::string_view type) {
    throw JsonError(fmt::format("\"{}\" has no {}", object.Name(), type.substr(type.rfind(':') + 1)));
}

} // namespace detail
} // namespace engine
