#pragma once

#include <string_view>

#include "engine/record/settings.h"
#include "engine/sound/sound.h"
#include "framework/ui/sound/volume.h"

namespace game {

/// Short sounds by their names.
struct ISoundService : IVolume {
    virtual void PlaySound(std::string_view soundName) = 0;
};

struct SoundSettings : engine::Settings<SoundSettings> {
    struct Sound {
        const engine::AudioClip* clip = nullptr;
        float decibels = 0;
        void List(engine::Fields& f) { f("clip", clip)("decibels", decibels); }
    };

    int players = 8; ///< how many sounds can be heard at once
    std::vector<Sound> clips;
    void List(engine::Fields& f) { f("players", players)("clips", clips); }
};

class SoundService final : public WithVolume<ISoundService> {
public:
    SoundService() : WithVolume("EffectsVolume") {}
    ~SoundService() override;

    /// A sound that finds no free player is dropped.
    void PlaySound(std::string_view soundName) override;
    /// Until the next SetVolume; it isn't saved. Sounds that the player muted are heard again, too.
    void SetSoundsVolume(float volume);

private:
    void OnMade() override;

    engine::Injected<SoundSettings> _settings;
    engine::Ref<engine::SceneObject> _speakers;
    std::vector<engine::Ref<engine::AudioSource>> _players;
};

/// The names of sounds, for code that plays them.
namespace Sounds {
inline constexpr char PaginateLeft[] = "pagination_left";
inline constexpr char PaginateRight[] = "pagination_right";
inline constexpr char Click[] = "tap_1";
inline constexpr char Refused[] = "refused";
inline constexpr char ClickPremium[] = "ui_button_click_premium";
inline constexpr char ProductUnlocked[] = "product_discovered";
inline constexpr char GemsExplosion[] = "ui_win_resource";
inline constexpr char GemsUpdate[] = "ui_count_resource";
inline constexpr char MoneyExplosion[] = "ui_win_resource";
inline constexpr char MoneyUpdate[] = "ui_count_resource";
inline constexpr char OpenMenu[] = "popup_appear";
inline constexpr char CloseMenu[] = "popup_disappear";
inline constexpr char Build[] = "construction_shop";
inline constexpr char CollectMoney1[] = "collect_truck_1";
inline constexpr char CollectMoney2[] = "collect_truck_2";
inline constexpr char CollectMoney3[] = "collect_truck_3";
inline constexpr char CollectMoney4[] = "collect_truck_4";
inline constexpr char BusHorn[] = "bus_horn";
inline constexpr char MarketingPaper[] = "marketing_paper";
inline constexpr char MarketingRadio[] = "marketing_radio";
inline constexpr char MarketingTV[] = "marketing_tv";
inline constexpr char MarketingSocial[] = "marketing_social";
inline constexpr char MarketingBikes[] = "marketing_bikes";
inline constexpr char DialogAppear[] = "dialog_appear";
inline constexpr char DialogDisappear[] = "dialog_disappear";
inline constexpr char DialogMouthClosed[] = "voice_mouth_closed";
inline constexpr char DialogMouthOpened[] = "voice_mouth_opened";
inline constexpr char DialogSmile[] = "voice_smile";
inline constexpr char DialogShy[] = "voice_shy";
inline constexpr char DialogAngry[] = "voice_angry";
inline constexpr char EvolutionStinger[] = "evolution_stinger";
} // namespace Sounds

namespace AudioConstants {
inline constexpr char MONEY_INCOME[] = "cash_register_2";
inline constexpr char ELEMENT_SELECTED[] = "count_tokens";
inline constexpr char ARREST_STINGER[] = "arrest_stinger";
} // namespace AudioConstants

} // namespace game
