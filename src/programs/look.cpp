// Draws any model, city or template of the interface into a picture, for those who make them:
//     look people/citizen_03 out.png [size 720 1280] [state walk] [turn 15] [down 50] [hour 12] [at 0 0 -2.5] [away 80]
//     look ui/simple_popup out.png [size 720 1280] [language JA] [text Container/Message "Our phones are busy"]
// Without `at` and `away` all of the model is in view. It also says how many triangles that is, except for what stands
// on the model by itself.

#include <cstdio>

#include "engine/canvas/canvas.h"
#include "engine/canvas/label.h"
#include "engine/draw/window.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/text/content.h"
#include "engine/text/localization.h"
#include "engine/world/camera.h"
#include "engine/world/light.h"

using namespace engine;

namespace {

void ShowModel(SceneObject& scene, const std::string& model, Line& line) {
    SceneObject& object = scene.AddChild("model");
    object.Add<ModelView>().Show(model);
    std::printf("%zu triangles\n", Model::Get(model)->Triangles().Triangles());
    const glm::vec4 bounds = Model::Get(model)->Bounds();
    glm::vec3 at(bounds);
    float turn = 15, down = 50, away = bounds.w * 5;
    while (!line.AtEnd()) {
        if (line.Take("state")) {
            const std::string state(line.Word("a state"));
            if (!Model::Get(model)->FindState(state)) line.Fail("there is no state " + state);
            object.Need<Animator>().Play(state);
        } else if (line.Take("turn")) {
            turn = line.Number("an angle");
        } else if (line.Take("down")) {
            down = line.Number("an angle");
        } else if (line.Take("hour")) {
            GlobalValues::The().Set("_CyclePosition", line.Number("an hour") / 24);
        } else if (line.Take("at")) {
            for (int i = 0; i < 3; ++i) at[i] = line.Number("a place");
        } else if (line.Take("away")) {
            away = line.Number("a distance");
        } else {
            line.End();
        }
    }
    Camera& camera = scene.AddChild("camera").Add<Camera>();
    camera.nearest = away / 20;
    camera.farthest = away * 5;
    camera.LookAt(at, away, turn, down);
}

} // namespace

int main(int argc, char** argv) {
    if (argc < 3 || argv[1][0] == '-') {
        std::fprintf(stderr,
                     "usage: look MODEL FILE.png [size WIDTH HEIGHT] [state STATE] [turn DEGREES] [down DEGREES]\n"
                     "            [hour HOUR] [at X Y Z] [away DISTANCE]\n"
                     "       look ui/TEMPLATE FILE.png [size WIDTH HEIGHT] [language FR] [text PLACE TEXT]…\n");
        return 2;
    }
    std::string words;
    for (int i = 1; i < argc; ++i) {
        const std::string word = argv[i];
        words += (word.find(' ') == std::string::npos ? word : '"' + word + '"') + ' ';
    }
    try {
        Line line(std::make_shared<std::string>("look"), 1, words);
        const std::string what(line.Word("a model or template")), file(line.Word("a file for the picture"));

        Container nothing;
        SceneObject& scene = Scenes::The().Make("look", nothing);
        if (line.Take("size")) {
            const int width = line.Integer("a width"), height = line.Integer("a height");
            if (width < 1 || height < 1) line.Fail("width and height have to be above 0");
            Window::The().SetSize({width, height});
        }
        if (what.starts_with("ui/")) {
            if (line.Take("language") && !Localization::The().SwitchLanguage(line.Word("a language")))
                line.Fail("there is no such language");
            SceneObject& canvas = scene.AddChild("screen");
            canvas.Add<Canvas>();
            SceneObject& screen = Create(what, canvas);
            screen.SetActive(true);
            while (line.Take("text")) {
                const std::string place(line.Word("a place"));
                const SceneObject* object = screen.Find(place);
                Label* label = object ? object->Get<Label>() : nullptr;
                if (!label) line.Fail("there is no text at " + place);
                label->SetText(std::string(line.Word("a text")));
            }
            line.End();
        } else {
            ShowModel(scene, what, line);
        }
        FrameLoop::The().Step(0);
        const bool isWritten = Window::The().Shot().WritePng(file);
        std::fflush(stdout);
        std::_Exit(isWritten && ReportedContentErrors() == 0 ? 0 : 1); // the driver's own memory is its own affair
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
