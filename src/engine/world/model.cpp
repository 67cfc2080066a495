#include "engine/world/model.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <glm/gtc/matrix_transform.hpp>
#include <map>

#include "engine/base/files.h"
#include "engine/record/settings.h"
#include "engine/scene/placement.h"
#include "engine/sound/sound.h"
#include "engine/world/animator.h"
#include "engine/world/palette.h"

namespace engine {
namespace {

using glm::mat4;
using glm::vec3;

std::map<std::string, std::shared_ptr<const Model>>& Known() {
    static std::map<std::string, std::shared_ptr<const Model>> known;
    return known;
}

/// Files are kept: a body is used by everybody.
std::map<std::string, std::vector<Line>>& Files() {
    static std::map<std::string, std::vector<Line>> files;
    return files;
}

std::string PathOf(const std::string& model) {
    return "models/" + model + ".txt";
}

mat4 Placement(const vec3& at, const vec3& turn, const vec3& size) {
    return glm::scale(glm::translate(mat4(1), at) * Turned(turn), size);
}

/// The colours that a file names by itself, and above them those of the file that uses it, which win.
struct Paints {
    struct Paint {
        std::string name, colour;
        int line;
        bool used = false;
    };
    std::vector<Paint> own;
    Paints* outer = nullptr;

    const std::string* Find(std::string_view name) {
        const std::string* found = nullptr;
        for (Paints* paints = this; paints; paints = paints->outer) {
            for (auto paint = paints->own.rbegin(); paint != paints->own.rend(); ++paint) {
                if (paint->name != name) continue;
                paint->used = true;
                found = &paint->colour;
                break;
            }
        }
        return found;
    }
    std::string_view Resolve(std::string_view name) {
        for (int i = 0; i < 8; ++i) {
            const std::string* next = Find(name);
            if (!next || *next == name) break;
            name = *next;
        }
        return name;
    }
};

} // namespace

/// Puts the statements of a file, and of all that it uses, into a model.
class ModelReader {
public:
    explicit ModelReader(Model& model) : _model(model) {}

    /// Reads a file as if its lines stood in this part at this place.
    void Read(const std::string& name, int part, const mat4& place, Paints* painter) {
        if (++_depth > 8) throw ContentError(PathOf(name), 0, "it uses itself");
        auto file = Files().find(name);
        if (file == Files().end()) file = Files().emplace(name, ReadDataLines(PathOf(name))).first;
        const Spot before = _spot;
        Paints paints{{}, painter};
        _spot = {part, place, part, place, &paints, true, vec3(0)};
        for (Line& line : file->second) {
            try {
                line.Restart();
                ReadStatement(line);
                line.End();
            } catch (const ContentError& error) {
                ReportContent(error);
                AddMarker();
            }
        }
        for (const auto& paint : paints.own)
            if (!paint.used && std::ranges::find(paints.own, paint.name, &Paints::Paint::colour) == paints.own.end())
                ReportContent(
                    ContentError(PathOf(name), paint.line, fmt::format("nothing uses the paint {}", paint.name)));
        _spot = before;
        --_depth;
    }

    void AddMarker() {
        if (!std::exchange(_spot.isWhole, false)) return; // one a file is enough
        Shape arrow;
        arrow.kind = Shape::Kind::Cylinder;
        arrow.size = {0.5f, 1.5f, 0.5f};
        arrow.top = {2, 2};
        _model._solids.push_back({arrow, _spot.place, Palette::missing, static_cast<uint8_t>(_spot.part)});
    }

