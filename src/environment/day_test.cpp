/*
 * Draws a sample clearing under the sky that the game's systems compute, and measures the pictures
 * instead of comparing them with stored ones. The fixture builds a world with sun, clouds, fog and
 * a player. At sets the time, lets frames pass, draws and reduces the picture to a few numbers,
 * which the first test compares; the second counts raindrops instead. Time and weather carry over
 * from one step of a test to the next, so the order of the steps matters.
 */
#include "camera/world_picture.h"
#include "engine/container/named_services.h"
#include "engine/display/display.h"
#include "engine/display/sample_picture.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "engine/render/particle_system.h"
#include "engine/scene/camera.h"
#include "environment/environment_settings.h"
#include "environment/fog.h"
#include "environment/location_effects.h"
#include "environment/rain_service.h"
#include "model/environment.h"
#include "model/records/temperature.h"
#include "model/tables/tables.h"
#include "world/fake_location.h"
#include "world/linkable_view.h"
#include "world/location_parts.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

/// A clearing under the game's real sky.
struct Day : testing::Test {
    // Declared first, as `art` and `daylight` are built from its resources.
    WorldHarness game{{"sun.cpp", "EnvironmentInitializeSystem", "TimeOfDaySystem"}};
    FakeLocationHolder location;
    Art art{game.engine.resources};
    Daylight daylight{game.engine.resources};
    std::optional<Display> display;
    FogSettings haze;
    bool large = std::getenv("PICTURES");

    Day() {
        Container& container = *game.container;
        container.Bind<ILocationViewHolder>().FromInstance(location);
        container.Bind<RenderSettings>().FromInstance(game.engine.render);
        container.BindInterfacesTo<EngineRandomProvider>().AsSingle();
        Tables::Bind<IEnvironmentSettings>(container);
        Tables::Bind<IWeatherBase>(container);
        Tables::Bind<ITimeOfDayBase>(container);
        BindServices(container, {"RainService", "SkyStarsHolder", "CloudsInitializeSystem", "CloudsMovementSystem",
                                 "CloudsColorSystem"});

        SceneObject& eye = game.engine.scenes.Create("Camera");
        eye.GetTransform().Place({-3.7f, 2.7f, -6.2f}, Quaternion::Euler(8, 21, 0));
        Camera& camera = eye.Add<Camera>();
        camera.fieldOfView = 58;
        camera.farDistance = 400;
        eye.Add<CameraFogPostEffect>().SetFog(&haze);
        // The systems must have run before the next lines can look up the entities of the sun and
        // the clouds.
        game.Frames();
        Show("world/sun", *game.game.sunEntity());
        Show("world/clouds", *game.game.GetGroup(GameMatcher::Clouds()).GetSingleEntity());
        GameEntity& player = game.game.CreateEntity();
        player.isPlayer(true);
        player.AddPosition({-1, 0, 0});
    }
    // The display is made here and not in the constructor, because GTEST_SKIP in SetUp keeps the
    // test body from running.
    void SetUp() override {
        try {
            display.emplace(art,
                            DisplayOptions{.width = large ? 1280 : 480, .height = large ? 720 : 270, .window = false});
        } catch (const std::runtime_error& error) {
            GTEST_SKIP() << error.what();
        }
    }
    void Show(const char* prefab, GameEntity& entity) {
        auto& view = *game.engine.scenes.Instantiate(prefab).Get<LinkableView>();
        view.Link(entity, game.game);
        entity.AddLink(view);
    }

