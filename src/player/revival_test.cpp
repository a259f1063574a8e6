/*
 * Tests how the player dies, where they reappear and how they get up. Death runs through a system
 * harness, frame by frame, while the other tests resolve one service from a container over shared
 * contexts. Small fakes record what the code asks of its neighbours. The steps of the respawn test
 * build on the places added before them, so their order matters.
 */
#include "player/player_services.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/system_harness.h"
#include "player/player_settings.h"
#include "vitals/buff_services.h"

#include <gtest/gtest.h>

namespace {

// Counts the calls, so that a test can tell one call from none or several.
struct LettingGo final : ILettingGoService {
    int times = 0;
    void LetGo() override { times++; }
};

struct DeathCase {
    const char* what;
    bool isKnocked;
    float health, activeMaxHealth;
    bool dies;
};

TEST(PlayerDeath, AKnockedDownPlayerDiesWhenTheMaximumHealthIsGone) {
    // The values lie on both sides of the 0.01 below which health counts as zero. Each case gets a
    // harness of its own, so no death carries over.
    for (auto& [what, isKnocked, health, maximum, dies] :
         {DeathCase{"wounded", false, 0.02f, 100, false}, DeathCase{"bled out", false, 0.005f, 100, true},
          DeathCase{"down", true, 0, 50, false}, DeathCase{"finished", true, 0, 0.005f, true}}) {
        LettingGo everything;
        SystemHarness game({"PlayerDeathSystem"});
        game.container->Bind<ILettingGoService>().FromInstance(everything);
        GameEntity& player = game.contexts.game().CreateEntity();
        player.isPlayer(true);
        player.isPlayerKnocked(isKnocked);
        // Runs frames while there is no attribute entity yet, so the death system has nothing to
        // judge.
        game.Frames();

        AttributeEntity& body = game.contexts.attribute().CreateEntity();
        body.isPlayer(true);
        body.AddActiveMaxHealth(maximum);
        body.AddHealth(health);
        game.Frames();
        EXPECT_EQ(player.isPlayerDead(), dies) << what;
        EXPECT_EQ(player.isPlayerKnocked(), isKnocked && !dies) << what;
        // The flag converts to 1 or 0: a death lets go exactly once, and survival not at all.
        EXPECT_EQ(everything.times, dies) << what;
    }
}

struct Revival : testing::Test {
    // Declared before the player, who is created in it.
    Contexts contexts;
    GameEntity& player = contexts.game().CreateEntity();
    std::shared_ptr<Container> container = std::make_shared<Container>("test");

