#include "framework/server/saving/save_remote_service.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/inject/installer.h"
#include "engine/web/web.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/core_server_settings.h"
#include "framework/server/error_codes.h"
#include "framework/server/server_time.h"

namespace game {

/// For a game that has no listener of its own.
const engine::Installer installer("SaveCoreInstaller", [](engine::Container& container) {
    struct GameSaveEventListenerCore final : engine::Object, IGameSaveEventListener {};
    container.Bind<ISaveRemoteService>().To<SaveRemoteServiceCore>();
    container.Bind<ISaveTimeReader>().To<SaveTimeReaderCore>();
    container.Bind<IGameSaveEventListener>().To<GameSaveEventListenerCore>();
    container.Bind<SaveCoreAdapter>().To<SaveCoreAdapter>();
});

void SaveRemoteServiceCore::Save(const std::string& dataName, const std::string& content, Done onSuccess,
                                 Tell onError) {
    const auto call = _callFactory->Create(CallSaveData);
    call->Set("data_time", _serverTimeController->GetServerTimestamp()).Set("data_name", dataName).Set("body", content);
    call->Call(
        [onSuccess](CallBase&) { onSuccess(); },
        [onError](CallBase& failed) { onError(fmt::format("#Save# SAVE CALL ERROR CODE: {}", failed.errorCode)); });
}

void SaveRemoteServiceCore::LoadServerCall(const std::string& dataName, Tell onSuccess, Tell onError) {
    const auto call = _callFactory->Create(CallLoadData);
    call->Set("data_name", dataName);
    call->Call([onSuccess](CallBase& answered) { onSuccess(answered.body); },
               [onSuccess, onError](CallBase& failed) {
                   if (failed.errorCode == ErrorCodes::BadParameters)
                       return onSuccess(""); // it knows none of that name
                   onError(fmt::format("#Save# LOAD CALL ERROR CODE: {}", failed.errorCode));
               });
}

void SaveRemoteServiceCore::LoadWebRequest(const std::string& dataName, Tell onSuccess, Tell onError) {
    std::string url;
    try {
        url = GetLoadUrl(dataName);
    } catch (const std::exception& error) {
        onError(error.what());
        return;
    }
    LoadS3(std::move(url), std::move(onSuccess), std::move(onError)).Detach();
}

engine::Flow<> SaveRemoteServiceCore::LoadS3(std::string url, Tell onSuccess, Tell onError) {
    const engine::WebReply reply = co_await engine::Web::The().Get(url);
    if (reply.IsNetworkError())
        onError(reply.error);
    else if (reply.IsHttpError())
        onError(fmt::format("HTTP status {}", reply.status));
    else
        onSuccess(reply.body);
}

std::string SaveRemoteServiceCore::GetLoadUrl(const std::string& dataName) const {
    const std::string& id = _userModel->id_user;
    const std::string& entryPoint = _serverSettings->EntryPoint();
    const auto isPlain = [](unsigned char letter) { return std::isalnum(letter) || letter == '_' || letter == '-'; };
    if (id.size() < entryPoint.size() + 4 || !std::ranges::all_of(id, isPlain))
        throw std::runtime_error("the player's id isn't valid");
    const std::string_view tail = std::string_view(id).substr(entryPoint.size());
    return fmt::format("{}{}/{}/{}/{}/{}/{}/{}/{}", _serverSettings->S3URL(), entryPoint,
                       _serverSettings->isDebugBuild ? "test_user_data" : "user_data", tail.substr(0, 1),
                       tail.substr(0, 2), tail.substr(0, 3), tail.substr(0, 4), id, dataName);
}

int64_t SaveTimeReaderCore::GetCurrentTimestamp() const {
    return _serverTimeController->GetServerTimestamp();
}

} // namespace game
