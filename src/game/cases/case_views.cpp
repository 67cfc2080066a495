#include "game/cases/case_views.h"

#include <fmt/format.h>

#include "engine/base/log.h"
#include "engine/tween/tween.h"
#include "framework/text/words.h"
#include "game/cases/criminal_cases_ui_settings.h"
#include "game/station/zone_view.h"

namespace game {
namespace {

const engine::ComponentType types[] = {
    engine::ComponentType::Of<CriminalCaseView>("CriminalCaseView"),
    engine::ComponentType::Of<CriminalCaseViewsPool>("CriminalCaseViewsPool"),
    engine::ComponentType::Of<CriminalCaseOperationView>("CriminalCaseOperationView"),
    engine::ComponentType::Of<CriminalCaseOperationViewsPool>("CriminalCaseOperationViewsPool"),
    engine::ComponentType::Of<CriminalCaseProcessView>("CriminalCaseProcessView"),
    engine::ComponentType::Of<CriminalCaseProcessViewsPool>("CriminalCaseProcessViewsPool"),
};

std::string ModelOf(CriminalCaseType type) {
    return "props/file_" + ToLower(engine::EnumName(type));
}

engine::Tween ScaleTo(engine::SceneObject& object, float scale, float seconds, engine::Ease ease) {
    using engine::SceneObject;
    return engine::Animate(object, &SceneObject::Scale, &SceneObject::SetScale, glm::vec3(scale), seconds)
        .SetEase(ease);
}

} // namespace

// Files

void CriminalCaseView::Show(CriminalCaseType type) {
    _shelves = nullptr;
    Host().Need<engine::ModelView>().Show(ModelOf(type));
}

void CriminalCaseView::PutInto(const SlotView& slot) {
    if (_shelves) Host().SetParent(*std::exchange(_shelves, nullptr));
    Host().SetWorldPosition(slot.Position());
    Host().SetWorldRotation(slot.Rotation());
}

void CriminalCaseView::CarryAt(engine::SceneObject& place) {
    if (!_shelves) _shelves = Host().Parent();
    Host().SetParent(place);
    Host().SetPosition({0.13f, 0.02f, 0}); // it stands on its edge by itself
    Host().SetRotation(glm::angleAxis(glm::half_pi<float>(), glm::vec3(0, 0, 1)));
}

CriminalCaseView* CriminalCaseViewsPool::Spawn(CriminalCaseType type) {
    if (!engine::Model::Exists(ModelOf(type))) {
        engine::log::Error("Unable to spawn view for criminal case of type {}. No pool found.", engine::EnumName(type));
        return nullptr;
    }
    CriminalCaseView& view = Provide();
    view.Show(type);
    return &view;
}

// Marks

void CriminalCaseOperationView::Show(CriminalCaseType type, int delta) {
    positiveIcon->SetActive(delta > 0);
    negativeIcon->SetActive(delta < 0);
    if (const auto* setup = _uiSettings->FindSetup(type)) crimeIcon->SetSprite(setup->icon);
}

void CriminalCaseOperationViewsPool::Show(CriminalCaseType type, int delta, glm::vec3 worldPoint) {
    CriminalCaseOperationView& view = Provide();
    view.Show(type, delta);
    engine::SceneObject& mark = view.Host();
    mark.SetWorldPosition(worldPoint);
    mark.SetScale(glm::vec3(0));
    const glm::vec3 top = mark.Position() + glm::vec3(0, 0.9f, 0);
    engine::Sequence(view)
        .Append(ScaleTo(mark, 1, 0.2f, engine::Ease::OutBack))
        .Join(engine::Animate(mark, &engine::SceneObject::Position, &engine::SceneObject::SetPosition, top, 1.2f))
        .Append(ScaleTo(mark, 0, 0.2f, engine::Ease::InBack))
        .AppendCallback([this, &view] { Free(view); });
}

// Badges

void CriminalCaseProcessView::List(engine::Fields& f) {
    f("crimeIcon", crimeIcon)("slider", slider)("container", container)("alertIcon", alertIcon);
    f("normalColor", normalColor)("overworkColor", overworkColor);
}

void CriminalCaseProcessView::ShowStart(CriminalCaseType type, int initialLevel, int maxLevel, bool isOverwork) {
    if (const auto* setup = _uiSettings->FindSetup(type)) crimeIcon->SetSprite(setup->icon);
    slider->Initialize(maxLevel);
    for (int level = 0; level < maxLevel; ++level)
        slider->ChangeFillColor(level, isOverwork && level == initialLevel ? overworkColor : normalColor);
    ShowProgress(initialLevel + 1, 0);
    ShowAlert(isOverwork);
    container->SetScale(glm::vec3(0));
    ScaleTo(*container, 1, 0.2f, engine::Ease::OutBack);
}

void CriminalCaseProcessView::ShowAlert(bool isOverwork) {
    engine::Tweens::The().Kill(*alertIcon);
    alertIcon->SetActive(isOverwork);
    if (!isOverwork) return;
    alertIcon->SetScale(glm::vec3(0.5f));
    ScaleTo(*alertIcon, 1, 0.5f, engine::Ease::InBack).SetEndless();
}

void CriminalCaseProcessView::ShowFinish(int processingLevel) {
    ShowProgress(processingLevel, 1);
    ShowAlert(false);
    engine::Tweens::The().Kill(*container);
    ScaleTo(*container, 0, 0.2f, engine::Ease::InBack);
}

void CriminalCaseProcessViewsPool::Finish(CriminalCaseProcessView& view, int processingLevel) {
    view.ShowFinish(processingLevel);
    engine::Sequence(view).AppendInterval(0.5f).AppendCallback([this, &view] { Free(view); });
}

} // namespace game
