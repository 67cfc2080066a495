#pragma once

#include "framework/gamedata/game_dynamic_model.h"
#include "framework/message_bus.h"
#include "kit/warehouses/data_warehouse.h"

/// The clans that the server told the game of.
namespace game::kit {

/// Reads and writes the record that it stands for.
class Clan final : public engine::Object {
public:
    explicit Clan(ClanDynamicModel* data = nullptr) : Data(data) {}
    void AssociateWith(ClanDynamicModel& model) { Data = &model; }

    ClanDynamicModel* Data; ///< null until there is one

    const std::string& Id() const { return Data->id; }
    const std::string& Name() const { return Data->name; }
    const std::string& Description() const { return Data->description; }
    const std::string& LeaderId() const { return Data->leaderId; }
    int Score() const { return Data->score; }
    int MaxMembers() const { return Data->maxMembers; }
    const std::string& CountryCode() const { return Data->countryCode; }
    int MembersCount() const { return Data->membersCount; }

    std::vector<const ClanMember*> Members() const;
    /// Null if none of the members is it.
    const ClanMember* Leader() const;
    std::vector<std::string> VisualElements() const { return Data->visuals.Keys(); }
    /// Null for an element that the clan hasn't.
    const std::string* GetVisualValue(std::string_view visualElement) const {
        return Data->visuals.Find(visualElement);
    }
};
using IClan = Clan;
using ClanWarehouse = DataWarehouse<Clan>;

/// Those that the warehouse doesn't have yet.
void AddNewClans(GameDynamicModel& data, IWarehouse<IClan>& clans);

/// The player has joined that clan, or left it.
struct ClanMemberJoinEvent : IMessageBusEvent {
    std::string ClanId;
};
struct ClanMemberLeaveEvent : IMessageBusEvent {
    std::string ClanId;
};

} // namespace game::kit
