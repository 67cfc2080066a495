#pragma once

#include <cstddef>

namespace engine {

/// Brings this into the processor's cache while other work is done. For loops over thousands of things that lie all
/// over the memory: waiting for each of them takes longer than what is done with it.
template <class T>
void Prefetch(const T& thing) {
    constexpr size_t line = 64; // bytes that come at a time
    for (size_t at = 0; at < sizeof(T); at += line) __builtin_prefetch(reinterpret_cast<const char*>(&thing) + at);
}

/// Lets every cache forget what nobody uses any more.
void ReleaseUnusedAssets();

/// How one cache does that. Stands once beside it: `const CacheTrim models(&ForgetUnusedModels);`
struct CacheTrim {
    explicit CacheTrim(void (*forgetUnused)());
};

} // namespace engine
