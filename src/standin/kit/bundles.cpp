#include "standin/kit/bundles.h"

#include "engine/base/files.h"
#include "engine/crypto.h"
#include "framework/server/downloaded_bundles.h"

namespace game::standin {
namespace {

using engine::Json;

const std::filesystem::path folder = "kit/bundles";

/// The files of all bundles, by their names.
engine::OrderedMap<std::string, Json> ReadAll() {
    engine::OrderedMap<std::string, Json> bundles;
    for (const char* ending : {".txt", ".svg"})
        for (const std::filesystem::path path : engine::DataFiles(folder.string(), ending)) {
            const auto below = path.lexically_relative(folder);
            const std::string name = below.begin()->string();
            bundles[name][below.lexically_relative(name).generic_string()] = engine::ReadDataFile(path).value_or("");
        }
    return bundles;
}

} // namespace

void AddBundles(Json& gameData) {
    for (const auto& [name, files] : ReadAll()) {
        const std::string text = files.Write();
        gameData["bundles"][name] = engine::Write(BundleModel{.name = name,
                                                              .url = "bundles",
                                                              .hash = engine::Md5(text),
                                                              .crc = std::to_string(DownloadedBundles::CrcOf(text)),
                                                              .size = static_cast<int>(text.size())});
    }
}

std::string PackBundle(std::string_view name) {
    const auto bundles = ReadAll();
    const Json* files = bundles.Find(name);
    return files ? files->Write() : "";
}

} // namespace game::standin
