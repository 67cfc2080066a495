// How much a frame with walking people costs, against a yardstick: a plain loop of this file that moves as many,
// samples their clips key by key and fills the buffer that is drawn from. The engine's own walkers cost less than that,
// but no change of engine or game changes the yardstick. First people who only walk, then residents, who live by their
// machines, find their ways and keep clear of each other. 250 are held against the yardstick, and each of 1,250 may
// cost little more than one of those. A busy machine takes the processor's cache from them at times, so a failed
// measurement is repeated. What 2,500 cost is only printed. Last, what all cards and all hired staff cost a station in
// which everything is built. No picture is drawn. It ends with an error when a limit is passed.

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <glm/gtc/matrix_access.hpp>

#include "engine/base/random.h"
#include "engine/scene/scenes.h"
#include "engine/world/camera.h"
#include "engine/world/scenery.h"
#include "game/cards/cards_system.h"
#include "game/city/city_system.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/money/hourly_balance.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/special_workers/special_workers_system.h"
#include "kit/editor/cheats.h"
#include "running_game.h"
#include "timing.h"

using namespace engine;

static size_t allocations = 0;
void* operator new(size_t size) {
    ++allocations;
    return std::malloc(size);
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}

namespace {

constexpr float seconds = 1.0f / 60;

/// Everybody walks to and fro on a line of their own.
struct Path {
    glm::vec3 from, way;
    float length, speed;

    static Path Any() {
        Random& chance = Random::The();
        const float angle = chance.Float(0, 6.28f);
        return {{chance.Float(-30, 30), 0, chance.Float(-30, 30)},
                {std::sin(angle), 0, std::cos(angle)},
                chance.Float(5, 15),
                chance.Float(1.6f, 3)};
    }
};

/// Where somebody is on the path, and which way they go.
struct Walker {
    explicit Walker(const Path& path) : path(path) {}

    void Walk() {
        done += path.speed * seconds;
        if (done < path.length) return;
        done = 0;
        path.from += path.way * path.length;
        path.way = -path.way;
        hasTurned = true;
    }
    glm::vec3 Place() const { return path.from + path.way * done; }
    glm::quat Turn() const { return glm::angleAxis(std::atan2(path.way.x, path.way.z), glm::vec3(0, 1, 0)); }

    Path path;
    float done = 0;
    bool hasTurned = true;
};

class Crowd final : public Component {
public:
    std::vector<std::pair<Walker, SceneObject*>> walkers;

    void OnUpdate() override {
        for (auto& [walker, object] : walkers) {
            walker.Walk();
            object->SetPosition(walker.Place());
            if (std::exchange(walker.hasTurned, false)) object->SetRotation(walker.Turn());
        }
    }
};

std::string LookOf(int person) {
    return fmt::format("people/citizen_{:02}", person % 16 + 1);
}

/// What the engine does for people who only walk, written plainly and without it.
class Yardstick {
public:
    void Add(const Walker& walker, const std::string& look) {
        const auto model = Model::Get(look);
        rows.resize(rows.size() + 2 + 3 * model->parts.size());
        all.push_back({walker, {}, model, model->FindState("walk"), Random::The().Float(), walker.path.speed / 1.1f});
    }

    void Frame() {
        glm::vec4* row = rows.data();
        PartPose poses[32];
        glm::mat4 places[32];
        for (Person& person : all) {
            person.walker.Walk();
            if (std::exchange(person.walker.hasTurned, false)) person.turn = person.walker.Turn();
            glm::mat4 world = glm::mat4_cast(person.turn);
            world[3] = glm::vec4(person.walker.Place(), 1);
            person.time = std::fmod(person.time + person.pace * seconds, person.walk->clip->length);
            const auto& parts = person.model->parts;
            std::fill_n(poses, parts.size(), PartPose());
            for (const Model::Move& move : person.walk->moves)
                poses[move.part].*move.track->what = ValueAt(person.time, move.track->keys);
            *row++ = {1, 1, 1, 0};
            *row++ = {1, 0, 0, 0};
            for (size_t i = 0; i < parts.size(); ++i) {
                const glm::mat4& parent = parts[i].parent < 0 ? world : places[parts[i].parent];
                places[i] = Place(parent * parts[i].rest, poses[i]);
                for (int line = 0; line < 3; ++line) *row++ = glm::row(places[i], line);
            }
        }
    }

private:
    struct Person {
        Walker walker;
        glm::quat turn;
        std::shared_ptr<const Model> model;
        const Model::State* walk;
        float time, pace;
    };

    static glm::vec3 ValueAt(float time, const std::vector<Clip::Key>& keys) {
        size_t next = 1;
        while (next < keys.size() && keys[next].time < time) ++next;
        if (next == keys.size()) return keys.back().value;
        const Clip::Key &from = keys[next - 1], &to = keys[next];
        return glm::mix(from.value, to.value, glm::smoothstep(from.time, to.time, time));
    }

