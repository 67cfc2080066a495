#include <cmath>
#include <cstdio>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/window.h"
#include "engine/machine/machine.h"
#include "engine/record/enum_names.h"
#include "engine/reports.h"
#include "engine/scene/scenes.h"
#include "engine/sound/sound.h"
#include "engine/text/localization.h"
#include "framework/text/words.h"
#include "programs/drive/drive.h"
#include "standin/ad_network.h"
#include "standin/game_server.h"
#include "standin/store.h"

/// What a script sees and hears, and in which surroundings it plays.

using engine::Line;

namespace {

void Print(const engine::SceneObject& object, int depth) {
    std::printf("%*s%s\n", depth * 2, "", object.Name().c_str());
    for (const auto& child : object.Children())
        if (child->IsActive()) Print(*child, depth + 1);
}

} // namespace

void Drive::Shot(Line& line) {
    const std::string file(line.Word("FILE.png"));
    Frames(1.0 / 30);
    if (!engine::Window::The().Shot().WritePng(file)) line.Fail("can't write " + file);
}

void Drive::Listen(Line& line) {
    const float seconds = line.Number("SECONDS");
    const std::string file(line.Word("FILE.wav"));
    if (!engine::Mixer::The().OpenFile(file)) line.Fail("can't write " + file);
    Frames(seconds);
    engine::Mixer::The().CloseDevice();
}

void Drive::State(Line& line) {
    std::printf("%s\n", engine::Reports::The().Ask(line.AtEnd() ? "" : line.Word("KEY")).Write().c_str());
}

void Drive::Expect(Line& line) {
    std::string key(line.Word("KEY")), wanted(line.Word("MEMBER or VALUE"));
    const engine::Json report = engine::Reports::The().Ask(key);
    const engine::Json* value = &report;
    if (!line.AtEnd()) {
        value = report.Find(wanted);
        key += " " + std::exchange(wanted, std::string(line.Word("VALUE")));
    }
    const auto* text = value ? value->As<std::string>() : nullptr;
    const std::string found = text ? *text : value ? value->Write() : "missing";
    if (found != wanted) line.Fail(key + " is " + found);
}

void Drive::Tree(Line& line) {
    const engine::SceneObject* top = &engine::Scenes::The().Root();
    if (!line.AtEnd()) {
        const std::string name(line.Word("NAME"));
        top = top->Find(name);
        if (!top) line.Fail("there is no " + name);
    }
    Print(*top, 0);
}

void Drive::Trace(Line& line) {
    const std::string name(line.Word("NAME"));
    engine::log::Trace(name, Switch(line));
}

/// Whose machine has stayed in a state for so long. One that has come to its end has nothing to do.
void Drive::Idle(Line& line) {
    const float seconds = line.Number("SECONDS");
    engine::Scenes::The().Root().Visit(engine::Include::Active, [seconds](const engine::SceneObject& object) {
        const auto* machine = object.Get<engine::Machine>();
        const engine::State* state = machine ? machine->CurrentState() : nullptr;
        if (state && !state->isEnd && machine->StateTime() >= seconds)
            std::printf("%s (%s) %s %.0f s\n", object.Name().c_str(), machine->File()->Name().c_str(),
                        state->name.c_str(), machine->StateTime());
        return false;
    });
}

void Drive::Size(Line& line) {
    const int width = line.Integer("W"), height = line.Integer("H");
    if (width < 1 || height < 1) line.Fail("W and H have to be above 0");
    engine::Window::The().SetSize({width, height});
    engine::Canvases::The().Refresh(); // as a window does before it draws
    Frames(1.0 / 30);
}

void Drive::Language(Line& line) {
    const std::string name = game::ToUpper(line.Word("XX"));
    if (!engine::Localization::The().SwitchLanguage(name)) line.Fail("there is no language " + name);
    Frames(1.0 / 30);
}

/// The clock on the player's wall goes forward to that time; OFFSET is what it adds to universal time, in hours.
void Drive::SetClock(Line& line) {
    constexpr double day = 86400;
    const std::string time(line.Word("HH:MM"));
    int hour = 0, minute = 0;
    if (std::sscanf(time.c_str(), "%d:%d", &hour, &minute) != 2) line.Fail("the time has to be HH:MM");
    auto& clock = engine::Clock::The();
    clock.SetLocalOffset(static_cast<int>(line.Number("OFFSET") * 3600));
    const double now = clock.Utc() + clock.LocalOffset();
    clock.SetUtc(clock.Utc() + std::fmod(hour * 3600 + minute * 60 - std::fmod(now, day) + day, day));
}

/// The reminders that the device will show, by local time.
void Drive::Due(Line&) {
    const engine::Json due = engine::Reports::The().Ask("due");
    for (const auto& [time, text] : *due.As<engine::Json::Object>())
        std::printf("%s  %s\n", time.c_str(), text.As<std::string>()->c_str());
}

/// What goes wrong at the game server from now on, also while the game restarts.
void Drive::ServerCommand(Line& line) {
    using game::standin::ServerFaults;
    constexpr const char* faults = "drop, lose, page, text, broken, refuse or delay";
    const std::string_view key = line.Word(faults);
    if (key == "delay") {
        engine::Web::The().faults.delay = line.Number("SECONDS");
        return;
    }
    const auto kind = engine::EnumValue<ServerFaults::Kind>(key);
    if (!kind || *kind == ServerFaults::None) line.Fail(fmt::format("{} expected, not {}", faults, key));
    const bool isRefused = *kind == ServerFaults::Refuse;
    const int value = line.Integer(isRefused ? "CODE" : "COUNT");
    const std::string command(line.AtEnd() ? "" : line.Word("COMMAND"));
    game::standin::GameServer::faults = {*kind, isRefused ? 1 : value, value, command};
}

/// What becomes of all purchases from now on. With None they fail, and the next start finds no store.
void Drive::Store(Line& line) {
    const auto kind = line.Value<game::standin::StoreOutcome::Kind>("ask, buy, cancel, decline, fail or none");
    const bool isLate = line.Take("late"), isSentTwice = line.Take("twice");
    game::standin::Store::outcome = {kind, isLate, isSentTwice};
}

void Drive::Advert(Line& line) {
    game::standin::AdNetwork::outcome = line.Value<game::standin::AdvertOutcome>("ask, finish, close, fail or none");
}
