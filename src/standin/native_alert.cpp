#include "standin/native_alert.h"

#include <fmt/ranges.h>

#include "engine/base/log.h"
#include "engine/text/localization.h"

namespace game::NativeAlert {

using engine::Text;

void ShowDisconnectionAlert() {
    ShowAlert(Text("UI_DISCONNECTION_ALERT_TITLE"), Text("UI_DISCONNECTION_ALERT_MESSAGE"),
              {Text("UI_DISCONNECTION_ALERT_RETRY_BUTTON")});
}

void ShowQuitAlert() {
    ShowAlert(Text("UI_QUIT_ALERT_TITLE"), Text("UI_QUIT_ALERT_MESSAGE"),
              {Text("UI_QUIT_ALERT_POSITIVE_BUTTON"), Text("UI_QUIT_ALERT_NEGATIVE_BUTTON")});
}

void ShowAlert(std::string_view title, std::string_view message, std::initializer_list<std::string_view> buttons) {
    engine::log::Warning("ShowAlert {}: {} [{}]", title, message, fmt::join(buttons, "] ["));
}

} // namespace game::NativeAlert
