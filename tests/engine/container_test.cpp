#include "engine/inject/container.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

struct IMoney {
    virtual ~IMoney() = default;
    virtual int Amount() = 0;
};
struct ICity {
    virtual ~ICity() = default;
    virtual int Income() = 0;
};
struct IBank; // only declared: enough to need it

struct Money : Object, IMoney, Initializable {
    Injected<ICity> city;
    int start = 0;
    void OnMade() override { start = city->Income(); }
    void Initialize() override { ++start; }
    int Amount() override { return start; }
};
struct City : Object, ICity, Disposable {
    explicit City(int size) : size(size) {}
    Injected<IMoney> money;
    int size;
    int Income() override { return size; }
    void Dispose() override { size = 0; }
};
struct Shop : Object {
    Injected<IMoney> money;
    Injected<IBank, "second"> bank;
    MaybeInjected<IBank> other;
};

TEST(Container, ServicesMayNeedEachOtherInACircle) {
    auto container = MakeOwned<Container>();
    container->Bind<IMoney, Money>().To<Money>();
    container->Bind<ICity>().To<City>(5);
    container->Start();
    EXPECT_EQ(container->Get<IMoney>().Amount(), 6);
    EXPECT_EQ(&container->Get<Money>(), &container->Get<IMoney>());
    EXPECT_EQ(static_cast<City&>(container->Get<ICity>()).money->Amount(), 6);
}

struct Till : Object, Disposable {
    explicit Till(int* counted) : counted(counted) {}
    Injected<ICity> city;
    int* counted;
    void Dispose() override { *counted = city->Income(); }
};

TEST(Container, AnswersUntilAllAreDisposed) {
    int counted = 0;
    auto container = MakeOwned<Container>();
    container->Bind<ICity>().To<City>(5);
    container->Bind<Till>().To<Till>(&counted);
    container->Start();
    container.reset();
    FreeDestroyed();
    EXPECT_EQ(counted, 5);
}

/// Finds that nothing can begin.
struct Alarm : Object, Initializable {
    Injected<Container> all;
    void Initialize() override { all->Dispose(); }
};

TEST(Container, NobodyBeginsAfterTheEnd) {
    auto container = MakeOwned<Container>();
    container->Bind<ICity>().To<City>(5);
    container->Bind<Alarm>().To<Alarm>();
    container->Bind<Money>().To<Money>();
    container->Get<Alarm>();
    Money& money = container->Get<Money>();
    container->Start();
    EXPECT_EQ(money.Amount(), 5);
}

TEST(Container, NamesNeedsThatNothingAnswers) {
    auto outer = MakeOwned<Container>();
    outer->Bind<ICity>().To<City>(5);
    auto inner = MakeOwned<Container>(outer.get());
    inner->Bind<Money, IMoney>().To<Money>();
    inner->Bind<Shop>().To<Shop>();
    ASSERT_EQ(inner->Check().size(), 1u);
    EXPECT_NE(inner->Check()[0].find("IBank \"second\""), std::string::npos) << inner->Check()[0];
    const auto needs = outer->Check([&outer] { outer->Make<Shop>(); });
    ASSERT_EQ(needs.size(), 3u) << "of the shop, which isn't bound, and of the city";
    EXPECT_NE(needs[1].find("Shop needs"), std::string::npos) << needs[1];
    EXPECT_THROW(inner->Bind<IMoney>().To<Money>(), std::logic_error) << "bound twice";
    auto shop = inner->Make<Shop>();
    EXPECT_EQ(shop->money->Amount(), 5);
    EXPECT_FALSE(shop->other);
    EXPECT_THROW(*shop->bank, std::logic_error);
    Shop outside;
    EXPECT_THROW(*outside.money, std::logic_error);
}

} // namespace
} // namespace engine
