#include "kit/base/enum_base_type.h"

#include "engine/base/log.h"
#include "framework/text/words.h"

namespace game::kit {
namespace {

int nextValue = 0;

} // namespace

EnumBaseType::EnumBaseType(std::string_view name) : Value(nextValue++), Name(ToUpper(name)) {}

std::string_view EnumBaseType::Trimmed(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    const size_t first = text.find_first_not_of(blanks);
    return first == std::string_view::npos ? std::string_view()
                                           : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

void EnumBaseType::LogUnknown(std::string_view name, std::string_view type) {
    engine::log::Error("{} is not defined for type {}", name, type);
}

} // namespace game::kit
