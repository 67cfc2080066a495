#include "engine/inject/container.h"

#include <fmt/format.h>

#include "engine/base/log.h"
#include "engine/frame.h"

namespace engine {
namespace {

struct Probe {
    std::string name;
    Owned<Object> (*make)();
};

std::vector<Probe>& Probes() {
    static std::vector<Probe> probes;
    return probes;
}

std::string Named(std::string_view type, std::string_view id) {
    return id.empty() ? std::string(type) : fmt::format("{} \"{}\"", type, id);
}

} // namespace

Container::Container(Container* outer) : _outer(outer) {
    Bind<Container>().To(*this);
}

Container::~Container() {
    Dispose();
    while (!_made.empty()) {
        _made.back()->owned.reset();
        _made.pop_back();
    }
}

void Container::Add(const void* key, std::string_view id, std::string_view type, Answer answer) {
    if (!_answers.emplace(Key(key, id), std::move(answer)).second)
        throw std::logic_error(Named(type, id) + " is bound twice");
}

void Container::Start() {
    for (size_t i = 0; i < _providers.size(); ++i)
        if (_providers[i]->atOnce) Guarded(_providers[i]->name, [&] { Instance(*_providers[i]); });
    _started = true;
    FrameLoop::The().Add(Phase::Update, On<&Container::Tick>(*this));
    for (size_t i = 0; i < _providers.size(); ++i) {
        Provider& provider = *_providers[i];
        if (provider.initialize && provider.instance)
            Guarded(provider.name, [&] { provider.initialize(provider.instance); });
    }
}

void Container::Tick() {
    for (const auto& provider : _providers)
        if (provider->tick && provider->instance && !_disposed)
            Guarded(provider->name, [&] { provider->tick(provider->instance); });
}

void Container::Dispose() {
    if (std::exchange(_disposed, true) || !_started) return;
    for (size_t i = _providers.size(); i-- > 0;) {
        Provider& provider = *_providers[i];
        if (provider.dispose && provider.instance) Guarded(provider.name, [&] { provider.dispose(provider.instance); });
    }
}

void* Container::Instance(Provider& provider) {
    if (provider.instance) return provider.instance;
    if (provider.find) {
        provider.instance = provider.find();
        if (!provider.instance) throw std::logic_error("there is no " + provider.name + " in the scene");
        return provider.instance;
    }
    Scope scope(*this, provider.name);
    provider.instance = provider.make(provider);
    _made.push_back(&provider);
    provider.owned->OnMade();
    return provider.instance;
}

void* Container::Resolve(const void* key, std::string_view id) {
    const auto found = _answers.find(Key(key, id));
    if (found != _answers.end()) return found->second.cast(Instance(*found->second.provider));
    return _outer ? _outer->Resolve(key, id) : nullptr;
}

void* Container::Demand(const void* key, std::string_view id, std::string_view type) {
    void* answer = Resolve(key, id);
    if (!answer) throw std::logic_error("nothing answers the need for " + Named(type, id));
    return answer;
}

void Container::Note(const void* key, std::string_view id, std::string_view type) {
    for (const Container* container = this; container; container = container->_outer)
        if (container->_answers.contains(Key(key, id))) return;
    _checked->push_back(fmt::format("{} needs {}", makingWho, Named(type, id)));
}

std::vector<std::string> Container::Check(const std::function<void()>& others) {
    std::vector<std::string> missing;
    _checked = &missing;
    for (size_t i = 0; i < _providers.size(); ++i) {
        if (!_providers[i]->make) continue;
        if (_providers[i]->isAuthored) {
            Instance(*_providers[i]);
            continue;
        }
        Scope scope(*this, _providers[i]->name);
        Provider thrownAway;
        _providers[i]->make(thrownAway);
    }
    if (others) others();
    _checked = nullptr;
    std::sort(missing.begin(), missing.end());
    missing.erase(std::unique(missing.begin(), missing.end()), missing.end());
    return missing;
}

void Container::AddProbe(std::string_view name, Owned<Object> (*make)()) {
    Probes().push_back({std::string(name), make});
}

void Container::MakeProbes(Container& container) {
    for (const Probe& probe : Probes()) {
        Scope scope(container, probe.name);
        probe.make();
    }
}

} // namespace engine
