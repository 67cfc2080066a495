#include "kit/editor/cheats.h"

#include "engine/canvas/rect.h"
#include "engine/frame.h"
#include "engine/input/input.h"
#include "engine/scene/template.h"
#include "framework/ui/menu/ui_system.h"
#include "framework/ui/parts/button.h"
#include "game/cards/cards_system.h"
#include "game/city/city_progress.h"
#include "game/city/city_system.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/lessons/dialog_menu.h"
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
        _moneyService->AddMoney(1e13, "CHEATS");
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
    if (CityController* city = _citySystem->CurrentCity())
        for (ZoneQuillanController* zone : city->zones.Zones())
            if (!zone->IsAtMaxLevel()) zone->build.LevelUpInstantly();
    _progressService->RefreshProgress();
}

void DebugInput::SkipAllTutorialsExceptPrestige() {
    const auto forEach = [this](auto&& what) {
        for (const TutorialSetting& tutorial : _tutorialSettings->Tutorials())
            if (tutorial.Id() != "Prestige") what(tutorial);
    };
    forEach([this](const TutorialSetting& tutorial) { _tutorialProgressService->Complete(tutorial._id); });
    forEach([this](const TutorialSetting& tutorial) {
        engine::Machine& machine = *tutorial.sceneView;
        if (!machine.Host().IsActive()) return;
        machine.GoTo(machine.File()->States().back()); // where it gives back whatever it holds
        _dialog->HideDialog().Detach();
    });
}

/// Only here: the server's next answer may say something else.
void DebugInput::RaiseEventSpecialWorker(const std::string& id) {
    const CardController* card = _cardsSystem->Find(id);
    if (card && card->Level() < card->staticModel.maxLevel) {
        CardDynamicModel& owned = _dynamicModel->cards[id];
        owned.id = owned.templateId = id;
        ++owned.level;
    }
    _cardsSystem->Refresh();
}

void BuildEverything(CityController& city) {
    for (const auto& district : city.districts.Districts())
        while (!district->model.IsAtMaxLevel()) district->LevelUp();
    for (ZoneQuillanController* zone : city.zones.Zones())
        while (!zone->IsAtMaxLevel()) zone->build.LevelUpInstantly();
    for (ZoneQuillanController* zone : city.zones.Zones())
        while (zone->workers.CanHireWorkers()) zone->workers.HireWorkers();
}

void AddMoneyButton::OnAwake() {
    auto& button = Host().Need<ButtonBase>();
    button.Initialize();
    button.onClick.Add(engine::On<&AddMoneyButton::OnClick>(*this));
}

void AddMoneyButton::OnClick() {
    _moneyService->AddMoney(amountToAdd, "");
}

namespace {

/// Brings the cheats into whatever game runs. The button belongs to the editor, so no lesson locks it.
class Cheats final : public engine::Component {
    /// When this frame's scenes have come and gone: no finger finds the button of a game that isn't there any more.
    void OnAwake() override {
        engine::FrameLoop::The().Add(engine::Phase::FrameEnd, engine::On<&Cheats::Update>(*this));
    }
    void Update() {
        engine::Container& scene = SceneContainer();
        const bool isGame = scene.Find<MoneyService>();
        if (isGame) scene.Make<DebugInput>()->ProcessInput();
        const bool isShown = isGame && GameEditor::instance->isShown;
        if (isShown && !_button) ShowButton(scene.Get<UISystem>().Host().Home());
        if (!isShown && _button) _button->Destroy();
    }
    void List(engine::Fields& f) override { f("button", _template); }

    void ShowButton(engine::Container& game) {
        _button = &GameEditor::instance->Host().AddChild("Game");
        _button->SetHome(game);
        _button->Add<engine::Rect>();
        constexpr glm::vec4 belowTheHud(12, 640, 180, 88);
        _template.Create(*_button).GetRect()->SetBox(engine::Tie::TopRight, belowTheHud);
    }

    engine::TemplateName _template;
    engine::Ref<engine::SceneObject> _button;
};

const auto& addMoneyButton = engine::ComponentType::Of<AddMoneyButton>("AddMoneyButton");
const auto& cheats = engine::ComponentType::Of<Cheats>("Cheats");

} // namespace
} // namespace game::kit
