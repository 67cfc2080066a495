#pragma once

#include <memory>

namespace engine {

/// Something that is under way for as long as somebody holds it. A flow that is stopped lets go of it, too:
///
///     const auto work = _work.Begin();
///     co_await …;
class Activity {
public:
    /// Or joins those who are at it already.
    [[nodiscard]] std::shared_ptr<void> Begin() {
        std::shared_ptr<void> held = _held.lock();
        if (!held) _held = held = std::make_shared<char>();
        return held;
    }
    bool IsUnderWay() const { return !_held.expired(); }

private:
    std::weak_ptr<void> _held;
};

} // namespace engine
