#pragma once

namespace engine {

/// Lets every cache forget what nobody uses any more.
void ReleaseUnusedAssets();

/// How one cache does that. Stands once beside it: `const CacheTrim models(&ForgetUnusedModels);`
struct CacheTrim {
    explicit CacheTrim(void (*forgetUnused)());
};

} // namespace engine
