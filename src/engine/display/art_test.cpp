/*
 * Loads art from a temporary data folder and checks what comes out: error texts, drawn pixels and
 * the geometry of meshes. The fixture writes a small palette and an icon named `missing`; the
 * tests that use it add their own files before they build an `Art` from the folder. Two tests do
 * without it: one makes a terrain mesh straight from heights, the other draws the images of the
 * default resources.
 */
#include "engine/display/art.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"

#include <gtest/gtest.h>

namespace {

/// A data folder with one colour and one icon.
class ArtTest : public testing::Test {
protected:
    ArtTest() {
        folder.Write("palette.json", R"({ "rust": "#AA5533" })");
        folder.Write("icons/basic.json", R"({ "missing": [{ "circle": [0.5, 0.5], "radius": 0.5 }] })");
    }

    // Returns the message of the load error. The text "no error" contains none of the expected
    // parts, so a file that loads fails its case.
    std::string ErrorOf(const std::string& file, std::string_view text) const {
        folder.Write(file, text);
        try {
            Resources resources(folder.Path());
            Art art(resources);
            return "no error";
        } catch (const DataError& error) {
            return error.what();
        }
    }
    // The `Art` is built directly in the caller's variable, without a move, so links between its
    // members stay valid. `resources` is gone by then, so the `Art` must not need it later.
    Art Load() const {
        Resources resources(folder.Path());
        return Art(resources);
    }

    TemporaryFolder folder;
};

TEST_F(ArtTest, ErrorsNameTheBrokenFile) {
    struct {
        const char *file, *text, *part;
    } cases[] = {
        {"meshes/a.json", R"({ "hut": [{ "shape": "box", "color": "rsut" }] })", "did you mean \"rust\""},
        {"meshes/a.json", R"({ "hut": [{ "shape": "bocks" }] })", "no shape \"bocks\""},
        {"meshes/a.json", R"({ "box": [{ "shape": "cone" }] })", "second mesh"},
        {"meshes/a.json", R"({ "hut": [{ "triangles": [[0, 0, 0], [0, 1, 0]] }] })", "three corners"},
        {"icons/b.json", R"({ "star": [{ "circle": [0, 0], "line": [[0, 0], [1, 1]] }] })", "one of polygon"},
        {"icons/c.json", R"({ "missing": [{ "line": [[0, 0], [1, 1]] }] })", "second image"},
    };
    for (auto& c : cases) {
        std::string error = ErrorOf(c.file, c.text);
        EXPECT_NE(error.find(c.part), error.npos) << error;
        EXPECT_NE(error.find(c.file), error.npos) << error;
        // A file left behind would also break the loading in the cases that follow.
        std::filesystem::remove(folder.Path() / c.file);
    }
}

TEST_F(ArtTest, ShapesCanBeJoinedCutAndMirrored) {
    // `mirror` repeats the circle at x 0.75. The cut has no `mirror`, so it opens the left circle
    // only: x 0.40 lies 0.15 from its middle, between the radii 0.1 and 0.2, and stays white.
    folder.Write("icons/b.json", R"({
        "two": [{ "circle": [0.25, 0.5], "radius": 0.2, "mirror": true }, { "circle": [0.25, 0.5], "radius": 0.1, "cut": true }],
        "painted": [{ "polygon": [[0.1, 0.1], [0.1, 0.9], [0.9, 0.9], [0.9, 0.1]] }, { "line": [[0.5, 0.2], [0.5, 0.8]], "color": "rust" }]
    })");
    Art art = Load();
    auto at = [](const Pixels& image, float x, float y) {
        // Turns a place from 0 to 1 into a pixel: at width 37, 0.5 becomes 18.5 and so column 18.
        return image.data[static_cast<size_t>(y * image.height) * image.width + static_cast<size_t>(x * image.width)];
    };
    using Pixel = std::array<uint8_t, 4>;
    const Pixel none{}, white{255, 255, 255, 255}, rust{0xAA, 0x55, 0x33, 255};
    Pixels two = art.images.Draw("two", 100), painted = art.images.Draw("painted", 37);
    EXPECT_EQ(at(two, 0.25f, 0.5f), none);
    EXPECT_EQ(at(two, 0.40f, 0.5f), white);
    EXPECT_EQ(at(two, 0.75f, 0.5f), white);
    EXPECT_EQ(at(two, 0.5f, 0.5f), none);
    EXPECT_EQ(at(painted, 0.5f, 0.5f), rust);
    EXPECT_EQ(at(painted, 0.2f, 0.5f), white);
    EXPECT_EQ(at(painted, 0.5f, 0.95f), none);

