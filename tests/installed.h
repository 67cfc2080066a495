#pragma once

#include "engine/inject/installer.h"

/// A started container with what these installers bind.
inline engine::Owned<engine::Container> Installed(std::initializer_list<const char*> installers) {
    auto container = engine::MakeOwned<engine::Container>();
    for (const char* name : installers) engine::Installer::Run(name, *container);
    container->Start();
    return container;
}
