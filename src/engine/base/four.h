#pragma once

namespace engine {

/// Numbers with which the processor does the same at once.
using Four = float __attribute__((vector_size(16)));

} // namespace engine