    /// To two digits, by the first five terms of the series.
    static glm::vec3 Sines(const glm::vec3& degrees) {
        glm::vec3 sines;
        for (int i = 0; i < 3; ++i) {
            const float turns = degrees[i] / 360 + 100.5f;
            const float x = (turns - static_cast<float>(static_cast<int>(turns)) - 0.5f) * 6.2831853f, square = x * x;
            sines[i] = x;
            for (const int factor : {72, 42, 20, 6}) sines[i] = x - square * (1.0f / factor) * sines[i];
        }
        return sines;
    }

    static glm::mat4 Place(const glm::mat4& joint, const PartPose& pose) {
        const glm::vec3 s = Sines(pose.turn), c = Sines(pose.turn + 90.0f);
        const glm::vec4 side = joint[0] * c.y - joint[2] * s.y;
        const glm::vec4 front = joint[0] * s.y + joint[2] * c.y;
        const glm::vec4 up = joint[1] * c.x + front * s.x;
        return {(side * c.z + up * s.z) * pose.size.x, (up * c.z - side * s.z) * pose.size.y,
                (front * c.x - joint[1] * s.x) * pose.size.z,
                joint[3] + joint[0] * pose.shift.x + joint[1] * pose.shift.y + joint[2] * pose.shift.z};
    }

    std::vector<Person> all;
    std::vector<glm::vec4> rows;
};

/// In turn, so that whatever else the machine does meets both.
struct Times {
    std::vector<double> game, loop;
    size_t allocations = SIZE_MAX; // in the quietest frame of the game