    /// Joins the states with their clips and parts, now that all are known.
    void Finish() {
        for (Model::Layer& layer : _model.layers) {
            for (Model::State& state : layer.states) {
                for (const Clip::Track& track : state.clip->tracks)
                    if (const int part = _model.FindPart(track.part); part >= 0) state.moves.push_back({part, &track});
                if (state.moves.empty() && !state.clip->tracks.empty())
                    ReportContent(ContentError(state.file, state.line,
                                               fmt::format("{} moves no part of {}", state.clip->name, _model.name)));
            }
        }
    }

private:
    /// Where the next statement goes: a part and a place in it.
    struct Spot {
        int part = 0;
        mat4 place{1};
        int basePart = 0;
        mat4 basePlace{1};
        Paints* paints = nullptr;
        bool isWhole = true;
        vec3 growth{0}; ///< how much farther from the middle its walls are than where the file was drawn
    };

    void ReadStatement(Line& line) {
        static const std::map<std::string_view, Shape::Kind> shapes{
            {"box", Shape::Kind::Box},      {"wedge", Shape::Kind::Wedge}, {"cyl", Shape::Kind::Cylinder},
            {"ball", Shape::Kind::Ball},    {"disc", Shape::Kind::Disc},   {"tiles", Shape::Kind::Tiles},
            {"poly", Shape::Kind::Outline},
        };
        if (std::isupper(static_cast<unsigned char>(line.Peek()[0]))) return ReadBehaviour(line);
        const std::string_view word = line.Word("a statement");
        if (const auto shape = shapes.find(word); shape != shapes.end()) return ReadShape(line, shape->second);
        if (word == "use") return ReadUse(line);
        if (word == "place") return ReadPlaced(line);
        if (word == "part") return ReadPart(line);
        if (word == "point") return ReadPoint(line);
        if (word == "lamp") return ReadLamp(line);
        if (word == "paint") return ReadPaint(line);
        if (word == "layer") return ReadLayer(line);
        if (word == "state") return ReadState(line);
        if (word == "room") return ReadRoom(line);
        if (word == "palette") {
            _model.palette = line.Word("a palette");
            return;
        }
        line.Fail(fmt::format("there is no statement \"{}\"", word));
    }

    /// A file that others use was drawn for a room of that size: it grows with theirs, and what doesn't stand in the
    /// middle keeps its distance from the walls.
    void ReadRoom(Line& line) {
        const glm::vec2 size(line.Number("a width"), line.Number("a depth"));
        if (_depth == 1)
            _model.room = size;
        else if (const glm::vec2 room = FindRoom(); room.x > 0)
            _spot.growth = vec3(room.x - size.x, 0, room.y - size.y) * 0.5f;
    }
    /// The model's own, or that of the first look in its folder. 0 if there is none.
    glm::vec2 FindRoom() {
        const std::string first = _model.name.substr(0, _model.name.rfind('/') + 1) + "1";
        if (_model.room.x <= 0 && first != _model.name && Model::Exists(first)) _model.room = Model::Get(first)->room;
        return _model.room;
    }
    /// A size, or the room's.
    vec3 ReadExtent(Line& line, float heightOfRoom) {
        if (!line.Take("room")) return ReadVector(line);
        const glm::vec2 room = FindRoom();
        if (room.x <= 0) line.Fail("nothing says how large the room is");
        return {room.x, heightOfRoom, room.y};
    }
    vec3 ReadPlace(Line& line) {
        const vec3 at = ReadVector(line);
        return at + glm::sign(at) * _spot.growth;
    }

    void ReadPaint(Line& line) {
        std::string name(line.Word("a name"));
        _spot.paints->own.push_back({std::move(name), std::string(line.Word("a colour")), line.Number()});
    }

    uint8_t ReadColour(Line& line) {
        const std::string_view name = _spot.paints->Resolve(line.Word("a colour"));
        const uint8_t colour = Palette::The().Find(name);
        if (colour == Palette::missing) line.Fail(fmt::format("there is no colour {}", name));
        return colour;
    }

