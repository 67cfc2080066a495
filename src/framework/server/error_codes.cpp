#include "framework/server/error_codes.h"

#include <algorithm>
#include <vector>

#include "engine/record/enum_names.h"

namespace game {
namespace {

/// By code; empty where there is none.
template <size_t... Code>
std::vector<std::string_view> Names(std::index_sequence<Code...>) {
    return {engine::detail::ValueName<static_cast<ErrorCodes::Code>(Code)>()...};
}

} // namespace

bool ErrorCodes::IsNoError(int code) {
    // The last six belong to features that only the server has.
    constexpr int none[] = {None,     BuildingsNone, ItemsNone, SkillsNone, InventoryNone, CharacterNone, CombatLogNone,
                            ClanNone, 20000,         20100,     20200,      20300,         20400,         30100};
    return std::ranges::count(none, code) > 0;
}

std::string ErrorCodesInverse::GetStringFromCode(int code, std::string_view otherwise) {
    static const std::vector<std::string_view> names =
        Names(std::make_index_sequence<ErrorCodes::FlashSalesInvalidStaticId + 1>());
    const auto index = static_cast<size_t>(code);
    const bool isNamed = index < names.size() && !names[index].empty() && code != ErrorCodes::ProxyError;
    return std::string(isNamed ? names[index] : otherwise);
}

} // namespace game
