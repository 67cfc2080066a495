#pragma once

#include "framework/server/calls/call_factory.h"
#include "kit/editor/game_editor_ui.h"

namespace game::kit {

/// What the page "Services" shows of a feature: its records, and a button for each thing that it can do. What the
/// server is asked and says to it stands above all of them alike. Bound in the feature's installer:
///
///     class FriendsSection final : public ServiceSection {
///         void Draw() override {
///             for (const auto& [nick, record] : _data->friends->friends) GameEditorUI::Label(nick);
///             if (GameEditorUI::Button("Refresh friends")) Ask(CallRefreshFriends);
///         }
///         …
///     container.Bind<Each<ServiceSection>>().To<FriendsSection>("Friends");
class ServiceSection : public engine::Object {
public:
    explicit ServiceSection(std::string name) : name(std::move(name)) {}

    const std::string name;
    std::string answer; ///< what came of whatever was done last
    bool isOpen = false;

    /// In every frame while it is open.
    virtual void Draw() = 0;

    /// "done", or the code and name of what was wrong. Takes one of the ErrorCodes.
    static std::string Outcome(int code);

protected:
    void Ask(const CallKind& kind) const { _calls->Create(kind)->Call(); }
    void Tell(std::string_view what, int code) { answer = std::string(what) + ": " + Outcome(code); }
    /// A callback for calls that bring prizes. It makes models of what is new, also if this scene was left meanwhile.
    std::function<void(const std::vector<GachaPrizesModel>&)> TellPrizes();

    engine::Injected<CallFactory> _calls; ///< outlives the section, which goes with its scene
};

} // namespace game::kit
