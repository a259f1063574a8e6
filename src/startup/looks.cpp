/*
 * Prepares a running match for a picture: it waits for the match, places the player, turns the
 * clock back, changes the weather and lets the time pass. Then it takes the picture and replaces
 * its view with the wanted one, so the game's camera is not moved.
 */
#include "startup/looks.h"

#include "camera/world_picture.h"
#include "environment/environment_settings.h"
#include "environment/hour.h"
#include "environment/rain_service.h"
#include "model/game.h"
#include "player/player_services.h"
#include "startup/program.h"
#include "ui/menu/scene_loading_manager.h"
#include "world/layer_masks.h"

namespace {

Container* RunningMatch(Program& program) {
    auto* match = SceneContainer::Find(program.engine.scenes, SceneContexts::GAME_CONTEXT);
    bool isUp = match && match->GetContainer() && !program.Project().Resolve<ILoadingProgressHolder>().Value();
    return isUp ? match->GetContainer().get() : nullptr;
}

} // namespace

Picture TakeLook(Program& program, const Look& look, const Palette& palette, const Daylight& daylight, Water* water) {
    Engine& engine = program.engine;
    auto play = [&](int frames) {
        while (frames-- > 0) engine.Step(1 / 30.f);
    };
    // A scene without a match uses up all 1000 frames and is then shown as it is.
    for (int frame = 0; frame < 1000 && !RunningMatch(program); frame++) play(1);
    if (Container* match = RunningMatch(program)) {
        play(10);
        Vector3 way = (look.to - look.from).Normalized(), feet = look.from - way * 2;
        RaycastHit ground;
        // Without ground within 100 units below, the player stays at the height of the look.
        if (engine.physics.Raycast(feet, -Vector3::Up(), ground, 100, LayerMasks::Ground)) feet = ground.point;
        match->Resolve<IPlayerRespawnPointService>().SetPlayerPosition(feet);
        auto& rain = match->Resolve<IRainService>();
        const int seconds = rain.HasRain() != look.rains ? 60 : 2; // the weather changes slowly
        // With 60 game seconds to a real one, 60 seconds make 3600, so a look at 18.5 starts at
        // 17.5.
        const int passes = seconds * match->Resolve<IEnvironmentSettings>().RealSecondToGameSeconds();
        if (auto* world = match->Resolve<EnvironmentContext>().environmentEntity())
            SetHour(*world, look.hour - static_cast<float>(passes) / 3600);
        rain.CanStartRain(look.rains);
        rain.SetRainState(look.rains);
        play(seconds * 30);
    }
    Clearing clearing;
    Picture picture = TakePicture(engine, palette, daylight, &clearing);
    *water = clearing.water;
    picture.view.position = look.from;
    picture.view.rotation = Quaternion::LookRotation(look.to - look.from);
    // Leaves the user interface out of the picture.
    picture.canvas.clear();
    return picture;
}
