#pragma once

#include "engine/scene/collider.h"
#include "engine/world/model_view.h"

namespace game {

/// Gives a set of models another look for a while.
class MaterialChanger {
public:
    explicit MaterialChanger(const std::vector<engine::ModelView*>& renderers);

    /// All but those whose look has one of these words in its name.
    void ChangeMaterial(std::string_view material, const std::vector<std::string>& materialsExcludedWords = {});
    void ResetMaterial();
    /// Empty outside the range.
    std::string GetOriginalMaterial(size_t index) const;
    void SaveOriginalMaterial(size_t index, std::string material);

private:
    struct Renderer {
        engine::Ref<engine::ModelView> view;
        std::string originalMaterial;
    };
    std::vector<Renderer> _renderers;
};

/// What its box colliders and those below it enclose is indoors. It tells whoever comes and goes, as thousands who ask
/// where they are would cost more than their walk.
class InteriorArea final : public engine::Component {
    void OnAwake() override;
    void OnTriggerEnter(engine::Collider& other);
    void OnTriggerExit(engine::Collider& other);
};

/// Shows everything on its object and below in one look indoors and in another outside. It needs a collider.
class InteriorMaterialChanger final : public engine::Component {
public:
    void List(engine::Fields& f) override {
        f("outsideMaterial", outsideMaterial)("insideMaterial", insideMaterial);
        f("materialExcludeWords", materialExcludeWords);
    }

    void Initialize();
    /// Everything looks as it did before Initialize.
    void Dispose();
    void Refresh();
    void ShowInsideMaterial();
    void ShowOutsideMaterial();
    /// Finds out anew where it is, after it was put somewhere.
    void ForceOverlap();
    void Enter(InteriorArea& area);
    void Leave(InteriorArea& area);

private:
    std::string outsideMaterial = "outside", insideMaterial = "inside";
    std::vector<std::string> materialExcludeWords;
    std::vector<engine::Ref<InteriorArea>> areasInside;
    std::optional<MaterialChanger> materialChanger; // from Initialize to Dispose
};

} // namespace game
