/*
 * Draws small scenes into memory and checks single pixels of the result, so light, shadows, glass,
 * fading and the canvas are tested by what can be seen. One display serves the whole fixture; each
 * test fills its own picture, draws it and looks at the copy that was read back. Tests that
 * compare drawing with and without a card, or at a given scale, build a Renderer in the display's
 * OpenGL context instead. The rule for the resolution is tested with numbers alone, and events by
 * pushing them into SDL's queue. The last test opens a display of its own, with no screen to find.
 */
#include "engine/display/display.h"

#include "engine/display/pace.h"
#include "engine/display/renderer.h"
#include "engine/display/sample_picture.h"
#include "engine/log/log.h"

#include <SDL.h>
#include <gtest/gtest.h>

namespace {

/// Really draws, without a screen. Where that is impossible, the tests say so and are skipped.
class DisplayTest : public testing::Test {
protected:
    // Runs once for all tests of the fixture. If the display can't be made, the reason is kept
    // here and SetUp skips each test with it, instead of the suite failing.
    static void SetUpTestSuite() {
        resources = std::make_unique<Resources>();
        art = std::make_unique<Art>(*resources);
        try {
            display = std::make_unique<Display>(*art, DisplayOptions{.width = 200, .height = 100, .window = false});
        } catch (const std::runtime_error& error) {
            reason = error.what();
        }
    }
    // The order matters: the display was built from the art and the art from the resources, so
    // each goes before what it was built from.
    static void TearDownTestSuite() { display.reset(), art.reset(), resources.reset(); }

    // GTEST_SKIP returns at once, so Resize is not reached without a display. The size is set
    // again because some tests change it on the shared display.
    void SetUp() override {
        if (!display) GTEST_SKIP() << reason;
        display->Resize(200, 100);
    }

    // Tests that pass a clearing or a second picture call the display themselves. They must then
    // fill `pixels` too, because At looks only there.
    void Draw() {
        display->Draw(picture);
        pixels = display->Read();
    }
    // Row 0 is the lowest, as on the canvas. An index past the last pixel throws, but an x beyond
    // the width in a lower row silently reads from the row above. A byte of 255 becomes exactly 1,
    // so pure colours can be compared without a tolerance.
    Color At(int x, int y) const {
        auto& p = pixels.data.at(static_cast<size_t>(y) * pixels.width + x);
        return {p[0] / 255.f, p[1] / 255.f, p[2] / 255.f};
    }
    // The plain mean of the three parts: white gives 1, but pure red only 0.33.
    float LightAt(int x, int y) const { return (At(x, y).r + At(x, y).g + At(x, y).b) / 3; }

    // Change the returned element before the next Add, which can move the elements of the canvas.
    Picture::Element& Add(Rect rect, Color color) {
        return picture.canvas.emplace_back(Picture::Element{rect, {}, color});
    }

    /// Looks from 5 m in front of the origin, with light from above and from the left, and without a sky.
    void LookAtOrigin() {
        // The 60 degrees span the height. At a distance of 5 m, half the height is 5 * tan(30°) =
        // 2.89 m for 50 pixels, so 1 m at the origin is about 17 pixels. In general it is 86.6
        // pixels divided by the distance. The positions of the pixels in the tests below follow
        // from this.
        picture.view = {{0, 0, -5}, {}, 60, 0.1f, 100};
        // With a black sky, a pixel that no object covers is exactly Black.
        picture.sky = {{0, 0, 0}, {0, 0, 0}, {0, 0, 0}, 0};
        picture.sun.direction = {0.5f, -1, 0.6f};
    }
    void Put(const char* mesh, const Vector3& at, const Vector3& size, Color color = {}) {
        picture.instances.push_back({mesh, Matrix34::Trs(at, {}, size), color});
    }

