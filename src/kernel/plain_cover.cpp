/*
 * Enters a scene while acting as its loading screen. DoStart passes the task itself to the kernel,
 * which can then drive the cover through ILoadingScreen: Show fades it in and reports back, and
 * Hide fades it out.
 */
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/tween/tween.h"
#include "kernel/kernel.h"

namespace game {

/// Enters a scene behind a cover of its own, which fades in and out.
class TaskEnterBehindCover final : public Task, public ILoadingScreen {
public:
    // Counts as visible during both fades, as soon as the alpha is above 0.
    bool IsVisible() const override { return cover->Alpha() > 0; }
    void Show() override { ShowAndTell().Detach(); }
    void Hide() override { Fade(0); }
    void SetProgress(float progress) override { bar->SetFillAmount(progress); }

    void List(engine::Fields& f) override {
        Task::List(f);
        f("sceneId", sceneId)("cover", cover)("bar", bar);
    }
    int sceneId = 0;
    engine::Ref<engine::CanvasGroup> cover;
    engine::Ref<engine::Image> bar;

private:
    void DoStart() override {
        _kernel->EnterScene(sceneId, this);
        // The task completes without awaiting a fade, though the kernel was given it as the
        // loading screen.
        Complete();
    }
    engine::Tween Fade(float alpha) {
        return engine::Animate(*cover, &engine::CanvasGroup::Alpha, &engine::CanvasGroup::SetAlpha, alpha, 0.2f);
    }
    engine::Flow<> ShowAndTell() {
        // The kernel hears of the cover only once the fade has ended.
        co_await Fade(1);
        _kernel->MarksLoadingScreenAsShown();
    }

    engine::Injected<Kernel> _kernel;
};

const auto& coverType = engine::ComponentType::Of<TaskEnterBehindCover>("TaskEnterBehindCover");

} // namespace game
