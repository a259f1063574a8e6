// Life in the shipped locations: footsteps, radios, weather, and enemies that wander.

#include "building/furniture_view.h"
#include "engine/audio/sound_player.h"
#include "environment/nearby_effects.h"
#include "environment/rain_service.h"
#include "environment/sky_stars.h"
#include "items/container_actions.h"
#include "model/buff.h"
#include "model/buff_action.h"
#include "model/components/burning_buff.h"
#include "model/components/standard.h"
#include "model/components/temperature.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/contexts.h"
#include "model/craft_station.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "places/blockages.h"
#include "scenarios/harness/match_play.h"
#include "ui/hud/interact_info_views.h"
#include "ui/hud/vital_panels.h"
#include "ui/places/obstacles.h"
#include "vitals/buff_commands.h"
#include "vitals/buff_view.h"
#include "world/game_extensions.h"

#include <gmock/gmock.h>

namespace {

// Arrive() loads a place and starts to listen. From then on, `heard_` collects the name and volume
// of each sound as it starts. Tests clear the list to limit it to what follows, ask Heard() about
// sounds that have started, and ask Sounds() about those playing right now.
class LifeScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
    void Arrive(const std::string& place) {
        Load(place);
        DestroyZombies();
        ears_ = Game().engine.audio.OnPlay([this](const AudioSource&, const AudioClip& clip, float volume) {
            heard_.emplace_back(clip.name, volume);
        });
    }
    /// Returns the volume of the loudest sound in `heard_` whose name begins with `name`, or 0.
    float Heard(std::string_view name) {
        // A sound that was played at volume 0 gives the same result as one that was not played,
        // which suits the checks for silence.
        float loudest = 0;
        for (auto& [clip, volume] : heard_)
            if (clip.starts_with(name)) loudest = std::max(loudest, volume);
        return loudest;
    }
    // Unlike Heard(), this needs the full name and looks at the sources themselves, so it also
    // finds loops that began before the test was listening.
    bool Sounds(std::string_view name) {
        return std::ranges::any_of(InScenes().FindAll<AudioSource>(),
                                   [&](auto* source) { return source->clip.name == name && source->IsPlaying(); });
    }
    /// Returns the ground that the first footstep sounds like.
    std::string StepsAt(const Vector3& place) {
        SetPlayerPosition(place);
        Pause(0.3f);
        // Cleared only after the player has been moved and has settled, so a sound from the
        // landing is not taken for a footstep.
        heard_.clear();
        FakeMoveForward();
        Pause(0.8f);
        FakeMoveStop();
        // Cuts the ground out of the clip's name. In "Step/Wood:5", the colon is at position 9, so
        // 4 characters are taken from position 5 on, which gives "Wood".
        for (auto& [clip, volume] : heard_)
            if (clip.starts_with("Step/")) return clip.substr(5, clip.find(':') - 5);
        return "nothing";
    }
    GameEntity& Source(ENoiseType type) {
        for (auto* view : InScenes().FindAll<NoiseSourceView>())
            if (view->noiseType == type) return *view->LinkedEntity();
        Fail("There is no " + NameOf(type));
    }
    // Counts all matching events since the start of the game, so a test has to compare with an
    // earlier count. `way` is the name of the parameter that holds the zone's title, "enter" or
    // "exit".
    int Zones(std::string_view way, const std::string& title) {
        int count = 0;
        for (auto& [name, parameters] : Game().platform.analytics.events)
            if (name == "zone" && parameters.Find(way) && parameters.Find(way)->AsText() == title) count++;
        return count;
    }

    std::vector<std::pair<std::string, float>> heard_;

private:
    // Declared after `heard_` and therefore destroyed before it, as its callback writes to that
    // list.
    Subscription ears_;
};

TEST_F(LifeScenario, FootstepsDependOnTheGround) {
    Arrive("FishermanVillage");
    LookAt(Player().position() + Vector3{5, 1.6f, 0});
    struct {
        const char* ground;
        Vector3 place;
    } cases[] = {{"Ground", {-8, 0.1f, 0}},      {"Wood", {34, 0.3f, 0}},      {"Sand", {23.4f, 0, -30}},
                 {"Stone", {-21.4f, 1.4f, -14}}, {"Wood", {3.4f, 0.2f, 8.4f}}, {"Water", {25.4f, -0.4f, -40}},
                 {"Wood", {29.4f, 0.5f, 19.4f}}, {"Wood", {-25.1f, 1.5f, -20}}}; // the cutter and the carriage
    for (auto& [ground, place] : cases) EXPECT_EQ(StepsAt(place), ground) << place.x << " " << place.z;
}

