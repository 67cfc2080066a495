#include "framework/assets/bundles.h"

#include <fmt/format.h>

namespace game {

engine::Owned<Promise> BundleRepository::InitializeRepositoryTask() {
    return MicroTaskFactory::CreateCoroutineMicroTask(
        *_config.monoB,
        [self = engine::Ref(*this)](MicroTaskError onError) { return self->Download(std::move(onError)); },
        _config.taskOnError);
}

engine::Flow<> BundleRepository::Download(MicroTaskError onError) {
    std::string fault = "no bundles can be had";
    if (_source) {
        if (!_www) _www = _source->Request(_config.url, _config.hash, _config.crc);
        const std::shared_ptr<IBundleRequest> www = _www;
        co_await engine::Until([&www] { return www->IsDone(); });
        fault = www->error;
        if (www->bundle) assetBundle = std::move(www->bundle);
        if (_www == www) _www.reset();
    }
    _error = !fault.empty();
    if (_error) onError(std::runtime_error(fmt::format("WWW download had an error:{} (url:{})", fault, _config.url)));
}

void BundleRepository::CloseBundle() {
    if (assetBundle) _loaded = assetBundle->Loaded();
    assetBundle.reset();
}

std::vector<std::string> BundleRepository::GetAssetNames() const {
    return assetBundle ? assetBundle->GetAssetNames() : std::vector<std::string>();
}

void BundleRepositories::CreateNewBundleRepositoryWithConfig(RepositoryConfig config) {
    const std::string name = config.bundleName;
    if (!_bundles.Has(name)) _bundles.Set(name, _container->Make<BundleRepository>(std::move(config)));
}

BundleRepository* BundleRepositories::Find(std::string_view name) const {
    const auto* found = _bundles.Find(name);
    return found ? found->get() : nullptr;
}

bool BundleRepositories::IsRepositoryInitializated(std::string_view name) const {
    const BundleRepository* found = Find(name);
    return found && found->Initialized();
}

void BundleRepositories::FreeBundleResourcesByName(std::string_view bundleName) {
    if (BundleRepository* found = Find(bundleName)) found->CloseBundle();
}

void BundleRepositories::FreeBundlesResources() {
    for (auto& [name, repository] : _bundles) repository->CloseBundle();
}

float BundleRepositories::GetBundleProgress(std::string_view bundleName) const {
    const BundleRepository* found = Find(bundleName);
    return found ? found->Progress() : 0;
}

} // namespace game