    // The static members are shared by all tests of the fixture. The picture and the pixels are
    // not: GoogleTest makes a new fixture object for each test, so each begins with an empty
    // picture.
    static inline std::unique_ptr<Resources> resources;
    static inline std::unique_ptr<Art> art;
    static inline std::unique_ptr<Display> display;
    static inline std::string reason;
    Picture picture;
    Pixels pixels;
};

const Color Red{1, 0, 0}, Green{0, 1, 0}, Blue{0, 0, 1}, Black{0, 0, 0}, White{};

// --- the size of the drawn world ---

TEST(Pace, TheResolutionDropsWhenFramesTakeTooLong) {
    // The same Pace is used throughout, so each call of `settle` starts from the scale that the
    // one before it reached.
    Pace pace;
    // The time grows with the number of pixels, and so with the square of the scale. Two of three
    // frames get 40 more, so only every third one shows the real cost, and the scale must not drop
    // because of the others.
    auto settle = [&](float whole) { // `whole`: the time for a picture at full size
        for (int i = 0; i < 100; i++)
            pace.Drawn(whole * pace.Scale() * pace.Scale() + (i % 3 ? 40.f : 0.f)); // other programs often delay it
        return pace.Scale();
    };
    EXPECT_EQ(settle(15), 1);
    // At 0.7 a picture that takes 38 in full takes 38 * 0.49 = 18.6.
    EXPECT_EQ(settle(38), 0.7f);
    // Even at 0.5 this takes 125, yet the scale goes no lower.
    EXPECT_EQ(settle(500), 0.5f);
    // The scale also has to rise again: at 0.7 this takes 30 * 0.49 = 14.7.
    EXPECT_EQ(settle(30), 0.7f);
    EXPECT_EQ(settle(10), 1);
}

TEST_F(DisplayTest, TheWorldLooksTheSameAtALowerResolution) {
    LookAtOrigin();
    Put("box", {0, 0, 0}, {2, 2, 2}, Red);
    // Exactly one pixel wide. On a canvas drawn at half the resolution it would be half a pixel,
    // and could not fill column 180 and leave 181 black.
    Add({180, 80, 1, 20}, Green);
    Draw();
    Renderer small(*art, false); // in the same context
    // The first step changes the scale between two frames; the repeated 0.5 checks that the frames
    // after a change are right as well.
    for (float scale : {1.f, 0.5f, 0.5f, 0.5f}) {
        small.Draw(picture, nullptr, {}, 200, 100, scale);
        pixels = small.Read();
        EXPECT_GT(At(100, 50).r, 0.2f);
        EXPECT_EQ(At(10, 50), Black);
        EXPECT_EQ(At(180, 90), Green) << "the canvas is not sharp";
        EXPECT_EQ(At(181, 90), Black);
    }
}

// --- the canvas ---

TEST_F(DisplayTest, ElementsCoverEachOtherInOrder) {
    picture.hasWorld = false;
    picture.backdrop = Blue;
    Add({10, 10, 50, 50}, Red);
    Add({30, 30, 50, 50}, Green);
    Add({100, 0, 20, 20}, Red.WithAlpha(0));
    // A point goes to the first vector plus x times the second plus y times the third. The corner
    // (10, 10) thus lands on (150 + 20, 40 + 30) = (170, 70), and the pixels just inside and
    // outside it are checked.
    Add({0, 0, 10, 10}, White).placing = {{150, 40}, {2, 0}, {0, 3}}; // twice as wide, three times as high
    Draw();
    EXPECT_EQ(At(15, 15), Red);
    EXPECT_EQ(At(45, 45), Green);
    EXPECT_EQ(At(105, 5), Blue);
    EXPECT_EQ(At(151, 41), White);
    EXPECT_EQ(At(169, 69), White);
    EXPECT_EQ(At(171, 60), Blue);
    EXPECT_EQ(At(160, 71), Blue);

    // The veil covers the finished picture: half black over a red of 1 leaves 0.5.
    picture.veil = Black.WithAlpha(0.5f);
    Draw();
    EXPECT_NEAR(At(15, 15).r, 0.5f, 0.01f);
}

TEST_F(DisplayTest, ImagesCanBeFilledFromAnySide) {
    using enum Picture::Fill;
    // The image is 100 pixels wide, so 0.3 ends at 30 and the points at 28 and 32 lie on both
    // sides of the edge. Round fills start at the top middle. An amount of 0.8 is 288 degrees:
    // clockwise from the top, (5, 40) is at about 257 degrees and shown, (5, 90) at about 312 and
    // hidden. An amount of 0 must not even leave a line where the fill starts.
    struct {
        Picture::Fill fill;
        float amount;
        std::vector<Vector2> shown, hidden;
    } cases[] = {
        {FromLeft, 0.3f, {{2, 50}, {28, 50}}, {{32, 50}}},
        {FromRight, 0.3f, {{98, 50}, {72, 50}}, {{68, 50}}},
        {FromBottom, 0.3f, {{50, 2}, {50, 28}}, {{50, 32}}},
        {FromTop, 0.3f, {{50, 98}, {50, 72}}, {{50, 68}}},
        {Clockwise, 0.25f, {{60, 95}, {95, 60}}, {{95, 40}, {40, 95}}},
        {Clockwise, 0.8f, {{95, 95}, {95, 5}, {5, 5}, {5, 40}}, {{40, 95}, {5, 90}}},
        {CounterClockwise, 0.25f, {{40, 95}, {5, 60}}, {{5, 40}, {60, 95}}},
        {Clockwise, 1, {{40, 95}, {60, 95}}, {}},
        {FromLeft, 0, {}, {{0, 50}, {2, 50}}},
        {Clockwise, 0, {}, {{50, 95}, {55, 95}}},
    };
    picture.hasWorld = false;
    for (auto& c : cases) {
        picture.canvas.clear();
        auto& image = Add({0, 0, 100, 100}, Red).image;
        image.fill = c.fill;
        image.amount = c.amount;
        Draw();
        auto at = [&](Vector2 p) { return At(static_cast<int>(p.x), static_cast<int>(p.y)); };
        for (Vector2 p : c.shown)
            EXPECT_EQ(at(p), Red) << "fill " << static_cast<int>(c.fill) << " by " << c.amount << " at " << p.x << ", "
                                  << p.y;
        for (Vector2 p : c.hidden)
            EXPECT_EQ(at(p), Black) << "fill " << static_cast<int>(c.fill) << " by " << c.amount << " at " << p.x
                                    << ", " << p.y;
    }
}

TEST_F(DisplayTest, ImagesHaveRoundCornersOutlinesSlicesAndClipping) {
    picture.hasWorld = false;
    // A rounding of half the side makes a circle, so the corner is empty while the middle of the
    // lower edge is still covered.
    Add({0, 0, 40, 40}, Red).image.rounding = 20;
    auto& frame = Add({50, 0, 40, 40}, Red).image;
    frame.rounding = 5;
    // Only a rim of 3 pixels is drawn: (70, 1) is on it, and the middle at (70, 20) stays empty.
    frame.outline = 3;
    auto& sliced = Add({0, 50, 90, 40}, Green).image; // a ring whose rim keeps its width
    sliced.name = "missing";
    sliced.slice = 16;
    // Only what lies in both rectangles is seen, here x from 120 to 150 and y from 10 to 30. That
    // the clip is wider than the element changes nothing.
    Add({100, 0, 50, 50}, Blue).clip = Rect{120, 10, 100, 20};
    Draw();
    EXPECT_EQ(At(1, 1), Black);
    EXPECT_EQ(At(20, 1), Red);
    EXPECT_EQ(At(20, 20), Red);
    EXPECT_EQ(At(70, 1), Red);
    EXPECT_EQ(At(70, 20), Black);
    EXPECT_EQ(At(4, 70), Green);
    EXPECT_EQ(At(9, 70), Black);
    EXPECT_EQ(At(119, 20), Black);
    EXPECT_EQ(At(121, 20), Blue);
    EXPECT_EQ(At(121, 31), Black);
}

TEST_F(DisplayTest, TextIsDrawnWhereItIsAligned) {
    picture.hasWorld = false;
    // `ink` is the only part of the picture where letters may appear: a field of 60 by 30 in the
    // corner or middle that the alignment asks for.
    struct {
        ETextAlign align;
        ETextVertical vertical;
        Rect ink;
    } cases[] = {
        {ETextAlign::Left, ETextVertical::Top, {0, 70, 60, 30}},
        {ETextAlign::Right, ETextVertical::Bottom, {140, 0, 60, 30}},
        {ETextAlign::Center, ETextVertical::Middle, {70, 35, 60, 30}},
    };
    for (auto& c : cases) {
        picture.canvas.clear();
        Add({0, 0, 200, 100}, White).text =
            Picture::Text{"H<color=#FF0000>H</color>H", {.size = 24, .align = c.align, .vertical = c.vertical}};
        Draw();
        int inside = 0, outside = 0, red = 0;
        for (int y = 0; y < 100; y++)
            for (int x = 0; x < 200; x++) {
                // Skips the background and the faint edges of letters. The limit has to stay below
                // 0.33, the light of pure red, or the red letter would not be counted.
                if (LightAt(x, y) < 0.2f) continue;
                (c.ink.Contains({x + 0.5f, y + 0.5f}) ? inside : outside)++;
                red += At(x, y).r > 0.5f && At(x, y).g < 0.1f;
            }
        EXPECT_GT(inside, 200);
        EXPECT_EQ(outside, 0) << NameOf(c.align);
        // One of the three equal letters is red, so about a third of the ink must be. With 300
        // pixels of ink, that allows 63 to 137 red ones.
        EXPECT_NEAR(red, inside / 3, inside / 8);
    }
}

TEST_F(DisplayTest, MoreImagesThanTheAtlasHoldsAreStillDrawn) {
    picture.hasWorld = false;
    Add({0, 0, 40, 40}, Red).image.name = "dot";
    for (int frame = 0; frame < 5; frame++) {
        // Keeps the red dot, which must survive, and drops the wide images of the frame before.
        picture.canvas.resize(1);
        for (int i = 0; i < 3; i++)
            Add({300, 0, 400.f + frame * 8 + i, 10}, White).image.name = "dot"; // outside the screen
        Draw();
        ASSERT_EQ(At(20, 20), Red) << "frame " << frame;
    }
}

// --- the world ---

TEST_F(DisplayTest, NearObjectsHideFarOnes) {
    LookAtOrigin();
    Put("box", {0, 0, 0}, {1, 1, 1}, Red);
    // The front of this box is 8.5 m from the eye, where 1 m is 10.2 pixels. Its 3 m to the right
    // therefore end at about x = 130.6, so pixel 130 still shows it, well beside the red box.
    Put("box", {0, 0, 4}, {6, 2, 1}, Green);
    Draw();
    EXPECT_GT(At(100, 50).r, 0.3f);
    EXPECT_EQ(At(100, 50).g, 0);
    EXPECT_GT(At(130, 50).g, 0.3f);
    EXPECT_EQ(At(100, 5), Black);

    // The green box stays 4 m further away, but is now expected in front of the red one.
    picture.instances[1].isAtHand = true;
    Draw();
    EXPECT_GT(At(100, 50).g, 0.3f) << "an object in the player's hands is hidden";
}

TEST_F(DisplayTest, ObjectsWithNegativeScaleAreDrawn) {
    LookAtOrigin();
    // A negative scale on one axis mirrors the mesh and reverses the order of its corners on the
    // screen, so leaving out back faces by that order alone would drop this one.
    Put("quad", {0, 1.2f, -1}, {-1, 0.5f, 1}, Blue); // turned over, but still seen from the front
    Draw();
    EXPECT_GT(At(100, 75).b, 0.3f);
}

TEST_F(DisplayTest, WaterIsDrawnOnlyWithinItsArea) {
    LookAtOrigin();
    Put("box", {0, 0, 0}, {8, 4, 1}, Red);
    Clearing clearing;
    // The surface is at y = -0.2 and the area begins at x = 0, so pixel 80, left of the middle,
    // must show the bare box at the same height at which pixel 120 shows water.
    clearing.water = {Blue, -0.2f, 0, {0, -50, 50, 100}}; // on the right
    picture.view.position.y = 0.5f;
    display->Draw(picture, {}, clearing);
    pixels = display->Read();
    EXPECT_EQ(At(80, 20).b, 0);
    EXPECT_GT(At(120, 20).b, 0.1f);
    EXPECT_EQ(At(120, 80).b, 0) << "water is drawn above its surface";
}

TEST_F(DisplayTest, ShadowsAndNightDarkenObjectsAndGlowLightsThem) {
    LookAtOrigin();
    Put("box", {0, -1, 0}, {20, 0.1f, 20}, White);
    Draw();
    float open = LightAt(100, 25);
    // Pixel (100, 25) shows the floor 3.3 m ahead, at z = -1.7. Going back from there towards the
    // sun, the ray is at about x = -1.2 and z = -3.1 when it reaches this roof, which is just
    // inside it.
    Put("box", {-1, 1.4f, -2.2f}, {2, 0.1f, 2}, White); // above the view
    Draw();
    float shaded = LightAt(100, 25);
    EXPECT_LT(shaded, open * 0.85f);
    EXPECT_GT(shaded, 0.2f) << "the shadow takes the light of the sky too";

    // From here on there is neither sun nor sky, so the light in the following checks can only
    // come from the object itself.
    picture.sun.strength = 0;
    picture.ambient = {Black, Black, Black};
    Draw();
    EXPECT_EQ(LightAt(100, 25), 0);
    picture.instances[0].glow = 1;
    Draw();
    EXPECT_GT(LightAt(100, 25), 0.95f);
    picture.instances[0].glow = 0;
    picture.instances[0].blink = 1;
    Draw();
    EXPECT_GT(LightAt(100, 25), 0.08f);

    Put("floor", {0, -0.9f, 0}, {5, 1, 5}, Blue); // brown boards
    picture.instances.back().glow = 2;            // stronger than the mesh's own colours
    Draw();
    EXPECT_GT(At(100, 25).b, 0.7f);
}

TEST_F(DisplayTest, AWallHidesTheGlowBehindIt) {
    LookAtOrigin();
    picture.ambient = {Black, Black, Black};
    picture.sun.strength = 0;
    Put("box", {0, 0, 0}, {20, 20, 0.2f}, White);
    // The wall reaches from z = -0.1 to 0.1. The particle starts behind it and is later moved to
    // -0.5, in front of it. Nothing else gives light, so the hidden glow must leave exactly 0.
    picture.particles.push_back({.position = {0, 0, 0.5f}, .size = 2.5f, .shining = true});
    Draw();
    EXPECT_EQ(LightAt(100, 50), 0);
    picture.particles[0].position.z = -0.5f;
    Draw();
    EXPECT_GT(LightAt(100, 50), 0.5f);
}

TEST_F(DisplayTest, CornersBetweenWallsAndFloorsAreDarker) {
    LookAtOrigin();
    Put("box", {0, -1, 0}, {20, 0.1f, 20}, White);
    Put("box", {0, 0, -1.5f}, {20, 20, 1}, White); // a wall
    // Both ways of drawing must darken the corner, so each is checked by itself and not only
    // against the other.
    for (bool hasCard : {false, true}) {
        Renderer renderer(*art, hasCard); // in the same context
        renderer.Draw(picture, nullptr, {}, 200, 100, 1);
        pixels = renderer.Read();
        // The front of the wall is 3 m away, where 1 m is 29 pixels, and it meets the floor at
        // about y = 23. Pixel 27 is thus 15 cm above the corner, while 60 and 70 are far enough
        // away to keep their full light.
        float open = LightAt(100, 70);
        EXPECT_LT(LightAt(100, 27), open * 0.93f);
        EXPECT_NEAR(LightAt(100, 60), open, 0.01f);
        EXPECT_NEAR(LightAt(1, 70), open, 0.01f) << "the edge of the picture is darker";
    }
}

TEST_F(DisplayTest, AWallSeenFromTheSideHasNoStripes) {
    LookAtOrigin();
    picture.instances.push_back({"box", Matrix34::Trs({0, 0, 3}, Quaternion::Euler(0, 35, 0), {90, 40, 0.2f}), White});
    for (int width : {480, 640, 900, 1088}) {
        display->Resize(width, width / 2);
        Draw();
        // A flat wall turns the same side to the sun everywhere, so its light must be equal along
        // the whole middle row. Stripes show as a gap between the least and the most, and the
        // limit of 0.2 rules out a wall that is evenly dark.
        float least = 1, most = 0;
        for (int x = width / 16; x < width * 15 / 16; x++) {
            least = std::min(least, LightAt(x, width / 4));
            most = std::max(most, LightAt(x, width / 4));
        }
        EXPECT_GT(least, 0.2f) << width;
        EXPECT_LT(most - least, 0.01f) << width;
    }
}

TEST_F(DisplayTest, ALampLightsOnlyItsOwnRoom) {
    LookAtOrigin();
    picture.sun.strength = 0;
    picture.ambient = {Black, Black, Black};
    // The room is 4 m wide around the lamp, so it ends at x = 2. Pixel (190, 25) shows the floor
    // at about x = 3.4, beyond both the room and the wall.
    picture.lamp = {{0, 1.5f, -1.5f}, {}, {4, 3, 4}, White};
    Put("box", {0, -1, 0}, {20, 0.1f, 20}, White);
    Put("box", {1.7f, -0.5f, -1.5f}, {0.6f, 1, 2}, White); // a wall
    Draw();
    EXPECT_GT(LightAt(100, 25), 0.4f);
    EXPECT_EQ(LightAt(190, 25), 0) << "the lamp shines through the wall";
    // Turning by 90 degrees swaps the sides of the room: 1 by 4 m becomes 4 m in x and 1 m in z,
    // from -2 to -1. The floor at x = 1.1, z = -1.7 is then inside, and the floor at z = -3.2,
    // seen at (100, 5), is outside. Without the turn, both results would be reversed.
    picture.lamp.rotation = Quaternion::Euler(0, 90, 0);
    picture.lamp.room = {1, 3, 4};
    Draw();
    EXPECT_GT(LightAt(130, 25), 0.3f);
    EXPECT_EQ(LightAt(100, 5), 0) << "the lamp shines out of the turned room";
}

TEST_F(DisplayTest, ALanternLightsItsSurroundings) {
    LookAtOrigin();
    picture.sun.strength = 0;
    picture.ambient = {Black, Black, Black};
    picture.lanterns[0] = {{0, 1.5f, -1.5f}, 1};
    Put("box", {0, -1, 0}, {40, 0.1f, 20}, White);
    Draw();
    EXPECT_GT(LightAt(100, 25), 0.4f);
    // Pixel 190 shows the floor about 3.4 m to the side of the lantern, pixel 100 almost straight
    // below it.
    EXPECT_LT(LightAt(190, 25), LightAt(100, 25) - 0.05f) << "the light is as bright further away";
}

TEST_F(DisplayTest, ATorchLightsWhatIsInFrontOfIt) {
    LookAtOrigin();
    picture.sun.strength = 0;
    picture.ambient = {Black, Black, Black};
    Put("box", {0, -1, 0}, {40, 0.1f, 20}, White);
    picture.torch = {{0, 1.5f, -1.5f}, Vector3{0, -1, 0.3f}.Normalized(), 1};
    Draw();
    EXPECT_GT(LightAt(100, 25), 0.4f);
    // The torch now points up, away from the floor. It is the only light, so the floor has to be
    // exactly black.
    picture.torch.way = -picture.torch.way;
    Draw();
    EXPECT_EQ(LightAt(100, 25), 0) << "the torch shines backwards";
}

TEST_F(DisplayTest, PlantsAreDarkerInTheShadow) {
    LookAtOrigin();
    // The sun is almost overhead, so the roof added later shades the plant from right above and
    // still stays clear of the pixel that is read.
    picture.sun.direction = {0, -1, 0.001f};
    picture.ambient = {Color{0.3f, 0.3f, 0.3f}, Black, Black};
    picture.particles = {{.position = {0, -0.5f, 0}, .image = "dot", .lit = true, .upright = true}};
    Draw();
    // The particle is placed 0.5 m below the middle and 5 m away, which is 9 pixels, hence y = 41.
    float inTheSun = LightAt(100, 41);
    Put("box", {0, 3, 0}, {2, 0.1f, 2}, White); // a roof
    Draw();
    // The roof takes the sun but not all of the ambient light, so the plant must not turn black.
    EXPECT_GT(LightAt(100, 41), 0.1f);
    EXPECT_LT(LightAt(100, 41), inTheSun - 0.2f);
}

TEST_F(DisplayTest, LanternsAndTorchesLightPlants) {
    LookAtOrigin();
    picture.sun.strength = 0;
    picture.ambient = {Black, Black, Black};
    picture.particles = {{.position = {0, -0.5f, 0}, .image = "dot", .lit = true, .upright = true}};
    Draw();
    EXPECT_EQ(LightAt(100, 41), 0);
    picture.lanterns[0] = {{0, 1.5f, -1.5f}, 1};
    Draw();
    EXPECT_GT(LightAt(100, 41), 0.4f);
    // The lantern is put out first, so that the second bright result is due to the torch alone.
    picture.lanterns[0] = {};
    picture.torch = {{0, 1.5f, -1.5f}, Vector3{0, -1, 0.3f}.Normalized(), 1};
    Draw();
    EXPECT_GT(LightAt(100, 41), 0.4f);
}

/// If you change a rule of light in `shaders.h` or `painter/light.h`, this test reminds you of the other file.
TEST_F(DisplayTest, TheWorldLooksTheSameWithAndWithoutAGraphicsCard) {
    Daylight daylight(*resources);
    struct {
        const char* name;
        float sun, eye; // degrees above the horizon; metres above a lake
    } cases[] = {{"by night above water", -16, 1}, {"by night below water", -16, -1}, {"by day", 30, 100}};
    for (auto& c : cases) {
        SamplePicture sample{*art, daylight};
        sample.AddClearing(c.sun);
        picture = sample.picture;
        picture.samples = 0;
        const Vector3 eye = picture.view.position, ahead = picture.view.rotation * Vector3::Forward(),
                      right = picture.view.rotation * Vector3::Right();
        // These lights stand around the line of sight at different distances, so that a difference
        // in any of their rules can show in the picture. By day they are left out.
        if (c.sun < 0) {
            picture.lanterns = {{{eye + ahead * 12 - right * 6, 1}, {eye + ahead * 30, 1}}};
            picture.torch = {eye, ahead, 1};
            picture.lamp = {eye + ahead * 8 + right * 4, {}, {5, 4, 5}, White};
        }
        Put("quad", eye + ahead * 6 + right * 2, {1, 1, 1}, Green.WithAlpha(0.5f));
        Put("quad", eye + ahead * 6 - right * 2, {1, 1, 1}, White);
        picture.instances.back().image = "close";
        for (float away : {3, 6, 9})
            picture.particles.push_back({.position = eye + ahead * away - right * 2 - Vector3::Up(),
                                         .color = Green,
                                         .image = "tuft",
                                         .lit = true,
                                         .upright = true});

        Clearing clearing{.radius = 0.4f};
        // The second value is the height of the surface, taken from the eye: 1 puts the water 1 m
        // below it, -1 puts the eye 1 m under water, and 100 keeps the water far below.
        clearing.water = {Blue, eye.y - c.eye, 0, {-20, 5, 30, 100}};
        // `presence` has one entry for each instance, in the same order. This loop must therefore
        // come after the last Put.
        for (const Picture::Instance& instance : picture.instances) {
            float seen = instance.mesh == "person" ? 0.3f : instance.mesh == "carriage" ? 0.5f : 1;
            clearing.presence.push_back({seen, seen});
        }
        std::vector<Pixels> seen;
        for (bool hasCard : {false, true}) {
            Renderer renderer(*art, hasCard); // in the same context
            renderer.Draw(picture, nullptr, clearing, 400, 200, 1);
            seen.push_back(renderer.Read());
        }
        // A point counts once, however many of its colours are off by more than 12 of 255. The two
        // ways may round differently and disagree along edges, so up to 199 of the points, about a
        // quarter of a percent, may differ.
        int different = 0;
        for (size_t i = 0; i < seen[0].data.size(); i++)
            for (int part = 0; part < 3; part++)
                if (std::abs(seen[0].data[i][part] - seen[1].data[i][part]) > 12) {
                    different++;
                    break;
                }
        EXPECT_LT(different, 200) << "too many of the 80,000 points differ: " << c.name;
    }
}

TEST_F(DisplayTest, GlassImagesParticlesAndFogAreDrawn) {
    LookAtOrigin();
    // With white light from everywhere and no sun, surfaces show their own colours, so the mixed
    // ones can be calculated.
    picture.ambient = {White, White, White};
    picture.sun.strength = 0;
    Put("quad", {0, 0, 2}, {20, 20, 1}, White);
    Put("quad", {-1, 0, 0}, {1, 1, 1}, Red.WithAlpha(0.5f));
    Put("quad", {1, 0, 0}, {1, 1, 1}, White);
    picture.instances.back().image = "close";
    picture.particles.push_back({{0, 1, 0}, 0.6f, 0, Blue, "dot"});
    Draw();
    int left = 83, right = 117; // 1 m from the middle
    // Half red glass over the white wall: red is 0.5 + 0.5 = 1, green is 0 + 0.5 = 0.5.
    EXPECT_NEAR(At(left, 50).g, 0.5f, 0.02f);
    EXPECT_NEAR(At(left, 50).r, 1, 0.02f);
    EXPECT_GT(LightAt(right, 50), 0.95f);
    EXPECT_EQ(At(100, 67), Blue);

    picture.instances.back().color = Green; // images are tinted with the colour of their face
    picture.fog = {Red, Red, 20, 1000, 1, 1};
    Draw();
    // Pixel 180 shows the white wall with nothing in front of it, so only the fog can have taken
    // away its green.
    EXPECT_GT(At(180, 50).r, 0.9f);
    EXPECT_LT(At(180, 50).g, 0.6f);
}

TEST_F(DisplayTest, GlassCoversOnlyThePlantsBehindIt) {
    LookAtOrigin();
    picture.ambient = {White, White, White};
    picture.sun.strength = 0;
    Put("quad", {0, 0, 0}, {20, 20, 1}, Red.WithAlpha(0.5f));
    auto grow = [&](const Vector3& place) {
        picture.particles.push_back({.position = place, .color = Blue, .image = "dot", .lit = true, .upright = true});
    };
    grow({-1, 0, 2});
    grow({1, 0, -1});
    Draw();
    // Only pixels with some blue are looked at, because the glass is red everywhere else too. The
    // plant behind it must be tinted red, and the one in front must not.
    auto reddest = [&](int from, int to) {
        float red = 0;
        for (int x = from; x < to; x++)
            if (At(x, 50).b > 0.3f) red = std::max(red, At(x, 50).r);
        return red;
    };
    EXPECT_GT(reddest(70, 100), 0.3f);
    EXPECT_LT(reddest(112, 125), 0.1f);
}

TEST_F(DisplayTest, FadedObjectsAreEvenlyTransparent) {
    LookAtOrigin();
    Put("box", {0, 0, 6}, {30, 30, 1}, Red);
    Put("box", {0, 0, 0}, {2, 2, 2}, Green);
    Put("box", {0, 0, 0.5f}, {1, 1, 2}, Blue); // partly inside the other one
    // With a full glow, neither sun nor shadow changes the colours, so the results below are pure
    // mixtures.
    for (auto& instance : picture.instances) instance.glow = 1;
    Clearing clearing{.radius = 0.1f};
    for (bool isSwapped : {false, true}) {
        // The result must not depend on the order of the instances, so the two boxes are also
        // drawn the other way round.
        if (isSwapped) std::swap(picture.instances[1], picture.instances[2]);
        clearing.presence = {{}, {0.5f, 0.5f}, {0.5f, 0.5f}};
        display->Draw(picture, {}, clearing);
        pixels = display->Read();
        // In this range both boxes lie behind one another. Only the nearest surface may be mixed
        // with the wall: half green, half red. If the blue box were mixed in as well, red would
        // fall to 0.25 and blue rise to 0.25.
        for (int x = 92; x < 108; x++) {
            EXPECT_NEAR(At(x, 50).r, 0.5f, 0.02f) << x;
            EXPECT_NEAR(At(x, 50).g, 0.5f, 0.02f) << x;
            EXPECT_EQ(At(x, 50).b, 0) << x;
        }
        EXPECT_EQ(At(10, 50), Red);
    }
}

TEST_F(DisplayTest, AFadedObjectStaysVisibleBehindAnother) {
    LookAtOrigin();
    Put("box", {0, 0, -1}, {1, 1, 1}, Green);
    Put("box", {0, 0, 1}, {4, 4, 1}, Blue);
    for (auto& instance : picture.instances) instance.glow = 1;
    Clearing clearing{.radius = 0.1f};
    clearing.presence = {{0.1f, 0.1f}, {0.5f, 0.5f}};
    display->Draw(picture, {}, clearing);
    pixels = display->Read();
    // The green box takes 0.1 and leaves 0.9 for what is behind it, so blue is 0.9 * 0.5 = 0.45.
    // In the test above, where both boxes are equally faded, the rear one is hidden; here the one
    // in front is fainter and must not hide it.
    EXPECT_NEAR(At(100, 50).b, 0.45f, 0.02f);
    EXPECT_NEAR(At(100, 50).g, 0.1f, 0.02f);
}

TEST_F(DisplayTest, ObjectsThatHideThePlayerFadeAsAWhole) {
    LookAtOrigin();
    // The line runs from the eye at z = -5 to the player at the origin, and objects within 0.3 m
    // of it count as hiding the player.
    Clearing clearing{.ends = {Vector3{}, {}, {}}, .radius = 0.3f};
    // The box is 2.4 m wide. At x = 1 it reaches to -0.2 and crosses the line; at 1.8 it begins at
    // 0.6 and misses it. Right beside the eye it has to vanish completely.
    struct {
        const char* name;
        Vector3 at;
        float seen;
    } cases[] = {{"on the line, up to its ends", {1, 0, -1}, 0.25f},
                 {"beside it", {1.8f, 0, -1}, 1},
                 {"behind", {1, 0, 2}, 1},
                 {"beside the eye", {1.7f, 0, -4.5f}, 0}};
    for (auto& c : cases) {
        picture.instances.clear();
        Put("box", {0, 0, 6}, {30, 30, 1}, Red);
        Put("box", c.at, {2.4f, 1, 0.2f}, Green);
        for (auto& instance : picture.instances) instance.glow = 1;
        // The first number applies to an object that hides the player, the second to one that
        // doesn't.
        clearing.presence = {{}, {0.25f, 1}};
        display->Draw(picture, {}, clearing);
        pixels = display->Read();
        // Collects the different strengths of green in the row, rounded to steps of 0.05. Exactly
        // one may be found: a box that faded only near the line would give several.
        std::set<float> green;
        for (int x = 0; x < 200; x++)
            if (At(x, 50).g > 0.05f) green.insert(std::round(At(x, 50).g * 20) / 20);
        EXPECT_EQ(green, c.seen > 0 ? std::set{c.seen} : std::set<float>()) << c.name;
    }
}

TEST_F(DisplayTest, AttachedPartsFadeWithTheirObject) {
    LookAtOrigin();
    Put("box", {0, 0, 6}, {30, 30, 1}, Red);
    Put("box", {0, 0, -1}, {0.6f, 0.6f, 0.2f}, Green); // on the line of sight
    Put("box", {2, 0, -1}, {0.6f, 0.6f, 0.2f}, Green); // beside it
    for (auto& instance : picture.instances) instance.glow = 1;
    Clearing clearing{.ends = {Vector3{}, {}, {}}, .radius = 0.3f};
    clearing.presence = {{}, {0.25f, 1}, {0.25f, 1}};
    // `things` gives the thing that each instance belongs to, and `bearers` the thing that carries
    // each thing; -1 means none. In the third case thing 1 is carried by thing 0, which hides the
    // player, so it fades too. In the last case the roles are swapped: what is carried fades, but
    // its bearer stays.
    struct {
        const char* name;
        std::vector<int> things, bearers;
        float seen;
    } cases[] = {{"another thing", {-1, 0, 1}, {-1, -1}, 1},
                 {"a part of it", {-1, 0, 0}, {-1}, 0.25f},
                 {"is carried by it", {-1, 0, 1}, {-1, 0}, 0.25f},
                 {"carries it", {-1, 1, 0}, {-1, 0}, 1}};
    for (auto& c : cases) {
        clearing.things = c.things;
        clearing.bearers = c.bearers;
        display->Draw(picture, {}, clearing);
        pixels = display->Read();
        float most = 0;
        // The box on the line ends at about x = 107, so from 110 on only the second box can be
        // green.
        for (int x = 110; x < 200; x++) most = std::max(most, At(x, 50).g);
        EXPECT_NEAR(most, c.seen, 0.03f) << c.name;
    }
}

TEST_F(DisplayTest, HiddenObjectsStillCastShadows) {
    LookAtOrigin();
    // The light falls 0.2 m for each metre forward. From the box to the wall 5.5 m behind it, that
    // is 1.1 m, so the shadow of a box at y = 1.1 lies in the middle of the picture.
    picture.sun.direction = {0, -0.2f, 1};
    Put("box", {0, 0, 6}, {30, 30, 1}, White);
    Put("box", {0, 1.1f, 0}, {1, 1, 1}, Red);
    Clearing clearing;
    for (float seen : {1.f, 0.f}) {
        clearing.presence = {{}, {seen, seen}};
        display->Draw(picture, {}, clearing);
        pixels = display->Read();
        EXPECT_LT(LightAt(100, 50), LightAt(50, 50) * 0.8f);
        // The red box has no blue in it. Blue at this place means that the white wall can be seen
        // where the box was.
        EXPECT_EQ(At(100, 69).b > 0.2f, seen == 0) << "the wall behind it";
    }
}

TEST_F(DisplayTest, ObjectsAboveThePictureStillCastShadows) {
    LookAtOrigin();
    picture.sun.direction = {1, -1, 0};
    Put("plane", {0, -6, 10}, {60, 1, 60}, White); // ground far below the eye
    picture.instances.back().castsShadow = false;
    Draw();
    float open = LightAt(100, 25);
    // Pixel (100, 25) shows the ground at x = 0, y = -6, z = 15.8. The light goes equally far
    // right and down, so 26 m back along it is (-26, 20, 15.8), the middle of this box. The top of
    // the picture is only 12 m above the eye at that distance.
    Put("box", {-26, 20, 15.8f}, {3, 3, 3}, White);
    Draw();
    EXPECT_LT(LightAt(100, 25), open * 0.85f);
}

TEST_F(DisplayTest, ABlurSoftensTheWorldOnly) {
    LookAtOrigin();
    picture.ambient = {White, White, White};
    Put("quad", {2, 0, 0}, {4, 20, 1}, White); // its edge is in the middle
    Draw();
    EXPECT_LT(LightAt(96, 50), 0.05f);
    picture.blur = 1;
    Add({0, 0, 20, 20}, Red);
    Draw();
    EXPECT_GT(LightAt(96, 50), 0.1f);
    EXPECT_LT(LightAt(104, 50), 0.9f);
    EXPECT_EQ(At(19, 19), Red);
    EXPECT_LT(At(21, 19).r, 0.1f);

    // `before` is sharp, even if something in the world is nearer.
    Picture before = picture;
    // `before` is a copy with the white quad and a blur of 1, which must have no effect on it. The
    // red quad is added afterwards, so it belongs only to the world behind.
    before.canvas.clear();
    Put("quad", {0, 0, -2}, {20, 20, 1}, Red);
    display->Draw(picture, before);
    pixels = display->Read();
    EXPECT_GT(At(90, 50).r, 0.5f);
    EXPECT_LT(At(90, 50).g, 0.1f);
    // Four pixels from its edge the quad is fully white again; blurred, it stayed below 0.9 here.
    EXPECT_GT(At(104, 50).g, 0.9f);
    EXPECT_EQ(At(19, 19), Red);
}

TEST_F(DisplayTest, AReplacedMeshShowsAtOnceAndAnUnknownMeshIsABox) {
    LookAtOrigin();
    Mesh left, right;
    left.AddQuad({-1, -1, 0}, {-1, 1, 0}, {0, 1, 0}, {0, -1, 0}, Red);
    right.AddQuad({0, -1, 0}, {0, 1, 0}, {1, 1, 0}, {1, -1, 0}, Red);
    art->meshes.Add("test/half", left);
    Put("test/half", {}, {1, 1, 1});
    Draw();
    EXPECT_GT(At(90, 50).r, 0.2f);
    EXPECT_EQ(At(110, 50), Black);
    // The name has already been drawn with the left half, so the new mesh must take its place in
    // the very next picture.
    art->meshes.Add("test/half", right);
    Draw();
    EXPECT_EQ(At(90, 50), Black);
    EXPECT_GT(At(110, 50).r, 0.2f);

    LogCapture log;
    picture.instances[0].mesh = "test/none";
    Draw();
    // The second picture with the same unknown name must not log the message again.
    Draw();
    EXPECT_GT(At(100, 50).r, 0.2f);
    EXPECT_EQ(log.Messages().size(), 1u);
    EXPECT_TRUE(log.Has("test/none"));
}

// --- the window ---

TEST_F(DisplayTest, EventPositionsStartAtTheLowerLeftCorner) {
    // The names of the letters come only with the first call, so this test relies on no other test
    // of the fixture taking events. The call also removes events left from earlier tests.
    auto names = display->TakeEvents();
    EXPECT_EQ(std::ranges::count(names, DisplayEvent::Kind::KeyNamed, &DisplayEvent::kind), 26);
    EXPECT_EQ(names.front().key + names.front().name, "AA");
    SDL_Event event{};
    event.type = SDL_MOUSEBUTTONDOWN,
    event.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_RIGHT, .x = 30, .y = 20};
    SDL_PushEvent(&event);
    // SDL_Event is a union in which all kinds of events share their memory, so it is cleared
    // before it is filled as another kind.
    event = {}, event.type = SDL_FINGERDOWN, event.tfinger.fingerId = 3, event.tfinger.x = 0.5f,
    event.tfinger.y = 0.25f;
    SDL_PushEvent(&event);
    event = {};
    event.type = SDL_KEYDOWN;
    event.key.keysym.scancode = SDL_SCANCODE_LSHIFT;
    SDL_PushEvent(&event);
    event.key.repeat = 1; // a held key counts as pressed once
    SDL_PushEvent(&event);
    event = {};
    event.type = SDL_QUIT;
    SDL_PushEvent(&event);

