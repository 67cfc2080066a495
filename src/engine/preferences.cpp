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

/// The file is written anew once this many of its changes have been replaced by later ones.
constexpr size_t maxReplaced = 1000;

constexpr size_t secretSize = 32;
constexpr size_t longestCopied = 1000; // what is longer can be had again

std::filesystem::path CopyOf(const std::filesystem::path& file) {
    return file.string() + ".copy";
}

/// The one in the save folder, made anew once another folder is set.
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
    const std::vector<Json> changes = ParseLines(ReadFile(_file).value_or(""));
    for (const Json& change : changes)
        if (const auto* members = change.As<Json::Object>())
            for (const auto& [key, value] : *members) _values[key] = value;
    std::erase_if(_values, [](const auto& entry) { return entry.second.IsNull(); });
    if (changes.size() <= _values.size() + maxReplaced) return;
    std::string fresh;
    for (const auto& [key, value] : _values) fresh += ChangeOf(key, value);
    WriteFile(_file, fresh);
}

void Preferences::Set(std::string_view key, Json value) {
    const auto old = _values.find(key);
    if (old == _values.end() ? value.IsNull() : old->second == value) return;
    _unwritten += ChangeOf(key, value);
    if (AppendFile(_file, _unwritten)) _unwritten.clear();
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

int64_t Preferences::GetInt(std::string_view key, int64_t otherwise) const {
    const auto found = _values.find(key);
    const auto* number = found == _values.end() ? nullptr : found->second.As<int64_t>();
    return number ? *number : otherwise;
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

/// Empty if there is none yet, or none that can be read. The copy holds its own hash, which shows whether it is whole.
std::string ProtectedPreferences::Secret() const {
    const std::filesystem::path file = _folder / "key", copyFile = CopyOf(file);
    const auto secret = ReadFile(file), copy = ReadFile(copyFile);
    if (copy && copy->size() == 2 * secretSize) {
        std::string copied = copy->substr(0, secretSize);
        if (Sha256(copied) == copy->substr(secretSize)) {
            if (secret != copied) WriteFile(file, copied);
            return copied;
        }
    }
    if (secret && secret->size() == secretSize) {
        WriteFile(copyFile, *secret + Sha256(*secret));
        return *secret;
    }
    if (MayExist(file) || MayExist(copyFile))
        log::Error("{} can't be read, but protected preferences need it", file.string());
    return "";
}

/// For the first preference, and when both copies are broken for good. Empty if none can be kept: nothing must be
/// enciphered with it then.
std::string ProtectedPreferences::MakeSecret() {
    const std::filesystem::path file = _folder / "key";
    if (IsUnreadable(file) || IsUnreadable(CopyOf(file))) return "";
    if (MayExist(file) || MayExist(CopyOf(file))) {
        const std::filesystem::path aside = _folder.string() + ".broken";
        std::error_code error;
        std::filesystem::remove_all(aside, error);
        std::filesystem::rename(_folder, aside, error);
        if (error) return "";
    }
    std::string secret = RandomBytes(secretSize);
    return WriteFile(CopyOf(file), secret + Sha256(secret)) && WriteFile(file, secret) ? secret : "";
}

bool ProtectedPreferences::IsOutOfReach(std::string_view key) const {
    const std::filesystem::path secret = _folder / "key";
    for (const std::filesystem::path& file : {secret, FileOf(key)})
        if (IsUnreadable(file) && !ReadFile(CopyOf(file))) return true;
    return false;
}

std::string ProtectedPreferences::Get(std::string_view key) const {
    const std::filesystem::path file = FileOf(key);
    if (!Has(key)) return "";
    const std::string secret = Secret();
    if (secret.empty()) return "";
    for (const std::filesystem::path& each : {file, CopyOf(file)}) {
        const auto sealed = ReadFile(each);
        if (auto text = sealed ? Unseal(*sealed, secret, key) : std::nullopt) return *std::move(text);
    }
    log::Error("the protected preference \"{}\" can't be read and counts as empty", key);
    return "";
}

void ProtectedPreferences::Set(std::string_view key, std::string_view value) {
    std::string secret = Secret();
    if (secret.empty()) secret = MakeSecret();
    if (secret.empty()) return;
    const std::string sealed = Seal(value, secret, key);
    const std::filesystem::path file = FileOf(key);
    std::error_code error;
    std::filesystem::remove(CopyOf(file), error); // the old value must not come back
    if (WriteFile(file, sealed) && sealed.size() <= longestCopied) WriteFile(CopyOf(file), sealed);
}

bool ProtectedPreferences::Has(std::string_view key) const {
    std::error_code error;
    return std::filesystem::exists(FileOf(key), error) || std::filesystem::exists(CopyOf(FileOf(key)), error);
}

} // namespace engine
