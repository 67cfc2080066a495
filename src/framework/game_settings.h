#pragma once

#include "engine/canvas/colour.h"
#include "engine/record/settings.h"

namespace game {

struct GameSettings : engine::Settings<GameSettings> {
    std::string APP_NAME = "Game template"; ///< titles the notifications
    float APP_VERSION = 0.1f;               ///< told to the server in every call
    std::string URL_APPSTORE;
    std::string URL_GOOGLE_PLAY; ///< the store's page, for updates and reviews
    std::string GOOGLE_SENDER_ID;
    bool DISABLE_LOGS = false;
    bool TUTORIAL_DISABLED = false;
    bool DISABLE_REBUILD_WAREHOUSES_IN_QUESTS = false;
    int CLANS_CACHE_EXPIRATION_TIME = 60; ///< seconds
    engine::Colour NOTIFICATION_ICON_BACKGROUND_COLOR{0, 0, 0};

    void List(engine::Fields& f) {
        f("APP_NAME", APP_NAME)("APP_VERSION", APP_VERSION)("URL_APPSTORE", URL_APPSTORE);
        f("URL_GOOGLE_PLAY", URL_GOOGLE_PLAY)("GOOGLE_SENDER_ID", GOOGLE_SENDER_ID)("DISABLE_LOGS", DISABLE_LOGS);
        f("TUTORIAL_DISABLED", TUTORIAL_DISABLED);
        f("DISABLE_REBUILD_WAREHOUSES_IN_QUESTS", DISABLE_REBUILD_WAREHOUSES_IN_QUESTS);
        f("CLANS_CACHE_EXPIRATION_TIME", CLANS_CACHE_EXPIRATION_TIME);
        f("NOTIFICATION_ICON_BACKGROUND_COLOR", NOTIFICATION_ICON_BACKGROUND_COLOR);
    }
};

} // namespace game
