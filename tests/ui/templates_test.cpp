#include <gtest/gtest.h>

#include <filesystem>

#include "engine/base/files.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/label.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/text/localization.h"

namespace game {
namespace {

using namespace engine;

TEST(TemplatesTest, AllPartsOfTheInterfaceAreThereAndTheirTextsFitInEveryLanguage) {
    Container nothing;
    SceneObject& screen = Scenes::The().Make("screen", nothing);
    screen.Add<Canvas>();
    for (const auto& file : std::filesystem::directory_iterator(DataFolder() / "templates/ui"))
        if (file.is_regular_file()) Create("ui/" + file.path().stem().string(), screen);
    EXPECT_EQ(ReportedContentErrors(), 0);
    for (const Language& language : Localization::Languages()) {
        Localization::The().SwitchLanguage(language.code);
        for (const Label* label : screen.AllBelow<Label>())
            EXPECT_FALSE(label->IsCut()) << label->Host().Path() << ": " << label->Text();
    }
    Localization::The().SwitchLanguage(LanguageCode::EN);
    EXPECT_EQ(ReportedContentErrors(), 0);
    Scenes::The().Clear();
}

} // namespace
} // namespace game
