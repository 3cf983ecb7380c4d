/*
 * Checks the rectangle packer in three ways: its placement against a brute-force search, its
 * scoring against numbers worked out by hand, and the growth of the page texture against a table.
 * The random sequence has a fixed seed, so a failing round can be repeated.
 */
#include <climits>
#include <random>

#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "tests/support/client_fixture.h"
#include "ui/framework/assets/dynamic_atlas/rectangle_packer.h"

namespace client {
namespace {

using engine::Rect;
using engine::Texture2D;
using Packer = ClientTest;

TEST_F(Packer, TakesTheLowestAndThenLeftmostFreePlace) {
    constexpr int kSide = 24;
    std::mt19937 random(3);
    for (int round = 0; round < 40; ++round) {
        RectanglePacker packer(kSide, kSide);
        for (int i = 0; i < 30; ++i) {
            const auto width = float(1 + random() % 9), height = float(1 + random() % 9);
            Rect wanted{0, 0, 0, 0};
            // Walks the cells backwards and overwrites the match, so the last one kept has the
            // lowest y and then the lowest x. Cell 30 is (6, 1). If nothing fits, the zero
            // rectangle remains, and Insert must return the same.
            for (int at = kSide * kSide; at-- > 0;) {
                const Rect r{float(at % kSide), float(at / kSide), width, height};
                const auto overlaps = [&](const Rect& u) {
                    // Strict comparisons, so rectangles may share an edge.
                    return r.x < u.x + u.width && u.x < r.x + width && r.y < u.y + u.height &&
                           u.y < r.y + height;
                };
                if (RectanglePacker::IsContainedIn(r, {0, 0, kSide, kSide}) &&
                    std::ranges::none_of(packer.usedRectangles, overlaps)) {
                    wanted = r;
                }
            }
            ASSERT_EQ(packer.Insert(width, height), wanted);
        }
    }
}

TEST_F(Packer, ScoresByTheAreaLeftOver) {
    RectanglePacker packer(100, 50);
    packer.Insert(80, 10);
    int area = 0, side = 0;
    // The free strip right of the first rectangle is 20 by 50: 1000 - 300 leaves 700, and 20 - 15
    // leaves 5 on the short side. The strip above it would leave 3700.
    EXPECT_EQ(packer.ScoreRect(15, 20, 0, area, side), (Rect{80, 0, 15, 20}));
    EXPECT_EQ(std::pair(area, side), std::pair(700, 5));
    // Too wide for the 20 strip and too high for the 40 one; a height of 0 reports that.
    EXPECT_EQ(packer.ScoreRect(30, 45, 0, area, side).height, 0);
    EXPECT_EQ(std::pair(area, side), std::pair(INT_MAX, INT_MAX));
}

TEST_F(Packer, GrowsItsTextureByTurns) {
    // Width doubles first, then height, up to 512. Padding adds 2 to a side: three of 40 need 126
    // and fit 128 by 64, while of twelve with side 160 just nine (3 by 3 at 162) fit the largest
    // page.
    const struct {
        int count, side, placed, width, height;
    } cases[]{{3, 40, 3, 128, 64},
              {9, 64, 9, 256, 256},
              {20, 64, 20, 512, 256},
              {12, 160, 9, 512, 512},
              {2, 511, 0, 512, 512}};
    for (const auto& one : cases) {
        const std::vector textures(std::size_t(one.count),
                                   engine::make<Texture2D>(one.side, one.side));
        Texture2D* page = nullptr;
        int width = 64, height = 64;
        std::vector<Rect> places;
        RectanglePacker::PackTextures(page, textures, width, height, 1, 512, places);
        EXPECT_EQ(std::tuple(int(places.size()), width, height, page != nullptr),
                  std::tuple(one.placed, one.width, one.height, one.placed > 0));
        if (!page) continue;
        // Places are fractions of the page. The first texture starts at 1 and its slot ends at
        // side + 2, so the second starts at side + 3; the pixel right after the first must stay
        // transparent.
        EXPECT_EQ(places[1].x * float(width), float(one.side + 3));
        EXPECT_EQ(page->pixel(one.side + 1, 1).a, 0);
    }
}

}  // namespace
}  // namespace client
