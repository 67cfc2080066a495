#pragma once

#include "engine/scene/component.h"
#include "engine/world/particles.h"

/// What shows from outside how a station grows.
namespace game {

class CitySystem;

/// A piece of the town whose look follows the city's progress.
class ExteriorElement final : public engine::Component {
public:
    struct SetupEntry {
        float min = 0; ///< it is shown above this progress, the first one always
        std::string model;
        void List(engine::Fields& f) { f("min", min)("model", model); }
    };

    void List(engine::Fields& f) override { f("element", element)("setups", setups); }
    void Refresh(float progress);

private:
    const SetupEntry* FindSetupForProgress(float progress) const;

    std::string element;            // its name in the city's model
    std::vector<SetupEntry> setups; // the smallest first
};

class ExteriorService final : public engine::Object {
public:
    /// All elements of the current city.
    void RefreshExterior(float progress);

private:
    engine::Injected<CitySystem> citySystem;
};

/// Dust, stars and paper where something was built or got better.
class WorldFxService final : public engine::Object {
public:
    void Initialize();
    void Dispose();
    void AddBuildEffect(const glm::vec3& position);

private:
    std::vector<engine::Ref<engine::Particles>> effects; // each plays again when it is over
};

} // namespace game
