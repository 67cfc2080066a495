#include "kit/social/inbox.h"

#include <fmt/format.h>

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/text/localization.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/error_codes.h"
#include "framework/server/server_time.h"
#include "kit/base/enum_base_type.h"
#include "kit/services/service_section.h"
#include "kit/social/friends.h"

namespace game::kit {

MessageType GetType(const Message& message) {
    try {
        return EnumBaseType::Parse<MessageType>(message.type);
    } catch (const EnumBaseParseException&) {
        return MessageType::NONE;
    }
}

std::string GetText(const TextType& text) {
    if (!text.translate) {
        const std::string* translation = text.translations.Find(engine::Localization::The().Current().code);
        if (!translation) translation = text.translations.Find("EN");
        return translation ? *translation : "";
    }
    if (text.key.empty()) {
        engine::log::Info(
            "#InBox# The translation key of the title is empty or null, but the 'translate' field is set to true.");
        return "";
    }
    const size_t slash = text.key.find('/');
    if (slash == text.key.npos) return engine::Text(text.key, "MESSAGES");
    const std::string key = text.key.substr(slash + 1);
    return engine::Text(key.substr(0, key.find('/')), text.key.substr(0, slash));
}

void CoreInBoxSystem::Refresh(OnAnswer onOk, OnAnswer onFail) {
    _calls->Create(CallInBoxRefresh)->Call(std::move(onOk), std::move(onFail));
}

void CoreInBoxSystem::Delete(const std::string& messageId, OnAnswer onOk, OnAnswer onFail) {
    _calls->Create(CallInBoxDelete)->Set("message_id", messageId).Call(std::move(onOk), std::move(onFail));
}

void CoreInBoxSystem::Claim(const std::string& messageId, OnAnswer onOk, OnAnswer onFail) {
    _calls->Create(CallInBoxClaim)->Set("message_id", messageId).Call(std::move(onOk), std::move(onFail));
}

std::vector<std::string> CoreInBoxSystem::GetMessagesIds() const {
    const InBoxModel* inbox = _data->GetInbox();
    return inbox ? inbox->messages.Keys() : std::vector<std::string>();
}

std::vector<std::string> CoreInBoxSystem::GetSortedMessagesIds() const {
    std::vector<std::string> ids = GetMessagesIds();
    std::ranges::sort(
        ids, {}, [this](const std::string& id) { return std::pair(GetMessage(id)->expiration, std::string_view(id)); });
    return ids;
}

int CoreInBoxSystem::GetMessageCount() const {
    const InBoxModel* inbox = _data->GetInbox();
    return inbox ? inbox->message_count.Get() : 0;
}

const Message* CoreInBoxSystem::GetMessage(const std::string& messageId) const {
    const InBoxModel* inbox = _data->GetInbox();
    const Message* message = inbox ? inbox->messages.Find(messageId) : nullptr;
    if (inbox && !message)
        engine::log::Error("#InBox# The InBoxModel does not contains a message with key: {}", messageId);
    return message;
}

namespace {

using namespace GameEditorUI;

/// The message that is tapped is read, above the others.
class InboxSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        if (Button("Refresh inbox")) _inbox->Refresh();
        const InBoxModel* inbox = _data->GetInbox();
        if (const Message* open = inbox ? inbox->messages.Find(_message) : nullptr) DrawMessage(*open);
        Box(fmt::format("{} messages", _inbox->GetMessageCount()));
        for (const std::string& id : _inbox->GetSortedMessagesIds()) {
            const Message& message = *_inbox->GetMessage(id);
            const bool isOver = message.expiration < _time->GetServerTimestamp();
            if (Button(GetText(message.title) + (isOver ? " (over)" : ""))) _message = id;
        }
    }

private:
    void DrawMessage(const Message& message) {
        Box(GetText(message.title));
        Label(GetText(message.body.text));
        Label("From " + message.from);
        for (const GachaPrizesModel& prize : message.body.loot) Label(fmt::format("{} {}", prize.value, prize.json));
        StartRow();
        if (Button("Claim"))
            _inbox->Claim(message.id, [tell = TellPrizes()](const CallBase& call) { tell(call.prizes); });
        if (Button("Delete")) _inbox->Delete(message.id);
        EndRow();
        if (GetType(message) != MessageType::FRIEND_REQUEST) return;
        StartRow();
        if (Button("Accept")) _friends->AcceptFriend(message.from, message.id);
        if (Button("Decline")) _friends->CancelFriend(message.from, message.id);
        EndRow();
    }

    engine::Injected<GameDynamicModel> _data;
    engine::Injected<CoreInBoxSystem> _inbox;
    engine::Injected<FriendsSystem> _friends;
    engine::Injected<ServerTimeController> _time;
    std::string _message; // that is open
};

} // namespace

const engine::Installer inbox("DIInboxSystemInstaller", [](engine::Container& container) {
    container.Bind<CoreInBoxSystem>().To<CoreInBoxSystem>();
    container.Bind<engine::Each<ServiceSection>>().To<InboxSection>("Inbox");
});

} // namespace game::kit
