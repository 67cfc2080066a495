#include "engine/world/clip.h"

#include <fmt/format.h>

#include <map>

#include "engine/text/content.h"

namespace engine {
namespace {

std::map<std::string, std::shared_ptr<const Clip>>& Known() {
    static std::map<std::string, std::shared_ptr<const Clip>> known;
    return known;
}

Clip::Track ReadTrack(Line& line, glm::vec3 PartPose::* what) {
    Clip::Track track{std::string(line.Word("a part")), what, {}, line.Number()};
    do {
        Clip::Key key{line.Number("a time"), {}, 0};
        for (int i = 0; i < 3; ++i) key.value[i] = line.Number("a number");
        if (!track.keys.empty()) {
            Clip::Key& before = track.keys.back();
            if (key.time <= before.time) line.Fail(fmt::format("time {} is out of order", key.time));
            before.rate = 1 / (key.time - before.time);
        }
        track.keys.push_back(key);
    } while (!line.AtEnd());
    return track;
}

void Read(Clip& clip) {
    const std::string path = "models/clips/" + clip.name + ".txt";
    for (Line& line : ReadDataLines(path)) {
        if (line.Take("length")) {
            clip.length = line.Number("seconds");
            if (clip.length <= 0) line.Fail("length has to be above 0");
        } else if (line.Take("loop")) {
            clip.loops = true;
        } else if (line.Take("even")) {
            clip.even = true;
        } else if (line.Take("turn")) {
            clip.tracks.push_back(ReadTrack(line, &PartPose::turn));
        } else if (line.Take("shift")) {
            clip.tracks.push_back(ReadTrack(line, &PartPose::shift));
        } else if (line.Take("size")) {
            clip.tracks.push_back(ReadTrack(line, &PartPose::size));
        }
        line.End();
    }
    for (const Clip::Track& track : clip.tracks)
        if (track.keys.back().time > clip.length + 0.001f)
            throw ContentError(path, track.line, "it goes on after the clip's end");
}

} // namespace

std::shared_ptr<const Clip> Clip::Get(const std::string& name) {
    const auto known = Known().find(name);
    if (known != Known().end()) return known->second;
    auto clip = std::make_shared<Clip>();
    clip->name = name;
    try {
        Read(*clip);
    } catch (const ContentError& error) {
        ReportContent(error);
        clip->tracks.clear();
    }
    return Known()[name] = clip;
}

void Clip::ForgetAll() {
    Known().clear();
}

} // namespace engine
