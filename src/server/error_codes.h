#pragma once

/// What the server answers and what the client finds out by itself, as numbers that both share.
namespace game::ErrorCodes {

constexpr int ProxyError = 7;
constexpr int ClientVersionRequireUpdate = 12;
constexpr int None = 99;

} // namespace game::ErrorCodes
