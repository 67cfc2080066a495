// What anybody could send to the built-in game server: a command in the first line, then the call's parameters. The
// signature is right, and "$" stands for the session, or nothing would get past the door.

#include <string_view>

#include "engine/base/log.h"
#include "engine/crypto.h"
#include "standin/game_server.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::log::SetEnabled(false);
    static game::standin::GameServer server({.secret = "secret"});
    static game::standin::Account& account = server.Register();
    if (account.session.empty()) server.BeginSession(account);

    const std::string_view input(reinterpret_cast<const char*>(data), size);
    const size_t line = input.find('\n');
    if (line == input.npos) {
        server.Answer(std::string(input), {});
        return 0;
    }
    std::string parameters(input.substr(line + 1));
    if (const size_t at = parameters.find('$'); at != parameters.npos) parameters.replace(at, 1, account.session);
    const std::string signature = engine::Md5(parameters + "secret");
    server.Answer("index.php/" + std::string(input.substr(0, line)), {{"data", parameters}, {"data2", signature}});
    return 0;
}
