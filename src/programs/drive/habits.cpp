#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <set>

#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/frame.h"
#include "engine/reports.h"
#include "engine/scene/scenes.h"
#include "framework/ui/menu/ui_system.h"
#include "game/lessons/tutorial_progress.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"
#include "programs/drive/drive.h"
#include "programs/drive/regular.h"
#include "standin/ad_network.h"

/// Those who play by themselves.

using engine::Line;

namespace {

int Any(int from, int below) {
    return engine::Random::The().Int(from, below);
}

/// Of something on the screen that can be pressed; any place if there is none.
glm::vec2 AnyButton() {
    std::vector<glm::vec2> places;
    engine::Scenes::The().Root().Visit(engine::Include::Active, [&](const engine::SceneObject& object) {
        if (!object.GetRect() || !object.Get<engine::PointerListener>()) return false;
        const engine::Pointers::TapPlace found = engine::Pointers::FindTapPlace(object.Name());
        if (found.trouble.empty()) places.push_back(found.place);
        return false;
    });
    if (places.empty()) return {Any(0, 720), Any(0, 1280)};
    const glm::vec2 pixels = places[static_cast<size_t>(Any(0, static_cast<int>(places.size())))];
    const glm::vec2 place = pixels / engine::Screen::The().Size();
    return {place.x * 720, (1 - place.y) * 1280};
}

/// What somebody does who doesn't know how to play, and how often. PLACE is any on the screen, BUTTON one that can be
/// pressed, TIME up to a second.
std::string AnyHabit() {
    constexpr std::pair<int, const char*> habits[] = {
        {200, "tap BUTTON"},
        {100, "tap PLACE"},
        {50, "finger 0 down BUTTON"},
        {50, "finger 0 down PLACE"},
        {50, "finger 1 down PLACE"},
        {20, "finger 2 down BUTTON"},
        {100, "finger 0 move PLACE"},
        {100, "finger 1 move PLACE"},
        {100, "finger 0 up PLACE"},
        {50, "finger 1 up PLACE"},
        {20, "finger 2 up PLACE"},
        {50, "drag PLACE PLACE TIME"},
        {20, "pinch 3"},
        {20, "pinch -3"},
        {60, "key escape"},
        {30, "key Up"},
        {40, "key Down"},
        {30, "key Left"},
        {30, "key Right"},
        {60, "key Enter"},
        {200, "advance TIME"},
        {20, "advance 5"},
        {5, "advance 3 0.5"},
        {5, "size 360 840"},
        {5, "size 960 1280"},
        {5, "size 1280 720"},
        {2, "language RU"},
        {2, "language JA"},
        {2, "language EN"},
        {10, "focus off\nadvance TIME\nfocus on"},
        {10, "pause\nadvance TIME\nresume"},
        {2, "pause\nadvance 61\nresume"},
        {5, "advert ask"},
        {2, "advert close"},
        {2, "advert fail"},
        {5, "store buy"},
        {2, "store buy late"},
        {2, "store buy twice"},
        {5, "store ask"},
        {2, "advert finish"},
        {5, "server lose 2"},
        {5, "server drop 2"},
        {2, "clock 23:40 9"},
        {2, "clock 07:10 -8"},
        {1, "restart"},
    };
    int all = 0;
    for (const auto& [often, commands] : habits) all += often;
    const std::pair<int, const char*>* habit = habits;
    for (int left = Any(0, all); left >= habit->first; ++habit) left -= habit->first;
    std::string text = habit->second;
    const auto fill = [&text](std::string_view name, const std::function<std::string()>& any) {
        for (size_t at; (at = text.find(name)) != text.npos;) text.replace(at, name.size(), any());
    };
    const auto written = [](glm::vec2 place) { return fmt::format("{:.0f} {:.0f}", place.x, place.y); };
    fill("BUTTON", [&] { return written(AnyButton()); });
    fill("PLACE", [&] { return written({Any(0, 720), Any(0, 1280)}); });
    fill("TIME", [] { return fmt::format("0.{:02}", Any(1, 100)); });
    return text;
}

bool CanTap(const char* name) {
    return engine::Pointers::FindTapPlace(name).trouble.empty();
}

/// Null if there is none.
const char* FirstToTap(std::initializer_list<const char*> names) {
    const auto* first = std::ranges::find_if(names, CanTap);
    return first == names.end() ? nullptr : *first;
}

/// The room where somebody wants to confess; empty if there is none.
std::string FindConfession(engine::Container& game) {
    using Room = game::ZoneInterrogationRoomController;
    const auto* room = game.Get<game::ZonesSystem>().FindFirst<Room>(std::mem_fn(&Room::HasConfession));
    return room ? room->model.id : "";
}

} // namespace

