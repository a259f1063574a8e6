/*
 * Checks sneaking and noises with small sets of systems instead of the whole game. The tests bind
 * simple settings first, then change entities or call the noise service, let frames pass and look
 * at the outcome. For sneaking that is the player's speed and a recording button; for noises it is
 * what a listener at some point can hear and how many entities are left. Time passes just through
 * the frames, so durations are exact to about one frame.
 */
#include "enemies/noises.h"
#include "engine/container/named_services.h"
#include "model/action.h"
#include "model/components/noise.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/noise.h"
#include "model/records/noise_vo.h"
#include "model/records/player_parameters.h"
#include "model/screen/player_controls.h"
#include "model/system_harness.h"

#include <gtest/gtest.h>

namespace {

// Of these values the test of sneaking depends on the two speeds: sneaking is a quarter as fast.
// The bonus and the penalty belong to `RecalculateStealthSystem`, which that test does not list.
struct Parameters final : IPlayerGameParameters {
    float Speed() const override { return 4; }
    float StealthSpeed() const override { return 1; }
    float JumpForce() const override { return 0; }
    float JumpSpeed() const override { return 0; }
    float GravityDivider() const override { return 1; }
    float StealthBonusInStealthMode() const override { return 0; }
    float StealthPenaltyIfOverloaded() const override { return 0; }
    float AimTime() const override { return 0; }
};

// Remembers what the systems told the button last.
struct Button final : IStealthModeController {
    bool isOn = false, isEnabled = true;
    void SetStealthMode(bool on) override { isOn = on; }
    void SetStealthButtonState(bool enabled) override { isEnabled = enabled; }
};

TEST(Stealth, LastsAsLongAsThePlayerIsOnTheGround) {
    SystemHarness game({"SwitchStealthModeSystem", "UpdateStealthSystem", "StealthSpeedSystem", "SetStealthUiSystem"});
    Parameters parameters;
    Button button;
    game.container->Bind<IPlayerGameParameters>().FromInstance(parameters);
    game.container->Bind<IStealthModeController>().FromInstance(button);
    game.Frames();
    GameEntity& player = game.contexts.game().CreateEntity();
    player.isPlayer(true);
    player.isCharacterGrounded(true);
    player.AddSpeed(6); // 50% faster, by a buff
    game.Frames();

    auto press = [&] {
        game.contexts.input().isStealthModePressed(true);
        game.Frames();
    };
    press();
    EXPECT_TRUE(player.isStealthMode() && button.isOn);
    // 6 / 4 * 1: the 50% of the buff also apply to the sneaking speed of 1.
    EXPECT_FLOAT_EQ(player.speed(), 1.5f);
    press();
    EXPECT_FALSE(player.isStealthMode() || button.isOn);
    // 1.5 / 1 * 4 gives back the speed from before, with nothing lost on the way.
    EXPECT_FLOAT_EQ(player.speed(), 6);
    press();
    // Nobody presses the button this time: losing the ground must end sneaking, disable the button
    // and restore the speed.
    player.isCharacterGrounded(false); // in a jump
    game.Frames();
    EXPECT_FALSE(player.isStealthMode() || button.isEnabled);
    EXPECT_FLOAT_EQ(player.speed(), 6);
    player.isCharacterGrounded(true);
    game.Frames();
    EXPECT_TRUE(button.isEnabled);
}

struct NoiseSettings final : INoiseSettingsBase {
    // After the type come the radius and the seconds that the noise lasts.
    std::map<ENoiseType, NoiseVo> noises{{ENoiseType::PlayerRun, {ENoiseType::PlayerRun, 5, 0.3f}},
                                         {ENoiseType::GunShot, {ENoiseType::GunShot, 30, 1}},
                                         {ENoiseType::Radio, {ENoiseType::Radio, 12, 2}}};
    // A type that is not in the map throws, so tests can use just these three.
    const NoiseVo& GetNoise(ENoiseType type) const override { return noises.at(type); }
    void ApplyPatch(const IPatch*) override {}
};

struct Noises : testing::Test {
    SystemHarness game{
        {"EngineTimeProvider", "BodyTime", "PlayerMoveNoiseSystem", "NoiseCountdownSystem", "OnNoiseEmitsNoiseSystem"}};
    NoiseSettings settings;

