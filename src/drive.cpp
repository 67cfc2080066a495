/*
 * Runs the game from text commands, so that a script can play, inspect and test it. Each line is
 * looked up by its first word in a table and handed to a method of Drive, which feeds input events
 * to the engine and steps frames on the virtual clock. Larger commands such as hunt, follow and
 * fumble watch the game's reports and the screen and put together smaller ones. They share the
 * running App, the pause and quit flags and the first error of the log. main reads the options and
 * seeds the random numbers before the game is made.
 */
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <iostream>
#include <memory>
#include <set>

#include "crime/wanted/special_criminal_menu.h"
#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/window.h"
#include "engine/frame.h"
#include "engine/input/pointer.h"
#include "engine/machine/machine.h"
#include "engine/reports.h"
#include "engine/scene/scenes.h"
#include "engine/sound/sound.h"
#include "engine/text/content.h"
#include "engine/text/localization.h"
#include "engine/world/camera.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/root/game_system.h"
#include "game/zones/zone_kinds.h"
#include "game/zones/zones_system.h"
#include "kernel/start/app.h"
#include "player.h"
#include "progress/lessons/tutorial_progress.h"
#include "standin/game_server.h"
#include "ui/menu/ui_system.h"

/// Plays the real game without a window, on a virtual clock, from a script or standard input: one command a line.
namespace {

using engine::Line;

// Owns the running game and carries out the commands. A command reads its words from the Line and
// reports trouble with line.Fail, which must not return: the code after it relies on what was
// checked.
class Drive final : public engine::Object {
public:
    Drive() {
        engine::AppEvents::The().quitting.Add(engine::On<&Drive::End>(*this));
        // Only the first error is kept, as later ones are often its consequences. Fumble clears it
        // and stops as soon as it is filled again.
        engine::log::Listen([this](engine::LogLevel level, std::string_view text) {
            if (level == engine::LogLevel::Error && _error.empty()) _error = text;
        });
    }
    // The listener holds a pointer to this object, so it has to go before the object does.
    ~Drive() override { engine::log::Listen({}); }

    // Reads one line at a time, so that commands typed on standard input run at once. A failed
    // command ends the run with 1, unless GO_ON is set in the environment; then the next command
    // follows and the result is 0 all the same. Once the game has been left, no further line is
    // read.
    int Run(std::istream& script, const std::string& name) {
        std::string text;
        for (int number = 1; !_hasQuit && std::getline(script, text); ++number) {
            for (Line& line : engine::ReadLines(name, text, number)) {
                try {
                    Do(line);
                } catch (const std::exception& error) {
                    std::fprintf(stderr, "%s\n  in: %s\n", error.what(), text.c_str());
                    if (!std::getenv("GO_ON")) return 1;
                }
            }
        }
        return 0;
    }

private:
    // The first word of usage is the name that Do compares; the whole text is shown when a command
    // isn't known.
    struct Command {
        const char* usage;
        void (Drive::*run)(Line&);
    };
    static const std::vector<Command>& Commands();

