#include "framework/ui/covers/cover_service.h"

#include "engine/canvas/graphic.h"
#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "engine/tween/tween.h"

namespace game {

const auto coverService = engine::ComponentType::Of<CoverService>("CoverService");

const engine::Installer coverInstaller("CoverModuleInstaller", [](engine::Container& container) {
    container.Bind<ICoverService>().From(&engine::InScene<CoverService>);
});

void CoverService::ShowBlackCover(float duration, std::function<void()> onFinished) {
    Show({5 / 255.0f, 5 / 255.0f, 15 / 255.0f}, duration, std::move(onFinished)); // of the night, not plain black
}

void CoverService::ShowWhiteCover(float duration, std::function<void()> onFinished) {
    Show({1, 1, 1}, duration, std::move(onFinished));
}

void CoverService::Show(const engine::Colour& colour, float duration, std::function<void()> onFinished) {
    for (engine::Tween& fade : std::exchange(_fades, {})) fade.Complete(); // or the cover would go at their end
    Host().Need<engine::Graphic>().SetColour(colour);
    Host().SetActive(true);
    Group().SetAlpha(0);
    Fade(1, duration).AppendCallback(std::move(onFinished));
}

void CoverService::HideCover(float duration, std::function<void()> onFinished) {
    Fade(0, duration).AppendCallback([this] { Host().SetActive(false); }).AppendCallback(std::move(onFinished));
}

engine::Sequence CoverService::Fade(float alpha, float duration) {
    engine::Sequence fade(*this);
    fade.Append(engine::Animate(Group(), &engine::CanvasGroup::Alpha, &engine::CanvasGroup::SetAlpha, alpha, duration));
    std::erase_if(_fades, [](const engine::Tween& other) { return !other.IsActive(); });
    _fades.push_back(fade);
    return fade;
}

} // namespace game
