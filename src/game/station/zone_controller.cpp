#include "game/station/zone_controller.h"

#include "engine/base/log.h"
#include "engine/record/enum_names.h"
#include "framework/text/words.h"
#include "game/money/money_service.h"
#include "game/money/resources.h"
#include "game/save/city_records.h"

namespace game {
namespace {

constexpr std::string_view FILE_CABINET_TYPE = "FileCabinet";

bool IsCabinet(const ZoneQuillanController* zone) {
    return zone->ZoneType() == FILE_CABINET_TYPE;
}

int RoomInCabinet(const ZoneQuillanController& zone) {
    const ZoneQuillanController* cabinet = zone.FindCabinetInTheHierachy();
    return cabinet ? cabinet->criminalCases.CapacityLeft() : 0;
}

} // namespace

void ZoneHierarchySubController::Add(ZoneQuillanController& child) {
    if (std::ranges::find(_children, &child) != _children.end()) return;
    child.hierarchy._parentZone = &zone;
    _children.push_back(&child);
    child.ShowOrHide();
}

void ZoneHierarchySubController::Remove(ZoneQuillanController& child) {
    if (std::erase(_children, &child) == 0) return;
    child.hierarchy._parentZone = _parentZone;
    child.ShowOrHide();
}

bool ZoneQuillanController::Is(std::string_view type) const {
    return type == ZoneType() || (type == engine::EnumName(model.department.purpose) && IsBuilt());
}

std::string ZoneQuillanController::NameKey() const {
    return ToUpper(ZoneType()) + "_NAME";
}
std::string ZoneQuillanController::DescriptionKey() const {
    return ToUpper(ZoneType()) + "_DESCRIPTION";
}
std::string ZoneQuillanController::WorkerTypeKey() const {
    return ToUpper(model.quillanStaticModel.workerType);
}
std::string ZoneQuillanController::WorkerIconName() const {
    return "icon_" + ToLower(model.quillanStaticModel.workerType);
}

ZoneQuillanController* ZoneQuillanController::FindCabinetInTheHierachy() const {
    const auto& children = hierarchy.Children();
    const auto found = std::ranges::find_if(children, IsCabinet);
    return found == children.end() ? nullptr : *found;
}

std::vector<ZoneQuillanController*> ZoneQuillanController::GetAllSubControllersExceptCabinet() const {
    std::vector<ZoneQuillanController*> others = hierarchy.Children();
    std::erase_if(others, IsCabinet);
    return others;
}

bool ZoneQuillanController::HaveEnoughtToUpgrade() const {
    if (!build.CanLevelUp()) return false;
    return _moneyService->Money() >= money.CalculateBuildCost(model.level + 1) &&
           _energyService->HasEnough(model.EnergyForNextLevel()) && _techService->HasEnough(model.TechForNextLevel());
}

void ZoneQuillanController::BindView(ZoneView& view) {
    _view = view;
    ShowOrHide();
    Refresh();
}

void ZoneQuillanController::Refresh() {
    build.ShowState();
    for (const ZoneQuillanController* child : hierarchy.Children()) child->ShowOrHide();
    slots.RefreshSlots();
    criminalCases.RepositionCriminalCases();
    ShowSigns();
}

void ZoneQuillanController::ShowOrHide() const {
    if (!_view) return;
    if (IsParentBuilt())
        _view->Show();
    else
        _view->Hide();
}

void ZoneQuillanController::Tick(float deltaTime) {
    build.Tick(deltaTime);
    jobs.Tick(deltaTime);
    criminalCases.Tick();
}

void ZoneQuillanController::Load(const ZoneQuillanSaveModel& saved) {
    model.workersHiredCount = saved.hiredWorkersCount;
    model.level = std::clamp(saved.level, 0, MaxLevel());
    if (saved.level + (saved.buildJob ? 1 : 0) > MaxLevel()) {
        _savedBeyondReach = saved.Copy();
        engine::log::Warning("Zone {} was saved at level {}, but has only {}.", model.id, saved.level, MaxLevel());
    }
    if (saved.buildJob) build.Load(*saved.buildJob);
    Refresh();
    criminalCases.Load(saved.criminalCases);
    LoadInternal(saved);
}

std::unique_ptr<ZoneQuillanSaveModel> ZoneQuillanController::Save() const {
    auto record = CreateSaveModel();
    record->id = model.id;
    record->templateId = model.quillanStaticModel.id;
    record->level = _savedBeyondReach ? _savedBeyondReach->level : model.level;
    record->buildJob = _savedBeyondReach ? _savedBeyondReach->buildJob : build.Save();
    record->hiredWorkersCount = workers.WorkerGroupsToSave();
    record->criminalCases = criminalCases.Save();
    return record;
}

std::unique_ptr<ZoneQuillanSaveModel> ZoneQuillanController::CreateSaveModel() const {
    return std::make_unique<ZoneQuillanSaveModel>();
}

void ZoneQuillanController::Dispose() {
    workers.Dispose();
    criminalCases.Dispose();
    build.Dispose();
    jobs.Dispose();
}

bool CompareZonesByOrder(const ZoneQuillanController* a, const ZoneQuillanController* b) {
    return a->model.quillanStaticModel.order < b->model.quillanStaticModel.order;
}

bool CompareZonesByCriminalType(const ZoneQuillanController* a, const ZoneQuillanController* b, CriminalCaseType type) {
    const auto room = [type](const ZoneQuillanController* zone) {
        const int left = zone->criminalCases.CanStoreCriminalCaseType(type) ? RoomInCabinet(*zone) : 0;
        return left > 0 ? left : INT_MAX;
    };
    return room(a) < room(b);
}

} // namespace game
