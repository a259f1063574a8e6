/*
 * Tests the building rules twice: as plain grid arithmetic, and through the building services in a
 * small game world. A grid cell is 0.5 m wide, a level is 1.5 m high, and a floor tile spans 6
 * cells. Floors and walls use even levels, furniture and stairs the odd level above. In the tests
 * with the fixture, Build puts a piece straight onto the grid, CanBuild only asks, and LookAt aims
 * the camera. The placement tests then begin a placement, call Show to find the spot, and finish
 * with DoPlacement, which relies on what was last shown.
 */
#include "building/construction_place_utils.h"
#include "building/constructions_service.h"
#include "building/placement_service.h"
#include "engine/engine.h"
#include "engine/render/model.h"
#include "items/container_settings.h"
#include "items/item_harness.h"
#include "items/object_localizer.h"
#include "model/action.h"
#include "model/components/constructions_map.h"
#include "model/container_action.h"
#include "model/craft_station.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/signal.h"
#include "world/presentation.h"

#include <gmock/gmock.h>

using enum EObjectType;
using Place = ConstructionPlace;
using Section = ESectionType;
using testing::ElementsAre;
using testing::IsEmpty;
using namespace ConstructionPlaceUtils;
using namespace ConstructionPlaceVectorExtensions;

namespace {

// Wraps a place as a named field, so that it passes through ToJson and JsonReader the way a member
// of a saved row does.
struct Built {
    Place place;
    FIELDS(Built, place)
};

} // namespace

TEST(ConstructionPlace, IsStoredAsText) {
    EXPECT_EQ(ToJson(Built{{12, -4, 7}}).Dump(), R"({"place":"12|-4|7"})");
    Built row;
    JsonReader("test").Read(Json::Parse(R"({ "place": "12|-4|7" })"), row);
    EXPECT_EQ(row.place, (Place{12, -4, 7}));
    // A place needs exactly three whole numbers. Two parts, an empty last part, a fourth part, a
    // letter and an empty text each have to throw.
    for (auto broken : {"1|2", "1|2|", "1|2|3|4", "1|x|3", ""})
        EXPECT_THROW(JsonReader("test").Read(Json::Object({{"place", broken}}), row), DataError) << broken;
}

TEST(ConstructionPlace, FloorsWallsAndStairsSnapToTheirOwnGrids) {
    EXPECT_EQ(ToClosestPlace({0.25f, 0, 0.75f}, Section::None), (Place{0, 1, 2}));
    // The border between two tiles is at 1.5 m: 1.5 * 0.3333 is just under a half and gives tile
    // 0, while 1.6 * 0.3333 = 0.53 gives tile 1, which is cell 6.
    EXPECT_EQ(ToClosestPlace({1.5f, 0, 1.6f}, Section::Floor), (Place{0, 0, 6}));
    EXPECT_EQ(ToClosestPlace({1.5f, 3, 0}, Section::Wall), (Place{3, 2, 0}));
    EXPECT_EQ(ToClosestPlace({0, 3, 0}, Section::Stairs), (Place{0, 3, 0}));
    // Below zero the level is halved towards zero: -1.5 m rounds to level -1, which becomes 0, and
    // stairs add 1.
    EXPECT_EQ(ToClosestPlace({0, -1.5f, 0}, Section::Stairs), (Place{0, 1, 0}));
    EXPECT_EQ(ToVector3({3, -3, 1}), (Vector3{1.5f, -3, 0.5f}));
}

