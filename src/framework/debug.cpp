#include "framework/debug.h"

#include "engine/base/parse.h"
#include "engine/world/debug_lines.h"

namespace game {

void Debug::DrawLine(const glm::vec3& a, const glm::vec3& b, const engine::Colour& color) {
    engine::DebugLines::The().Add(a, b, color);
}

std::vector<std::string> Debug::Chop(std::string_view value, size_t length) {
    std::vector<std::string> pieces;
    size_t letters = 0;
    for (const char byte : value) {
        const bool isLetter = !engine::IsContinuationByte(byte);
        if (pieces.empty() || (isLetter && letters % length == 0)) pieces.emplace_back();
        pieces.back() += byte;
        letters += isLetter;
    }
    return pieces;
}

} // namespace game
