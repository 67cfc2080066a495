#include "engine/canvas/atlas.h"

#include <gtest/gtest.h>

#include <glm/common.hpp>

#include "engine/base/log.h"

namespace engine {
namespace {

const Sprite money("icons/money");

TEST(AtlasTest, PicturesKeepAClearLineBetweenThem) {
    Atlas atlas;
    for (int i = 0; i < 300; ++i) atlas.Picture(money, {20 + i * 37 % 200, 20 + i * 53 % 150});
    const auto pictures = atlas.TakeFresh();
    ASSERT_EQ(pictures.size(), 300u);
    for (size_t i = 0; i < pictures.size(); ++i) {
        const auto& a = pictures[i];
        ASSERT_TRUE(a.at.x >= 0 && a.at.y >= 0 && a.at.x + a.size.x <= Atlas::pageSize &&
                    a.at.y + a.size.y <= Atlas::pageSize);
        for (size_t j = 0; j < i; ++j) {
            const auto& b = pictures[j];
            const glm::ivec2 shared = glm::min(a.at + a.size, b.at + b.size) - glm::max(a.at, b.at);
            ASSERT_TRUE(a.page != b.page || shared.x <= 1 || shared.y <= 1) << i << " lies over " << j;
        }
    }
    atlas.Picture(money, {20, 20});
    EXPECT_TRUE(atlas.TakeFresh().empty()) << "it is there already";
}

TEST(AtlasTest, AScreenThatNeedsItAllDoesNotBeginAnewEachFrame) {
    log::SetEnabled(false); // it complains about the last one
    Atlas atlas;
    const auto show = [&atlas](int pictures) {
        for (int i = 1; i <= pictures; ++i) atlas.Picture(money, glm::ivec2(Atlas::pageSize / 2 + i));
    };
    show(Atlas::mostPages / 2 + 1);
    EXPECT_TRUE(atlas.IsFull());
    for (const int needed : {Atlas::mostPages - 1, Atlas::mostPages + 1}) {
        atlas.Clear();
        show(needed);
        atlas.Settle();
        show(needed);
        EXPECT_FALSE(atlas.IsFull());
    }
    log::SetEnabled(true);
}

TEST(AtlasTest, EveryLetterFindsRoomOnAPage) {
    Atlas atlas;
    for (const float size : {20.0f, 3000.0f, 40000.0f}) {
        const AtlasRegion& letter = atlas.Letter({.glyph = 40, .size = size});
        EXPECT_GT(letter.size.y, 0);
        EXPECT_LT(glm::max(letter.size.x, letter.size.y), Atlas::pageSize);
    }
}

} // namespace
} // namespace engine
