#pragma once

namespace engine {

/// Reads every model, clip, palette and material, and reports what can't be used as a content error.
void CheckWorld();

} // namespace engine
