#include "framework/server/crypt/secrets.h"

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/crypto.h"
#include "framework/server/crypt/ciphers.h"

namespace game {
namespace {

/// Drawn from these letters by the cryptography library, not by the game's own Random.
std::string AnyText(size_t length, std::string_view letters) {
    std::string text;
    while (text.size() < length) {
        const auto number = static_cast<unsigned char>(engine::RandomBytes(1)[0]);
        if (number < 256 / letters.size() * letters.size()) text += letters[number % letters.size()]; // equally likely
    }
    return text;
}

std::filesystem::path File() {
    return engine::SaveFolder() / "secrets.json";
}
std::filesystem::path Copy() {
    return engine::SaveFolder() / "secrets.json.copy";
}

constexpr std::string_view lowerCase = "abcdefghijklmnopqrstuvwxyz";
constexpr std::string_view lettersAndDigits = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";

} // namespace

void SecurityInternalSettings::List(engine::Fields& f) {
    f("KEY", KEY)("serverHash", serverHash)("savePass", savePass)("saveSalt", saveSalt);
    f("serverAddress", serverAddress);
}

void SecurityInternalSettings::OnMade() {
    const std::filesystem::path file = File();
    _text = ReadFrom(file);
    if (_text.empty()) {
        _text = ReadFrom(Copy());
        if (_text.empty()) Draw();
        if (_text.empty() && (engine::IsUnreadable(file) || engine::IsUnreadable(Copy()))) {
            engine::log::Error("{} can't be read at the moment, so the game won't be saved locally", file.string());
            return;
        }
        std::error_code error;
        std::filesystem::rename(file, file.string() + ".bad", error);
        if (!error)
            engine::log::Error("{0} can't be read: it is now {0}.bad, and another one takes its place", file.string());
        if (_text.empty()) _text = engine::Write(*this).Write();
    }
    _areKept = Keep();
}

std::string SecurityInternalSettings::ReadFrom(const std::filesystem::path& file) {
    const std::string text = engine::ReadFile(file).value_or("");
    try {
        engine::ReadText(text, *this);
    } catch (const engine::JsonError&) { // its message would tell what stands there
        return "";
    }
    const bool isWhole = !savePass.empty() && !saveSalt.empty() && StringCipher::Decrypt(serverHash, KEY);
    return isWhole ? text : "";
}

void SecurityInternalSettings::Draw() {
    KEY = AnyText(20, lettersAndDigits);
    serverHash = StringCipher::Encrypt(AnyText(40, lettersAndDigits), KEY);
    savePass = AnyText(14, lettersAndDigits);
    saveSalt = AnyText(9, lowerCase);
    serverAddress.clear();
}

/// One of the two is enough.
bool SecurityInternalSettings::Keep() const {
    const auto isKeptIn = [this](const std::filesystem::path& file) {
        return engine::ReadFile(file) == _text || engine::WriteFile(file, _text);
    };
    const bool isInFile = isKeptIn(File()), isInCopy = isKeptIn(Copy());
    return isInFile || isInCopy;
}

bool SecurityInternalSettings::EnsureKept() {
    if (!_areKept && !_text.empty()) _areKept = Keep();
    return _areKept;
}

} // namespace game
