#pragma once

namespace game::kit {

/// Reports what the game can't read of data/kit, every name there that stands for nothing (data/kit/references.txt),
/// and bundles whose templates can't be made.
void CheckKit();

} // namespace game::kit