/// Chooses an answer to the question that a prisoner is asked, like somebody who can tell the good one from the bad.
void Drive::Answer(Line& line) {
    const std::string button = AnswerButton(line.Word("Good, Neutral or Bad"));
    if (button.empty()) line.Fail("no prisoner waits for such an answer");
    DoAll("tap " + button);
}

/// Plays the lessons like somebody who does only what the screen asks for, until none runs any more. Whoever is fickle
/// also presses something else once in every step, and often leaves the game then.
void Drive::Follow(Line& line) {
    const double patience = line.Number("PATIENCE"); // seconds in which nothing is asked for
    const bool isFickle = line.Take("fickle");
    const engine::Clock& clock = engine::Clock::The();
    std::set<std::string> seen;
    double lastAsked = clock.RealNow();
    while (!std::exchange(_hasQuit, false)) {
        const std::string chapter = Ask("tutorial", "chapter"), step = chapter + " " + Ask("tutorial", "step");
        // The next lesson may wait until no menu is open, and so may the next word.
        constexpr double idle = 5;
        const std::string asked = chapter.empty() ? "" : Ask("tutorial", "tap");
        const bool isIdle = chapter.empty() || clock.RealNow() - lastAsked > idle;
        const std::string wanted = asked.empty() && isIdle ? "CloseButton" : asked;
        if (chapter.empty() && !seen.empty() && !isFickle) return;
        if (clock.RealNow() - lastAsked > patience) {
            if (chapter.empty() && !seen.empty()) return;
            line.Fail(chapter.empty() ? "no lesson has begun" : "nothing to press in the lesson " + step);
        }
        if (!chapter.empty() && seen.insert(step).second && isFickle) {
            const int mood = Any(0, 3); // stays, leaves, or is thrown out without a save
            std::printf("%6.1f %s, %s after: ", clock.RealNow(), step.c_str(), mood == 0 ? "stays" : "leaves");
            TapAt(ToScreen(AnyButton()));
            Frames(1);
            if (mood == 1) engine::AppEvents::The().focused.Raise(false);
            if (mood > 0) Restart(line);
            continue;
        }
        const engine::Pointers::TapPlace found = FindTapPlace(wanted);
        Frames(0.5); // to see it
        if (wanted.empty() || !found.trouble.empty()) continue;
        std::printf("%6.1f %s: ", clock.RealNow(), step.c_str());
        TapAt(found.place);
        lastAsked = clock.RealNow();
    }
}

/// Also in all later games on this device.
void Drive::Skip(Line& line) {
    if (!line.Take("lessons")) line.Fail("only lessons can be skipped");
    game::TutorialProgressService::CompleteAll();
}

Player::Hands Drive::Hands(double frame) {
    return {.tap = [this](std::string_view name) { return TapIfPossible(name); },
            .wait =
                [this, frame](double seconds) {
                    if (_hasQuit) throw std::runtime_error("the game was left");
                    Frames(seconds, frame);
                }};
}

engine::Container& Drive::EnterGame(Line& line) {
    const double latest = engine::Clock::The().RealNow() + patience;
    do Frames(1);
    while ((!GameScene() || game::UISystem::IsCovered()) && engine::Clock::The().RealNow() < latest);
    if (!GameScene()) line.Fail("the game doesn't begin");
    return GameScene()->Home();
}

/// Plays for money, as somebody who knows how.
void Drive::Play(Line& line) {
    const auto habit = line.Value<Player::Habit>("cheapest or greedy");
    const double minutes = line.Number("MINUTES");
    _player.Play(EnterGame(line), habit, minutes);
}

