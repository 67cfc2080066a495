#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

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
