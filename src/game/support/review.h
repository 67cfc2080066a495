#pragma once

#include "engine/inject/container.h"

namespace game {

class BinaryChoicePopupController;
struct GameSettings;
struct ITutorialService;

/// Asks the player, until they agree once, to rate the game in the store.
struct IReviewService {
    virtual ~IReviewService() = default;
    /// For moments of success. Not while there is no store page, nor during a lesson.
    virtual void AskForReview() = 0;
};

class ReviewService final : public engine::Object, public IReviewService {
public:
    void AskForReview() override;

private:
    void OnReviewAccepted();

    engine::Injected<GameSettings> _gameSettings;
    engine::Injected<BinaryChoicePopupController> _popup;
    engine::MaybeInjected<ITutorialService> _tutorialService;
};

} // namespace game
