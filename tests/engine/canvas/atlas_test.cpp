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

/// Asks for large pictures, of which four fill a page. Tells how many of them lie on these pages.
int Show(Atlas& atlas, int pages, Atlas::PageSet wanted = {}) {
    int found = 0;
    for (int i = 0; i < pages * 4; ++i) found += wanted[atlas.Picture(money, glm::ivec2(980 - i)).page];
    return found;
}

TEST(AtlasTest, AScreenThatNeedsItAllDoesNotBeginAnewEachFrame) {
    log::SetEnabled(false); // it complains about the last one
    Atlas atlas;
    for (const int needed : {Atlas::mostPages - 1, Atlas::mostPages + 1}) {
        atlas.Clear();
        Show(atlas, needed);
        EXPECT_TRUE(atlas.IsFull());
        atlas.Settle();
        Show(atlas, needed);
        EXPECT_FALSE(atlas.IsFull());
    }
    log::SetEnabled(true);
}

TEST(AtlasTest, WhatNobodySeesMakesRoomAtOnceAndTheRestMovesWhenThereIsTime) {
    Atlas atlas;
    constexpr int pages = Atlas::enoughPages + 1;
    Show(atlas, pages);
    ASSERT_TRUE(atlas.IsFull());
    EXPECT_TRUE(atlas.MakeRoom(0b1111110).none()) << "the first page can go";
    EXPECT_FALSE(atlas.IsFull());

    Show(atlas, pages);
    ASSERT_TRUE(atlas.IsFull());
    const Atlas::PageSet moving = atlas.MakeRoom(0b1111111);
    ASSERT_EQ(moving.count(), 1u);
    for (int frame = 1; frame <= 16; ++frame) { // stripe by stripe
        atlas.BeginFrame(1000);
        const int left = 4 - frame / 4;
        EXPECT_EQ(Show(atlas, pages, moving), left) << frame;
        EXPECT_EQ(atlas.TakeLate(), left > 0) << frame;
    }
    atlas.MakeRoom(~moving);
    EXPECT_EQ(Show(atlas, pages, moving), 0);
}

TEST(AtlasTest, ALargePictureIsFinishedAlsoWhenItNeedsAPageMore) {
    Atlas atlas;
    Show(atlas, Atlas::enoughPages);
    ASSERT_FALSE(atlas.IsFull());
    for (int frame = 0; frame < 8; ++frame) {
        atlas.BeginFrame(1000);
        if (atlas.IsFull()) atlas.MakeRoom(0b111111); // what is half made isn't seen yet
        if (atlas.Picture(money, {990, 990}).size.x > 0) return;
    }
    FAIL() << "it begins anew each frame";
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