    void ReadShape(Line& line, Shape::Kind kind) {
        Model::Solid solid{{}, {}, ReadColour(line), static_cast<uint8_t>(_spot.part)};
        Shape& shape = solid.shape;
        shape.kind = kind;
        const vec3 at = ReadPlace(line);
        vec3 turn(0);
        if (kind == Shape::Kind::Outline) {
            shape.size.z = line.Number("a depth");
            while (const auto x = line.MaybeNumber()) shape.outline.emplace_back(*x, line.Number("y"));
            if (shape.outline.size() < 3) line.Fail("an outline has at least three corners");
        } else {
            shape.size = ReadExtent(line, 0);
        }
        while (!line.AtEnd()) {
            if (line.Take("turn")) {
                turn = ReadVector(line);
            } else if (line.Take("top")) {
                shape.top.x = line.Number("a share");
                shape.top.y = line.Number("a share");
            } else if (line.Take("lean")) {
                shape.lean.x = line.Number("x");
                shape.lean.y = line.Number("z");
            } else if (line.Take("edge")) {
                shape.edge = line.Number("a size");
            } else if (line.Take("cut")) {
                shape.cut = line.Number("a share");
            } else if (line.Take("step")) {
                shape.step = line.Number("a size");
                if (shape.step <= 0) line.Fail("step has to be above 0");
            } else if (line.Take("sides")) {
                shape.sides = line.Integer("a number");
                if (shape.sides < 3 || shape.sides > 99) line.Fail("a round shape has 3 to 99 sides");
            } else if (line.Take("open")) {
                shape.open = true;
            } else if (line.Take("lie")) {
                shape.lies = line.Take("x") ? 'x' : 'z';
                if (shape.lies == 'z' && !line.Take("z")) line.Fail("a shape lies along x or z");
            } else {
                line.End();
            }
        }
        if (kind == Shape::Kind::Wedge) {
            shape.top = {1, 0};
            shape.lean = {0, -shape.size.z / 2};
        }
        // Nobody sees an underside on the ground.
        if (_spot.part == 0 && std::abs(_spot.place[3].y + at.y) < 0.002f && turn.x == 0 && turn.z == 0 && !shape.lies)
            shape.open = true;
        solid.place = _spot.place * Placement(at, turn, vec3(1));
        _model._solids.push_back(std::move(solid));
    }

    void ReadPart(Line& line) {
        const std::string name(line.Word("a name"));
        if (name == "base") {
            _spot.part = _spot.basePart;
            _spot.place = _spot.basePlace;
            return;
        }
        int part = _model.FindPart(name);
        if (line.AtEnd()) {
            if (part < 0) line.Fail(fmt::format("there is no part {}", name));
        } else {
            if (part >= 0) line.Fail(fmt::format("there already is a part {}", name));
            if (_model.parts.size() > 255) line.Fail("there are too many parts");
            mat4 rest = glm::translate(mat4(1), ReadVector(line));
            int parent = _spot.basePart;
            if (line.Take("in")) {
                const std::string_view inner = line.Word("a part");
                parent = _model.FindPart(inner);
                if (parent < 0) line.Fail(fmt::format("there is no part {}", inner));
            } else {
                rest = _spot.basePlace * rest;
            }
            part = static_cast<int>(_model.parts.size());
            _model.parts.push_back({name, parent, rest, Part(parent).still * rest});
        }
        _spot.part = part;
        _spot.place = mat4(1);
    }

    void ReadPoint(Line& line) {
        Model::Point point{std::string(line.Word("a name")), _spot.part, ReadVector(line), 0, {}, {}, {}};
        if (line.Take("turn")) point.turn = line.Number("an angle");
        if (line.Take("plays")) {
            point.clip = line.Word("a clip");
            if (!HasDataFile(PathOf("clips/" + point.clip))) line.Fail(fmt::format("there is no clip {}", point.clip));
        }
        if (line.Take("needs")) point.needs = line.Word("a point");
        if (line.Take("at")) point.at = line.Word("a point");
        const vec3 front(_spot.place[2]);
        point.turn += glm::degrees(std::atan2(front.x, front.z));
        point.place = vec3(_spot.place * glm::vec4(point.place, 1));
        _model.points.push_back(std::move(point));
    }

