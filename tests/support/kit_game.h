#pragma once

#include "engine/frame.h"
#include "framework/debug.h"
#include "framework/start/app.h"
#include "framework/start/kernel.h"
#include "kit/kit.h"
#include "kit/tutorial/tutorial.h"

namespace game::kit {

/// The real program as --kit starts it. It stands in the kit's scene.
class KitGame {
public:
    enum class Tutorial { Skipped, Running };
    explicit KitGame(Tutorial tutorial = Tutorial::Skipped) {
        Open();
        app.emplace();
        Advance(5);
        if (tutorial == Tutorial::Skipped) Scene().Get<TutorialController>("tutorial_DEMO").SkipTutorial();
    }
    ~KitGame() {
        app.reset();
        App::persistentScenes.resize(1);
        Debug::isDebugBuild = false;
    }
    static void Advance(double seconds) {
        for (; seconds > 0; seconds -= 0.02) engine::FrameLoop::The().Step(0.02);
    }
    static engine::SceneObject& SceneObject() { return *engine::Scenes::The().Find("Template"); }
    static engine::Container& Scene() { return SceneObject().Home(); }

    std::optional<App> app;
};

} // namespace game::kit
