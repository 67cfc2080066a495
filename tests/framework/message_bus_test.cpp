#include "framework/message_bus.h"

#include <gtest/gtest.h>

#include "allocations.h"
#include "installed.h"

namespace game {
namespace {

using engine::On;

struct Rang : IMessageBusEvent {
    int times = 0;
};
struct RangTwice : Rang {};

std::string told;

struct Listener : engine::Object {
    explicit Listener(char name = ' ') : name(name) {}
    void Hear(const Rang&) {
        told += name;
        if (does) does();
    }
    void HearTwice(const RangTwice&) { told += '2'; }
    char name;
    std::function<void()> does;
};

class MessageBusTest : public testing::Test {
protected:
    std::string Ring(IMessageBus& bus) {
        told.clear();
        bus.Notify(Rang{});
        return told;
    }
    template <class... All>
    void Subscribe(All&... all) {
        (local.Subscribe(On<&Listener::Hear>(all)), ...);
    }
    void Leave(Listener& listener) { local.UnSubscribe(On<&Listener::Hear>(listener)); }

    engine::Owned<engine::Container> container = Installed({"DIMessageBusInstaller"});
    MessageBus& local = container->Get<MessageBus>();
    IMessageBusGlobalSubscriber& both = container->Get<IMessageBusGlobalSubscriber>();
    Listener a{'a'}, b{'b'}, c{'c'};
};

TEST_F(MessageBusTest, CallsInOrderAndTwiceWhoSubscribedTwice) {
    Subscribe(a, b, a);
    EXPECT_EQ(Ring(local), "aba");
    Leave(a); // the later one
    EXPECT_EQ(Ring(local), "ab");
    Leave(a);
    Leave(b);
    EXPECT_FALSE(local.Contains<Rang>());
    EXPECT_EQ(local.Count(), 0);
}

TEST_F(MessageBusTest, ChangesDuringADeliveryCountFromTheNextOneOn) {
    a.does = [this] {
        Leave(b);
        Subscribe(c);
        a.does = nullptr;
    };
    Subscribe(a, b);
    EXPECT_EQ(Ring(local), "ab");
    EXPECT_EQ(Ring(local), "ac");
}

TEST_F(MessageBusTest, WhoThrowsIsRemovedAndTheOthersStillHear) {
    b.does = [] { throw std::runtime_error("no"); };
    Subscribe(a, b, c);
    EXPECT_EQ(Ring(local), "abc");
    EXPECT_EQ(Ring(local), "ac");
}

TEST_F(MessageBusTest, WhoIsDestroyedDuringADeliveryIsSkippedAndForgotten) {
    auto dying = engine::MakeOwned<Listener>('d');
    a.does = [&dying] { dying.reset(); };
    Subscribe(a, *dying, b);
    EXPECT_EQ(Ring(local), "ab");
    engine::FreeDestroyed();
    EXPECT_EQ(Ring(local), "ab");
    Leave(a);
    Leave(b);
    EXPECT_EQ(local.Count(), 0);
}

TEST_F(MessageBusTest, OnlyTheExactTypeMatches) {
    Subscribe(a);
    local.Subscribe(On<&Listener::HearTwice>(b));
    told.clear();
    local.Notify(RangTwice{});
    EXPECT_EQ(told, "2");
    EXPECT_EQ(local.Count(), 2);
}

TEST_F(MessageBusTest, TheControllerReachesTheGlobalBusFirst) {
    Subscribe(a);
    both.SubscribeToGlobalBus(On<&Listener::Hear>(b));
    both.Subscribe(On<&Listener::Hear>(c));
    EXPECT_EQ(Ring(local), "ac");
    EXPECT_EQ(Ring(both), "bac");
    both.UnSubscribeFromGlobalBus(On<&Listener::Hear>(b));
    EXPECT_EQ(Ring(both), "ac");
}

TEST_F(MessageBusTest, IgnoresEveryCallAfterItsEnd) {
    Subscribe(a);
    container->Dispose();
    Subscribe(b);
    Leave(a);
    EXPECT_EQ(Ring(both), "");
}

TEST_F(MessageBusTest, DeliversWithoutAllocating) {
    struct Counter : engine::Object {
        int heard = 0;
        void Hear(const Rang& rang) { heard += rang.times; }
    } counters[10];
    for (Counter& counter : counters) both.Subscribe(On<&Counter::Hear>(counter));
    const size_t before = Allocations();
    for (int i = 0; i < 100; ++i) both.Notify(Rang{.times = 1});
    EXPECT_EQ(Allocations(), before);
    EXPECT_EQ(counters[9].heard, 100);
    const auto proof = std::make_unique<int>(); // the count is alive
    if (areAllocationsCounted) EXPECT_GT(Allocations(), before);
}

} // namespace
} // namespace game
