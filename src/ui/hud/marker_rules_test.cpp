/*
 * Runs the marker rules and the placement of markers in a small test world and checks where
 * markers are and whether they show. The fixture puts simple fakes in place of the screen layer
 * and the marker views, and sets up a player and a camera at the origin. Tests create entities
 * with Thing, change their components, run frames and only then read the markers, because the
 * systems do their work during a frame. Expected positions are in units of the layer, with (0, 0)
 * in the middle.
 */
#include "engine/canvas/canvas.h"
#include "engine/physics/collider.h"
#include "interaction/interact_parameters.h"
#include "items/icons.h"
#include "missions/mission_entities.h"
#include "model/action.h"
#include "model/components/interact_info.h"
#include "model/components/marker_info.h"
#include "model/components/standard.h"
#include "model/container_item.h"
#include "model/input.h"
#include "model/marker.h"
#include "model/mission.h"
#include "model/records/marker_types.h"
#include "model/records/mission_id.h"
#include "model/records/object_type.h"
#include "model/tables/tables.h"
#include "ui/hud/marker_rules.h"
#include "world/layer_masks.h"
#include "world/linkable.h"
#include "world/linkable_view.h"
#include "world/player_camera_holder.h"
#include "world/presentation.h"
#include "world/ray_cast_provider.h"
#include "world/screen_positions.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

/// The whole screen has 1920 × 1080 units. Markers are in sight within an ellipse of 1000 × 800.
struct Layer final : IMarkerView, ICanvasHolder {
    std::vector<Rect> texts;
    const std::vector<Rect>& Texts() override { return texts; }
    ::RectTransform* rect = nullptr;
    ::RectTransform& LayerRect() const override { return *rect; }
    Vector2 CenterPosition() const override { return {}; }
    // Centre and full size, so the half axes are 500 and 400: the right edge of sight is at (500,
    // 0) and the lower one at (0, -400).
    Ellipse VisibilityEllipse() const override { return {0, 0, 1000, 800}; }
    Ellipse HideOutEllipse() const override { return {0, 0, 1920, 1080}; }
    Rect GetRect() const override { return rect->Rect(); }
    // Passes x and y through unchanged, so a point in the layer and the position made from it can
    // be compared directly.
    Vector3 GetPositionFromScreenPosition(const Vector2& p) const override { return {p.x, p.y, 0}; }
    bool ScreenPointToLocalPointInRectangle(const Vector2&, Vector2&) const override { return false; }
};

struct Views final : IMarkerViewController {
    struct View final : Component, ILinkable {
        int64_t Hash() const override { return InstanceId(); }
        // Without a transform, ToMiddle finds no collider, so a drop container linked to such a
        // view gets a zero offset.
        Transform* LinkTransform() const override { return nullptr; }
        void Link(Entity&, AContext&) override {}
        const std::vector<Ref<CachedComponent>>& CachedComponents() const override { return none; }
        std::vector<Ref<CachedComponent>> none;
    };
    Scenes* scenes = nullptr;
    ILinkable& CreateMarker(EMarkerType) override { return scenes->Create("Marker").Add<View>(); }
};

struct MarkersTest : testing::Test {
    // Must stay the first member, because markers below takes its context from it.
    WorldHarness game{{"marker_rules.cpp", "marker_placement.cpp"}};
    MarkerContext& markers = game.contexts.marker();
    Layer layer;
    Views views;
    GameEntity* player;
    Transform* eyes;

    MarkersTest() {
        Scenes& scenes = game.engine.scenes;
        // The pointers in both fakes start as null and are used without a check, so they are set
        // before any frame runs.
        views.scenes = &scenes;
        SceneObject& canvas = scenes.Create("Canvas");
        canvas.Add<Canvas>();
        layer.rect = &RectTransform::Of(canvas.AddChild("Markers"));
        eyes = &scenes.Create("Camera").GetTransform();
        Container& container = *game.container;
        // The camera is added to the object of eyes when the container creates the holder, so eyes
        // must exist by then. Turning or moving eyes in a test moves the camera too.
        container.BindInterfacesAndSelfTo<PlayerCameraHolder>().AsSingle().OnCreated(
            [this](PlayerCameraHolder& holder) { holder.SetCamera(eyes->GetObject().Add<Camera>()); });
        container.Bind<IMarkerView>().FromInstance(layer);
        container.Bind<ICanvasHolder>().FromInstance(layer);
        container.Bind<IMarkerViewController>().FromInstance(views);
        container.Bind<Physics>().FromInstance(game.engine.physics);
        container.BindInterfacesTo<MarkerService>().AsSingle();
        container.BindInterfacesTo<RayCastProvider>().AsSingle();
        Tables::Bind<IIconsDatabase>(container);
        Tables::Bind<IEffectSettingsDatabase>(container);
        // The player stands at the origin, so a target's distance is the length of its position.
        player = &Thing({});
        player->isPlayer(true);
        player->AddLookPoint(*eyes);
        player->AddLink(&scenes.Create("Player").Add<Views::View>());
        game.Frames();
    }
    GameEntity& Thing(Vector3 position) {
        GameEntity& thing = game.game.CreateEntity();
        thing.AddUid(UidGenerator::Next());
        thing.AddPosition(position);
        return thing;
    }
    // Returns whichever marker comes first, so it is only clear which one that is while the object
    // has a single marker. Null means that it has none.
    MarkerEntity* MarkerOf(const GameEntity& thing) {
        for (MarkerEntity* marker : markers.GetEntitiesWithOwner(thing.uid())) return marker;
        return nullptr;
    }
};

