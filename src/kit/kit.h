#pragma once

namespace game::kit {

/// Makes this program start in the kit's scene, for a developer: with scenes/Kit.txt beside what outlives all scenes,
/// and a save folder of its own. A program calls it before it makes the game.
void Open();

} // namespace game::kit
