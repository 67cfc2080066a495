#pragma once

#include "engine/canvas/rect.h"

namespace engine {

/// A movement that goes on for as long as the thing is seen: rays turn, offers breathe, pointers bob. Give it an object
/// of its own, since nobody else can turn, scale or move that meanwhile.
class Motion final : public RectPart {
public:
    void List(Fields& f) override { f("turn", _turn)("breathe", _breathe)("bob", _bob); }
    void OnUpdate() override;

private:
    float _turn = 0;    // seconds for once around
    float _breathe = 0; // seconds from small to small
    float _bob = 0;     // seconds from low to low
};

} // namespace engine
