#include "kit/services/service_section.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/inject/installer.h"
#include "kit/editor/game_editor.h"

namespace game::kit {

void ServiceSection::Ask(const CallKind& kind, const engine::Json::Object& parameters) {
    const auto call = _calls->Create(kind);
    for (const auto& [name, value] : parameters) call->Set(name, value);
    answer = fmt::format("{} is asked", kind.command);
    call->Call(engine::On<&ServiceSection::OnAnswer>(*this), engine::On<&ServiceSection::OnAnswer>(*this));
}

void ServiceSection::OnAnswer(CallBase& call) {
    answer = fmt::format("{}: {}, {}", call.Command(), call.result, call.errorCode);
}

namespace {

using namespace GameEditorUI;

/// Whoever signed up in the scene that runs. One that is open has the page to itself.
class ServicesPage final : public IGameEditorMenu, public engine::Initializable {
public:
    ServicesPage() : IGameEditorMenu("Services") {}

    void Initialize() override { GameEditor::instance->RegisterMenu(*this); }
    void DrawEditor() override {
        const auto sections = SceneContainer().All<ServiceSection>();
        const auto open = std::ranges::find_if(sections, &ServiceSection::isOpen);
        StartScroll(_position);
        open == sections.end() ? DrawNames(sections) : DrawOpen(**open);
        EndScroll();
    }

private:
    /// Two beside each other.
    static void DrawNames(const std::vector<ServiceSection*>& sections) {
        for (size_t i = 0; i < sections.size(); ++i) {
            if (i % 2 == 0) StartRow();
            if (Button(sections[i]->name)) sections[i]->isOpen = true;
            if (i % 2 == 1 || i + 1 == sections.size()) EndRow();
        }
    }
    static void DrawOpen(ServiceSection& section) {
        section.isOpen = StartCollapse(section.name, true);
        if (section.isOpen) {
            Label(section.answer); // above what may be long
            section.Draw();
        }
        EndCollapse();
    }

    glm::vec2 _position{0};
};

} // namespace

const engine::Installer services("ServicesInstaller", [](engine::Container& container) {
    container.Bind<ServicesPage>().To<ServicesPage>();
});

} // namespace game::kit