/// Plays as somebody who comes back every day, and tells what each week was like. A new game begins with a live event.
void Drive::Weeks(Line& line) {
    constexpr double frame = 0.1, day = 86400, eventBegins = 1767312000; // a Friday, 2026-01-02
    constexpr const char* routines = "casual, daily, evening, eager or thrifty";
    const std::string name(line.Word(routines));
    const Regular::Routine* routine = Regular::Find(name);
    if (!routine) line.Fail(fmt::format("{} expected, not {}", routines, name));
    const int visits = 7 * routine->visits, weeks = line.Integer("WEEKS");
    engine::Clock& clock = engine::Clock::The();
    if (!GameScene()) clock.SetUtc(std::max(clock.Utc(), eventBegins)); // an earlier run may have got further
    game::standin::AdNetwork::outcome = game::standin::AdvertOutcome::Finish;
    Regular regular(Hands(frame), *routine);
    const double begin = clock.RealNow();
    for (int visit = 0; visit < weeks * visits; ++visit) {
        if (const double away = begin + visit * day / routine->visits - clock.RealNow(); away > 0) {
            SetPaused(true);
            Frames(away);
            SetPaused(false);
        }
        regular.Visit(EnterGame(line));
        if (visit % visits == visits - 1) regular.TellWeek();
    }
}

/// Plays like somebody who is after a wanted criminal, until they sit in their cell: presses whatever brings them
/// closer, learns from a first bad answer how to question people, and leaves the game for a while when nothing is to be
/// done.
void Drive::Hunt(Line& line) {
    constexpr double patience = 6 * 3600; // seconds
    const std::string criminal(line.Word("CRIMINAL"));
    const char* answer = "Bad";
    const double end = engine::Clock::The().RealNow() + patience;
    while (Ask("wanted", criminal.c_str()) != "arrested") {
        if (engine::Clock::The().RealNow() > end) line.Fail(criminal + " is still free");
        if (CanTap("Answer_1"))
            DoAll(fmt::format("answer {}\nadvance 3", std::exchange(answer, "Good")));
        else if (const char* next = FirstToTap({"ContinueButton", "ClaimButton", "ArrestButton", "Button"}))
            DoAll(fmt::format("tap {}\nadvance 1", next));
        else if (Ask("menus", "top") == "SpecialCriminalMenu")
            DoAll("tap CloseButton\nadvance 60 0.1\npause\nadvance 1800\nresume");
        else if (CanTap("PendingConfessionWidget"))
            DoAll("tap PendingConfessionWidget\nadvance 1\ntap " + FindConfession(PlayedGame(line)) + "\nadvance 2");
        else if (const char* other = FirstToTap({"CloseButton", "Button_missions"}))
            DoAll(fmt::format("tap {}\nadvance 1", other));
        else
            Frames(1);
    }
}

/// Plays like somebody who doesn't know how, and tells what it does. The first error in the log ends it.
void Drive::Fumble(Line& line) {
    const engine::Clock& clock = engine::Clock::The();
    constexpr double patience = 5; // seconds, with a menu that is open and can't be seen
    const double end = clock.RealNow() + line.Number("SECONDS");
    double lastSeen = clock.Now(); // by frames: while the device sleeps nothing appears
    _error.clear();
    while (clock.RealNow() < end && _error.empty()) {
        const std::string commands = std::exchange(_hasQuit, false) ? "restart" : AnyHabit();
        std::printf("%s\n", commands.c_str());
        std::fflush(stdout); // it may be the last thing that this program says
        DoAll(commands);
        const game::Menu* top = GameScene() ? GameScene()->Home().Get<game::UISystem>().TopMostMenu() : nullptr;
        if (!top || top->Host().IsActive())
            lastSeen = clock.Now();
        else if (clock.Now() - lastSeen > patience)
            line.Fail(top->Host().Name() + " is open, and nobody can see it");
    }
    _hasQuit = false;
    if (!_error.empty()) line.Fail(_error);
}
