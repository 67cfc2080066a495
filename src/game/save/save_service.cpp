#include "game/save/save_service.h"

#include <fmt/format.h>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/device.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/core_server_settings.h"
#include "framework/server/saving/save_remote_service.h"
#include "game/clock/time_service.h"
#include "game/save/game_save_model.h"
#include "game/save/saved_features.h"

namespace game {
namespace {

namespace log = engine::log;

/// Whether this device's game continues the server's copy, and so takes its place. Of two that were played side by
/// side, the one whose device had the session counts. A game that was never played counts for nothing.
bool GoesOnFrom(const GameSaveModel& servers, const GameSaveModel& own) {
    if (own.cities.IsEmpty() || servers.cities.IsEmpty()) return servers.cities.IsEmpty();
    const bool isOwnCopy = own.device.empty() || own.device == servers.device;
    return isOwnCopy && own.WrittenAt() >= servers.WrittenAt();
}

} // namespace

const engine::Installer installer("SaveModuleInstaller", [](engine::Container& container) {
    container.Bind<ISaveRemoteService>().To<SaveRemoteServiceCore>();
    container.Bind<ISaveTimeReader>().To<SaveTimeReaderCore>();
    container.Bind<IGameSaveEventListener, ISaveService, SaveService>().To<SaveService>();
    container.Bind<SaveService::Settings>().To<SaveService::Settings>();
    container.Bind<GameSaveSerializerService>().To<GameSaveSerializerService>();
    container.Bind<SaveCoreAdapter>().To<SaveCoreAdapter>();
});

void SaveService::Settings::List(engine::Fields& f) {
    f("minSecondsBetweenRemoteSaves", minSecondsBetweenRemoteSaves)("localSaveFilePath", localSaveFilePath);
    f("remoteSaveFilePath", remoteSaveFilePath);
}

std::string GameSaveSerializerService::Serialize(const GameSaveModel& model) const {
    try {
        return engine::Write(model).Write();
    } catch (const std::exception& error) {
        log::Error("Failed to serialize save model. {}", error.what());
        return "";
    }
}

std::shared_ptr<GameSaveModel> GameSaveSerializerService::Deserialize(const std::string& text, bool* isWhole) const {
    auto model = std::make_shared<GameSaveModel>();
    bool isRead = false;
    try {
        const engine::Json document = engine::Json::Parse(text);
        if (!document.Is<engine::Json::Object>()) throw engine::JsonError("no object");
        engine::Read(document, *model);
        isRead = true;
    } catch (const std::exception& error) {
        log::Warning("Failed to deserialize save model.\n{}", error.what());
    }
    if (isWhole) *isWhole = isRead;
    return model;
}

SaveService::SaveService() : _saveModel(std::make_shared<GameSaveModel>()) {}

void SaveService::OnMade() {
    if (_payments) _payments->keeper = *this;
}

void SaveService::Initialize() {
    const int delay = _settings->minSecondsBetweenRemoteSaves;
    saveController = _saveAdapter->GetSaveController(eSaveEncodeType::AESEncryption, delay);
    saveControllerPlain = _saveAdapter->GetSaveController(eSaveEncodeType::PLAIN, delay);
    localSaveFilePath = engine::SaveFolder().string() + _settings->localSaveFilePath;
}

void SaveService::TurnToEvent(const std::string& eventId) {
    _saveModel->TurnToEvent(eventId);
}

void SaveService::ForgetFuture() {
    const int64_t now = _timeService->RealTime();
    if (now >= _userModel->first_session) _saveModel->ForgetFuture(now); // else it is this clock that is wrong
}

// Saving

void SaveService::Save(engine::Ref<ISaveEventsListener> listener, bool forceRemoteSave) {
    if (_isLoading || IsSessionLost()) { // whoever waits for the game goes on waiting
        if (listener) listener->OnSaveDataSaveFailed();
        return;
    }
    _listener = std::move(listener);
    std::string text;
    if (saveController) engine::Guarded("gathering the game", [&] { text = WriteDocument(); });
    if (text.empty()) return TellSaved(false);
    if (std::exchange(_isFileUnreadable, false)) KeepFileAs(fmt::format("unreadable-{}", _timeService->RealTime()));
    _unwritten = text;
    if (forceRemoteSave || saveController->IsCopyDue()) {
        _sentAt = _timeService->RealTime();
        _isCopied.reset();
    }
    saveController->Save(text, localSaveFilePath, _settings->remoteSaveFilePath, forceRemoteSave);
}

bool SaveService::IsSessionLost() const {
    return _server && _server->session.empty();
}

/// Empty if there is nothing that could take the place of the last one.
std::string SaveService::WriteDocument() {
    GameSaveModel model = _saveModelGenerator->GenerateSaveModel(*_saveModel);
    if (model.cities.IsEmpty() && !_saveModel->cities.IsEmpty()) {
        log::Error("#Save# No city is there to be saved. The last save stays.");
        return "";
    }
    model.time = NextTime();
    model.device = _device->UniqueId();
    model.copiedAt = _userModel->data_save_time;
    model.quests = CurrentQuests;
    return _serializer->Serialize(model);
}

/// Now, or a moment after whatever is known already if the clock was set back: the newest document wins.
int64_t SaveService::NextTime() const {
    return std::max({_timeService->RealTime(), _userModel->data_save_time, _saveModel->WrittenAt() + 1});
}

void SaveService::SaveSoon() {
    if (!_savingSoon.IsRunning()) _savingSoon = SaveAtEndOfFrame();
}

engine::Flow<> SaveService::SaveAtEndOfFrame() {
    co_await engine::EndOfFrame();
    Save();
}

engine::Flow<bool> SaveService::KeepPayments() {
    co_await engine::Until([this] { return !_isLoading && _cities->CurrentCity() && saveController && _isCopied; });
    _isCopied = false; // unless something can be sent
    ForceSaveInRemote();
    co_await engine::Until([this] { return _isCopied.has_value(); });
    co_return *_isCopied;
}

void SaveService::KeepFileAs(const std::string& ending) const {
    const std::string other = localSaveFilePath.string() + "." + ending;
    std::error_code error;
    std::filesystem::remove(other, error);
    std::filesystem::create_hard_link(localSaveFilePath, other, error); // so that there is a file at any moment
    if (error) std::filesystem::rename(localSaveFilePath, other, error);
    if (error) log::Error("#Save# {} can't be kept: {}", other, error.message());
}

void SaveService::OnLocalSaveSuccess() {
    _unwritten.clear();
    // Whoever began on a full disk would be somebody else at the next start.
    if (_gameData && _gameData->LocalUserId().empty()) _gameData->SetLocalUserId(_userModel->id_user);
    log::Info("#Save# Saved save data to local file {}", localSaveFilePath.string());
    TellSaved(true);
}

void SaveService::OnLocalSaveError(const std::string& error) {
    log::Error("Failed to save game to local file {} with error {}", localSaveFilePath.string(), error);
    if (_messageBus) _messageBus->Notify(GameNotSavedEvent());
    TellSaved(false);
}

void SaveService::OnRemoteSaveSuccess() {
    _userModel->data_save_time = _sentAt;
    _isCopied = true;
    log::Info("#Save# Saved save data to remote server.");
    TellSaved(true);
}

void SaveService::OnRemoteSaveError(const std::string& error) {
    _isCopied = false;
    log::Warning("{}", error);
    TellSaved(false);
}

/// A copy's late answer isn't for those who wait for the game to be loaded.
void SaveService::TellSaved(bool isGood) {
    if (_listener && !_isLoading) isGood ? _listener->OnSaveDataSaveFinished() : _listener->OnSaveDataSaveFailed();
}

// Loading: this device's file, enciphered or plain, then the server's copy as a file, then the server itself.

void SaveService::Load(engine::Ref<ISaveEventsListener> listener) {
    if (!saveController) return;
    _listener = std::move(listener);
    _isLoading = true;
    _hasTriedPlainLoad = false;
    _older = _damaged = nullptr;
    if (!_unwritten.empty())
        OnLocalLoadSuccess(_unwritten);
    else if (IsNewPlayer())
        DoWithout();
    else
        saveController->LoadLocal(localSaveFilePath);
}

/// Nobody has saved anything, here or at the server.
bool SaveService::IsNewPlayer() const {
    std::error_code error;
    const auto file = std::filesystem::status(localSaveFilePath, error);
    return _userModel->data_save_time == 0 && file.type() == std::filesystem::file_type::not_found;
}

void SaveService::OnLocalLoadSuccess(const std::string& dataLoaded) {
    const Document loaded = Read(dataLoaded);
    const int64_t remote = _userModel->data_save_time;
    if (!loaded) return OnLocalLoadError("it isn't a complete game");
    const bool isKnown = loaded->device.empty() ? loaded->WrittenAt() >= remote : loaded->copiedAt == remote;
    if (_isFirstLoad && remote != 0 && (!isKnown || loaded->cities.IsEmpty())) {
        log::Info("#Save# Detected there is a remote save newer than local. Trying to load it.");
        _older = loaded;
        Fetch(&SaveController::LoadRemote, "remote");
    } else {
        if (remote != 0)
            log::Info("Remote save is older than local. Ignoring remote save.");
        else
            log::Info("#Save# No remote save. Loaded save data from local file {}", localSaveFilePath.string());
        Finish(loaded);
    }
}

void SaveService::OnLocalLoadError(const std::string& error) {
    log::Warning("#Save# Local load failed. Trying to load from remote. {}", error);
    if (!std::exchange(_hasTriedPlainLoad, true)) {
        saveControllerPlain->LoadLocal(localSaveFilePath);
        return;
    }
    std::error_code none;
    _isFileUnreadable = std::filesystem::exists(localSaveFilePath, none);
    Fetch(&SaveController::LoadS3, "S3");
}

/// Fetches the server's copy unless the game that is held is newer.
void SaveService::Fetch(void (SaveController::*load)(const std::string&), std::string_view name) {
    if (!saveController) return DoWithout(); // the game was left meanwhile
    const int64_t remote = _userModel->data_save_time;
    const int64_t diff = remote - _saveModel->WrittenAt();
    if (remote == 0) {
        log::Warning("Remote load failed with error NO_REMOTE_SAVE");
        DoWithout();
    } else if (diff < 0) {
        log::Info("#Save# Remote save is older than local save by {} seconds. Ignoring {} load operation.", diff, name);
        DoWithout();
    } else {
        log::Info("#Save# Remote save is newer than local save model by {} seconds. Loading {} save.", diff, name);
        (*saveController.*load)(_settings->remoteSaveFilePath);
    }
}

void SaveService::OnS3LoadSuccess(const std::string& dataLoaded) {
    const Document loaded = Read(dataLoaded);
    if (!loaded) return OnS3LoadError("it isn't a complete game");
    log::Info("#Save# Loaded save data from remote S3.");
    Finish(loaded);
}

void SaveService::OnS3LoadError(const std::string& error) {
    log::Warning("#Save# S3 load failed with error {}", error);
    Fetch(&SaveController::LoadRemote, "remote");
}

void SaveService::OnRemoteLoadSuccess(const std::string& dataLoaded) {
    const Document loaded = Read(dataLoaded);
    if (!loaded) {
        log::Warning("Remote load failed: it isn't a complete game");
        return DoWithout();
    }
    log::Info("#Save# Loaded save data from remote server.");
    if (_older && GoesOnFrom(*loaded, *_older)) return Finish(_older);
    if (_older) KeepFileAs("older");
    Finish(loaded);
}

void SaveService::OnRemoteLoadError(const std::string& error) {
    log::Warning("Remote load failed with error {}", error);
    if (_listener) _listener->OnSaveDataOutOfReach();
}

SaveService::Document SaveService::Read(const std::string& text) {
    bool isWhole = false;
    Document read = _serializer->Deserialize(text, &isWhole);
    if (isWhole) return read;
    const bool isBetter = !_damaged || read->WrittenAt() > _damaged->WrittenAt();
    if (!read->cities.IsEmpty() && isBetter) _damaged = read;
    return nullptr;
}

void SaveService::Finish(Document loaded) {
    _isLoading = false;
    CurrentQuests = loaded->quests;
    if (std::exchange(_isFirstLoad, false) || loaded->WrittenAt() > _saveModel->WrittenAt()) _saveModel = loaded;
    TellUnsettled();
    if (_listener) _listener->OnSaveDataLoadFinished(*loaded);
}

void SaveService::DoWithout() {
    _isLoading = false;
    if (Document rest = _older ? _older : _damaged) return Finish(rest);
    _isFirstLoad = false;
    TellUnsettled();
    if (_listener) _listener->OnSaveDataLoadFailed();
}

void SaveService::TellUnsettled() {
    if (_payments) _payments->Remember(_saveModel->sentCalls);
    if (_gems) _gems->LoadUnpaid(_saveModel->unpaidGems);
}

} // namespace game
