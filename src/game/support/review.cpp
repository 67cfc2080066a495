#include "game/support/review.h"

#include "engine/application.h"
#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "engine/text/localization.h"
#include "framework/game_settings.h"
#include "framework/ui/menu/popups.h"
#include "game/hud/quillan_ui_system.h"
#include "game/lessons/tutorial.h"

namespace game {
namespace {

constexpr std::string_view HAS_REVIEWED_KEY = "HasReviewedTheGame";

const engine::Installer installer("ReviewModuleInstaller", [](engine::Container& container) {
    container.Bind<IReviewService>().To<ReviewService>();
});

} // namespace

void ReviewService::AskForReview() {
    if (_gameSettings->URL_GOOGLE_PLAY.empty()) return;
    auto& preferences = engine::Preferences::The();
    if (!preferences.Has(HAS_REVIEWED_KEY)) preferences.SetString(HAS_REVIEWED_KEY, "False");
    if (preferences.GetString(HAS_REVIEWED_KEY) == "True") {
        engine::log::Info("#Review# User has already reviewed the game. Ignoring review request.");
        return;
    }
    if (_tutorialService->IsAnyTutorialRunning()) return;
    if (!_asking.IsRunning()) _asking = AskInTurn();
}

engine::Flow<> ReviewService::AskInTurn() {
    co_await _uiSystem->WaitForQuietMoment();
    _popup->ShowMenu(engine::Text("UI_REVIEW_TITLE"), engine::Text("UI_REVIEW_DESCRIPTION_1"),
                     [this] { OnReviewAccepted(); });
}

void ReviewService::OnReviewAccepted() {
    engine::Preferences::The().SetString(HAS_REVIEWED_KEY, "True");
    engine::application::OpenAddress(_gameSettings->URL_GOOGLE_PLAY);
    _popup->HideMenu().Detach();
}

} // namespace game
