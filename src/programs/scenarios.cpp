// Plays the scenarios that prove the rules of buildings, and lists each by name with its result. 0 if all have passed.

#include <cstdio>
#include <filesystem>

#include "engine/base/files.h"
#include "programs/scenarios/scenario.h"

int main(int argc, char**) {
    if (argc > 1) {
        std::fputs("usage: scenarios\nIt always plays all of them.\n", stderr);
        return 2;
    }
    std::filesystem::current_path(engine::DataFolder()); // the scenarios name their files from here
    const bool buildings = game::kit::buildingTests.Run();
    const bool rooms = game::kit::roomTests.Run();
    return buildings && rooms ? 0 : 1;
}
