#include "programs/drive/drive.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <limits>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "engine/text/content.h"
#include "framework/start/app.h"
#include "framework/ui/menu/ui_system.h"
#include "game/away/welcome_back_menu.h"
#include "game/cards/cards_system.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/events/rotating_events_rewards.h"
#include "game/events/rotating_events_service.h"
#include "game/game_system.h"
#include "game/save/save_service.h"
#include "game/special_workers/special_workers_system.h"
#include "game/station/zones_system.h"
#include "game/wanted/special_criminal_menu.h"
#include "kit/editor/cheats.h"
#include "standin/server_service.h"

using engine::Line;

namespace {

bool IsPlayed(engine::Container& scene) {
    return scene.Get<game::GameSystem>().IsPlaying() && !game::UISystem::IsCovered();
}

} // namespace

const std::vector<Drive::Command>& Drive::Commands() {
    static const std::vector<Command> commands = {
        {"advance SECONDS [FRAME]", &Drive::Advance},
        {"tap NAME | X Y", &Drive::Tap},
        {"answer Good|Neutral|Bad", &Drive::Answer},
        {"follow PATIENCE [fickle]", &Drive::Follow},
        {"hunt CRIMINAL", &Drive::Hunt},
        {"play cheapest|greedy MINUTES", &Drive::Play},
        {"weeks casual|daily|evening|eager|thrifty WEEKS", &Drive::Weeks},
        {"skip lessons", &Drive::Skip},
        {"drag X1 Y1 X2 Y2 SECONDS", &Drive::Drag},
        {"pinch DELTA", &Drive::Pinch},
        {"finger NUMBER down|move|up X Y", &Drive::Finger},
        {"key escape | backspace | [shift] A|D|L|P|F1|F2|F3|RightButton|MiddleButton|Up|Down|Left|Right|Enter",
         &Drive::PressKey},
        {"type TEXT", &Drive::Type},
        {"look X Z [ZOOM: 0 near, 1 far]", &Drive::LookAt},
        {"shot FILE.png", &Drive::Shot},
        {"listen SECONDS FILE.wav", &Drive::Listen},
        {"size W H", &Drive::Size},
        {"language XX", &Drive::Language},
        {"clock HH:MM OFFSET", &Drive::SetClock},
        {"due", &Drive::Due},
        {"state [KEY]", &Drive::State},
        {"expect KEY [MEMBER] VALUE", &Drive::Expect},
        {"tree [NAME]", &Drive::Tree},
        {"travel CITY", &Drive::Travel},
        {"build everything | ZONE [LEVELS]", &Drive::Build},
        {"film CRIMINAL", &Drive::Film},
        {"own everything | CARD|STAFF LEVEL", &Drive::Own},
        {"event START END [NAME]", &Drive::Event},
        {"claim 0|1|2 GOAL", &Drive::Claim},
        {"trace NAME on|off", &Drive::Trace},
        {"idle SECONDS", &Drive::Idle},
        {"watch SECONDS", &Drive::Watch},
        {"slow MILLISECONDS", &Drive::Slow},
        {"server drop|lose|page|text|broken COUNT [CALL] | refuse CODE [CALL] | delay SECONDS", &Drive::ServerCommand},
        {"store ask|buy|cancel|decline|fail|none [late] [twice]", &Drive::Store},
        {"advert ask|finish|close|fail|none", &Drive::Advert},
        {"pause", &Drive::Pause},
        {"resume", &Drive::Resume},
        {"focus on|off", &Drive::Focus},
        {"restart", &Drive::Restart},
        {"fumble SECONDS", &Drive::Fumble},
        {"quit", &Drive::Quit},
    };
    return commands;
}

Drive::Drive() : _app(std::make_unique<game::App>()), _player(Hands(1.0 / 30)) {
    engine::AppEvents::The().quitting.Add(engine::On<&Drive::End>(*this));
    engine::log::Listen([this](engine::LogLevel level, std::string_view text) {
        if (level == engine::LogLevel::Error && _error.empty()) _error = text;
    });
}

Drive::~Drive() {
    engine::log::Listen({});
}

int Drive::Run(std::istream& script, const std::string& name) {
    std::string text;
    for (int number = 1; !_hasQuit && std::getline(script, text); ++number) {
        for (Line& line : engine::ReadLines(name, text, number)) {
            try {
                Do(line);
            } catch (const std::exception& error) {
                std::printf("%s\n  in: %s\n", error.what(), text.c_str()); // where the answers are, apart from the log
                return 1;
            }
        }
    }
    return 0;
}

