#pragma once

namespace engine {

/// Four numbers that the processor works on at once (SIMD).
using Four = float __attribute__((vector_size(16)));

} // namespace engine
