#pragma once

#include <map>
#include <string>

namespace engine {

/// Files that stand below the data folder for as long as this lives, such as those that were downloaded. What the
/// folder has itself comes first. Sounds, fonts, texts, machines and game data come only from the folder.
class ExtraDataFiles {
public:
    using Files = std::map<std::string, std::string, std::less<>>; ///< what stands in each, by its path
    explicit ExtraDataFiles(Files files);
    ~ExtraDataFiles();
    ExtraDataFiles(const ExtraDataFiles&) = delete;

    const Files& All() const { return _files; }

private:
    const Files _files;
};

} // namespace engine