/// Enemies have their own variations of the sounds.
TEST_F(LifeScenario, EnemyFootstepsOnThePierSoundLikeWood) {
    Arrive("FishermanVillage");
    SetPlayerPosition({30, 0.3f, 0});
    // The enemy gets the player as its target right away, so it walks along the pier without
    // having to notice anyone first.
    GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, {35, 0.15f, 0}).AddTarget(Player().uid());
    WaitUntil(
        [&] {
            // Only the variations 5 to 7 count, so the name of the clip tells the enemy's steps
            // from other steps on wood.
            return std::ranges::any_of(std::array{5, 6, 7},
                                       [&](int i) { return Heard(Format("Step/Wood:{0}", i)) > 0; });
        },
        10, "steps on the pier");
}

TEST_F(LifeScenario, ARadioCanBeSwitchedOnAndDrawsEnemies) {
    Arrive("FishermanVillage");
    GameEntity& radio = Source(ENoiseType::Radio);
    Vector3 shelf = GameEntityExtensions::GetPosition(radio);
    // The position follows the radio in x and z, but the height is fixed near the floor, since the
    // radio stands on a shelf.
    SetPlayerPosition({shelf.x, 0.1f, shelf.z - 1.6f});
    LookAt(shelf + Vector3{0, 0.2f, 0});
    Pause(1);
    Picture("radio");
    Interact();
    Pause(0.5f);
    EXPECT_TRUE(radio.hasNoise());
    EXPECT_GT(Heard("World/Radio"), 0);
    // The enemy appears only once the radio is playing, so its destination can be compared with
    // the source of the noise.
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, {11, 0, 16});
    Pause(4);
    // This must stop the test on failure, because the next line reads the position and needs it to
    // exist.
    ASSERT_TRUE(enemy.hasAiDesiredPosition());
    EXPECT_LT(Distance(enemy.aiDesiredPosition(), shelf), 3);
    Interact();
    Pause(0.5f);
    // The noise that enemies react to and the sound that the player hears are separate, so both
    // are checked after switching off.
    EXPECT_FALSE(radio.hasNoise());
    EXPECT_FALSE(InScenes().FindObject("Radio")->Get<AudioSource>()->IsPlaying());
}

/// An object in another location that makes a noise.
struct NoisyThing {
    const char* place;
    ENoiseType type;
    const char* sound;
    Vector3 before; // where to stand, relative to the object
};
class NoisyThings : public LifeScenario, public testing::WithParamInterface<NoisyThing> {};

TEST_P(NoisyThings, EachNoiseSourceCanBeSwitchedOn) {
    auto& [place, type, sound, before] = GetParam();
    Arrive(place);
    GameEntity& source = Source(type);
    Vector3 at = GameEntityExtensions::GetPosition(source);
    SetPlayerPosition(at + before);
    LookAt(at + Vector3{0, 0.9f, 0});
    Pause(1);
    heard_.clear();
    // A reference, not a copy: the same variable shows the new text after the interaction.
    const std::string& word = InScenes().FindFirst<InteractLinkableButton>()->TextInteract->Value();
    EXPECT_EQ(word, "Switch on");
    Interact();
    Pause(0.5f);
    Picture(NameOf(type));
    EXPECT_EQ(word, "Switch off");
    EXPECT_TRUE(source.hasNoise());
    EXPECT_GT(Heard(sound), 0);
}
// The place serves as the name of the test. Such names must be unique within a suite, so a second
// object in the same place would need another name.
INSTANTIATE_TEST_SUITE_P(Life, NoisyThings,
                         testing::Values(NoisyThing{"Station", ENoiseType::CarAlarm, "World/CarAlarm", {0, 0.1f, -2}},
                                         NoisyThing{
                                             "SheriffShelter", ENoiseType::TV, "World/Television", {-1.6f, 0.1f, 0}}),
                         [](auto& info) { return std::string(info.param.place); });

