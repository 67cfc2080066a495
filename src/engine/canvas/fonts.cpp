#include "engine/canvas/fonts.h"

#include <hb.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <iterator>
#include <map>
#include <string>

#include "engine/base/files.h"
#include "engine/text/content.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

namespace engine {
namespace {

constexpr float letterSpacing = 0.015f;
constexpr hb_feature_t apart = {HB_TAG('l', 'i', 'g', 'a'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END};

// The round face has these Cyrillic letters only as one writes them by hand. In print they are small capitals: as high
// and as thick as the letters beside them.
constexpr std::u32string_view written = U"гдийптцшщ";
constexpr float stroke = 0.104f;                                      // of the round face, in shares of the size
constexpr float smallCapital = (0.547f - stroke) / (0.781f - stroke); // from the middles of its strokes
constexpr float lostStroke = (1 - smallCapital) * stroke;

struct FaceFile {
    const char* file;
    uint16_t index; // of the face within the file
    float thicker;  // on each side, in shares of the size
    const char* language;
    float scale = 1;
};
constexpr FaceFile files[] = {
    {"Comfortaa-Bold.ttf", 0, 0.0275f, ""},  {"NotoSansCJK-Bold.ttc", 0, 0, "JA"},
    {"NotoSansCJK-Bold.ttc", 1, 0, "KO"},    {"NotoSansCJK-Bold.ttc", 2, 0, "ZH"},
    {"NotoSansCJK-Bold.ttc", 3, 0, "ZH_TW"}, {"Comfortaa-Bold.ttf", 0, 0.0275f + lostStroke / 2, "", smallCapital},
};
constexpr uint16_t smallCapitals = std::size(files) - 1;

/// Our own fonts come first, then those that the system has installed.
std::string FontPath(std::string_view file) {
    for (const std::filesystem::path& folder : {DataFolder() / "fonts", std::filesystem::path("/usr/share/fonts")}) {
        std::error_code error;
        const auto options = std::filesystem::directory_options::skip_permission_denied;
        for (auto entry = std::filesystem::recursive_directory_iterator(folder, options, error);
             !error && entry != std::filesystem::recursive_directory_iterator(); entry.increment(error))
            if (entry->path().filename() == file) return entry->path().string();
    }
    ReportContent(ContentError(std::string(file), 0, "this font is not installed"));
    return {};
}

/// Marks that Western and Asian texts write alike but draw differently.
bool IsSharedMark(char32_t letter) {
    return letter == U'·' || (letter >= 0x2010 && letter <= 0x2027);
}

char32_t CapitalOf(char32_t cyrillic) {
    return cyrillic - U'я' + U'Я';
}

FT_Pos ToFixed(float pixels) {
    return std::lround(pixels * 64);
}

void Cover(GlyphPicture& picture, FT_Glyph glyph, int drop) {
    FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true);
    const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
    const FT_Bitmap& bitmap = drawn->bitmap;
    for (int y = 0; y < static_cast<int>(bitmap.rows); ++y) {
        for (int x = 0; x < static_cast<int>(bitmap.width); ++x) {
            const uint8_t value = bitmap.buffer[y * bitmap.pitch + x];
            if (value == 0) continue;
            for (int fall = 0; fall <= drop; ++fall) {
                const int row = picture.top - drawn->top + y + fall, column = drawn->left - picture.left + x;
                uint8_t& pixel = picture.coverage[static_cast<size_t>(row * picture.width + column)];
                pixel = std::max(pixel, value);
            }
        }
    }
    FT_Done_Glyph(glyph);
}

} // namespace

struct Fonts::Face {
    std::string path;
    uint16_t index;
    hb_font_t* font; // in shares of the size
    float unit;
    FT_Face drawing = nullptr; // opened when the first glyph is drawn

    Face(std::string file, uint16_t faceIndex) : path(std::move(file)), index(faceIndex) {
        hb_blob_t* blob = hb_blob_create_from_file(path.c_str());
        hb_face_t* face = hb_face_create(blob, index);
        font = hb_font_create(face);
        unit = 1.0f / static_cast<float>(std::max(1u, hb_face_get_upem(face)));
        hb_face_destroy(face);
        hb_blob_destroy(blob);
    }
    ~Face() {
        hb_font_destroy(font);
        if (drawing) FT_Done_Face(drawing);
    }
    bool Has(char32_t letter) const {
        hb_codepoint_t glyph = 0;
        return hb_font_get_nominal_glyph(font, letter, &glyph);
    }
    /// A small capital keeps as much room beside it as the capital has.
    void Shrink(Glyph& glyph) const {
        hb_glyph_extents_t capital{};
        hb_font_get_glyph_extents(font, glyph.id, &capital);
        const float lost = (1 - smallCapital) * unit;
        glyph.offset += glm::vec2(lost * static_cast<float>(capital.x_bearing), 0) + lostStroke / 2;
        glyph.advance -= lost * static_cast<float>(capital.width) - lostStroke;
    }
};

struct Fonts::Tools {
    hb_buffer_t* buffer = hb_buffer_create();
    FT_Library library = nullptr;
    FT_Stroker stroker = nullptr;

