#include "game/cards/pack_opening_menu.h"

#include <algorithm>

#include "engine/canvas/label.h"
#include "engine/machine/call.h"
#include "engine/text/localization.h"
#include "engine/world/particles.h"
#include "framework/assets/assets.h"
#include "framework/ui/sound/sound_service.h"
#include "game/cards/cards_system.h"

namespace game {

using engine::Flow;
using engine::Ref;

const auto& cardsPackOpeningMenu = engine::ComponentType::Of<CardsPackOpeningMenu>("CardsPackOpeningMenu");

// The menu

void CardsPackOpeningMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("_fsm", _fsm)("_anywhere", _anywhere)("_shown", _shown);
}

void CardsPackOpeningMenu::SubscribeToEventsInternal() {
    _anywhere->clicked.Add(engine::On<&CardsPackOpeningMenu::OnTapped>(*this));
}

void CardsPackOpeningMenu::UnSubscribeToEventsInternal() {
    _anywhere->clicked.Remove(engine::On<&CardsPackOpeningMenu::OnTapped>(*this));
}

void CardsPackOpeningMenu::PreShow() {
    for (const auto& part : _shown) part->SetActive(false);
    _fsm->Initialize();
}

Flow<> CardsPackOpeningMenuController::ShowMenu(CardPackOpeningResult result) {
    const auto isClosed = [this] { return !_uiSystem->IsOnStack(*_menu); };
    co_await engine::Until(isClosed); // it may still show the cards of another pack
    co_await WaitUntilSettled();
    _result = std::move(result);
    co_await MenuController::ShowMenu();
    co_await engine::Until(isClosed);
    co_await WaitUntilSettled();
}

// A card that grows

CardLevelUpData::CardLevelUpData(const CardStaticModel& card, int level, int fragments, int fragmentsObtained)
    : InitialLevel(level),
      FinalLevel(level),
      InitialFragments(fragments - fragmentsObtained),
      FinalFragments(fragments),
      FragmentsPerLevel(card.fragmentsToLevelUp) {
    if (WasFinished() && InitialFragments >= 0) return;
    while (InitialFragments < 1 && --InitialLevel >= 0) InitialFragments += Required(InitialLevel);
    if (InitialLevel < 0) InitialLevel = InitialFragments = 0;
}

float CardLevelUpData::Share(int fragments, int level) const {
    const int required = IsLast(level) ? 0 : Required(level);
    return required > 0 ? static_cast<float>(fragments) / static_cast<float>(required) : 1;
}

// What the machine asks and does

namespace {

std::string FormatFragments(const CardLevelUpData& data, int fragments, int level) {
    return data.IsLast(level) ? engine::Text("UI_BUTTON_MAX") : fmt::format("{}/{}", fragments, data.Required(level));
}

std::string FormatGain(const CardLevelUpData& data, int fragments) {
    if (data.WasFinished()) return engine::Text("UI_CARD_COMPLETE");
    return fmt::format("+{} {}", fragments, engine::Text(fragments == 1 ? "UI_FRAGMENT" : "UI_FRAGMENTS"));
}

const std::string& GetPackId(const CardsPackOpeningMenuController& menu) {
    return menu.Result().cardPackId;
}

/// All that is told of a card, in the order of actions.txt.
using CardTexts =
    std::tuple<std::string, std::string, std::string, std::string, std::string, std::string, std::string, std::string,
               std::string, int, engine::Sprite, engine::Sprite, bool, bool, CardLevelUpData>;

std::optional<CardTexts> GetCardFromPack(int index, const Ref<engine::SceneObject>& newLabel,
                                         const Ref<engine::Slider>& slider, const CardsPackOpeningMenuController& menu,
                                         IAssetProvider& assets) {
    const auto& cards = menu.Result().cards;
    if (index < 0 || index >= static_cast<int>(cards.size()) || !cards[static_cast<size_t>(index)].card) return {};
    const auto& [found, fragments] = cards[static_cast<size_t>(index)];
    const CardController& card = *found;
    const CardLevelUpData data(card.staticModel, card.Level(), card.Fragments(), fragments);
    const bool isKey = card.Id() == CardsSystem::EVENT_MASTER_KEY_ID;
    newLabel->SetActive(data.IsNew());
    slider->SetValue(data.Share(data.InitialFragments, data.InitialLevel));
    return CardTexts(card.Id(), card.Name(), card.Description(), FormatGain(data, fragments),
                     card.GetFormattedBonus(card.Level()), fmt::format("{}/{}", index + 1, cards.size()),
                     fmt::format("{} {}", engine::Text("UI_LEVEL"), card.Level()),
                     FormatFragments(data, data.InitialFragments, data.InitialLevel), std::to_string(data.InitialLevel),
                     card.Tier(), assets.ProvideResourceByName(card.PictureName()),
                     assets.ProvideResourceByName(card.BonusPictureName()), isKey, !isKey, data);
}

/// Counts a card's new fragments in, level by level. If its state is left before that, it shows at once what it comes
/// to.
struct LevelUpCard final : engine::Action {
    static constexpr double INITIAL_LEVEL_UP_SPEED = 0.15, MAX_LEVEL_UP_SPEED = 0.04; // seconds a fragment
    static constexpr float PUNCH_SCALE_AMOUNT = 0.1f;

