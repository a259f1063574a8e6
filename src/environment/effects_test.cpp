/*
 * Runs the effects around the player, such as grass, trees, stars, water and fog, in a real engine
 * and checks what they leave in particles, models and render settings. The fixture writes each
 * JSON text as a template and instantiates it, and Frames steps the engine. The effects do their
 * work during these steps, so a test changes something, lets frames pass and looks again. Several
 * effects do nothing until they have a target or a camera, and the tests check this as well.
 */
#include "engine/engine.h"
#include "engine/files/temporary_folder.h"
#include "environment/fog.h"
#include "environment/grass.h"
#include "environment/nearby_effects.h"
#include "environment/sky_stars.h"
#include "environment/water_effects.h"
#include "model/all_contexts.h"
#include "model/signals/items.h"
#include "world/player_camera_holder.h"

#include <gtest/gtest.h>

namespace {

class Follower final : public Component, public ITreeAnimationService {
public:
    Transform* target = nullptr;
    void SetTarget(Transform& player) override { target = &player; }
    FIELDS(Follower, )
};

struct Effects : testing::Test {
    // Declared before the engine, so it is destroyed later and the templates exist as long as the
    // engine does.
    TemporaryFolder folder;
    std::optional<Engine> engine;
    Contexts contexts;
    Transform* player = nullptr;

    Effects() {
        engine.emplace(folder.Path());
        player = &engine->scenes.Create("Player").GetTransform();
    }
    SceneObject& Make(std::string_view json) {
        // Shared by the tests of a run, so that no template name is used twice.
        static int number = 0;
        std::string name = "made" + std::to_string(number++);
        folder.Write("templates/" + name + ".json", json);
        return engine->scenes.Instantiate(name);
    }
    // With the default step, 50 frames make one second.
    void Frames(int count = 1, float seconds = 0.02f) {
        while (count-- > 0) engine->Step(seconds);
    }
};

// The ground spans -40 to 40 and the map has grass in its left half, so x = -20 is the middle of
// the grass and x = 25 is bare. The visible square of 20 begins at x = 15 there and does not reach
// the grass.
TEST_F(Effects, GrassGrowsAroundThePlayerAndComesBackUnchanged) {
    SceneObject& meadow = Make(R"({
        "GrassEngine": { "ground": ["Ground"], "visibleRectSize": 20, "grassSetting": {
            "grassDetailMap": ["g.", "g."], "amounts": { "g": [1] }, "layers": [{ "particleSystem": "Grass", "settings": { "density": 3 } }] } },
        "/Ground": { "BoxCollider": { "center": [0, -0.5, 0], "size": [80, 1, 80] } },
        "/Grass": { "ParticleSystem": { "playOnAwake": false, "still": true, "maxParticles": 10000 } } })");
    auto& grass = *meadow.Get<GrassEngine>();
    auto at = [&](const Vector3& place) {
        player->Position(place);
        Frames(60);
        std::vector<std::pair<float, float>> tufts;
        for (auto& tuft : meadow.GetInChildren<ParticleSystem>()->Particles()) {
            tufts.emplace_back(tuft.position.x, tuft.position.z);
            // The visible square reaches 10 to each side, and a tuft may stand up to 5 beyond it.
            EXPECT_LT(std::abs(tuft.position.x - place.x), 10 + 5.01f);
            EXPECT_LT(std::abs(tuft.position.z - place.z), 10 + 5.01f);
        }
        // The order of the particles may differ between two visits, but their places may not.
        std::ranges::sort(tufts);
        return tufts;
    };
    grass.Initialize();
    EXPECT_TRUE(at({-20, 0, 0}).empty()) << "grass grows without a player";
    grass.SetTarget(*player);
    auto first = at({-20, 0, 0});
    EXPECT_GT(first.size(), 200u);
    EXPECT_FALSE(at({-20, 0, 25}).empty());
    EXPECT_EQ(at({-20, 0, 0}), first);
    EXPECT_TRUE(at({25, 0, 0}).empty()) << "grass grows where the map has none";
}

