#include <fmt/format.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include <cstdlib>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/object.h"
#include "engine/base/random.h"
#include "engine/draw/window.h"
#include "engine/flow/flow.h"
#include "engine/frame.h"
#include "engine/input/pointer.h"
#include "engine/navigation/navigation.h"
#include "engine/text/content.h"
#include "engine/tween/tween.h"
#include "game/lessons/tutorial_progress.h"

namespace {

/// Every test begins on a clock at 0 with the same random seed (another: SEED=7) and a save folder in which only the
/// lessons are learned, and ends with nothing left to free.
class CleanSlate : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        engine::Clock::The().Reset();
        engine::AppEvents::The().paused.Raise(false); // or sounds would stand still after one that ends in a pause
        std::destroy_at(&engine::Pointers::The());
        std::construct_at(&engine::Pointers::The()); // no finger has tapped yet
        engine::Random::The().Seed(_seed);
        engine::ForgetContentErrors();
        engine::Window::The().SetSize({720, 1280});
        engine::SetSaveFolder(_saves / std::to_string(++_tests));
        game::TutorialProgressService::CompleteAll();
    }
    void OnTestEnd(const testing::TestInfo&) override {
        engine::Tweens::The().KillAll();
        engine::Navigation::The().BuildNow(); // else the next test would wait for changes to the ground of this one
        engine::Flows::The().StopAll();
        engine::FreeDestroyed();
        std::filesystem::remove_all(_saves);
    }

    const uint64_t _seed = std::getenv("SEED") ? std::strtoull(std::getenv("SEED"), nullptr, 10) : 1;
    const std::filesystem::path _saves =
        std::filesystem::temp_directory_path() / fmt::format("chief_tests_{}", getpid());
    int _tests = 0;
};

} // namespace

#if __has_feature(address_sanitizer)
/// Else the eight parts in which all tests run at once need 9 GB.
extern "C" const char* __asan_default_options() {
    return "quarantine_size_mb=32:malloc_context_size=10";
}
#endif

int main(int argc, char** argv) {
    setenv("LANG", "en_US.UTF-8", 1); // numbers are written in the device's language
    setenv("no_proxy", "*", 1);       // some tests are their own server
    // In memory, as a year of saves waits minutes for a disk.
    if (access("/dev/shm", W_OK) == 0) setenv("TMPDIR", "/dev/shm", 0);
    testing::InitGoogleMock(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new CleanSlate);
    return RUN_ALL_TESTS();
}
