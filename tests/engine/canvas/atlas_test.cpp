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
        const glm::ivec2 end = a.at + a.picture->Size();
        ASSERT_TRUE(a.at.x >= 1 && a.at.y >= 1 && end.x < Atlas::pageSize && end.y < Atlas::pageSize);
        for (size_t j = 0; j < i; ++j) {
            const auto& b = pictures[j];
            const glm::ivec2 shared = glm::min(end, b.at + b.picture->Size()) - glm::max(a.at, b.at);
            ASSERT_TRUE(a.page != b.page || shared.x < 0 || shared.y < 0) << i << " lies over " << j;
        }
    }
    atlas.Picture(money, {20, 20});
    EXPECT_TRUE(atlas.TakeFresh().empty()) << "it is there already";
}

/// Asks for large pictures, of which four fill a page.
void Show(Atlas& atlas, size_t pages) {
    for (int i = 0; i < static_cast<int>(pages) * 4; ++i) atlas.Picture(money, glm::ivec2(980 - i));
}

TEST(AtlasTest, AScreenThatNeedsItAllDoesNotBeginAnewEachFrame) {
    log::SetEnabled(false); // it complains about the last one
    Atlas atlas;
    for (const size_t needed : {Atlas::maxPages - 1, Atlas::maxPages + 1}) {
        atlas.Clear();
        Show(atlas, needed);
        EXPECT_TRUE(atlas.IsFull());
        EXPECT_FALSE(atlas.MakeRoom(~Atlas::PageSet()));
        atlas.Clear();
        Show(atlas, needed);
        atlas.Settle();
        EXPECT_FALSE(atlas.IsFull());
    }
    log::SetEnabled(true);
}

TEST(AtlasTest, WhatNobodySeesMakesRoomAndComesBackInNoTime) {
    Atlas atlas;
    constexpr size_t pages = Atlas::enoughPages;
    Show(atlas, pages);
    ASSERT_TRUE(atlas.IsFull());
    EXPECT_TRUE(atlas.MakeRoom(~Atlas::PageSet(0b100))) << "the third page can go";
    const size_t made = atlas.MadeCount();
    atlas.TakeFresh();
    atlas.BeginFrame(0);
    Show(atlas, pages);
    EXPECT_EQ(atlas.TakeFresh().size(), 4u);
    EXPECT_EQ(atlas.MadeCount(), made);
    EXPECT_FALSE(atlas.TakeLate());
}

TEST(AtlasTest, ALargePictureIsMadeOverSomeFramesThoughPagesComeAndGo) {
    Atlas atlas;
    Show(atlas, Atlas::enoughPages + 1);
    for (int frame = 0; frame < 8; ++frame) {
        atlas.BeginFrame(1000);
        atlas.MakeRoom({});
        const bool isThere = atlas.Picture(money, {990, 990}).size.x > 0;
        EXPECT_NE(atlas.TakeLate(), isThere);
        EXPECT_TRUE(frame > 0 || !isThere);
        if (isThere) return;
    }
    FAIL() << "it begins anew each frame";
}

TEST(AtlasTest, WhatIsHiddenTakesNoRoom) {
    Atlas atlas;
    atlas.SetAhead(true);
    int frames = 0;
    do {
        atlas.BeginFrame(1000);
        Show(atlas, 1);
    } while (atlas.TakeLate() && ++frames < 100);
    EXPECT_TRUE(atlas.TakeFresh().empty());
    atlas.SetAhead(false);
    atlas.BeginFrame(0);
    Show(atlas, 1);
    EXPECT_FALSE(atlas.TakeLate());
    EXPECT_EQ(atlas.TakeFresh().size(), 4u);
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
