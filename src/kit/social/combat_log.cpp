#include "kit/social/combat_log.h"

#include <fmt/format.h>

#include "engine/inject/installer.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/server_time.h"
#include "kit/services/service_section.h"

namespace game::kit {

void CombatLogEntryDynamicModel::List(engine::Fields& f) {
    f("id", id)("time", time)("opponentId", opponentId)("opponentNick", opponentNick)("opponentElo", opponentElo);
    f("opponentLevel", opponentLevel)("opponentClanId", opponentClanId)("opponentClanName", opponentClanName);
    f("opponentClanVisuals", opponentClanVisuals)("context", context)("isVictory", isVictory)("eloDelta", eloDelta);
    f("resourceDeltas", resourceDeltas)("itemDeltas", itemDeltas)("isDefense", isDefense)("isRevenge", isRevenge);
    f("isRevengeAvailable", isRevengeAvailable);
}

std::string CombatLogEntry::GetOpponentClanVisual(std::string_view elementId) const {
    if (const std::string* visual = Data->opponentClanVisuals.Find(elementId)) return *visual;
    engine::log::Warning("No visual element {} found in combat log entry {} for the opponents clan.", elementId, Id());
    return "";
}

void CombatLogSystem::RefreshData(std::function<void(bool)> onServerReply) {
    const auto telling = [&onServerReply](bool isGood) {
        return [onServerReply, isGood](CallBase&) {
            if (onServerReply) onServerReply(isGood);
        };
    };
    _calls->Create(CallRefreshCombatLog)
        ->Set("id_user", _user->id_user)
        .Set("time", _time->GetServerTimestamp())
        .Call(telling(true), telling(false));
}

namespace {

using namespace GameEditorUI;

/// The server tells of no fights, so a developer makes some up.
class CombatLogSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        StartRow();
        if (Button("Refresh log"))
            _log->RefreshData([self = engine::Ref(*this)](bool isGood) {
                if (self) self->answer = isGood ? "The log is up to date" : "The server doesn't answer";
            });
        if (Button("Make up fights")) MakeUpFights();
        EndRow();
        _victory = ListPicker("Outcome", _victory, {"Any", "Victory", "Defeat"}, _isPickingVictory);
        _type = ListPicker("Kind", _type, {"Any", "Attack", "Defence"}, _isPickingType);
        for (const CombatLogEntry& entry :
             _log->FindEntries("", static_cast<EVictoryFilter>(_victory), static_cast<ETypeFilter>(_type)))
            Label(fmt::format("{} {} {}: {:+} points, {:+} coins", entry.IsVictory() ? "Won" : "Lost",
                              entry.IsAttack() ? "against" : "at home to", entry.OpponentNick(), entry.EloDelta(),
                              entry.GetResourceDelta("coins")));
    }

private:
    void MakeUpFights() {
        for (const bool isVictory : {true, false}) {
            const std::string id = "sample_" + std::to_string(_made.size());
            const int sign = isVictory ? 1 : -1;
            _made.push_back(std::make_unique<CombatLogEntryDynamicModel>(
                CombatLogEntryDynamicModel{.id = id,
                                           .opponentNick = isVictory ? "Sample Ada" : "Sample Zoe",
                                           .isVictory = isVictory,
                                           .eloDelta = sign * 12,
                                           .resourceDeltas = {{"coins", sign * 30}},
                                           .isDefense = !isVictory}));
            _entries->Register(id, engine::MakeOwned<CombatLogEntry>(_made.back().get()));
        }
    }

    engine::Injected<CombatLogSystem> _log;
    engine::Injected<IWarehouse<ICombatLogEntry>> _entries;
    std::vector<std::unique_ptr<CombatLogEntryDynamicModel>> _made;
    int _victory = 0, _type = 0;
    bool _isPickingVictory = false, _isPickingType = false;
};

} // namespace

const engine::Installer combatLog("DiCombatLogInstaller", [](engine::Container& container) {
    container.Bind<IWarehouse<ICombatLogEntry>>().To<CombatLogEntryWarehouse>();
    container.Bind<CombatLogSystem>().To<CombatLogSystem>();
    container.Bind<engine::Each<ServiceSection>>().To<CombatLogSection>("Combat log");
});

} // namespace game::kit
