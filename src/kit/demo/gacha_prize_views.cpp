#include "kit/demo/gacha_prize_views.h"

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/record/enum_names.h"

namespace game::kit {
namespace {

const auto icon = engine::ComponentType::Of<IconGachaView>("IconGachaView");
const auto character = engine::ComponentType::Of<CharacterGachaView>("CharacterGachaView");

} // namespace

GachaType TypeOf(const GachaPrizesModel& prize) {
    return engine::EnumValue<GachaType>(prize.type).value_or(GachaType::NONE);
}

engine::TemplateName GachaPrizeView::Find(const std::string& path, std::string_view complaint) {
    if (engine::HasDataFile("templates/kit/" + path + ".txt")) return {"kit/" + path};
    engine::log::Error(fmt::runtime(complaint), path);
    return {};
}

void IconGachaView::Setup(const GachaPrizesModel& prize) {
    SetupJson(prize.json);
    valueText->SetText(std::to_string(prize.value));
    if (prize.highlight) imgHolder->SetColour(highlightColor);
}

/// Only the picture of the template is wanted.
void IconGachaView::SetupJson(const std::string& json) {
    const engine::TemplateName found = Find(json + "Icon", "Unable to load {} from resources");
    if (!found) return;
    const auto& icon = found.CreateInactive<engine::Image>(Host());
    imgHolder->SetSprite(icon.Sprite());
    icon.Host().Destroy();
}

void CharacterGachaView::Setup(const GachaPrizesModel& prize) {
    if (const engine::TemplateName found = Find(prize.json, "Unable to find {} in resources"))
        modelObject = &found.Create(Host());
}

} // namespace game::kit
