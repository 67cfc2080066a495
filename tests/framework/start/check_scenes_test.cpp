#include <gmock/gmock.h>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/scene/template.h"
#include "engine/text/content.h"
#include "framework/start/app.h"
#include "support/folder.h"

namespace game {
namespace {

using testing::Contains;
using testing::IsEmpty;

/// A small game, with one slip at a time.
class CheckScenesTest : public testing::Test {
protected:
    CheckScenesTest() {
        engine::log::Listen([this](engine::LogLevel, std::string_view text) { told.emplace_back(text); });
    }
    ~CheckScenesTest() override {
        engine::log::Listen({});
        engine::Template::ForgetAll();
    }

    /// What is reported when this text is another one.
    std::vector<std::string> Check(const std::string& was = "", const std::string& is = "") {
        for (const auto& [path, text] : _files) {
            std::string content = text;
            if (const size_t at = content.find(was); at != std::string::npos) content.replace(at, was.size(), is);
            engine::WriteFile(_data.path / path, content);
        }
        engine::Template::ForgetAll();
        told.clear();
        CheckScenes();
        return told;
    }

    std::vector<std::string> told;

private:
    const TestData _data;
    const std::pair<const char*, const char*> _files[5] = {
        {"scenes/Project.txt",
         "install DIKernelInstaller DIMessageBusInstaller DITaskManagerInstaller\n"
         "object Kernel\n"
         "    Kernel tasks Boot\n"
         "    object Boot\n"
         "        TaskManager taskContainer self\n"
         "        object A\n"
         "            TaskUnloadScene sceneName Start\n"
         "        object B\n"
         "            Task dependencies A\n"},
        {"scenes/Start.txt", "object Control\n    SceneController\n"},
        {"settings/KernelSettings.txt",
         "scenes\n    - sceneName Start id 3 sceneControllerName Control\n"
         "initialSceneId 3\n"},
        {"settings/GameSettings.txt", "APP_VERSION 1\n"},
        {"settings/TaskManagerSettings.txt", "_enableTaskLogs false\n"},
    };
};

TEST_F(CheckScenesTest, FindsWhatWouldStopTheGame) {
    ASSERT_THAT(Check(), IsEmpty());
    const struct {
        const char *was, *is, *report;
    } cases[] = {
        {"sceneName Start\n", "sceneName Star\n",
         "scenes/Project.txt:7: TaskUnloadScene: sceneName: there is no scene \"Star\""},
        {"dependencies A", "dependencies B",
         "scenes/Project.txt: tasks wait in a circle: Project/Kernel/Boot/B → Project/Kernel/Boot/B"},
        {"object A", "object A off",
         "scenes/Project.txt: Project/Kernel/Boot/B waits for Project/Kernel/Boot/A, which takes no part"},
        {"DIKernelInstaller ", "", "scenes/Project.txt: Kernel needs game::KernelSettings, which nothing provides"},
        {"initialSceneId 3", "initialSceneId 4", "settings/KernelSettings.txt: no scene has the initialSceneId"},
        {"Name Control", "Name Contro", "settings/KernelSettings.txt: Start has no SceneController Contro"},
        {"Logs false", "Logs 5", "settings/TaskManagerSettings.txt:1: _enableTaskLogs: true or false expected, not 5"},
    };
    for (const auto& c : cases) EXPECT_THAT(Check(c.was, c.is), Contains(c.report));
}

} // namespace
} // namespace game
