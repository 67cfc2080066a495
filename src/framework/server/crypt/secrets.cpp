#include "framework/server/crypt/secrets.h"

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/crypto.h"
#include "framework/server/crypt/ciphers.h"

namespace game {
namespace {

/// Drawn from these letters with nothing but the system's chance.
std::string Draw(size_t length, std::string_view letters) {
    std::string text;
    while (text.size() < length) {
        const auto number = static_cast<unsigned char>(engine::RandomBytes(1)[0]);
        if (number < 256 / letters.size() * letters.size()) text += letters[number % letters.size()]; // all alike
    }
    return text;
}

constexpr std::string_view lowerCase = "abcdefghijklmnopqrstuvwxyz";
constexpr std::string_view lettersAndDigits = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";

} // namespace

void SecurityInternalSettings::List(engine::Fields& f) {
    f("KEY", KEY)("serverHash", serverHash)("savePass", savePass)("saveSalt", saveSalt);
    f("serverAddress", serverAddress);
}

void SecurityInternalSettings::OnMade() {
    const std::filesystem::path file = engine::SaveFolder() / "secrets.json";
    std::error_code error;
    if (std::filesystem::symlink_status(file, error).type() != std::filesystem::file_type::not_found) {
        try {
            engine::ReadText(engine::ReadFile(file).value_or(""), *this);
            if (!KEY.empty() && !serverHash.empty() && !savePass.empty() && !saveSalt.empty()) return;
        } catch (const engine::JsonError&) { // its text would tell what stands there
        }
        engine::log::Error("{} can't be read: it is kept beside a new one", file.string());
        std::filesystem::rename(file, file.string() + ".bad", error);
    }
    KEY = Draw(20, lettersAndDigits);
    serverHash = StringCipher::Encrypt(Draw(40, lettersAndDigits), KEY);
    savePass = Draw(14, lettersAndDigits);
    saveSalt = Draw(9, lowerCase);
    _areKept = engine::WriteFile(file, engine::Write(*this).Write());
}

bool SecurityInternalSettings::AreKept() {
    if (!_areKept) _areKept = engine::WriteFile(engine::SaveFolder() / "secrets.json", engine::Write(*this).Write());
    return _areKept;
}

} // namespace game
