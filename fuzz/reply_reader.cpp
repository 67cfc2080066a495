// What a game server, or something that stands before it, could answer. Whatever it is, the next call has to be sent,
// unless another device plays on by now.

#include <algorithm>
#include <cstdlib>

#include "../tests/support/online_game.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/web/web.h"
#include "framework/server/calls/call_events.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/core_server_settings.h"

namespace {

std::string reply;
std::vector<std::string> asked; // addresses

/// Somebody who had logged in before the server went mad. Nothing is saved: that would take most of the time.
struct Player : engine::Object, game::IPaymentKeeper {
    Player() {
        auto& payments = game.container->Get<game::Payments>();
        payments.keeper = engine::Ref<game::IPaymentKeeper>(*this);
        payments.Remember({});
        engine::Web::The().AnswerFrom(game.container->Get<game::CoreServerSettings>().Address(),
                                      [](const engine::WebRequest& request) {
                                          asked.push_back(request.url);
                                          return engine::WebReply{.body = reply};
                                      });
        game.container->Get<game::IMessageBus>().Subscribe(engine::On<&Player::OnAnotherDevice>(*this));
    }
    ~Player() { game.container->Get<game::Payments>().Stop(); } // as each restart does
    engine::Flow<bool> KeepPayments() override { co_return true; }
    void OnAnotherDevice(const game::OnCallAnotherDeviceError&) { isElsewhere = true; }

    game::OnlineGame game;
    bool isElsewhere = false;
};

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::log::SetEnabled(false);
    engine::SetSaveFolder(std::filesystem::temp_directory_path() / "chief_fuzz_replies");
    static std::unique_ptr<Player> player;
    if (player && player->isElsewhere) {
        player.reset();
        engine::FrameLoop::The().Step(0); // then all of them is gone
    }
    if (!player) player = std::make_unique<Player>();

    reply.assign(reinterpret_cast<const char*>(data), size);
    asked.clear();
    for (const game::CallKind* kind : {&game::CallQuestsClaim, &game::CallSpinLaunch, &game::CallGameDataRefresh}) {
        player->game.container->Get<game::CallFactory>().Create(*kind)->Call();
        const auto isIt = [kind](const std::string& url) { return url.ends_with(kind->command); };
        const auto isAsked = [&] { return player->isElsewhere || std::ranges::any_of(asked, isIt); };
        if (!game::OnlineGame::Until(isAsked)) std::abort();
    }
    return 0;
}