void Drive::Do(Line& line) {
    const std::string verb(line.Word("a command"));
    for (const Command& command : Commands()) {
        const std::string_view usage = command.usage;
        if (usage.substr(0, usage.find(' ')) != verb) continue;
        (this->*command.run)(line);
        line.End();
        return;
    }
    std::string known;
    for (const Command& command : Commands()) known += std::string("\n  ") + command.usage;
    line.Fail("there is no command " + verb + ", only:" + known);
}

/// Commands of this program, one a line.
void Drive::DoAll(const std::string& commands) {
    for (Line& command : engine::ReadLines("drive", commands)) Do(command);
}

bool Drive::Switch(Line& line) {
    if (line.Take("on")) return true;
    if (!line.Take("off")) line.Fail("on or off is missing");
    return false;
}

// Time

void Drive::Frames(double seconds, double frame) {
    if (_isPaused) {
        engine::Clock::The().Pass(seconds);
        return;
    }
    for (double left = seconds; left > 1e-9 && !_hasQuit; left -= frame) {
        const std::clock_t begin = std::clock(); // of the processor: others use this machine, too
        engine::FrameLoop::The().Step(std::min(left, frame));
        if (_slow > 0) TellIfSlow(begin);
    }
}

/// From now on names each frame that takes longer, other than at a start or on a journey. The interface gets as ready
/// as for a picture.
void Drive::Slow(Line& line) {
    _slow = line.Number("MILLISECONDS");
}

void Drive::TellIfSlow(std::clock_t begin) {
    engine::Canvases::The().Refresh();
    const double milliseconds = 1e3 * static_cast<double>(std::clock() - begin) / CLOCKS_PER_SEC;
    if (milliseconds < _slow || !GameScene() || game::UISystem::IsCovered()) return;
    const game::Menu* menu = GameScene()->Home().Get<game::UISystem>().TopMostMenu();
    std::printf("%.0f ms at %.1f s%s%s\n", milliseconds, engine::Clock::The().RealNow(), menu ? ", in " : "",
                menu ? menu->Host().Name().c_str() : "");
}

void Drive::Advance(Line& line) {
    const float seconds = line.Number("SECONDS"), frame = line.MaybeNumber().value_or(1.0f / 30);
    if (frame <= 0) line.Fail("FRAME has to be above 0");
    Frames(seconds, frame);
}

void Drive::Pause(Line&) {
    SetPaused(true);
}

void Drive::Resume(Line&) {
    SetPaused(false);
}

void Drive::SetPaused(bool paused) {
    _isPaused = paused;
    engine::AppEvents::The().paused.Raise(paused);
}

void Drive::Focus(Line& line) {
    engine::AppEvents::The().focused.Raise(Switch(line));
}

void Drive::Restart(Line&) {
    _app.reset();
    _app = std::make_unique<game::App>();
}

void Drive::Quit(Line&) {
    engine::AppEvents::The().quitting.Raise();
}

/// Also when the player leaves the game by its own menus.
void Drive::End() {
    _hasQuit = true;
}

// The city

engine::SceneObject* Drive::GameScene() {
    return engine::Scenes::The().Find("Quillan - Game");
}

engine::Container& Drive::PlayedGame(Line& line) {
    const engine::SceneObject* scene = GameScene();
    if (!scene || !IsPlayed(scene->Home())) line.Fail("the game is loading, or waits for a lesson or a message");
    return scene->Home();
}

/// As the cities menu does it, but also to a locked city. Over when the player can play there, and has read what
/// happened meanwhile.
void Drive::Travel(Line& line) {
    const int level = line.Integer("CITY");
    engine::Container& played = PlayedGame(line);
    auto& travel = played.Get<game::TravelService>();
    travel.TravelToCity(level).Detach();
    const auto isOver = [&] { return IsPlayed(played) && !travel.IsTraveling(); }; // it may begin late
    const double end = engine::Clock::The().RealNow() + patience;
    while (!isOver() && engine::Clock::The().RealNow() < end) {
        Frames(1.0 / 30);
        const auto& summary = played.Get<game::WelcomeBackMenu>();
        if (summary.IsVisible() && !summary.IsHiding()) played.Get<game::UISystem>().HideTopMostMenu();
    }
    if (!isOver()) line.Fail("the journey doesn't end");
    const int reached = played.Get<game::CitySystem>().CurrentCity()->Level();
    if (reached != level) line.Fail("the journey ended in city " + std::to_string(reached));
}

