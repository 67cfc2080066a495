#pragma once

#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "framework/game_settings.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/login.h"
#include "framework/server/accounts/user_model.h"
#include "framework/start/kernel.h"
#include "hired_staff.h"
#include "late_game.h"

namespace game {

/// A late game that is logged in at the built-in server, with everything that saving needs, and no scene.
class OnlineGame {
public:
    OnlineGame() {
        for (const char* name : {"StandInServerInstaller", "DeviceInstaller", "DIMessageBusInstaller", "DebugSettings",
                                 "DiAssertionSystemInstaller", "GameDataInstaller", "DICoreServerInstaller",
                                 "DIAnalyticsControllerInstaller", "DIUserControllerInstaller", "ClockGameInstaller",
                                 "SaveModuleInstaller", "SaveGameInstaller"})
            engine::Installer::Run(name, *container);
        container->Bind<KernelSettings>().To<KernelSettings>();
        container->Bind<GameSettings>().To<GameSettings>();
        container->Bind<ISavedCities, ISavedIncomeBonus>().To(game);
        container->Bind<ISpecialWorkersSystem>().To(staff);
        container->Bind<IRotatingEventsService>().To(event);
        container->Start();
        Login();
        Saves().Initialize();
    }

    SaveService& Saves() { return container->Get<SaveService>(); }
    UserModel& User() { return container->Get<UserModel>(); }
    /// Lets frames pass until this is so. Tells whether it came to that.
    template <class Condition>
    static bool Until(Condition&& isSo) {
        for (int i = 0; i < 1000 && !isSo(); ++i) engine::FrameLoop::The().Step(0.02);
        return isSo();
    }

    LateGame game;
    HiredStaff staff;
    LateEvent event;
    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();

private:
    void Login() {
        const std::string id = container->Get<GameStaticModel>().LocalUserId();
        const auto call =
            container->Get<CallFactory>().Create<CallUserRegisterLogin>(id.empty() ? CallUserRegister : CallUserLogin);
        id.empty() ? call->Set("device", "PC") : call->Set("id_user", id);
        for (const char* name : {"lang", "country", "IDFA", "IDFV"}) call->Set(name, "");
        bool isIn = false;
        call->Call([&isIn](CallBase&) { isIn = true; });
        if (!Until([&isIn] { return isIn; })) throw std::runtime_error("the server doesn't let the game in");
    }
};

} // namespace game