    void Take(const Camera& camera, Yardstick& yardstick, void (*step)()) {
        const size_t before = ::allocations;
        game.push_back(Worked([&] {
            step();
            Scenery::The().Collect(camera.Planes());
        }));
        allocations = std::min(allocations, ::allocations - before);
        loop.push_back(Worked([&] { yardstick.Frame(); }));
    }
};

/// Data with a city that is nothing but a square, on which so many people have room.
class Square {
public:
    explicit Square(int people) {
        std::filesystem::create_directories(_folder / "models/cities");
        std::filesystem::create_directories(_folder / "scenes");
        for (const char* shared : {".", "models", "scenes"})
            for (const auto& entry : std::filesystem::directory_iterator(_data / shared))
                if (const auto copy = _folder / shared / entry.path().filename(); !std::filesystem::exists(copy))
                    std::filesystem::create_symlink(entry.path(), copy);
        const float half = std::sqrt(static_cast<float>(people)) * 0.75f;
        std::filesystem::remove(_folder / "scenes/City_01.txt");
        std::ofstream(_folder / "scenes/City_01.txt")
            << "object City tag CityView\n    ModelView model cities/square\n    CityView groundFrom " << -half - 1
            << " " << -half - 1 << " groundTo " << half + 1 << " " << half + 1 << "\n";
        std::ofstream model(_folder / "models/cities/square.txt");
        model << "box pavement 0 -.1 0 " << half * 2 + 4 << " .1 " << half * 2 + 4 << "\n";
        for (const char* point : {"Camera_min", "Camera_max", "Zoom", "Citizen_spawn"})
            model << "point " << point << " 0 0 0\n";
        for (float x = -half; x < half; x += 1.3f)
            for (float z = -half; z < half; z += 1.3f) model << "point Deco_people " << x << " 0 " << z << "\n";
        model.close();
        Model::ForgetAll(); // the square of another size
        SetDataFolder(_folder);
    }
    ~Square() {
        SetDataFolder(_data);
        std::filesystem::remove_all(_folder);
    }

private:
    const std::filesystem::path _data = DataFolder();
    const std::filesystem::path _folder =
        std::filesystem::temp_directory_path() / fmt::format("chief_bench_square_{}", getpid());
};

struct Crowded {
    double milliseconds = 0;
    double ratio = 0;       // to the yardstick
    size_t allocations = 0; // in the quietest frame, in which nobody begins anything
    double walking = 0;     // a share
};

Crowded TimeResidents(int people) {
    const Square square(people);
    const RunningGame game;
    auto& everybody = game.Get<game::PeopleSystem>();
    Yardstick yardstick;
    for (int i = 0; i < people; ++i) {
        everybody.Create("DECOCITIZEN")->SpawnInWorld();
        yardstick.Add(Walker(Path::Any()), LookOf(i));
    }
    Camera& camera = Scenes::The().Make("eye", game.Home()).AddChild("camera").Add<Camera>();
    camera.farthest = 3000;
    camera.LookAt(glm::vec3(0), 2000);
    game.Advance(90); // until each has been on several ways

    Times times;
    for (int i = 0; i < 600; ++i) times.Take(camera, yardstick, [] { PlayFrame(); });
    const auto isWalking = [](const auto& person) { return person.View() && person.View()->Walk.IsWalking(); };
    const auto walking = static_cast<double>(everybody.FindAll(isWalking).size());
    const double calmest = std::ranges::min(times.game); // others use this machine, too
    return {calmest, calmest / std::ranges::min(times.loop), times.allocations, walking / people};
}

/// In a usual frame of the first city, with its doors and its traffic.
size_t CountAllocationsInCity() {
    const RunningGame game;
    std::vector<size_t> allocated;
    for (int i = 0; i < 300; ++i) {
        const size_t before = allocations;
        PlayFrame();
        allocated.push_back(allocations - before);
    }
    std::ranges::sort(allocated);
    return allocated[allocated.size() / 2];
}

/// How much longer a frame and the hour's balance take with all cards and all hired staff, as ratios.
struct Helped {
    double frame, balance;
};

Helped TimeHelpers() {
    const RunningGame game;
    game::kit::BuildEverything(*game.Get<game::CitySystem>().CurrentCity());
    auto& staff = game.Get<game::SpecialWorkersSystem>();
    for (const auto& worker : staff.SpecialWorkers()) staff.Hire(worker.staticModel.id);

    std::vector<double> frames[2], balances[2]; // in turn, as more and more people come to the station
    for (int i = 0; i < 200; ++i) {
        const bool isHelped = i % 2;
        for (const auto& [id, card] : game.Get<game::CardsSystem>().Cards())
            game.Get<game::QuillanGameDynamicModel>().cards[id].level = isHelped ? card->staticModel.maxLevel : 0;
        isHelped ? game.Get<game::CardsSystem>().Refresh() : staff.OnCityLeft();
        game.Advance(Random::The().Float(10, 30)); // not in step with the hours
        for (int frame = 0; frame < 200; ++frame) {
            frames[isHelped].push_back(Milliseconds([] { PlayFrame(); }));
            balances[isHelped].push_back(
                Milliseconds([&] { game.Get<game::MoneyBalanceCalculatorService>().CalculateMoneyBalance(); }));
        }
    }
    return {Middle(frames[1]) / Middle(frames[0]), Middle(balances[1]) / Middle(balances[0])};
}

/// Gives the ratio to the yardstick; the best frame of each counts.
double TimeWalkers(int people) {
    Container nothing;
    SceneObject& scene = Scenes::The().Make("city", nothing);
    Camera& camera = scene.AddChild("camera").Add<Camera>();
    camera.farthest = 1000;
    camera.LookAt(glm::vec3(0), 600); // sees everybody
    Crowd& crowd = scene.Add<Crowd>();
    Yardstick yardstick;
    for (int i = 0; i < people; ++i) {
        const Walker walker(Path::Any());
        SceneObject& person = scene.AddChild("person");
        person.Add<ModelView>().Show(LookOf(i));
        person.Get<Animator>()->SetBool("isMoving", true);
        person.Get<Animator>()->SetFloat("walk_speed", walker.path.speed);
        crowd.walkers.emplace_back(walker, &person);
        yardstick.Add(walker, LookOf(i));
    }

    Times times;
    for (int i = 0; i < 200; ++i) times.Take(camera, yardstick, [] { FrameLoop::The().Step(seconds); });
    int seen = 0;
    for (const auto& batch : Scenery::The().Batches()) seen += batch->count;
    if (seen != people) throw std::runtime_error(fmt::format("only {} people are seen", seen));
    Scenes::The().Clear();
    return std::ranges::min(times.game) / std::ranges::min(times.loop);
}

} // namespace

int main() {
    constexpr int people = 2500;
    std::printf("%d people who only walk cost %.2f times the yardstick\n", people, TimeWalkers(people));

    Crowded few, half;
    double growth = 0;
    const auto holds = [&] { return few.ratio <= 1.8 && growth <= 1.5; };
    for (int tries = 0; tries == 0 || (tries < 8 && !holds()); ++tries) {
        few = TimeResidents(people / 10);
        half = TimeResidents(people / 2);
        growth = half.ratio / few.ratio;
    }
    const Crowded many = TimeResidents(people);
    std::printf("%d residents: %.2f times the yardstick (at most 1.8)\n", people / 10, few.ratio);
    std::printf("%d: each costs %.2f times as much (at most 1.5)\n", people / 2, growth);
    std::printf("%d, %.0f%% on their way: %.2f ms a frame, %.2f times\n", people, many.walking * 100, many.milliseconds,
                many.ratio);
    std::printf("%zu allocations in the quietest frame of %d residents, %zu in a usual one of the first city\n",
                few.allocations, people / 10, CountAllocationsInCity());
    const Helped helped = TimeHelpers();
    std::printf("All cards and hired staff: %.2f times the frame, %.2f times the hour's balance (at most 1.1)\n",
                helped.frame, helped.balance);
    return holds() && std::max(helped.frame, helped.balance) <= 1.1 ? 0 : 1;
}
