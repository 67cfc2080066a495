#include "engine/preferences.h"

#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "engine/crypto.h"
#include "support/full_disk.h"

namespace engine {
namespace {

TEST(Crypto, GivesTheKnownAnswers) {
    EXPECT_EQ(Md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(ToHex(Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    for (const char* text : {"", "a", "ab", "abc", "\xff\xfe"}) EXPECT_EQ(FromBase64(ToBase64(text)), text);
    EXPECT_EQ(ToBase64("ab"), "YWI=");
    for (const char* wrong : {"YWI", "Y*I=", "Y", "YQ=a"}) EXPECT_FALSE(FromBase64(wrong)) << wrong;
}

TEST(Preferences, SurviveARestartEvenAfterACrashInMidWrite) {
    const auto file = SaveFolder() / "some.txt";
    {
        Preferences preferences(file);
        preferences.SetString("name", "two\nlines");
        preferences.SetInt("count", 5);
        preferences.SetInt("count", 6);
        preferences.SetFloat("MusicVolume", 1);
        preferences.SetInt("gone", 1);
        preferences.Erase("gone");
    }
    AppendFile(file, "\n{\"count\":7");
    {
        Preferences preferences(file);
        EXPECT_EQ(preferences.GetInt("count"), 6);
        preferences.SetInt("after", 8);
    }
    const Preferences preferences(file);
    EXPECT_EQ(preferences.GetString("name"), "two\nlines");
    EXPECT_EQ(preferences.GetInt("count"), 6);
    EXPECT_EQ(preferences.GetInt("after"), 8);
    EXPECT_EQ(preferences.GetFloat("MusicVolume"), 1);
    EXPECT_FALSE(preferences.Has("gone"));
    EXPECT_EQ(preferences.GetInt("gone", 3), 3);
    EXPECT_EQ(preferences.GetString("count", "-"), "-");
}

TEST(Preferences, LoseNothingToAFullDiskOnceThereIsRoom) {
    const auto file = SaveFolder() / "some.txt";
    {
        Preferences preferences(file);
        {
            const FullDisk full;
            preferences.SetInt("learned", 1);
        }
        preferences.SetInt("count", 5);
    }
    EXPECT_EQ(Preferences(file).GetInt("learned"), 1);
}

TEST(Preferences, TheFileDoesNotGrowForEver) {
    const auto file = SaveFolder() / "some.txt";
    {
        Preferences preferences(file);
        for (int i = 0; i < 1100; ++i) preferences.SetInt("count", i);
    }
    EXPECT_EQ(Preferences(file).GetInt("count"), 1099);
    EXPECT_LT(std::filesystem::file_size(file), 100u);
    EXPECT_EQ(Preferences(file).GetInt("count"), 1099);
}

TEST(ProtectedPreferences, HoldMegabytesAndNoticeEveryChange) {
    ProtectedPreferences& preferences = ProtectedPreferences::The();
    const std::string data(3'000'000, 'x');
    EXPECT_EQ(preferences.Get("gdf"), "");
    preferences.Set("gdf", "old"); // never comes back
    preferences.Set("gdf", data);
    preferences.Set("lpid", "");
    EXPECT_TRUE(preferences.Get("gdf") == data);
    EXPECT_TRUE(preferences.Has("lpid"));

    const auto file = SaveFolder() / "protected" / Md5("gdf");
    const std::string sealed = *ReadFile(file);
    EXPECT_EQ(sealed.find(std::string(20, 'x')), std::string::npos);
    std::string changed = sealed;
    changed[sealed.size() / 2] ^= 1;
    WriteFile(file, changed);
    EXPECT_EQ(preferences.Get("gdf"), "");
    WriteFile(file, sealed.substr(0, 20));
    EXPECT_EQ(preferences.Get("gdf"), "");
    WriteFile(SaveFolder() / "protected" / Md5("lpid"), sealed); // one file in place of another
    EXPECT_EQ(preferences.Get("lpid"), "");

    WriteFile(file, sealed);
    EXPECT_TRUE(preferences.Get("gdf") == data);
    for (const char* key : {"key", "key.copy"}) std::filesystem::remove(SaveFolder() / "protected" / key);
    EXPECT_EQ(preferences.Get("gdf"), "");
    preferences.Set("gdf", "new");
    EXPECT_EQ(preferences.Get("gdf"), "new");
}

TEST(ProtectedPreferences, NoSingleDamageCostsWhatIsShort) {
    ProtectedPreferences& preferences = ProtectedPreferences::The();
    const std::filesystem::path folder = SaveFolder() / "protected";
    preferences.Set("lpid", "chief");
    const std::string names[] = {"key", "key.copy", Md5("lpid"), Md5("lpid") + ".copy"};
    for (const std::string& name : names) {
        const std::string good = *ReadFile(folder / name);
        std::string bent = good;
        bent[5] ^= 1;
        for (const std::string& bad : {bent, good.substr(1), std::string()}) {
            WriteFile(folder / name, bad);
            EXPECT_EQ(preferences.Get("lpid"), "chief") << name;
        }
        std::filesystem::remove(folder / name);
        EXPECT_EQ(preferences.Get("lpid"), "chief") << name;
        WriteFile(folder / name, good);
    }
}

TEST(ProtectedPreferences, BeginAnewOnlyWhenTheKeyIsBrokenForGood) {
    ProtectedPreferences& preferences = ProtectedPreferences::The();
    const std::filesystem::path folder = SaveFolder() / "protected";
    preferences.Set("lpid", "chief");
    EXPECT_FALSE(preferences.IsOutOfReach("lpid"));
    for (const char* key : {"key", "key.copy"}) {
        std::filesystem::rename(folder / key, folder / (std::string(key) + ".away"));
        std::filesystem::create_directory(folder / key); // the system doesn't give it
    }
    EXPECT_EQ(preferences.Get("lpid"), "");
    EXPECT_TRUE(preferences.IsOutOfReach("lpid"));
    preferences.Set("lpid", "somebody else");
    for (const char* key : {"key", "key.copy"}) {
        std::filesystem::remove(folder / key);
        std::filesystem::rename(folder / (std::string(key) + ".away"), folder / key);
    }
    EXPECT_EQ(preferences.Get("lpid"), "chief");

    for (const char* key : {"key", "key.copy"}) WriteFile(folder / key, "?");
    EXPECT_EQ(preferences.Get("lpid"), "");
    EXPECT_FALSE(preferences.IsOutOfReach("lpid"));
    preferences.Set("lpid", "somebody else");
    EXPECT_EQ(preferences.Get("lpid"), "somebody else");
    EXPECT_TRUE(std::filesystem::exists(folder.string() + ".broken/" + Md5("lpid"))) << "and keep what was there";
}

} // namespace
} // namespace engine
