// How much a frame with 2,500 walking people costs, against a bare loop that does the same arithmetic: moving them,
// sampling their clips and filling the buffer that is drawn from. First people who only walk, then residents, who live by
// their machines, find their ways and keep clear of each other. No picture is drawn. Prints the ratios, and how the cost
// of residents grows from 250 to 25,000 of them: 1 is in step with their number, 2 with its square.

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <numeric>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/random.h"
#include "engine/frame.h"
#include "engine/navigation/navigation.h"
#include "engine/scene/scenes.h"
#include "engine/world/camera.h"
#include "engine/world/pose.h"
#include "framework/start/app.h"
#include "game/lessons/tutorial_progress.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"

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

constexpr int people = 2500;
constexpr int frames = 200;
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

/// What the engine does, without the engine.
struct Bare {
    struct Person {
        Walker walker;
        glm::quat turn;
        std::shared_ptr<const Model> model;
        const Model::State* walk;
        float time, pace;
    };
    std::vector<Person> all;
    std::vector<glm::vec4> rows;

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
            std::fill_n(poses, person.model->parts.size(), PartPose());
            for (const Model::Move& move : person.walk->moves)
                poses[move.part].*move.track->what = move.track->At(person.time, false);
            PlaceParts(*person.model, world, poses, places);
            *row++ = {1, 1, 1, 0};
            *row++ = {1, 0, 0, 0};
            for (size_t part = 0; part < person.model->parts.size(); ++part) row = WriteRows(places[part], row);
        }
    }
};

template <class Frame>
double Time(Frame&& frame) {
    const auto begin = std::chrono::steady_clock::now();
    frame();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
}

/// The whole game in a city that is nothing but a square. Beside the game's own data and saves.
class Square {
public:
    explicit Square(int people) {
        const auto data = DataFolder();
        std::filesystem::remove_all(_folder);
        std::filesystem::create_directories(_folder / "models/cities");
        std::filesystem::create_directories(_folder / "scenes");
        for (const char* shared : {".", "models", "scenes"})
            for (const auto& entry : std::filesystem::directory_iterator(data / shared))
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
        SetSaveFolder(_folder / "save");
    }
    ~Square() { std::filesystem::remove_all(_folder); }

private:
    const std::filesystem::path _folder =
        std::filesystem::temp_directory_path() / ("chief_bench_frame_" + std::to_string(getpid()));
};

/// Without the tenth in which the machine did most else.
double Average(std::vector<double>& times) {
    std::ranges::sort(times);
    times.resize(times.size() * 9 / 10);
    return std::accumulate(times.begin(), times.end(), 0.0) / static_cast<double>(times.size());
}

/// Gives the game's services once it is played.
Container& WaitUntilPlayed() {
    const auto home = [] { return Scenes::The().Find("Quillan - Game"); };
    while (!home() || !home()->Home().Get<game::GameSystem>().IsPlaying()) FrameLoop::The().Step(0.1);
    return home()->Home();
}

struct Crowded {
    double average = 0;     // milliseconds
    double ratio = 0;       // to the bare loop, which has its turn after each frame
    double allocations = 0; // in a frame in which nobody begins anything
    double walking = 0;     // a share
};

Crowded TimePeople(int people, Bare& bare) {
    const auto data = DataFolder();
    Crowded crowded;
    {
        const Square square(people);
        game::App app;
        Container& services = WaitUntilPlayed();
        auto& everybody = services.Get<game::PeopleSystem>();
        for (int i = 0; i < people; ++i) everybody.Create("DECOCITIZEN")->SpawnInWorld();
        Camera& camera = Scenes::The().Make("eye", services).AddChild("camera").Add<Camera>();
        camera.farthest = 3000;
        camera.LookAt(glm::vec3(0), 2000);
        for (int i = 0; i < 900; ++i) FrameLoop::The().Step(0.1); // until each has been on several ways
        std::vector<double> times, loops;
        std::vector<size_t> allocated;
        for (int i = 0; i < 300; ++i) {
            const size_t before = allocations;
            times.push_back(Time([&camera] {
                FrameLoop::The().Step(seconds);
                Scenery::The().Collect(camera.Planes());
            }));
            allocated.push_back(allocations - before);
            loops.push_back(Time([&bare] { bare.Frame(); }));
        }
        crowded.average = Average(times);
        crowded.ratio = crowded.average / Average(loops);
        crowded.allocations = static_cast<double>(*std::ranges::min_element(allocated));
        const auto isWalking = [](const auto& person) { return person.View() && person.View()->Walk.IsWalking(); };
        crowded.walking = static_cast<double>(everybody.FindAll(isWalking).size()) / people;
    }
    SetDataFolder(data);
    return crowded;
}

