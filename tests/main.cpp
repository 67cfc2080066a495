#include <gmock/gmock.h>

#include "engine/base/clock.h"
#include "engine/base/object.h"
#include "engine/base/random.h"
#include "engine/flow/flow.h"
#include "engine/text/content.h"
#include "engine/tween/tween.h"

namespace {

/// Every test begins on a clock at 0 with the same chance, and ends with nothing left to free.
class CleanSlate : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        engine::Clock::The().Reset();
        engine::Random::The().Seed(1);
        engine::ForgetContentErrors();
    }
    void OnTestEnd(const testing::TestInfo&) override {
        engine::Tweens::The().KillAll();
        engine::Flows::The().StopAll();
        engine::Flows::The().Free();
        engine::FreeDestroyed();
    }
};

} // namespace

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new CleanSlate);
    return RUN_ALL_TESTS();
}
