#pragma once

#include <functional>
#include <optional>

#include "engine/record/settings.h"
#include "framework/message_bus.h"

/// Achievements of the device's platform. The game has ids of its own for them.
namespace game::kit {

/// What the platform tells of one.
struct PlatformAchievement {
    std::string id; ///< the platform's
    bool completed = false;
    double percentCompleted = 0;
};

/// The platform's own service. It answers in a later frame.
struct IAchievementsPlatform {
    virtual ~IAchievementsPlatform() = default;
    virtual bool IsAuthenticated() const = 0;
    /// None if it doesn't tell.
    virtual void LoadAchievements(
        std::function<void(const std::optional<std::vector<PlatformAchievement>>&)> onLoaded) = 0;
    virtual void ReportProgress(const std::string& nativeId, double percent, std::function<void(bool)> onDone) = 0;
    /// Some achievements are reached by steps, which the platform adds up.
    virtual void AddSteps(const std::string& nativeId, int steps, std::function<void(bool)> onDone) = 0;
};

struct IAchievementsContainer {
    virtual ~IAchievementsContainer() = default;
    /// The platform's id; empty if there is no such achievement.
    virtual std::string GetAchivementNativeId(const std::string& name) const = 0;
};

// Told on the local bus

struct AchievementEvent : IMessageBusEvent {
    std::string Id, NativeId;
};
/// Told again whenever progress is added to an achievement that is complete.
struct AchievementUnlockedEvent final : AchievementEvent {};
struct AchievementProgressUpdatedEvent final : AchievementEvent {
    int ProgressDelta = 0;
};

/// Answers from what the platform told last, so it only knows of a change after the next refresh. Without anybody
/// signed in, and of unknown achievements, it knows nothing and asks nothing.
class AchievementSystem : public engine::Object, public engine::Initializable {
public:
    void Initialize() override { RefreshAchievements(); }

    bool IsUnlocked(const std::string& id) const;
    /// Tells whether the platform is asked.
    bool Unlock(const std::string& id);
    /// The same. What is complete by it is unlocked.
    bool AddProgress(const std::string& id, int progressDelta);
    /// Percent.
    double GetProgress(const std::string& id) const;
    /// Null if there is none.
    const PlatformAchievement* FindAchievement(const std::string& id) const;
    /// The callback isn't called if the platform doesn't tell.
    void RefreshAchievements(std::function<void()> onSuccess = {});

protected:
    engine::Injected<IAchievementsPlatform> _platform;

private:
    virtual void SendProgress(const std::string& nativeId, int progressDelta, std::function<void(bool)> onDone) = 0;
    std::string NativeId(const std::string& id) const;

    engine::Injected<IAchievementsContainer> _container;
    engine::Injected<IMessageBus> _bus;
    engine::OrderedMap<std::string, PlatformAchievement> _achievements; // by the platform's id
};
using IAchievementSystem = AchievementSystem;

/// Progress is a number of steps.
class AndroidAchievementSystem final : public AchievementSystem {
    void SendProgress(const std::string& nativeId, int progressDelta, std::function<void(bool)> onDone) override {
        _platform->AddSteps(nativeId, progressDelta, std::move(onDone));
    }
};

/// Progress is what has been reached so far, in percent.
class iOSAchievementSystem final : public AchievementSystem {
    void SendProgress(const std::string& nativeId, int progressDelta, std::function<void(bool)> onDone) override {
        _platform->ReportProgress(nativeId, progressDelta, std::move(onDone));
    }
};

/// The kit's own, which the platform's stand-in knows, too.
class ExampleAchievementsContainer final : public engine::Object, public IAchievementsContainer {
public:
    struct Row {
        std::string native;
        int steps = 1; ///< to reach it
        void List(engine::Fields& f) { f("native", native)("steps", steps); }
    };
    /// By the game's id.
    static const engine::OrderedMap<std::string, Row>& Table();

    std::string GetAchivementNativeId(const std::string& name) const override {
        const Row* row = Table().Find(name);
        return row ? row->native : "";
    }
};

} // namespace game::kit
