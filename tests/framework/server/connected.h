#pragma once

#include <gmock/gmock.h>

#include "engine/base/files.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/web/web.h"
#include "framework/analytics.h"
#include "framework/game_settings.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/crypt/ciphers.h"
#include "framework/server/crypt/secrets.h"
#include "framework/start/kernel.h"

/// A client of the game server without the game around it. The server is whatever the test answers.
class Connected : public testing::Test {
protected:
    static constexpr const char* address = "https://server.invalid/";
    static constexpr const char* secret = "test-secret";

    struct Analytics final : engine::Object, game::IAnalyticsProvider {
        std::vector<std::string> events;
        bool SendEvent(const game::IEvent& event) override {
            if (const auto* design = dynamic_cast<const game::DesignEvent*>(&event)) {
                std::string line;
                for (const std::string& category : design->Categories) line += category + ":";
                line += design->Name;
                for (const auto& [name, text] : design->Parameters) line += " " + name + "=" + text;
                events.push_back(line);
            } else if (const auto* error = dynamic_cast<const game::ErrorEvent*>(&event)) {
                events.push_back(error->Name + " " + error->Message);
            }
            return true;
        }
    };

    explicit Connected(const std::string& serverAddress = "") {
        engine::WriteFile(engine::SaveFolder() / "secrets.json",
                          engine::Json(engine::Json::Object{{"KEY", "key"},
                                                            {"serverHash", game::StringCipher::Encrypt(secret, "key")},
                                                            {"savePass", "pass"},
                                                            {"saveSalt", "salt"},
                                                            {"serverAddress", serverAddress}})
                              .Write());
        for (const char* name : {"DIMessageBusInstaller", "DebugSettings", "DiAssertionSystemInstaller",
                                 "GameDataInstaller", "DICoreServerInstaller"})
            engine::Installer::Run(name, *container);
        container->Bind<game::IAnalyticsProvider>().To(analytics);
        container->Bind<game::KernelSettings>().To(kernelSettings);
        container->Bind<game::GameSettings>().To(gameSettings);
        container->Start();
    }
    ~Connected() override { engine::Web::The().AnswerFrom(address, nullptr); }

    std::shared_ptr<game::CallBase> Make(const game::CallKind& kind) {
        return container->Get<game::CallFactory>().Create(kind);
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) engine::FrameLoop::The().Step(0.02);
    }

    Analytics analytics;
    game::KernelSettings kernelSettings;
    game::GameSettings gameSettings;
    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();
};