    auto events = display->TakeEvents();
    // Five events were pushed, but the repeated key is left out.
    ASSERT_EQ(events.size(), 4u);
    EXPECT_EQ(events[0].kind, DisplayEvent::Kind::MouseDown);
    // SDL counts y from the top: 20 from the top of 100 is 80 from the bottom.
    EXPECT_EQ(events[0].position, (Vector2{30, 80}));
    EXPECT_EQ(events[0].number, 1);
    EXPECT_EQ(events[1].kind, DisplayEvent::Kind::FingerDown);
    // Fingers come as parts of the window's size: 0.5 * 200 = 100, and (1 - 0.25) * 100 = 75.
    EXPECT_EQ(events[1].position, (Vector2{100, 75}));
    EXPECT_EQ(events[2].key, "Left Shift");
    EXPECT_EQ(events[3].kind, DisplayEvent::Kind::Quit);
}

/// With PICTURES=folder, the pictures are kept there for you to look at.
TEST_F(DisplayTest, TheSamplePictureIsTheSameEachTimeAndFitsEveryScreen) {
    const char* wanted = std::getenv("PICTURES");
    auto folder =
        wanted ? std::filesystem::path(wanted) : std::filesystem::temp_directory_path() / "grimvaller-display-test";
    Daylight daylight(*resources);
    struct {
        const char* name;
        int width, height;
        float sun;
    } cases[] = {{"day", 1280, 720, 35}, {"dusk", 1280, 720, 4}, {"night", 2400, 1080, -16}};
    float before = 1;
    for (auto& c : cases) {
        // Without PICTURES, half the size is enough and saves time; the smallest picture is then
        // 640 by 360.
        int width = wanted ? c.width : c.width / 2, height = wanted ? c.height : c.height / 2;
        SamplePicture sample{*art, daylight};
        sample.AddClearing(c.sun);
        sample.AddHud({static_cast<float>(width), static_cast<float>(height)});
        picture = sample.picture;
        display->Resize(width, height);
        Draw();
        // A copy, because the next Draw replaces `pixels`.
        auto first = pixels.data;
        Draw();
        EXPECT_TRUE(first == pixels.data) << c.name;

        double light = 0;
        for (auto& p : pixels.data) light += p[0] + p[1] + p[2];
        // 765 is 3 * 255, so a completely white picture gives 1.
        light /= 765. * static_cast<double>(pixels.data.size());
        // Each picture must be at least 15 percent darker than the one before it, so the cases
        // have to stay in order from day to night.
        EXPECT_LT(light, before * 0.85f) << c.name;
        EXPECT_GT(light, 0.08f) << c.name << " is too dark to play";
        before = static_cast<float>(light);

        auto file = folder / (std::string(c.name) + ".png");
        display->SavePng(file);
        EXPECT_GT(std::filesystem::file_size(file), 50'000u);
    }
    // Only the temporary folder is removed, never one that was asked for with PICTURES.
    if (!wanted) std::filesystem::remove_all(folder);
}

TEST(DisplayWindow, ReportsAMissingScreen) {
    // The variables stay unset for the rest of the process, so a later test in the same program
    // would not find such a screen either.
    for (const char* screen : {"DISPLAY", "WAYLAND_DISPLAY"}) unsetenv(screen);
    Resources resources;
    Art art(resources);
    // Must exist before the display, which logs the missing screen while it is being made.
    LogCapture log;
    try {
        Display display(art, {.width = 64, .height = 32});
        if (display.HasWindow()) GTEST_SKIP() << "This machine has a screen without X and Wayland";
        EXPECT_TRUE(log.Has("no screen"));
        // Even without a screen, drawing must go on in memory, at the size that was asked for the
        // window.
        display.Draw({});
        EXPECT_EQ(display.Read().width, 64);
    } catch (const std::runtime_error& error) {
        GTEST_SKIP() << error.what();
    }
}

} // namespace