TEST_F(Effects, GrassIsThereOnArrivalButNotInHouses) {
    SceneObject& meadow = Make(R"({
        "GrassEngine": { "ground": ["Ground"], "grassSetting": { "layers": [{ "particleSystem": "Grass", "settings": { "density": 3 } }] } },
        "/Ground": { "BoxCollider": { "center": [0, -0.5, 0], "size": [80, 1, 80] } },
        "/Roof": { "BoxCollider": { "center": [0, 3, 0], "size": [6, 0.2, 6] } },
        "/Grass": { "ParticleSystem": { "playOnAwake": false, "still": true, "maxParticles": 10000 } } })");
    auto& grass = *meadow.Get<GrassEngine>();
    grass.Initialize();
    grass.SetTarget(*player);
    player->Position({0, 0, 0});
    auto near = [&] {
        auto& tufts = meadow.GetInChildren<ParticleSystem>()->Particles();
        return std::ranges::count_if(tufts, [](auto& tuft) { return tuft.position.Magnitude() < 6; });
    };
    // A single frame has to be enough for the grass near the player. The rest of the meadow may
    // follow later.
    Frames(1);
    auto atOnce = near();
    EXPECT_GT(atOnce, 20);
    Frames(60);
    EXPECT_EQ(near(), atOnce) << "some grass near the player appears late";
    // A copy, since the particles change with the grass and later states are compared with this
    // one.
    auto tufts = meadow.GetInChildren<ParticleSystem>()->Particles();
    EXPECT_GT(tufts.size(), 1000u);
    for (auto& tuft : tufts)
        EXPECT_GT(std::max(std::abs(tuft.position.x), std::abs(tuft.position.z)), 3) << "grass grows in the house";
    Frames(60);
    EXPECT_EQ(meadow.GetInChildren<ParticleSystem>()->Particles().size(), tufts.size());

    SignalBus bus;
    auto built = bus.Declare<SignalPlaceObject>();
    grass.Construct(bus);
    // A floor of 2 by 2 around x = 5. It is 0.12 thick and centred on the surface of the ground,
    // so its top is just 0.06 above it.
    Make(R"({ "at": [5, 0, 0], "BoxCollider": { "size": [2, 0.12, 2] } })");
    bus.Fire(SignalPlaceObject{});
    Frames(5);
    auto isMown = [&] {
        auto& left = meadow.GetInChildren<ParticleSystem>()->Particles();
        return left.size() < tufts.size() && std::ranges::none_of(left, [](auto& tuft) {
                   return std::max(std::abs(tuft.position.x - 5), std::abs(tuft.position.z)) <= 1;
               });
    };
    EXPECT_TRUE(isMown()) << "grass grows through the floor";
    // The player goes 60 beyond the edge of the ground and returns. The grass that comes back must
    // still leave out the floor.
    player->Position({100, 0, 0});
    Frames(60);
    player->Position({0, 0, 0});
    Frames(60);
    EXPECT_TRUE(isMown()) << "grass comes back through the floor";
}

