/*
 * Checks that a crew does each job exactly once, and that the loops for different processors draw
 * nearly the same picture of a sample world.
 */
#include "engine/display/painter/painter.h"

#include "engine/display/sample_picture.h"

#include <gtest/gtest.h>

namespace {

TEST(Crew, DoesEachJobOnce) {
    Crew crew(4);
    // Includes no jobs at all, and fewer jobs than threads.
    for (int count : {0, 1, 3, 1000}) {
        std::vector<std::atomic<int>> done(static_cast<size_t>(count));
        crew.Share(count, [&](int number) { done[static_cast<size_t>(number)]++; });
        EXPECT_TRUE(std::ranges::all_of(done, [](auto& times) { return times == 1; })) << count;
    }
}

/// On a new processor, only this test uses the loops for older ones.
TEST(Painter, AllProcessorTypesDrawTheSame) {
    Resources resources;
    Art art(resources);
    Daylight daylight(resources);
    SamplePicture sample{art, daylight};
    sample.AddClearing(20);
    sample.picture.torch = {sample.picture.view.position, {0, 0, 1}, 1};
    Atlas atlas(art.images);
    Sight sight(art.meshes);
    constexpr int Width = 640, Height = 360; // large enough for several threads
    sight.Take(sample.picture, {}, float{Width} / Height, ShadowMap::Side, atlas);
    Painter plain(PlainPoints), best;
    for (Painter* painter : {&plain, &best}) painter->Draw(sight, atlas, Width, Height, false);

    int different = 0;
    for (int y = 0; y < Height; y++)
        for (int x = 0; x < Width; x++) {
            // Both painters have the same stride, as it depends only on the width.
            int point = y * best.Stride() + x;
            // Compares the four bytes of each point separately. Differences of up to 3 are
            // ignored, as rounding may differ.
            for (int part = 0; part < 32; part += 8)
                different += std::abs(static_cast<int>(plain.Colors()[point] >> part & 255) -
                                      static_cast<int>(best.Colors()[point] >> part & 255)) > 3;
        }
    // Out of 640 * 360 * 4 = 921600 bytes.
    EXPECT_LT(different, 200);
}

} // namespace