/// In a usual frame of the first city, with its doors and its traffic.
size_t CountAllocationsInCity() {
    const auto saves = std::filesystem::temp_directory_path() / ("chief_bench_city_" + std::to_string(getpid()));
    SetSaveFolder(saves);
    std::vector<size_t> allocated;
    {
        game::TutorialProgressService::CompleteAll(); // their questions stop the game
        game::App app;
        WaitUntilPlayed();
        for (int i = 0; i < 600; ++i) FrameLoop::The().Step(0.1);
        for (int i = 0; i < 300; ++i) {
            const size_t before = allocations;
            FrameLoop::The().Step(seconds);
            allocated.push_back(allocations - before);
        }
    }
    std::filesystem::remove_all(saves);
    std::ranges::sort(allocated);
    return allocated[allocated.size() / 2];
}

} // namespace

int main() {
    Container nothing;
    SceneObject& scene = Scenes::The().Make("city", nothing);
    Camera& camera = scene.AddChild("camera").Add<Camera>();
    camera.farthest = 1000;
    camera.LookAt(glm::vec3(0), 600); // sees everybody
    Crowd& crowd = scene.Add<Crowd>();
    Bare bare;
    size_t rows = 0;
    for (int i = 0; i < people; ++i) {
        char look[32];
        std::snprintf(look, sizeof look, "people/citizen_%02d", i % 16 + 1);
        const Walker walker(Path::Any());
        SceneObject& person = scene.AddChild("person");
        ModelView& view = person.Add<ModelView>();
        view.Show(look);
        person.Get<Animator>()->SetBool("isMoving", true);
        person.Get<Animator>()->SetFloat("walk_speed", walker.path.speed);
        crowd.walkers.emplace_back(walker, &person);
        const auto model = Model::Get(look);
        bare.all.push_back(
            {walker, {}, model, model->FindState("walk"), Random::The().Float(), walker.path.speed / 1.1f});
        rows += static_cast<size_t>(Scenery::RowsOf(*model));
    }
    bare.rows.resize(rows);

    // In turn, so that whatever else the machine does meets both; the best of each counts.
    double engine = 1e9, loop = 1e9;
    for (int i = 0; i < frames; ++i) {
        engine = std::min(engine, Time([&camera] {
                              FrameLoop::The().Step(seconds);
                              Scenery::The().Collect(camera.Planes());
                          }));
        loop = std::min(loop, Time([&bare] { bare.Frame(); }));
    }
    int seen = 0;
    for (const auto& batch : Scenery::The().Batches()) seen += batch->count;
    if (seen != people) return std::fprintf(stderr, "only %d people are seen\n", seen);

    std::printf("%d people: %.2f ms a frame, bare loop %.2f ms, ratio %.2f\n", people, engine, loop, engine / loop);
    Scenes::The().Clear();

    const Crowded few = TimePeople(people / 10, bare), all = TimePeople(people, bare);
    std::printf("%d people with their machines, %.0f%% on their way: %.2f ms a frame, ratio %.2f; growth %.2f\n",
                people, all.walking * 100, all.average, all.ratio, std::log10(all.average / few.average));
    std::printf("%.0f allocations in the quietest frame of %d people, %zu in a usual one of the first city\n",
                few.allocations, people / 10, CountAllocationsInCity());
    return 0;
}
