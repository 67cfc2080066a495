#pragma once

#include "engine/canvas/image.h"
#include "engine/world/model_view.h"
#include "framework/ui/world/world_bars.h"
#include "framework/views/pools.h"
#include "game/cases/criminal_case_type.h"

/// What is seen of cases: the files themselves, a mark that rises where one is put down, and a badge over whoever
/// studies one.
namespace game {

class SlotView;
struct CriminalCasesUISettings;

/// A file. It stands on a shelf or lies in somebody's arms.
class CriminalCaseView final : public engine::Component {
public:
    void Show(CriminalCaseType type);
    void PutInto(const SlotView& slot);
    /// From now on it goes along with a point of somebody's body.
    void CarryAt(engine::SceneObject& place);
    bool IsCarried() const { return static_cast<bool>(_shelves); }

private:
    engine::Ref<engine::SceneObject> _shelves; ///< its parent before somebody took it in hand
};

class CriminalCaseViewsPool final : public Pool<CriminalCaseView> {
public:
    /// Null, with an error in the log, if there are no files of this type.
    CriminalCaseView* Spawn(CriminalCaseType type);
};

/// Rises from where a file was put down: one more. Or one less.
class CriminalCaseOperationView final : public engine::Component {
public:
    void List(engine::Fields& f) override {
        f("positiveIcon", positiveIcon)("negativeIcon", negativeIcon)("crimeIcon", crimeIcon);
    }
    void Show(CriminalCaseType type, int delta);

private:
    engine::Ref<engine::SceneObject> positiveIcon, negativeIcon;
    engine::Ref<engine::Image> crimeIcon;
    engine::Injected<CriminalCasesUISettings> _uiSettings;
};

class CriminalCaseOperationViewsPool final : public Pool<CriminalCaseOperationView> {
public:
    void Show(CriminalCaseType type, int delta, glm::vec3 worldPoint);
};

/// Over somebody who studies a case, or the locker of a squad that is out: its levels, and how far this one is.
class CriminalCaseProcessView final : public engine::Component {
public:
    void List(engine::Fields& f) override;

    /// So many levels are done already.
    void ShowStart(CriminalCaseType type, int initialLevel, int maxLevel, bool isOverwork);
    /// The level counts from 1 on, its progress from 0 to 1.
    void ShowProgress(int processingLevel, float progress) { slider->ShowProgress(processingLevel - 1, progress); }
    void ShowFinish(int processingLevel);

private:
    void ShowAlert(bool isOverwork);

    engine::Ref<engine::Image> crimeIcon;
    engine::Ref<SpriteRendererMultiStepSlider> slider;
    engine::Ref<engine::SceneObject> container, alertIcon;
    engine::Colour normalColor, overworkColor;
    engine::Injected<CriminalCasesUISettings> _uiSettings;
};

class CriminalCaseProcessViewsPool final : public Pool<CriminalCaseProcessView> {
public:
    /// It is back here once it has vanished.
    void Finish(CriminalCaseProcessView& view, int processingLevel);
};

} // namespace game