    void ReadLamp(Line& line) {
        const uint8_t colour = ReadColour(line);
        const vec3 at = ReadPlace(line), size = ReadExtent(line, 1);
        AddLamp({colour, size.y > 0, at, {size.x, size.z}}, _spot.place);
    }
    /// Lamps stand still, whatever their part does.
    void AddLamp(Model::Lamp lamp, const mat4& inPart) {
        const mat4 place = Part(_spot.part).still * inPart;
        lamp.middle = vec3(place * glm::vec4(lamp.middle, 1));
        const vec3 reach = glm::abs(vec3(place[0])) * lamp.size.x + glm::abs(vec3(place[2])) * lamp.size.y;
        lamp.size = {reach.x, reach.z};
        _model.lamps.push_back(lamp);
    }

    std::string ReadModel(Line& line) {
        std::string name(line.Word("a model"));
        if (!Model::Exists(name)) line.Fail(fmt::format("there is no model {}", name));
        return name;
    }

    void ReadUse(Line& line) {
        const std::string name = ReadModel(line);
        vec3 at(0), turn(0), size(1);
        if (const auto x = line.MaybeNumber()) {
            at.x = *x;
            at.y = line.Number("y");
            at.z = line.Number("z");
            at += glm::sign(at) * _spot.growth;
        }
        while (!line.AtEnd()) {
            if (line.Take("turn"))
                turn = ReadTurn(line);
            else if (line.Take("size"))
                size = ReadSize(line);
            else
                line.End();
        }
        Read(name, _spot.part, _spot.place * Placement(at, turn, size), _spot.paints);
    }

    void ReadPlaced(Line& line) {
        Model::Placed placed{ReadModel(line), {}, _spot.part, {}, 1, {}};
        const vec3 at = ReadPlace(line);
        vec3 turn(0), size(1);
        int count = 1;
        float step = 0;
        while (!line.AtEnd()) {
            if (line.Take("turn")) {
                turn = ReadTurn(line);
            } else if (line.Take("size")) {
                size = line.Peek() == "room" ? ReadExtent(line, 1) : ReadSize(line);
            } else if (line.Take("long")) {
                placed.length = line.Number("a length");
            } else if (line.Take("row")) {
                count = line.Integer("how many");
                step = line.Number("a distance");
            } else if (line.Take("as")) {
                placed.name = line.Word("a name");
            } else if (line.Take("plays")) {
                placed.plays.push_back({std::string(line.Word("a state")), line.MaybeNumber().value_or(0)});
            } else {
                line.End();
            }
        }
        const auto model = Model::Get(placed.model);
        for (const Model::Start& start : placed.plays)
            if (!model->FindState(start.state)) line.Fail(fmt::format("{} has no state {}", placed.model, start.state));
        const mat4 first = _spot.place * Placement(at, turn, vec3(1));
        for (int i = 0; i < count; ++i) {
            placed.place = first * Placement({step * static_cast<float>(i), 0, 0}, vec3(0), size);
            if (!placed.name.empty() || !model->layers.empty())
                _model.placed.push_back(placed);
            else
                Merge(model, placed);
        }
    }

    void Merge(const std::shared_ptr<const Model>& model, const Model::Placed& placed) {
        _model._merged.push_back({model, placed.place, placed.length, static_cast<uint8_t>(placed.part)});
        for (const Model::Lamp& lamp : model->lamps) AddLamp(lamp, placed.place);
        for (Model::Placed inner : model->placed) {
            inner.place = placed.place * model->parts[static_cast<size_t>(inner.part)].still * inner.place;
            inner.part = placed.part;
            _model.placed.push_back(std::move(inner));
        }
    }

    void ReadLayer(Line& line) {
        const std::string name(line.Word("a name"));
        const auto known = std::ranges::find(_model.layers, name, &Model::Layer::name);
        _layer = static_cast<size_t>(known - _model.layers.begin());
        if (known == _model.layers.end()) _model.layers.push_back({name, {}});
    }

