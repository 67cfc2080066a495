#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/handler.h"
#include "engine/base/log.h"
#include "engine/base/observable.h"
#include "engine/base/random.h"
#include "engine/text/content.h"
#include "support/folder.h"

namespace engine {
namespace {

struct Listener : Object {
    int heard = 0;
    Event<int>* event = nullptr;
    Owned<Listener>* other = nullptr;

    void Hear(int value) { heard += value; }
    void DropOther(int) { other->reset(); }
    void Leave(int) {
        ++heard;
        event->Remove(On<&Listener::Leave>(*this));
    }
};

TEST(Ref, ReadsAsNoneFromTheMomentOfDestructionAndThrowsWhenUsed) {
    auto owner = MakeOwned<Listener>();
    Listener* raw = owner.get();
    Ref<Listener> ref = raw;
    owner.reset();
    EXPECT_FALSE(ref);
    EXPECT_FALSE(raw->IsAlive()); // its memory still stands until the frame ends
    EXPECT_THROW(ref->Hear(1), MissingObject);
    FreeDestroyed();
    EXPECT_FALSE(ref);
}

TEST(Event, MayChangeWhileItIsRaised) {
    Event<int> event;
    auto first = MakeOwned<Listener>(), second = MakeOwned<Listener>();
    const Listener& dropped = *second;
    first->other = &second;
    event.Add(On<&Listener::DropOther>(*first));
    event.Add(On<&Listener::Hear>(*second));
    Listener leaving;
    leaving.event = &event;
    event.Add(On<&Listener::Leave>(leaving));
    event.Raise(1);
    event.Raise(1);
    EXPECT_EQ(dropped.heard, 0);
    EXPECT_EQ(leaving.heard, 1);
    FreeDestroyed();
}

struct Account {
    Observable<int> money{1};
};
struct Bookkeeper : Object {
    std::unique_ptr<Account>* account = nullptr;
    std::string heard;
    void Spend(const int& money) {
        if (money > 5) (*account)->money = 5;
    }
    void Note(const int& money) { heard += std::to_string(money) + " "; }
    void Close(const int& money) {
        account->reset();
        heard += "closed at " + std::to_string(money);
    }
};

TEST(Observable, AListenerMayChangeTheValueOrRemoveWhatItStandsIn) {
    auto account = std::make_unique<Account>();
    Bookkeeper keeper;
    keeper.account = &account;
    auto& changed = account->money.changed;
    changed.Add(On<&Bookkeeper::Spend>(keeper));
    changed.Add(On<&Bookkeeper::Note>(keeper));
    account->money = 8;
    EXPECT_EQ(keeper.heard, "5 5 ") << "nobody hears an old value after a new one";
    keeper.heard.clear();
    changed.Add(On<&Bookkeeper::Close>(keeper));
    changed.Add(On<&Bookkeeper::Note>(keeper));
    account->money = 3;
    EXPECT_EQ(keeper.heard, "3 closed at 3");
}

struct IDoorkeeper {
    virtual ~IDoorkeeper() = default;
    virtual void Open() = 0;
};
struct Doorkeeper : Object, IDoorkeeper {
    int* opened = nullptr;
    void Open() override { ++*opened; }
};

TEST(Handler, KnowsThatItsObjectIsGoneAlsoByAnInterface) {
    int opened = 0;
    auto keeper = MakeOwned<Doorkeeper>();
    keeper->opened = &opened;
    Event<> bell;
    bell.Add(On<&IDoorkeeper::Open>(static_cast<IDoorkeeper&>(*keeper)));
    bell.Raise();
    keeper.reset();
    bell.Raise();
    EXPECT_EQ(opened, 1);
}

TEST(Random, ASeedHasNothingInCommonWithTheNext) {
    Random one, next;
    one.Seed(1);
    next.Seed(2);
    const uint64_t first = next.Bits();
    for (int i = 0; i < 10; ++i) EXPECT_NE(one.Bits(), first);
}

TEST(Random, IntegersExcludeTheTop) {
    Random random;
    for (int i = 0; i < 100; ++i) {
        EXPECT_EQ(random.Int(3, 4), 3);
        EXPECT_EQ(random.Int(5, 2), 5);
    }
}

TEST(Clock, TellsLocalTimeOfSummerAndWinterAlike) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    Clock clock;
    clock.FollowSystem();
    EXPECT_EQ(clock.LocalOffset(1767225600), 3600); // in January
    EXPECT_EQ(clock.LocalOffset(1782864000), 7200); // in July
    unsetenv("TZ");
    tzset();
}

TEST(Line, KeepsColoursAndDropsComments) {
    const auto lines = ReadLines("a.txt", "# all\nfill #FFCC00 1 # gold\n\n  text \"a # b\"\n");
    ASSERT_EQ(lines.size(), 2u);
    Line fill = lines[0];
    fill.Word("name");
    EXPECT_EQ(fill.Word("colour"), "#FFCC00");
    EXPECT_EQ(fill.Number("x"), 1);
    EXPECT_NO_THROW(fill.End());
    Line text = lines[1];
    EXPECT_EQ(text.Indent(), 2);
    text.Word("name");
    EXPECT_EQ(text.Word("text"), "a # b");
    try {
        text.Number("size");
        FAIL();
    } catch (const ContentError& error) {
        EXPECT_STREQ(error.what(), "a.txt:4: size is missing");
    }
}

TEST(Guarded, NamesACallbackThatHasRenamedItself) {
    std::string name = "a name too long to stand in the text's own bytes", line;
    const auto before = log::Listen([&line](LogLevel, std::string_view text) { line = text; });
    Guarded(name, [&name] {
        name = std::string(100, 'x') + "!";
        name.shrink_to_fit();
        throw std::runtime_error("no reason");
    });
    log::Listen(before);
    EXPECT_EQ(line, name + ": no reason");
}

TEST(Files, NoPathLeadsOutOfTheData) {
    const std::string outside = "../" + DataFolder().lexically_normal().filename().string() + "/scenes/Project.txt";
    EXPECT_TRUE(HasDataFile("scenes/Project.txt"));
    EXPECT_TRUE(HasDataFile("templates/../scenes/Project.txt"));
    for (const std::string& path : {outside, "scenes/../" + outside, (DataFolder() / "scenes/Project.txt").string(),
                                    std::string(300, 'x'), std::string()}) {
        EXPECT_FALSE(HasDataFile(path)) << path;
        EXPECT_FALSE(ReadDataFile(path)) << path;
    }
}

TEST(Files, AFailedWriteLeavesTheOldContent) {
    const TestFolder test;
    const auto& folder = test.path;
    ASSERT_TRUE(WriteFile(folder / "deep" / "a", "old"));
    std::filesystem::create_directory(folder / "deep" / "a.new"); // stands in the way of the temporary file
    EXPECT_FALSE(WriteFile(folder / "deep" / "a", "new"));
    EXPECT_EQ(ReadFile(folder / "deep" / "a"), "old");
}

} // namespace
} // namespace engine
