#pragma once

#include <filesystem>
#include <functional>

#include "engine/inject/container.h"
#include "framework/server/saving/save_encoders.h"

/// Keeps one text in a file of this device, and every now and then a copy of it at the game server.
namespace game {

struct SecurityInternalSettings;

/// Hears how saving and loading went. S3 is the place where the server puts each player's last copy as a file.
struct ISaveEventListener {
    virtual ~ISaveEventListener() = default;
    virtual void OnLocalSaveSuccess() {}
    virtual void OnLocalLoadSuccess(const std::string& /*dataLoaded*/) {}
    virtual void OnLocalSaveError(const std::string& /*error*/) {}
    virtual void OnLocalLoadError(const std::string& /*error*/) {}
    virtual void OnRemoteSaveSuccess() {}
    virtual void OnRemoteLoadSuccess(const std::string& /*dataLoaded*/) {}
    virtual void OnRemoteSaveError(const std::string& /*error*/) {}
    virtual void OnRemoteLoadError(const std::string& /*error*/) {}
    virtual void OnS3LoadSuccess(const std::string& /*dataLoaded*/) {}
    virtual void OnS3LoadError(const std::string& /*error*/) {}
};
using IGameSaveEventListener = ISaveEventListener;

/// The copy away from this device. Exactly one of the two functions is called, at once or later.
struct ISaveRemoteService {
    using Done = std::function<void()>;
    using Tell = std::function<void(const std::string& text)>;

    virtual ~ISaveRemoteService() = default;
    virtual void Save(const std::string& dataName, const std::string& content, Done onSuccess, Tell onError) = 0;
    /// The last copy; empty if there is none. An error says that the server can't tell.
    virtual void LoadServerCall(const std::string& dataName, Tell onSuccess, Tell onError) = 0;
    /// The file that the server made of the last copy.
    virtual void LoadWebRequest(const std::string& dataName, Tell onSuccess, Tell onError) = 0;
};

struct ISaveTimeReader {
    virtual ~ISaveTimeReader() = default;
    /// The server's clock, in seconds since 1970.
    virtual int64_t GetCurrentTimestamp() const = 0;
};

class SaveController final : public engine::Object {
public:
    SaveController(std::unique_ptr<ISaveDataEncoder> localSaveEncoder, int minServerDelay)
        : _localSaveEncoder(std::move(localSaveEncoder)), _minServerDelay(minServerDelay) {}

    /// Replaces the file as a whole. The server gets a copy, too, if the last one that it took is old enough. That may
    /// have been a copy of another text: if you save several, force their copies.
    void Save(const std::string& content, const std::filesystem::path& filePath, const std::string& dataName,
              bool forceRemoteSave);
    void LoadLocal(const std::filesystem::path& filePath);
    void LoadRemote(const std::string& dataName);
    void LoadS3(const std::string& dataName);

    /// The last copy that the server took is old enough.
    bool IsCopyDue() const;

private:
    void SaveLocal(const std::string& content, const std::filesystem::path& filePath);
    /// Tells the listener. An answer may come when the scene with all its services has gone.
    ISaveRemoteService::Tell Later(void (IGameSaveEventListener::*what)(const std::string&)) const;

    std::unique_ptr<ISaveDataEncoder> _localSaveEncoder;
    int _minServerDelay;                 ///< more than so many seconds lie between two copies
    std::weak_ptr<bool> _isCopyUnderWay; ///< the server hasn't answered yet
    engine::Injected<SecurityInternalSettings> _secrets;
    engine::Injected<IGameSaveEventListener> _saveEventListener;
    engine::Injected<ISaveRemoteService> _remoteSaveHandler;
    engine::Injected<ISaveTimeReader> _saveTimeReader;
};

enum class eSaveEncodeType { PLAIN, AESEncryption };

/// Makes controllers.
class SaveCoreAdapter final : public engine::Object {
public:
    engine::Owned<SaveController> GetSaveController(eSaveEncodeType localSaveEncode, int minServerDelay);
    std::unique_ptr<ISaveDataEncoder> GetEncoder(eSaveEncodeType encodeType);

private:
    engine::Injected<engine::Container> _container;
    engine::Injected<SecurityInternalSettings> _secrets;
};

} // namespace game