    engine::In<CardLevelUpData> levelUpData;
    engine::In<Ref<engine::Label>> levelLabel, fragmentsLabel;
    engine::In<Ref<engine::Slider>> slider;
    engine::In<Ref<engine::SceneObject>> card;
    engine::In<std::string> levelUpSound, clickSound;

    void List(engine::Parameters& p) override {
        p("levelUpData", levelUpData)("levelLabel", levelLabel)("fragmentsLabel", fragmentsLabel)("slider", slider);
        p("card", card)("levelUpSound", levelUpSound)("clickSound", clickSound);
    }
    void OnEnter() override { _counting = Count(levelUpData); }
    void OnExit() override {
        if (!_counting.IsRunning()) return;
        _counting.Stop();
        const CardLevelUpData data = levelUpData;
        if (_level < data.FinalLevel) Celebrate();
        Show(data, data.FinalFragments, data.FinalLevel);
    }

private:
    Flow<> Count(CardLevelUpData data) {
        double step = INITIAL_LEVEL_UP_SPEED;
        int count = data.InitialFragments;
        for (_level = data.InitialLevel; _level <= data.FinalLevel; ++_level, count = 0) {
            if (_level != data.InitialLevel) Celebrate();
            const int ceiling = _level < data.FinalLevel ? data.Required(_level) : data.FinalFragments;
            for (; count <= ceiling; ++count) {
                _soundService->PlaySound(clickSound.Get());
                Show(data, count, _level);
                co_await engine::Seconds(step);
                step = std::max(step * 0.9, MAX_LEVEL_UP_SPEED);
            }
        }
        Finish();
    }
    void Show(const CardLevelUpData& data, int fragments, int level) const {
        levelLabel.Get()->SetText(std::to_string(level));
        fragmentsLabel.Get()->SetText(FormatFragments(data, fragments, level));
        slider.Get()->SetValue(data.Share(fragments, level));
    }
    /// A new level: the card jumps, with sparks.
    void Celebrate() {
        constexpr float duration = 1.3f, vibrato = 4;
        _soundService->PlaySound(levelUpSound.Get());
        if (auto* sparks = levelLabel.Get()->Host().GetBelow<engine::Particles>(engine::Include::Inactive))
            sparks->Play();
        engine::SceneObject& object = *card.Get();
        const auto jump = [&object](float time) {
            const float swing = std::sin(time * vibrato * glm::pi<float>()) * (1 - time);
            object.SetScale(glm::vec3(1 + PUNCH_SCALE_AMOUNT * swing));
        };
        _jump.Kill();
        _jump = engine::Animate<float>(object, [] { return 0.0f; }, jump, 1, duration).SetEase(engine::Ease::Linear);
    }

    int _level = 0;
    Flow<> _counting;
    engine::Tween _jump;
    engine::Injected<ISoundService> _soundService;
};

using engine::ActionType;
const ActionType* const actions[] = {
    &ActionType::Of<engine::Call<GetPackId>>("GetPackId"),
    &ActionType::Of<engine::Call<GetCardFromPack>>("GetCardFromPack"),
    &ActionType::Of<LevelUpCard>("LevelUpCard"),
};

} // namespace
} // namespace game
