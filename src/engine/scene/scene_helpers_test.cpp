/*
 * Tests for the helpers that scenes, canvases and the player rely on: assets that stay loaded for
 * a while, pooled copies of an object, rectangles on a canvas, camera limits, animator keys and
 * device kinds. A test that needs an engine builds its own, so nothing carries over between tests.
 * Loading, timers and input take effect through `engine.Step`, so the order of steps and checks is
 * part of what is tested.
 */
#include "engine/canvas/ui_extensions.h"
#include "engine/data/shared_assets.h"
#include "engine/device/device_kind.h"
#include "engine/engine.h"
#include "engine/files/temporary_folder.h"
#include "engine/scene/camera_rotation.h"
#include "engine/scene/template_pool.h"
#include "world/animation_keys.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

// A typed target for chunk.json, so that the same file can be asked for as plain Json and as a
// class.
struct Chunk {
    int length = 0;
    FIELDS(Chunk, length)
};

TEST(ResourcesManagerTest, AnAssetIsUnloadedSomeTimeAfterItsLastUse) {
    TemporaryFolder folder;
    Files files(folder.Path());
    WriteSafely(files, folder.Path() / "chunk.json", "{\"length\": 40}");
    Engine engine(folder.Path());
    ResourcesManager manager(engine.resources, engine.timers);

    std::string trace;
    // Two handles on one asset with different keep times: 0.5 and 2 seconds after release.
    auto first = manager.GetAsset<Json>("chunk", 0.5f), second = manager.GetAsset<Json>("chunk", 2);
    auto waiting = first.OnLoad([&](const Json& chunk) { trace += "first" + chunk["length"].Dump() + " "; });
    auto nobody = second.OnLoad([&](const Json&) { trace += "second "; });
    // Ended before the file is loaded, so "second " must not appear in the trace.
    nobody.End();
    EXPECT_FALSE(first.IsDone());
    engine.Step(0.1f);
    EXPECT_TRUE(second.IsDone());
    // The asset is loaded by now, so the callback runs inside `OnLoad`, without another step.
    auto atOnce = second.OnLoad([&](const Json&) { trace += "loaded "; });
    EXPECT_EQ(trace, "first40 loaded ");

    auto run = [&](float seconds) {
        // Rounding of the float sum can add a step, so the waits keep well away from the limits
        // they test.
        for (float t = 0; t < seconds; t += 0.1f) engine.Step(0.1f);
    };
    second.Dispose();
    // A second `Dispose` must not release the hold of `first`, which has to last through the next
    // three seconds.
    second.Dispose();
    run(3);
    first.Dispose();
    run(1.5f);
    {
        auto third = manager.GetAsset<Json>("chunk", 0);
        // 1.5 seconds is past the 0.5 of `first` but within the 2 of `second`, so the longer time
        // must count.
        EXPECT_TRUE(third.IsDone());
        run(3);
        EXPECT_EQ(manager.Count(), 1u);
    }
    run(2.5f);
    EXPECT_EQ(manager.Count(), 0u);

    auto hasty = manager.GetAsset<Json>("chunk", 0);
    EXPECT_EQ(hasty.LoadImmediate()["length"].AsInt(), 40);
    // The optional lets the handle be destroyed before loading ends, while its listener `never` is
    // still alive. "late" must stay out of the trace.
    auto unloaded = std::make_optional(manager.GetAsset<Chunk>("chunk", 1));
    auto never = unloaded->OnLoad([&](auto&) { trace += "late"; });
    unloaded.reset();
    run(0.5f);
    EXPECT_EQ(trace, "first40 loaded ");
}

