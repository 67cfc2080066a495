#pragma once

#include <initializer_list>
#include <string_view>

/// Dialogs of the device itself. A desktop has none: a line in the log tells what it would have shown.
namespace game::NativeAlert {

void ShowDisconnectionAlert();
void ShowQuitAlert();
void ShowAlert(std::string_view title, std::string_view message, std::initializer_list<std::string_view> buttons);

} // namespace game::NativeAlert