    LogCapture log;
    // An unknown name draws the `missing` icon and logs the name, so the capture has to start
    // before this.
    EXPECT_EQ(art.images.Draw("nothing", 16).data, art.images.Draw("missing", 16).data);
    EXPECT_TRUE(log.Has("\"nothing\""));
}

/// The volume of a closed mesh. It is negative if the faces point inwards.
float Volume(const Mesh& mesh) {
    float volume = 0;
    // Each face spans a tetrahedron with the origin, and its volume has a sign. In a closed mesh
    // the parts outside the body cancel out, so the origin may lie anywhere.
    for (auto& [corners, color, glow, image] : mesh.faces) volume += corners[0].Dot(corners[1].Cross(corners[2])) / 6;
    return volume;
}

TEST_F(ArtTest, MeshesAreClosedAndFaceOutwards) {
    folder.Write("meshes/a.json", R"({
        "post": [{ "shape": "cylinder", "sides": 4, "size": [2, 3, 2], "taper": 0.5 }],
        "posts": [{ "shape": "post", "times": 3, "step": [5, 0, 0] }],
        "stone": [{ "shape": "ball", "rough": 0.1 }]
    })");
    Art art = Load();
    // Round shapes are made of flat faces, hence their wider tolerances. For `post`, the base is a
    // square with diagonal 2 and so area 2; the taper halves its width, which leaves 0.5 at the
    // top. At height 3 that gives 3 / 3 * (2 + 0.5 + sqrt(2 * 0.5)) = 3.5.
    struct {
        const char* name;
        float volume, tolerance;
    } cases[] = {{"box", 1, 0.001f},          {"wedge", 0.5f, 0.001f},  {"ball", Pi / 6, 0.08f},
                 {"cylinder", Pi / 4, 0.06f}, {"cone", Pi / 12, 0.02f}, {"capsule", Pi / 4 + Pi / 6, 0.2f},
                 {"dome", 0.45f, 0.02f},      {"land", 1, 0.001f},      {"post", 3.5f, 0.001f},
                 {"posts", 10.5f, 0.01f},     {"stone", Pi / 6, 0.2f}};
    for (auto& c : cases) {
        auto mesh = art.meshes.Find(c.name);
        ASSERT_TRUE(mesh) << c.name;
        EXPECT_NEAR(Volume(*mesh), c.volume, c.tolerance) << c.name;
        // The cross products are the face areas as vectors, twice as long. On a closed surface
        // they add up to zero; a missing face leaves its own vector over.
        Vector3 sum;
        for (auto& face : mesh->faces)
            sum += (face.corners[1] - face.corners[0]).Cross(face.corners[2] - face.corners[0]);
        EXPECT_LT(sum.Magnitude(), 0.001f) << c.name << " has a hole";
    }
    // Two steps of 5 and the width 2 of one post make 12.
    EXPECT_EQ(art.meshes.Find("posts")->box.Size(), (Vector3{12, 3, 2}));

    Mesh mirrored;
    // Mirroring reverses the order of the corners. `Add` has to turn it round again, or the volume
    // would be -1.
    mirrored.Add(*art.meshes.Find("box"), Matrix34::Trs({}, {}, {-1, 1, 1}));
    EXPECT_NEAR(Volume(mirrored), 1, 0.001f);
}

TEST(TerrainMesh, FollowsTheGivenHeights) {
    // Three columns and two rows make two cells of two triangles each. The 2 stands in the middle
    // of the second row, which is x 0 and z 2 on a ground of 8 by 4 around the origin.
    const float heights[] = {0, 0, 0, 0, 2, 0};
    Mesh mesh = TerrainMesh(heights, 3, {8, 4}, [](const Vector3& middle, const Vector3& normal) {
        EXPECT_GT(normal.y, 0);
        return Color{middle.x > 0 ? 1.f : 0.f, 0, 0};
    });
    ASSERT_EQ(mesh.faces.size(), 4u);
    float highest = 0;
    for (auto& face : mesh.faces)
        for (auto& corner : face.corners) {
            highest = std::max(highest, corner.y);
            EXPECT_EQ(corner.y == 2, corner == (Vector3{0, 2, 2}));
        }
    // The loop alone would also accept a mesh that lacks the peak altogether.
    EXPECT_EQ(highest, 2);
    // Six columns leave a single row, which is not enough for a cell.
    EXPECT_THROW(TerrainMesh(heights, 6, {1, 1}, {}), std::invalid_argument);
}

TEST(ShippedArt, EveryImageIsVisible) {
    Resources resources;
    Art art(resources);
    for (auto& name : art.images.Names()) {
        Pixels image = art.images.Draw(name, 64);
        bool shows = std::any_of(image.data.begin(), image.data.end(), [](auto& pixel) { return pixel[3] > 100; });
        EXPECT_TRUE(shows) << name;
    }
}

} // namespace