TEST_F(MarkersTest, AMarkedObjectHasOneMarkerThatFollowsItsDescription) {
    GameEntity& apple = Thing({0, 0, 5});
    apple.AddObjectType(EObjectType::Apple);
    apple.AddMarked(MarkerInfo(EMarkerType::Circle));
    game.Frames();
    MarkerEntity* marker = MarkerOf(apple);
    ASSERT_TRUE(marker);
    // The apple has no enemy type, so the icon comes from its object type.
    EXPECT_EQ(marker->sprite()->Name(), "Apple");
    EXPECT_TRUE(marker->isActive() && marker->isVisible());

    MarkerInfo other(EMarkerType::Circle);
    // With neither a sprite nor an offset in the new description, UpdateComponents has to remove
    // both. The sprite was chosen by MarkerCircleSpriteSystem, which does not run again for a
    // marker that is not new.
    other.Offset.reset();
    other.QuestUid = Uid{99};
    apple.ReplaceMarked(other);
    game.Frames();
    // The same entity is updated, so the pointer taken above is still good.
    EXPECT_EQ(markers.Count(), 1);
    EXPECT_FALSE(marker->hasSprite() || marker->hasOffset());
    EXPECT_EQ(markers.GetEntitiesWithInQuest(Uid{99}).Count(), 1);

    apple.RemoveMarked();
    game.Frames();
    EXPECT_EQ(markers.Count(), 0);
}

TEST_F(MarkersTest, AUsableObjectCanHaveAQuestMarkerToo) {
    GameEntity& chest = Thing({0, 0, 5});
    chest.isCanBeInteracted(true);
    chest.isDropContainer(true);
    // Only the first visit creates a marker. Leaving does not remove it, and the later visits find
    // it and return early.
    for (int visit = 0; visit < 3; visit++) {
        chest.isNearbyPlayer(true);
        game.Frames();
        chest.isNearbyPlayer(false);
        game.Frames();
    }
    EXPECT_EQ(markers.Count(), 1);
    chest.AddMarked(MarkerInfo(EMarkerType::Quest));
    game.Frames();
    EXPECT_EQ(markers.Count(), 2);
    // The command is an entity in the marker context as well. The count of 1 below therefore also
    // requires that the command is gone after the frame.
    markers.CreateEntity().AddSetMarkerVisible(chest.uid(), false);
    chest.RemoveMarked();
    game.Frames();
    ASSERT_EQ(markers.Count(), 1);
    EXPECT_EQ(MarkerOf(chest)->markerType(), EMarkerType::Interactable);
    // Nothing reacts to the death itself; RemoveMarkerIfNoOwnerSystem finds it in its check every
    // frame.
    chest.isDead(true);
    game.Frames();
    EXPECT_EQ(markers.Count(), 0);
}

