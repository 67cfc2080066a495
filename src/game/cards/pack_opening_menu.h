#pragma once

#include <utility>

#include "engine/canvas/controls.h"
#include "framework/fsm.h"
#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/menu/sliding_menu.h"
#include "game/cards/card_packs.h"
#include "game/gamedata/records.h"

namespace game {

/// A pack is opened, and one card after the other comes out. Its machine, screens/pack_opening, tells how.
class CardsPackOpeningMenu final : public SlidingMenu {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override { _fsm->Initialize(); }
    void DisposeInternal() override { _fsm->Dispose(); }
    void SubscribeToEventsInternal() override;
    void UnSubscribeToEventsInternal() override;
    void PreShow() override;
    void PostShow() override { _fsm->Enable(); }
    void PostHide() override { _fsm->Disable(); }
    void TickInternal(float) override { _fsm->Tick(); }
    /// The back key doesn't take anybody's cards away: it goes on like a tap.
    void OnCloseButtonClicked() override { OnTapped(); }
    void OnTapped() { _fsm->SendEvent("TAP"); }

    engine::Ref<Fsm> _fsm;
    engine::Ref<engine::Button> _anywhere;
    std::vector<engine::Ref<engine::SceneObject>> _shown; // by the machine; empty at its beginning
};

class CardsPackOpeningMenuController final : public MenuController<CardsPackOpeningMenu> {
public:
    /// Over when the player has seen all cards.
    engine::Flow<> ShowMenu(CardPackOpeningResult result);
    const CardPackOpeningResult& Result() const { return _result; }

private:
    CardPackOpeningResult _result;
};

/// How far a card was before the pack and is after it, so that its fragments can be counted in.
struct CardLevelUpData {
    int InitialLevel = 0, FinalLevel = 0;
    int InitialFragments = 0, FinalFragments = 0;
    std::vector<int> FragmentsPerLevel; ///< what the next level takes; the last one counts for all beyond

    /// Goes back from what the player has now.
    CardLevelUpData(const CardStaticModel& card, int level, int fragments, int fragmentsObtained);
    CardLevelUpData() = default;

    /// There is no next one.
    bool IsLast(int level) const { return std::cmp_greater_equal(level, FragmentsPerLevel.size()); }
    int Required(int level) const { return GetValueFromArray(FragmentsPerLevel, level); }
    /// Of the bar. Full if the next level takes nothing.
    float Share(int fragments, int level) const;
    bool IsNew() const { return InitialLevel == 0 && InitialFragments == 0; }
    /// Before the pack, so what came out is worth nothing more.
    bool WasFinished() const { return IsLast(InitialLevel); }
};

} // namespace game
