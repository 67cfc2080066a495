// What a game server, or something that stands before it, could answer. Whatever it is, the next call has to be sent.

#include <cstdlib>

#include "../tests/support/online_game.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/web/web.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/core_server_settings.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::log::SetEnabled(false);
    static std::string reply;
    static int asked;
    static game::OnlineGame& online = *[] {
        engine::SetSaveFolder(std::filesystem::temp_directory_path() / "chief_fuzz_replies");
        auto* made = new game::OnlineGame;
        engine::Web::The().AnswerFrom(made->container->Get<game::CoreServerSettings>().Address(),
                                      [](const engine::WebRequest&) {
                                          ++asked;
                                          return engine::WebReply{.body = reply};
                                      });
        return made;
    }();
    reply.assign(reinterpret_cast<const char*>(data), size);
    asked = 0;
    for (const game::CallKind* kind : {&game::CallQuestsClaim, &game::CallSpinLaunch, &game::CallGameDataRefresh})
        online.container->Get<game::CallFactory>().Create(*kind)->Call();
    for (int i = 0; i < 20 && asked < 3; ++i) engine::FrameLoop::The().Step(0.02);
    if (asked < 3) std::abort();
    return 0;
}
