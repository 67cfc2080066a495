#pragma once

namespace engine {

/// Reads every model, clip, palette, material and effect, and reports what can't be used as a content error.
void CheckWorld();

} // namespace engine
