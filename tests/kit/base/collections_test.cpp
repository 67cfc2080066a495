#include "kit/base/collections.h"

#include <gtest/gtest.h>

#include "kit/base/enum_base_type.h"
#include "kit/warehouses/data_warehouse.h"

namespace game::kit {
namespace {

struct IListener {
    virtual ~IListener() = default;
    virtual void Hear() = 0;
};
struct Listener final : engine::Object, IListener {
    int heard = 0;
    void Hear() override { ++heard; }
};

TEST(ListenerContainer, CallsInOrderAndDropsWhatIsGone) {
    Listener a, b;
    auto gone = engine::MakeOwned<Listener>();
    ListenerContainer<IListener> listeners;
    listeners.AddListener(&a);
    listeners.AddListener(nullptr);
    listeners.AddListener(gone.get());
    listeners.AddListener(&b);
    listeners.AddListener(&a);
    gone.reset();
    std::vector<IListener*> called;
    listeners.InvokeAll([&](IListener& listener) {
        listener.Hear();
        called.push_back(&listener);
        if (called.size() == 1) listeners.RemoveListener(&b); // not called any more
        if (called.size() == 1) listeners.AddListener(&b);    // called from the next time on
    });
    EXPECT_EQ(called, (std::vector<IListener*>{&a, &a}));
    EXPECT_EQ(listeners.Count(), 3u);
    engine::FreeDestroyed();
}

struct Seconds final : ITimeProvider {
    int now = 100;
    int64_t Time() const override { return now; }
};

TEST(ExpirablePartialUniqueList, KnowsAgeAndCompleteness) {
    Seconds time;
    ExpirablePartialUniqueList<std::string> list(time, 10);
    list.Add("a");
    list.Insert(0, "b");
    EXPECT_EQ(list.IndexOf("a"), 1);
    EXPECT_TRUE(list.IsPartial("a"));
    list.SetAsComplete("a");
    EXPECT_TRUE(list.IsComplete("a"));
    time.now = 109;
    EXPECT_FALSE(list.IsExpired("a"));
    list.SetAsUpdated("b");
    time.now = 110;
    EXPECT_TRUE(list.IsExpired("a")) << "at the very second";
    EXPECT_EQ(list.CalculateTimeToExpire("b"), 9);
    EXPECT_THROW(list.Add("a"), DuplicateItemException);
    EXPECT_FALSE(list.Remove("c"));
    try {
        list.IsExpired("c");
        ADD_FAILURE();
    } catch (const ItemNotFoundException& error) {
        EXPECT_STREQ(error.what(), "Element c is not present in collection.");
    }
}

TEST(PriorityQueue, GivesTheLowestFirst) {
    PriorityQueue<int> queue([](int a, int b) { return a - b; });
    EXPECT_EQ(queue.ToString(), "[]");
    queue.EnqueueArray({5, 1, 4, 1, 3});
    EXPECT_EQ(queue.ToString(), "[1,1,3,4,5]");
    EXPECT_EQ(queue.Dequeue(), 1);
    EXPECT_EQ(queue.Length(), 4u);
}

struct Model final : engine::Object {
    std::string needs;
};
struct Models final : DataWarehouse<Model> {
    using DataWarehouse::ResolveReferences;
    int tries = 0;
    bool ResolveReferences(Model& model) override {
        ++tries;
        return model.needs.empty() || Find(model.needs);
    }
    void Add(const std::string& id, const std::string& needs) {
        auto model = engine::MakeOwned<Model>();
        model->needs = needs;
        Register(id, std::move(model));
    }
};

TEST(DataWarehouse, RetriesUntilWhatIsMissingExists) {
    Models models;
    EXPECT_TRUE(models.ResolveAllReferences()) << "nothing to do";
    models.Add("a", "b");
    EXPECT_FALSE(models.ResolvePending());
    EXPECT_EQ(models.tries, 2);
    models.Add("b", "");
    EXPECT_TRUE(models.ResolveReferences("b")) << "and with it what waited for it";
    models.tries = 0;
    EXPECT_TRUE(models.ResolvePending());
    EXPECT_EQ(models.tries, 0);

    auto needy = models.Find([](const Model& model) { return !model.needs.empty(); });
    models.Add("c", "b");
    size_t count = 0;
    for (Model& model : needy) count += model.needs == "b";
    EXPECT_EQ(count, 2u) << "looked for while they are walked";

    Model* first = models.Find("a");
    models.Add("a", "c");
    EXPECT_EQ(models.Find("a"), first) << "the second one of an id is refused";
    models.Add("d", "c");
    models.Unregister("d");
    EXPECT_TRUE(models.ResolvePending());
    engine::FreeDestroyed();
}

class Fruit final : public EnumBaseType {
public:
    using EnumBaseType::EnumBaseType;
    static const Fruit NONE, APPLE, PEAR;
    static std::vector<const Fruit*> Members() { return {&NONE, &APPLE, &PEAR}; }
    const Fruit& GetDefaultValue() const override { return NONE; }
};
const Fruit Fruit::NONE("none"), Fruit::APPLE("apple"), Fruit::PEAR("pear");

TEST(EnumBaseType, ParsesNamesAndNumbersValues) {
    EXPECT_EQ(EnumBaseType::Parse<Fruit>(" Apple "), Fruit::APPLE);
    EXPECT_EQ(Fruit::PEAR.Value, Fruit::APPLE.Value + 1);
    EXPECT_LT(Fruit::PEAR.CompareTo(&Fruit::APPLE), 0) << "the highest value comes first";
    const int next = Fruit("x").Value + 1;
    EXPECT_EQ(EnumBaseType::Parse<Fruit>("stone"), Fruit::NONE);
    EXPECT_EQ(Fruit("y").Value, next + 1) << "a failed parse uses up a number";
    EXPECT_EQ(EnumBaseType::Parse<Fruit>(std::vector<std::string>{"pear", "apple"})[0], Fruit::PEAR);
    enum class Plain { One, Two };
    EXPECT_EQ(EnumBaseType::Parse<Plain>(" two"), Plain::Two);
    EXPECT_THROW(EnumBaseType::Parse<Plain>("three"), std::invalid_argument);
}

} // namespace
} // namespace game::kit
