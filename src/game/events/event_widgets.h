#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/flow/flow.h"
#include "engine/record/settings.h"
#include "engine/scene/template.h"
#include "framework/assets/assets.h"
#include "framework/ui/parts/button.h"
#include "framework/ui/parts/widget.h"

/// What the live event's menus are made of. Criminals and goals are counted as in RotatingEventProgressSubController.
namespace game {

class CardsSystem;
class CitySystem;
class CompletionBar;
class ConfessionService;
class EventSummaryMenuController;
class GameplayStatisticsService;
class MoneyMultiplierService;
class QuillanGameStaticModel;
class RotatingEventController;
struct ICardsSystem;
struct IRotatingEventsService;
struct RotatingEventRewardStaticModel;

/// How long it still runs, or how long until it begins.
std::string TimeLeft(const RotatingEventController& event);

/// The pictures of prizes.
struct RewardSpriteSettings : engine::Settings<RewardSpriteSettings> {
    struct Reward {
        std::string type, internalId; ///< without an id: all others of the type
        engine::Sprite sprite;
        void List(engine::Fields& f) { f("type", type)("internalId", internalId)("sprite", sprite); }
    };
    std::vector<Reward> rewards;
    void List(engine::Fields& f) { f("rewards", rewards); }

    /// None for a type that isn't listed.
    engine::Sprite Find(std::string_view type, std::string_view internalId) const;
};

/// A prize, and how much of it: "+15" gems, "x2" of all else.
class EventPrizeWidget final : public engine::Component {
public:
    /// Null changes nothing.
    void SetData(const RotatingEventRewardStaticModel* prize) const;

    void List(engine::Fields& f) override { f("icon", icon)("amountLabel", amountLabel); }

private:
    engine::Ref<engine::Image> icon;
    engine::Ref<engine::Label> amountLabel;
    engine::Injected<RewardSpriteSettings> _sprites;
};

/// A face of the event. A criminal whose turn hasn't come is a shadow with a question mark.
class EventPortraitWidget final : public engine::Component {
public:
    enum class Look { NotRevealed, NotArrested, Arrested };
    void SetData(const std::string& criminalId, Look look) const;

    void List(engine::Fields& f) override;

private:
    engine::Ref<engine::Image> frame, illustration;
    engine::Ref<engine::SceneObject> question;
    engine::Colour notRevealedFrame, notRevealedFace, notArrestedFrame, arrestedFrame;
    engine::Injected<IAssetProvider> _assetProvider;
};

/// Somebody beside what their arrest brings; grey as long as they are at large.
class EventSliderRewardWidget final : public engine::Component {
public:
    void SetData(const RotatingEventController& event, int criminal) const;

    void List(engine::Fields& f) override { f("portrait", portrait)("illustration", illustration)("prize", prize); }

private:
    engine::Ref<EventPortraitWidget> portrait;
    engine::Ref<engine::Image> illustration;
    engine::Ref<EventPrizeWidget> prize;
};

/// Somebody on the reward track, with what their arrest brings.
class EventCriminalWidget final : public engine::Component {
public:
    /// As it stands.
    void SetData(const RotatingEventController& event, int criminal);
    /// The bar moves on to how it stands by now; whoever is caught gets the stamp.
    engine::Flow<> ShowAnimated();

    void List(engine::Fields& f) override;

private:
    void RefreshLook() const;
    void ShowProgress(float progress);

    engine::Ref<EventPortraitWidget> portrait;
    engine::Ref<EventPrizeWidget> prize;
    engine::Ref<CompletionBar> progressBar;
    engine::Ref<engine::CanvasGroup> stamp;
    float progressFillDuration = 1; ///< seconds for a full bar

    engine::Ref<const RotatingEventController> _event;
    int _criminal = 0;
    float _progress = 0; // on the bar
};

/// The reward track: the event's criminals in their order.
class EventRewardsWidget final : public engine::Component {
public:
    void SetData(const RotatingEventController& event) const;
    engine::Flow<> ShowAnimated() const;
    engine::Flow<> RefreshCriminalProgressAnimated(int criminal) const;

private:
    std::vector<EventCriminalWidget*> Criminals() const {
        return Host().AllBelow<EventCriminalWidget>(engine::Include::Inactive);
    }
};

/// The card that the event is about.
class EventCardRewardWidget final : public engine::Component {
public:
    void SetData(const RotatingEventController& event) const;

    void List(engine::Fields& f) override;

private:
    engine::Ref<engine::Label> nameLabel, descriptionLabel, bonusLabel;
    engine::Ref<engine::Image> picture, bonusIcon;
    engine::Injected<CardsSystem> _cardsSystem;
    engine::Injected<IAssetProvider> _assetProvider;
};

/// Whether the player has the event's master key, and the ways to it.
class EventBoosterWidget final : public BaseWidget {
public:
    void Refresh() const;

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;

    engine::Ref<engine::SceneObject> enabledContainer, disabledContainer;
    engine::Ref<ButtonBase> cardPackButton, infoButton;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
    engine::Injected<EventSummaryMenuController> _listener;
};

/// A goal and its prize. Each part may be missing: what is done has no button, and the arrest no words.
class EventCriminalQuestWidget final : public BaseWidget {
public:
    void SetData(const RotatingEventController& event, int criminal, int goal);
    /// How far it has got by now.
    void Refresh() const;
    /// Its prize waits for the player.
    bool IsClaimable() const;

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void OnButtonClicked();

    engine::Ref<engine::Label> descriptionLabel;
    engine::Ref<engine::Label> moneyPerHourLabel; ///< that somebody brings in once they are caught
    engine::Ref<CompletionBar> progressBar;
    engine::Ref<EventPrizeWidget> prize;
    engine::Ref<ButtonBase> button; ///< claims the prize, of the last goal by an arrest

    engine::Ref<const RotatingEventController> _event;
    int _criminal = 0, _goal = 0;
    engine::Injected<GameplayStatisticsService> _statisticsService;
    engine::Injected<ConfessionService> _confessionService;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<ICardsSystem> _cardsSystem;
    engine::Injected<MoneyMultiplierService> _moneyMultiplierService;
    engine::Injected<EventSummaryMenuController> _listener;
};

/// Somebody on the event's list: their goals, or, once they are caught, no more than a name.
class EventCriminalEntryWidget final : public BaseWidget {
public:
    void SetData(const RotatingEventController& event, int criminal);

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override { RemoveGoals(); }
    void RemoveGoals();
    void AddGoals(const RotatingEventController& event, int criminal);

    engine::Ref<EventPortraitWidget> portrait;
    engine::Ref<engine::Label> nameLabel, descriptionLabel;
    engine::Ref<engine::Label> minionsLabel; ///< how many of the others are caught
    engine::Ref<engine::SceneObject> goalsContainer;
    engine::Ref<EventCriminalQuestWidget> arrestQuest; ///< the last one in the container
    engine::TemplateName goalPrefab, completedGoalPrefab;
    std::vector<engine::Ref<EventCriminalQuestWidget>> _goals;
};

/// All who are to be caught, the boss last.
class EventCriminalsListWidget final : public BaseWidget {
public:
    /// Makes the entries anew.
    void SetData(const RotatingEventController& event);

    void List(engine::Fields& f) override;

private:
    void DisposeInternal() override { RemoveEntries(); }
    void RemoveEntries();

    engine::TemplateName minionPrefab, arrestedMinionPrefab, bossPrefab, arrestedBossPrefab;
    std::vector<engine::Ref<EventCriminalEntryWidget>> _entries;
};

} // namespace game
