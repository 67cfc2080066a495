#include "framework/ui/world/materials.h"

#include <algorithm>

namespace game {
namespace {

const auto interiorArea = engine::ComponentType::Of<InteriorArea>("InteriorArea");
const auto interiorMaterialChanger = engine::ComponentType::Of<InteriorMaterialChanger>("InteriorMaterialChanger");

} // namespace

MaterialChanger::MaterialChanger(const std::vector<engine::ModelView*>& renderers) {
    for (engine::ModelView* view : renderers) _renderers.push_back({view, view->MaterialName()});
}

void MaterialChanger::ChangeMaterial(std::string_view material,
                                     const std::vector<std::string>& materialsExcludedWords) {
    for (const auto& [view, original] : _renderers) {
        if (!view) continue;
        const auto isIn = [&name = view->MaterialName()](const auto& word) {
            return name.find(word) != std::string::npos;
        };
        if (std::ranges::none_of(materialsExcludedWords, isIn)) view->SetMaterial(material);
    }
}

void MaterialChanger::ResetMaterial() {
    for (const auto& [view, original] : _renderers)
        if (view) view->SetMaterial(original);
}

std::string MaterialChanger::GetOriginalMaterial(size_t index) const {
    return index < _renderers.size() ? _renderers[index].originalMaterial : "";
}

void MaterialChanger::SaveOriginalMaterial(size_t index, std::string material) {
    if (index < _renderers.size()) _renderers[index].originalMaterial = std::move(material);
}

void InteriorArea::OnAwake() {
    for (engine::Collider* collider : Host().AllBelow<engine::Collider>(engine::Include::Inactive))
        if (collider->shape == engine::Collider::Shape::Box) {
            collider->entered.Add(engine::On<&InteriorArea::OnTriggerEnter>(*this));
            collider->left.Add(engine::On<&InteriorArea::OnTriggerExit>(*this));
            collider->SetEnabled(true);
        }
}

void InteriorArea::OnTriggerEnter(engine::Collider& other) {
    if (auto* changer = other.Host().Get<InteriorMaterialChanger>()) changer->Enter(*this);
}

void InteriorArea::OnTriggerExit(engine::Collider& other) {
    if (auto* changer = other.Host().Get<InteriorMaterialChanger>()) changer->Leave(*this);
}

void InteriorMaterialChanger::Initialize() {
    Dispose(); // else the look of where it was would count as its own
    materialChanger.emplace(Host().AllBelow<engine::ModelView>(engine::Include::Inactive));
    Refresh();
}

void InteriorMaterialChanger::Dispose() {
    if (materialChanger) materialChanger->ResetMaterial();
    materialChanger.reset();
    areasInside.clear();
}

void InteriorMaterialChanger::Refresh() {
    areasInside.empty() ? ShowOutsideMaterial() : ShowInsideMaterial();
}

void InteriorMaterialChanger::ShowInsideMaterial() {
    if (materialChanger) materialChanger->ChangeMaterial(insideMaterial, materialExcludeWords);
}

void InteriorMaterialChanger::ShowOutsideMaterial() {
    if (materialChanger) materialChanger->ChangeMaterial(outsideMaterial, materialExcludeWords);
}

void InteriorMaterialChanger::ForceOverlap() {
    areasInside.clear();
    const engine::Collider* own = Host().Get<engine::Collider>();
    for (engine::Collider* collider : engine::Collider::Touching(Host().WorldPosition(), 1))
        if (InteriorArea* area = collider->Host().Get<InteriorArea>(); area && (!own || own->Touches(*collider)))
            Enter(*area); // what is only near is never left
    Refresh();
}

void InteriorMaterialChanger::Enter(InteriorArea& area) {
    if (!materialChanger || std::ranges::find(areasInside, &area) != areasInside.end()) return;
    areasInside.push_back(area);
    ShowInsideMaterial();
}

void InteriorMaterialChanger::Leave(InteriorArea& area) {
    if (std::erase(areasInside, &area) > 0 && areasInside.empty()) ShowOutsideMaterial();
}

} // namespace game
