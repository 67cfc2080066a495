#pragma once

#include "framework/server/calls/call_factory.h"
#include "kit/editor/game_editor_ui.h"

namespace game::kit {

/// What the page "Services" shows of a feature: its records, and a button for each thing that it can do. Bound in the
/// feature's installer:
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
    std::string answer; ///< to whatever was asked last; shown above the rest
    bool isOpen = false;

    /// In every frame while it is open.
    virtual void Draw() = 0;

protected:
    /// Sends a call and shows what came of it.
    void Ask(const CallKind& kind, const engine::Json::Object& parameters = {});
    /// For a call of somebody else.
    CallBase::Callback ShowAnswer() { return engine::On<&ServiceSection::OnAnswer>(*this); }

private:
    void OnAnswer(CallBase& call);
    engine::Injected<CallFactory> _calls;
};

} // namespace game::kit
