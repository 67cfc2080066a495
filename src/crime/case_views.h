#pragma once

#include "crime/criminal_case_type.h"
#include "engine/canvas/image.h"
#include "engine/world/model_view.h"
#include "kernel/views/pools.h"
#include "ui/display/world_bars.h"

/// What is seen of cases: the files themselves, a mark that rises where one is put down, and a badge over whoever
/// studies one.
namespace game {

class SlotView;

class CriminalCaseView final : public engine::Component {
public:
    CriminalCaseType Type() const { return _type; }
    void Show(CriminalCaseType type);
    /// It stands there.
    void PutInto(const SlotView& slot);
    /// It lies there and goes along: on a point of somebody's body.
    void CarryAt(engine::SceneObject& place);

private:
    void Stand(bool isStanding);

    CriminalCaseType _type = CriminalCaseType::Unknown;
};

class CriminalCaseViewsPool final : public Pool<CriminalCaseView> {
public:
    /// Null, with an error in the log, if there are no files of this type.
    CriminalCaseView* Spawn(CriminalCaseType type);

private:
    void OnAwake() override { Initialize(); }
};

/// One case more, or one less. It goes back to its pool by itself.
class CriminalCaseOperationView final : public engine::Component {
public:
    void List(engine::Fields& f) override {
        f("positiveIcon", positiveIcon)("negativeIcon", negativeIcon)("crimeIcon", crimeIcon);
    }
    void Show(CriminalCaseType type, int delta);

private:
    engine::Ref<engine::SceneObject> positiveIcon, negativeIcon;
    engine::Ref<engine::Image> crimeIcon;
};

class CriminalCaseOperationViewsPool final : public Pool<CriminalCaseOperationView> {
public:
    CriminalCaseOperationView& Spawn(CriminalCaseType type, int delta);

private:
    void OnAwake() override { Initialize(); }
};

/// The levels of the case that somebody studies.
class CriminalCaseProcessView final : public engine::Component {
public:
    void List(engine::Fields& f) override;

    /// So many levels are done already.
    void ShowStart(CriminalCaseType type, int initialLevel, int maxLevel, bool isOverwork);
    /// Of a level from 1 on, 0 to 1.
    void ShowProgress(int processingLevel, float progress);
    /// It goes back to its pool once it has vanished.
    void ShowFinish(int processingLevel);

private:
    engine::Ref<engine::Image> crimeIcon;
    engine::Ref<SpriteRendererMultiStepSlider> slider;
    engine::Ref<engine::SceneObject> container, alertIcon;
    engine::Colour normalColor, overworkColor;
};

class CriminalCaseProcessViewsPool final : public Pool<CriminalCaseProcessView> {
    void OnAwake() override { Initialize(); }
};

} // namespace game
