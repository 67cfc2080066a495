#include "engine/inject/installer.h"

namespace engine {
namespace {

std::map<std::string_view, void (*)(Container&)>& Installers() {
    static std::map<std::string_view, void (*)(Container&)> installers;
    return installers;
}

} // namespace

Installer::Installer(const char* name, void (*install)(Container&)) {
    if (!Installers().emplace(name, install).second)
        throw std::logic_error("two installers are named " + std::string(name));
}

void Installer::Run(std::string_view name, Container& container) {
    const auto found = Installers().find(name);
    if (found == Installers().end()) throw std::logic_error("there is no installer " + std::string(name));
    found->second(container);
}

} // namespace engine