TEST(ConstructionPlace, PiecesSupportEachOther) {
    // With all bits set, the filter by section lets everything through.
    constexpr auto All = static_cast<Section>(-1);
    // A floor looks for 4 walls and 4 flights of stairs below it. On level 0 the 4 tiles beside it
    // count too, hence 12 there and 8 higher up.
    EXPECT_EQ(GetSupportPoints(Section::Floor, {0, 0, 0}, 0).size(), 12u);
    EXPECT_EQ(GetSupportPoints(Section::Floor, {0, 2, 0}, 0).size(), 8u);
    // A floor carries 25 cells for furniture and stairs (5 by 5) and 4 walls. On level 0 there are
    // 4 more points for floors, which makes 33.
    EXPECT_EQ(GetSupportedPointsBySection(Section::Floor, {0, 0, 0}, All, 0).size(), 33u);
    EXPECT_EQ(GetSupportedPointsBySection(Section::Floor, {0, 2, 0}, All, 0).size(), 29u);
    EXPECT_THAT(GetSupportPoints(Section::Wall, {3, 0, 0}, 0), ElementsAre(Place{6, 0, 0}, Place{0, 0, 0}));
    EXPECT_THAT(GetSupportPoints(Section::Wall, {0, 0, 3}, 0), ElementsAre(Place{0, 0, 6}, Place{0, 0, 0}));
    // Stairs rest on the flight below, whose place depends on the turn, or on the tile under them.
    // The next expectation is the way up: the floor they reach on level 2 and the next flight on
    // level 3.
    EXPECT_THAT(GetSupportPoints(Section::Stairs, {0, 1, 0}, 0), ElementsAre(Place{6, -1, 0}, Place{0, 0, 0}));
    EXPECT_THAT(GetSupportedPointsBySection(Section::Stairs, {0, 1, 0}, All, 0),
                ElementsAre(Place{-6, 2, 0}, Place{-6, 3, 0}));
    EXPECT_THROW(GetSupportPoints(Section::Pillar, {}, 0), std::logic_error);
}

TEST(ConstructionPlace, PiecesTurnInFixedSteps) {
    // Turns wrap at both ends: furniture has 12 steps, so step 11 goes on to 0, and a step to the
    // left from 0 gives the last one, 1 for a wall and 3 for a floor.
    EXPECT_EQ(RotatePlace(Section::None, 11, true), 0);
    EXPECT_EQ(RotatePlace(Section::Wall, 0, false), 1);
    EXPECT_EQ(RotatePlace(Section::Floor, 0, false), 3);
    // Turning a step into a quaternion and back must give the same step. Both places matter for
    // walls, as a wall between tiles along x starts at 90 degrees instead of 0.
    for (Section section : {Section::None, Section::Floor, Section::Stairs, Section::Wall})
        for (Place place : {Place{0, 0, 3}, Place{3, 0, 0}})
            for (int turn = 0; turn < (section == Section::Wall ? 2 : 4); turn++)
                EXPECT_EQ(GetRotationFromQuaternion(section, place, GetRotationBySection(section, place, turn)), turn);
    // 359.9 / 90 rounds to 4, a full turn, which has to count as step 0.
    EXPECT_EQ(GetRotationFromQuaternion(Section::Floor, {}, Quaternion::Euler(0, 359.9f, 0)), 0);
}

TEST(ConstructionPlace, EachViewDirectionGivesAPlaceWithinReach) {
    // Expected results for eyes at 1.6 m. A look that goes down by 0.6 and ahead by 0.8 meets the
    // ground after 1.6 / 0.6 * 0.8 = 2.13 m. Looks that are too flat to meet the height in time
    // are cut at 4 m, a look straight down stays at the feet, and a steep look up aims one storey
    // higher, at 3 m.
    struct {
        Section section;
        float up, distance, height;
    } looks[] = {{Section::Floor, -0.6f, 1.6f / 0.6f * 0.8f, 0},
                 {Section::Floor, -0.1f, 4, 0},
                 {Section::Floor, 0, 4, 0},
                 {Section::Floor, 0.2f, 4, 0},
                 {Section::Floor, 0.6f, 1.4f / 0.6f * 0.8f, 3},
                 {Section::Floor, -1, 0, 0},
                 {Section::None, -0.1f, 4, 0},
                 {Section::Wall, -0.9f, 1.6f / 0.9f * 0.4359f, 0}};
    for (auto& look : looks) {
        // The part ahead is chosen so that the direction has length 1, because the limits for
        // looking up and down are compared with its y.
        Vector3 place = Cast(look.section, {{0, 1.6f, 0}, {0, look.up, std::sqrt(1 - look.up * look.up)}});
        EXPECT_NEAR(place.z, look.distance, 0.01f) << look.up;
        EXPECT_EQ(place.y, look.height) << look.up;
    }
}

