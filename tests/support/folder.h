#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

#include "engine/base/files.h"

/// An empty folder of its own for as long as it stands; tests run side by side.
class TestFolder {
public:
    TestFolder()
        : path(std::filesystem::temp_directory_path() /
               ("chief_test_" + std::to_string(getpid()) + "_" + std::to_string(++count))) {
        std::filesystem::create_directories(path);
    }
    ~TestFolder() { std::filesystem::remove_all(path); }
    TestFolder(const TestFolder&) = delete;

    const std::filesystem::path path;

private:
    static inline int count = 0;
};

/// An empty data folder in place of the game's, for as long as it stands.
class TestData : public TestFolder {
public:
    TestData() { engine::SetDataFolder(path); }
    ~TestData() { engine::SetDataFolder(_games); }

private:
    const std::filesystem::path _games = engine::DataFolder();
};
