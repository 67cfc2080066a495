#include <glm/geometric.hpp>

#include "engine/base/log.h"
#include "game/city/city_system.h"
#include "game/people/people_view.h"
#include "game/people/verbs/person_action.h"

/// Where people want to go: zones, their entrances, places to rest, points in the city.
namespace game {
namespace {

using engine::ActionType;
using engine::In;
using engine::MachineEvent;
using engine::Out;
using engine::Parameters;
using engine::log::Warning;

/// Also one that isn't built.
struct PeopleFindZone final : PlaceAction {
    In<std::string> zoneType;
    In<bool> selectRandom;
    Out<std::string> storeZoneId;
    MachineEvent onZoneFoundEvent, onZoneNotFoundEvent;

    void List(Parameters& p) override {
        PlaceAction::List(p);
        p("zoneType", zoneType)("selectRandom", selectRandom)("storeZoneId", storeZoneId);
        p("onZoneFoundEvent", onZoneFoundEvent)("onZoneNotFoundEvent", onZoneNotFoundEvent);
    }
    void OnEnterInternal(PeopleQuillanController&) override {
        Choice<const ZoneQuillanController> choice(selectRandom);
        for (const auto& [id, zone] : zonesSystem->All())
            if (zone->ZoneType() == zoneType.Get()) choice.Offer(*zone);
        if (!choice.Chosen()) return Send(onZoneNotFoundEvent);
        storeZoneId = choice.Chosen()->model.id;
        Send(onZoneFoundEvent);
    }
};

struct PeopleFindChildZone final : PlaceAction {
    In<std::string> parentZoneId, childZoneType;
    In<bool> selectRandom;
    Out<std::string> storeChildZoneId;
    MachineEvent onChildFoundEvent, onChildNotFoundEvent;

    void List(Parameters& p) override {
        PlaceAction::List(p);
        p("parentZoneId", parentZoneId)("childZoneType", childZoneType)("selectRandom", selectRandom);
        p("storeChildZoneId", storeChildZoneId);
        p("onChildFoundEvent", onChildFoundEvent)("onChildNotFoundEvent", onChildNotFoundEvent);
    }
    void OnEnterInternal(PeopleQuillanController&) override {
        Choice<const ZoneQuillanController> choice(selectRandom);
        ForChildZones(parentZoneId.Get(), childZoneType.Get(), [&choice](const auto& child) { choice.Offer(child); });
        if (!choice.Chosen()) return Send(onChildNotFoundEvent);
        storeChildZoneId = choice.Chosen()->model.id;
        Send(onChildFoundEvent);
    }
};

/// Sends FAILED if there is none.
struct PeopleSelectZoneEntranceWorldPoint final : PlaceAction {
    In<std::string> zoneById, zoneByType;
    Out<glm::vec3> storeWorldPoint;

    void List(Parameters& p) override {
        PlaceAction::List(p);
        p("zoneById", zoneById)("zoneByType", zoneByType)("storeWorldPoint", storeWorldPoint);
    }
    void OnEnterInternal(PeopleQuillanController&) override {
        static const MachineEvent failed("FAILED");
        const ZoneQuillanController* zone = FindWantedZone();
        if (!zone) {
            Warning("No zone found to go.");
            return Send(failed);
        }
        Choice<const SlotController> choice(true);
        for (const auto& slot : zone->slots.Slots())
            if (slot->IsFree() && slot->Type() == SlotType::Entrance) choice.Offer(*slot);
        if (!choice.Chosen()) {
            Warning("No entrance slot in zone {} found to go.", zone->model.id);
            return Send(failed);
        }
        storeWorldPoint = choice.Chosen()->view->Position();
    }

private:
    const ZoneQuillanController* FindWantedZone() const {
        const std::string& type = zoneByType.Get();
        if (!zoneById.Get().empty()) return FindZone(zoneById.Get());
        if (type.empty()) return nullptr;
        return zonesSystem->FindFirst([&type](const ZoneQuillanController& zone) { return zone.ZoneType() == type; });
    }
};

/// A free place to rest among the nearest ones, but not the one just left.
struct PeopleFindClosestVeskPoint final : PlaceAction {
    In<std::vector<std::string>> excludeZoneTypes;
    In<bool> selectRandom;
    In<int> selectListCutOut;
    In<std::string> previousVeskZoneId;
    In<int> previousVeskSlotId;
    Out<std::string> storeZoneId;
    Out<int> storeSlotIndex;
    MachineEvent onSlotFoundEvent, onNoSlotFoundEvent;

