#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iostream>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/parse.h"
#include "engine/base/random.h"
#include "engine/text/content.h"
#include "framework/start/app.h"
#include "programs/drive/drive.h"
#include "standin/server_service.h"

static int Usage() {
    std::fprintf(stderr,
                 "usage: drive [--data FOLDER] [--save FOLDER] [--server FOLDER] [--locale xx_XX] [--seed N]\n"
                 "             [--developer] [--kit] [SCRIPT]\n"
                 "Two save folders with one server folder are two devices, of which only one may run at a time.\n");
    return 2;
}

int main(int argc, char** argv) {
    setenv("LANG", "en_US.UTF-8", 1); // a script gives the same on every machine
    std::string script;
    uint64_t seed = 1;
    std::vector<void (*)()> starts;
    for (int i = 1; i < argc; ++i) {
        const std::string option = argv[i];
        const bool hasValue = i + 1 < argc;
        if (option == "--data" && hasValue) {
            engine::SetDataFolder(argv[++i]);
        } else if (const auto known = game::App::options.find(option); known != game::App::options.end()) {
            starts.push_back(known->second);
        } else if (option == "--server" && hasValue) {
            game::standin::ServerService::folder = argv[++i];
        } else if (option == "--save" && hasValue) {
            engine::SetSaveFolder(argv[++i]);
        } else if (option == "--locale" && hasValue) {
            setenv("LANG", argv[++i], 1); // the device's language, also after a restart
        } else if (option == "--seed" && hasValue) {
            const auto number = engine::ParseNumber<uint64_t>(argv[++i]);
            if (!number) {
                std::fprintf(stderr, "--seed: %s isn't a number\n", argv[i]);
                return 2;
            }
            seed = *number;
        } else if (option.starts_with("--") || !script.empty()) {
            return Usage();
        } else {
            script = option;
        }
    }
    std::ifstream file(script);
    if (!script.empty() && !file) {
        std::fprintf(stderr, "can't read %s\n", script.c_str());
        return 2;
    }
    if (!engine::LockSaveFolder()) {
        std::fprintf(stderr, "another game is using %s: choose a folder with --save\n", engine::SaveFolder().c_str());
        return 2;
    }
    for (const auto start : starts) start(); // now that the save folder is known
    engine::Random::The().Seed(seed);
    // The clock goes on from where the last run left it, so what one device does after another also happens later.
    const std::filesystem::path server = game::standin::ServerService::folder;
    const std::filesystem::path date = (server.empty() ? engine::SaveFolder() : server) / "date.txt";
    if (const auto left = engine::ReadFile(date)) engine::Clock::The().SetUtc(std::strtod(left->c_str(), nullptr) + 1);
    int result = 1;
    try {
        Drive drive;
        result = drive.Run(script.empty() ? std::cin : file, script.empty() ? "input" : script);
    } catch (const std::exception& error) {
        engine::log::Error("{}", error.what());
    }
    engine::WriteFile(date, std::to_string(engine::Clock::The().Utc()));
    std::fflush(stdout);
    return engine::ReportedContentErrors() > 0 ? 1 : result;
}