TEST_F(Effects, OnlyNearTreesSwayAndOnlyNearObjectsAreDrawn) {
    SceneObject& wood = Make(R"({
        "TreesAnimationBehaviour": {}, "RenderDisableBehaviour": {},
        "/Near": { "at": [3, 0, 0], "TreeCrownView": { "crowns": ["Crown"] }, "/Crown": {},
                   "MeshRenderableBehaviour": { "radius": 10 }, "Model": { "mesh": "box" } },
        "/Far": { "at": [90, 0, 0], "TreeCrownView": { "crowns": ["Crown"] }, "/Crown": {},
                  "MeshRenderableBehaviour": { "radius": 10 }, "Model": { "mesh": "box" } } })");
    // Returns whether the tree sways and whether it is drawn. Any rotation of the crown other than
    // the identity counts as swaying.
    auto look = [&](const char* tree) {
        SceneObject& object = *wood.Find(tree);
        return std::pair(object.Find("Crown")->GetTransform().LocalRotation() != Quaternion(),
                         object.Get<Model>()->IsActive());
    };
    Frames();
    EXPECT_EQ(look("Near"), std::pair(false, false));
    wood.Get<TreesAnimationBehaviour>()->SetTarget(*player);
    wood.Get<RenderDisableBehaviour>()->SetTarget(*player);
    Frames();
    EXPECT_EQ(look("Near"), std::pair(true, true));
    EXPECT_EQ(look("Far"), std::pair(false, false));
    player->Position({88, 0, 0});
    Frames();
    EXPECT_EQ(look("Far"), std::pair(true, true));
    // Only the drawing is checked, as a rotation left over from swaying would look the same as
    // swaying.
    EXPECT_FALSE(look("Near").second);
    // Made after the behaviours got their target, and 8 away from the player. It has 0.6 seconds
    // to be noticed.
    SceneObject& grown = Make(R"({ "at": [80, 0, 0], "TreeCrownView": { "crowns": ["Crown"] }, "/Crown": {} })");
    Frames(30);
    EXPECT_NE(grown.Find("Crown")->GetTransform().LocalRotation(), Quaternion()) << "a new tree stands still";
}

TEST_F(Effects, StarsMoveWithThePlayer) {
    SceneObject& sky = Make(
        R"({ "ParticleSystem": { "playOnAwake": false, "rate": 0 }, "SkyStarsBehaviour": { "starsCount": 50, "radius": 100 } })");
    auto& stars = *sky.Get<SkyStarsBehaviour>();
    // A reference, so the loop below sees the stars where the last frames have put them.
    auto& dome = sky.Get<ParticleSystem>()->Particles();
    player->Position({500, 10, 0});
    stars.SetTarget(*player);
    stars.RegenerateSky();
    Frames(2);
    // The jump is about 860 long, far more than the radius of 100, so stars left behind would fail
    // the distance check.
    player->Position({0, 0, 700});
    Frames(2);
    ASSERT_EQ(dome.size(), 50u);
    for (auto& star : dome) {
        EXPECT_GE(star.position.y, -0.1f);
        EXPECT_LT(Distance(star.position, player->Position()), 101);
    }
}

TEST_F(Effects, EffectsStartWhenThePlayerAppears) {
    auto &first = player->GetObject().Add<Follower>(), &second = player->GetObject().Add<Follower>(),
         &ended = player->GetObject().Add<Follower>();
    PlayerCameraHolder camera;
    // The service works with the engine's timers, so some frames must pass before each check.
    LocationEffectService effects(contexts.game(), camera, engine->timers);
    auto one = effects.SetTreeAnimation(first), two = effects.SetTreeAnimation(second); // only the newest one waits
    Frames(3);
    GameEntity& entity = contexts.game().CreateEntity();
    entity.isPlayer(true);
    entity.AddTransform(*player);
    Frames(3);
    EXPECT_FALSE(second.target) << "the effect began before the player had a view";
    GameEntity& floor = contexts.game().CreateEntity(); // from a save
    floor.AddPlace({});
    floor.AddParent(Uid{2});
    // A null view is enough, as what counts here is that the entity has a link.
    entity.AddLink(nullptr);
    Frames(3);
    EXPECT_FALSE(second.target) << "the effect began before the floor was in place";
    floor.AddLink(nullptr);
    Frames(3);
    EXPECT_EQ(second.target, player);
    EXPECT_FALSE(first.target);
    // The player and the floor are ready by now, so this effect could begin. End withdraws it
    // before a frame passes.
    effects.SetTreeAnimation(ended).End();
    Frames(3);
    EXPECT_FALSE(ended.target);
}

