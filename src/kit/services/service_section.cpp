#include "kit/services/service_section.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/inject/installer.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/login.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/error_codes.h"
#include "framework/start/restart_manager.h"
#include "framework/text/words.h"
#include "kit/editor/game_editor.h"
#include "kit/editor/server_calls.h"
#include "kit/warehouses/warehouse_filler.h"

namespace game::kit {

std::string ServiceSection::Outcome(int code) {
    return ErrorCodes::IsNoError(code) ? "done"
                                       : fmt::format("{} {}", code, ErrorCodesInverse::GetStringFromCode(code, ""));
}

std::function<void(const std::vector<GachaPrizesModel>&)> ServiceSection::TellPrizes() {
    return [self = engine::Ref(*this)](const std::vector<GachaPrizesModel>& prizes) {
        FillWarehouses(SceneContainer());
        std::vector<std::string> names;
        for (const GachaPrizesModel& prize : prizes) names.push_back(fmt::format("{} {}", prize.value, prize.json));
        if (self) self->answer = "In it: " + ToReadableString(names, ", ");
    };
}

namespace {

using namespace GameEditorUI;

/// The sections of the scene that runs. One that is open has the page to itself.
class ServicesPage final : public IGameEditorMenu, public engine::Initializable {
public:
    ServicesPage() : IGameEditorMenu("Services") {}

    void Initialize() override {
        GameEditor::instance->RegisterMenu(*this);
        _calls.Listen();
        _messageBus->SubscribeToGlobalBus(engine::On<&ServicesPage::OnSyncError>(*this));
    }
    void DrawEditor() override {
        const auto sections = SceneContainer().All<ServiceSection>();
        const auto open = std::ranges::find_if(sections, &ServiceSection::isOpen);
        Label(Possessions());
        Label(LastCall());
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

    static std::string Possessions() {
        std::vector<std::string> all;
        for (const auto& [resource, amount] : Get<UserModel>().resources)
            if (amount != 0) all.push_back(fmt::format("{} {}", amount.Get(), resource));
        return ToReadableString(all, ", ");
    }
    std::string LastCall() const {
        if (_calls.calls.empty()) return "";
        const ServerCallDebugEntry& last = _calls.calls.front();
        const std::string name = last.route.substr(last.route.rfind('/') + 1);
        if (last.errorCode == ServerCallDebugEntry::unknown) return name + " is asked …";
        const bool isAnew = last.route == CallUserLogin.command && !_disputed.empty();
        return isAnew ? fmt::format("The game started over, as the server knows better after {}", _disputed)
                      : name + ": " + ServiceSection::Outcome(last.errorCode);
    }
    /// Notes which call the server disputed: none if the developer logs in again, as no call is being answered then.
    void OnSyncError(const SyncErrorEvent& event) {
        _disputed.clear();
        if (_calls.calls.empty()) return;
        const ServerCallDebugEntry& last = _calls.calls.front();
        if (event.ErrorCode == 0 && last.errorCode != ServerCallDebugEntry::unknown) return;
        _disputed = last.route;
        const bool isRefusal = event.ErrorCode != 0 && !ErrorCodes::IsNoError(event.ErrorCode);
        if (isRefusal) _disputed += ": " + ServiceSection::Outcome(event.ErrorCode);
    }

    glm::vec2 _position{0};
    ServerCallDebugModel _calls;
    std::string _disputed; // the call after which the game started over
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
};

} // namespace

const engine::Installer services("ServicesInstaller", [](engine::Container& container) {
    container.Bind<ServicesPage>().To<ServicesPage>();
});

} // namespace game::kit