TEST_F(MarkersTest, MarkersOfTargetsOutOfSightStayAtTheEdge) {
    // The camera is at the origin and looks along +z. Targets out of sight are expected on the
    // ellipse. For (2, -3, 1) the direction is (2, -3) / √13 = (0.5547, -0.832), and the ray t ·
    // (2, -3) meets the ellipse at t = 117.65, which gives (235.29, -352.94).
    struct {
        Vector3 at;
        Vector2 marker, direction;
        bool front;
    } cases[] = {
        {{0, 0, 10}, {0, 0}, {0, -1}, true},
        {{0, 0, -10}, {500, 0}, {1, 0}, false}, // behind the player
        {{10, 0, 1}, {500, 0}, {1, 0}, false},
        {{10, 0, -1}, {500, 0}, {1, 0}, false},
        {{10, 0, 0}, {500, 0}, {1, 0}, false}, // beside the camera
        {{0, -20, 1}, {0, -400}, {0, -1}, false},
        {{2, -3, 1}, {235.29f, -352.94f}, {0.5547f, -0.832f}, false}, // where it leaves the picture
    };
    for (auto& c : cases) {
        GameEntity& target = Thing(c.at);
        MarkerInfo info(EMarkerType::Quest);
        // Without this, a default offset could shift the aim away from the position that the
        // expected numbers are based on.
        info.Offset.reset();
        target.AddMarked(info);
        game.Frames();
        MarkerEntity& marker = *MarkerOf(target);
        Vector3 position = marker.position();
        EXPECT_LT(Distance(Vector2{position.x, position.y}, c.marker), 0.1f)
            << c.at.x << " " << c.at.y << " " << c.at.z << ": " << position.x << " " << position.y;
        EXPECT_LT(Distance(marker.direction(), c.direction), 0.001f);
        EXPECT_EQ(marker.isFront(), c.front);
        EXPECT_EQ(marker.distance(), c.at.Magnitude());
        // Takes this target out before the next case, so that the cases do not compete for the
        // same place on the edge.
        target.RemoveMarked();
    }
}

TEST_F(MarkersTest, MarkersDoNotCoverEachOther) {
    std::vector<GameEntity*> things;
    // The first three are out of sight to the right and would crowd around (500, 0). The last two
    // are straight ahead and would both sit in the middle.
    for (Vector3 at : {Vector3{10, 0, -1}, Vector3{10, 0, 0}, Vector3{10, 0.5f, 1}, Vector3{0, 0, 5}, Vector3{0, 0, 6}})
        things.push_back(&Thing(at));
    for (GameEntity* thing : things) thing->AddMarked(MarkerInfo(EMarkerType::Exclamation));
    game.Frames(2);
    auto place = [&](GameEntity* thing) {
        Vector3 position = MarkerOf(*thing)->position();
        return Vector2{position.x, position.y};
    };
    for (size_t i = 0; i < things.size(); i++)
        for (size_t j = i + 1; j < things.size(); j++)
            EXPECT_GT(Distance(place(things[i]), place(things[j])), 80) << i << " " << j;
    for (size_t i = 0; i < 3; i++) {
        Vector2 at = place(things[i]);
        // Markers may be spread along the ellipse but not off it. Example: one moved up to y = 80
        // must have x near 490, since 490² / 500² + 80² / 400² is about 1.
        EXPECT_NEAR(at.x * at.x / (500 * 500) + at.y * at.y / (400 * 400), 1, 0.01f) << "the marker has left the edge";
    }
}

TEST_F(MarkersTest, MarkersDoNotCoverText) {
    std::vector<GameEntity*> things{&Thing({0, 0, 5}), &Thing({0, 0, 6}), &Thing({-10, 0, 0})};
    for (GameEntity* thing : things) thing->AddMarked(MarkerInfo(EMarkerType::Quest));
    // The first two texts touch and together cover y from -20 to 120 in the middle, so stepping
    // just past the first one upwards lands in the second. The third covers (-500, 0), the left
    // edge, where the third target belongs.
    layer.texts = {{-300, -20, 600, 40}, {-300, 20, 600, 100}, {-520, -10, 60, 30}};
    game.Frames(2);
    for (GameEntity* thing : things) {
        Vector3 at = MarkerOf(*thing)->position();
        // Each text is widened by 30 on both sides, so the first one blocks x from -330 to 330.
        for (const Rect& text : layer.texts)
            EXPECT_FALSE(Rect({text.x - 30, text.y, text.width + 60, text.height}).Contains({at.x, at.y}))
                << at.x << " " << at.y;
        EXPECT_LT(std::abs(at.y), 200) << "the marker was moved too far";
    }
    EXPECT_GT(Distance(MarkerOf(*things[0])->position(), MarkerOf(*things[1])->position()), 60);
}

