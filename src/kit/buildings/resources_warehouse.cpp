#include "kit/buildings/resources_warehouse.h"

#include <cmath>

#include "engine/base/log.h"
#include "engine/record/fields.h"
#include "kit/buildings/building_records.h"

namespace game::kit {

void ResourcesWarehouse::Init(std::string_view json) {
    std::vector<ResourceStaticModel> read;
    engine::Codec<decltype(read)>::Read(engine::Json::Parse(json), read);
    InitWithArray(std::move(read));
}

void ResourcesWarehouse::InitWithArray(std::vector<ResourceStaticModel> resourcesDefinitions) {
    for (ResourceStaticModel& definition : resourcesDefinitions) {
        const std::string id = definition.id;
        const int initial = definition.initial;
        definitions.Set(id, std::move(definition));
        Set(id, initial);
    }
}

int ResourcesWarehouse::Get(const std::string& resource) const {
    const int* amount = resources.Find(resource);
    return amount ? *amount : 0;
}

const ResourceStaticModel* ResourcesWarehouse::GetDefinition(const std::string& resource) const {
    return definitions.Find(resource);
}

bool ResourcesWarehouse::Spend(const std::string& resource, int amount) {
    const int current = Get(resource);
    if (amount < 0 || current < amount) return false;
    Set(resource, current - amount);
    return true;
}

bool ResourcesWarehouse::Store(const std::string& resource, int amount) {
    if (amount < 0) return false;
    Set(resource, ClampToInt(int64_t{Get(resource)} + amount));
    return true;
}

std::string ResourcesWarehouse::GetPremiumId() const {
    std::string premium;
    for (const auto& [id, definition] : definitions)
        if (definition.premium) premium = definition.id;
    return premium;
}

int ResourcesWarehouse::CalculateConversionToPremium(const std::string& resource, int amount) const {
    if (amount < 0 || resource == "none") return 0;
    const ResourceStaticModel* definition = GetDefinition(resource);
    if (!definition) {
        engine::log::Error("#Resources# {} isn't defined, so it is worth nothing", resource);
        return 0;
    }
    const auto& ranges = definition->premium_conversion_range;
    const auto& values = definition->premium_conversion_value;
    return definition->interpolate_conversion ? InterpolatedValueByRange(amount, ranges, values)
                                              : ValueByRange(amount, ranges, values);
}

int ResourcesWarehouse::ValueByRange(int amount, const std::vector<int>& ranges, const std::vector<int>& values) const {
    const size_t count = std::min(ranges.size(), values.size());
    if (count == 0 || amount < ranges[0]) return 0;
    size_t best = 0;
    for (size_t i = 0; i < count; ++i)
        if (ranges[i] <= amount && ranges[i] >= ranges[best]) best = i;
    return values[best];
}

int ResourcesWarehouse::InterpolatedValueByRange(int amount, const std::vector<int>& ranges,
                                                 const std::vector<int>& values) const {
    const size_t count = std::min(ranges.size(), values.size());
    if (count == 0) return 0;
    // The line leads from the lower of two points to the upper one.
    size_t upper = 0;
    double from = 0, lowerValue = 0;
    if (amount >= ranges[0]) {
        upper = count - 1;
        for (size_t i = 0; i < count; ++i)
            if (ranges[i] > amount && ranges[i] < ranges[upper]) upper = i;
        size_t lower = 0;
        for (size_t i = 0; i < count; ++i)
            if (i != upper && ranges[i] <= amount && ranges[i] >= ranges[lower]) lower = i;
        from = ranges[lower];
        lowerValue = values[lower];
    }
    const double to = ranges[upper];
    if (to == from) return values[upper];
    const double share = (amount - from) / (to - from);
    return ClampToInt(std::ceil(share * values[upper] + lowerValue * (1 - share)));
}

} // namespace game::kit
