#pragma once

#include "engine/inject/container.h"

namespace game {

/// What stands in place of the game while that is open in another window: a message whose button ends the program.
class SecondWindow final : public engine::Object {
public:
    SecondWindow();
    ~SecondWindow() override;

private:
    void Close();

    engine::Owned<engine::Container> _container = engine::MakeOwned<engine::Container>();
};

} // namespace game
