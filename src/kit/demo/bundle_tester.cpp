#include "engine/base/clock.h"
#include "engine/input/input.h"
#include "engine/scene/template.h"
#include "framework/assets/assets.h"

namespace game::kit {

/// For watching bundles come and go: makes a copy of an asset every few seconds. Key 1 clears the scene's assets away,
/// key 2 gives back the one that was taken last.
class AtlasBundleTester final : public engine::Component {
    enum class Asset { redGoldIcon, goldIcon, Slime_Blue };

    void List(engine::Fields& f) override { f("asset", _asset)("parent", _parent)("maxTime", _maxTime); }
    void OnUpdate() override {
        _time += engine::Clock::The().Delta();
        if (_time >= _maxTime) {
            _time = 0;
            const std::string_view name = engine::EnumName(_asset);
            if (const auto found = _assetProvider->ProvideResourceByName<engine::TemplateName>(name))
                _instances.emplace_back(found.Create(*_parent));
        }
        if (engine::Input::The().WentDown(engine::Key::Digit1)) _bus->Notify(ExitSceneEvent());
        if (engine::Input::The().WentDown(engine::Key::Digit2) && !_instances.empty()) {
            if (_instances.back()) _assetProvider->UnloadResource(_instances.back()->Name());
            _instances.pop_back();
        }
    }

    Asset _asset = Asset::redGoldIcon;
    engine::Ref<engine::SceneObject> _parent;
    float _maxTime = 5;
    float _time = 0;
    std::vector<engine::Ref<engine::SceneObject>> _instances;
    engine::Injected<IAssetProvider> _assetProvider;
    engine::Injected<IMessageBus> _bus;
};
const auto& atlasBundleTester = engine::ComponentType::Of<AtlasBundleTester>("AtlasBundleTester");

} // namespace game::kit
