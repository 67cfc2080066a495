#include "game/hud/notices.h"

#include "engine/base/clock.h"
#include "engine/text/localization.h"
#include "framework/ui/menu/ui_animations.h"
#include "framework/ui/sound/sound_service.h"
#include "framework/ui/world/select_service.h"
#include "game/city/city_events.h"
#include "game/hud/quillan_ui_system.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"

namespace game {
namespace {

const auto& quest = engine::ComponentType::Of<QuestNotificationWidget>("QuestNotificationWidget");
const auto& construction = engine::ComponentType::Of<ConstructionNotificationWidget>("ConstructionNotificationWidget");
const auto& confession = engine::ComponentType::Of<PendingConfessionWidget>("PendingConfessionWidget");

} // namespace

// QuestNotificationWidget

void QuestNotificationWidget::List(engine::Fields& f) {
    SlidingWidget::List(f);
    f("criminalIcon", criminalIcon)("duration", duration);
}

void QuestNotificationWidget::DisposeInternal() {
    SlidingWidget::DisposeInternal();
    pendingNotifications.clear();
}

void QuestNotificationWidget::SetData(QuestNotificationData notification) {
    pendingNotifications.push_back(std::move(notification));
    if (pendingNotifications.size() == 1) ShowNext();
}

void QuestNotificationWidget::ShowNext() {
    if (pendingNotifications.empty()) return;
    const std::string& criminal = pendingNotifications.front().specialCriminalId;
    criminalIcon->SetSprite(_assetProvider->ProvideResourceByName("Quillan/UI/Icons/SpecialCriminals/" + criminal));
    remainingTime = duration;
    Show();
}

void QuestNotificationWidget::OnUpdate() {
    if (!IsVisible()) return;
    const Menu* top = _uiSystem->TopMostMenu();
    if (top && top->Host().Name() == "SpecialCriminalMenu")
        remainingTime = 0; // there it stands, too
    else if (_uiSystem->IsStationInView())
        remainingTime -= engine::Clock::The().Delta();
    if (remainingTime > 0) return;
    Hide().OnComplete([this] {
        pendingNotifications.pop_front();
        ShowNext();
    });
}

// ConstructionNotificationWidget

void ConstructionNotificationWidget::List(engine::Fields& f) {
    f("building", building)("built", built);
    f("descriptionBuilding", descriptionBuilding)("descriptionBuilt", descriptionBuilt);
    f("_icon", _icon)("_visibleDuration", _visibleDuration);
}

void ConstructionNotificationWidget::InitializeInternal() {
    Host().SetActive(false);
}

void ConstructionNotificationWidget::DisposeInternal() {
    _animation.Kill();
    recentyConstructedZones.clear();
    Host().SetActive(false);
}

void ConstructionNotificationWidget::AddNotification(ZoneQuillanController& zone) {
    recentyConstructedZones.emplace_back(zone);
}

void ConstructionNotificationWidget::ShowPendingNotification() {
    if (_animation.IsActive() || recentyConstructedZones.empty() || _uiSystem->IsAnyMenuVisible()) return;
    const engine::Ref<ZoneQuillanController> zone = recentyConstructedZones.front();
    recentyConstructedZones.pop_front();
    SetCurrentZone(*zone);
    _animation = CreateAnimation();
}

void ConstructionNotificationWidget::SetCurrentZone(const ZoneQuillanController& zone) {
    const bool isBuilding = zone.build.IsBuilding();
    const bool isBuilt = !isBuilding && zone.IsBuilt();
    building->SetActive(isBuilding);
    built->SetActive(isBuilt);
    (isBuilding ? descriptionBuilding : descriptionBuilt)->SetText(engine::Text(zone.NameKey(), "ZONES"));
    if (!isBuilt) return;
    _icon->SetSprite(_assetProvider->ProvideResourceByName("Quillan/UI/Icons/" + zone.model.quillanStaticModel.iconID));
    _soundService->PlaySound("construction_ready");
}

engine::Sequence ConstructionNotificationWidget::CreateAnimation() {
    auto& group = Host().Need<engine::CanvasGroup>();
    engine::Sequence sequence(*this);
    sequence.AppendInterval(0.2f).Append(UIAnimations::BouncyScaleIn(group));
    sequence.AppendInterval(_visibleDuration).Append(UIAnimations::BouncyScaleOut(group));
    sequence.OnComplete([this] { _uiSystem->ShowPendingContructionNotifications(); });
    return sequence;
}

// PendingConfessionWidget

void PendingConfessionWidget::List(engine::Fields& f) {
    SlidingWidget::List(f);
    f("button", button);
}

void PendingConfessionWidget::InitializeInternal() {
    Use(*button, On<&PendingConfessionWidget::GoToRoom>(*this));
    Subscribe(On<&PendingConfessionWidget::OnNews<ConfessionBusEvent>>(*this));
    Subscribe(On<&PendingConfessionWidget::OnNews<CityShownEvent>>(*this));
}

ZoneInterrogationRoomController* PendingConfessionWidget::FindRoom() const {
    return _zonesSystem->FindFirst<ZoneInterrogationRoomController>(
        [](const ZoneInterrogationRoomController& room) { return room.HasConfession(); });
}

void PendingConfessionWidget::Refresh() {
    const bool isAny = FindRoom();
    if (!isAny) _seen = nullptr;
    isAny ? Show() : Hide();
}

void PendingConfessionWidget::GoToRoom() {
    constexpr float duration = 0.5f; // seconds
    constexpr float offset = -0.3f;  // the bubbles over the rooms stand below the buttons at the side
    ZoneInterrogationRoomController* room = FindRoom();
    if (!room || !room->View()) return;
    const glm::vec2 screen = engine::Screen::The().Size();
    const auto place = _cameraService->Camera().ScreenPoint(room->View()->Host().WorldPosition());
    const bool isInView = place && *place == glm::clamp(*place, glm::vec2(0), screen);
    if (_seen == room && isInView) return _selectListener->OnSceneObjectSelected(room->View()->Host());
    _seen = *room;
    _cameraService->CenterOn(room->View()->ZoomPoint(), duration, offset);
}

} // namespace game
