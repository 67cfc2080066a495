#pragma once

#include "engine/flow/flow.h"
#include "engine/inject/container.h"

namespace game {

/// Says in which order the game's services begin, tick and end. The camera, the music and the menus always run; the
/// others while the game is played.
class GameSystem final : public engine::Object, public engine::Tickable {
public:
    bool IsPlaying() const { return _isPlaying; }
    void Pause() { SetPlaying(false); }
    void Resume() { SetPlaying(true); }

    void Initialize();
    /// Over when the city is unloaded. Everything can be initialised again.
    engine::Flow<> Dispose();
    void Tick() override;

private:
    void SetPlaying(bool isPlaying);

    bool _isPlaying = false;
};

} // namespace game
