#pragma once

#include "engine/record/json.h"

/// Bundles for download, which the server packs of data/kit/bundles: a folder each, which is laid out as data/ is.
namespace game::standin {

/// Makes them known to the game.
void AddBundles(engine::Json& gameData);
/// Empty if there is none of this name.
std::string PackBundle(std::string_view name);

} // namespace game::standin
