#include "engine/canvas/controls.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/zones_system.h"

namespace game {

using engine::On;

/// Makes the button beside it open the menu of the first department of a type, if that is built.
class GoToZoneButton final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("ZoneTypeID", ZoneTypeID); }

private:
    void OnEnable() override { Host().Need<engine::Button>().clicked.Add(On<&GoToZoneButton::GoToZone>(*this)); }
    void OnDisable() override { Host().Need<engine::Button>().clicked.Remove(On<&GoToZoneButton::GoToZone>(*this)); }
    void GoToZone() {
        const auto isWanted = [this](const ZoneQuillanController& zone) { return zone.ZoneType() == ZoneTypeID; };
        ZoneQuillanController* zone = _zonesSystem->FindFirst(isWanted);
        if (zone && zone->IsBuilt()) _zoneMenuController->ShowMenu(*zone);
    }

    std::string ZoneTypeID;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<ZoneMenuController> _zoneMenuController;
};

const auto& goToZoneButton = engine::ComponentType::Of<GoToZoneButton>("GoToZoneButton");

} // namespace game