    void ReadState(Line& line) {
        if (_layer >= _model.layers.size()) line.Fail("a state needs a layer above it");
        Model::State state;
        state.name = state.parameter = line.Word("a name");
        std::string clip = state.name;
        while (!line.AtEnd()) {
            if (line.Take("clip")) {
                clip = line.Word("a clip");
            } else if (line.Take("always")) {
                state.parameter.clear();
            } else if (line.Take("when")) {
                state.parameter = line.Word("a parameter");
                if (line.Take("is")) state.value = line.Integer("a number");
            } else if (line.Take("pace")) {
                state.pace = line.Word("a parameter");
                state.stride = line.Number("units");
                if (state.stride <= 0) line.Fail("a loop has to cover more than 0 units");
            } else if (line.Take("speed")) {
                state.speed = line.Number("a speed");
            } else if (line.Take("fade")) {
                state.fade = line.Number("seconds");
            } else if (line.Take("slides")) {
                state.slides = true;
            } else if (line.Take("sound")) {
                ReadSound(line, state.sound);
            } else {
                line.End();
            }
        }
        if (!HasDataFile(PathOf("clips/" + clip))) line.Fail(fmt::format("there is no clip {}", clip));
        state.clip = Clip::Get(clip);
        state.file = line.File();
        state.line = line.Number();
        // What is used twice moves only once.
        auto& states = _model.layers[_layer].states;
        _isNewState = std::ranges::find(states, state.name, &Model::State::name) == states.end();
        if (_isNewState) states.push_back(std::move(state));
    }

    static void ReadSound(Line& line, Model::State::Sound& sound) {
        sound.clips = ReadClips(line);
        while (!line.AtEnd()) {
            if (line.Take("back")) {
                sound.back = ReadClips(line);
            } else if (line.Take("loops")) {
                sound.loops = true;
            } else if (line.Take("every")) {
                sound.every.x = line.Number("seconds");
                sound.every.y = line.Number("seconds");
                if (sound.every.x <= 0 || sound.every.y < sound.every.x)
                    line.Fail("every needs two numbers above 0, the smaller one first");
            } else if (line.Take("volume")) {
                sound.volume = line.Number("a share");
            } else {
                line.End();
            }
        }
    }
    static std::vector<const AudioClip*> ReadClips(Line& line) {
        std::vector<const AudioClip*> clips;
        do {
            const std::string_view name = line.Word("a sound");
            clips.push_back(AudioClip::Find(name));
            if (!clips.back()) line.Fail(fmt::format("there is no sound {}", name));
        } while (line.Take("or"));
        return clips;
    }

    void ReadBehaviour(Line& line) {
        if (_layer >= _model.layers.size() || _model.layers[_layer].states.empty())
            line.Fail("a behaviour needs a state above it");
        auto& behaviours = _model.layers[_layer].states.back().behaviours;
        std::string name(line.Word("a behaviour"));
        try {
            StateBehaviour::Make(name);
        } catch (const JsonError& error) {
            line.Fail(error.what());
        }
        Json::Array words;
        WordReader::AddWords(line, words);
        if (_isNewState) behaviours.emplace_back(std::move(name), std::move(words));
    }

    const Model::Part& Part(int part) const { return _model.parts[static_cast<size_t>(part)]; }