namespace {

/// A player in the middle of a grid of 24 × 12 × 24 m.
struct BuildingTest : testing::Test, IConstructionPreviewFactory {
    // The order of these members matters: contexts refers into world, and ground and camera are
    // created from contexts while the fixture is being initialised.
    ItemWorld world;
    Contexts& contexts = world.contexts;
    Engine engine;
    std::optional<PreviewObject> preview;
    GameEntity& ground = contexts.game().CreateEntity();
    GameEntity& camera = contexts.game().CreateEntity();

    BuildingTest() {
        Container& container = *world.container;
        // The number in each row is the health, and the list after the section names the sections
        // that the piece can carry: a wall carries floors, and furniture carries no structure.
        world.Table<IConstructionsBase>(
            R"({ "previewSuccess": { "glow": 1 }, "previewFail": { "glow": 2 }, "constructions": [
            ["WoodenFloor", 30, "Floor", "None, Wall, Stairs", "Structure"], ["WoodenWall", 20, "Wall", "Floor", "Structure"],
            ["Ladder", 10, "Stairs", "Floor, Stairs", "Structure"],
            ["Workbench", 10, "None", "None", "Furniture"], ["Chest", 10, "None", "None", "Furniture"] ] })");
        // The first number is the capacity that a built chest gets.
        world.Table<IChestsBase>(R"({ "chests": [["Chest", [8, 0, 0]]] })");
        world.Table<IObjectBase>(
            R"({ "objects": [["WoodenFloor", [""]], ["WoodenWall", [""]], ["Ladder", [""]], ["Workbench", [""]], ["Chest", [""]]] })");
        container.BindInterfacesTo<AttachedContainerService>().AsSingle();
        container.BindInterfacesTo<ConstructionsService>().AsSingle();
        container.BindInterfacesTo<ChestConstructor>().AsSingle();
        container.BindInterfacesTo<InteractableConstructor>().AsSingle();
        container.BindInterfacesTo<StructureConstructor>().AsSingle();
        container.BindInterfacesTo<FurnitureFactory>().AsSingle();
        // The fixture itself makes the preview object, so that tests can read its position.
        container.Bind<IConstructionPreviewFactory>().FromInstance(*this);
        container.BindInterfacesTo<ConstructionPreviewService>().AsSingle();
        container.BindInterfacesTo<PlacementService>().AsSingle();

        ground.AddUid(UidGenerator::Next());
        ground.isConstructionContainer(true);
        ground.isOnGround(true);
        // The grid belongs to somebody other than the player, which lets a test tell the owner of
        // a bench from the owner of its grid.
        ground.AddOwner(UidGenerator::Next());
        SceneObject& place = engine.scenes.Create("Ground");
        // The grid is 100 m away from the world's origin, so a mix-up of grid and world
        // coordinates changes the results.
        place.GetTransform().Position({100, 0, 0});
        ground.AddTransform(place.GetTransform());
        ground.AddBounds(Bounds{{0, 2, 0}, {12, 6, 12}});
        ground.AddConstructionsMap({});
        GameEntity& player = *contexts.game().playerEntity();
        player.AddPosition({100, 0, 0});
        SceneObject& eyes = engine.scenes.Create("Eyes");
        eyes.GetTransform().Position({100, 1.6f, 0});
        player.AddLookPoint(&eyes.GetTransform());
        camera.isCamera(true);
        LookAt({0, 0, 2});
    }
    // Ignores the type and hands out one object for all of them, made on the first call.
    PreviewObject& Create(EObjectType) override {
        if (!preview) {
            SceneObject& object = engine.scenes.Create("Preview");
            object.Add<Model>();
            preview.emplace(object);
        }
        return *preview;
    }
    /// Looks from the player's eyes to a point of the grid.
    void LookAt(const Vector3& point) { camera.ReplaceLookDirection((point - Vector3{0, 1.6f, 0}).Normalized()); }
    // Creates a piece without asking CanBuild, so a test can also put one where it has no support.
    // The turn is a step, not an angle: 2 is 60 degrees for furniture. The cell has to be entered
    // in the map by hand, or later support checks would not find the piece.
    GameEntity& Build(EObjectType type, Place place, int turn = 0) {
        auto section = world.Service<IConstructionsBase>().Get(type).sectionType;
        GameEntity& made =
            world.Service<IFurnitureFactory>().Create(ground, type, place, GetRotationBySection(section, place, turn));
        Silently(ground.constructionsMap()).Add(place, made.uid()); // as the systems do in the game
        return made;
    }
    // Asks about turn 0, with no piece treated as being moved.
    bool CanBuild(EObjectType type, Place place) {
        FindContainerResult result;
        return world.Service<IConstructionsService>().CanBuild(ground, type, place, 0, result, {});
    }
};

} // namespace