TEST_F(MarkersTest, OnlyTheNearestTargetOutOfSightIsMarked) {
    std::vector<GameEntity*> letters;
    // The three out of sight are 8, 5 and 7 away, so only the one at (5, 0, 0) is shown with the
    // two ahead.
    for (Vector3 at : {Vector3{0, 0, 9}, Vector3{0, 0, -8}, Vector3{5, 0, 0}, Vector3{-7, 0, 0}, Vector3{1, 0, 12}})
        letters.push_back(&Thing(at));
    for (GameEntity* letter : letters) letter->AddMarked(MarkerInfo(EMarkerType::Quest));
    auto shown = [&] {
        game.Frames(2);
        std::vector<bool> active;
        for (GameEntity* letter : letters) active.push_back(MarkerOf(*letter)->isActive());
        return active;
    };
    EXPECT_EQ(shown(), std::vector<bool>({true, false, true, false, true}));
    // The camera now looks along +x. The others are 9, 8, 7 and about 12 away, so the one at (-7,
    // 0, 0) is shown as the nearest out of sight.
    eyes->EulerAngles({0, 90, 0}); // now the nearest one is ahead
    EXPECT_EQ(shown(), std::vector<bool>({false, false, true, true, false}));

    MarkerInfo task(EMarkerType::Quest);
    task.QuestUid = Uid{99};
    letters[1]->ReplaceMarked(task); // farther than the nearest one, but part of the running quest
    eyes->EulerAngles({0, 0, 0});
    EXPECT_EQ(shown(), std::vector<bool>({true, true, true, false, true}));
    // Both belong at the right edge near (500, 0), one being behind and the other to the right, so
    // they have to be moved apart.
    EXPECT_GT(Distance(MarkerOf(*letters[1])->position(), MarkerOf(*letters[2])->position()), 80);
}

/// The camera is behind the player, so it moves away from whatever they turn to.
TEST_F(MarkersTest, TheNearestTargetStaysMarkedWhileThePlayerTurns) {
    // From the player they are about 6.08 and 6.28 away. At a turn of 40 the camera is about 8.8
    // from the first but 4.2 from the second, so measuring from the camera would pick the wrong
    // one.
    GameEntity &nearest = Thing({6, 0, -1}), &other = Thing({-6.2f, 0, -1});
    for (GameEntity* thing : {&nearest, &other}) thing->AddMarked(MarkerInfo(EMarkerType::Quest));
    for (float turn : {-40.f, 40.f, -40.f}) {
        eyes->EulerAngles({0, turn, 0});
        // Forward depends on the rotation, so the turn has to come first. The camera ends up 4
        // units behind the player.
        eyes->Position(eyes->Forward() * -4);
        game.Frames(2);
        EXPECT_TRUE(MarkerOf(nearest)->isActive()) << turn;
        EXPECT_FALSE(MarkerOf(other)->isActive()) << turn;
    }
}

TEST_F(MarkersTest, AnEmptiedBoxHasNoMarker) {
    GameEntity& box = Thing({0, 0, 5});
    box.isDropContainer(true);
    MarkerInfo task(EMarkerType::Quest);
    task.QuestUid = Uid{99};
    box.AddMarked(task);
    auto isShown = [&] {
        game.Frames(2);
        return MarkerOf(box)->isActive();
    };
    EXPECT_TRUE(isShown()) << "hidden before the player has searched the box";
    // Searched and without items, the box now counts as empty. The marker is only inactive: it
    // still exists, because just Interactable markers are removed for an empty container, and
    // isShown relies on that.
    box.isInspected(true);
    EXPECT_FALSE(isShown());
    game.contexts.containerItem().CreateEntity().AddInContainer(box.uid());
    EXPECT_TRUE(isShown());
}

TEST_F(MarkersTest, MarkersOfOtherMissionsFadeDuringAnAttack) {
    GameEntity &task = Thing({0, 0, 9}), &later = Thing({3, 0, 9}), &enemy = Thing({0, 0, 5});
    MarkerInfo info(EMarkerType::Quest);
    // Marked before the quest is put into info, so only task belongs to quest 99.
    later.AddMarked(info);
    info.QuestUid = Uid{99};
    task.AddMarked(info);
    enemy.isAi(true);
    MissionEntity& mission = MissionExtensions::CreateMission(game.contexts.mission(), EMissionId::FirstSteps);
    // The first pair gives the list its element type, so the others can be plain braces. The third
    // case ends the mission while the attack goes on, which shows that the fade is undone.
    for (auto [hasTask, isHunted] : {std::pair(true, false), {true, true}, {false, true}, {false, false}}) {
        mission.ReplaceMissionStatus(hasTask ? EMissionStatus::Running : EMissionStatus::Completed);
        if (isHunted) enemy.ReplaceTarget(player->uid());
        else if (enemy.hasTarget()) enemy.RemoveTarget();
        game.Frames(2);
        EXPECT_EQ(MarkerOf(later)->fade() < 1, hasTask && isHunted) << "task: " << hasTask << ", attack: " << isHunted;
        EXPECT_EQ(MarkerOf(task)->fade(), 1);
        EXPECT_TRUE(MarkerOf(task)->isActive() && MarkerOf(later)->isActive()) << "a marker has disappeared";
    }
}

