#include "engine/base/memory.h"

#include <vector>

namespace engine {
namespace {

std::vector<void (*)()>& Trims() {
    static std::vector<void (*)()> trims;
    return trims;
}

} // namespace

CacheTrim::CacheTrim(void (*forgetUnused)()) {
    Trims().push_back(forgetUnused);
}

void ReleaseUnusedAssets() {
    for (const auto forgetUnused : Trims()) forgetUnused();
}

} // namespace engine
