#include "framework/server/saving/save_controller.h"

#include "engine/base/files.h"
#include "engine/preferences.h"
#include "framework/server/crypt/secrets.h"

namespace game {
namespace {

constexpr auto lastServerSaveTime = "LAST_SERVER_SAVE_TIME"; ///< when the server took the last copy

} // namespace

void SaveController::Save(const std::string& content, const std::filesystem::path& filePath,
                          const std::string& dataName, bool forceRemoteSave) {
    SaveLocal(content, filePath);
    if (!forceRemoteSave && !IsCopyDue()) return;
    const engine::Ref<IGameSaveEventListener> listener = *_saveEventListener;
    const engine::Ref<ISaveTimeReader> clock = *_saveTimeReader;
    const int64_t sentAt = clock->GetCurrentTimestamp();
    const auto isUnderWay = std::make_shared<bool>(true); // gone with the two functions below, which a restart forgets
    _isCopyUnderWay = isUnderWay;
    _remoteSaveHandler->Save(
        dataName, content,
        [listener, clock, sentAt, isUnderWay] {
            *isUnderWay = false;
            engine::Preferences::The().SetInt(lastServerSaveTime, clock ? clock->GetCurrentTimestamp() : sentAt);
            if (listener) listener->OnRemoteSaveSuccess();
        },
        [isUnderWay, tell = Later(&IGameSaveEventListener::OnRemoteSaveError)](const std::string& error) {
            *isUnderWay = false;
            tell(error);
        });
}

void SaveController::SaveLocal(const std::string& content, const std::filesystem::path& filePath) {
    try {
        if (!_secrets->EnsureKept()) throw std::runtime_error("without secrets.json the file couldn't be read again");
        if (!engine::WriteFile(filePath, _localSaveEncoder->EncodeData(content)))
            throw std::runtime_error("the file can't be written");
    } catch (const std::exception& error) {
        _saveEventListener->OnLocalSaveError(
            std::string("#Save# Exception thrown while trying to save. Exception Message: ") + error.what());
        return;
    }
    _saveEventListener->OnLocalSaveSuccess();
}

/// A copy from the future was taken by another clock, and says nothing. While the server is silent, copies would pile
/// up before all other calls.
bool SaveController::IsCopyDue() const {
    if (const auto isUnderWay = _isCopyUnderWay.lock(); isUnderWay && *isUnderWay) return false;
    const int64_t now = _saveTimeReader->GetCurrentTimestamp();
    const int64_t last = engine::Preferences::The().GetInt(lastServerSaveTime);
    return last > now || now - last > _minServerDelay;
}

void SaveController::LoadLocal(const std::filesystem::path& filePath) {
    std::string text;
    try {
        const auto bytes = engine::ReadFile(filePath);
        if (!bytes) throw std::runtime_error("the file can't be read");
        text = _localSaveEncoder->DecodeData(*bytes);
    } catch (const std::exception& error) {
        _saveEventListener->OnLocalLoadError(
            std::string("#Save# Exception thrown while trying to load. Exception Message: ") + error.what());
        return;
    }
    _saveEventListener->OnLocalLoadSuccess(text);
}

void SaveController::LoadRemote(const std::string& dataName) {
    _remoteSaveHandler->LoadServerCall(dataName, Later(&IGameSaveEventListener::OnRemoteLoadSuccess),
                                       Later(&IGameSaveEventListener::OnRemoteLoadError));
}

void SaveController::LoadS3(const std::string& dataName) {
    _remoteSaveHandler->LoadWebRequest(dataName, Later(&IGameSaveEventListener::OnS3LoadSuccess),
                                       Later(&IGameSaveEventListener::OnS3LoadError));
}

ISaveRemoteService::Tell SaveController::Later(void (IGameSaveEventListener::*what)(const std::string&)) const {
    return [listener = engine::Ref<IGameSaveEventListener>(*_saveEventListener), what](const std::string& text) {
        if (listener) ((*listener).*what)(text);
    };
}

engine::Owned<SaveController> SaveCoreAdapter::GetSaveController(eSaveEncodeType localSaveEncode, int minServerDelay) {
    return _container->Make<SaveController>(GetEncoder(localSaveEncode), minServerDelay);
}

std::unique_ptr<ISaveDataEncoder> SaveCoreAdapter::GetEncoder(eSaveEncodeType encodeType) {
    if (encodeType == eSaveEncodeType::AESEncryption)
        return std::make_unique<AESDataEncoder>(_secrets->savePass, _secrets->saveSalt);
    return std::make_unique<PlainDataEncoder>();
}

} // namespace game
