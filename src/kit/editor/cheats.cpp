#include "kit/editor/cheats.h"

#include "engine/canvas/rect.h"
#include "engine/input/input.h"
#include "engine/scene/template.h"
#include "framework/ui/menu/ui_system.h"
#include "framework/ui/parts/button.h"
#include "game/cards/cards_system.h"
#include "game/city/city_progress.h"
#include "game/city/city_system.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/lessons/tutorial_progress.h"
#include "game/money/money_service.h"
#include "game/station/zone_controller.h"
#include "kit/editor/game_editor.h"

namespace game::kit {

using engine::Key;

void DebugInput::ProcessInput() {
    const engine::Input& input = engine::Input::The();
    if (!input.IsHeld(Key::LeftShift)) return;
    if (input.WentDown(Key::A))
        moneyService->AddMoney(1e13, "CHEATS");
    else if (input.WentDown(Key::L))
        LevelUpZones();
    else if (input.WentDown(Key::P))
        SkipAllTutorialsExceptPrestige();
    else if (input.WentDown(Key::F1))
        RaiseEventSpecialWorker("EVENT_JAILER_01");
    else if (input.WentDown(Key::F2))
        RaiseEventSpecialWorker("EVENT_INTERN_01");
    else if (input.WentDown(Key::F3))
        RaiseEventSpecialWorker("EVENT_INVESTIGATOR_01");
}

void DebugInput::LevelUpZones() {
    if (CityController* city = citySystem->CurrentCity())
        for (ZoneQuillanController* zone : city->zones.Zones())
            if (!zone->IsAtMaxLevel()) zone->build.LevelUpInstantly();
    progressService->RefreshProgress();
}

void DebugInput::SkipAllTutorialsExceptPrestige() {
    for (const TutorialSetting& tutorial : tutorialSettings->Tutorials())
        if (tutorial.Id() != "Prestige") tutorialProgressService->Complete(tutorial._id);
}

/// Only here: the server's next answer may say something else.
void DebugInput::RaiseEventSpecialWorker(const std::string& id) {
    const CardController* card = cardsSystem->Find(id);
    if (card && card->Level() < card->staticModel.maxLevel) {
        CardDynamicModel& owned = dynamicModel->cards[id];
        owned.id = owned.templateId = id;
        ++owned.level;
    }
    cardsSystem->Refresh();
}

void AddMoneyButton::OnAwake() {
    auto& button = Host().Need<ButtonBase>();
    button.Initialize();
    button.onClick.Add(engine::On<&AddMoneyButton::OnClick>(*this));
}

void AddMoneyButton::OnClick() {
    moneyService->AddMoney(amountToAdd, "");
}

namespace {

/// Brings the cheats into whatever game runs. The button is there while the editor is shown.
class Cheats final : public engine::Component {
    void OnUpdate() override {
        engine::Container& game = SceneContainer();
        if (!game.Find<MoneyService>()) return;
        game.Make<DebugInput>()->ProcessInput();
        const bool isShown = GameEditor::instance->isShown;
        if (isShown && !_button) {
            _button = &_template.Create(game.Get<UISystem>().Host());
            _button->GetRect()->SetBox(engine::Tie::TopRight, {12, 640, 180, 88}); // below all that the HUD has there
        }
        if (_button) _button->SetActive(isShown);
    }
    void List(engine::Fields& f) override { f("button", _template); }

    engine::TemplateName _template;
    engine::Ref<engine::SceneObject> _button; // goes with the game's scene
};

const auto& addMoneyButton = engine::ComponentType::Of<AddMoneyButton>("AddMoneyButton");
const auto& cheats = engine::ComponentType::Of<Cheats>("Cheats");

} // namespace
} // namespace game::kit
