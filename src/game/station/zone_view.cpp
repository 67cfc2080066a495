#include "game/station/zone_view.h"

#include <glm/gtc/constants.hpp>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/navigation/navigation.h"
#include "engine/record/enum_names.h"
#include "engine/scene/collider.h"
#include "engine/text/content.h"
#include "engine/world/animator.h"
#include "game/clock/time_scheduled.h"
#include "game/station/zone_model.h"

namespace game {
namespace {

using engine::Model;
using engine::ModelView;
using engine::SceneObject;

const auto zoneView = engine::ComponentType::Of<ZoneView>("ZoneView");

/// What data/models/looks.txt says: by folder, the looks from level 1 on.
const auto& Looks() {
    static const auto looks = [] {
        std::map<std::string, std::vector<std::string>> read;
        engine::ReadRows("models/looks.txt", [&read](engine::Line& line) {
            for (auto& levels = read[std::string(line.Word("a folder"))]; !line.AtEnd();)
                levels.emplace_back(line.Word("a look"));
        });
        return read;
    }();
    return looks;
}

std::string LookOf(const std::string& folder, int level) {
    if (level <= 0) return "00";
    const auto looks = Looks().find(folder);
    return looks == Looks().end() ? "1" : ZoneQuillanModel::GetValueFromArray(looks->second, level);
}

/// "desk" for zones/desk/3b.
std::string FolderOf(const std::string& model) {
    const size_t begin = std::string_view("zones/").size();
    return model.substr(begin, model.rfind('/') - begin);
}

/// Looks that stay when a zone is chosen.
const std::vector<std::string> MATERIAL_EXCLUDE_WORDS{"shadow", "light"};

/// Large departments are looked at from farther away than what stands in them.
constexpr float ELEMENT_ZOOM = 0.08f;

/// Of its department's room, as a helicopter on its pad.
bool StandsOutside(const SceneObject& element) {
    const auto* room = element.Parent()->Get<engine::Collider>();
    const glm::vec3 away = glm::abs(element.Position());
    return room && (away.x > room->size.x / 2 || away.z > room->size.z / 2);
}

} // namespace

std::string ZoneView::TemplateOf(const std::string& id) {
    const size_t number = id.rfind('_') + 1;
    return std::isdigit(static_cast<unsigned char>(id[number])) ? id.substr(0, number - 1) : id;
}

std::vector<std::string> ZoneView::LooksOf(const std::string& model) {
    const std::string folder = FolderOf(model);
    std::vector<std::string> looks{"locked", "00", "building"};
    if (const auto levels = Looks().find(folder); levels != Looks().end())
        looks.insert(looks.end(), levels->second.begin(), levels->second.end());
    else
        looks.emplace_back("1");
    for (std::string& look : looks) look = "zones/" + folder + "/" + look;
    return looks;
}

ZoneView* ZoneView::ParentZoneView() const {
    return Host().Parent()->GetAbove<ZoneView>();
}

glm::vec3 ZoneView::BuildIndicatorPivot() const {
    return Host().WorldPosition() + glm::vec3(0, 1, 0);
}

SlotPlace SlotView::RemotePlace() const {
    const Model::Point* at = _model->Shape().FindPoint(_point.at);
    const glm::mat4 place = _model->PointWorld(at ? *at : _point);
    return {glm::vec3(place[3]), glm::quat_cast(glm::mat3(place))};
}

/// Not if that waits for this one: then nobody could ever begin.
bool SlotView::Needs(const SlotView& other) const {
    if (_point.needs != other._point.name) return false;
    for (const SlotView* needed = &other; needed; needed = needed->slotDependency.Get())
        if (needed == this) return false;
    return true;
}

void ZoneView::ShowLook(std::string_view look) {
    _look->Show("zones/" + _folder + "/" + std::string(look));
    _slots.clear();
    if (!ParentZoneView()) {
        auto& city = *Host().GetAbove<ModelView>();
        AddSlots(city, city.Shape().FindPart(id));
    }
    AddSlots(*_look);
    if (_timeService) TimeScheduled::RegisterAll(*_look, *_timeService.Get());
}

void ZoneView::AddSlots(ModelView& model, std::optional<int> part) {
    const size_t first = _slots.size();
    for (const Model::Point& point : model.Shape().points)
        if (const auto type = engine::EnumValue<SlotType>(point.name); type && (!part || point.part == part))
            _slots.push_back(engine::MakeOwned<SlotView>(model, point, *type));
    const std::span added(_slots.begin() + static_cast<std::ptrdiff_t>(first), _slots.end());
    for (const auto& slot : added)
        for (const auto& needed : added)
            if (slot->Needs(*needed) && !slot->slotDependency) slot->slotDependency = *needed;
}

void ZoneView::ShowLevel(int level) {
    ShowLook(LookOf(_folder, level));
    if (level > 0 && !_machine) AddMachine();
}
void ZoneView::ShowBuilding() {
    ShowLook("building");
}
void ZoneView::ShowLocked() {
    ShowLook("locked");
}

void ZoneView::ShowBuildingProgress(float progress) {
    constexpr float SECONDS = 20; // of the clip in which a room gets its floor
    const SceneObject* floor = _look->Host().Find("Floor", engine::Include::Inactive);
    auto* animator = floor ? floor->Get<engine::Animator>() : nullptr;
    // It keeps time by itself, but for what was built before it was shown, or while the player was away.
    if (animator && std::abs(animator->LoopsPlayed() - progress) > 0.05)
        animator->Play("floor_laid", SECONDS * progress);
}

void ZoneView::SetSwitch(std::string_view thing, std::string_view parameter, bool isOn) const {
    SceneObject* object = thing.empty() ? &_look->Host() : _look->Host().Find(thing, engine::Include::Inactive);
    if (!object) return;
    auto* animator = object->Get<engine::Animator>();
    if (!animator) animator = &object->Add<engine::Animator>(); // the next level may have what this one lacks
    animator->SetBool(parameter, isOn);
}

/// Rooms of all cities share theirs: machines/zones/interns for zones/city_01/interns.
void ZoneView::AddMachine() {
    const std::string name = "zones/" + _folder.substr(_folder.rfind('/') + 1);
    if (!engine::HasDataFile("machines/" + name + ".txt")) return;
    _machine = Host().Add<engine::Machine>();
    _machine->SetFile(engine::MachineFile::Get(name));
    _machine->Set("ZoneId", id);
}

void ZoneView::Tell(std::string_view event, const SlotView& place) {
    if (!_machine) return;
    _machine->Set("Doing", place.animationName);
    _machine->SendEvent(event);
}

void ZoneView::PlayOnce(std::string_view what) const {
    if (auto* animator = _look->Host().Get<engine::Animator>()) animator->SetTrigger(what);
}

void ZoneView::RefreshPathfinding() const {
    const glm::vec4 ball = _look->Shape().Bounds();
    const auto middle = _look->Host().World() * glm::vec4(glm::vec3(ball), 1);
    const glm::vec2 ground(middle.x, middle.z);
    engine::Navigation::The().Refresh(ground - ball.w, ground + ball.w);
}

void ZoneView::ShowPlaceholder() {
    ShowLevel(1);
    Paint("placeholder");
}
void ZoneView::HidePlaceholder() {
    HideSelectionHighlight();
    ShowLevel(0);
}
void ZoneView::ShowSelectionHighlight() {
    Paint("highlight");
}
void ZoneView::HideSelectionHighlight() {
    if (_paint) _paint->ResetMaterial();
    _paint.reset();
}

void ZoneView::Paint(std::string_view material) {
    HideSelectionHighlight();
    _paint.emplace(_look->Host().AllBelow<ModelView>(engine::Include::Inactive))
        .ChangeMaterial(material, MATERIAL_EXCLUDE_WORDS);
}

std::vector<ZoneView*> AddZoneViews(ModelView& city, const std::vector<ZoneSetup>& setups) {
    std::vector<ZoneView*> views;
    const auto add = [&](SceneObject& object, SceneObject& look, float farthest) {
        const auto known = std::ranges::find(setups, object.Name(), &ZoneSetup::name);
        const ZoneSetup setup = known == setups.end() ? ZoneSetup() : *known;
        auto& view = object.Add<ZoneView>();
        views.push_back(&view);
        view.id = object.Name();
        view.templateId = ZoneView::TemplateOf(view.id);
        const bool isCabinet = view.id.ends_with("_FILECABINET"); // without one its department has nothing to do
        view.initialLevel = std::max(setup.level, isCabinet ? 1 : 0);
        view._look = look.Need<ModelView>();
        view._folder = FolderOf(view._look->ModelName());
        view._zoom = std::min(setup.zoom, farthest);
        glm::vec2 room = Model::Get("zones/" + view._folder + "/" + LookOf(view._folder, 1))->room;
        if (room.x <= 0 && StandsOutside(object)) room = glm::vec2(view.Radius() * glm::root_two<float>());
        if (room.x <= 0) return;
        object.layer = "Gameplay"; // it can be tapped, as high as its walls: what stands before them counts, too
        auto& collider = object.Add<engine::Collider>();
        collider.size = {room.x, 0.8f, room.y};
        collider.middle.y = collider.size.y / 2;
    };
    for (const Model::Placed& room : city.Shape().placed) {
        if (room.name != "Room") continue;
        const std::string& id = city.Shape().parts[static_cast<size_t>(room.part)].name;
        SceneObject& department = *city.At(id);
        add(department, *department.Find("Room", engine::Include::Inactive), 1);
        const float zoom = std::min(views.back()->_zoom, ELEMENT_ZOOM);
        for (const auto& child : department.Children())
            if (child->Name().starts_with(id + "_")) add(*child, *child, zoom);
    }
    for (const ZoneSetup& setup : setups)
        if (std::ranges::find(views, setup.name, &ZoneView::id) == views.end())
            engine::log::Error("The city's model has no zone {}.", setup.name);
    return views;
}

} // namespace game
