#include <algorithm>

#include "engine/flow/flow.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "kit/social/achievements.h"

/// What a platform keeps of its player's achievements. Here everybody is signed in.
namespace game::standin {

using kit::ExampleAchievementsContainer;
using kit::PlatformAchievement;

class AchievementsPlatform final : public engine::Object, public kit::IAchievementsPlatform {
    using OnDone = std::function<void(bool)>;

    bool IsAuthenticated() const override { return true; }

    void LoadAchievements(
        std::function<void(const std::optional<std::vector<PlatformAchievement>>&)> onLoaded) override {
        std::vector<PlatformAchievement> all;
        for (const auto& [id, row] : ExampleAchievementsContainer::Table()) {
            const double percent = 100.0 * StepsOf(row.native) / row.steps;
            all.push_back({row.native, IsUnlocked(row.native), percent});
        }
        Later([all, onLoaded] { onLoaded(all); }).Detach();
    }
    /// What was reached once isn't lost again.
    void ReportProgress(const std::string& nativeId, double percent, OnDone onDone) override {
        const auto* row = Find(nativeId);
        if (row) Reach(*row, static_cast<int>(percent * row->steps / 100));
        if (row && percent >= 100) engine::Preferences::The().SetInt(unlocked + nativeId, 1);
        Later([onDone, row] { onDone(row != nullptr); }).Detach();
    }
    void AddSteps(const std::string& nativeId, int steps, OnDone onDone) override {
        const auto* row = Find(nativeId);
        if (row) Reach(*row, StepsOf(nativeId) + std::clamp(steps, 0, row->steps));
        Later([onDone, row] { onDone(row != nullptr); }).Detach();
    }

    static const ExampleAchievementsContainer::Row* Find(const std::string& nativeId) {
        for (const auto& [id, row] : ExampleAchievementsContainer::Table())
            if (row.native == nativeId) return &row;
        return nullptr;
    }
    static int StepsOf(const std::string& nativeId) { return engine::Preferences::The().GetInt(reached + nativeId); }
    static bool IsUnlocked(const std::string& nativeId) { return engine::Preferences::The().Has(unlocked + nativeId); }
    static void Reach(const ExampleAchievementsContainer::Row& row, int steps) {
        const int most = std::min(std::max(steps, StepsOf(row.native)), row.steps);
        engine::Preferences::The().SetInt(reached + row.native, most);
    }
    engine::Flow<> Later(std::function<void()> answer) {
        co_await engine::NextFrame();
        answer();
    }

    static inline const std::string reached = "achievement_steps_", unlocked = "achievement_unlocked_";
};

const engine::Installer achievementsPlatform("AchievementsPlatformInstaller", [](engine::Container& container) {
    container.Bind<kit::IAchievementsPlatform>().To<AchievementsPlatform>();
});

} // namespace game::standin