    Revival() {
        BindContexts(*container, contexts);
        player.isPlayer(true);
        // The same uid ties the player to the attribute entity in the test of the taps.
        player.AddUid(Uid{1});
        player.AddPosition({10, 0, 0});
    }
    GameEntity& Place(std::vector<Vector3> at) {
        GameEntity& place = contexts.game().CreateEntity();
        place.AddPlayerRespawnPoints(std::move(at));
        return place;
    }
};

TEST_F(Revival, ThePlayerComesBackAtTheNearestPoint) {
    BindService(*container, "PlayerRespawnPointService").AsSingle();
    auto& points = container->Resolve<IPlayerRespawnPointService>();
    LogCapture log;
    points.MovePlayerToClosestRespawnPoint();
    points.MovePlayerToDefaultRespawnPoint();
    EXPECT_EQ(player.position(), (Vector3{10, 0, 0})); // there is no place to be revived at
    // One error from each of the two calls.
    EXPECT_EQ(log.Errors().size(), 2u);

    GameEntity& train = Place({{11, 0, 0}}); // used if the location has no place of its own
    // The train has no dolly path component so far and therefore counts as present.
    train.isLocomotive(true);
    points.MovePlayerToDefaultRespawnPoint();
    EXPECT_EQ(player.position(), (Vector3{11, 0, 0}));
    player.ReplacePosition({10, 0, 0});

    // Seen from 10, these points are 10 and 3 away, those of the next place 3 and 89. The train at
    // 11 is 1 away and still wins.
    Place({{0, 0, 0}, {13, 0, 0}});
    Place({{7, 0, 0}, {99, 0, 0}});
    points.MovePlayerToClosestRespawnPoint();
    EXPECT_EQ(player.position(), (Vector3{11, 0, 0}));
    player.ReplacePosition({10, 0, 0});
    // The component now exists but holds an empty path, which takes the train out of the choice.
    // That leaves 13 and 7, both 3 away.
    train.AddDollyPath({}); // the train is not here
    points.MovePlayerToClosestRespawnPoint();
    EXPECT_EQ(player.position(), (Vector3{13, 0, 0})); // the first of two at the same distance
    // Ignores the distance: the player stands at 13 but goes to the first point of the first
    // place.
    points.MovePlayerToDefaultRespawnPoint();
    EXPECT_EQ(player.position(), (Vector3{0, 0, 0}));
}

TEST_F(Revival, EnoughTapsGetThePlayerUp) {
    struct Settings final : ISecondBreathSettingsBase {
        ::SecondBreathSettings clicks{6};
        ::HealthInvulnerabilityBuff buff{"Second breath", 0, 3};
        ::PushOutSettings push;
        // The leading colons are needed because inside this struct the plain name means the method
        // and not the type.
        const ::SecondBreathSettings& SecondBreathSettings() const override { return clicks; }
        const ::HealthInvulnerabilityBuff& HealthInvulnerabilityBuff() const override { return buff; }
        const ::PushOutSettings& PushOutSettings() const override { return push; }
    } settings;
    // One object serves as both the buff service and the factory, so the test sees the whole path
    // from the request to the finished buff.
    struct Buffs final : IApplyOrRemoveBuffService, IChangeHealthBuffFactory {
        std::string applied;
        void TryApplyBuff(Uid owner, const std::string& name,
                          const std::function<std::shared_ptr<BuffModel>()>& create) override {
            // Calls the function at once, while the variables it refers to still exist. The cast
            // makes the text read 3 and not 3.000000.
            applied = name + " of " + std::to_string(owner.value) + " for " +
                      std::to_string(static_cast<int>(create()->DurationS));
        }
        void TryRemoveBuff(Uid, const std::string&) override {}
        std::shared_ptr<BuffModel> Create(Uid, const std::string& name, float, float duration,
                                          std::function<void(Uid)>) override {
            return std::make_shared<BuffModel>(name, duration);
        }
    } buffs;
    AttributeEntity& body = contexts.attribute().CreateEntity();
    body.AddUid(Uid{1});
    // Health 0 and stamina 3 are far from their active maxima of 40 and 80, so the refill shows
    // clearly.
    body.AddHealth(0);
    body.AddActiveMaxHealth(40);
    body.AddStamina(3);
    body.AddActiveMaxStamina(80);
    player.isPlayerKnocked(true);

    container->Bind<ISecondBreathSettingsBase>().FromInstance(settings);
    container->Bind<IApplyOrRemoveBuffService>().FromInstance(buffs);
    container->Bind<IChangeHealthBuffFactory>().FromInstance(buffs);
    BindService(*container, "PlayerSecondBreathService").AsSingle();
    auto& breath = container->Resolve<IPlayerSecondBreathService>();
    // Passes the totals 1 to 5, one short of the 6 in the settings.
    for (int i = 0; i < 5; i++) breath.ClicksOnButton(breath.ClicksOnButton() + 1);
    EXPECT_TRUE(player.isPlayerKnocked());
    breath.ClicksOnButton(breath.ClicksOnButton() + 1);
    EXPECT_FALSE(player.isPlayerKnocked());
    EXPECT_EQ(body.health(), 40);
    EXPECT_EQ(body.stamina(), 80);
    // The 1 is the uid of the player and the 3 is the duration from the settings.
    EXPECT_EQ(buffs.applied, "Second breath of 1 for 3");
}

} // namespace
