#include "engine/world/check.h"

#include <fmt/format.h>

#include <set>

#include "engine/base/files.h"
#include "engine/canvas/sprite.h"
#include "engine/text/content.h"
#include "engine/world/light.h"
#include "engine/world/material.h"
#include "engine/world/model.h"
#include "engine/world/palette.h"
#include "engine/world/particles.h"

namespace engine {

void CheckWorld() {
    std::vector<std::shared_ptr<const Model>> models;
    std::set<std::string> states;
    for (const std::string& path : DataFiles("models", ".txt")) {
        const std::string name = path.substr(7, path.size() - 7 - 4); // below models/, without .txt
        if (name.starts_with("clips/")) {
            Clip::Get(name.substr(6));
        } else if (name.starts_with("palette_")) {
            Palette::The().Choose(name.substr(8));
        } else if (name.find('/') != std::string::npos) {
            models.push_back(Model::Get(name));
            models.back()->Triangles();
            if (!models.back()->palette.empty()) Palette::The().Choose(models.back()->palette);
            for (const Model::Layer& layer : models.back()->layers)
                for (const Model::State& state : layer.states) states.insert(state.name);
        }
    }
    for (const std::string& path : DataFiles("effects", ".txt"))
        for (const Effect::Emitter& emitter : Effect::Get(path.substr(8, path.size() - 8 - 4)).emitters) {
            Model::Get(emitter.model);
            Sprite named(emitter.sprite);
        }
    Palette::The().Choose("");
    Material::Get("plain");
    Light::At(0);
    for (const auto& model : models) {
        const auto report = [&](const std::string& fault) {
            ReportContent(ContentError("models/" + model->name + ".txt", 0, fault));
        };
        for (const Model::Point& point : model->points) {
            if (!point.clip.empty() && !states.contains(point.clip))
                report(fmt::format("nobody can play {} at {}", point.clip, point.name));
            if (!point.at.empty() && !model->FindPoint(point.at))
                report(fmt::format("{} leads to {}, which doesn't exist", point.name, point.at));
            if (!point.needs.empty() && !model->FindPoint(point.needs))
                report(fmt::format("{} needs {}, which doesn't exist", point.name, point.needs));
        }
    }
}

} // namespace engine
