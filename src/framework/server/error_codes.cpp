#include "framework/server/error_codes.h"

#include <algorithm>
#include <array>

#include "engine/record/enum_names.h"

namespace game {
namespace {

/// A code's name; empty if it has none. Each is a constant: two thousand calls would cost the compiler half a minute.
template <size_t Code>
constexpr std::string_view name = engine::detail::ValueName<static_cast<ErrorCodes::Code>(Code)>();

template <size_t... Code>
constexpr std::array<std::string_view, sizeof...(Code)> Names(std::index_sequence<Code...>) {
    return {name<Code>...};
}

} // namespace

bool ErrorCodes::IsNoError(int code) {
    // The last six belong to features that only the server has.
    constexpr int none[] = {None,     BuildingsNone, ItemsNone, SkillsNone, InventoryNone, CharacterNone, CombatLogNone,
                            ClanNone, 20000,         20100,     20200,      20300,         20400,         30100};
    return std::ranges::count(none, code) > 0;
}

std::string ErrorCodesInverse::GetStringFromCode(int code, std::string_view otherwise) {
    static constexpr auto names = Names(std::make_index_sequence<ErrorCodes::FlashSalesInvalidStaticId + 1>());
    const auto index = static_cast<size_t>(code);
    const bool isNamed = index < names.size() && !names[index].empty() && code != ErrorCodes::ProxyError;
    return std::string(isNamed ? names[index] : otherwise);
}

} // namespace game
