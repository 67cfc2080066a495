#pragma once

#include <optional>
#include <vector>

#include "engine/machine/machine.h"
#include "engine/world/model_view.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/world/materials.h"

/// How the zones of a city look. Departments are parts of the city's model, and what stands in them is placed there by
/// its zone's id. data/models/looks.txt says which model a level shows.
namespace game {

struct ITimeService;

/// What a place in a zone is for. Models have points of these names.
enum class SlotType {
    Unknown,
    Build,
    Use, ///< to work there
    Entrance,
    CitizenOnlyUse,
    Spawn,
    CriminalCase, ///< where a case lies
    InternOnlyUse,
    Vesk, ///< to wait there
    NoAds,
};

struct SlotPlace {
    glm::vec3 position;
    glm::quat rotation;
};

class SlotView final : public engine::Object {
public:
    SlotView(engine::ModelView& model, const engine::Model::Point& point, SlotType type)
        : type(type), animationName(point.clip), _model(model), _point(point) {}

    const SlotType type;
    const std::string animationName;      ///< what somebody there plays; may be empty
    engine::Ref<SlotView> slotDependency; ///< where somebody has to be first; may be none

    glm::vec3 Position() const { return glm::vec3(_model->PointWorld(_point)[3]); }
    glm::quat Rotation() const { return glm::quat_cast(glm::mat3(_model->PointWorld(_point))); }
    /// Whoever uses it is elsewhere meanwhile, as in a bed beside it.
    bool IsRemote() const { return !_point.at.empty(); }
    SlotPlace RemotePlace() const;
    bool Needs(const SlotView& other) const;

private:
    engine::Ref<engine::ModelView> _model;
    const engine::Model::Point& _point;
};

/// What a city's scene says of a zone beyond the model.
struct ZoneSetup {
    std::string name;   ///< the zone's id
    float zoom = 0.25f; ///< from where it is looked at
    int level = 0;      ///< with which a new city begins
    void List(engine::Fields& f) { f("name", name)("zoom", zoom)("level", level); }
};

/// Shows a zone: what it is now, or what it could be.
class ZoneView final : public engine::Component {
public:
    std::string id;
    std::string templateId; ///< its record in the game data
    int initialLevel = 0;

    /// Its record in the game data: the id without the number of one of several.
    static std::string TemplateOf(const std::string& id);
    /// All models that a zone can show, if this is one of them.
    static std::vector<std::string> LooksOf(const std::string& model);

    /// The department's, for what stands in one. Null for a department.
    ZoneView* ParentZoneView() const;
    const std::vector<engine::Owned<SlotView>>& Slots() const { return _slots; }
    ZoneZoomPoint ZoomPoint() const { return {Host().WorldPosition(), _zoom}; }
    /// From its middle to its farthest corner.
    float Radius() const { return _look->Shape().Bounds().w; }
    /// Where the progress of building it is shown.
    glm::vec3 BuildIndicatorPivot() const;

    /// Only for its zone, which has to find its places anew afterwards.
    void ShowLevel(int level);
    void ShowBuilding();
    void ShowLocked();
    /// 0 to 1.
    void ShowBuildingProgress(float progress);
    void Show() { Host().SetActive(true); }
    void Hide() { Host().SetActive(false); }
    /// Switches what one of its things is doing: a sign that shows itself, a locker that opens. Nothing happens if
    /// there is none of that name in its look; the empty name means the look itself.
    void SetSwitch(std::string_view thing, std::string_view parameter, bool isOn) const;
    /// Somebody is at one of its places now, or no longer. Its look may have a machine, data/machines/zones/, that
    /// hears of it as USING_STARTED and USING_FINISHED; its variable Doing says what is played there.
    void OnStartUsing(const SlotView& place) { Tell("USING_STARTED", place); }
    void OnFinishUsing(const SlotView& place) { Tell("USING_FINISHED", place); }
    /// Something has just happened there: its look may move for it, or be heard, once.
    void PlayOnce(std::string_view what) const;
    /// People find their ways round what stands here now.
    void RefreshPathfinding() const;

    // While it is chosen in its department's menu

    /// Level 1 as if it were made of air, for what isn't built.
    void ShowPlaceholder();
    void HidePlaceholder();
    void ShowSelectionHighlight();
    void HideSelectionHighlight();

private:
    friend std::vector<ZoneView*> AddZoneViews(engine::ModelView& city, const std::vector<ZoneSetup>& setups);

    void ShowLook(std::string_view look);
    /// Those on one part, or on all of the model.
    void AddSlots(engine::ModelView& model, std::optional<int> part = {});
    void Paint(std::string_view material);
    void AddMachine();
    void Tell(std::string_view event, const SlotView& place);

    engine::Ref<engine::ModelView> _look;  // what its levels change: itself, or a department's room
    std::string _folder;                   // of its looks
    engine::Ref<engine::Machine> _machine; // of the look; may be none
    float _zoom = 0.5f;
    std::optional<MaterialChanger> _paint; // while it is chosen
    std::vector<engine::Owned<SlotView>> _slots;
    engine::MaybeInjected<ITimeService> _timeService;
};

/// Adds a view to each zone that stands in the model of a city, listed or not. Departments come in the order of the
/// model, each followed by its elements.
std::vector<ZoneView*> AddZoneViews(engine::ModelView& city, const std::vector<ZoneSetup>& setups);

} // namespace game
