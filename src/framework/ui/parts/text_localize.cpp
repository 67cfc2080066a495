#include "engine/canvas/label.h"
#include "engine/text/localization.h"

namespace game {

/// Writes a text in the player's language on the label beside it.
class TextLocalize final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("key", key)("sheet", sheet); }
    void OnMade() override { Localize(); } // a hidden menu is ready to be shown
    void OnEnable() override {
        engine::Localization::The().languageChanged.Add(engine::On<&TextLocalize::Localize>(*this));
        Localize();
    }
    void OnDisable() override {
        engine::Localization::The().languageChanged.Remove(engine::On<&TextLocalize::Localize>(*this));
    }

private:
    void Localize() {
        auto* label = Host().Get<engine::Label>();
        if (!label) return;
        const std::string_view in = sheet.empty() ? engine::Localization::defaultSheet : std::string_view(sheet);
        label->SetText(key.empty() ? std::string_view() : engine::Text(key, in));
    }

    std::string key, sheet;
};

namespace {
const auto& textLocalize = engine::ComponentType::Of<TextLocalize>("TextLocalize");
} // namespace

} // namespace game
