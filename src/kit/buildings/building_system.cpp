#include "kit/buildings/building_system.h"

#include <fmt/format.h>

#include "engine/base/clock.h"
#include "framework/analytics.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/error_codes.h"
#include "framework/start/restart_manager.h"
#include "framework/text/words.h"

namespace game::kit {

// Building

static const BuildingStaticModel noTemplate;

Building::Building(const BuildingStaticModel* theTemplate, SharedBuilding data)
    : Template(theTemplate ? *theTemplate : noTemplate), Data(std::move(data)) {}

const std::string& Building::GetBuildResource(int level, int resourceIndex) const {
    static const std::string none = "none";
    if (resourceIndex < 0 || resourceIndex > 1) return none;
    return AtLevel(resourceIndex == 0 ? Template.build_resource_1 : Template.build_resource_2, level);
}

int Building::GetBuildCost(int level, int resourceIndex) const {
    if (resourceIndex < 0 || resourceIndex > 1) return 0;
    return AtLevel(resourceIndex == 0 ? Template.build_cost_1 : Template.build_cost_2, level);
}

// BuildingSystem

using EType = ResourceEvent::EType;

/// What the server is asked, and what analytics hear.
struct BuildingOperation {
    const CallKind& call;
    const char* failure;
    const char* attempt;            ///< {0} is the building's id, {1} its template's, {2} its level before
    const char* itemType = "Build"; ///< of what it costs or gives; null: nobody counts that
    const char* itemId = "{1}";     ///< {0} is the template's id, {1} its name
    EType flow = EType::Substraction;
    bool isAskedAnyway = false; ///< also if the rules refuse it here
};

namespace {

// clang-format off
const BuildingOperation
    createMain{CallCreateMainBuilding, "BUILDING_CREATE_FAILED", "create building of type {1}"},
    create{CallCreate, "BUILDING_CREATE_FAILED", "create building of type {1}"},
    createInstantly{CallCreateInstantly, "BUILDING_CREATE_INSTANTLY_FAILED",
        "create building of type {1} using premium"},
    build{CallLevelUp, "BUILDING_BUILD_FAILED", "upgrade building {0}({1}) to level {2}"},
    buildInstantly{CallLevelUpInstantly, "BUILDING_BUILD_INSTANTLY_FAILED",
        "upgrade building {0}({1}) to level {2} using premium"},
    cancelBuild{CallCancelLevelUp, "BUILDING_CANCEL_FAILED", "cancel construction of building {0}({1})",
        "Cancel", "{0}", EType::Addition},
    finishBuild{CallFinishLevelUp, "BUILDING_FINISH_FAILED", "finish construction of building {0}({1})"},
    finishBuildInstantly{CallFinishLevelUpInstantly, "BUILDING_FINISH_INSTANTLY_FAILED",
        "finish building {0}({1}) using premium"},
    boost{CallBoost, "BUILDING_BOOST_FAILED", "boost production of building {0}({1})", "Boost", "BOOST-{1}"},
    produce{CallProduce, "BUILDING_PRODUCE_FAILED", "produce resources from building {0}({1})", nullptr, nullptr,
        EType::Addition, true},
    collect{CallCollect, "BUILDING_COLLECT_FAILED", "collect resources from building {0}({1})",
        "Collect", "{0}", EType::Addition, true};
// clang-format on

} // namespace

void BuildingSystem::Init() {
    _rules.Load(*_gameData, *_data, *_player);
    _rules.CheckPrices();
}

int BuildingSystem::Create(Id id, Id templateId, bool spendResources) {
    return Do(id == _rules.main_building_id ? createMain : create, id, spendResources,
              [&] { _rules.Create(id, templateId, spendResources); });
}

int BuildingSystem::CreateInstantly(Id id, Id templateId, bool spendResources) {
    return Do(createInstantly, id, spendResources, [&] { _rules.CreateInstantly(id, templateId, spendResources); });
}

int BuildingSystem::Build(Id id, int level, bool spendResources) {
    return Do(build, id, spendResources, [&] { _rules.Build(id, level + 1, spendResources); });
}

int BuildingSystem::BuildInstantly(Id id, int level, bool spendResources) {
    return Do(buildInstantly, id, spendResources, [&] { _rules.BuildInstantly(id, level + 1, spendResources); });
}

int BuildingSystem::CancelBuild(Id id) {
    return Do(cancelBuild, id, true, [&] { _rules.CancelBuild(id); });
}

int BuildingSystem::FinishBuild(Id id) {
    return Do(finishBuild, id, true, [&] { _rules.FinishBuild(id); });
}

int BuildingSystem::FinishBuildInstantly(Id id, bool spendResources) {
    return Do(finishBuildInstantly, id, spendResources, [&] { _rules.FinishBuildInstantly(id, spendResources); });
}

int BuildingSystem::BoostProduction(Id id) {
    return Do(boost, id, true, [&] { _rules.BoostProduction(id); });
}

int BuildingSystem::CollectResources(Id id) {
    int units = 0;
    Do(collect, id, false, [&] { units = _rules.CollectResources(id); });
    return units;
}

int BuildingSystem::ProduceAndCollectResources(Id id) {
    Do(produce, id, false, [&] { _rules.Produce(id); });
    return CollectResources(id);
}

int BuildingSystem::CalculateBuildRemainingTime(Id id, int level) {
    UpdateTime();
    return _rules.CalculateBuildRemainingTime(id, level);
}

int BuildingSystem::CalculateRemainingBoostTime(Id id) {
    UpdateTime();
    return _rules.CalculateRemainingBoostTime(id);
}

bool BuildingSystem::UpdateBoostState(Id id) {
    UpdateTime();
    return _rules.UpdateBoostState(id);
}

int BuildingSystem::GetPremiumForResource(Id resourceName, int amount) const {
    return _rules.resources->CalculateConversionToPremium(resourceName, amount);
}

std::string BuildingSystem::GetNewBuildingId(Id templateId) const {
    return templateId == _rules.main_building_id ? templateId : GenerateNewId();
}

void BuildingSystem::Update() {
    UpdateTime();
    UpdateResources();
}

void BuildingSystem::UpdateResources() {
    for (const auto& [id, definition] : _rules.resources->definitions)
        _rules.resources->Set(id, _userController->GetResourceAmount(id));
}

int BuildingSystem::Do(const BuildingOperation& operation, Id id, bool isPaid, const std::function<void()>& rule) {
    Update();
    const SharedBuilding before = _rules.GetData(id);
    const int level = before ? before->level : -1;
    rule();
    const BuildingOperationRecord done = *_rules.lastOperation;
    if (!done.success && !(before && operation.isAskedAnyway)) return done.errorCode;
    const int sign = operation.flow == EType::Addition ? 1 : -1;
    for (size_t slot = 0; isPaid && slot < done.resources.size(); ++slot)
        _userController->AddResourceAmount(done.resources[slot], sign * done.amounts[slot]);
    if (!before) AddBuilding(id);
    ForgetIfGone(id);
    if (CharacterDynamicModel* hero = _data->GetMainCharacter(); hero && done.xp != 0)
        hero->xp = hero->xp.Get() + done.xp;
    Send(operation, done, level);
    return done.errorCode;
}

/// A building that was cancelled before it stood may still be in the warehouse under this id.
void BuildingSystem::AddBuilding(Id id) {
    const SharedBuilding record = _rules.GetData(id);
    _data->SetBuilding(id, record);
    if (_buildings->Find(id)) _buildings->Unregister(id);
    _buildings->RegisterAndResolve(id, engine::MakeOwned<Building>(_gameData->GetBuilding(record->templateId), record));
}

/// Removes a building that was cancelled before it stood. Whoever still shows it keeps its record.
void BuildingSystem::ForgetIfGone(Id id) {
    if (!_rules.GetData(id)) _data->RemoveBuilding(id);
}

void BuildingSystem::Restore(Id id, const std::optional<BuildingDynamicModel>& record, int xp) {
    if (const SharedBuilding building = _rules.GetData(id); building && record) *building = *record;
    ForgetIfGone(id);
    if (CharacterDynamicModel* hero = _data->GetMainCharacter()) hero->xp = xp;
}

void BuildingSystem::Send(const BuildingOperation& operation, const BuildingOperationRecord& done, int level) {
    const auto call = _calls->Create(operation.call);
    if (HasWord(operation.call.parameters, "templateId")) call->Set("templateId", done.buildingTemplateId);
    if (&operation != &createMain) call->Set("Id", done.buildingDataId);
    call->Set("Time", _rules.time);

    std::optional<BuildingDynamicModel> expected;
    if (const SharedBuilding building = _rules.GetData(done.buildingDataId)) expected = *building;
    const auto onDone = [self = engine::Ref(*this), &operation, done, expected](CallBase&) {
        if (self) self->TellFlow(operation, done, expected);
    };
    const auto onRefused = [self = engine::Ref(*this), &operation, done, level](CallBase& answer) {
        if (!self) return;
        const std::string attempt =
            fmt::format(fmt::runtime(operation.attempt), done.buildingDataId, done.buildingTemplateId, level);
        self->_analytics->SendEvent(
            ErrorEvent(operation.failure, ErrorEvent::ESeverity::Error,
                       fmt::format("Failed to {} with error code {}", attempt, answer.errorCode)));
        // A clock was set meanwhile. The server would refuse all that follows, too, until a login brings its time.
        if (answer.errorCode == ErrorCodes::BuildingsInvalidTime)
            self->_globalBus->Notify(SyncErrorEvent{.ErrorCode = answer.errorCode});
    };
    call->Call(onDone, onRefused);
    const CharacterDynamicModel* hero = _data->GetMainCharacter();
    const int xp = hero ? hero->xp.Get() : 0;
    _userController->Predict(*call, done.resources,
                             [self = engine::Ref(*this), id = done.buildingDataId, expected, xp] {
                                 if (self) self->Restore(id, expected, xp);
                             });
}

void BuildingSystem::TellFlow(const BuildingOperation& operation, const BuildingOperationRecord& done,
                              const std::optional<BuildingDynamicModel>& expected) const {
    const SharedBuilding now = _data->GetBuilding(done.buildingDataId);
    const bool isSo = now && expected ? now->level == expected->level && now->bIsBuilding == expected->bIsBuilding &&
                                            now->bIsBoosted >= expected->bIsBoosted
                                      : !now && !expected;
    if (!isSo || !operation.itemType) return;
    const BuildingStaticModel* type = _gameData->buildings.Find(done.buildingTemplateId);
    const std::string item =
        fmt::format(fmt::runtime(operation.itemId), done.buildingTemplateId, type ? type->name : "");
    for (size_t slot = 0; slot < done.resources.size(); ++slot)
        if (done.amounts[slot] != 0)
            _analytics->SendEvent(
                ResourceEvent(operation.flow, operation.itemType, item, done.amounts[slot], done.resources[slot]));
}

// BuildingsEventsDispatcher

void BuildingsEventsDispatcher::Initialize() {
    if (std::exchange(_isInitialized, true)) return;
    for (const Building& building : *_buildings) Remember(building);
}

void BuildingsEventsDispatcher::Enable() {
    _isEnabled = true;
    _timeElapsed = 0;
}

void BuildingsEventsDispatcher::Tick() {
    if (!_isEnabled || !_isInitialized) return;
    if (_timeElapsed < checkCycle) {
        _timeElapsed += engine::Clock::The().Delta();
        return;
    }
    _timeElapsed = 0;
    CheckForEvents();
}

void BuildingsEventsDispatcher::CheckForEvents() {
    std::vector<engine::Ref<Building>> all; // whoever hears of one may build others
    for (Building& building : *_buildings) all.emplace_back(&building);
    for (const auto& building : all) {
        if (!building) continue;
        const auto before = _buildingsStateHistory.find(building->Id());
        if (before == _buildingsStateHistory.end())
            _messageBus->Notify(BuildingCreatedEvent{.building = *building});
        else if (IsFinished(*building, before->second))
            _messageBus->Notify(BuildingFinishedEvent{.building = *building});
        if (building) Remember(*building);
    }
}

bool BuildingsEventsDispatcher::IsFinished(const Building& building, const BuildingStateNode& before) {
    if (!building.IsBuilding()) return before.isBuilding && building.Level() > before.level; // else it was cancelled
    return _buildingSystem->CalculateBuildRemainingTime(building.Id(), building.Level() + 1) <= 0 &&
           _buildingSystem->FinishBuild(building.Id()) == ErrorCodes::BuildingsNone;
}

void BuildingsEventsDispatcher::Remember(const Building& building) {
    _buildingsStateHistory[building.Id()] = {building.IsBuilding(), building.Level()};
}

} // namespace game::kit
