#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The folder of everything authored. Paths of content are given below it, with forward slashes.
const std::filesystem::path& DataFolder();
void SetDataFolder(std::filesystem::path folder);

/// The folder for what the game keeps on the device.
const std::filesystem::path& SaveFolder();
void SetSaveFolder(std::filesystem::path folder);
/// Keeps it for this program as long as that runs. False if another one has it.
bool LockSaveFolder();

/// The whole file, or nothing if it can't be read.
std::optional<std::string> ReadFile(const std::filesystem::path& path);
/// False only if it is certain that there is no such file.
bool MayExist(const std::filesystem::path& path);
/// There is a file, but the system doesn't give it. Later it may, so nothing should take its place.
bool IsUnreadable(const std::filesystem::path& path);

/// Whether there is such a file below the data folder, and the whole of it. A path that leads out of the folder names
/// nothing, whoever gave it.
bool HasDataFile(const std::filesystem::path& path);
std::optional<std::string> ReadDataFile(const std::filesystem::path& path);

/// Replaces the file as a whole, and waits until the disk has it: after a crash, a power cut or a full disk it holds
/// either the old content or the new one. Creates missing folders. False, with a line in the log, if it can't be
/// written; the old file is then untouched.
bool WriteFile(const std::filesystem::path& path, std::string_view content);

/// Adds to the end of a file, all or nothing. Who doesn't wait for the disk may find the last additions missing or in
/// pieces after a power cut. Creates what is missing. False, with a line in the log, if it can't be written.
bool AppendFile(const std::filesystem::path& path, std::string_view content, bool waitsForDisk = false);

/// All files below a folder of the data with this extension (".txt"), as paths below the data folder, sorted.
std::vector<std::string> DataFiles(const std::string& folder, std::string_view extension);

} // namespace engine
