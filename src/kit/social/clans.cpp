#include "kit/social/clans.h"

#include <fmt/format.h>

#include "engine/inject/installer.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/calls/catalogue.h"
#include "kit/services/service_section.h"
#include "kit/warehouses/warehouse_filler.h"

namespace game::kit {

using engine::Json;

std::vector<const ClanMember*> Clan::Members() const {
    std::vector<const ClanMember*> members;
    for (const auto& [key, member] : Data->members) members.push_back(&member);
    return members;
}

const ClanMember* Clan::Leader() const {
    for (const ClanMember* member : Members())
        if (member->Id == Data->leaderId) return member;
    return nullptr;
}

namespace {

using namespace GameEditorUI;

/// Whoever is tapped, a clan or one of its members, is whom the buttons speak of.
class ClansSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        _text = TextField("Name", _text);
        const Json clan = _clan, text = _text;
        StartRow();
        if (Button("Suggest")) Ask(CallFindClanSuggestions);
        if (Button("Find")) Ask(CallFindClan, {{"fuzzyName", text}});
        if (Button("Look up")) Ask(CallGetClanInfo, {{"clanId", clan}});
        EndRow();
        StartRow();
        if (Button("Create")) Create();
        if (Button("Join")) Ask(CallJoinClan, {{"clanId", clan}});
        if (Button("Leave")) Ask(CallLeaveClan, {{"clanId", clan}});
        EndRow();
        StartRow();
        if (Button("Describe")) Ask(CallUpdateClanDetails, {{"description", text}});
        if (Button("Kick")) Ask(CallKickPlayerFromClan, {{"clanId", clan}, {"memberId", text}});
        EndRow();
        for (const auto& [id, record] : _data->clans)
            if (Button(fmt::format("{} ({}/{})", record.name, record.membersCount, record.maxMembers))) _clan = id;
        if (const ClanDynamicModel* chosen = _data->GetClan(_clan)) {
            Box(chosen->name);
            Label(chosen->description);
            for (const auto& [key, member] : chosen->members)
                if (Button(fmt::format("{}: {}", member.nick, member.elo))) _text = member.Id;
        }
    }

private:
    void Create() {
        _clan = "CLAN_" + _text;
        Ask(CallCreateClan, {{"clanId", _clan},
                             {"name", _text},
                             {"description", "New"},
                             {"visuals", Json::Object{{"emblem", "teapot"}}}});
    }

    engine::Injected<GameDynamicModel> _data;
    std::string _clan, _text;
};

void FillClans(engine::Container& container) {
    auto& warehouse = container.Get<IWarehouse<IClan>>();
    warehouse.Clear();
    FillFrom(container.Get<GameDynamicModel>().clans, warehouse,
             [](ClanDynamicModel& record) { return engine::MakeOwned<Clan>(&record); });
}

} // namespace

const engine::Installer clanSystem("DiClanSystemInstaller", [](engine::Container& container) {
    container.Bind<IWarehouse<IClan>>().To<ClanWarehouse>();
    container.Bind<engine::Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Clans, &FillClans);
    container.Bind<engine::Each<ServiceSection>>().To<ClansSection>("Clans");
});

} // namespace game::kit
