#include "game/streets/door_view.h"

#include <algorithm>

#include "engine/scene/template.h"
#include "engine/world/model_view.h"

namespace game {

const auto doorView = engine::ComponentType::Of<DoorView>("DoorView");

void DoorView::OnAwake() {
    auto& near = Host().Add<engine::Collider>();
    const float middle = Host().Need<engine::ModelView>().Shape().Bounds().x; // it stands on its left post
    _region = near;
    SetDoorway({middle, 0.6f, 0}, middle * 2);
    near.entered.Add(engine::On<&DoorView::OnEntered>(*this));
    near.left.Add(engine::On<&DoorView::OnLeft>(*this));
}

void DoorView::SetDoorway(const glm::vec3& middle, float width) {
    _region->middle = middle;
    _region->size = {width, 1.2f, 2.2f};
}

void DoorView::OnUpdate() {
    if (!isAutomatic) return;
    const auto passes = [this](const engine::Ref<engine::Collider>& body) { return body && IsPassing(*body); };
    SetOpen(std::ranges::any_of(entitiesInside, passes));
}

bool DoorView::IsPassing(const engine::Collider& body) const {
    if (!body.isSolid) return false;
    const glm::vec3 place = body.Host().WorldPosition();
    const float side = SideOf(place);
    return std::abs(side) < 0.8f || side * SideOf(place + body.Velocity()) < 0;
}

void DoorView::SetOpen(bool isOpen) {
    if (auto* leaves = Host().Get<engine::Animator>()) leaves->SetBool("isOpen", isOpen);
}

} // namespace game
