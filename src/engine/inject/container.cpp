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
    _life->alive = true; // services may still need it in Dispose, though it may count as destroyed by now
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
        if (_providers[i]->atOnce)
            Guarded(_providers[i]->name, [&] {
                if (!Provide(*_providers[i]).object) throw std::logic_error("there is none in the scene");
            });
    _started = true;
    FrameLoop::The().Add(Phase::Update, On<&Container::Tick>(*this));
    for (size_t i = 0; i < _providers.size() && !_disposed; ++i) { // one of them may end it all
        Provider& provider = *_providers[i];
        if (provider.initialize && provider.Living())
            Guarded(provider.name, [&] { provider.initialize(provider.Living()); });
    }
}

void Container::Tick() {
    for (const auto& provider : _providers)
        if (provider->tick && provider->Living() && !_disposed)
            Guarded(provider->name, [&] { provider->tick(provider->Living()); });
}

void Container::Dispose() {
    if (std::exchange(_disposed, true) || !_started) return;
    for (size_t i = _providers.size(); i-- > 0;) {
        Provider& provider = *_providers[i];
        if (provider.dispose && provider.Living()) Guarded(provider.name, [&] { provider.dispose(provider.Living()); });
    }
}

const Container::Service& Container::Provide(Provider& provider) {
    if (provider.Living()) return provider.service;
    if (provider.find) return provider.service = provider.find();
    if (provider.service.object) throw MissingObject(provider.name);
    Scope scope(*this, provider.name);
    provider.service = provider.make(provider);
    _made.push_back(&provider);
    provider.owned->OnMade();
    return provider.service;
}

Container::Service Container::Resolve(const void* key, std::string_view id) {
    const auto found = _answers.find(Key(key, id));
    if (found == _answers.end()) return _outer ? _outer->Resolve(key, id) : Service();
    const Service& service = Provide(*found->second.provider);
    return {found->second.cast(service.object), service.life};
}

std::vector<Container::Service> Container::ResolveEach(const void* key) {
    std::vector<Service> all = _outer ? _outer->ResolveEach(key) : std::vector<Service>();
    const auto group = _groups.find(key);
    if (group == _groups.end()) return all;
    for (const Answer& answer : group->second)
        if (const Service& service = Provide(*answer.provider); service.object)
            all.push_back({answer.cast(service.object), service.life});
    return all;
}

Container::Service Container::Demand(const void* key, std::string_view id, std::string_view type) {
    Service service = Resolve(key, id);
    if (!service.object) throw std::logic_error("nothing provides " + Named(type, id));
    return service;
}

void Container::Note(const void* key, std::string_view id, std::string_view type) {
    for (const Container* container = this; container; container = container->_outer.Get())
        if (container->_answers.contains(Key(key, id))) return;
    _checked->push_back(fmt::format("{} needs {}", makingWho, Named(type, id)));
}

std::vector<std::string> Container::Check(const std::function<void()>& others) {
    std::vector<std::string> missing;
    _checked = &missing;
    for (size_t i = 0; i < _providers.size(); ++i) {
        if (!_providers[i]->make) continue;
        if (_providers[i]->isAuthored) {
            Provide(*_providers[i]);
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

Need::Need(const What& what) {
    if (_home && _home->_checked) _home->Note(what.key, what.id, what.type);
}

void* Need::Demand(const What& what) const {
    if (!_home) {
        if (_service.object) throw MissingObject(what.type);
        throw std::logic_error("there is no container to provide " + std::string(what.type));
    }
    _service = _home->Demand(what.key, what.id, what.type);
    return _service.object;
}

void* Need::Look(const What& what) const {
    _service = _home ? _home->Resolve(what.key, what.id) : Container::Service();
    return _service.object;
}

} // namespace engine
