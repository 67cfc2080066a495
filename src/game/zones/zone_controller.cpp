#include "game/zones/zone_controller.h"

#include "engine/base/log.h"
#include "game/money/money_service.h"
#include "game/money/resources.h"
#include "kernel/text/words.h"

namespace game {
namespace {

constexpr std::string_view FILE_CABINET_TYPE = "FileCabinet";

bool IsCabinet(const ZoneQuillanController* zone) {
    return zone->ZoneType() == FILE_CABINET_TYPE;
}

std::unique_ptr<ZoneQuillanSaveModel> Copy(const ZoneQuillanSaveModel& record) {
    if (const auto* cell = dynamic_cast<const ZoneCellSaveModel*>(&record))
        return std::make_unique<ZoneCellSaveModel>(*cell);
    if (const auto* room = dynamic_cast<const ZoneInterrogationSaveModel*>(&record))
        return std::make_unique<ZoneInterrogationSaveModel>(*room);
    return std::make_unique<ZoneQuillanSaveModel>(record);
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
    const int next = model.level + 1;
    const auto energyUsed = [this](int level) {
        return model.GetEnergyConsumed(level) - model.GetEnergyGenerated(level);
    };
    const auto techUsed = [this](int level) { return model.GetTechConsumed(level) - model.GetTechGenerated(level); };
    return _moneyService->Money() >= money.CalculateBuildCost(next) &&
           _energyService->HasEnough(energyUsed(next) - energyUsed(model.level)) &&
           _techService->HasEnough(techUsed(next) - techUsed(model.level));
}

void ZoneQuillanController::BindView(ZoneView& view) {
    _view = view;
    ShowOrHide();
    build.ShowState();
    slots.RefreshSlots();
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
}

void ZoneQuillanController::Load(const ZoneQuillanSaveModel& saved) {
    _saved = Copy(saved);
    model.workersHiredCount = saved.hiredWorkersCount;
    model.level = std::clamp(saved.level, 0, MaxLevel());
    if (IsSavedBeyondReach())
        engine::log::Warning("Zone {} was saved at level {}, but has only {}.", model.id, saved.level, MaxLevel());
    if (saved.buildJob) build.Load(*saved.buildJob);
    build.ShowState();
    for (const ZoneQuillanController* child : hierarchy.Children()) child->ShowOrHide();
    slots.RefreshSlots();
}

bool ZoneQuillanController::IsSavedBeyondReach() const {
    return _saved && _saved->level + (_saved->buildJob ? 1 : 0) > MaxLevel();
}

std::unique_ptr<ZoneQuillanSaveModel> ZoneQuillanController::Save() const {
    auto record = _saved ? Copy(*_saved) : std::make_unique<ZoneQuillanSaveModel>();
    record->id = model.id;
    record->templateId = model.quillanStaticModel.id;
    record->hiredWorkersCount = model.workersHiredCount;
    if (!IsSavedBeyondReach()) {
        record->level = model.level;
        record->buildJob = build.Save();
    }
    return record;
}

void ZoneQuillanController::Dispose() {
    build.Dispose();
    jobs.Dispose();
}

bool CompareZonesByOrder(const ZoneQuillanController* a, const ZoneQuillanController* b) {
    return a->model.quillanStaticModel.order < b->model.quillanStaticModel.order;
}

} // namespace game
