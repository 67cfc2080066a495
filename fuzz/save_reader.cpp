// Saved games as a broken disk, a strange server or a curious player would make them. Whatever is read as a whole has
// to come back the same from the next save.

#include <cstdlib>

#include "engine/base/log.h"
#include "game/save/save_service.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::log::SetEnabled(false);
    const game::GameSaveSerializerService serializer;
    bool isWhole = false;
    const auto read = serializer.Deserialize({reinterpret_cast<const char*>(data), size}, &isWhole);
    if (!isWhole) return 0;
    const std::string saved = serializer.Serialize(*read);
    const auto again = serializer.Deserialize(saved, &isWhole);
    if (!isWhole || serializer.Serialize(*again) != saved) std::abort();
    return 0;
}
