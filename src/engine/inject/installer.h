#pragma once

#include "engine/inject/container.h"

namespace engine {

/// Bindings that a scene file asks for by name. Stands once beside what it binds:
///
///     const Installer money("MoneyModuleInstaller", [](Container& container) {
///         container.Bind<IMoneyService>().To<MoneyService>();
///     });
class Installer {
public:
    Installer(const char* name, void (*install)(Container&));
    /// Throws a logic_error if there is none of that name.
    static void Run(std::string_view name, Container& container);
};

} // namespace engine
