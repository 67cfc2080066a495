#include "engine/canvas/sprite.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <memory>

#include "engine/base/files.h"
#include "engine/text/content.h"

namespace engine {
namespace {

/// The nine-slice pieces, as data/sprites/sprites.json lists them.
struct Pieces {
    struct Piece {
        glm::vec4 slice{0};
        void List(Fields& f) { f("slice", slice); }
    };
    OrderedMap<std::string, Piece> pieces;
    void List(Fields& f) { f("pieces", pieces); }
};

Pieces ReadPieces() {
    Pieces pieces;
    const char* const path = "sprites/sprites.json";
    try {
        ReadText(ReadDataFile(path).value_or("{}"), pieces);
    } catch (const JsonError& error) {
        ReportContent(ContentError(path, 0, error.what()));
    }
    return pieces;
}

float Attribute(std::string_view tag, std::string_view name) {
    const size_t at = tag.find(name);
    float value = 0;
    if (at != std::string_view::npos) std::from_chars(tag.data() + at + name.size(), tag.data() + tag.size(), value);
    return value;
}

/// The size that a picture gives itself: in the first tag of a drawing, in the header of a PNG.
glm::vec2 ReadSize(std::string_view file) {
    if (file.starts_with("\x89PNG") && file.size() >= 24) {
        auto number = [file](size_t at) {
            uint32_t value = 0;
            for (size_t i = at; i < at + 4; ++i) value = value << 8 | static_cast<uint8_t>(file[i]);
            return static_cast<float>(value);
        };
        return {number(16), number(20)};
    }
    const std::string_view tag = file.substr(0, file.find('>'));
    return {Attribute(tag, " width=\""), Attribute(tag, " height=\"")};
}

} // namespace

const Sprite::File* Sprite::Load(std::string_view name) {
    static OrderedMap<std::string, std::unique_ptr<File>> files;
    static const Pieces known = ReadPieces();
    if (const auto* found = files.Find(name)) return found->get();

    for (const char* ending : {".svg", ".png"}) {
        const std::string path = fmt::format("sprites/{}{}", name, ending);
        const auto content = ReadDataFile(path);
        if (!content) continue;
        auto file = std::make_unique<File>(File{std::string(name), path, ReadSize(*content), {}});
        file->number = static_cast<uint32_t>(files.Size()) + 2; // 1 is the marker's
        if (file->size.x <= 0 || file->size.y <= 0) ReportContent(ContentError(path, 1, "the picture has no size"));
        if (name.starts_with("pieces/")) {
            if (const auto* piece = known.pieces.Find(name.substr(7)))
                file->slices = {piece->slice[0], piece->slice[1], piece->slice[2], piece->slice[3]};
            else
                ReportContent(ContentError("sprites/sprites.json", 0, fmt::format("{} has no borders there", name)));
        }
        return files.Set(std::string(name), std::move(file)).get();
    }
    return nullptr;
}

Sprite::Sprite(std::string_view name) : _file(Load(name)) {
    static const File marker{"missing", "", {64, 64}, {}};
    if (_file || name.empty()) return;
    _file = &marker;
    const Line* line = ReadingLine::Current();
    ReportContent(ContentError(line ? line->File() : "sprites", line ? line->Number() : 0,
                               fmt::format("there is no picture {}", name)));
}

Sprite Sprite::Find(std::string_view name) {
    Sprite sprite;
    sprite._file = Load(name);
    return sprite;
}

void Codec<Sprite>::Read(const Json& from, Sprite& sprite) {
    std::string name;
    Codec<std::string>::Read(from, name);
    sprite = Sprite(name);
}

Json Codec<Sprite>::Write(const Sprite& sprite, WriteOptions) {
    return sprite ? Json(sprite.Name()) : Json();
}

} // namespace engine