    void List(Parameters& p) override {
        PlaceAction::List(p);
        p("excludeZoneTypes", excludeZoneTypes)("selectRandom", selectRandom)("selectListCutOut", selectListCutOut);
        p("previousVeskZoneId", previousVeskZoneId)("previousVeskSlotId", previousVeskSlotId);
        p("storeZoneId", storeZoneId)("storeSlotIndex", storeSlotIndex);
        p("onSlotFoundEvent", onSlotFoundEvent)("onNoSlotFoundEvent", onNoSlotFoundEvent);
    }
    void OnEnterInternal(PeopleQuillanController& person) override {
        if (!person.View()) return;
        FindCandidates(person.View()->Position());
        if (_candidates.empty()) return Send(onNoSlotFoundEvent);
        // The farthest of a short list is never taken
        const int choices = std::clamp(static_cast<int>(_candidates.size()) - 1, 0, std::max(selectListCutOut - 1, 0));
        const int index = selectRandom ? engine::Random::The().Int(0, choices) : 0;
        std::ranges::nth_element(_candidates, _candidates.begin() + index, {}, &Candidate::distance);
        const SlotController& slot = *_candidates[static_cast<size_t>(index)].slot;
        storeZoneId = slot.ownerZone.model.id;
        storeSlotIndex = slot.id;
        Send(onSlotFoundEvent);
    }

private:
    struct Candidate {
        const SlotController* slot;
        float distance; // units
    };
    void FindCandidates(const glm::vec3& from) {
        _candidates.clear();
        for (const auto& [id, zone] : zonesSystem->All()) {
            if (!zone->IsBuilt() || IsOneOf(*zone, excludeZoneTypes.Get())) continue;
            for (const auto& slot : zone->slots.Slots()) {
                const bool isPrevious = slot->id == previousVeskSlotId && id == previousVeskZoneId.Get();
                if (slot->IsFree() && slot->Type() == SlotType::Vesk && !isPrevious)
                    _candidates.push_back({slot.get(), glm::distance(from, slot->view->Position())});
            }
        }
    }

    std::vector<Candidate> _candidates; // kept, as people look for a place to rest all the time
};

// In the city, while it is there

struct CityAction : PersonAction<> {
    engine::Injected<CitySystem> citySystem;

    void OnEnterInternal(PeopleQuillanController&) final {
        const CityController* city = citySystem->CurrentCity();
        if (!city) return engine::log::Info("No city is currently loaded."); // it is being left
        if (!city->View()) return Warning("City has no view.");
        Do(*city->View());
    }
    virtual void Do(CityView& city) = 0;
};

struct PeopleSelectRandomDecoPeoplePoint final : CityAction {
    Out<glm::vec3> storePoint;
    Out<glm::quat> storeRotation;

    void List(Parameters& p) override {
        CityAction::List(p);
        p("storePoint", storePoint)("storeRotation", storeRotation);
    }
    void Do(CityView& city) override {
        const auto point = city.SelectRandomDecoPeoplePoint();
        if (!point) return;
        storePoint = point->position;
        storeRotation = point->rotation;
    }
};

/// One of those where citizens come from.
struct PeopleSelectDespawnPoint final : CityAction {
    Out<glm::vec3> storeDespawnPoint;

    void List(Parameters& p) override {
        CityAction::List(p);
        p("storeDespawnPoint", storeDespawnPoint);
    }
    void Do(CityView& city) override {
        Choice<const ScenePoint> choice(true);
        for (const ScenePoint& point : city.CitizensSpawnPoints()) choice.Offer(point);
        if (choice.Chosen())
            storeDespawnPoint = choice.Chosen()->position;
        else
            Warning("No spawn point found in the city view.");
    }
};

const ActionType* const actions[] = {
    &ActionType::Of<PeopleFindZone>("PeopleFindZone"),
    &ActionType::Of<PeopleFindChildZone>("PeopleFindChildZone"),
    &ActionType::Of<PeopleSelectZoneEntranceWorldPoint>("PeopleSelectZoneEntranceWorldPoint"),
    &ActionType::Of<PeopleFindClosestVeskPoint>("PeopleFindClosestVeskPoint"),
    &ActionType::Of<PeopleSelectRandomDecoPeoplePoint>("PeopleSelectRandomDecoPeoplePoint"),
    &ActionType::Of<PeopleSelectDespawnPoint>("PeopleSelectDespawnPoint"),
};

} // namespace
} // namespace game
