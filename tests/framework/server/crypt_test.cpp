#include "framework/server/crypt/ciphers.h"

#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "engine/crypto.h"
#include "framework/server/crypt/rijndael.h"
#include "framework/server/crypt/secrets.h"

namespace game {
namespace {

TEST(Ciphers, RijndaelHasBlocksOf32Bytes) {
    std::string key;
    for (const int byte :
         {0x2b, 0x7e, 0x15, 0x16, 0x28, 0xae, 0xd2, 0xa6, 0xab, 0xf7, 0x15, 0x88, 0x09, 0xcf, 0x4f, 0x3c,
          0x76, 0x2e, 0x71, 0x60, 0xf3, 0x8b, 0x4d, 0xa5, 0x6a, 0x78, 0x4d, 0x90, 0x45, 0x19, 0x0c, 0xfe})
        key += static_cast<char>(byte);
    const Rijndael::Block plain = {0x32, 0x43, 0xf6, 0xa8, 0x88, 0x5a, 0x30, 0x8d, 0x31, 0x31, 0x98,
                                   0xa2, 0xe0, 0x37, 0x07, 0x34, 0x4a, 0x40, 0x93, 0x82, 0x22, 0x99,
                                   0xf3, 0x1d, 0x00, 0x82, 0xef, 0xa9, 0x8e, 0xc4, 0xe6, 0xc8};
    Rijndael::Block block = plain;
    Rijndael(key).Encipher(block);
    EXPECT_EQ(engine::ToHex(std::string(block.begin(), block.end())),
              "a49406115dfb30a40418aafa4869b7c6a886ff31602a7dd19c889dc64f7e4e7a");
    Rijndael(key).Decipher(block);
    EXPECT_EQ(block, plain);
}

TEST(Ciphers, SavedGamesStayReadable) {
    const std::string stream = DeriveKey(engine::Sha256("test-phrase-01"), "saltysalt", 48);
    const std::string key = stream.substr(0, 32), iv = stream.substr(32);
    const std::string enciphered = EncipherAes(R"({"time":1000})", key, iv);
    EXPECT_EQ(engine::ToHex(enciphered), "544ef6c4f8b24aafecf71e2c8b277cbf");
    EXPECT_EQ(DecipherAes(enciphered, key, iv), R"({"time":1000})");
    EXPECT_EQ(DecipherAes(enciphered.substr(1), key, iv), std::nullopt);
    EXPECT_EQ(DecipherAes("", key, iv), std::nullopt);
    EXPECT_EQ(EncipherAes("", key, iv).size(), 16u);
}

TEST(Ciphers, TextsOpenUnderTheirPassPhraseOnly) {
    for (const std::string& text : {std::string(), std::string("Grüße, chief ☕"), std::string(32, 'a')}) {
        const std::string enciphered = StringCipher::Encrypt(text, "pass");
        EXPECT_EQ(StringCipher::Decrypt(enciphered, "pass"), text);
        EXPECT_NE(StringCipher::Decrypt(enciphered, "other"), text);
        EXPECT_NE(StringCipher::Encrypt(text, "pass"), enciphered);
    }
    const std::string whole = StringCipher::Encrypt("text", "pass");
    const std::string bad[] = {"", "not Base64!", "AAAA", whole.substr(0, whole.size() - 4), whole.substr(0, 88)};
    for (const std::string& text : bad) EXPECT_EQ(StringCipher::Decrypt(text, "pass"), std::nullopt) << text;
}

TEST(Secrets, AreMadeOnceForTheirOwnerAlone) {
    engine::Container container;
    const auto first = container.Make<SecurityInternalSettings>(), second = container.Make<SecurityInternalSettings>();
    EXPECT_EQ(first->KEY.size(), 20u);
    EXPECT_EQ(first->savePass.size(), 14u);
    EXPECT_EQ(first->saveSalt.size(), 9u);
    EXPECT_EQ(StringCipher::Decrypt(first->serverHash, first->KEY)->size(), 40u);
    EXPECT_EQ(second->KEY, first->KEY);
    EXPECT_EQ(second->serverHash, first->serverHash);
    const auto file = engine::SaveFolder() / "secrets.json";
    EXPECT_EQ(std::filesystem::status(file).permissions(),
              std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);

    const std::string copy = file.string() + ".copy", half = R"({"KEY":"half)";
    for (const std::string& damaged : {file.string(), copy}) {
        engine::WriteFile(damaged, half);
        EXPECT_EQ(container.Make<SecurityInternalSettings>()->savePass, first->savePass);
        EXPECT_EQ(engine::ReadFile(file), engine::ReadFile(copy)) << "both are whole again";
    }
    engine::WriteFile(file, half);
    engine::WriteFile(copy, half);
    EXPECT_NE(container.Make<SecurityInternalSettings>()->KEY, first->KEY);
    EXPECT_EQ(engine::ReadFile(file.string() + ".bad"), half) << "nothing is thrown away";
}

} // namespace
} // namespace game
