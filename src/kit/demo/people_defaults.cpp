#include "kit/demo/people_defaults.h"

#include "engine/scene/scenes.h"

namespace game::kit {

const auto peopleDefaultView = engine::ComponentType::Of<PeopleDefaultView>("PeopleDefaultView");

void PeopleDefaultView::Initialize() {
    if (Walk) return;
    const engine::Container::Scope scope(Host().Home());
    using Corners = UnitWalkController::Corners;
    Walk.emplace(*this, *this, useCurves ? Corners::Round : Corners::Sharp);
    Walk->listener = *this;
}

void PeopleDefaultView::SetMoving(bool isMoving) {
    Animator().SetBool("isMoving", isMoving);
    Animator().SetFloat("walk_speed", isMoving ? movementSpeed / Host().Scale().x : 0);
}

void PeopleDefaultView::OnNavigationCompleted() {
    if (_navigationListener) _navigationListener->OnNavigationCompleted();
}

void PeopleDefaultView::OnNavigationSegmentCompleted(const glm::vec3& directionNextPoint) {
    if (_navigationListener) _navigationListener->OnNavigationSegmentCompleted(directionNextPoint);
}

void PeopleDefaultView::OnNavigationError(const std::string& errorMessage) {
    if (_navigationListener) _navigationListener->OnNavigationError(errorMessage);
}

void PeopleViewsPoolDefaultService::OnMade() {
    constexpr size_t initialSize = 10;
    _views = engine::Scenes::The().Persistent().AddChild("PeopleDefaultViews");
    _views->SetHome(*_container);
    _pool = engine::MakeOwned<InternalPool<PeopleDefaultView>>(_view, *_views, initialSize);
}

void PeopleViewsPoolDefaultService::Dispose() {
    if (_pool) _pool->Dispose(); // it stays, as people may still give their views back
    if (_views) _views->Destroy();
}

PeopleDefaultView& PeopleViewsPoolDefaultService::Spawn(std::string_view) {
    PeopleDefaultView& view = _pool->Spawn();
    if (view.Walk) { // whoever had it before may have been on their way
        view.Walk->ForceStopWalk();
        view.SetMoving(false);
    }
    return view;
}

void PeopleViewsPoolDefaultService::Despawn(const INavigationUnit& view) {
    if (const auto* own = dynamic_cast<const PeopleDefaultView*>(&view)) _pool->Despawn(*own);
}

std::optional<PeopleQuillanModel> PeopleModelDefaultFactory::CreateModel(int id, std::string_view templateId) const {
    const PeopleQuillanStaticModel* known = _gameData->people.Find(templateId);
    return known ? std::optional<PeopleQuillanModel>(std::in_place, id, *known) : std::nullopt;
}

engine::Owned<PeopleQuillanController> PeopleControllerDefaultFactory::CreateController(
    const PeopleQuillanModel& model) const {
    return _container->Make<PeopleQuillanController>(model.id, model.quillanStaticModel);
}

} // namespace game::kit