TEST_F(BuildingTest, PiecesNeedSupport) {
    EXPECT_FALSE(CanBuild(Workbench, {2, 1, -2}));
    EXPECT_TRUE(CanBuild(WoodenFloor, {0, 0, 0}));
    EXPECT_FALSE(CanBuild(WoodenFloor, {1, 0, 0}));  // between two tiles
    // Cell 30 is 15 m from the middle, and the grid ends at 12 m.
    EXPECT_FALSE(CanBuild(WoodenFloor, {30, 0, 0})); // beyond the border
    GameEntity& floor = Build(WoodenFloor, {0, 0, 0});
    EXPECT_EQ(floor.health(), 30);
    EXPECT_FALSE(CanBuild(WoodenFloor, {0, 0, 0}));
    EXPECT_TRUE(CanBuild(Workbench, {2, 1, -2}));
    EXPECT_FALSE(CanBuild(Workbench, {3, 1, 0})); // over the edge
    // A wall needs a floor on one of its two sides; here only the one at cell 0 exists.
    EXPECT_TRUE(CanBuild(WoodenWall, {3, 0, 0}));
    EXPECT_FALSE(CanBuild(WoodenFloor, {6, 2, 0}));
    Build(WoodenWall, {3, 0, 0});
    // The floor may not be moved away, since it is the only support of the wall.
    EXPECT_FALSE(world.Service<IConstructionsService>().CanMove(ground, WoodenFloor, {0, 0, 0}, Quaternion()));
}

TEST_F(BuildingTest, UnsupportedPiecesFall) {
    Build(WoodenFloor, {0, 0, 0});
    GameEntity& wall = Build(WoodenWall, {3, 0, 0});
    GameEntity& bench = Build(Workbench, {0, 1, 0});
    wall.AddPosition({101, 0, 0});
    world.Service<IConstructionsService>().ConstructionDestroyed(wall);
    EXPECT_TRUE(wall.isNoSupport());
    // The bench stands on the floor, not on the wall, so the loss of the wall leaves it up.
    EXPECT_FALSE(bench.isNoSupport());
    EXPECT_TRUE(CanBuild(WoodenWall, {3, 0, 0}));
    EXPECT_EQ(contexts.action().GetGroup(ActionMatcher::RebakeAllSurfaces()).Count(), 1);

    // The map gives the uid of the piece in a cell, and the context finds the entity by that uid.
    GameEntity& floor = *contexts.game().GetEntityWithUid(ground.constructionsMap().GetAttachedObject({0, 0, 0}));
    floor.AddPosition({100, 0, 0});
    world.Service<IConstructionsService>().ConstructionDestroyed(floor);
    EXPECT_TRUE(bench.isNoSupport());
}

TEST_F(BuildingTest, AMovedPieceCannotSupportItself) {
    Build(WoodenFloor, {0, 0, 0});
    GameEntity& ladder = Build(Ladder, {0, 1, 0});
    // The upper flight at {-6, 3, 0} rests on the flight at {0, 1, 0}. When that same ladder is
    // the piece being moved, its old place must not count as support.
    for (bool isMoved : {false, true}) {
        FindContainerResult result;
        bool can = world.Service<IConstructionsService>().CanBuild(
            ground, Ladder, {-6, 3, 0}, 0, result, isMoved ? std::optional(ladder.uid()) : std::nullopt);
        EXPECT_EQ(can, !isMoved) << result.WhyNot;
    }
}

