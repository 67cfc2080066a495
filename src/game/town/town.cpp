#include "game/town/town.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "engine/base/random.h"
#include "engine/navigation/navigation.h"
#include "engine/reports.h"
#include "engine/scene/collider.h"
#include "engine/world/model_view.h"
#include "game/town/resident.h"

namespace game {

using engine::ModelView;
using engine::Random;
using engine::SceneObject;

namespace {

const auto town = engine::ComponentType::Of<Town>("Town");

/// Opens for whoever goes through, not for those who pass by.
class Door final : public engine::Component {
public:
    void OnAwake() override {
        auto& near = Host().Need<engine::Collider>();
        near.entered.Add(engine::On<&Door::Enter>(*this));
        near.left.Add(engine::On<&Door::Leave>(*this));
    }
    void OnUpdate() override {
        const bool isOpen = std::ranges::any_of(_near, [this](const Resident* person) { return IsPassing(*person); });
        if (auto* leaves = Host().Get<engine::Animator>()) leaves->SetBool("isOpen", isOpen);
    }

private:
    void Enter(engine::Collider& other) {
        if (const auto* person = other.Host().Get<Resident>()) _near.push_back(person);
    }
    void Leave(engine::Collider& other) { std::erase(_near, other.Host().Get<Resident>()); }
    bool IsPassing(const Resident& person) const {
        const float side = SideOf(person.Host().Position());
        return std::abs(side) < 0.8f || side * SideOf(person.PointAhead(1.5f)) < 0;
    }
    /// How far before or behind it.
    float SideOf(const glm::vec3& place) const { return (glm::inverse(Host().World()) * glm::vec4(place, 1)).z; }

    std::vector<const Resident*> _near;
};

/// The kind of thing that a model is: "desk" for zones/desk/3. Empty for what isn't built yet.
std::string KindOf(const std::string& model) {
    if (!model.starts_with("zones/") || model.ends_with("/00")) return {};
    const size_t start = model.find('/') + 1;
    return model.substr(start, model.find('/', start) - start);
}

} // namespace

void Town::OnAwake() {
    _spots.reserve(512);
    AddSpots(Host());
    for (Spot& spot : _spots) _named[spot.name].push_back(&spot);
    AddFiles();
    for (Folk& kind : folk) AddPeople(kind);
    engine::Reports::The().Add("people", engine::On<&Town::Report>(*this));
}

void Town::AddSpots(SceneObject& object) {
    if (const auto* view = object.Get<ModelView>()) {
        const std::string kind = KindOf(view->ModelName());
        const bool isCity = &object == &Host();
        for (const auto& point : view->Shape().points) {
            if (!isCity && kind.empty()) break;
            // The city's own points belong to its parts, which are departments: C01_RECEPTION.
            const std::string& part = view->Shape().parts[static_cast<size_t>(point.part)].name;
            const size_t cut = part.find('_');
            const std::string owner = !isCity ? kind : cut == std::string::npos ? "street" : part.substr(cut + 1);
            const glm::mat4 place = view->PointWorld(point);
            const auto& points = view->Shape().points;
            const auto number = std::count_if(points.data(), &point + 1, [&](auto& p) { return p.name == point.name; });
            _spots.push_back({owner + "/" + point.name, place[3], glm::quat_cast(glm::mat3(place)), point.clip,
                              isCity ? nullptr : &object, static_cast<int>(number), nullptr, nullptr});
        }
        if (view->ModelName().starts_with("building/door")) AddDoor(object);
    }
    for (const auto& child : object.Children()) AddSpots(*child);
}

void Town::AddDoor(SceneObject& door) {
    auto& near = door.Add<engine::Collider>();
    const float middle = door.Need<ModelView>().Shape().Bounds().x; // it stands on its left post
    near.middle = {middle, 0.6f, 0};
    near.size = {middle * 2, 1.2f, 2.2f};
    door.Add<Door>();
}

void Town::AddFiles() {
    for (Spot& spot : _spots) {
        if (spot.name != "file_cabinet/CriminalCase") continue;
        SceneObject& object = Host().Parent()->AddChild("File");
        object.SetPosition(spot.position);
        object.SetRotation(spot.rotation);
        spot.file = object.Add<ModelView>();
        if (Random::The().Float(0, 1) < 0.6f) MoveFile(*spot.thing, true);
    }
}

void Town::MoveFile(const SceneObject& cabinet, bool arrives) {
    const auto place = std::ranges::find_if(_spots, [&](const Spot& spot) {
        return spot.file && spot.thing.Get() == &cabinet && spot.file->ModelName().empty() == arrives;
    });
    if (place == _spots.end()) return;
    constexpr const char* crimes[] = {"theft", "fight", "traffic", "vandalism", "drugs", "forgery"};
    const auto crime = static_cast<size_t>(Random::The().Int(0, static_cast<int>(std::size(crimes))));
    place->file->Show(arrives ? fmt::format("props/file_{}", crimes[crime]) : "");
}

void Town::AddPeople(Folk& kind) {
    kind.last = Random::The().Int(0, std::max(1, kind.looks));
    for (int i = 1; i <= kind.count; ++i) {
        SceneObject& person = Host().Parent()->AddChild(fmt::format("{} {}", kind.name, i));
        auto& resident = person.Add<Resident>();
        _people.push_back(&resident);
        resident.Live(*this, kind);
        if (!kind.behind.empty()) resident.Follow(*Host().Parent()->Find(fmt::format("{} {}", kind.behind, i)));
    }
}

Spot* Town::FindFree(std::string_view names) {
    std::vector<const std::vector<Spot*>*> lists;
    int count = 0;
    for (const auto& name : std::views::split(names, ' ')) {
        const auto found = _named.find(std::string_view(name.begin(), name.end()));
        if (found == _named.end()) continue;
        lists.push_back(&found->second);
        count += static_cast<int>(found->second.size());
    }
    // From a place drawn by chance on to the next free one: nobody looks at all places of a large town.
    const int first = count > 0 ? Random::The().Int(0, count) : 0;
    for (int i = 0; i < count; ++i) {
        auto place = static_cast<size_t>((first + i) % count);
        auto list = lists.begin();
        while (place >= (*list)->size()) place -= (*list++)->size();
        if (Spot* spot = (**list)[place]; !spot->holder) return spot;
    }
    return nullptr;
}

Spot* Town::FindInLine(std::string_view line, const Spot* own) {
    Spot* place = nullptr;
    for (Spot& spot : _spots) {
        if (spot.name != line) continue;
        if (&spot == own) break;
        if (spot.holder)
            place = nullptr;
        else if (!place)
            place = &spot;
    }
    return place;
}

bool Town::IsFirst(const Spot* place, std::string_view line) const {
    const auto first = std::ranges::find(_spots, line, &Spot::name);
    return first != _spots.end() && &*first == place;
}

void Town::Report(engine::Json& people) {
    people = engine::Json::Object();
    for (const Resident* resident : _people) {
        const auto* machine = resident->Host().Get<engine::Machine>();
        const auto* state = machine->CurrentState();
        people[resident->Host().Name()] =
            fmt::format("{} {}", state ? state->name : "off", resident->Where() ? resident->Where()->name : "-");
    }
}

} // namespace game
