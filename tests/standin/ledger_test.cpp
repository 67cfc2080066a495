#include "standin/ledger.h"

#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "support/folder.h"
#include "support/full_disk.h"

namespace game::standin {
namespace {

using engine::Json;

class LedgerTest : public testing::Test {
protected:
    static std::string Read(const std::filesystem::path& file) { return engine::ReadFile(file).value_or(""); }
    /// As somebody finds them who starts now.
    std::string Found(const char* name) const { return Ledger(folder.path).Get(name).Write(); }

    TestFolder folder;
    const std::filesystem::path file = folder.path / "ledger.txt", copy = folder.path / "ledger.copy.txt";
};

TEST_F(LedgerTest, NoSingleDamageCostsAnything) {
    const auto damages = {+[](std::string text) { return text.substr(0, text.size() - 5); },
                          +[](std::string text) { return text + "\n{\"change\":"; },
                          +[](std::string text) { return text + std::string(100, '\0'); },
                          +[](std::string text) { return text.replace(text.size() / 2, 1, "\n"); },
                          +[](std::string) { return std::string("{}"); },
                          +[](std::string) { return std::string(); }};
    for (int round = 0; const auto damage : damages) {
        for (const std::filesystem::path& damaged : {file, copy}) {
            ++round;
            Ledger ledger(folder.path);
            ledger.Keep({{"often", round}, {round % 2 == 0 ? "even" : "odd", round}});
            ledger.Keep({{"often", -round}});
            engine::WriteFile(damaged, damage(Read(damaged)));
            EXPECT_EQ(Found("often"), std::to_string(-round)) << round;
            EXPECT_EQ(Found(round % 2 == 0 ? "even" : "odd"), std::to_string(round)) << round;
            if (round > 1) EXPECT_EQ(Found(round % 2 == 0 ? "odd" : "even"), std::to_string(round - 1)) << round;
        }
    }
}

TEST_F(LedgerTest, WhatChangesTogetherIsKeptTogetherOrNotAtAll) {
    Ledger ledger(folder.path);
    EXPECT_TRUE(ledger.Keep({{"a", 1}, {"b", 1}}));
    {
        const FullDisk full;
        EXPECT_FALSE(ledger.Keep({{"a", 2}, {"b", 2}}));
        EXPECT_TRUE(ledger.Keep({{"a", 1}})) << "nothing to be written";
    }
    EXPECT_EQ(ledger.Get("a"), Json(1));
    EXPECT_EQ(Found("a") + Found("b"), "11");
    EXPECT_TRUE(ledger.Keep({{"a", 3}, {"b", 3}}));
    const std::string whole = Read(file);
    std::filesystem::remove(copy);
    for (size_t size = whole.rfind('\n'); size < whole.size(); ++size) { // the power went off meanwhile
        engine::WriteFile(file, whole.substr(0, size));
        EXPECT_EQ(Found("a") + Found("b"), "11");
    }
}

TEST_F(LedgerTest, NothingTakesThePlaceOfWhatTheSystemDoesntGive) {
    Ledger(folder.path).Keep({{"paid", 1}});
    const auto withhold = [](const std::filesystem::path& each) {
        std::filesystem::rename(each, each.string() + ".later");
        std::filesystem::create_symlink(each.filename(), each); // leads to itself
    };
    withhold(file);
    EXPECT_TRUE(Ledger(folder.path).Keep({{"copied", 1}}));
    for (const auto& each : {file, copy}) withhold(each);
    EXPECT_FALSE(Ledger(folder.path).Keep({{"paid", 0}}));
    for (const auto& each : {file, copy}) std::filesystem::rename(each.string() + ".later", each);
    EXPECT_EQ(Found("paid") + Found("copied"), "11");
}

TEST_F(LedgerTest, DoesntGrowForEver) {
    Ledger ledger(folder.path);
    ledger.Keep({{"first", 1}});
    for (int i = 0; i < 1000; ++i) ledger.Keep({{"long", std::string(1000, 'x') + std::to_string(i)}});
    for (const auto& each : {file, copy}) EXPECT_LT(std::filesystem::file_size(each), 300'000u);
    EXPECT_EQ(Found("first"), "1");
}

} // namespace
} // namespace game::standin
