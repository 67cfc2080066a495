#include "framework/server/accounts/device.h"

#include "engine/crypto.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "engine/record/settings.h"
#include "engine/scene/scenes.h"
#include "framework/ui/menu/popups.h"

/// What a phone and its platform would tell.
namespace game::standin {

/// It is known by a number that it draws once, not by anything of the machine's own.
class Desktop final : public engine::Object, public IDeviceInfo {
    std::string Name() const override { return "Desktop"; }
    std::string Model() const override { return "PC"; }
    std::string UniqueId() const override {
        constexpr std::string_view preference = "device_id";
        auto& preferences = engine::Preferences::The();
        if (!preferences.Has(preference)) preferences.SetString(preference, engine::ToHex(engine::RandomBytes(16)));
        return preferences.GetString(preference);
    }
    std::optional<std::string> AdvertisingId() const override { return std::nullopt; }
};

/// The list would be the service's own; this is only its frame.
class AchievementsPopup final : public Popup {
public:
    void Open(std::function<void()> onClosed) {
        _onClosed = std::move(onClosed);
        Initialize();
        _uiSystem->ShowMenu(*this);
    }

private:
    void PostHide() override {
        if (const auto closed = std::exchange(_onClosed, nullptr)) closed();
    }

    engine::Injected<UISystem> _uiSystem;
    std::function<void()> _onClosed;
};
const auto& achievementsPopup = engine::ComponentType::Of<AchievementsPopup>("AchievementsPopup");

struct GamesServiceSettings : engine::Settings<GamesServiceSettings> {
    std::string userId; ///< who signs in; empty: nobody can
    void List(engine::Fields& f) { f("userId", userId); }
};

class GamesService final : public engine::Object, public IGamesService {
    bool IsAvailable() const override { return !_settings->userId.empty(); }
    void Activate() override {}
    void Authenticate(std::function<void(bool, const std::string&)> onDone) override {
        _isAuthenticated = IsAvailable();
        onDone(_isAuthenticated, _isAuthenticated ? _settings->userId : "there is no games service on this device");
    }
    bool IsAuthenticated() const override { return _isAuthenticated; }
    std::string UserId() const override { return _settings->userId; }
    void SignOut() override { _isAuthenticated = false; }
    void ShowAchievements(std::function<void()> onClosed) override {
        auto* popup = engine::Scenes::The().Root().GetBelow<AchievementsPopup>(engine::Include::Inactive);
        if (popup) popup->Open(std::move(onClosed));
    }

    engine::Injected<GamesServiceSettings> _settings;
    bool _isAuthenticated = false;
};

const engine::Installer installer("DeviceInstaller", [](engine::Container& container) {
    container.Bind<IDeviceInfo>().To<Desktop>();
    container.Bind<GamesServiceSettings>().To<GamesServiceSettings>();
    container.Bind<IGamesService>().To<GamesService>();
});

} // namespace game::standin
