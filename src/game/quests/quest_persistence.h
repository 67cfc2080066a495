#pragma once

#include "game/save/save_service.h"

namespace game {

/// Where quests that are counted on this device keep their progress.
struct IQuestPersistentService {
    virtual ~IQuestPersistentService() = default;
    /// Begins a pass: every quest saves itself, once. One that doesn't is forgotten.
    virtual void StartSave() = 0;
    virtual void SaveQuest(const std::string& questId, const QuestDynamicModel& model) = 0;
    virtual void EndSave() = 0;
    /// Null if nothing is known of it.
    virtual const QuestDynamicModel* LoadQuest(std::string_view questId) const = 0;
};

/// Keeps them in the saved game.
class QuillanQuestPersistentService final : public engine::Object, public IQuestPersistentService {
public:
    void StartSave() override { _saveData.Clear(); }
    void SaveQuest(const std::string& questId, const QuestDynamicModel& model) override { _saveData[questId] = model; }
    void EndSave() override { _saveService->CurrentQuests = std::move(_saveData); }
    const QuestDynamicModel* LoadQuest(std::string_view questId) const override {
        return _saveService->CurrentQuests.Find(questId);
    }

private:
    engine::Injected<SaveService> _saveService;
    QuestSaveModels _saveData;
};

} // namespace game
