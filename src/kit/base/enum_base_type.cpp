#include "kit/base/enum_base_type.h"

#include "engine/base/log.h"
#include "framework/text/words.h"

namespace game::kit {
namespace {

int nextValue = 0;

} // namespace

EnumBaseType::EnumBaseType(std::string_view name) : Value(nextValue++), Name(ToUpper(name)) {}

void EnumBaseType::LogUnknown(std::string_view name, std::string_view type) {
    engine::log::Error("{} is not defined for type {}", name, type);
}

} // namespace game::kit
