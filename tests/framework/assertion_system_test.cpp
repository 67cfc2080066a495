#include "framework/assertion_system.h"

#include <gtest/gtest.h>

namespace game {
namespace {

struct Analytics final : engine::Object, IAnalyticsProvider {
    std::vector<std::string> expectations;
    bool SendEvent(const IEvent& event) override {
        const std::string& message = dynamic_cast<const ErrorEvent&>(event).Message;
        expectations.push_back(message.substr(0, message.find("\nStack: ")));
        return true;
    }
};

TEST(AssertionSystem, ReportsWhatShouldNotBe) {
    using enum EErrorMode;
    Analytics analytics;
    engine::Container container;
    container.Bind<IAnalyticsProvider>().To(analytics);
    container.Bind<AssertionSystemSettings>().To<AssertionSystemSettings>();
    container.Bind<IAssertionSystem>().To<AssertionSystem>();
    auto& assertion = container.Get<IAssertionSystem>();

    EXPECT_TRUE(assertion.IsEqual(0, 0, "a"));
    EXPECT_FALSE(assertion.IsEqual(0, 4, "b"));
    EXPECT_TRUE(assertion.IsEqual(0.3f, 0.1f + 0.2f, "c", OnTrue));
    EXPECT_FALSE(assertion.IsNotEqual<std::string>("x", "x", "d"));
    EXPECT_TRUE(assertion.IsTrue(true, "e", OnTrue));
    EXPECT_FALSE(assertion.IsFalse(true, "f"));
    const int* none = nullptr;
    EXPECT_FALSE(assertion.IsNotEqual(none, nullptr, "g"));
    EXPECT_EQ(analytics.expectations, (std::vector<std::string>{
                                          "b\nExpected: 0 Received: 4",
                                          "c\nExpected: Not 0.3 Received: 0.3",
                                          "d\nExpected: Not x Received: x",
                                          "e\nExpected: false Received: true",
                                          "f\nExpected: false Received: true",
                                          "g\nExpected: Not null Received: null",
                                      }));
    container.Get<AssertionSystemSettings>().SendAnalyticOnError = false;
    analytics.expectations.clear();
    EXPECT_FALSE(assertion.IsEqual(0, 4, "h"));
    EXPECT_TRUE(analytics.expectations.empty());
}

TEST(AssertionSystem, AnswersThoughNobodyWantsReports) {
    engine::Container container;
    container.Bind<AssertionSystemSettings>().To<AssertionSystemSettings>();
    container.Bind<IAssertionSystem>().To<AssertionSystem>();
    EXPECT_FALSE(container.Get<IAssertionSystem>().IsTrue(false, "a"));
}

} // namespace
} // namespace game
