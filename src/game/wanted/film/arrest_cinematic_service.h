#pragma once

#include "game/wanted/special_criminals.h"

namespace game {

class ArrestCinematicView;
class QuillanUISystem;
struct ICameraService;
struct ICoverService;
struct IMusicService;
struct ISelectService;

/// Shows the film of an arrest in place of the city, which goes on behind it. Scenes change behind the black.
class ArrestCinematicService final : public engine::Object, public IArrestCinematicService {
public:
    /// One at a time. If anything is missing that the film can't do without, the city is seen again at once.
    engine::Flow<> PlayCinematic(std::string specialCriminalId) override;

private:
    static constexpr const char* SCENE = "Quillan - Arrest Cinematic";
    static constexpr const char* CINEMATIC_VIEW_TAG = "Cinematic";

    engine::Flow<> FadeOut();
    engine::Flow<> FadeIn();
    /// Null if there is no film.
    engine::Flow<ArrestCinematicView*> LoadScene(std::string specialCriminalId);
    void OnArrestCinematicStarted();
    void OnArrestCinematicFinished();

    engine::Injected<engine::Container> _container;
    engine::Injected<ICoverService> _coverService;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<IMusicService> _musicService;
    engine::Injected<ICameraService> _cameraService;
    engine::Injected<ISelectService> _selectService;
};

} // namespace game