    Model& _model;
    Spot _spot;
    size_t _layer = SIZE_MAX;
    bool _isNewState = false; // the last one that was read
    int _depth = 0;
};

std::shared_ptr<const Model> Model::Get(const std::string& name) {
    const auto known = Known().find(name);
    if (known != Known().end()) {
        if (!known->second) throw ContentError(PathOf(name), 0, "it stands on itself");
        return known->second;
    }
    Known()[name] = nullptr; // being read
    auto model = std::make_shared<Model>();
    model->name = name;
    model->parts.push_back({"base", -1, mat4(1), mat4(1)});
    ModelReader reader(*model);
    try {
        if (!name.empty()) reader.Read(name, 0, mat4(1), nullptr);
    } catch (const ContentError& error) {
        ReportContent(error);
        reader.AddMarker();
    }
    reader.Finish();
    return Known()[name] = model;
}

bool Model::Exists(const std::string& name) {
    return Files().contains(name) || HasDataFile(PathOf(name));
}

void Model::ForgetAll() {
    Known().clear();
    Files().clear();
    Clip::ForgetAll();
}

int Model::FindPart(std::string_view part) const {
    const auto found = std::ranges::find(parts, part, &Part::name);
    return found == parts.end() ? -1 : static_cast<int>(found - parts.begin());
}

const Model::Point* Model::FindPoint(std::string_view point) const {
    const auto found = std::ranges::find(points, point, &Point::name);
    return found == points.end() ? nullptr : &*found;
}

const Model::State* Model::FindState(std::string_view state) const {
    for (const Layer& layer : layers) {
        const auto found = std::ranges::find(layer.states, state, &State::name);
        if (found != layer.states.end()) return &*found;
    }
    return nullptr;
}

bool Model::MovesAsAWhole() const {
    for (const Layer& layer : layers)
        for (const State& state : layer.states)
            for (const Move& move : state.moves)
                if (move.part == 0) return true;
    return false;
}

const Mesh& Model::Triangles() const {
    if (_mesh) return *_mesh;
    _mesh = std::make_unique<Mesh>();
    size_t vertices = 0, indices = 0; // of what is merged in: most of a city
    for (const Merged& merged : _merged) {
        vertices += merged.model->Triangles().vertices.size();
        indices += merged.model->Triangles().indices.size();
    }
    _mesh->vertices.reserve(vertices);
    _mesh->indices.reserve(indices);
    for (const Solid& solid : _solids) AddShape(solid.shape, solid.place, solid.colour, solid.part, *_mesh);
    for (const Merged& merged : _merged) merged.AddTo(*_mesh);
    return *_mesh;
}

void Model::Merged::AddTo(Mesh& mesh) const {
    const Mesh& own = model->Triangles();
    std::vector<glm::mat4> places;
    std::vector<glm::mat3> turns;
    for (const Part& from : model->parts) {
        places.push_back(place * from.still);
        turns.push_back(glm::transpose(glm::inverse(glm::mat3(places.back()))));
    }
    const auto first = static_cast<uint32_t>(mesh.vertices.size());
    for (Vertex vertex : own.vertices) {
        Lengthen(vertex.place, length);
        vertex.place = vec3(places[vertex.part] * glm::vec4(vertex.place, 1));
        const vec3 normal(vertex.normal[0], vertex.normal[1], vertex.normal[2]);
        SetNormal(vertex, turns[vertex.part] * normal);
        vertex.part = part;
        mesh.vertices.push_back(vertex);
    }
    for (const uint32_t index : own.indices) mesh.indices.push_back(first + index);
}

glm::vec4 Model::Bounds() const {
    if (_bounds.w > 0) return _bounds;
    vec3 low(1e9f), high(-1e9f);
    for (const Vertex& vertex : Triangles().vertices) {
        const vec3 place(parts[vertex.part].still * glm::vec4(vertex.place, 1));
        low = glm::min(low, place);
        high = glm::max(high, place);
    }
    if (low.x > high.x) low = high = vec3(0);
    return _bounds = {(low + high) * 0.5f, std::max(0.001f, glm::distance(low, high) * 0.5f)};
}

float Model::Movement() const {
    if (_movement >= 0) return _movement;
    float farthest = 0;
    for (const Layer& layer : layers)
        for (const State& state : layer.states)
            for (const Move& move : state.moves)
                for (const Clip::Key& key : move.track->keys)
                    if (move.track->what == &PartPose::shift) farthest = std::max(farthest, glm::length(key.value));
    return _movement = farthest;
}

} // namespace engine
