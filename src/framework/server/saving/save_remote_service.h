#pragma once

#include "engine/flow/flow.h"
#include "framework/server/calls/call.h"
#include "framework/server/saving/save_controller.h"

namespace game {

class CallFactory;

inline constexpr CallKind CallSaveData{"/Save/SaveData", "data_time# data_name body", ""},
    CallLoadData{"/Save/LoadData", "data_name", "body"};

/// Copies at the game server, and the file that it makes of the last one.
class SaveRemoteServiceCore final : public engine::Object, public ISaveRemoteService {
public:
    void Save(const std::string& dataName, const std::string& content, Done onSuccess, Tell onError) override;
    void LoadServerCall(const std::string& dataName, Tell onSuccess, Tell onError) override;
    void LoadWebRequest(const std::string& dataName, Tell onSuccess, Tell onError) override;

    /// Throws a runtime_error if the player's id can't be a part of an address.
    std::string GetLoadUrl(const std::string& dataName) const;

private:
    engine::Flow<> LoadS3(std::string url, Tell onSuccess, Tell onError);

    engine::Injected<CallFactory> _callFactory;
    engine::Injected<ServerTimeController> _serverTimeController;
    engine::Injected<CoreServerSettings> _serverSettings;
    engine::Injected<UserModel> _userModel;
};

class SaveTimeReaderCore final : public engine::Object, public ISaveTimeReader {
public:
    int64_t GetCurrentTimestamp() const override;

private:
    engine::Injected<ServerTimeController> _serverTimeController;
};

} // namespace game