/// The next levels of a zone, or all of the whole city and its staff, as if the player had paid for them and waited.
void Drive::Build(Line& line) {
    const std::string id(line.Word("ZONE or everything"));
    if (id == "everything") {
        game::kit::BuildEverything(*PlayedGame(line).Get<game::CitySystem>().CurrentCity());
        return;
    }
    const engine::SceneObject* scene = GameScene(); // also in a lesson
    game::ZoneQuillanController* zone = scene ? scene->Home().Get<game::ZonesSystem>().Find(id) : nullptr;
    const bool isLoading = !scene || game::UISystem::IsCovered();
    if (!zone) line.Fail(isLoading ? "the game is loading, or a message has stopped it" : "there is no zone " + id);
    for (int left = static_cast<int>(line.MaybeNumber().value_or(1)); left > 0; --left) {
        if (zone->IsAtMaxLevel()) line.Fail("nothing more can be built of " + id);
        zone->build.LevelUpInstantly();
    }
}

/// Of somebody's arrest, whatever is still missing for that. It plays while the script goes on.
void Drive::Film(Line& line) {
    PlayedGame(line).Get<game::SpecialCriminalMenuController>().ShowFilm(std::string(line.Word("CRIMINAL")));
}

/// As if the player had collected a card up to a level, or bought somebody of the staff; or all there are, up to their
/// last level. The server knows of the cards, too.
void Drive::Own(Line& line) {
    const std::string id(line.Word("CARD, STAFF or everything"));
    const bool isAll = id == "everything";
    const int level = isAll ? std::numeric_limits<int>::max() : line.Integer("LEVEL");
    engine::Container& played = PlayedGame(line);
    auto& server = played.Get<game::standin::ServerService>().Server();
    auto* account = server.FindAccount(played.Get<game::UserModel>().id_user);
    if (!account) line.Fail("the server doesn't know the player");

    bool isFound = false;
    for (const auto& [card, record] : server.Data().cards) {
        if (!isAll && card != id) continue;
        const bool isKey = card == game::CardsSystem::EVENT_MASTER_KEY_ID;
        account->cards.Set(card, {.id = card,
                                  .templateId = card,
                                  .level = std::min(level, record.maxLevel),
                                  .eventId = isKey ? server.CurrentEvent().id : ""});
        isFound = true;
    }
    server.Keep(*account);
    engine::Read(server.DynamicData(*account), played.Get<game::QuillanGameDynamicModel>());
    played.Get<game::CardsSystem>().Refresh();

    auto& staff = played.Get<game::SpecialWorkersSystem>();
    for (const game::SpecialWorkerModel& worker : staff.SpecialWorkers()) {
        if (!isAll && worker.staticModel.id != id) continue;
        if (level > 0) staff.Hire(worker.staticModel.id);
        isFound = true;
    }
    played.Get<game::ISaveService>().Save();
    if (!isFound) line.Fail("there is neither a card nor staff called " + id);
}

/// The server plans a live event, in seconds from now. As the game hears of it at its start, it starts again.
void Drive::Event(Line& line) {
    const auto now = static_cast<int64_t>(engine::Clock::The().Utc());
    const int start = line.Integer("START"), end = line.Integer("END");
    const std::string event(line.AtEnd() ? "" : line.Word("NAME"));
    if (!event.empty() && !PlayedGame(line).Get<game::QuillanGameStaticModel>().rotatingEvents.Find(event))
        line.Fail("there is no live event " + event);
    game::standin::GameServer::plannedEvent = {now + start, now + end, event};
    engine::AppEvents::The().focused.Raise(false); // so that it is saved
    Restart(line);
}

/// A prize of the live event; for a criminal's last goal, their arrest with its film. Criminals and goals count from 0.
void Drive::Claim(Line& line) {
    const int criminal = line.Integer("CRIMINAL"), goal = line.Integer("GOAL");
    engine::Container& played = PlayedGame(line);
    const auto& events = played.Get<game::RotatingEventsService>();
    if (!events.HasEvent()) line.Fail("there is no live event");
    const auto& goals = events.CurrentEvent()->Goals;
    if (!goals.IsGoalClaimable(criminal, goal)) line.Fail("there is nothing to claim");
    auto& rewards = played.Get<game::RotatingEventsRewardsService>();
    if (goal == goals.GetArrestGoalIndex(criminal))
        rewards.ArrestCriminal(criminal).Detach();
    else
        goals.ClaimGoal(criminal, goal).Detach();
}
