/*
 * Checks curves and gradients as read from Json, including the ends, a jump and refused input.
 */
#include "engine/data/curves.h"

TEST(Curves, AreStraightBetweenTheirPoints) {
    auto curve = FromJson<Curve>(Json::Parse("[[0, 1], [2, 3], [2, 5], [4, 5]]"));
    // The curve jumps at x = 2, where the later point counts.
    for (auto [x, y] : {std::pair(-1.f, 1.f), {0, 1}, {1, 2}, {2, 5}, {3, 5}, {9, 5}})
        EXPECT_FLOAT_EQ(curve.At(x), y) << x;
    EXPECT_EQ(Curve().At(1), 0);
    EXPECT_EQ(FromJson<Gradient>(Json::Parse(R"([[0, "#000000"], [1, "#FFFFFF"]])")).At(0.5f),
              (Color{0.5f, 0.5f, 0.5f}));
    for (auto* broken : {"[]", "[[1, 0], [0, 0]]"}) EXPECT_THROW(FromJson<Curve>(Json::Parse(broken)), DataError);
}
