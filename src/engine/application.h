#pragma once

#include <string>
#include <string_view>

/// The program's version, and what it hands to the player's browser and clipboard.
namespace engine::application {

/// As players read it: "1.0.0".
std::string_view Version();

/// Shows a page of the web in the player's browser or store. Without a window it is only noted in the log.
void OpenAddress(const std::string& url);
/// Puts a text on the clipboard. Without a window it is only noted in the log.
void CopyText(const std::string& text);

} // namespace engine::application
