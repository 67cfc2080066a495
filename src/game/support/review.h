#pragma once

#include "engine/flow/flow.h"
#include "engine/inject/container.h"

namespace game {

class BinaryChoicePopupController;
class QuillanUISystem;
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
    engine::Flow<> AskInTurn();
    void OnReviewAccepted();

    engine::Flow<> _asking;
    engine::Injected<GameSettings> _gameSettings;
    engine::Injected<BinaryChoicePopupController> _popup;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<ITutorialService> _tutorialService;
};

} // namespace game
