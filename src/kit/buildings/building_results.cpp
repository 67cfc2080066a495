#include <fmt/format.h>

#include "framework/server/error_codes.h"
#include "kit/buildings/buildings_controller.h"

/// What operations leave behind.
namespace game::kit {
namespace {

using Id = BuildingsController::Id;

/// The message names the building as {0} and its template as {1}.
BuildingOperationRecord Failure(ErrorCodes::Code code, int time, Id dataId, Id templateId,
                                fmt::format_string<Id, Id> message) {
    BuildingOperationRecord record;
    record.time = time;
    record.message = fmt::format(message, dataId, templateId);
    record.errorCode = code;
    record.buildingDataId = dataId;
    record.buildingTemplateId = templateId;
    return record;
}

} // namespace

bool BuildingsController::Refuse(BuildingOperationRecord record) {
    lastOperation = std::move(record);
    return false;
}

void BuildingsController::Succeed(Id id, Id templateId, std::vector<std::string> moved, std::vector<int> amounts,
                                  int xp) {
    BuildingOperationRecord record;
    record.time = time;
    record.success = true;
    record.errorCode = ErrorCodes::BuildingsNone;
    record.buildingDataId = id;
    record.buildingTemplateId = templateId;
    record.resources = std::move(moved);
    record.amounts = std::move(amounts);
    record.xp = xp;
    lastOperation = std::move(record);
}

BuildingOperationRecord BuildingsController::GenerateMissingTemplateError(Id templateId, int at) {
    return Failure(ErrorCodes::BuildingsInvalidTemplateId, at, {}, templateId, "Missing template with id {1}");
}

BuildingOperationRecord BuildingsController::GenerateMissingDataError(Id dataId, int at) {
    return Failure(ErrorCodes::BuildingsInvalidInstanceId, at, dataId, {}, "Missing instance with id {0}");
}

BuildingOperationRecord BuildingsController::GenerateMissingMainBuildingError(Id dataId, Id templateId, int at) {
    return Failure(ErrorCodes::BuildingsMainBuildingMissing, at, dataId, templateId,
                   "Missing main building to build {0} with template {1}");
}

BuildingOperationRecord BuildingsController::GenerateMaxQuantityReachedError(Id dataId, Id templateId, int at) {
    return Failure(ErrorCodes::BuildingsMaxQuantityReached, at, dataId, templateId,
                   "Max amount of buildings of type {1} when building {0}");
}

BuildingOperationRecord BuildingsController::GenerateInvalidDefinitionError(Id dataId, Id templateId, int at) {
    return Failure(ErrorCodes::BuildingsInvalidDefinition, at, dataId, templateId,
                   "Building construction definition with template {1} is invalid.");
}

BuildingOperationRecord BuildingsController::GenerateMaxLevelReachedError(Id dataId, Id templateId, int at) {
    return Failure(ErrorCodes::BuildingsMaxLevelReached, at, dataId, templateId,
                   "Building {0} with template {1} has reached max level.");
}

BuildingOperationRecord BuildingsController::GenerateNoResourcesError(Id dataId, Id templateId, int at) {
    return Failure(ErrorCodes::BuildingsNoResources, at, dataId, templateId,
                   "Not enough resource to build {0} with template {1}");
}

BuildingOperationRecord BuildingsController::GenerateNoProductionError(Id dataId, Id templateId, int at) {
    return Failure(ErrorCodes::BuildingsNoProduction, at, dataId, templateId,
                   "Building {0} with template {1} has no production defined.");
}

BuildingOperationRecord BuildingsController::GenerateInvalidOperationError(Id dataId, Id templateId, int at) {
    return Failure(ErrorCodes::BuildingsInvalidOperation, at, dataId, templateId,
                   "Invalid operation over {0} with template {1}");
}

BuildingOperationRecord BuildingsController::GenerateInvalidMainBuildingLevelError(Id dataId, Id templateId, int at) {
    return Failure(ErrorCodes::BuildingsInvalidMainBuildingLevel, at, dataId, templateId,
                   "Main building level requirement not met by {0} with template {1}");
}

BuildingOperationRecord BuildingsController::GenerateInvalidIdError(Id id) {
    return Failure(ErrorCodes::BuildingsInvalidId, time, id, {},
                   "Id {0} is not valid for new buildings. It should contain at least a letter.");
}

BuildingOperationRecord BuildingsController::GenerateIdUsedError(Id id) {
    return Failure(ErrorCodes::BuildingUsedId, time, id, {},
                   "Id {0} is already in use by another building. Use unique Ids.");
}

BuildingOperationRecord BuildingsController::GenerateInvalidStateError(Id dataId, Id templateId) {
    return Failure(ErrorCodes::BuildingStateInvalid, time, dataId, templateId,
                   "Building {0} with template {1} is in a state where the operation can't be performed.");
}

BuildingOperationRecord BuildingsController::GenerateWorkerNotAvailableError(Id dataId, Id templateId, int at) {
    return Failure(ErrorCodes::BuildingsWorkerNotAvailable, at, dataId, templateId,
                   "Building {0} with template {1} needs a worker but there is none available.");
}

BuildingOperationRecord BuildingsController::GenerateAllWorkersUsedError(int currentWorkersUsed, int workersCapacity,
                                                                         int workersInResources) {
    BuildingOperationRecord record = Failure(ErrorCodes::BuildingsMaxWorkersUsed, time, {}, {}, "");
    record.message =
        fmt::format("There are {}/{} workers being used, so no more workers can be used. (Workers in resources = {}",
                    currentWorkersUsed, workersCapacity, workersInResources);
    return record;
}

} // namespace game::kit
