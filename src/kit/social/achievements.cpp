#include "kit/social/achievements.h"

#include <fmt/format.h>

#include "engine/base/files.h"
#include "engine/inject/installer.h"
#include "kit/services/service_section.h"

namespace game::kit {

const engine::OrderedMap<std::string, ExampleAchievementsContainer::Row>& ExampleAchievementsContainer::Table() {
    static const auto table = [] {
        engine::OrderedMap<std::string, Row> rows;
        const auto text = engine::ReadDataFile("kit/server/achievements.json");
        if (text) engine::Codec<decltype(rows)>::Read(engine::Json::Parse(*text), rows);
        return rows;
    }();
    return table;
}

/// Empty if nothing can be done with it.
std::string AchievementSystem::NativeId(const std::string& id) const {
    return _platform->IsAuthenticated() && !id.empty() ? _container->GetAchivementNativeId(id) : "";
}

const PlatformAchievement* AchievementSystem::FindAchievement(const std::string& id) const {
    const std::string nativeId = NativeId(id);
    return nativeId.empty() ? nullptr : _achievements.Find(nativeId);
}

bool AchievementSystem::IsUnlocked(const std::string& id) const {
    const PlatformAchievement* achievement = FindAchievement(id);
    return achievement && achievement->completed;
}

double AchievementSystem::GetProgress(const std::string& id) const {
    const PlatformAchievement* achievement = FindAchievement(id);
    return achievement ? achievement->percentCompleted : 0;
}

bool AchievementSystem::Unlock(const std::string& id) {
    const std::string nativeId = NativeId(id);
    if (nativeId.empty()) return false;
    _platform->ReportProgress(nativeId, 100, [self = engine::Ref(this), id, nativeId](bool isGood) {
        if (!self || !isGood) return;
        self->_bus->Notify(AchievementUnlockedEvent{{.Id = id, .NativeId = nativeId}});
        self->RefreshAchievements();
    });
    return true;
}

bool AchievementSystem::AddProgress(const std::string& id, int progressDelta) {
    const std::string nativeId = NativeId(id);
    if (nativeId.empty()) return false;
    SendProgress(nativeId, progressDelta, [self = engine::Ref(this), id, nativeId, progressDelta](bool isGood) {
        if (!self || !isGood) return;
        self->_bus->Notify(AchievementProgressUpdatedEvent{{.Id = id, .NativeId = nativeId}, progressDelta});
        self->RefreshAchievements([self, id] {
            if (self->GetProgress(id) >= 100) self->Unlock(id);
        });
    });
    return true;
}

void AchievementSystem::RefreshAchievements(std::function<void()> onSuccess) {
    if (!_platform->IsAuthenticated()) return;
    _platform->LoadAchievements([self = engine::Ref(this), onSuccess = std::move(onSuccess)](const auto& loaded) {
        if (!self || !loaded) return;
        self->_achievements.Clear();
        for (const PlatformAchievement& achievement : *loaded) self->_achievements.Set(achievement.id, achievement);
        if (onSuccess) onSuccess();
    });
}

namespace {

using namespace GameEditorUI;

class AchievementsSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        _steps = IntField("Steps", _steps);
        for (const auto& [id, row] : ExampleAchievementsContainer::Table()) {
            const bool isUnlocked = _achievements->IsUnlocked(id);
            const std::string state =
                fmt::format("{}: {:.0f}%{}", id, _achievements->GetProgress(id), isUnlocked ? ", unlocked" : "");
            if (!Button(state)) continue;
            const bool isAdded = _steps > 0 && _achievements->AddProgress(id, _steps);
            answer = isAdded ? "Steps are added" : "Refused";
        }
    }

private:
    engine::Injected<AchievementSystem> _achievements;
    int _steps = 10;
};

} // namespace

const engine::Installer achievements("DiAchievementSystemInstallerExampe", [](engine::Container& container) {
    container.Bind<IAchievementsContainer>().To<ExampleAchievementsContainer>();
    container.Bind<AchievementSystem>().To<AndroidAchievementSystem>();
    container.Bind<engine::Each<ServiceSection>>().To<AchievementsSection>("Achievements");
});

} // namespace game::kit
