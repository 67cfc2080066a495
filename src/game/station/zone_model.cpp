#include "game/station/zone_model.h"

#include "engine/base/log.h"
#include "framework/text/words.h"

namespace game {
ZoneQuillanModel::ZoneQuillanModel(std::string id, const ZoneQuillanStaticModel& staticModel)
    : id(std::move(id)),
      quillanStaticModel(staticModel),
      category(ToZoneCategory(staticModel.category)),
      department(DepartmentType::Of(staticModel.zoneType)),
      criminalCasesTypesProcessed(ToCriminalCaseTypes(staticModel.criminalCasesTypes)) {}

ZoneCategory ToZoneCategory(const std::string& text) {
    if (text.empty()) return ZoneCategory::Unknown;
    const auto category = engine::EnumValue<ZoneCategory>(text);
    if (category && engine::EnumName(*category) == text) return *category;
    engine::log::Error("Failed to convert {} to ZoneCategory. Using default value.", text);
    return ZoneCategory::Unknown;
}

} // namespace game
