#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/ordered_map.h"
#include "framework/gamedata/static_records.h"

namespace game::kit {

/// What the player has of each resource, and what that is worth in premium currency.
class ResourcesWarehouse {
public:
    engine::OrderedMap<std::string, int> resources; ///< what isn't listed counts as 0; any id may be
    engine::OrderedMap<std::string, ResourceStaticModel> definitions;

    virtual ~ResourcesWarehouse() = default;

    /// Reads definitions from a JSON list. Each sets its resource to the initial amount; all others stay.
    virtual void Init(std::string_view json);
    virtual void InitWithArray(std::vector<ResourceStaticModel> resourcesDefinitions);

    virtual void Set(const std::string& resource, int amount) { resources.Set(resource, amount); }
    virtual int Get(const std::string& resource) const;
    /// Null if there is none.
    virtual const ResourceStaticModel* GetDefinition(const std::string& resource) const;

    // False, and nothing changes, if the amount is negative or isn't there.

    virtual bool Spend(const std::string& resource, int amount);
    virtual bool Store(const std::string& resource, int amount);

    virtual int GetPremium() const { return Get(GetPremiumId()); }
    /// Empty if no resource is the premium currency. Of several the last one counts.
    virtual std::string GetPremiumId() const;

    /// What so much is worth. Seconds are priced like a resource, by the name "time".
    virtual int CalculateConversionToPremium(const std::string& resource, int amount) const;
    /// The value of the highest threshold that is reached.
    virtual int ValueByRange(int amount, const std::vector<int>& ranges, const std::vector<int>& values) const;
    /// On straight lines from nothing to the first threshold, from there to the next one, and on beyond the last;
    /// rounded up.
    virtual int InterpolatedValueByRange(int amount, const std::vector<int>& ranges,
                                         const std::vector<int>& values) const;
};

} // namespace game::kit