    Tools() {
        FT_Init_FreeType(&library);
        FT_Stroker_New(library, &stroker);
    }
    ~Tools() {
        FT_Stroker_Done(stroker);
        FT_Done_FreeType(library);
        hb_buffer_destroy(buffer);
    }
};

Fonts& Fonts::The() {
    static Fonts fonts;
    return fonts;
}

Fonts::Fonts() : _tools(std::make_unique<Tools>()) {
    std::map<std::string_view, std::string> paths;
    for (const FaceFile& face : files) {
        std::string& path = paths[face.file];
        if (path.empty()) path = FontPath(face.file);
        _faces.push_back(std::make_unique<Face>(path, face.index));
    }
}

Fonts::~Fonts() {
    _faces.clear(); // before the library that they were opened with
}

void Fonts::SetLanguage(std::string_view code) {
    _isJapanese = code == "JA";
    const auto* face =
        std::find_if(std::begin(files), std::end(files), [&](auto& file) { return code == file.language; });
    _isAsian = !code.empty() && face != std::end(files);
    if (_isAsian) _asian = static_cast<uint16_t>(face - std::begin(files));
}

uint16_t Fonts::FaceOf(char32_t letter, uint16_t before) const {
    if (letter == U' ') return before == smallCapitals ? 0 : before;
    if (written.find(letter) != written.npos) return smallCapitals;
    if (_isAsian && IsSharedMark(letter)) return _asian;
    return !_faces[0]->Has(letter) && _faces[_asian]->Has(letter) ? _asian : 0;
}

void Fonts::Shape(std::u32string_view text, std::vector<Glyph>& glyphs) {
    uint16_t next = text.empty() ? 0 : FaceOf(text[0], 0);
    for (size_t start = 0, end; start < text.size(); start = end) {
        const uint16_t face = next;
        for (end = start + 1; end < text.size() && (next = FaceOf(text[end], face)) == face;) ++end;

        hb_buffer_t* buffer = _tools->buffer;
        hb_buffer_clear_contents(buffer);
        hb_buffer_set_content_type(buffer, HB_BUFFER_CONTENT_TYPE_UNICODE);
        for (size_t i = start; i < end; ++i)
            hb_buffer_add(buffer, face == smallCapitals ? CapitalOf(text[i]) : text[i], static_cast<uint32_t>(i));
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(_faces[face]->font, buffer, &apart, 1); // spaced letters don't join

        unsigned count = 0;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
        const float unit = _faces[face]->unit;
        for (unsigned i = 0; i < count; ++i) {
            glyphs.push_back({face, static_cast<uint16_t>(infos[i].codepoint),
                              static_cast<float>(places[i].x_advance) * unit + letterSpacing,
                              glm::vec2(places[i].x_offset, places[i].y_offset) * unit, infos[i].cluster});
            if (face == smallCapitals) _faces[face]->Shrink(glyphs.back());
        }
    }
}

GlyphPicture Fonts::Draw(uint16_t face, uint16_t glyph, float size, float outline, int drop, float shift) {
    GlyphPicture picture;
    Face& from = *_faces[face];
    if (!from.drawing && FT_New_Face(_tools->library, from.path.c_str(), from.index, &from.drawing)) return picture;
    FT_Set_Char_Size(from.drawing, 0, ToFixed(size * files[face].scale), 72, 72);
    if (FT_Load_Glyph(from.drawing, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return picture;
    FT_Outline& shape = from.drawing->glyph->outline;
    FT_Outline_Translate(&shape, ToFixed(shift), 0);

    // A thicker glyph is itself with a round line along its edge. Small ones just have their edge moved outwards: that
    // looks the same, and takes a tenth of the time.
    FT_Pos radius = ToFixed(files[face].thicker * size + outline);
    if (outline == 0 && size < 48) {
        FT_Outline_Embolden(&shape, 2 * radius); // all of it to the right and upwards
        FT_Outline_Translate(&shape, -radius, -radius);
        radius = 0;
    }
    FT_Glyph body = nullptr;
    FT_Get_Glyph(from.drawing->glyph, &body);
    if (radius > 0) {
        FT_Stroker_Set(_tools->stroker, radius, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&body, _tools->stroker, false, true);
    }
    FT_BBox box;
    FT_Glyph_Get_CBox(body, FT_GLYPH_BBOX_PIXELS, &box);
    picture.left = static_cast<int>(box.xMin);
    picture.top = static_cast<int>(box.yMax);
    picture.width = static_cast<int>(box.xMax - box.xMin);
    picture.height = box.yMax > box.yMin ? static_cast<int>(box.yMax - box.yMin) + drop : 0;
    picture.coverage.resize(static_cast<size_t>(picture.width * picture.height));
    Cover(picture, body, drop);
    return picture;
}

} // namespace engine