    void Do(Line& line) {
        const std::string verb(line.Word("a command"));
        for (const Command& command : Commands()) {
            // For a usage without a space, such as "pause", find gives npos and substr the whole
            // text, so both kinds compare alike.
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
    void DoAll(const std::string& commands) {
        // These go through the same table as the lines of a script, and a failure in one of them
        // fails the command that asked for it.
        for (Line& command : engine::ReadLines("drive", commands)) Do(command);
    }

    // Time

    static constexpr double patience = 60; // seconds, with the game's scenes

    // Lets time pass. A paused game gets the whole time at once and no frame. Otherwise it is cut
    // into frames, the last one shorter: 0.05 seconds at 1/30 make one frame of 0.033 and one of
    // 0.017. The limit of 1e-9 keeps a rounding remainder from costing an extra frame. Leaving the
    // game stops it early.
    void Frames(double seconds, double frame = 1.0 / 30) {
        if (_isPaused) {
            engine::Clock::The().Pass(seconds);
            return;
        }
        for (double left = seconds; left > 1e-9 && !_hasQuit; left -= frame)
            engine::FrameLoop::The().Step(std::min(left, frame));
    }
    void Advance(Line& line) {
        const float seconds = line.Number("SECONDS"), frame = line.MaybeNumber().value_or(1.0f / 30);
        // With a frame of 0 or less the time left in Frames would never shrink.
        if (frame <= 0) line.Fail("FRAME has to be above 0");
        Frames(seconds, frame);
    }
    void Pause(Line&) { SetPaused(true); }
    void Resume(Line&) { SetPaused(false); }
    // Frames goes by the flag, the game by the event; both have to change together.
    void SetPaused(bool paused) {
        _isPaused = paused;
        engine::AppEvents::The().paused.Raise(paused);
    }
    void Focus(Line& line) { engine::AppEvents::The().focused.Raise(Switch(line)); }
    void Restart(Line&) {
        // The old game is destroyed before the new one is made. With the assignment alone both
        // would exist for a moment, as the right side is built first.
        _app.reset();
        _app = std::make_unique<game::App>();
    }
    /// As the cities menu does it, but also to a locked city. Over when the player can play there.
    void Travel(Line& line) {
        const int level = line.Integer("CITY");
        engine::Container& played = PlayedGame(line);
        played.Get<game::TravelService>().TravelToCity(level).Detach();
        // Measured on the virtual clock, so the minute is counted in game time and costs only as
        // long as its frames take to compute. The city is compared afterwards, because being able
        // to play again doesn't tell where.
        const double end = engine::Clock::The().RealNow() + patience;
        while (!IsPlayed(played) && engine::Clock::The().RealNow() < end) Frames(1.0 / 30);
        if (!IsPlayed(played)) line.Fail("the journey doesn't end");
        const int reached = played.Get<game::CitySystem>().CurrentCity()->Level();
        if (reached != level) line.Fail("it ended in city " + std::to_string(reached));
    }
    static engine::SceneObject* GameScene() { return engine::Scenes::The().Find("Quillan - Game"); }
    // The container of the game scene, from which commands get the game's services. Fails while
    // the scene is missing, still starting or covered, so callers need no check of their own.
    static engine::Container& PlayedGame(Line& line) {
        const engine::SceneObject* scene = GameScene();
        if (!scene || !IsPlayed(scene->Home())) line.Fail("the game isn't played yet");
        return scene->Home();
    }
    static bool IsPlayed(engine::Container& scene) {
        return scene.Get<game::GameSystem>().IsPlaying() && !game::UISystem::IsCovered();
    }
    /// The next levels of a zone, or all of the whole city and its staff, as if the player had paid for them and waited.
    void Build(Line& line) {
        const std::string id(line.Word("ZONE or everything"));
        if (id == "everything") {
            // Three passes: all zones to their top level, then the staff of all zones, then the
            // districts.
            game::CityController& city = *PlayedGame(line).Get<game::CitySystem>().CurrentCity();
            for (game::ZoneQuillanController* zone : city.zones.Zones())
                while (!zone->IsAtMaxLevel()) zone->build.LevelUpInstantly();
            for (game::ZoneQuillanController* zone : city.zones.Zones())
                while (zone->workers.CanHireWorkers()) zone->workers.HireWorkers();
            for (const auto& district : city.districts.Districts())
                while (!district->model.IsAtMaxLevel()) district->LevelUp();
            return;
        }
        const engine::SceneObject* scene = GameScene();
        game::ZoneQuillanController* zone = scene ? scene->Home().Get<game::ZonesSystem>().Find(id) : nullptr;
        // Without a number it is one level. If 3 are wanted and the zone has two left, both are
        // built and the third fails; what is built stays. An unknown zone is noticed here too,
        // with the same message.
        for (int left = static_cast<int>(line.MaybeNumber().value_or(1)); left > 0; --left) {
            if (!zone || zone->IsAtMaxLevel()) line.Fail("nothing more can be built of " + id);
            zone->build.LevelUpInstantly();
        }
    }
    /// Of somebody's arrest, whatever is still missing for that. It plays while the script goes on.
    void Film(Line& line) {
        PlayedGame(line).Get<game::SpecialCriminalMenuController>().ShowFilm(std::string(line.Word("CRIMINAL")));
    }
    void Quit(Line&) { engine::AppEvents::The().quitting.Raise(); }
    /// Also when the player leaves the game by its own menus.
    void End() { _hasQuit = true; }

    // Input. Scripts give places in the 720 x 1280 reference, from the upper left.

    static glm::vec2 ToScreen(glm::vec2 place) {
        // Scripts count y downwards, the screen upwards, hence the 1 - y. On a screen of 1080 x
        // 1920 the place 360 320 becomes 540 1440. AnyButton does the reverse.
        const glm::vec2 screen = engine::Screen::The().Size();
        return glm::vec2(place.x / 720, 1 - place.y / 1280) * screen;
    }
    static glm::vec2 Place(Line& line) {
        const float x = line.Number("X");
        return ToScreen({x, line.Number("Y")});
    }
    static void Touch(engine::InputEvent::Kind kind, glm::vec2 position) {
        engine::Input::The().Add({.kind = kind, .position = position});
    }
    /// Says what it touches: an element of the interface, or somebody or something in the world.
    void Tap(Line& line) {
        // A number in front means a place, taken as it is, whatever lies there. A name is searched
        // for, and it fails with the reason if it can't be pressed.
        if (const auto x = line.MaybeNumber()) return TapAt(ToScreen({*x, line.Number("Y")}));
        const engine::Pointers::TapPlace found = FindTapPlace(line.Word("NAME or X"));
        if (!found.trouble.empty()) line.Fail(found.trouble);
        TapAt(found.place);
    }
    void TapAt(glm::vec2 position) {
        // Told before the press, since the press may remove or cover what was there.
        std::printf("%s\n", Under(position).c_str());
        Press(position);
    }
    // Down and up are 0.05 seconds apart, which is two frames, so the game sees the finger held
    // before it is lifted. The second wait lets it react before the next command looks at the
    // screen.
    void Press(glm::vec2 position) {
        using Kind = engine::InputEvent::Kind;
        Touch(Kind::Down, position);
        Frames(0.05);
        Touch(Kind::Up, position);
        Frames(0.05);
    }
    /// Of an element of the interface, or else of something in the world.
    static engine::Pointers::TapPlace FindTapPlace(std::string_view name) {
        // The interface goes first. The world is tried only if that fails and the name belongs to
        // something without a rectangle; a button that is hidden or covered keeps its own trouble
        // as the answer. An empty trouble means that the place can be used.
        engine::Pointers::TapPlace found = engine::Pointers::FindTapPlace(name);
        const engine::SceneObject* thing = engine::Scenes::The().Root().Find(name);
        if (found.trouble.empty() || !thing || thing->GetRect()) return found;
        // Aims 0.6 above the thing's position instead of at the position itself.
        const glm::vec3 middle = thing->WorldPosition() + glm::vec3(0, 0.6f, 0);
        const auto place = engine::Camera::Main() ? engine::Camera::Main()->ScreenPoint(middle) : std::nullopt;
        const glm::vec2 screen = engine::Screen::The().Size();
        if (!place || glm::any(glm::lessThan(*place, glm::vec2(0))) || glm::any(glm::greaterThan(*place, screen)))
            return {{}, std::string(name) + " is outside the screen"};
        // An element of the interface there would get the tap instead. Other things of the world
        // that stand in front are not looked for.
        if (const auto* cover = engine::Canvases::The().ObjectAt(*place))
            return {{}, std::string(name) + " is covered by " + cover->Path()};
        return {*place, {}};
    }
    static std::string Under(const glm::vec2& position) {
        // Same order as for a tap by name: the interface lies over the world, so a ray is cast
        // only where no element is.
        if (const engine::SceneObject* element = engine::Canvases::The().ObjectAt(position)) return element->Path();
        if (!engine::Camera::Main()) return "nothing";
        const auto hit = engine::Collider::Cast(engine::Camera::Main()->RayThrough(position));
        if (!hit) return "nothing";
        const engine::SceneObject& thing = hit->collider->Host();
        const auto* view = thing.Get<engine::ModelView>();
        return view ? thing.Name() + " (" + view->ModelName() + ")" : thing.Name();
    }
    /// To the question that a prisoner is asked, as somebody who reads well.
    void Answer(Line& line) {
        const engine::Json kind(line.Word("Good, Neutral or Bad"));
        engine::Json confession = engine::Reports::The().Ask("confession");
        const auto* answers = confession["answers"].As<engine::Json::Array>();
        // The buttons are numbered from 1 and the answers from 0. If the report lists Bad, Good,
        // Neutral, then "answer Good" finds place 1 and taps Answer_2. A place equal to the size
        // means that the answer isn't among them.
        const auto place = answers ? std::ranges::find(*answers, kind) - answers->begin() : 0;
        if (!answers || place == std::ssize(*answers)) line.Fail("there is no such answer now");
        DoAll(fmt::format("tap Answer_{}", place + 1));
    }
    /// Plays like somebody who is after a wanted criminal, until they sit in their cell: presses whatever brings them closer,
    /// learns from a first bad answer how to question people, and leaves the game for a while when nothing is to be done.
    void Hunt(Line& line) {
        // Hides the minute of the class: a hunt may take six hours of game time.
        constexpr double patience = 6 * 3600; // seconds
        const std::string criminal(line.Word("CRIMINAL"));
        // Only the first question gets this answer; the exchange below puts Good in its place for
        // all later ones.
        const char* answer = "Bad";
        const double end = engine::Clock::The().RealNow() + patience;
        while (engine::Reports::The().Ask("wanted")[criminal] != engine::Json("arrested")) {
            if (engine::Clock::The().RealNow() > end) line.Fail(criminal + " is still free");
            // The order of the branches is the order of importance, and one of them runs in each
            // round. An open question comes first, then buttons that bring things forward. The
            // menu of the criminals is closed only when none of those can be pressed; then a
            // minute is played in coarse frames of 0.1 and half an hour passes in a pause. If
            // nothing at all fits, a second goes by, so that the limit above is reached in the
            // end.
            if (CanTap("Answer_1"))
                DoAll(fmt::format("answer {}\nadvance 3", std::exchange(answer, "Good")));
            else if (const char* next = FirstToTap({"ContinueButton", "ClaimButton", "ArrestButton", "Button"}))
                DoAll(fmt::format("tap {}\nadvance 1", next));
            else if (engine::Reports::The().Ask("menus")["top"] == engine::Json("SpecialCriminalMenu"))
                DoAll("tap CloseButton\nadvance 60 0.1\npause\nadvance 1800\nresume");
            else if (CanTap("PendingConfessionWidget"))
                DoAll("tap PendingConfessionWidget\nadvance 1\ntap " + FindConfession(line) + "\nadvance 2");
            else if (const char* other = FirstToTap({"CloseButton", "Button_missions"}))
                DoAll(fmt::format("tap {}\nadvance 1", other));
            else
                Frames(1);
        }
    }
    /// Null if there is none.
    static const char* FirstToTap(std::initializer_list<const char*> names) {
        // The order of the names decides when several can be pressed. What is returned points to
        // the caller's literal, not into the list, so it stays valid.
        const auto* first = std::ranges::find_if(names, CanTap);
        return first == names.end() ? nullptr : *first;
    }
    // Asks the interface only, unlike FindTapPlace, so names of things in the world don't count
    // here.
    static bool CanTap(const char* name) { return engine::Pointers::FindTapPlace(name).trouble.empty(); }
    /// The room where somebody wants to make one.
    static std::string FindConfession(Line& line) {
        using Room = game::ZoneInterrogationRoomController;
        // The id of the room serves as the name that Hunt then taps in the world.
        const auto* room = PlayedGame(line).Get<game::ZonesSystem>().FindFirst<Room>(std::mem_fn(&Room::HasConfession));
        return room ? room->model.id : "";
    }
    /// Plays the lessons like somebody who does only what the screen asks for, until none runs any more. Whoever is fickle
    /// also presses something else once in every step, and often leaves the game then.
    void Follow(Line& line) {
        // How long nothing may be pressed before it gives up, not how long the lessons may take;
        // each press on what was asked for starts it anew.
        const double patience = line.Number("SECONDS");
        const bool isFickle = line.Take("fickle");
        const engine::Clock& clock = engine::Clock::The();
        // Each step that has come up, as chapter and step. While it is empty no lesson has run
        // yet, and an empty chapter doesn't mean the end.
        std::set<std::string> seen;
        double lastAsked = clock.RealNow();
        // Leaving the game ends the lessons but not the script: the flag is cleared as it is read,
        // so Run goes on with the next line.
        while (!std::exchange(_hasQuit, false)) {
            const std::string chapter = Lesson("chapter"), step = chapter + " " + Lesson("step");
            // The next lesson may wait until no menu is open.
            const std::string wanted = chapter.empty() ? "CloseButton" : Lesson("tap");
            // Whoever is fickle doesn't stop here, as after a restart there may be no chapter for
            // a while. For them the end is an empty chapter that lasts as long as the patience.
            if (chapter.empty() && !seen.empty() && !isFickle) return;
            if (clock.RealNow() - lastAsked > patience) {
                if (chapter.empty() && !seen.empty()) return;
                line.Fail("nothing is asked for in " + step);
            }
            // The insert stands before isFickle on purpose: steps have to be recorded for
            // everybody, since the checks above ask whether any have been seen. It is true only
            // the first time, so each step is disturbed once.
            if (!chapter.empty() && seen.insert(step).second && isFickle) {
                const int mood = Any(0, 3); // stays, leaves, or is thrown out without a save
                std::printf("%6.1f %s, %s after: ", clock.RealNow(), step.c_str(), mood == 0 ? "stays" : "leaves");
                TapAt(ToScreen(AnyButton()));
                Frames(1);
                // Only mood 1 tells the game that it loses the focus before it is destroyed; mood
                // 2 goes straight to the restart.
                if (mood == 1) engine::AppEvents::The().focused.Raise(false);
                if (mood > 0) Restart(line);
                continue;
            }
            const engine::Pointers::TapPlace found = FindTapPlace(wanted);
            Frames(0.5); // to see it
            // The half second has passed by now, so waiting for something to appear uses up
            // patience and can't go on forever.
            if (wanted.empty() || !found.trouble.empty()) continue;
            std::printf("%6.1f %s: ", clock.RealNow(), step.c_str());
            TapAt(found.place);
            lastAsked = clock.RealNow();
        }
    }
    static std::string Lesson(const char* key) {
        // A member that is missing or isn't text gives an empty string, which Follow takes as no
        // lesson or nothing to tap.
        engine::Json lesson = engine::Reports::The().Ask("tutorial");
        const auto* text = lesson[key].As<std::string>();
        return text ? *text : "";
    }
    /// Plays for money, as somebody who knows how.
    void Play(Line& line) {
        const auto habit = engine::EnumValue<Player::Habit>(line.Word("cheapest or greedy"));
        if (!habit) line.Fail("cheapest or greedy is missing");
        const double minutes = line.Number("MINUTES"), latest = engine::Clock::The().RealNow() + patience;
        // Waits at least a second and at most about a minute for a scene that isn't covered. Only
        // a missing scene is a failure; if the time runs out while it is covered, the play begins
        // anyway.
        do Frames(1); // whoever comes back may find the game starting anew
        while ((!GameScene() || game::UISystem::IsCovered()) && engine::Clock::The().RealNow() < latest);
        if (!GameScene()) line.Fail("the game doesn't begin");
        _player.Play(GameScene()->Home(), *habit, minutes);
    }
    // For the Player, who tries names without knowing whether they are there. It presses without
    // printing and returns whether there was something to press.
    bool TapIfPossible(std::string_view name) {
        const engine::Pointers::TapPlace found = FindTapPlace(name);
        if (found.trouble.empty()) Press(found.place);
        return found.trouble.empty();
    }
    /// Also in all later games on this device.
    void Skip(Line& line) {
        if (!line.Take("lessons")) line.Fail("only lessons can be skipped");
        game::TutorialProgressService::CompleteAll();
    }
    void Drag(Line& line) {
        using Kind = engine::InputEvent::Kind;
        const glm::vec2 from = Place(line), to = Place(line);
        const float seconds = line.Number("SECONDS");
        // Thirty moves a second, but at least two: 0.5 seconds make 15 moves, 0.01 seconds make 2.
        // The time passes before each move, and the last one lands exactly on the end.
        const int steps = std::max(2, static_cast<int>(seconds * 30));
        Touch(Kind::Down, from);
        for (int i = 1; i <= steps; ++i) {
            Frames(seconds / static_cast<float>(steps));
            Touch(Kind::Move, glm::mix(from, to, static_cast<float>(i) / static_cast<float>(steps)));
        }
        // The finger rests at the end for a frame before it is lifted, so the last move and the
        // release don't fall into the same one.
        Frames(1.0 / 30);
        Touch(Kind::Up, to);
        Frames(1.0 / 30);
    }
    void Pinch(Line& line) {
        // Sent as a single turn of the wheel in the middle of the screen, not as two fingers.
        engine::Input::The().Add({.kind = engine::InputEvent::Kind::Wheel,
                                  .position = engine::Screen::The().Size() * 0.5f,
                                  .wheel = line.Number("DELTA")});
        Frames(1.0 / 30);
    }
    void Finger(Line& line) {
        using Kind = engine::InputEvent::Kind;
        const int finger = line.Integer("NUMBER");
        // Move is also what is left when neither down nor up is found, so the next line insists on
        // the word. A finger stays down until a later command lifts it, which lets scripts mix
        // several fingers.
        const Kind kind = line.Take("down") ? Kind::Down : line.Take("up") ? Kind::Up : Kind::Move;
        if (kind == Kind::Move && !line.Take("move")) line.Fail("down, move or up is missing");
        engine::Input::The().Add({.kind = kind, .position = Place(line), .finger = finger});
        Frames(1.0 / 30);
    }
    void PressKey(Line& line) {
        if (!line.Take("escape")) line.Fail("only the key escape is known");
        engine::Input::The().Press(engine::Key::Escape);
        Frames(1.0 / 30);
    }

    /// Plays like somebody who doesn't know how, and tells what it does. The first error in the log ends it.
    void Fumble(Line& line) {
        const engine::Clock& clock = engine::Clock::The();
        const double end = clock.RealNow() + line.Number("SECONDS");
        // An error from before doesn't count; only what this command stirs up shall end it.
        _error.clear();
        while (clock.RealNow() < end && _error.empty()) {
            // Once the game has been left, Frames steps nothing more, so the next command is a
            // restart, and the flag is cleared for it.
            const std::string commands = std::exchange(_hasQuit, false) ? "restart" : AnyHabit();
            std::printf("%s\n", commands.c_str());
            std::fflush(stdout); // it may be the last thing that this program says
            DoAll(commands);
        }
        // The last command may have left the game; without this Run would stop reading the script.
        _hasQuit = false;
        if (!_error.empty()) line.Fail(_error);
    }
    static std::string AnyHabit();
    /// Of something on the screen that can be pressed; any place if there is none.
    static glm::vec2 AnyButton() {
        std::vector<glm::vec2> places;
        engine::Scenes::The().Root().Visit(engine::Include::Active, [&](const engine::SceneObject& object) {
            if (!object.GetRect() || !object.Get<engine::PointerListener>()) return false;
            // Looked up by name, as a tap would do it, so hidden and covered buttons drop out.
            const engine::Pointers::TapPlace found = engine::Pointers::FindTapPlace(object.Name());
            if (found.trouble.empty()) places.push_back(found.place);
            return false;
        });
        if (places.empty()) return {Any(0, 720), Any(0, 1280)};
        // Any leaves out its upper bound, so the index is at most one less than the size.
        const glm::vec2 pixels = places[static_cast<size_t>(Any(0, static_cast<int>(places.size())))];
        // Back from pixels to the places of the scripts: on a screen of 1080 x 1920, 540 1440
        // becomes 360 320. The result can be written into a command, and ToScreen turns it round
        // again.
        const glm::vec2 place = pixels / engine::Screen::The().Size();
        return {place.x * 720, (1 - place.y) * 1280};
    }
    // From is included, below is not. The index in AnyButton and the walk in AnyHabit rely on that
    // to stay inside their lists.
    static int Any(int from, int below) { return engine::Random::The().Int(from, below); }

    // Looking

    void Shot(Line& line) {
        const std::string file(line.Word("FILE.png"));
        // One more frame, so that the picture shows what the commands before it have changed.
        Frames(1.0 / 30);
        if (!engine::Window::The().Shot().WritePng(file)) line.Fail("can't write " + file);
    }
    void Listen(Line& line) {
        const float seconds = line.Number("SECONDS");
        const std::string file(line.Word("FILE.wav"));
        // The file is open only while Frames runs below, so it covers just these seconds of the
        // game's time.
        if (!engine::Mixer::The().OpenFile(file)) line.Fail("can't write " + file);
        Frames(seconds);
        engine::Mixer::The().CloseDevice();
    }
    void Size(Line& line) {
        const int width = line.Integer("W"), height = line.Integer("H");
        if (width < 1 || height < 1) line.Fail("W and H have to be above 0");
        engine::Window::The().SetSize({width, height});
        engine::Canvases::The().Refresh(); // as a window does before it draws
        Frames(1.0 / 30);
    }
    void State(Line& line) {
        std::printf("%s\n", engine::Reports::The().Ask(line.AtEnd() ? "" : line.Word("KEY")).Write().c_str());
    }
    void Expect(Line& line) {
        // With two words the second is the value for the whole report. If a third follows, the
        // second was a member: it is looked up first, then joins the key for the message, and the
        // third takes its place as the value.
        std::string key(line.Word("KEY")), wanted(line.Word("MEMBER or VALUE"));
        const engine::Json report = engine::Reports::The().Ask(key);
        const engine::Json* value = &report;
        if (!line.AtEnd()) {
            value = report.Find(wanted);
            key += " " + std::exchange(wanted, std::string(line.Word("VALUE")));
        }
        const auto* text = value ? value->As<std::string>() : nullptr;
        // Text is compared without quotes, everything else as it is written in JSON. A member that
        // isn't there reads as missing, so "expect KEY MEMBER missing" checks that it is absent.
        const std::string found = text ? *text : value ? value->Write() : "missing";
        if (found != wanted) line.Fail(key + " is " + found);
    }
    void Tree(Line& line) {
        const engine::SceneObject* top = &engine::Scenes::The().Root();
        if (!line.AtEnd()) {
            const std::string name(line.Word("NAME"));
            top = top->Find(name);
            if (!top) line.Fail("there is no " + name);
        }
        Print(*top, 0);
    }
    // Children that are inactive are left out with all that is below them. The object it starts
    // from is printed in any case.
    static void Print(const engine::SceneObject& object, int depth) {
        std::printf("%*s%s\n", depth * 2, "", object.Name().c_str());
        for (const auto& child : object.Children())
            if (child->IsActive()) Print(*child, depth + 1);
    }
    void Trace(Line& line) {
        const std::string name(line.Word("NAME"));
        engine::log::Trace(name, Switch(line));
    }
    /// Whose machine has stayed in a state for so long. One that has come to its end has nothing to do.
    void Idle(Line& line) {
        const float seconds = line.Number("SECONDS");
        engine::Scenes::The().Root().Visit(engine::Include::Active, [seconds](const engine::SceneObject& object) {
            const auto* machine = object.Get<engine::Machine>();
            const engine::State* state = machine ? machine->CurrentState() : nullptr;
            // A machine without a current state is passed over, as is one in an end state.
            if (state && !state->isEnd && machine->StateTime() >= seconds)
                std::printf("%s (%s) %s %.0f s\n", object.Name().c_str(), machine->File()->Name().c_str(),
                            state->name.c_str(), machine->StateTime());
            return false;
        });
    }
    void Language(Line& line) {
        const std::string name(line.Word("XX"));
        const auto code = engine::EnumValue<engine::LanguageCode>(name);
        if (!code || !engine::Localization::The().SwitchLanguage(*code)) line.Fail("there is no language " + name);
        Frames(1.0 / 30);
    }

    /// What goes wrong at the game server from now on, also while the game restarts.
    void ServerCommand(Line& line) {
        using game::standin::ServerFaults;
        constexpr std::pair<std::string_view, ServerFaults::Kind> kinds[] = {{"drop", ServerFaults::Drop},
                                                                             {"page", ServerFaults::Page},
                                                                             {"text", ServerFaults::Text},
                                                                             {"broken", ServerFaults::Broken},
                                                                             {"refuse", ServerFaults::Refuse}};
        const std::string_view key = line.Word("KEY");
        if (key == "delay") {
            // Kept apart from the other faults, so a delay can be combined with one of them and
            // stays when that one is replaced.
            engine::Web::The().faults.delay = line.Number("SECONDS");
            return;
        }
        const auto kind = std::ranges::find(kinds, key, &std::pair<std::string_view, ServerFaults::Kind>::first);
        if (kind == std::end(kinds)) line.Fail("the server can't " + std::string(key));
        const int value = line.Integer("VALUE");
        const bool isRefused = kind->second == ServerFaults::Refuse;
        // Replaces the fault set before. For refuse the number is the code and it happens once:
        // "server refuse 500" gives a count of 1 and the value 500. For the others the number is
        // the count: "server drop 3" gives 3.
        game::standin::GameServer::faults = {kind->second, isRefused ? 1 : value, value};
    }

    static bool Switch(Line& line) {
        // Exactly one of the two words has to be there; a command can't leave it out and get a
        // default.
        if (line.Take("on")) return true;
        if (!line.Take("off")) line.Fail("on or off is missing");
        return false;
    }

    std::string _error; // the first one in the log
    std::unique_ptr<game::App> _app = std::make_unique<game::App>();
    // Set by pause and resume; while it holds, Frames moves the clock without stepping the game.
    bool _isPaused = false;
    // Set by the engine's quitting event. Frames and Run stop at it; Follow and Fumble clear it,
    // so that the script survives them.
    bool _hasQuit = false;
    // The Player acts only through these two calls. After a quit Frames would return at once
    // without any time passing, and a player who waits for something would wait forever; so wait
    // throws, and the command fails in Run.
    Player _player{{.tap = [this](std::string_view name) { return TapIfPossible(name); },
                    .wait = [this](double seconds) {
                        if (_hasQuit) throw std::runtime_error("the game was left");
                        Frames(seconds);
                    }}};
};

// A new command needs a row here and a method that takes a Line. Do takes the first row whose name
// fits, so names have to differ.
const std::vector<Drive::Command>& Drive::Commands() {
    static const std::vector<Command> commands = {
        {"advance SECONDS [FRAME]", &Drive::Advance},
        {"tap NAME | X Y", &Drive::Tap},
        {"answer Good|Neutral|Bad", &Drive::Answer},
        {"follow SECONDS [fickle]", &Drive::Follow},
        {"hunt CRIMINAL", &Drive::Hunt},
        {"play cheapest|greedy MINUTES", &Drive::Play},
        {"skip lessons", &Drive::Skip},
        {"drag X1 Y1 X2 Y2 SECONDS", &Drive::Drag},
        {"pinch DELTA", &Drive::Pinch},
        {"finger NUMBER down|move|up X Y", &Drive::Finger},
        {"key escape", &Drive::PressKey},
        {"shot FILE.png", &Drive::Shot},
        {"listen SECONDS FILE.wav", &Drive::Listen},
        {"size W H", &Drive::Size},
        {"language XX", &Drive::Language},
        {"state [KEY]", &Drive::State},
        {"expect KEY [MEMBER] VALUE", &Drive::Expect},
        {"tree [NAME]", &Drive::Tree},
        {"travel CITY", &Drive::Travel},
        {"build everything | ZONE [LEVELS]", &Drive::Build},
        {"film CRIMINAL", &Drive::Film},
        {"trace NAME on|off", &Drive::Trace},
        {"idle SECONDS", &Drive::Idle},
        {"server drop|page|text|broken COUNT | refuse CODE | delay SECONDS", &Drive::ServerCommand},
        {"pause", &Drive::Pause},
        {"resume", &Drive::Resume},
        {"focus on|off", &Drive::Focus},
        {"restart", &Drive::Restart},
        {"fumble SECONDS", &Drive::Fumble},
        {"quit", &Drive::Quit},
    };
    return commands;
}

/// What somebody does who doesn't know how to play, and how often. PLACE is any on the screen, BUTTON one that can be
/// pressed, TIME up to a second.
std::string Drive::AnyHabit() {
    // The numbers are weights, not percentages. They add up to 1259, so a tap on a button comes up
    // 200 times in 1259 and a restart once. Changing a row also changes what a given seed leads
    // to.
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
        {1, "restart"},
    };
    int all = 0;
    for (const auto& [often, commands] : habits) all += often;
    const std::pair<int, const char*>* habit = habits;
    // Walks down the rows and takes off their weights until the rest fits into one. A draw of 250
    // leaves 50 after the first row, which is below the 100 of the second: "tap PLACE". The draw
    // is less than the sum, so it stops before the end of the list.
    for (int left = Any(0, all); left >= habit->first; ++habit) left -= habit->first;
    std::string text = habit->second;
    const auto fill = [&text](std::string_view name, const std::function<std::string()>& any) {
        // Asks anew for each place it fills, so "drag PLACE PLACE TIME" gets two different ends.
        // What is put in are digits, so the search comes to an end.
        for (size_t at; (at = text.find(name)) != text.npos;) text.replace(at, name.size(), any());
    };
    const auto written = [](glm::vec2 place) { return fmt::format("{:.0f} {:.0f}", place.x, place.y); };
    // The scene is searched for buttons only if the chosen text has the word BUTTON in it.
    fill("BUTTON", [&] { return written(AnyButton()); });
    fill("PLACE", [&] { return written({Any(0, 720), Any(0, 1280)}); });
    // From 0.01 to 0.99. The two digits matter: 5 has to become 0.05, not 0.5.
    fill("TIME", [] { return fmt::format("0.{:02}", Any(1, 100)); });
    return text;
}

int Usage() {
    // The result 2 tells a wrong call or an unreadable script from 1, a script that failed.
    std::fprintf(stderr, "usage: drive [--data FOLDER] [--save FOLDER] [--locale xx_XX] [--seed N] [SCRIPT]\n");
    return 2;
}

} // namespace

int main(int argc, char** argv) {
    setenv("LANG", "en_US.UTF-8", 1); // a script gives the same on every machine
    std::string script;
    uint64_t seed = 1;
    for (int i = 1; i < argc; ++i) {
        const std::string_view option = argv[i];
        // An option at the very end has no value; it then falls through to the branch for unknown
        // options and shows the usage. So does a second script.
        const bool hasValue = i + 1 < argc;
        if (option == "--data" && hasValue) {
            engine::SetDataFolder(argv[++i]);
        } else if (option == "--save" && hasValue) {
            engine::SetSaveFolder(argv[++i]);
        } else if (option == "--locale" && hasValue) {
            setenv("LANG", argv[++i], 1); // the device's language, also after a restart
        } else if (option == "--seed" && hasValue) {
            seed = std::strtoull(argv[++i], nullptr, 10);
        } else if (option.starts_with("--") || !script.empty()) {
            return Usage();
        } else {
            script = option;
        }
    }
    // Before the game is made, so that whatever it draws while starting follows from the seed too.
    // Without --seed it is 1, and a fumble can be repeated.
    engine::Random::The().Seed(seed);
    std::ifstream file(script);
    if (!script.empty() && !file) {
        std::fprintf(stderr, "can't read %s\n", script.c_str());
        return 2;
    }
    // Stays 1 if an exception gets past Run, for instance while the game is being made.
    int result = 1;
    try {
        // Lives only inside the try, so the game is gone before the output is flushed and the
        // result returned.
        Drive drive;
        result = drive.Run(script.empty() ? std::cin : file, script.empty() ? "input" : script);
    } catch (const std::exception& error) {
        engine::log::Error("{}", error.what());
    }
    std::fflush(stdout);
    return result;
}
