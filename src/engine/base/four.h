#pragma once

namespace engine {

/// Numbers with which the processor does the same at once (SIMD).
using Four = float __attribute__((vector_size(16)));

} // namespace engine