TEST_F(LifeScenario, ZonesReportWhenThePlayerEntersOrLeaves) {
    Arrive("FishermanVillage");
    SetPlayerPosition({-12, 0.1f, 0});
    Pause(0.5f);
    // Loading and placing the player may already have caused events, so only the increase is
    // checked.
    int before = Zones("enter", "Village");
    GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, {11, 0, 12}); // an enemy does not count
    Pause(1);
    EXPECT_EQ(Zones("enter", "Village"), before);
    // Moves the player from x = -12, outside the zone, to x = 8, inside it. Going back must then
    // report exactly one exit more.
    SetPlayerPosition({8, 0.1f, 0});
    Pause(0.5f);
    EXPECT_EQ(Zones("enter", "Village"), before + 1);
    SetPlayerPosition({-12, 0.1f, 0});
    Pause(0.5f);
    EXPECT_EQ(Zones("exit", "Village"), before + 1);
}

class Blockages : public LifeScenario, public testing::WithParamInterface<std::pair<const char*, EBlockageType>> {};

TEST_P(Blockages, BlockThePlayersWay) {
    auto [place, type] = GetParam();
    Arrive(place);
    auto all = InScenes().FindAll<BlockageView>();
    auto view = std::ranges::find(all, type, &BlockageView::blockageType);
    ASSERT_NE(view, all.end());
    const Transform& object = (*view)->GetTransform();
    // The two objects face different ways: the player stands 3.4 units ahead of the car, but 2
    // units behind the fuel tank.
    SetPlayerPosition(object.Position() + object.Forward() * (type == EBlockageType::BrokenCar ? 3.4f : -2.f));
    LookAt(object.Position() + Vector3{0, 1, 0});
    Pause(1);
    Picture(NameOf(type));
    Interact();
    AssertUiViewActive<BlockageRemoveView>();
}
INSTANTIATE_TEST_SUITE_P(Life, Blockages,
                         testing::Values(std::pair("Station", EBlockageType::BrokenCar),
                                         std::pair("SheriffShelter", EBlockageType::FuelTank)),
                         [](auto& info) { return std::string(info.param.first); });

/// The slider applies to all sounds that have a place in the world.
TEST_F(LifeScenario, SoundsFollowTheirSliderAndMusicPlays) {
    Arrive("FishermanVillage");
    // Despite its name, the list holds all sources of the scene. The wind is looked up in it
    // further below.
    auto music = InScenes().FindAll<AudioSource>();
    EXPECT_TRUE(std::ranges::any_of(
        music, [](auto* source) { return source->clip.name.starts_with("Music/") && source->IsPlaying(); }));
    // StepsAt() clears the list before walking, so the volume comes from this walk alone and can
    // be compared between settings.
    auto step = [&] {
        StepsAt({-8, 0.1f, 0});
        return Heard("Step/");
    };
    float loud = step();
    // A quarter of the setting must give a quarter of the volume: 0.8 would become 0.2, with a
    // tolerance of 0.01.
    GameWorld().ReplaceSoundFx(GameWorld().soundFx() / 4);
    EXPECT_NEAR(step(), loud / 4, 0.01f);

    auto wind = std::ranges::find(music, "World/Wind", [](auto* source) { return source->clip.name; });
    ASSERT_NE(wind, music.end());
    EXPECT_GT((*wind)->volume, 0);
    SceneServices().Resolve<IVzAudioSettings>().SoundFxEnabled(false);
    // The wind is a running loop, so its source needs a moment to take over the new setting.
    Frames(2);
    EXPECT_EQ((*wind)->volume, 0);
    EXPECT_EQ(step(), 0);

    GameWorld().locomotiveEntity()->isDead(true); // it explodes and burns
    Frames(5);
    // The sources are searched again, because the explosion and the fire may have added some that
    // the earlier list lacks. With sound effects off, only music may be audible among them.
    for (auto* source : InScenes().FindAll<AudioSource>()) {
        bool isHeard = source->IsPlaying() && !source->clip.name.starts_with("Music/") && source->volume > 0;
        EXPECT_FALSE(isHeard) << source->GetObject().Path();
    }
}

TEST_F(LifeScenario, AWorkingStationIsVisibleAndAudible) {
    Arrive("FishermanVillage");
    GameEntity& bench =
        *(*GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Station(), GameMatcher::Link())).begin());
    auto* object = &bench.link().View->LinkTransform()->GetObject();
    auto* work = object->Find("Work");
    ASSERT_TRUE(work);
    EXPECT_FALSE(work->ActiveSelf());
    CraftStationEntity* station = Contexts::sharedInstance().craftStation().GetEntityWithUid(bench.uid());
    // Sets the flag directly instead of crafting something, so the test covers only how the view
    // reacts to a station at work.
    station->isInProcessing(true);
    Pause(0.5f);
    EXPECT_TRUE(work->ActiveSelf());
    EXPECT_TRUE(work->GetAllInChildren<AudioSource>(true).at(0)->IsPlaying());
    Vector3 at = GameEntityExtensions::GetPosition(bench);
    SetPlayerPosition(at + Vector3{0, 0.1f, -1.6f});
    LookAt(at + Vector3{0, 1, 0});
    Pause(1);
    Picture("station at work");
}

