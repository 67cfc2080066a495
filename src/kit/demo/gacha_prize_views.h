#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/scene/template.h"
#include "framework/gamedata/dynamic_records.h"

/// What the prizes of a spin look like.
namespace game::kit {

/// What a prize is, as its record says it.
enum class GachaType { NONE, RESOURCES, ITEMS, CHARACTERS, SKINS };
GachaType TypeOf(const GachaPrizesModel& prize);

/// A prize is known by its `json`: a template in templates/kit.
class GachaPrizeView : public engine::Component {
public:
    virtual void Setup(const GachaPrizesModel& prize) = 0;

protected:
    /// None if there is no such template: then this is in the log, with its path.
    static engine::TemplateName Find(const std::string& path, std::string_view complaint);
};

/// A picture and a number.
class IconGachaView final : public GachaPrizeView {
public:
    void Setup(const GachaPrizesModel& prize) override;

    void List(engine::Fields& f) override {
        f("imgHolder", imgHolder)("valueText", valueText)("highlightColor", highlightColor);
    }
    engine::Ref<engine::Image> imgHolder;
    engine::Ref<engine::Label> valueText;
    engine::Colour highlightColor;

private:
    void SetupJson(const std::string& json);
};

/// Somebody who stands there.
class CharacterGachaView final : public GachaPrizeView {
public:
    void Setup(const GachaPrizesModel& prize) override;

    engine::Ref<engine::SceneObject> modelObject; ///< null if there is no such character
};

} // namespace game::kit