TEST_F(BuildingTest, EachConstructionGetsItsComponents) {
    EXPECT_EQ(Build(Workbench, {0, 1, 0}).station().Type, EStationType::BasicWorkbench);
    GameEntity& chest = Build(Chest, {1, 1, 0});
    EXPECT_TRUE(chest.isChest());
    // What a chest contains belongs to an entity in the container context that shares the uid of
    // the chest.
    EXPECT_EQ(contexts.container().GetEntityWithUid(chest.uid())->capacity(), 8);
    // An apple has no row among the constructions.
    EXPECT_THROW(Build(Apple, {0, 0, 0}), std::runtime_error);
}

TEST_F(BuildingTest, AFloorIsPlacedWhereThePlayerLooks) {
    auto& placement = world.Service<IPlacementService>();
    auto& shown = world.Service<IConstructionPreviewService>();
    // Nothing can be placed before a placement has begun.
    EXPECT_FALSE(placement.DoPlacement().Success);
    placement.BeginPlacementItem(WoodenFloor);
    shown.Show(WoodenFloor, Quaternion(), {});
    ASSERT_TRUE(placement.CanPlace());
    EXPECT_EQ(preview->GetTransform()->Position(), (Vector3{100, 0, 3})); // snaps to its tile
    // One step to the right turns a floor by 90 degrees. The preview is shown again before the
    // placement, which then uses that turn.
    shown.RotateRight();
    shown.Show(WoodenFloor, Quaternion(), {});
    auto response = placement.DoPlacement();
    EXPECT_TRUE(response.Success);
    EXPECT_FALSE(placement.DoPlacement().Success) << "two taps in a frame";
    EXPECT_TRUE(shown.IsDone());
    EXPECT_EQ(response.PlaceZ, 6);
    EXPECT_EQ(contexts.signal().GetGroup(SignalMatcher::SignalPlaceObject()).Count(), 1);
    // The floor is the only child of the grid so far, so the first one found is the right one.
    GameEntity& floor = **contexts.game().GetEntitiesWithParent(ground.uid()).begin();
    EXPECT_NEAR(floor.rotation().EulerAngles().y, 90, 0.01f);

    placement.EndPlacement();
    EXPECT_FALSE(placement.CanPlace());
    // The end of a placement keeps the preview object but moves it far below the world.
    EXPECT_LT(preview->GetTransform()->Position().y, -1000);
    EXPECT_EQ(shown.WhyNot(), "");
    contexts.game().playerEntity()->ReplacePosition({0, 0, 0}); // far from any grid
    shown.Show(WoodenFloor, Quaternion(), {});
    EXPECT_FALSE(placement.CanPlace());
    EXPECT_EQ(shown.WhyNot(), "Nothing can be built here");
}

TEST_F(BuildingTest, ThePlayerIsToldWhatIsThereAlready) {
    // One title is singular and one plural, as the message has to choose between "is" and "are".
    // It also puts the title in lower case.
    struct Titles final : IObjectLocalizer {
        ObjectLocalizationValue press{.title = "Machine press"}, stairs{.title = "Stairs"};
        const ObjectLocalizationValue& GetLocalization(EObjectType type) const override {
            return type == Ladder ? stairs : press;
        }
    } titles;
    world.container->Bind<IObjectLocalizer>().FromInstance(titles);
    Build(WoodenFloor, {0, 0, 0});
    // A look almost straight down meets the ground 0.1 m ahead, which rounds to cell 0, where both
    // pieces are built.
    LookAt({0, 0, 0.1f});
    auto& shown = world.Service<IConstructionPreviewService>();
    for (auto [type, reason] :
         {std::pair<EObjectType, std::string_view>{Workbench, "The machine press is there already"},
          {Ladder, "The stairs are there already"}}) {
        Build(type, {0, 1, 0});
        shown.Show(type, Quaternion(), {});
        EXPECT_EQ(shown.WhyNot(), reason);
        // Frees the cell, as the next type is built in the same one.
        Silently(ground.constructionsMap()).Remove({0, 1, 0});
    }
}

