#pragma once

#include "engine/record/settings.h"
#include "framework/message_bus.h"
#include "framework/server/calls/payments.h"
#include "framework/server/saving/save_controller.h"

namespace game {

struct ITimeService;
class GameStaticModel;
struct CoreServerSettings;
struct GameSaveModel;
struct IDeviceInfo;
struct ISavedCities;
struct ISavedGems;
class UserModel;

/// The device didn't take the game: for now it lasts only as long as the program.
struct GameNotSavedEvent : IMessageBusEvent {};

/// Whoever has the game loaded or saved. One save may be answered twice: for the file and for the server's copy.
struct ISaveEventsListener {
    virtual ~ISaveEventsListener() = default;
    virtual void OnSaveDataLoadFinished(const GameSaveModel& saveModel) = 0;
    /// A new game begins.
    virtual void OnSaveDataLoadFailed() = 0;
    /// Another device has played on, and its game can't be fetched: nothing may be played before that.
    virtual void OnSaveDataOutOfReach() {}
    virtual void OnSaveDataSaveFinished() = 0;
    virtual void OnSaveDataSaveFailed() = 0;
};

class GameSaveSerializerService final : public engine::Object {
public:
    /// Empty if it can't be written.
    std::string Serialize(const GameSaveModel& model) const;
    /// What can be read of the text; a new game if that is nothing. `isWhole` tells whether nothing is missing.
    std::shared_ptr<GameSaveModel> Deserialize(const std::string& text, bool* isWhole = nullptr) const;
};

/// Gathers the running game.
struct ISaveModelGeneratorService {
    virtual ~ISaveModelGeneratorService() = default;
    virtual GameSaveModel GenerateSaveModel(const GameSaveModel& previousSaveModel) = 0;
};

struct ISaveService {
    virtual ~ISaveService() = default;
    /// The game as it was loaded; saving doesn't change it.
    virtual const GameSaveModel& SaveModel() const = 0;
    /// This is the live event by now: what was loaded of another one counts no more, until that is on again.
    virtual void TurnToEvent(const std::string& eventId) = 0;
    /// The clock may have been ahead when the player left a city, and be right by now.
    virtual void ForgetFuture() = 0;
    virtual void Initialize() = 0;
    /// Nothing is saved any more.
    virtual void Dispose() = 0;
    /// The newest of what this device and the server have. Ends with one call of the listener.
    virtual void Load(engine::Ref<ISaveEventsListener> listener = {}) = 0;
    virtual void Save(engine::Ref<ISaveEventsListener> listener = {}) = 0;
    /// False while the disk is full.
    virtual bool IsWritten() const = 0;
    /// At the end of this frame: for what was bought, with all that it brought.
    virtual void SaveSoon() = 0;
    /// Sends the server a copy even if the last one is new.
    virtual void ForceSaveInRemote(engine::Ref<ISaveEventsListener> listener = {}) = 0;
};

/// Keeps the game. A game that was played is never given up for a worse one: a file that can't be read or gives way to
/// another device's game stays beside the new one, what can't be fetched isn't overwritten, and what can't be written
/// is kept in memory.
class SaveService final : public engine::Object,
                          public ISaveService,
                          public IGameSaveEventListener,
                          public IPaymentKeeper {
public:
    struct Settings : engine::Settings<Settings> {
        int minSecondsBetweenRemoteSaves = 120;
        std::string localSaveFilePath = "/Save/LocalSave.json"; ///< below the folder for saves
        std::string remoteSaveFilePath = "Save";                ///< the copy's name at the server
        void List(engine::Fields& f);
    };

    SaveService();
    const GameSaveModel& SaveModel() const override { return *_saveModel; }
    void TurnToEvent(const std::string& eventId) override;
    void ForgetFuture() override;
    void Initialize() override;
    void Dispose() override { saveController.reset(); }
    void Load(engine::Ref<ISaveEventsListener> listener = {}) override;
    void Save(engine::Ref<ISaveEventsListener> listener = {}) override { Save(std::move(listener), false); }
    bool IsWritten() const override { return _unwritten.empty(); }
    void SaveSoon() override;
    void ForceSaveInRemote(engine::Ref<ISaveEventsListener> listener = {}) override { Save(std::move(listener), true); }

    QuestSaveModels CurrentQuests; ///< what the next save writes; after a load, what was read

private:
    using Document = std::shared_ptr<GameSaveModel>;

    void OnMade() override;
    engine::Flow<bool> KeepPayments() override;
    void Save(engine::Ref<ISaveEventsListener> listener, bool forceRemoteSave);
    void KeepFileAs(const std::string& ending) const;
    /// Another device may play by now: whatever is saved here would only stand in its way.
    bool IsSessionLost() const;

    void OnLocalLoadSuccess(const std::string& dataLoaded) override;
    void OnLocalLoadError(const std::string& error) override;
    void Fetch(void (SaveController::*load)(const std::string&), std::string_view name);
    void OnS3LoadSuccess(const std::string& dataLoaded) override;
    void OnS3LoadError(const std::string& error) override;
    void OnRemoteLoadSuccess(const std::string& dataLoaded) override;
    void OnRemoteLoadError(const std::string& error) override;
    /// Null if a part of it can't be read.
    Document Read(const std::string& text);
    bool IsNewPlayer() const;
    void Finish(Document loaded);
    /// What the server has isn't worth anything: makes do with what was found on the way.
    void DoWithout();
    /// Payments that were under way go on.
    void TellUnsettled();

    std::string WriteDocument();
    int64_t NextTime() const;
    void TellSaved(bool isGood);
    void OnLocalSaveSuccess() override;
    void OnLocalSaveError(const std::string& error) override;
    void OnRemoteSaveSuccess() override;
    void OnRemoteSaveError(const std::string& error) override;

    engine::Flow<> SaveAtEndOfFrame();

    engine::Flow<> _savingSoon;
    engine::Injected<Settings> _settings;
    engine::Injected<GameSaveSerializerService> _serializer;
    engine::Injected<ITimeService> _timeService;
    engine::Injected<SaveCoreAdapter> _saveAdapter;
    engine::Injected<ISaveModelGeneratorService> _saveModelGenerator;
    engine::Injected<UserModel> _userModel;
    engine::MaybeInjected<GameStaticModel> _gameData;
    engine::MaybeInjected<IMessageBus> _messageBus;
    engine::Injected<IDeviceInfo> _device;
    engine::MaybeInjected<CoreServerSettings> _server;
    engine::MaybeInjected<Payments> _payments;
    engine::Injected<ISavedCities> _cities;
    engine::MaybeInjected<ISavedGems> _gems;

    std::filesystem::path localSaveFilePath;
    engine::Owned<SaveController> saveController;
    engine::Owned<SaveController> saveControllerPlain; ///< reads what was written before saves were enciphered
    engine::Ref<ISaveEventsListener> _listener;
    Document _saveModel;
    bool _isFirstLoad = true; ///< later nobody else has the session, so no other game can be newer
    int64_t _sentAt = 0;      ///< the last copy
    /// Whether the server took it. None while that isn't known, which may last longer than a journey.
    std::optional<bool> _isCopied = false;
    std::string _unwritten; ///< the last document, if the file couldn't take it

    // While loading, when nothing may be saved

    bool _isLoading = false;
    bool _hasTriedPlainLoad = false;
    Document _older;   ///< this device's, while the server's newer one is fetched
    Document _damaged; ///< what could be read of one that isn't whole

    // What loading found out for the next save

    bool _isFileUnreadable = false; ///< so it is kept under another name
};

} // namespace game
