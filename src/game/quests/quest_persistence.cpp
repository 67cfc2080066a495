#include "game/quests/quest_persistence.h"

#include "engine/inject/installer.h"

namespace game {

const engine::Installer installer("QuillanQuestsInstaller", [](engine::Container& container) {
    container.Bind<IQuestPersistentService>().To<QuillanQuestPersistentService>();
});

} // namespace game
