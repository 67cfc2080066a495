#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

#include "engine/record/fields.h"

namespace engine {

/// Small things that the game remembers on this device: settings, flags, counters. A change is handed to the system at
/// once, so it outlives a crash of the game; after a power cut the last ones may be missing, never the rest.
class Preferences {
public:
    /// Those in the save folder.
    static Preferences& The();
    explicit Preferences(std::filesystem::path file);

    std::string GetString(std::string_view key, std::string_view otherwise = "") const;
    int64_t GetInt(std::string_view key, int64_t otherwise = 0) const;
    float GetFloat(std::string_view key, float otherwise = 0) const;
    void SetString(std::string_view key, std::string_view value) { Set(key, value); }
    void SetInt(std::string_view key, int64_t value) { Set(key, value); }
    void SetFloat(std::string_view key, float value) { Set(key, Write(value)); }
    bool Has(std::string_view key) const { return _values.contains(key); }
    void Erase(std::string_view key) { Set(key, nullptr); }

private:
    void Set(std::string_view key, Json value);

    std::filesystem::path _file; // a change a line, the latest counts
    std::map<std::string, Json, std::less<>> _values;
    std::string _unwritten; // changes that found no room on the disk; they are written with the next one
};

/// Texts that shouldn't lie about in the clear: the player's id, the game data. Each is a file of its own, enciphered,
/// replaced as a whole, and may be megabytes long. One that was damaged or changed reads as empty; of their key and of
/// what is short there is a second copy.
///
/// The key lies beside them, since the game must read them without asking anybody. This keeps out the curious and
/// notices tampering by hand; it does not protect anything against the owner of the device.
class ProtectedPreferences {
public:
    /// Those in the save folder.
    static ProtectedPreferences& The();
    explicit ProtectedPreferences(std::filesystem::path folder) : _folder(std::move(folder)) {}

    /// Empty if there is none.
    std::string Get(std::string_view key) const;
    void Set(std::string_view key, std::string_view value);
    bool Has(std::string_view key) const;
    /// It reads as empty, but only for now: there is a file that the system doesn't give.
    bool IsOutOfReach(std::string_view key) const;

private:
    std::filesystem::path FileOf(std::string_view key) const;
    std::string Secret() const;
    std::string MakeSecret();

    std::filesystem::path _folder;
};

} // namespace engine