    Noises() {
        // The services get the clock and the loop of the harness, so that the length of the frames
        // below decides when noises end.
        game.container->Bind<Clock>().FromInstance(game.clock);
        game.container->Bind<FrameLoop>().FromInstance(game.loop);
        game.container->Bind<INoiseSettingsBase>().FromInstance(settings);
        BindService(*game.container, "NoiseService").AsSingle();
        game.Frames();
    }
    INoiseService& Service() { return game.container->Resolve<INoiseService>(); }
};

TEST_F(Noises, TheSmallestNoiseInRangeIsHeard) {
    Service().CreateNoise({0, 0, 0}, ENoiseType::GunShot);
    Service().CreateNoise({10, 0, 0}, ENoiseType::PlayerRun);
    auto heard = [&](float x, float hearing) {
        GameEntity* noise = Service().GetNoiseInRange({x, 0, 0}, hearing);
        return noise ? noise->noise().Radius() : 0;
    };
    // The radius and the hearing distance add up. The run is 6 away and reaches 5 + 1, so it just
    // counts; the shot is 4 away and counts too, but its radius is larger.
    EXPECT_EQ(heard(4, 1), 5);
    // Now the run is 7 away, beyond its 6, and only the shot is left.
    EXPECT_EQ(heard(3, 1), 30);
    // The shot is 50 away and reaches 30 + 19 = 49, the run is 40 away and reaches 24, so there is
    // no noise and the radius is given as 0.
    EXPECT_EQ(heard(50, 19), 0);
}

TEST_F(Noises, EndAfterTheirTimeOrWithTheirSource) {
    GameEntity& radio = game.contexts.game().CreateEntity();
    radio.AddPosition({});
    radio.AddNoiseSource(ENoiseType::Radio);
    game.Frames();
    Service().CreateNoiseOnSource(radio);
    Service().CreateNoise({}, ENoiseType::GunShot);
    game.Frames(1, 0.1f);
    EXPECT_TRUE(radio.isEmitsNoise());
    // The shot has an entity of its own, whereas the noise of the radio is kept on the radio,
    // which makes two in all.
    EXPECT_EQ(game.contexts.game().Count(), 2);
    game.Frames(10, 0.1f);
    EXPECT_EQ(game.contexts.game().Count(), 1); // the noise of the shot is over
    // 2.1 s have passed after these frames, just more than the 2 s of the radio. It loses its
    // noise but must itself remain.
    game.Frames(10, 0.1f);
    EXPECT_FALSE(radio.isEmitsNoise() || radio.hasNoise());
    EXPECT_TRUE(radio.Exists());
    Service().CreateNoiseOnSource(radio);
    // The noise still runs at this moment, so the systems have to cope with a source that
    // disappears under them.
    radio.Destroy(); // with its location
    EXPECT_NO_THROW(game.Frames());
}

TEST_F(Noises, ComeFromARunningPlayer) {
    GameEntity& player = game.contexts.game().CreateEntity();
    player.isPlayer(true);
    player.AddPosition({1, 2, 3});
    player.AddVelocity({0, 0, 0});
    auto heard = [&] {
        // 0.7 s are enough for one step, and longer than the 0.3 s of an earlier noise, so the
        // last check cannot hear an old one.
        game.Frames(7, 0.1f); // steps make a noise every 0.6 s
        return Service().GetNoiseInRange({1, 2, 3}, 0) != nullptr;
    };
    EXPECT_FALSE(heard());
    // The velocity is written in place, in the same way as `PlayerSwimFixedSystem` does it.
    Silently(player.velocity()) = {0, 0, 0.1f};
    EXPECT_TRUE(heard());
    // The velocity stays the same, so the silence can only come from sneaking.
    player.isStealthMode(true);
    EXPECT_FALSE(heard());
}

} // namespace
