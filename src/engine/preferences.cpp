#include "engine/preferences.h"

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/crypto.h"

namespace engine {
namespace {

/// A line of the file. It begins with the line break, so that one cut short by a crash doesn't spoil the next.
std::string ChangeOf(std::string_view key, const Json& value) {
    Json change;
    change[key] = value;
    return "\n" + change.Write();
}

/// The file is written anew when it holds so many changes that others have replaced.
constexpr size_t mostReplaced = 1000;

constexpr size_t secretSize = 32;

/// False only if it is certain that there is no such file.
bool MayExist(const std::filesystem::path& file) {
    std::error_code none;
    return std::filesystem::symlink_status(file, none).type() != std::filesystem::file_type::not_found;
}

/// The one in the save folder; another one once that is another folder.
template <class T>
T& InSaveFolder(const char* name) {
    static std::filesystem::path folder;
    static std::optional<T> current;
    if (!current || folder.native() != SaveFolder().native()) {
        folder = SaveFolder();
        current.emplace(folder / name);
    }
    return *current;
}

} // namespace

Preferences& Preferences::The() {
    return InSaveFolder<Preferences>("preferences.txt");
}

Preferences::Preferences(std::filesystem::path file) : _file(std::move(file)) {
    const std::string text = ReadFile(_file).value_or("");
    size_t changes = 0;
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find('\n', start), text.size());
        const auto line = std::string_view(text).substr(start, end - start);
        start = end + 1;
        if (line.empty()) continue;
        ++changes;
        try {
            const Json change = Json::Parse(line);
            if (const auto* members = change.As<Json::Object>())
                for (const auto& [key, value] : *members) _values[key] = value;
        } catch (const JsonError&) {
            log::Warning("{}: one change is unreadable and left out", _file.string());
        }
    }
    std::erase_if(_values, [](const auto& entry) { return entry.second.IsNull(); });
    if (changes <= _values.size() + mostReplaced) return;
    std::string fresh;
    for (const auto& [key, value] : _values) fresh += ChangeOf(key, value);
    WriteFile(_file, fresh);
}

void Preferences::Set(std::string_view key, Json value) {
    const auto old = _values.find(key);
    if (old == _values.end() ? value.IsNull() : old->second == value) return;
    AppendFile(_file, ChangeOf(key, value));
    if (value.IsNull())
        _values.erase(old);
    else
        _values.insert_or_assign(std::string(key), std::move(value));
}

std::string Preferences::GetString(std::string_view key, std::string_view otherwise) const {
    const auto found = _values.find(key);
    const auto* text = found == _values.end() ? nullptr : found->second.As<std::string>();
    return text ? *text : std::string(otherwise);
}

int Preferences::GetInt(std::string_view key, int otherwise) const {
    const auto found = _values.find(key);
    const auto* number = found == _values.end() ? nullptr : found->second.As<int64_t>();
    return number ? static_cast<int>(*number) : otherwise;
}

float Preferences::GetFloat(std::string_view key, float otherwise) const {
    const auto found = _values.find(key);
    if (found == _values.end() || !found->second.IsNumber()) return otherwise;
    Codec<float>::Read(found->second, otherwise);
    return otherwise;
}

ProtectedPreferences& ProtectedPreferences::The() {
    return InSaveFolder<ProtectedPreferences>("protected");
}

std::filesystem::path ProtectedPreferences::FileOf(std::string_view key) const {
    return _folder / Md5(key); // a key may hold what a file name can't
}

/// Empty if there is none yet, or none that can be read.
std::string ProtectedPreferences::Secret() const {
    const std::filesystem::path file = _folder / "key";
    std::string secret = ReadFile(file).value_or("");
    if (secret.size() == secretSize) return secret;
    if (MayExist(file)) log::Error("{} can't be read, and without it no protected preference", file.string());
    return "";
}

/// For the first preference. A key that is there is never replaced: all that was enciphered with it would be lost.
/// Empty if none can be kept: nothing must be enciphered with it then.
std::string ProtectedPreferences::MakeSecret() {
    const std::filesystem::path file = _folder / "key";
    if (MayExist(file)) return "";
    std::string secret = RandomBytes(secretSize);
    return WriteFile(file, secret) ? secret : "";
}

std::string ProtectedPreferences::Get(std::string_view key) const {
    const auto sealed = ReadFile(FileOf(key));
    if (!sealed) return "";
    const std::string secret = Secret();
    if (secret.empty()) return "";
    auto text = Unseal(*sealed, secret, key);
    if (!text) log::Error("the protected preference \"{}\" is damaged and counts as empty", key);
    return std::move(text).value_or("");
}

void ProtectedPreferences::Set(std::string_view key, std::string_view value) {
    std::string secret = Secret();
    if (secret.empty()) secret = MakeSecret();
    if (!secret.empty()) WriteFile(FileOf(key), Seal(value, secret, key));
}

bool ProtectedPreferences::Has(std::string_view key) const {
    std::error_code error;
    return std::filesystem::exists(FileOf(key), error);
}

void ProtectedPreferences::Erase(std::string_view key) {
    std::error_code error;
    std::filesystem::remove(FileOf(key), error);
}

} // namespace engine