TEST_F(MarkersTest, TheMarkerOfAUsableObjectAppearsAfterALongLook) {
    auto settings = game.container->Resolve<IEffectSettingsDatabase>().InteractableMarkerSettings();
    SceneObject& body = game.engine.scenes.Create("Chest");
    body.GetTransform().Position({0, 0, 5});
    body.Add<BoxCollider>();
    GameEntity& chest = Thing({0, 0, 5});
    chest.isCanBeInteracted(true);
    chest.isDropContainer(true);
    // This view is not the body with the collider, so the offset is zero and the marker aims at
    // the entity's position.
    chest.AddLink(&game.engine.scenes.Create("View").Add<Views::View>());
    chest.isNearbyPlayer(true);
    auto look = [&](float seconds) {
        // Steps of 0.1 s let the time of looking build up over many frames, as in play. A call
        // with 0.1 runs a single frame.
        for (; seconds > 0; seconds -= 0.1f) game.Frames(1, 0.1f);
        return MarkerOf(chest)->isVisible();
    };
    EXPECT_FALSE(look(settings.showAfterFocusTimeS + 1)); // the box has no entity
    game.container->Resolve<ILinkedEntityRepository>().Add(body.GetTransform().InstanceId(), chest);
    EXPECT_FALSE(look(settings.showAfterFocusTimeS - 0.2f));
    // One frame of looking away has to start the count again. The next look stops 0.2 s short of
    // the limit, and the 0.5 s after it passes the limit by 0.3 s.
    eyes->EulerAngles({0, 180, 0});
    look(0.1f);
    eyes->EulerAngles({0, 0, 0});
    EXPECT_FALSE(look(settings.showAfterFocusTimeS - 0.2f));
    EXPECT_TRUE(look(0.5f));
    EXPECT_EQ(MarkerOf(chest)->hideLerp(), 1);

    // Halfway through the fading range, so hideLerp is 0.5. At the far end of the range the marker
    // is hidden. Only the entity moves; the body stays in front of the camera.
    chest.ReplacePosition({0, 0, settings.visibilityDistance + settings.hideOutDistance / 2});
    EXPECT_TRUE(look(0.1f));
    EXPECT_NEAR(MarkerOf(chest)->hideLerp(), 0.5f, 0.001f);
    chest.ReplacePosition({0, 0, settings.visibilityDistance + settings.hideOutDistance});
    EXPECT_FALSE(look(0.1f));

    chest.ReplacePosition({0, 0, 2});
    auto offer = [&](Uid thing) {
        game.game.ReplaceInteractInfo(
            InteractInfo{InteractType::Usable, std::make_shared<UsableInteractParameters>(thing)});
    };
    offer(chest.uid());
    EXPECT_TRUE(look(0.1f)) << "the object that the button offers is not marked at once";
    // The look is a second longer than the limit, so only the offer for another object can keep
    // the marker hidden.
    offer(player->uid());
    EXPECT_FALSE(look(settings.showAfterFocusTimeS + 1)) << "marked although the button is for another object";
}

TEST_F(MarkersTest, ATapOnAMarkerTurnsThePlayerOrUsesTheObject) {
    GameEntity& target = Thing({0, 0, 5});
    target.AddMarked(MarkerInfo(EMarkerType::Exclamation));
    // The marker exists only after a frame, and MarkerOf would return null before it.
    game.Frames();
    MarkerOf(target)->isPressed(true);
    game.Frames();
    EXPECT_EQ(game.contexts.action().lookTo().TargetUid, target.uid());
    // If the flag stayed set, the second tap below would change nothing and the system would not
    // be triggered.
    EXPECT_FALSE(MarkerOf(target)->isPressed());

    // Now the button offers the marked object itself, so the same tap has to become an interact
    // input instead of a turn.
    game.game.ReplaceInteractInfo(
        InteractInfo{InteractType::Usable, std::make_shared<UsableInteractParameters>(target.uid())});
    MarkerOf(target)->isPressed(true);
    game.Frames();
    EXPECT_EQ(game.contexts.input().GetGroup(InputMatcher::Interact()).Count(), 1) << "the tap has not used the object";
}

} // namespace
