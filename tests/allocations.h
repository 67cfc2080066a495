#pragma once

#include <sanitizer/allocator_interface.h>

#include <cstddef>

inline constexpr bool areAllocationsCounted = __has_feature(address_sanitizer);

/// How many times memory was allocated since the first call. The difference of two calls tells what lies between. Only
/// the sanitised build counts.
inline size_t Allocations() {
#if __has_feature(address_sanitizer)
    static size_t count = 0;
    static const int hooked = __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { ++count; },
                                                                        [](const volatile void*) {});
    return hooked ? count : 0;
#else
    return 0;
#endif
}
