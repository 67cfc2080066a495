#pragma once

#include <deque>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "framework/assets/assets.h"
#include "framework/ui/parts/button.h"
#include "game/hud/sliding_widget.h"

/// Notices over the city. Those that come while one is seen wait for their turn.
namespace game {

class QuillanUISystem;
class ZoneInterrogationRoomController;
class ZoneQuillanController;
class ZonesSystem;
struct ICameraService;
struct ISelectServiceEventsListener;
struct ISoundService;

struct QuestNotificationData {
    int questIndex = 0; ///< of the goal that was reached
    std::string specialCriminalId;
};

/// A goal was reached that brings a wanted criminal closer.
class QuestNotificationWidget final : public SlidingWidget {
public:
    QuestNotificationWidget() : SlidingWidget(Axis::Vertical, DISTANCE_TO_HIDE) {}

    void SetData(QuestNotificationData notification);

    void List(engine::Fields& f) override;
    void OnUpdate() override;

private:
    static constexpr float DISTANCE_TO_HIDE = 300;

    void DisposeInternal() override;
    void ShowNext();

    engine::Ref<engine::Image> criminalIcon;
    float duration = 3; // seconds on the screen
    engine::Injected<IAssetProvider> _assetProvider;
    engine::Injected<QuillanUISystem> _uiSystem;
    std::deque<QuestNotificationData> pendingNotifications; // the first one is seen until it has slid away
    float remainingTime = 0;                                // that it is still to be in view
};

/// A department is being built, or is ready. It tells what is so when its turn comes, and only while no menu is open.
class ConstructionNotificationWidget final : public BaseWidget {
public:
    /// Shows nothing yet.
    void AddNotification(ZoneQuillanController& zone);
    void ShowPendingNotification();
    bool IsShown() const { return _animation.IsActive(); }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void SetCurrentZone(const ZoneQuillanController& zone);
    engine::Sequence CreateAnimation();

    engine::Ref<engine::SceneObject> building, built;
    engine::Ref<engine::Label> descriptionBuilding, descriptionBuilt;
    engine::Ref<engine::Image> _icon;
    float _visibleDuration = 3;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<IAssetProvider> _assetProvider;
    engine::Injected<ISoundService> _soundService;
    std::deque<engine::Ref<ZoneQuillanController>> recentyConstructedZones;
    engine::Tween _animation;
};

/// Somebody wants to confess. It leads to the room where they sit; the second press is as good as a tap on that, unless
/// the player has gone elsewhere meanwhile.
class PendingConfessionWidget final : public SlidingWidget {
public:
    PendingConfessionWidget() : SlidingWidget(Axis::Horizontal, 230) {}

    void Refresh();

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    template <class Event>
    void OnNews(const Event&) {
        Refresh();
    }
    /// The first one; null if nobody does.
    ZoneInterrogationRoomController* FindRoom() const;
    void GoToRoom();

    engine::Ref<ButtonBase> button;
    engine::Ref<ZoneInterrogationRoomController> _seen; // the player was led there
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<ICameraService> _cameraService;
    engine::Injected<ISelectServiceEventsListener> _selectListener;
};

} // namespace game
