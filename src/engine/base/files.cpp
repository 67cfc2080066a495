#include "engine/base/files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fstream>

#include "engine/base/extra_files.h"
#include "engine/base/log.h"

namespace engine {
namespace {

std::filesystem::path dataFolder = CHIEF_DATA;
std::filesystem::path saveFolder = "save";

std::vector<const ExtraDataFiles*> extraFiles;

/// Null if none of them has it.
const std::string* FindExtra(const std::filesystem::path& path) {
    for (const ExtraDataFiles* extra : extraFiles)
        if (const auto found = extra->All().find(path.generic_string()); found != extra->All().end())
            return &found->second;
    return nullptr;
}

/// The path doesn't lead out of the folder that it is given below.
bool StaysInside(const std::filesystem::path& path) {
    return path.is_relative() && *path.lexically_normal().begin() != "..";
}

bool WriteAll(int file, std::string_view content) {
    while (!content.empty()) {
        const ssize_t written = write(file, content.data(), content.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        content.remove_prefix(static_cast<size_t>(written));
    }
    return true;
}

/// A file that is new or renamed is there after a power cut only if its folder was written, too.
void SyncFolderOf(const std::filesystem::path& path) {
    const std::filesystem::path folder = path.has_parent_path() ? path.parent_path() : ".";
    const int file = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (file < 0) return;
    fsync(file);
    close(file);
}

void MakeFolderOf(const std::filesystem::path& path) {
    const std::filesystem::path folder = path.parent_path();
    std::error_code error;
    if (folder.empty() || std::filesystem::exists(folder, error)) return;
    MakeFolderOf(folder);
    if (std::filesystem::create_directory(folder, error)) SyncFolderOf(folder);
}

} // namespace

ExtraDataFiles::ExtraDataFiles(Files files) : _files(std::move(files)) {
    extraFiles.push_back(this);
}
ExtraDataFiles::~ExtraDataFiles() {
    std::erase(extraFiles, this);
}

const std::filesystem::path& DataFolder() {
    return dataFolder;
}
void SetDataFolder(std::filesystem::path folder) {
    dataFolder = std::move(folder);
}
const std::filesystem::path& SaveFolder() {
    return saveFolder;
}
void SetSaveFolder(std::filesystem::path folder) {
    saveFolder = std::move(folder);
}

bool LockSaveFolder() {
    std::error_code error;
    std::filesystem::create_directories(saveFolder, error);
    // Later errors would say only that there is no such folder.
    if (error) log::Error("can't make {}: {}", saveFolder.string(), error.message());
    const int file = open((saveFolder / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0) return true; // whoever can't write there can't spoil anything either
    return flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK; // the system lets go of it at the end
}

std::optional<std::string> ReadFile(const std::filesystem::path& path) {
    std::error_code none;
    if (std::filesystem::is_directory(path, none)) return std::nullopt;
    std::ifstream in(path, std::ios::binary | std::ios::ate);
    if (!in) return std::nullopt;
    std::string content(static_cast<size_t>(in.tellg()), '\0');
    in.seekg(0);
    in.read(content.data(), static_cast<std::streamsize>(content.size()));
    if (!in) return std::nullopt;
    return content;
}

bool MayExist(const std::filesystem::path& path) {
    std::error_code none;
    return std::filesystem::symlink_status(path, none).type() != std::filesystem::file_type::not_found;
}

bool IsUnreadable(const std::filesystem::path& path) {
    return MayExist(path) && !ReadFile(path);
}

bool HasDataFile(const std::filesystem::path& path) {
    std::error_code none;
    return StaysInside(path) && (std::filesystem::is_regular_file(dataFolder / path, none) || FindExtra(path));
}

std::optional<std::string> ReadDataFile(const std::filesystem::path& path) {
    if (!StaysInside(path)) return std::nullopt;
    auto content = ReadFile(dataFolder / path);
    if (const std::string* extra = content ? nullptr : FindExtra(path)) content = *extra;
    return content;
}

bool WriteFile(const std::filesystem::path& path, std::string_view content) {
    MakeFolderOf(path);
    const std::filesystem::path next = path.string() + ".new";
    const int file = open(next.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    bool good = file >= 0 && WriteAll(file, content) && fsync(file) == 0;
    if (file >= 0 && close(file) != 0) good = false;
    if (good && std::rename(next.c_str(), path.c_str()) == 0) {
        SyncFolderOf(path);
        return true;
    }
    log::Error("can't write {}: {}", path.string(), std::strerror(errno));
    if (file >= 0) unlink(next.c_str());
    return false;
}

bool AppendFile(const std::filesystem::path& path, std::string_view content, bool waitsForDisk) {
    MakeFolderOf(path);
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    const off_t end = file < 0 ? 0 : lseek(file, 0, SEEK_END);
    bool good = file >= 0 && WriteAll(file, content) && (!waitsForDisk || fsync(file) == 0);
    if (!good) log::Error("can't write {}: {}", path.string(), std::strerror(errno));
    if (file >= 0 && !good && ftruncate(file, end) != 0) log::Error("only a part was written to {}", path.string());
    if (file >= 0 && close(file) != 0) good = false;
    if (good && waitsForDisk && end == 0) SyncFolderOf(path);
    return good;
}

std::vector<std::string> DataFiles(const std::string& folder, std::string_view extension) {
    std::vector<std::string> found;
    std::error_code error;
    for (std::filesystem::recursive_directory_iterator at(dataFolder / folder, error), end; !error && at != end;
         at.increment(error)) {
        if (at->is_regular_file() && at->path().extension() == extension)
            found.push_back(at->path().lexically_relative(dataFolder).generic_string());
    }
    std::sort(found.begin(), found.end());
    return found;
}

} // namespace engine
