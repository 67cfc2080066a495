#include "kit/social/clans.h"

#include <fmt/format.h>

#include "engine/inject/installer.h"
#include "framework/server/accounts/user_model.h"
#include "kit/services/service_section.h"
#include "kit/social/clan_system.h"
#include "kit/warehouses/warehouse_filler.h"

namespace game::kit {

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

void AddNewClans(GameDynamicModel& data, IWarehouse<IClan>& clans) {
    for (auto& [id, record] : data.clans)
        if (!clans.Find(id)) clans.Register(id, engine::MakeOwned<Clan>(&record));
    clans.ResolvePending();
}

namespace {

using namespace GameEditorUI;

/// The buttons act on the clan or the member that was tapped last.
class ClansSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        _text = TextField("Name", _text);
        const bool isChosen = _clans->Find(_clan);
        StartRow();
        if (Button("Suggest")) _system->FindSuggestions(Then<ClanSystem::OnClans>("Suggest"));
        if (Button("Find")) _system->Find(_text, Then<ClanSystem::OnClans>("Find"));
        if (isChosen && Button("Look up")) _system->GetClan(_clan, Then<ClanSystem::OnClan>("Look up"));
        EndRow();
        StartRow();
        if (!_text.empty() && _system->CanCreate() && Button("Create"))
            _system->Create(_text, "New", {{"emblem", "teapot"}}, Then<ClanSystem::OnClan>("Create"));
        if (isChosen && _system->CanJoin() && Button("Join")) _system->Join(_clan, Then<ClanSystem::OnClan>("Join"));
        if (_system->IsMember(_user->id_user, _clan) && Button("Leave"))
            _system->Leave(_clan, Then<ClanSystem::OnDone>("Leave"));
        EndRow();
        StartRow();
        if (_system->IsLeader() && Button("Describe"))
            _system->UpdateDescription(_text, Then<ClanSystem::OnClan>("Describe"));
        const std::string& own = _user->id_user;
        if (_system->IsLeader(own, _clan) && _text != own && _system->IsMember(_text, _clan) && Button("Kick"))
            _system->KickPlayer(_clan, _text, Then<ClanSystem::OnDone>("Kick"));
        EndRow();
        if (const int wait = _system->CalculateRemainigTimeToJoin())
            Label(fmt::format("May join in {} h {} min", wait / 3600, wait / 60 % 60));
        for (const Clan& clan : *_clans)
            if (clan.MembersCount() > 0 && // else the last one has left, and it is gone
                Button(fmt::format("{} ({}/{})", clan.Name(), clan.MembersCount(), clan.MaxMembers())))
                _clan = clan.Id();
        if (const Clan* chosen = _clans->Find(_clan)) {
            Box(chosen->Name());
            Label(chosen->Description());
            for (const ClanMember* member : chosen->Members())
                if (Button(fmt::format("{}: {}", member->nick, member->elo))) _text = member->Id;
        }
    }

private:
    /// Shows what came of it; a clan that was created is chosen.
    template <class Callback>
    Callback Then(const char* what) {
        return [self = engine::Ref(*this), what](auto&&... told) {
            if (self) self->Show(what, told...);
        };
    }
    void Show(const char* what, EClanOperationError error) { Tell(what, static_cast<int>(error)); }
    void Show(const char* what, const Clan* clan, EClanOperationError error) {
        if (clan) _clan = clan->Id();
        Show(what, error);
    }
    void Show(const char* what, const std::vector<const Clan*>& clans, EClanOperationError error) {
        Show(what, error);
        answer += fmt::format(", {} clans", clans.size());
    }

    engine::Injected<ClanSystem> _system;
    engine::Injected<IWarehouse<IClan>> _clans;
    engine::Injected<UserModel> _user;
    std::string _clan, _text;
};

void FillClans(engine::Container& container) {
    auto& warehouse = container.Get<IWarehouse<IClan>>();
    warehouse.Clear();
    AddNewClans(container.Get<GameDynamicModel>(), warehouse);
}

} // namespace

const engine::Installer clanSystem("DiClanSystemInstaller", [](engine::Container& container) {
    container.Bind<IWarehouse<IClan>>().To<ClanWarehouse>();
    container.Bind<ClanSystem>().To<ClanSystem>();
    container.Bind<engine::Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Clans, &FillClans);
    container.Bind<engine::Each<ServiceSection>>().To<ClansSection>("Clans");
});

} // namespace game::kit