TEST(TemplatePoolTest, ReusesHiddenObjects) {
    Engine engine;
    SceneObject& list = engine.scenes.Create("list");
    TemplatePool<Image> pool([&]() -> Image& { return list.AddChild("line").Add<Image>(); }, 2);
    EXPECT_EQ(list.Children().size(), 2u);
    Image& first = pool.GetFirstAvailable();
    EXPECT_EQ(&pool.GetFirstAvailable(), &first); // the same copy, as it is not shown yet
    first.GetObject().SetActive(true);
    Image& second = pool.GetFirstAvailable();
    second.GetObject().SetActive(true);
    // Both prepared copies are shown, so the pool has to make a third, which is expected to be
    // active already.
    Image& third = pool.GetFirstAvailable();
    EXPECT_TRUE(third.GetObject().ActiveSelf());
    pool.Release(second);
    EXPECT_THAT(pool.GetActiveTemplates(), ElementsAre(&first, &third));
    pool.ReleaseAll();
    EXPECT_TRUE(pool.GetActiveTemplates().empty());
}

TEST(UiExtensionsTest, HelpersFindTheCentreOfAnElementAndSetItsAlpha) {
    Engine engine;
    SceneObject& canvas = engine.scenes.Create("canvas");
    canvas.Add<Canvas>();
    Image& image = canvas.AddChild("image").Add<Image>();
    RectTransform& rectangle = image.Rectangle();
    rectangle.Anchors({0, 0}, {0, 0});
    rectangle.Pivot({0, 0});
    SetPositionAndSizeToRect(rectangle, {10, 20, 40, 60});
    // With the pivot at {0, 0} the position is the corner, and the centre lies half of 40 by 60
    // away: 20 and 30, times the canvas scale.
    Vector3 corner = rectangle.GetTransform().Position(), center = GetRectCenterPosition(rectangle);
    float scale = rectangle.GetTransform().LossyScale().x;
    EXPECT_FLOAT_EQ(center.x - corner.x, 20 * scale);
    EXPECT_FLOAT_EQ(center.y - corner.y, 30 * scale);
    SetAlpha(image, 0.5f);
    EXPECT_EQ(image.Color(), (Color{1, 1, 1, 0.5f}));
}

TEST(CameraRotationTest, StaysWithinItsVerticalRange) {
    Engine engine;
    auto& camera = engine.scenes.Create("camera").Add<CameraRotation>();
    auto turn = [&](Vector2 moved) {
        engine.input.MouseMove({}, moved);
        engine.Step(0.01f);
        return camera.GetTransform().EulerAngles();
    };
    // Without the right button, mouse movement must not turn the camera.
    EXPECT_EQ(turn({30, 30}).y, 0);
    engine.input.MouseButton(EMouseButton::Right, true);
    EXPECT_NEAR(turn({30, 0}).y, 30, 1e-3f);
    EXPECT_NEAR(turn({0, -500}).x, 85, 1e-3f);
}

TEST(AnimationKeysTest, MatchTheParametersOfThePlayersAnimator) {
    using namespace AnimationKeys;
    std::set<int> known;
    auto animator = Resources().Load("animators/player");
    for (auto& [name, value] : (*animator)["parameters"].Entries()) known.insert(Animator::Hash(name));
    // Comparing whole sets fails both for a key without a parameter and for a parameter without a
    // key.
    EXPECT_EQ(known, (std::set{X,     Y,          PushSpeed, Grounded,   Jump,    VerticalVelocity, IsMoving,
                               Sneak, Attack,     Aiming,    Carries,    UseTool, IsSwim,           SwimSpeed,
                               Dead,  ClimbSpeed, Climbing,  ClimbingOn, Knocked, FirstPerson}));
}

TEST(PlatformTest, TheEditorCountsAsAndroid) {
    // The type of the list is deduced from the first entry, so only that one spells out
    // `std::tuple`.
    for (auto [platform, isAndroid, isIPhone] : {std::tuple(EPlatform::WindowsEditor, true, false),
                                                 {EPlatform::Android, true, false},
                                                 {EPlatform::IPhonePlayer, false, true},
                                                 {EPlatform::LinuxPlayer, false, false}}) {
        DeviceInfo info;
        info.platform = platform;
        Device device(info);
        EXPECT_EQ(PlatformUtils::IsAndroid(device), isAndroid);
        EXPECT_EQ(PlatformUtils::IsIPhone(device), isIPhone);
    }
}

} // namespace
