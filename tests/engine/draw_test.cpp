#include <gmock/gmock.h>

#include <algorithm>

#include "engine/base/files.h"
#include "engine/draw/packed_picture.h"
#include "engine/draw/window.h"
#include "engine/text/content.h"
#include "support/folder.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

std::vector<int> Pixel(const Picture& picture, int x, int y) {
    const uint8_t* at = picture.At(x, y);
    return {at[0], at[1], at[2], at[3]};
}

/// Paints the lower left quarter red.
struct Layer {
    void Draw(const Target&) {
        shader.Use();
        shader.Set("colour", glm::vec3(1, 0, 0));
        empty.Bind();
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    }
    Shader shader{"quarter", "void main() { gl_Position = vec4(vec2(gl_VertexID & 1, gl_VertexID >> 1) - 1.0, 0, 1); }",
                  "uniform vec3 colour; out vec4 pixel; void main() { pixel = vec4(colour, 1); }"};
    VertexLayout empty;
};

} // namespace

TEST(Draw, AShotShowsTheLayersTheRightWayUp) {
    Window& window = Window::The();
    window.Prepare();
    window.SetSize({30, 40});
    Layer layer;
    window.drawInterface.Add(On<&Layer::Draw>(layer));
    const Picture shot = window.Shot();
    window.drawInterface.Remove(On<&Layer::Draw>(layer));
    window.SetSize({720, 1280});

    EXPECT_EQ(shot.size, glm::ivec2(30, 40));
    EXPECT_THAT(Pixel(shot, 3, 36), ElementsAre(255, 0, 0, 255));
    EXPECT_THAT(Pixel(shot, 3, 3), ElementsAre(0, 0, 0, 255));
    EXPECT_THAT(Pixel(shot, 27, 36), ElementsAre(0, 0, 0, 255));
}

TEST(Draw, AShaderThatIsWrongNamesItselfAndItsLine) {
    Window::The().Prepare();
    try {
        Shader("water", "void main() { gl_Position = vec4(0); }", "out vec4 colour;\nvoid main() { colour = wet; }");
        FAIL();
    } catch (const std::runtime_error& error) {
        EXPECT_THAT(error.what(), HasSubstr("water"));
        EXPECT_THAT(error.what(), HasSubstr("0:2"));
    }
}

TEST(Draw, PicturesComeFromPngAndFromSvgAtAnySize) {
    const TestData folder;
    WriteFile(
        folder.path / "dot.svg",
        R"(<svg xmlns="http://www.w3.org/2000/svg" width="4" height="4"><path fill="#0000ff" d="M0 0h4v2h-4z"/></svg>)");
    const Picture drawn = Picture::Read("dot.svg", {64, 64});
    EXPECT_EQ(drawn.size, glm::ivec2(64, 64));
    EXPECT_THAT(Pixel(drawn, 32, 16), ElementsAre(0, 0, 255, 255));
    EXPECT_EQ(Pixel(drawn, 32, 48)[3], 0);

    ASSERT_TRUE(drawn.WritePng(folder.path / "dot.png"));
    EXPECT_EQ(Picture::Read("dot.png").pixels, drawn.pixels);

    for (const char* content : {"this is no picture", ""}) {
        WriteFile(folder.path / "no.png", content);
        EXPECT_THROW(Picture::Read("no.png"), ContentError);
    }
    EXPECT_THROW(Picture::Read("missing.png"), ContentError);
}

TEST(Draw, APictureInStripesIsTheSame) {
    const TestData folder;
    WriteFile(folder.path / "way.svg",
              R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="30" height="40" viewBox="0 0 30 40">
                 <radialGradient id="sun" cx="15" cy="20" r="18" gradientUnits="userSpaceOnUse">
                 <stop offset="0" stop-color="#ff0000"/><stop offset="1" stop-color="#ffff00" stop-opacity="0"/>
                 </radialGradient><rect width="30" height="40" fill="url(#sun)"/>
                 <path d="M4 -5L23 45" fill="none" stroke="#1c2a52" stroke-width="3" stroke-dasharray="5 4"/></svg>)svg");
    const Picture whole = Picture::Read("way.svg", {200, 300});
    PictureInStripes stripes("way.svg", {200, 300});
    ASSERT_EQ(stripes.size, whole.size);
    for (int from = 0; from < whole.size.x; from = stripes.drawn) {
        const Picture stripe = stripes.Draw(77);
        for (int y = 0; y < whole.size.y; ++y) {
            for (int x = 0; x < stripe.size.x; ++x) {
                const uint8_t *pixel = stripe.At(x, y), *wanted = whole.At(from + x, y);
                ASSERT_NEAR(pixel[3], wanted[3], 4) << from + x << ", " << y;
                for (int i = 0; i < 3; ++i) // what is clear may have any colour
                    ASSERT_NEAR(pixel[i] * pixel[3], wanted[i] * wanted[3], 4 * 255) << from + x << ", " << y;
            }
        }
    }
    EXPECT_EQ(stripes.drawn, whole.size.x);
}

TEST(Draw, APackedPictureHasItsOpacityInAndAClearLineAround) {
    Picture picture({3, 2});
    const uint8_t red[] = {200, 100, 0, 255}, faint[] = {200, 100, 0, 51};
    for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {0, 1}}) std::ranges::copy(red, picture.At(x, y));
    for (const auto& [x, y] : {std::pair(2, 0), {1, 1}}) std::ranges::copy(faint, picture.At(x, y));
    std::vector<uint32_t> unpacked{7, 7, 7}; // of another one
    PackedPicture(picture).Unpack(unpacked);
    std::vector<std::vector<int>> seen;
    for (const uint32_t& pixel : unpacked) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(&pixel);
        seen.emplace_back(bytes, bytes + 4);
    }
    const std::vector<int> o{0, 0, 0, 0}, r{200, 100, 0, 255}, f{40, 20, 0, 51};
    EXPECT_THAT(seen, ElementsAre(o, o, o, o, o, o, r, r, f, o, o, r, f, o, o, o, o, o, o, o));
}

/// Paints all of it, and meanwhile makes indices for something else.
struct Indexed {
    Indexed() {
        const uint32_t corners[] = {0, 1, 2, 2, 1, 3};
        indices.Fill(std::span<const uint32_t>(corners));
        layout.SetIndices(indices);
    }
    void Draw(const Target&) {
        shader.Use();
        layout.Bind();
        const uint32_t nothing[6] = {};
        others.Fill(std::span<const uint32_t>(nothing));
        layout.Bind();
        glDrawElements(GL_TRIANGLES, 6, GL_UNSIGNED_INT, nullptr);
    }
    Shader shader{"all",
                  "void main() { gl_Position = vec4(vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0, 0, 1); }",
                  "out vec4 pixel; void main() { pixel = vec4(0, 1, 0, 1); }"};
    Buffer indices{GL_ELEMENT_ARRAY_BUFFER}, others{GL_ELEMENT_ARRAY_BUFFER};
    VertexLayout layout;
};

TEST(Draw, IndicesStayWithTheirLayout) {
    Window& window = Window::The();
    window.Prepare();
    window.SetSize({8, 8});
    Indexed layer;
    window.drawInterface.Add(On<&Indexed::Draw>(layer));
    const Picture shot = window.Shot();
    window.drawInterface.Remove(On<&Indexed::Draw>(layer));
    EXPECT_THAT(Pixel(shot, 4, 4), ElementsAre(0, 255, 0, 255));
}