TEST_F(LifeScenario, StarsComeOutOnAClearNight) {
    Arrive("FishermanVillage");
    // Returns how opaque the stars are at an hour and a degree of cloud cover, where 0 is a clear
    // sky and 1 a covered one.
    auto alpha = [&](float hour, float overcast) {
        Contexts::sharedInstance().environment().environmentEntity()->ReplaceTimeTotalSeconds(
            static_cast<int>(hour * 3600));
        Pause(3);
        Game().engine.render.sky.overcast = overcast;
        auto& stars = *InScenes().FindFirst<SkyStarsBehaviour>();
        // The overcast value was just set by hand and would not last, so the stars are updated in
        // the same frame and read at once.
        stars.UpdateImmediately(); // before the weather changes the sky
        return stars.GetObject().Get<ParticleSystem>()->alphaOverLife.x;
    };
    // Each of the two conditions is tested alone: noon with a clear sky and midnight with a
    // covered one must both hide the stars. Hour 24 is set as 86400 seconds.
    EXPECT_EQ(alpha(12, 0), 0);
    EXPECT_EQ(alpha(24, 1), 0);
    EXPECT_GT(alpha(24, 0), 0.4f);
    LookAt(Player().position() + Vector3{10, 7, 3});
    Pause(1);
    Picture("stars");
}

TEST_F(LifeScenario, TreesSwayInTheWind) {
    Arrive("FishermanVillage");
    Pause(1);
    auto trees = InScenes().FindAll<TreeCrownView>();
    // A crown that is not bent has the identity rotation. Only the first crown of each tree is
    // looked at, and more than ten leaning trees are enough.
    auto leans = [](auto* tree) { return tree->crowns.front()->LocalRotation() != Quaternion(); };
    EXPECT_GT(std::ranges::count_if(trees, leans), 10);
}

TEST_F(LifeScenario, RainIsHeardOnlyWhileItFalls) {
    Arrive("FishermanVillage");
    EXPECT_TRUE(Sounds("World/Wind"));
    // The order matters: the second round starts with rain that is already playing and checks that
    // it ends.
    for (bool rains : {true, false}) {
        GameWorld().GetGroup(GameMatcher::Clouds()).GetSingleEntity()->ReplaceClouds(rains);
        Pause(rains ? 0.5f : 61); // the sound fades out
        EXPECT_EQ(Sounds("World/Rain"), rains);
    }
}

TEST_F(LifeScenario, AmbientSoundsDependOnTheHour) {
    Arrive("FishermanVillage");
    auto passesTo = [&](int hour) {
        Contexts::sharedInstance().environment().environmentEntity()->ReplaceTimeTotalSeconds(hour * 3600);
        Pause(3);
        // Cleared after the hour has changed, so a cry from the hour before does not count for the
        // new one.
        heard_.clear();
    };
    passesTo(23);
    EXPECT_TRUE(Sounds("World/Lake"));
    EXPECT_TRUE(Sounds("World/Frogs"));
    // Stays silent for as long as the wait at noon may last, so a gull that cried as often at
    // night as by day would probably be noticed.
    Pause(40);
    EXPECT_EQ(Heard("World/Gulls"), 0);
    passesTo(12);
    EXPECT_FALSE(Sounds("World/Frogs"));
    WaitUntil([&] { return Heard("World/Gulls") > 0; }, 40, "the cry of a gull");
}

/// Idle enemies walk to one of the marked places now and then.
TEST_F(LifeScenario, EnemiesWanderBetweenWayPoints) {
    Arrive("FishermanVillage");
    GameEntity& place = *GameWorld().locationEntity();
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_fast, {-30, 0, 10});
    // Ties the enemy to the location entity, whose way points are compared below.
    enemy.AddOwner(place.uid());
    SetPlayerPosition({-22, 1.4f, -35}); // out of the enemy's sight
    WaitUntil(
        [&] {
            // The destination is checked, not the arrival, so the test passes as soon as the enemy
            // has chosen a marked place. The long limit allows for enemies that stand idle for a
            // while.
            return enemy.hasAiDesiredPosition() && std::ranges::any_of(place.wayPoints(), [&](const Vector3& point) {
                       return Distance(enemy.aiDesiredPosition(), point) < 0.5f;
                   });
        },
        120, "an enemy that walks to a marked place");
}