TEST(ConstructionPlaceTest, FurnitureIsNeverPlacedOnTheBorderBetweenTwoFloors) {
    // At 1.3 m the closest cell is 3, right on the border, so it is held at 2, the last cell
    // allowed on tile 0. At 1.7 m the closest cell is 3 as well, but the point is on the tile
    // around cell 6, whose first allowed cell is 4.
    for (auto [point, cell] : {std::pair(1.3f, 2), {1.7f, 4}, {4.3f, 8}, {4.7f, 10}, {10.3f, 20}, {-4.3f, -8}})
        EXPECT_EQ(ConstructionPlaceVectorExtensions::ToPossiblePlace({0, 0, point}, ESectionType::None).z, cell)
            << point;
}

TEST_F(BuildingTest, ThePlayerCanBuildOnARotatedTrainDeck) {
    ground.isOnGround(false);
    // The deck reaches 3.2 m to each side of its middle along the grid's x, and 12 m along z.
    ground.ReplaceBounds(Bounds{{0, 2, 0}, {3.2f, 6, 12}});
    ground.transform()->Rotation(Quaternion::Euler(0, 90, 0));
    // No tile is built here: unlike the ground, a deck carries furniture and walls by itself.
    EXPECT_TRUE(CanBuild(Workbench, {2, 1, -2}));
    EXPECT_FALSE(CanBuild(Workbench, {3, 1, 0})); // half in the air
    EXPECT_TRUE(CanBuild(WoodenWall, {3, 0, 0}));

    auto& placement = world.Service<IPlacementService>();
    placement.BeginPlacementItem(Workbench);
    // The direction is in world space. With the deck turned by 90 degrees, world x is the grid's
    // z, so the point 2 m ahead is cell 4 along z.
    camera.ReplaceLookDirection(Vector3{2, -1.6f, 0}.Normalized()); // along the deck
    world.Service<IConstructionPreviewService>().Show(Workbench, Quaternion(), {});
    EXPECT_LT(Distance(preview->GetTransform()->Position(), {102, 0, 0}), 0.01f);
    ASSERT_TRUE(placement.DoPlacement().Success);
    GameEntity& bench = **contexts.game().GetEntitiesWithParent(ground.uid()).begin();
    EXPECT_EQ(bench.place(), (Place{0, 1, 4}));
    EXPECT_EQ(bench.owner().Uid, contexts.game().playerEntity()->uid()) << "the bench travels with the player";
}

TEST_F(BuildingTest, AMovedPieceFreesItsOldCell) {
    Build(WoodenFloor, {0, 0, 0});
    // The bench is moved to the spot 2 m ahead, cell 4, which lies on this second tile. Without it
    // the new place would have no support.
    Build(WoodenFloor, {0, 0, 6});
    GameEntity& bench = Build(Workbench, {0, 1, 0}, 2);
    auto& placement = world.Service<IPlacementService>();
    placement.BeginPlacementItemById(bench.uid());
    EXPECT_TRUE(bench.isHidden());
    world.Service<IConstructionPreviewService>().Show(Workbench, bench.rotation(), bench.uid());
    ASSERT_TRUE(placement.DoPlacement().Success);
    EXPECT_FALSE(bench.isHidden());
    // The bench was built at step 2 of 30 degrees and must keep that angle after the move.
    EXPECT_NEAR(bench.rotation().EulerAngles().y, 60, 0.01f);
    EXPECT_NE(bench.place(), (Place{0, 1, 0}));
    EXPECT_TRUE(CanBuild(Workbench, {0, 1, 0}));
}

TEST_F(BuildingTest, AMovedWallKeepsItsFront) {
    Build(WoodenFloor, {0, 0, 0});
    auto& shown = world.Service<IConstructionPreviewService>();
    // The two borders have different first angles, 90 and 0 degrees. The player looks at the edge
    // {0, 0, 3}, so a wall from {3, 0, 0} with turn 1 goes from 270 to 180 degrees and still has
    // turn 1.
    for (Place border : {Place{3, 0, 0}, {0, 0, -3}})
        for (int turn : {0, 1}) {
            GameEntity& wall = Build(WoodenWall, border, turn);
            shown.Show(WoodenWall, wall.rotation(), wall.uid());
            EXPECT_EQ(GetRotationFromQuaternion(ESectionType::Wall, shown.Place(), shown.Rotation()), turn) << border.x;
            shown.Hide();
            // The next turn is built on the same border, so the cell must be empty again.
            Silently(ground.constructionsMap()).Remove(border);
        }
}