    struct Look {
        float light, blue; // of the whole picture: brightness from 0 to 1; how much more blue than red
        float contrast;    // between its lightest and darkest parts
    };
    /// With PICTURES=folder, the picture is saved there.
    Look At(const char* name, float hour) {
        game.contexts.environment().environmentEntity()->ReplaceTimeTotalSeconds(static_cast<int>(hour * 3600));
        // 15 seconds pass, so that sky and light can follow the new time.
        game.Frames(60, 0.25f);
        SamplePicture clearing{art, daylight};
        clearing.AddClearing(30);
        Picture picture = TakePicture(game.engine, art.palette, daylight);
        // The picture keeps what was taken from the engine, except for the instances, which are
        // those of the clearing.
        picture.instances = clearing.picture.instances;
        display->Draw(picture);
        if (large) display->SavePng(std::filesystem::path(std::getenv("PICTURES")) / (std::string(name) + ".png"));

        Pixels pixels = display->Read();
        double red = 0, green = 0, blue = 0;
        std::vector<int> lights;
        for (auto& p : pixels.data) {
            red += p[0];
            green += p[1];
            blue += p[2];
            lights.push_back(p[0] + p[1] + p[2]);
        }
        double all = 255. * static_cast<double>(pixels.data.size());
        std::ranges::sort(lights);
        // A picture filled with (0, 51, 102) has light 153 / 765 = 0.2 and blue 102 / 255 = 0.4.
        // The contrast leaves out the darkest and the lightest tenth, so a few stray pixels change
        // little: of 1000 sorted sums it compares those at 900 and 100.
        return {static_cast<float>((red + green + blue) / (3 * all)), static_cast<float>((blue - red) / all),
                static_cast<float>(lights[lights.size() * 9 / 10] - lights[lights.size() / 10]) / 765};
    }
};

TEST_F(Day, LightAndColoursChangeWithTheHour) {
    Look dawn = At("dawn", 6.4f), noon = At("noon", 13), dusk = At("evening", 19.6f);
    if (large) {
        At("late", 20.2f);
        At("later", 20.6f);
    }
    // Hour 25 is one o'clock on the next day. The later calls use 37 and 56, so the time in this
    // test never runs backwards.
    Look night = At("midnight", 24 + 1);
    EXPECT_GT(noon.light, dawn.light);
    EXPECT_GT(noon.light, dusk.light);
    EXPECT_GT(dusk.light, night.light * 1.4f);
    EXPECT_GT(night.light, 0.07f) << "too dark to play";
    EXPECT_GT(noon.blue, dusk.blue);

    game.container->Resolve<IRainService>().SetRainState(true);
    game.Frames(60, 1); // until the clouds have gathered
    // The same hour as noon, one day later, so that the weather makes the difference.
    Look rain = At("rain", 24 + 13);
    EXPECT_LT(rain.light, noon.light * 0.9f);
    game.container->Resolve<IRainService>().SetRainState(false);

    FogSettings mist;
    mist.materialSettings.depthStrength = 7;
    mist.distanceSettings = {10, 90};
    mist.topPosition = {0, 110, 0};
    FogService(game.engine.scenes).SetFog(mist);
    Look fog = At("fog", 48 + 8);
    // Fog draws light and dark parts towards one colour, so it shows in the contrast rather than
    // in the brightness.
    EXPECT_LT(fog.contrast, noon.contrast * 0.8f);
}

TEST_F(Day, RainStaysOutsideHouses) {
    SceneObject& roof = game.engine.scenes.Create("Roof");
    roof.GetTransform().Position({-1, 3, 0});
    // The roof reaches 3 to each side of x = -1, z = 0, and the count below measures from there: a
    // drop at x = 1.5 is 2.5 away and inside, one at x = 3 is 4 away and outside.
    roof.Add<BoxCollider>().Size({6, 0.2f, 6});
    game.container->Resolve<IRainService>().SetRainState(true);
    game.Frames(60, 1);
    game.Frames(60, 1 / 30.f);
    int inside = 0, outside = 0;
    for (ParticleSystem* rain : game.engine.scenes.FindAll<ParticleSystem>())
        for (const Particle& drop : rain->Particles())
            if (drop.position.y - drop.size / 2 < 2.8f)
                (std::max(std::abs(drop.position.x + 1), std::abs(drop.position.z)) < 3 ? inside : outside)++;
    EXPECT_EQ(inside, 0);
    // Without this, the check above would also pass if no rain fell at all.
    EXPECT_GT(outside, 20);
}

} // namespace
