#pragma once

#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/calls/call_factory.h"

/// Messages that the server has for the player, with what lies in them.
namespace game::kit {

enum class MessageType { NONE, MESSAGE, REWARDS, GACHA, FRIEND_REQUEST, MESSAGE_FROM };
/// In any letters, with blanks around it. NONE for what isn't known here.
MessageType GetType(const Message& message);

/// In the player's language: from a sheet of the game's texts ("UI/UI_PLAY", or "GIFT_TITLE" in MESSAGES), or as the
/// server has translated it; in English if it hasn't.
std::string GetText(const TextType& text);

class CoreInBoxSystem final : public engine::Object {
public:
    /// Gets the call itself, with its error, or with the prizes of what was claimed. May be missing.
    using OnAnswer = CallBase::Callback;

    void Refresh(OnAnswer onOk = {}, OnAnswer onFail = {});
    void Delete(const std::string& messageId, OnAnswer onOk = {}, OnAnswer onFail = {});
    void Claim(const std::string& messageId, OnAnswer onOk = {}, OnAnswer onFail = {});

    std::vector<std::string> GetMessagesIds() const;
    /// Whatever ends first comes first.
    std::vector<std::string> GetSortedMessagesIds() const;
    /// As the server counts them. Whoever wants to hear of changes observes the inbox's message_count.
    int GetMessageCount() const;
    /// Null if there is none.
    const Message* GetMessage(const std::string& messageId) const;

private:
    engine::Injected<GameDynamicModel> _data;
    engine::Injected<CallFactory> _calls;
};
using IInBoxSystem = CoreInBoxSystem;

} // namespace game::kit