TEST_F(Effects, WaterIsVisibleFromAboveAndBelow) {
    SceneObject& lake = Make(R"({ "WaterDepthTextureGrab": {}, "Model": { "mesh": "plane" } })");
    SceneObject& pond = Make(R"({ "WaterDepthTextureGrab": {}, "Model": { "mesh": "plane" } })");
    PlayerCameraHolder holder;
    WaterDepthTextureGrabService service(engine->scenes, holder);
    auto shown = [&] { return std::pair(lake.Get<Model>()->IsActive(), pond.Get<Model>()->IsActive()); };
    EXPECT_FALSE(service.SwitchToMain()) << "there is no camera";
    EXPECT_EQ(shown(), std::pair(false, false));
    SceneObject& eye = Make(R"({ "Camera": {}, "UnderWaterPostProcessing": {} })");
    holder.SetCamera(*eye.Get<Camera>());
    service.SwitchTo(*pond.Get<WaterDepthTextureGrab>());
    EXPECT_EQ(shown(), std::pair(false, true));
    // The main water is the lake here, which was made first.
    EXPECT_TRUE(service.SwitchToMain());
    EXPECT_EQ(shown(), std::pair(true, false));

    UnderWaterPostProcessingSettings settings;
    settings.underWaterMaterial.emplace();
    settings.waterPlaneTransform = lake.GetTransform();
    eye.Get<UnderWaterPostProcessing>()->SetSettings(&settings);
    struct {
        float height, share;
    } cases[] = {{2, 0}, {-2, 1}, {0, 0.5f}};
    for (auto& c : cases) {
        eye.GetTransform().Position({0, c.height, 0});
        Frames();
        auto& line = engine->render.water;
        EXPECT_GT(line.color.a, 0);
        // The middle of the water line gives the share of the picture that is under water. Seen
        // from 2 above or below the surface, the line may lie outside the picture, so it is
        // clamped to 0 or 1; at the surface it runs through the middle, at 0.5.
        EXPECT_NEAR(std::clamp((line.from.y + line.to.y) / 2, 0.f, 1.f), c.share, 0.01f) << c.height;
    }
    engine->scenes.Clear(); // the lake is gone, and with it the colour of the water
    EXPECT_EQ(engine->render.water.color.a, 0);
}

TEST_F(Effects, OneFogFadesIntoAnother) {
    FogService service(engine->scenes);
    FogSettings haze, mist;
    mist.materialSettings.depthStrength = 5;
    mist.distanceSettings = {11, 90};
    mist.topPosition = {0, 100, 0};
    // ConfigureCameraFogSettingsSystem tries again for as long as it gets this false.
    EXPECT_FALSE(service.SetFog(haze)) << "there is no camera";
    auto& fog = *Make(R"({ "Camera": {}, "CameraFogPostEffect": {} })").Get<CameraFogPostEffect>();
    auto& seen = engine->render.fog;
    EXPECT_EQ(seen.strength, 0) << "there is fog without settings";
    EXPECT_TRUE(service.SetFog(haze));
    // Fades to `mist` within one second and adds 10 to its height, so the top ends at 100 + 10 =
    // 110.
    auto change = CameraFogServiceExtensions::DoSettings(engine->tweens, fog, mist, {0, 10, 0}, 1);
    // After 0.6 seconds the fade is still under way. The next 30 frames bring the time to 1.2
    // seconds, past its end.
    Frames(30);
    EXPECT_GT(seen.top, 60);
    EXPECT_LT(seen.top, 110);
    Frames(30);
    EXPECT_NEAR(seen.top, 110, 1e-3f);
    EXPECT_NEAR(seen.strength, 5, 1e-3f);
    EXPECT_NEAR(seen.edge, 90, 1e-3f);
    service.SetEnabled(false);
    EXPECT_EQ(seen.strength, 0);
}

} // namespace
