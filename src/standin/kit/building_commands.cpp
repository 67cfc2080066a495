#include "engine/base/clock.h"
#include "kit/buildings/player_buildings.h"
#include "standin/kit/kit_command.h"

/// What players do with their buildings, by the rules that their games go by, on the server's own records.
namespace game::standin {
namespace {

using Rules = kit::PlayerBuildings;
using Id = Rules::Id;

constexpr int longestWay = 300; // seconds that a call may take to get here

struct LastOperation {
    int time = 0;
    void List(engine::Fields& f) { f("time", time); }
};

/// When the player did it. Refuses the future and what is older than `longestWay`, or buildings could be done at once.
/// Unless the clock was set back, it isn't before what they did last, or buildings would make the same again.
int TimeOf(const Request& request, KitRecords& records) {
    const int time = IntFromText(request, "Time"), now = kit::ClampToInt(engine::Clock::The().Utc());
    if (time > now || time < now - longestWay) throw Refusal{ErrorCodes::BuildingsInvalidTime};
    int& last = records.OfPlayer<LastOperation>("last_building").time;
    return last = last > now ? time : std::max(time, last);
}

/// Runs a rule, or tells the reason why it refuses.
template <class Rule>
void Answer(Request& request, KitRecords& records, Id id, Rule&& rule) {
    GameDynamicModel& data = records.Player();
    UserModel& player = request.account->player;
    Rules rules;
    rules.Load(request.server.Data(), data, player);
    rules.UpdateTime(TimeOf(request, records));
    rule(rules);
    if (!rules.lastOperation->success) throw Refusal{rules.lastOperation->errorCode};

    for (const auto& [resource, definition] : rules.resources->definitions)
        if (auto* owned = player.resources.Find(resource)) *owned = rules.resources->Get(resource);
    if (CharacterDynamicModel* hero = data.GetMainCharacter()) hero->xp = hero->xp.Get() + rules.lastOperation->xp;
    if (const SharedBuilding building = rules.GetData(id))
        data.SetBuilding(id, building);
    else
        data.RemoveBuilding(id); // cancelled before it stood
    request.reply["buildingId"] = id;
}

/// What needs nothing but to know which building.
template <auto rule>
void AnswerFor(Request& request, KitRecords& records) {
    const std::string& id = request.Text("Id");
    Answer(request, records, id, [&](Rules& rules) { std::invoke(rule, rules, id); });
}

/// The level after the one that the building has.
int NextLevel(const Rules& rules, Id id) {
    const SharedBuilding building = rules.GetData(id);
    return building ? building->level + 1 : 0;
}

/// Only the main building may be called so: its id opens more doors than others.
template <bool (kit::BuildingsController::*rule)(Id id, Id templateId, bool spendResources)>
void AnswerNew(Request& request, KitRecords& records) {
    const std::string &id = request.Text("Id"), &templateId = request.Text("templateId");
    Answer(request, records, id, [&](Rules& rules) {
        if (id == rules.main_building_id && templateId != id) throw Refusal{ErrorCodes::BuildingsInvalidId};
        (rules.*rule)(id, templateId, true);
    });
}

const KitCommand create("BuildingService/Create", &AnswerNew<&Rules::Create>);
const KitCommand createInstantly("BuildingService/CreateInstantly", &AnswerNew<&Rules::CreateInstantly>);
const KitCommand createMain("BuildingService/CreateMainBuilding", [](Request& request, KitRecords& records) {
    const std::string id = Rules().main_building_id;
    Answer(request, records, id, [&](Rules& rules) { rules.Create(id, id); });
});

const KitCommand levelUp("BuildingService/LevelUp",
                         &AnswerFor<[](Rules& rules, Id id) { rules.Build(id, NextLevel(rules, id)); }>);
const KitCommand levelUpInstantly(
    "BuildingService/LevelUpInstantly",
    &AnswerFor<[](Rules& rules, Id id) { rules.BuildInstantly(id, NextLevel(rules, id)); }>);
const KitCommand cancel("BuildingService/CancelLevelUp", &AnswerFor<&Rules::CancelBuild>);
const KitCommand finish("BuildingService/FinishLevelUp", &AnswerFor<&Rules::FinishBuild>);
const KitCommand finishInstantly("BuildingService/FinishLevelUpInstantly",
                                 &AnswerFor<[](Rules& rules, Id id) { rules.FinishBuildInstantly(id); }>);

const KitCommand boost("BuildingService/Boost", &AnswerFor<&Rules::BoostProduction>);
const KitCommand produce("BuildingService/Produce", &AnswerFor<&Rules::Produce>);
const KitCommand collect("BuildingService/Collect", [](Request& request, KitRecords& records) {
    const std::string& id = request.Text("Id");
    Answer(request, records, id, [&](Rules& rules) { request.reply["productionValue"] = rules.CollectResources(id); });
});

} // namespace
} // namespace game::standin
