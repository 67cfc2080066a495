#pragma once

#include <list>

#include "game/special_workers/special_workers_system.h"

namespace game {

/// Staff that was hired for good, without a station to stand in.
struct HiredStaff final : engine::Object, ISpecialWorkersSystem {
    const std::vector<SpecialWorkerModel>& SpecialWorkers() const override { return workers; }
    void Refresh() override {}

    SpecialWorkerModel& Add(const std::string& id, const std::string& type, const std::string& subType) {
        SpecialWorkerStaticModel& record = records.emplace_back();
        record.id = id;
        record.type = type;
        record.subType = subType;
        SpecialWorkerModel& worker = workers.emplace_back(record);
        worker.isUnlocked = true;
        return worker;
    }

    std::list<SpecialWorkerStaticModel> records;
    std::vector<SpecialWorkerModel> workers;
};

} // namespace game