TEST_F(LifeScenario, FlamesFollowABurningEnemy) {
    Arrive("TestLocation");
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple2, InFront(4));
    Pause(1);
    // The last value is 3 here and 30 further below. After the pauses of 1 and 4 seconds, the
    // first fire must be over, while the second is still burning when the enemy is destroyed.
    BuffActionExtensions::ApplyBurningBuff(Contexts::sharedInstance().buffAction(), enemy.uid(), {"Fire", 1, 3});
    Pause(1);
    auto flames = InScenes().FindAll<BurnBuffView>();
    ASSERT_EQ(flames.size(), 1u);
    EXPECT_LT(Distance(flames[0]->GetTransform().Position(), enemy.position()), 0.5f);
    Picture("burning");
    Pause(4);
    // The view is reused, so flames that are out are recognised by being more than 100 units away.
    // The enemy's position is copied now, because it cannot be relied on once the enemy is
    // destroyed.
    auto areInTheirPool = [&, place = enemy.position()] {
        return Distance(flames[0]->GetTransform().Position(), place) > 100;
    };
    EXPECT_TRUE(areInTheirPool());
    BuffActionExtensions::ApplyBurningBuff(Contexts::sharedInstance().buffAction(), enemy.uid(), {"Fire", 1, 30});
    Pause(1);
    EXPECT_FALSE(areInTheirPool());
    enemy.isDestroyed(true); // destroyed while it is alive
    Pause(0.1f);
    EXPECT_TRUE(areInTheirPool()) << "the flames stay in the world and would appear on the next enemy";
}

/// Cold and heat show an icon beside the vitals. In the clothes of a new player, it is never too hot.
TEST_F(LifeScenario, ColdAndHeatShowAnIconAndAReason) {
    Arrive("StartingZone");
    auto& world = Contexts::sharedInstance();
    // Sets the hour and the rain, then returns the names of all visible icons joined together. An
    // empty string means that there is none, and two icons at once would fail the comparison with
    // a single name.
    auto shownAt = [&](float hour, bool rains = false) { // nobody is hot in the rain
        world.environment().environmentEntity()->ReplaceTimeTotalSeconds(static_cast<int>(hour * 3600));
        SceneServices().Resolve<IRainService>().SetRainState(rains);
        Pause(3);
        std::string shown;
        Rect health = AssertUiViewActive<VitalParametersView>().health->Rectangle().ScreenRect();
        for (auto* element : InScenes().FindAll<BuffElement>()) {
            if (!element->imageIcon->IsActive()) continue;
            shown += element->imageIcon->Sprite()->Name();
            // The left edge of the icon must not lie before the right edge of the health bar.
            EXPECT_GE(element->imageIcon->Rectangle().ScreenRect().x, health.x + health.width)
                << "the icon covers the health bar";
        }
        Picture(shown.empty() ? "noon" : shown);
        return shown;
    };
    auto reason = [&] { return AssertUiViewActive<BuffsView>().Reasons->Value(); };
    EXPECT_EQ(shownAt(14), "");
    EXPECT_EQ(reason(), "");
    EXPECT_EQ(shownAt(3.2f), "freezing");
    EXPECT_THAT(reason(), testing::HasSubstr("a windbreaker helps"));
    // The icon was shown because of the cold, which has not changed. Only the explanation has to
    // disappear after a while.
    Pause(12);
    EXPECT_FALSE(AssertUiViewActive<BuffsView>().Reasons->IsActive()) << "the explanation stays too long";
    // The jacket goes straight into the equipment container, so it is worn without any use of the
    // inventory window.
    ContainerActionExtensions::CreateAddItemInContainer(world.containerAction(),
                                                        {.ObjectType = EObjectType::Windbreaker,
                                                         .Count = 1,
                                                         .ContainerUid = world.container().equipmentEntity()->uid()});
    Pause(1);
    EXPECT_EQ(shownAt(3.2f), "") << "the player still freezes in a windbreaker";
    // At the same hour, no icon was shown before the player put on the windbreaker, so the clothes
    // make the difference. Rain at that hour takes the heat away again.
    EXPECT_EQ(shownAt(14), "hot");
    EXPECT_THAT(reason(), testing::HasSubstr("take off"));
    EXPECT_EQ(shownAt(14, true), "");
}

} // namespace
