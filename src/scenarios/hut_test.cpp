// Building: a hut stays where it is, and furniture on the train travels along.

#include "building/constructions_service.h"
#include "building/placement_service.h"
#include "crafting/craft_services.h"
#include "crafting/crafting_settings.h"
#include "crafting/receipts.h"
#include "engine/canvas/controls.h"
#include "engine/physics/collider.h"
#include "engine/render/model.h"
#include "engine/render/particle_system.h"
#include "engine/scene/camera.h"
#include "items/container_actions.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "model/attribute.h"
#include "model/components/constructions_map.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/craft_station.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/records/container_sources.h"
#include "model/records/enemy_type.h"
#include "model/records/item_commands.h"
#include "model/records/object_type.h"
#include "model/signals/prompts.h"
#include "model/tables/tables.h"
#include "places/location_settings.h"
#include "scenarios/harness/journey.h"
#include "ui/building/placement_window.h"
#include "ui/crafting/station_views.h"
#include "ui/hud/interact_info_views.h"
#include "ui/hud/interact_view.h"
#include "ui/items/loot_windows.h"
#include "ui/items/player_panels.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"
#include "world/layer_masks.h"

namespace {

// Plays through building on the ground and on the train: choosing a piece, aiming at a cell,
// placing, moving and losing it, and finding it again after travel or a restart. Give supplies
// material, Choose or TakeFromInventory selects a piece, Look makes the preview propose a cell,
// and Build presses the button and checks the new entity. PutUp and PutUpOn skip all this and call
// the furniture factory. Cells are turned into world positions by ToWorld, which the tests aboard
// override, so both kinds of scenario share the helpers. Each test calls GoOn first to get into
// the game, and state is read from the shared contexts and services.
class BuilderTest : public JourneyTest {
protected:
    // Creates a command in the container action context instead of changing the inventory itself.
    // The pause lets the game carry it out before the caller relies on the items.
    void Give(EObjectType type, int count) {
        auto& world = Contexts::sharedInstance();
        ContainerActionExtensions::CreateAddItemInContainer(world.containerAction(),
                                                            {.ObjectType = type,
                                                             .Count = count,
                                                             .ContainerUid = world.container().inventoryEntity()->uid(),
                                                             .Source = ItemToContainerSource::Loot});
        Pause(0.2f);
    }
    // The item must be in the inventory already. Afterwards the piece is in the player's hands,
    // and Look can move its preview.
    void TakeFromInventory(EObjectType type) {
        OpenInventory();
        PressInventoryItem(type);
        Press("[InventoryView] Button - Placement");
    }
    // The values are indexes into the panel's collection of structures, so their order must match
    // the order of its buttons.
    enum Kind { Basement, Wall, Stair, Roof };
    // Needs the fast building panel to be open. The kind is pressed first, because the list of
    // materials belongs to the chosen kind: for a wall, material 1 is a door.
    void Choose(Kind kind, int material = 0) {
        FastBuildingView& panel = AssertUiViewActive<FastBuildingView>();
        Press(*(*panel.primitiveStructureCollection)[kind].structureButton);
        Press(*(*panel.fastResourcesCollection)[material].resourceButton);
        Frame();
    }
    void Click(const Ref<Button>& button) {
        Press(*button);
        Pause(0.5f);
    }
    // Service behind the preview: which cell it proposes, on which container, and why the piece
    // cannot stand there. An empty reason means that the place is fine.
    IConstructionPreviewService& Shown() { return SceneServices().Resolve<IConstructionPreviewService>(); }
    // True if a visible model has the colour of the preview for failure. One such model is enough,
    // and models without a material are skipped.
    bool GhostIsRed() {
        auto& materials = SceneServices().Resolve<IConstructionsBase>();
        for (Model* model : InScenes().FindAll<Model>()) {
            // Unused pieces are kept far below the ground.
            bool isShown = model->Enabled() && model->GetTransform().Position().y > -100;
            if (isShown && model->material && model->material->color == materials.PreviewFail().color) return true;
        }
        return false;
    }
    // On the ground, the grid and the world have the same axes and origin, so nothing has to be
    // converted.
    virtual Vector3 ToWorld(const Vector3& onGrid) { return onGrid; }
    /// Stands at that distance from the cell and looks at it.
    void Look(const ConstructionPlace& cell, const Vector3& from) {
        // A cell is half a metre wide, and two levels make a storey of 3 metres: the even level
        // holds floors and walls, the odd one what stands on the floor. The integer division comes
        // first, so levels 0 and 1 give height 0, and levels 2 and 3 give height 3. Cell {6, 2, 3}
        // becomes {3, 3, 1.5}.
        Vector3 place{static_cast<float>(cell.x) / 2, static_cast<float>(cell.y / 2 * 3),
                      static_cast<float>(cell.z) / 2};
        SetPlayerPosition(ToWorld(place.Flat() + from));
        LookAt(ToWorld(place));
        Pause(0.2f);
    }
    // The preview must propose exactly this cell, without an objection, before the button is
    // pressed. The expectations do not stop the test, so a wrong proposal shows up in the first
    // message and usually again in the last one.
    void Build(const ConstructionPlace& cell, const Vector3& from) {
        Look(cell, from);
        EXPECT_EQ(ToText(Shown().Place()), ToText(cell));
        EXPECT_EQ(Shown().WhyNot(), "") << ToText(cell);
        UiTest::Press("[PlacementView] Button - Interact");
        Pause(0.3f);
        EXPECT_TRUE(At(cell)) << ToText(cell);
    }
    // Returns nullptr for an empty cell. The search covers pieces on the ground and aboard alike
    // and compares nothing but the cell, so a test that builds on both must use different cells.
    GameEntity* At(const ConstructionPlace& cell) {
        for (GameEntity* built : GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Place(), GameMatcher::Parent())))
            if (built->place() == cell) return built;
        return nullptr;
    }
    // Counts what was built on any container. Furniture that belongs to the carriage from the
    // start is not included.
    size_t Pieces() {
        return GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Place(), GameMatcher::Parent())).Count();
    }
    /// Creates a piece at once and for free.
    GameEntity& PutUpOn(GameEntity& container, EObjectType type, const ConstructionPlace& cell) {
        // The factory is called without a preview, which would otherwise supply the rotation, so
        // walls along the other axis are turned here by a quarter.
        float turn = cell.IsWallPlaceXAxis() ? 90.f : 0.f;
        return SceneServices().Resolve<IFurnitureFactory>().Create(container, type, cell,
                                                                   Quaternion::Euler(0, turn, 0));
    }
    // Uses the first construction container that is on the ground. The exception ends the test
    // with a clear message instead of a null reference later.
    GameEntity& PutUp(EObjectType type, const ConstructionPlace& cell) {
        for (GameEntity* container : GameWorld().GetGroup(GameMatcher::ConstructionContainer()))
            if (container->isOnGround()) return PutUpOn(*container, type, cell);
        throw std::logic_error("There is no ground to build on");
    }
    // Puts in three apples, the number that later checks add for each fallen chest.
    void PutApplesInto(const GameEntity& chest) {
        SceneServices().Resolve<IContainerService>().AddItem(EObjectType::Apple, 3, 10, chest.uid(), {});
    }
    /// Returns the panel with the condition of the construction that the player looks at, if it is shown.
    std::optional<Rect> Health() {
        // The limit for alpha leaves out a panel that is still fading in or already fading out.
        for (CanvasGroup* panel : InScenes().FindAll<CanvasGroup>())
            if (panel->GetObject().Name().ends_with("ConstructionInfoView") && panel->Alpha() > 0.9f)
                return panel->Rectangle().ScreenRect();
        return std::nullopt;
    }
    // The middle of the panel must be within 150 pixels of the point as the camera shows it.
    // Without a panel, or without a screen position for the point, the answer is no.
    bool IsHealthShownOver(const Vector3& place) {
        Pause(0.5f);
        auto health = Health();
        auto screen = SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->WorldToScreen(place);
        return health && screen && (Vector2{screen->x, screen->y} - health->Center()).Magnitude() < 150;
    }
    // The rectangles overlap only if they do so on both axes; touching edges do not count. The
    // answer is also no while no panel is shown.
    bool IsHealthOverTheButton() {
        auto health = Health();
        Rect button =
            AssertUiViewActive<InteractView>().interactLinkableButton->ButtonInteract->Rectangle().ScreenRect();
        return health && health->x < button.x + button.width && button.x < health->x + health->width &&
               health->y < button.y + button.height && button.y < health->y + health->height;
    }
};

/// This must hold after a restart, too.
TEST_F(BuilderTest, NoGrassGrowsThroughAFloor) {
    GoOn();
    // The nearest tile to the player. Tiles are 3 metres or 6 cells wide, so x = 7.4 gives 7.4 / 3
    // = 2.47, rounded to 2, and cell 12, which is 6 metres.
    ConstructionPlace tile{RoundToInt(Player().position().x / 3) * 6, 0, RoundToInt(Player().position().z / 3) * 6};
    auto tufts = [&] {
        Bounds above{{static_cast<float>(tile.x) / 2, 0.5f, static_cast<float>(tile.z) / 2}, {1.3f, 0.5f, 1.3f}};
        int through = 0;
        // Only particles of systems marked as still count as grass; others may drift through the
        // box at any time.
        for (ParticleSystem* grass : InScenes().FindAll<ParticleSystem>())
            for (const Particle& tuft : grass->Particles()) through += grass->still && above.Contains(tuft.position);
        return through;
    };
    // Without grass at the start, the zero at the end would prove nothing.
    EXPECT_GT(tufts(), 0);
    PutUp(EObjectType::WoodenFloor, tile);
    Pause(0.5f);
    // The floor has to come from the save, so the grass must be cleared while loading and not just
    // when the piece is put up.
    Save();
    Restart();
    GoOn();
    Pause(1);
    EXPECT_EQ(tufts(), 0);
}

// Plays on the ground of a test scene, where the tests can use fixed coordinates around the
// origin.
class HutScenario : public BuilderTest {
protected:
    void SubstituteResources() override {
        StartUndisturbed();
        // Maps the village to the test scene and makes it the start, so the journey begins there
        // without any change to the shipped table.
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(Tables::FromJson<ILocationSceneBase>(Json::Parse(R"({
            "table": "LocationSceneBase", "startLocation": "TestLocation", "locationScenes": [["FishermanVillage", "TestLocation"]] })")));
    }
};

TEST_F(HutScenario, AHutCanBeBuiltAndUsedAndIsThereAfterARestart) {
    GoOn();
    DestroyZombies();
    Give(EObjectType::Plank, 70);
    Give(EObjectType::Nail, 70);
    Click(AssertUiViewActive<InteractView>().buttonFastBuilding);

    // --- three tiles with walls, a door, stairs and a roof ---
    Choose(Basement);
    Look({0, 0, -18}, {0, 0, 3}); // a stone wall is in between
    // Nothing is pressed here: the preview alone has to give the reason.
    EXPECT_EQ(Shown().WhyNot(), "Something is in the way");
    // Tiles are 6 cells apart, and their borders lie 3 cells from the middle. Thus {0, 0, 3} is
    // the border between the tiles {0, 0, 0} and {0, 0, 6}.
    Build({0, 0, 0}, {0, 0, -3});
    Build({-6, 0, 0}, {0, 0, -3});
    Build({6, 0, 0}, {0, 0, -3}); // a terrace
    Choose(Wall);
    for (int x : {0, -6}) Build({x, 0, 3}, {0, 0, -3});
    // This wall separates the hut from the terrace and is built from the terrace side. The border
    // {-3, 0, 0} stays open, so two tiles form one room.
    Build({3, 0, 0}, {3, 0, 0});
    Build({-9, 0, 0}, {-3, 0, 0});
    Build({0, 0, -3}, {0, 0, -3});
    Choose(Wall, 1);
    Build({-6, 0, -3}, {0, 0, -3});
    Choose(Stair);
    // The stairs stand on level 1, on top of the floor. No roof is built over their tile, which
    // leaves the way up open.
    Build({0, 1, 0}, {-2.6f, 0, 0});
    Choose(Roof);
    Build({-6, 2, 0}, {1.2f, 0, 0});
    Press("[PlacementView] Button - Cancel");
    SetPlayerPosition({-8, 0, -6.5f});
    LookAt({-1, 1.6f, 0});
    Picture("hut_outside");

    // --- the hut keeps an enemy out for a while ---
    SetPlayerPosition({-3, 0.2f, 0});
    // Outside, in front of the door, while the player stands on the other side of it.
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, {-3, 0, -4});
    auto isDamaged = [] {
        for (GameEntity* built : GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Place(), GameMatcher::Parent())))
            if (built->health() < built->permanentMaxHealth()) return true;
        return false;
    };
    WaitUntil(isDamaged, 40, "blows against the hut");
    Picture("hut_siege");
    // The room covers x from -4.5 to 1.5 and z from -1.5 to 1.5, so its middle is at x = -1.5.
    // Measured from there, a point is outside if x is more than 3 away or z more than 1.5.
    Vector3 outside =
        GameEntityExtensions::GetPosition(enemy) - Vector3{-1.5f, 0, 0}; // relative to the middle of the hut
    EXPECT_TRUE(std::abs(outside.x) > 3 || std::abs(outside.z) > 1.5f);
    EXPECT_EQ(Contexts::sharedInstance().attribute().playerEntity()->health(), 100);
    DestroyZombies();

    // --- through the door and up the stairs ---
    SetPlayerPosition({-3, 0, -3.5f});
    LookAt({-3, 1.4f, 0});
    Pause(0.5f);
    Interact();
    Pause(1);
    EXPECT_TRUE(At({-6, 0, -3})->isOpened());
    Picture("hut_door");
    FakeMoveForward();
    Pause(1);
    FakeMoveStop();
    // The door is at z = -1.5 and the player started at -3.5, so this position can only be reached
    // through the opening.
    EXPECT_GT(Player().position().z, -1.3f);
    SetPlayerPosition({1.35f, 0.3f, 0});
    LookAt({-1.5f, 4, 0});
    FakeMoveForward();
    Pause(0.8f);
    FakeMoveStop();
    // A storey is 3 metres high, so the player has arrived on top and not just on the last step.
    EXPECT_GT(Player().position().y, 3);
    Picture("hut_roof");

    // --- a wall is moved ---
    SetPlayerPosition({0, 0, -2.8f});
    LookAt({0, 1.4f, -1.5f});
    // The edit button offers what the player looks at, and Interact then picks it up. After that
    // the piece is placed with Build like a new one.
    Click(AssertUiViewActive<InteractView>().EditPlacementView->ButtonEdit);
    Pause(0.5f);
    Picture("hut_choose");
    Interact();
    Pause(0.5f);
    Build({6, 0, -3}, {0, 0, -3});
    // A move must leave no copy in the old cell, and afterwards the player is out of building
    // mode, with the edit button back.
    EXPECT_FALSE(At({0, 0, -3}));
    EXPECT_TRUE(AssertUiViewActive<InteractView>().EditPlacementView->ButtonEdit->GetObject().ActiveInHierarchy());
    Picture("hut_moved");

    // --- furniture with items inside ---
    GameEntity& chest = PutUp(EObjectType::Chest, {6, 1, 0});
    PutUp(EObjectType::Campfire, {-4, 1, 1});
    Pause(0.5f);
    PutApplesInto(chest);
    RaycastHit boards;
    // The ray starts beside the chest, on the same terrace, and hits only the floor layer, so it
    // measures the boards and not the chest.
    ASSERT_TRUE(Game().engine.physics.Raycast({4, 0.5f, 0}, {0, -1, 0}, boards, 1, LayerMasks::Floor));
    EXPECT_NEAR(boards.point.y, chest.position().y, 0.08f) << "the chest is not on the floorboards";
    SetPlayerPosition({3, 0.15f, 1.3f});
    LookAt({3, 0.4f, 0});
    Pause(0.5f);
    Picture("hut_chest");
    Interact();
    Pause(1);
    AssertUiViewActive<ChestPanelView>();
    Picture("hut_chest_open");
    Close();

    // Three floors, five walls, a door, stairs and a roof are 11 pieces; the chest and the
    // campfire make 13. The moved wall still counts once.
    EXPECT_EQ(Pieces(), 13u);
    SavedThings left = Left();
    Save();
    Restart();
    GoOn();
    EXPECT_EQ(Pieces(), 13u);
    EXPECT_TRUE(Same(Left(), left));

    // --- the roof falls with the last piece that carries it ---
    for (ConstructionPlace wall :
         {ConstructionPlace{-9, 0, 0}, ConstructionPlace{-6, 0, 3}, ConstructionPlace{-6, 0, -3}})
        At(wall)->ReplaceHealth(0);
    Pause(0.5f);
    // The walls and the door around the roof's tile are gone. What is left to carry it are the
    // stairs on the neighbouring tile, so it has to stay until they break as well.
    EXPECT_TRUE(At({-6, 2, 0})) << "the stairs do not carry the roof";
    At({0, 1, 0})->ReplaceHealth(0);
    Pause(0.5f);
    EXPECT_FALSE(At({-6, 2, 0}));

    // --- a chest falls with its floor, but its items are kept ---
    auto apples = [this] {
        return SceneServices().Resolve<IContainerService>().GetCurrentPlayerCountByType(EObjectType::Apple);
    };
    // Counted before the fall, so that only the three apples from the chest make the difference.
    int carried = apples();
    At({6, 0, 0})->ReplaceHealth(0);
    Pause(0.5f);
    EXPECT_FALSE(At({6, 1, 0}));
    EXPECT_EQ(apples(), carried + 3);
}

TEST_F(HutScenario, APieceCraftedWhileBuildingIsNotLogged) {
    GoOn();
    DestroyZombies();
    Give(EObjectType::Plank, 20);
    Give(EObjectType::Nail, 20);
    std::string told;
    // Subscribed after the material was given, so those lines are not collected. The subscription
    // must be kept in a variable for as long as lines are to be heard, and it refers to `told`,
    // which is declared before it and therefore outlives it.
    auto listening = SceneServices().Resolve<SignalBus>().Subscribe<SignalDisplayLog>(
        [&](const SignalDisplayLog& line) { told += Format(line.Message, line.Count) + ";"; });
    Click(AssertUiViewActive<InteractView>().buttonFastBuilding);
    Choose(Basement);
    Build({0, 0, 0}, {0, 0.1f, -3});
    Pause(1);
    // The exact text shows that only the used material is reported. A line for the floor, which
    // was crafted and placed at once, would make the strings differ.
    EXPECT_EQ(told, "-3 Plank;-2 Nail;");
}

/// The player has no material, and the bag fills up before the coins are paid.
TEST_F(HutScenario, APaidPieceIsBuiltEvenWithAFullBag) {
    GoOn();
    DestroyZombies();
    SetPlayerCoins(10);
    Click(AssertUiViewActive<InteractView>().buttonFastBuilding);
    Choose(Basement);
    Look({0, 0, 0}, {0, 0, -3});
    // Without material this opens the window that offers the missing resources for coins, instead
    // of placing the floor.
    Press("[PlacementView] Button - Interact");
    Pause(0.5f);
    auto& world = Contexts::sharedInstance();
    auto& containers = SceneServices().Resolve<IContainerService>();
    // Both the inventory and the worn backpack are filled while that window is open. A negative
    // index says that no cell is free and ends the inner loop; each hammer takes a cell of its
    // own.
    for (Uid bag : {world.container().inventoryEntity()->uid(),
                    EcsEquipmentUtils::WornBackpack(world.container(), world.containerItem())->uid()})
        for (int cell; (cell = containers.GetFreeSlotIndex(bag)) >= 0;)
            containers.AddItem(EObjectType::Hammer, 1, 1, bag, cell);
    Press("[FrictionlessCraftView] Button - AddResourcesForCoins");
    Pause(0.5f);
    EXPECT_TRUE(At({0, 0, 0}));
    // The piece costs 8 of the 10 coins, paid once.
    EXPECT_EQ(Coins(), 2);
    // The crafted floor must be used up by placing it. One left among the items would mean that
    // the player got it twice.
    for (ContainerItemEntity* item : world.containerItem().GetGroup(ContainerItemMatcher::ObjectType()))
        EXPECT_NE(item->objectType(), EObjectType::WoodenFloor) << "there is a second floor among the items";
}

TEST_F(HutScenario, ARoofSnapsToItsWalls) {
    GoOn();
    DestroyZombies();
    Give(EObjectType::Plank, 20);
    Give(EObjectType::Nail, 20);
    // Two tiles side by side with walls on three sides; the side towards negative z stays open for
    // the look from outside.
    for (int x : {0, 6}) PutUp(EObjectType::WoodenFloor, {x, 0, 0});
    for (ConstructionPlace wall : {ConstructionPlace{0, 0, 3}, ConstructionPlace{6, 0, 3}, ConstructionPlace{-3, 0, 0},
                                   ConstructionPlace{9, 0, 0}})
        PutUp(EObjectType::WoodenWall, wall);
    Pause(0.5f);
    Click(AssertUiViewActive<InteractView>().buttonFastBuilding);
    Choose(Roof);
    // Returns the proposed cell with the objection appended, so one comparison covers both: a
    // plain cell also means that nothing speaks against it.
    auto look = [&](const Vector3& from, const Vector3& to) {
        SetPlayerPosition(from);
        LookAt(to);
        Pause(0.2f);
        return ToText(Shown().Place()) + std::string(Shown().WhyNot());
    };
    const std::string left = ToText(ConstructionPlace{0, 2, 0}), right = ToText(ConstructionPlace{6, 2, 0});
    const Vector3 inside{0, 0.1f, 0};
    EXPECT_EQ(look(inside, {0, 1.6f, 1.5f}), left) << "at the wall";
    EXPECT_EQ(look(inside, {0, 0, 0.1f}), left) << "at the player's feet";
    EXPECT_EQ(look(inside, {0, 2.2f, 1.5f}), left) << "slightly upwards";
    EXPECT_EQ(look(inside, {0, 3, 1}), left) << "upwards";
    EXPECT_EQ(look(inside, {3, 1.4f, 0}), right) << "at the rest of the room";
    EXPECT_EQ(look({0, 0.1f, -4}, {0, 1.6f, 1.5f}), left) << "through the open side";
    EXPECT_EQ(look({0, 0.1f, 4}, {0, 1.6f, 1.5f}), left) << "from behind the wall";
    EXPECT_EQ(look({0, 0.1f, -8}, {0, 1.6f, -5}),
              ToText(ConstructionPlace{0, 2, -6}) + "There is nothing to hold it up");
    Picture("roof_nowhere");
    // The same look twice: once the first tile is covered, the preview must go on to the free tile
    // next to it by itself.
    for (auto& next : {left, right}) {
        EXPECT_EQ(look(inside, {0, 1.6f, 1.5f}), next);
        Picture("roof_next");
        UiTest::Press("[PlacementView] Button - Interact");
        Pause(0.3f);
    }
    // With both tiles covered there is no free one to move on to, so the reason appears. A roof is
    // made of the same piece as a floor, hence the name.
    EXPECT_EQ(Shown().WhyNot(), "The wooden floor is there already");
    Press("[PlacementView] Button - Cancel");

    // --- a roof that is moved snaps to other walls, or to the ground ---
    PutUp(EObjectType::WoodenFloor, {0, 0, 12});
    PutUp(EObjectType::WoodenWall, {0, 0, 15});
    SetPlayerPosition(inside);
    LookAt({0, 3, 0.5f});
    Click(AssertUiViewActive<InteractView>().EditPlacementView->ButtonEdit);
    Pause(0.5f);
    Interact();
    Pause(0.5f);
    // The player looks at z = 8, beyond the tile around z = 6, and the roof must snap back to the
    // tile with the wall.
    EXPECT_EQ(look({0, 0.1f, 4}, {0, 1.6f, 8}), ToText(ConstructionPlace{0, 2, 12}));
    // Nothing stands here that could carry a roof, so it lies on the ground at level 0. 30 metres
    // are cell 60, and 6 metres are cell 12.
    EXPECT_EQ(look({30, 0.1f, 3}, {30, 0, 6}), ToText(ConstructionPlace{60, 0, 12}));
}

TEST_F(HutScenario, ADoubleTapPlacesOneRoof) {
    GoOn();
    DestroyZombies();
    Give(EObjectType::Plank, 60);
    Give(EObjectType::Nail, 60);
    // Each wall is on the border between two tiles, so it can carry a roof on either side. That
    // makes six places.
    for (int x : {-6, 0, 6}) {
        for (int z : {0, 6}) PutUp(EObjectType::WoodenFloor, {x, 0, z});
        PutUp(EObjectType::WoodenWall, {x, 0, 3});
    }
    Click(AssertUiViewActive<InteractView>().buttonFastBuilding);
    Choose(Roof);
    SetPlayerPosition({0, 0.1f, 0});
    const char* button = "[PlacementView] Button - Interact";
    // Returns how many pieces the action has added. It first looks at the same point again and
    // waits, so each attempt starts from a settled preview.
    auto roofs = [&](const std::function<void()>& build) {
        LookAt({0, 1.6f, 1.5f});
        Pause(0.5f);
        size_t stood = Pieces();
        build();
        Pause(0.2f);
        return Pieces() - stood;
    };
    EXPECT_EQ(roofs([&] { PressTwice(button); }), 1u);
    // Four presses in a row must add three pieces, while the single double tap before added just
    // one.
    EXPECT_EQ(roofs([&] {
                  PressTwice(button);
                  PressTwice(button);
              }),
              3u)
        << "two double taps do not place three roofs";
    // Two frames after the view has turned, a press must already count for the new place. Together
    // with the attempts before, 1 + 3 + 2 pieces match the six places.
    EXPECT_EQ(roofs([&] {
                  for (float x : {-3.f, 3.f}) {
                      LookAt({x, 1.6f, 1.5f});
                      Frames(2);
                      UiTest::Press(button);
                  }
              }),
              2u)
        << "looking at the next place does not place a roof there";
}

TEST_F(HutScenario, NothingIsBuiltBehindAWall) {
    GoOn();
    DestroyZombies();
    Give(EObjectType::Chest, 1);
    PutUp(EObjectType::WoodenFloor, {0, 0, 0});
    PutUp(EObjectType::WoodenWall, {0, 0, 3});
    TakeFromInventory(EObjectType::Chest);
    // The target is at z = 4, the player at -0.2 and the wall at 1.5. The chest must stay on the
    // near side, in cell {0, 1, 2}, which is z = 1.
    Look({0, 1, 8}, {0, 0.1f, -4.2f}); // behind the wall
    EXPECT_EQ(ToText(Shown().Place()), ToText(ConstructionPlace{0, 1, 2}));
    Picture("wall_before");
}

TEST_F(HutScenario, DoorsOpenAwayFromThePlayer) {
    GoOn();
    DestroyZombies();
    PutUp(EObjectType::WoodenFloor, {0, 0, 0});
    GameEntity& door = PutUp(EObjectType::Door, {0, 0, 3});
    // The door is at z = 1.5, so the player stands 0.8 metres from it, first on one side and then
    // on the other.
    for (float side : {-0.8f, 0.8f}) {
        if (side > 0) PressKey(EKey::Q); // with a keyboard, the button is elsewhere
        SetPlayerPosition({-0.2f, 0.1f, 1.5f + side});
        LookAt({0, 1.4f, 1.5f});
        Pause(0.5f);
        Picture("door");
        EXPECT_FALSE(IsHealthOverTheButton());
        Vector3 before = Player().position();
        Interact();
        Pause(1);
        EXPECT_TRUE(door.isOpened());
        EXPECT_LT(Distance(Player().position(), before), 0.05f) << "the door has pushed the player";
        // Closes the door again, so that the second pass starts as the first one did.
        Interact();
        Pause(1);
    }
}

TEST_F(HutScenario, WindowsOfADestroyedConstructionClose) {
    GoOn();
    DestroyZombies();
    PutUp(EObjectType::WoodenFloor, {0, 0, 0});
    PutUp(EObjectType::WoodenWall, {0, 0, 3});
    PutUp(EObjectType::Chest, {0, 1, 0});
    PutUp(EObjectType::BasicWorkbench, {2, 1, 0});
    Pause(0.5f);
    SetPlayerPosition({0, 0.15f, 1.1f});
    LookAt({0, 0.4f, 0});
    Pause(0.5f);
    Interact();
    AssertUiViewActive<ChestPanelView>();
    // The window is still open when the chest breaks. It must not go on showing a container that
    // is gone.
    At({0, 1, 0})->ReplaceHealth(0);
    AssertUiViewInactive<ChestPanelView>();

    auto scrap = [&] {
        return SceneServices().Resolve<IContainerService>().GetCurrentPlayerCountByType(EObjectType::ScrapIron);
    };
    Give(EObjectType::ScrapIron, 1);
    LookAt({1, 0.4f, 0});
    Pause(0.5f);
    Interact();
    Click(AssertUiViewActive<StationCraftStartView>().ButtonStart->Value);
    // The material is taken when the work starts, so it exists nowhere but in the bench when that
    // breaks.
    EXPECT_EQ(scrap(), 0) << "the bench has not taken the iron for the nails";
    At({2, 1, 0})->ReplaceHealth(0);
    AssertUiViewInactive<StationCraftStartView>();
    Pause(0.2f);
    EXPECT_EQ(scrap(), 1) << "the iron for unfinished nails is not returned";

    // The player still looks at this cell, so the new bench can be used below without turning.
    PutUp(EObjectType::BasicWorkbench, {2, 1, 0});
    for (const ItemVo& item : SceneServices()
                                  .Resolve<IStationUpgradeBase>()
                                  .GetUpgradeSettings(EStationType::BasicWorkbench, 1)
                                  .itemsForUpgrade)
        Give(item.Type, item.Count);
    // Sums the items by type over everything the player carries. Returned items may land in other
    // cells or stacks, and the comparison still holds.
    auto carried = [] {
        std::map<EObjectType, int> count;
        auto& world = Contexts::sharedInstance();
        for (auto* item : EcsEquipmentUtils::CarriedItems(world.container(), world.containerItem()))
            count[item->objectType()] += item->count();
        return count;
    };
    auto before = carried();
    Interact();
    Click(AssertUiViewActive<StationMenuChangeView>().OpenUpgrade->button);
    Click(AssertUiViewActive<StationUpgradeView>().ButtonUpgradeItems->Value);
    EXPECT_NE(carried(), before);
    At({2, 1, 0})->ReplaceHealth(0);
    AssertUiViewInactive<StationUpgradeView>();
    Pause(0.2f);
    EXPECT_EQ(carried(), before) << "the items for an unfinished upgrade are not returned";

    LookAt({0, 1.4f, 1.5f});
    Click(AssertUiViewActive<InteractView>().EditPlacementView->ButtonEdit);
    Pause(0.5f);
    Interact();
    AssertUiViewActive<PlacementView>();
    // A piece that is picked up keeps its entity and its cell until it is put down, so At still
    // finds the wall here.
    At({0, 0, 3})->ReplaceHealth(0);
    AssertUiViewInactive<PlacementView>();
}

TEST_F(HutScenario, AMineCanBeMoved) {
    GoOn();
    DestroyZombies();
    SetPlayerPosition({0, 0, -6});
    PutUp(EObjectType::ExplosiveMine, {0, 0, 0});
    Pause(0.5f); // the mine arms itself, as nobody is near
    SetPlayerPosition({0, 0, -2});
    LookAt({0, 0.1f, 0});
    Click(AssertUiViewActive<InteractView>().EditPlacementView->ButtonEdit);
    Pause(0.5f);
    Interact();
    Pause(0.5f);
    Build({0, 0, -6}, {0, 0, -0.6f}); // at the player's feet
    Pause(1);
    // The mine has armed itself and is put down next to the player. It must still be there after a
    // second, with the player unhurt.
    EXPECT_TRUE(At({0, 0, -6}));
    EXPECT_EQ(Contexts::sharedInstance().attribute().playerEntity()->health(), 100);
}

TEST_F(HutScenario, MaterialInTheBackpackCounts) {
    GoOn();
    DestroyZombies();
    Give(EObjectType::MilitaryBackpack, 1);
    OpenInventory();
    PressInventoryItem(EObjectType::MilitaryBackpack);
    Press("[InventoryView] Button - PutOn");
    Close();
    auto& world = Contexts::sharedInstance();
    Uid backpack =
        EcsEquipmentUtils::FindEquippedItem(world.container(), world.containerItem(), EEquipmentType::Backpack)->uid();
    auto& containers = SceneServices().Resolve<IContainerService>();
    containers.AddItem(EObjectType::Plank, 13, 99, backpack, {});
    Click(AssertUiViewActive<InteractView>().buttonFastBuilding);
    Choose(Wall);
    // The reference to the card is kept while the planks are added, so the panel has to update the
    // text in place.
    auto& card = (*AssertUiViewActive<FastBuildingView>().fastResourcesCollection)[0];
    EXPECT_EQ(card.countText->Value(), "13");
    Picture("wall_card");
    containers.AddItem(EObjectType::Plank, 5, 99, backpack, {});
    Pause(0.2f);
    EXPECT_EQ(card.countText->Value(), "18");
    PutUp(EObjectType::WoodenFloor, {0, 0, 0});
    Look({0, 0, 3}, {0, 0, -3});
    // The place itself is fine, so there is no objection. Missing material shows in the colour
    // alone.
    EXPECT_EQ(Shown().WhyNot(), "");
    EXPECT_TRUE(GhostIsRed()) << "the wall is not red although the nails are missing";
    Picture("wall_without_nails");
    containers.AddItem(EObjectType::Nail, 9, 99, backpack, {});
    Pause(0.2f);
    EXPECT_FALSE(GhostIsRed());
    Picture("wall_with_nails");
}

class AboardScenario : public BuilderTest {
protected:
    // The carriage moves with the train, so a world position is only good until the next journey
    // and has to be computed anew after it.
    Vector3 ToWorld(const Vector3& onGrid) override {
        return GameWorld().carriageEntity()->transform()->TransformPoint(onGrid);
    }
    GameEntity& Aboard(EObjectType type, const ConstructionPlace& cell) {
        return PutUpOn(*GameWorld().carriageEntity(), type, cell);
    }
    // Looks for the particles of shining systems within 1.5 metres of the place and not for the
    // campfire itself, so it also notices a glow left behind.
    bool GlowsAt(const Vector3& place) {
        for (ParticleSystem* light : InScenes().FindAll<ParticleSystem>())
            if (light->shining)
                for (const Particle& part : light->Particles())
                    if (Distance(part.position, place) < 1.5f) return true;
        return false;
    }
};

TEST_F(AboardScenario, FurnitureTravelsWithThePlayer) {
    GoOn();
    DestroyZombies();
    Give(EObjectType::Chest, 1);
    Give(EObjectType::KitchenTable, 1);
    // Along the carriage, cell 18 is 9 metres from its middle. The odd x of the third cell is half
    // a metre to the side, which the table reaches without a full tile.
    constexpr ConstructionPlace Chest{0, 1, 18}, Table{0, 1, -18}, NextToIt{1, 1, -18};
    constexpr Vector3 Behind{0, 0.1f, -1.8f}, Before{0, 0.1f, 1.8f};
    SetPlayerPosition(ToWorld({0, 0.1f, 8}));
    TakeFromInventory(EObjectType::Chest);
    Look({0, 1, 12}, Before); // another chest is already there
    Picture("aboard_red");
    EXPECT_EQ(Shown().WhyNot(), "The chest is in the way");
    Build(Chest, Behind);
    Press("[PlacementView] Button - Cancel");
    TakeFromInventory(EObjectType::KitchenTable);
    Build(Table, Before);
    Press("[PlacementView] Button - Cancel");
    PutApplesInto(*At(Chest));
    Look(Chest, Behind);
    EXPECT_TRUE(IsHealthShownOver(ToWorld({0, 0.5f, 9})));
    Picture("aboard_chest");

    // --- turned, and moved by half a cell ---
    Look(Table, Before);
    Click(AssertUiViewActive<InteractView>().EditPlacementView->ButtonEdit);
    Pause(0.5f);
    Interact();
    Pause(0.5f);
    UiTest::Press("[PlacementView] Button - Right");
    Build(NextToIt, Before);
    EXPECT_LT(Distance(At(NextToIt)->position(), ToWorld({0.5f, 0, -9})), 0.01f);
    Picture("aboard_table");

    auto isAllThere = [&](const char* where) {
        SCOPED_TRACE(where);
        // ASSERT_TRUE leaves only the lambda, before the null pointers are used; the test itself
        // goes on.
        ASSERT_TRUE(At(Chest) && At(NextToIt));
        EXPECT_LT(Distance(GameEntityExtensions::GetPosition(*At(Chest)), ToWorld({0, 0, 9})), 0.01f);
        // The chest that was in the way at the beginning belongs to the carriage and is not
        // counted.
        EXPECT_EQ(Pieces(), 2u);
        auto apples = Contexts::sharedInstance().containerItem().GetEntitiesWithInContainer(At(Chest)->uid());
        EXPECT_EQ(apples.Count(), 1u);
    };
    isAllThere("built");
    SavedThings owned = Owned();
    TravelTo(Station);
    isAllThere("at the station");
    EXPECT_TRUE(Same(Owned(), owned));
    Look(NextToIt, Before);
    Pause(0.5f);
    Picture("aboard_station");
    Interact();
    Pause(1);
    AssertUiViewActive<InventoryView>(); // opens beside the window of the table
    Close();
    Save();
    Restart();
    GoOn();
    isAllThere("after a restart");
    EXPECT_TRUE(Same(Owned(), owned));
    Look(Chest, Behind);
    Interact();
    Pause(1);
    AssertUiViewActive<ChestPanelView>();
    Picture("aboard_later");
    Close();

    // --- nothing can be built on the rails ---
    const Transform& locomotive = *GameWorld().locomotiveEntity()->transform();
    SetPlayerPosition(locomotive.TransformPoint({4, 0, 14}));
    LookAt(locomotive.TransformPoint({0, 0, 14}));
    Click(AssertUiViewActive<InteractView>().buttonFastBuilding);
    Pause(0.5f);
    EXPECT_EQ(Shown().WhyNot(), "The train runs here. Climb aboard to build on it");
    Picture("aboard_rails");

    // Pieces belong to their container: if the carriage goes, nothing may stay behind in the air.
    GameWorld().carriageEntity()->isDestroyed(true);
    Frames(3);
    EXPECT_EQ(Pieces(), 0u);
}

/// An update of the game may remove a piece, and a later one may bring it back.
TEST_F(AboardScenario, APieceThatTheTablesLackIsKeptInTheSave) {
    GoOn();
    DestroyZombies();
    constexpr ConstructionPlace OnDeck{0, 1, 18}, Beside{0, 1, -18}, OnGround{-30, 1, -30}, Near{-30, 0, -30};
    Give(EObjectType::Chest, 1);
    SetPlayerPosition(ToWorld({0, 0.1f, 8}));
    TakeFromInventory(EObjectType::Chest);
    Build(OnDeck, {0, 0.1f, -1.8f});
    Press("[PlacementView] Button - Cancel");
    PutApplesInto(*At(OnDeck));
    PutApplesInto(PutUp(EObjectType::Chest, OnGround));
    PutUp(EObjectType::WoodenFloor, Near);
    Uid bench = Aboard(EObjectType::KitchenTable, Beside).uid();
    Pause(0.5f);
    // Besides the items in the chests, the save now holds work done at a table, which has to
    // survive the missing table row as well.
    SceneServices().Resolve<IStationCraftService>().FrictionlessCraft(bench, EObjectType::Pizza, {}, 0, 1);
    SceneServices().Resolve<IStationCraftSpeedUpService>().SpeedUpAllItems(bench, CompleteActionSourceType::Coins);
    Pause(0.5f);
    // Taken while all tables are complete, as the measure for the end of the test.
    SavedThings owned = Owned(), left = Left();

    auto shipped = Game().engine.resources.Load("tables/ObjectsSettingBase");
    Json::List rows = (*shipped)["objectSettings"].Items();
    // The first entry of a row is the type of the object. Without their rows, chests and kitchen
    // tables are unknown to the game after the restart.
    std::erase_if(rows, [](const Json& row) {
        const std::string& type = row.Items().front().AsText();
        return type == "Chest" || type == "KitchenTable";
    });
    Json lacking = *shipped;
    lacking.Set("objectSettings", rows);
    lacking.Set("table", "ObjectsSettingBase");
    ResourceSubstitute::AddSubstitute(Tables::FromJson<IObjectsSettingBase>(lacking));
    Restart();
    GoOn();
    EXPECT_FALSE(At(OnDeck) || At(Beside) || At(OnGround));
    // The floor stands on the neighbouring level and its row is still there: unknown pieces must
    // not keep the known ones from loading.
    EXPECT_TRUE(At(Near));
    // Leaving the place, coming back and passing through the menu each give the game a chance to
    // write its state without the unknown pieces.
    TravelTo(Station);
    TravelTo(Village);
    BackToMenu();
    GoOn();
    EXPECT_TRUE(At(Near));
    Restart();
    ResourceSubstitute::RemoveSubstitute<IObjectsSettingBase>();
    GoOn();
    EXPECT_TRUE(At(OnDeck) && At(Beside) && At(OnGround));
    EXPECT_TRUE(Same(Owned(), owned));
    EXPECT_TRUE(Same(Left(), left));
}

TEST_F(AboardScenario, ThePlayerCanBuildOnTheTrainFromTheGround) {
    GoOn();
    TravelTo(Station);
    DestroyZombies();
    Give(EObjectType::Campfire, 1);
    // Two walls and a roof make a room that is open at both ends, so one of the looks below can go
    // through it.
    for (int x : {-3, 3}) Aboard(EObjectType::WoodenWall, {x, 0, 18});
    Aboard(EObjectType::WoodenFloor, {0, 2, 18});
    TakeFromInventory(EObjectType::Campfire);
    struct Case {
        Vector3 from, to;
        const char* what;
    };
    for (const Case& look : {Case{{2, 0.1f, 4}, {-3, 1.6f, 4}, "over the deck"},
                             {{2, 0.1f, 4}, {0, 0, 4}, "at the deck"},
                             {{2, 0.1f, 12.6f}, {0.5f, 1.6f, 7.6f}, "through the room"},
                             {{0.9f, 0.1f, -1}, {1.9f, 1.2f, 3}, "past the edge of the deck"},
                             {{2.4f, 0.1f, 13}, {0, 0, 10.8f}, "at the end of the deck"}}) {
        SetPlayerPosition(ToWorld(look.from));
        LookAt(ToWorld(look.to));
        Pause(0.3f);
        EXPECT_EQ(Shown().WhyNot(), "") << look.what;
        // The player stands on the ground beside the deck, and the preview could just as well
        // choose the ground. Each look must choose the carriage.
        EXPECT_EQ(Shown().ContainerEntity(), GameWorld().carriageEntity()) << look.what;
        Picture(Format("beside the train, looking {0}", look.what));
    }
    UiTest::Press("[PlacementView] Button - Interact");
    const std::string_view done = "Done. Look where the next one should go";
    // Checked at once and again after a pause, as the message must neither come late nor give way
    // to an objection about the piece that was just placed.
    EXPECT_EQ(Shown().WhyNot(), done);
    EXPECT_FALSE(GhostIsRed()) << "the piece is red for a frame after it was placed";
    Pause(0.3f);
    EXPECT_EQ(Shown().WhyNot(), done);
    Picture("after placing a piece beside the train");
}

TEST_F(AboardScenario, BenchesOfTheCarriageSayThatTheyCannotBeMoved) {
    GoOn();
    DestroyZombies();
    for (GameEntity* bench : GameWorld().GetGroup(GameMatcher::Station())) {
        if (bench->station().Type != EStationType::WeaponsWorkbench) continue;
        Vector3 place = bench->transform()->Position();
        // The offset is turned with the carriage, so the player stands beside the bench whichever
        // way the train points.
        SetPlayerPosition(place + GameWorld().carriageEntity()->transform()->Rotation() * Vector3{1.3f, -0.8f, 0});
        LookAt(place);
    }
    Click(AssertUiViewActive<InteractView>().EditPlacementView->ButtonEdit);
    Pause(0.5f);
    Picture("bench_stays");
    EXPECT_EQ(InScenes().FindFirst<InteractLinkableText>()->Text->Plain(), "Weapons bench: cannot be moved");
}

/// The player is between the weapons bench and the chest.
TEST_F(AboardScenario, ThePlayerCannotBeLockedInARoomAboard) {
    GoOn();
    DestroyZombies();
    Give(EObjectType::Plank, 40);
    Give(EObjectType::Nail, 30);
    // Borders of one room: z = 1.5 beside the bench, z = 4.5 at the free end, and the roof over
    // the tile around z = 3.
    constexpr ConstructionPlace AtTheBench{0, 0, 3}, Free{0, 0, 9}, Top{0, 2, 6};
    const Vector3 inside{0, 0.1f, 3.9f};
    GameEntity& chest = Aboard(EObjectType::Chest, {0, 1, 2});
    SetPlayerPosition(ToWorld(inside));
    Click(AssertUiViewActive<InteractView>().buttonFastBuilding);
    Choose(Wall, 1);
    Look(AtTheBench, {0.9f, 0.1f, 0.7f});
    // The chest is at z = 1, half a metre from the border, where the door needs room to open. The
    // bench nearby is no obstacle, as the check after the chest's removal shows.
    EXPECT_EQ(Shown().WhyNot(), "The chest would block this door");
    Picture("door_blocked");
    chest.isDestroyed(true);
    Pause(0.3f);
    Look(AtTheBench, {0.9f, 0.1f, 0.7f});
    EXPECT_EQ(Shown().WhyNot(), "") << "the bench blocks the door";
    Press("[PlacementView] Button - Cancel");
    Aboard(EObjectType::Door, Free);
    for (const ConstructionPlace& wall : {AtTheBench, {-3, 0, 6}, {3, 0, 6}}) Aboard(EObjectType::WoodenWall, wall);
    Pause(0.5f);

    Click(AssertUiViewActive<InteractView>().buttonFastBuilding);
    Choose(Roof);
    SetPlayerPosition(ToWorld(inside));
    Aboard(EObjectType::WoodenWall, {0, 0, 15}); // part of the next room, which has no roof yet either
    for (const Vector3& side : {Vector3{0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {-1, 0, 0}})
        for (float up : {0.4f, 0.8f, 2.f}) {
            LookAt(ToWorld(inside + Vector3{0, 1.6f + up, 0} + side));
            Pause(0.2f);
            // Four directions with three heights are twelve looks. All must propose the roof over
            // the player, though the wall put up before the loop could carry one over the next
            // room.
            EXPECT_EQ(ToText(Shown().Place()), ToText(Top)) << side.x << " " << side.z << ", up " << up;
        }
    Picture("roof_over_him");
    UiTest::Press("[PlacementView] Button - Interact");
    Pause(0.5f);
    ASSERT_TRUE(At(Top));
    Press("[PlacementView] Button - Cancel");

    LookAt(ToWorld({0, 1.4f, 4.5f}));
    // The room is closed now. Picking up the door opens the way, and cancelling puts it back, so
    // the player can always get out with these two steps.
    Click(AssertUiViewActive<InteractView>().EditPlacementView->ButtonEdit);
    Picture("locked_in");
    Interact();
    Pause(0.5f);
    AssertUiViewActive<PlacementView>();
    FakeMoveForward();
    Pause(0.6f);
    FakeMoveStop();
    Picture("gone_out");
    Press("[PlacementView] Button - Cancel");
    Pause(0.5f);
    // The border is at z = 4.5, so the player has passed it while the door was in hand. Then the
    // door and the roof must both stand again.
    EXPECT_GT(GameWorld().carriageEntity()->transform()->InverseTransformPoint(Player().position()).z, 4.7f);
    EXPECT_TRUE(At(Free) && At(Top));

    // --- if the player puts the door back while standing in its place, the way stays free ---
    for (float at : {4.4f, 4.5f, 4.6f}) {
        SetPlayerPosition(ToWorld({0, 0.1f, 5.5f}));
        LookAt(ToWorld({-1, 1.4f, 4.5f}));
        Click(AssertUiViewActive<InteractView>().EditPlacementView->ButtonEdit);
        Interact();
        Pause(0.5f);
        // Just before, exactly on and just behind the border at z = 4.5, so cancelling puts the
        // door back where the player stands.
        SetPlayerPosition(ToWorld({-1, 0.1f, at}));
        Press("[PlacementView] Button - Cancel");
        Pause(0.5f);
        LookAt(ToWorld({-1, 1.4f, 12}));
        FakeMoveForward();
        Pause(1);
        FakeMoveStop();
        Vector3 place = GameWorld().carriageEntity()->transform()->InverseTransformPoint(Player().position());
        // Either side will do, as long as the player has come clear of the door instead of being
        // stuck in it.
        EXPECT_GT(std::abs(place.z - 4.5f), 0.35f) << at << " " << place.x << " " << place.z;
        Picture(Format("let_go_{0}", at));
    }
}

TEST_F(AboardScenario, FurnitureCannotBlockADoor) {
    GoOn();
    DestroyZombies();
    Give(EObjectType::Chest, 1);
    Aboard(EObjectType::Door, {0, 0, 15});
    SetPlayerPosition(ToWorld({0, 0.1f, 9.5f}));
    TakeFromInventory(EObjectType::Chest);
    // The door is at z = 7.5. Cell 16 is half a metre away from it and blocks it; cell 18, at 1.5
    // metres, does not.
    Look({0, 1, 16}, {0, 0.1f, 1.7f});
    EXPECT_EQ(Shown().WhyNot(), "It would block the door");
    Picture("chest_before_door");
    Look({0, 1, 18}, {0, 0.1f, 1.7f});
    EXPECT_EQ(Shown().WhyNot(), "");
}

TEST_F(AboardScenario, ThePlayerCanClimbBackThroughAGapInTheRailing) {
    GoOn();
    TravelTo(Station);
    DestroyZombies();
    for (const Vector3& gap : {Vector3{1.4f, 0, -6}, {1.4f, 0, 0}, {1.4f, 0, 6}, {-1.4f, 0, 0}}) {
        float side = gap.x > 0 ? 1.f : -1.f;
        // Starts 4 metres to the side, 1.2 metres below the deck, facing the gap.
        SetPlayerPosition(ToWorld({side * 4, -1.2f, gap.z}));
        Pause(0.3f);
        LookAt(ToWorld({0, 1.5f, gap.z}));
        Picture(Format("gap {0} {1}", gap.x, gap.z));
        FakeMoveForward();
        Pause(1.3f);
        FakeMoveStop();
        Vector3 place = GameWorld().carriageEntity()->transform()->InverseTransformPoint(Player().position());
        // Success means standing at the height of the deck and between its edges. A player stopped
        // at the edge is too far to the side or too low.
        EXPECT_TRUE(place.y > -0.2f && std::abs(place.x) < 1.6f)
            << gap.x << " " << gap.z << ": " << place.x << " " << place.y;
    }
}

TEST_F(AboardScenario, ACampfireGlowsOnlyWhereItStands) {
    GoOn();
    DestroyZombies();
    // 23 o'clock in seconds, so that the fire burns in the dark.
    Contexts::sharedInstance().environment().environmentEntity()->ReplaceTimeTotalSeconds(23 * 3600);
    constexpr ConstructionPlace Before{0, 1, 18}, After{0, 1, -18};
    const Vector3 before = ToWorld({0, 0, 9}), after = ToWorld({0, 0, -9});
    GameEntity& fire = Aboard(EObjectType::Campfire, Before);
    Look(Before, {0, 0.1f, -1.8f});
    Pause(2);
    Picture("fire_glows");
    EXPECT_TRUE(GlowsAt(before));
    Click(AssertUiViewActive<InteractView>().EditPlacementView->ButtonEdit);
    // Click has already paused, so the fire can be picked up right away.
    Interact();
    Pause(1);
    EXPECT_FALSE(GlowsAt(before)) << "the glow stays while the fire is carried";
    Picture("fire_carried");
    Build(After, {0, 0.1f, 1.8f});
    Pause(1);
    EXPECT_TRUE(GlowsAt(after));
    Picture("fire_moved");
    // The reference from the start still names the campfire in its new cell, since moving keeps
    // the entity.
    fire.ReplaceHealth(0);
    Pause(1);
    EXPECT_FALSE(GlowsAt(after));
}

TEST_F(AboardScenario, ARoomBuiltAboardTravelsAlong) {
    GoOn();
    DestroyZombies();
    Give(EObjectType::Plank, 60);
    Give(EObjectType::Nail, 40);
    SetPlayerPosition(ToWorld({0, 0.1f, 9}));
    Click(AssertUiViewActive<InteractView>().buttonFastBuilding);
    constexpr ConstructionPlace Floor{0, 0, 18}, Left{-3, 0, 18}, Right{3, 0, 18}, End{0, 0, 21}, Door{0, 0, 15},
        Top{0, 2, 18};
    // There is no Choose before this, so it depends on the panel having a floor selected when it
    // opens.
    Build(Floor, {0, 0.1f, -0.5f}); // below the player's feet
    Choose(Wall);
    Look(Left, {1.5f, 0.2f, 0});
    Picture("aboard_ghost");      // in front of the grass
    Build(Left, {1.5f, 0.2f, 0}); // in place of the railing
    Build(Right, {-1.5f, 0.2f, 0});
    Build(End, {0, 0.2f, -1.5f});
    Choose(Wall, 1);
    Build(Door, {0, 0.2f, 1.5f});
    Choose(Roof);
    Build(Top, {0, 0.2f, -0.9f});
    Press("[PlacementView] Button - Cancel");
    SetPlayerPosition(ToWorld({0.9f, 0.1f, 2.9f}));
    LookAt(ToWorld({0, 1.4f, 8}));
    Pause(0.5f);
    Picture("aboard_room");
    TravelTo(Station);
    // All six pieces must have come along: the floor, three walls, the door and the roof.
    for (const ConstructionPlace& cell : {Floor, Left, Right, End, Door, Top}) EXPECT_TRUE(At(cell)) << ToText(cell);
}

/// The player gets the items from the chests that fall.
TEST_F(AboardScenario, UnsupportedPiecesFallAfterARestart) {
    GoOn();
    DestroyZombies();
    // Offsets from the tile of a house. Their heights 0, 2 and 3 are compared with `breaks` at the
    // end.
    constexpr ConstructionPlace Beside{3, 0, 0}, Above{0, 2, 0}, Chest{0, 3, 0};
    enum { Nothing = 9, Wall = 0, Roof = 2 }; // height above the floor
    struct {
        bool isAboard;
        int breaks;
        ConstructionPlace tile;
    } houses[] = {{true, Wall, {0, 0, 18}},
                  {true, Nothing, {0, 0, -18}},
                  {false, Wall, {-30, 0, 36}},
                  {false, Nothing, {-42, 0, 36}},
                  {false, Roof, {-54, 0, 36}}};
    for (auto& house : houses) {
        auto put = [&](EObjectType type, const ConstructionPlace& cell) -> GameEntity& {
            return house.isAboard ? Aboard(type, house.tile + cell) : PutUp(type, house.tile + cell);
        };
        // Aboard, the deck itself carries the wall, so the tile has a trap instead of a floor.
        put(house.isAboard ? EObjectType::BarbedWire : EObjectType::WoodenFloor, {0, 0, 0});
        put(EObjectType::WoodenWall, Beside);
        put(EObjectType::WoodenFloor, Above);
        PutApplesInto(put(EObjectType::Chest, Chest));
    }
    Pause(0.5f);
    auto apples = [this] {
        return SceneServices().Resolve<IContainerService>().GetCurrentPlayerCountByType(EObjectType::Apple);
    };
    int carried = apples();
    for (auto& house : houses)
        if (house.breaks != Nothing) At(house.tile + (house.breaks == Wall ? Beside : Above))->ReplaceHealth(0);
    // Just three frames, not the half second other tests give a fall, so the restart comes right
    // after the break.
    Frames(3);
    Restart();
    GoOn();
    Pause(1);
    for (auto& house : houses)
        for (ConstructionPlace cell : {Beside, Above, Chest})
            EXPECT_EQ(!At(house.tile + cell), cell.y >= house.breaks) << ToText(house.tile + cell);
    // Three of the five houses break, and each drops a chest with three apples.
    EXPECT_EQ(apples(), carried + 9);
}

/// The player should not buy a second chest by one click too many.
TEST_F(AboardScenario, PlacingTheLastPieceTellsTheCostOfAnother) {
    GoOn();
    DestroyZombies();
    Give(EObjectType::Chest, 1);
    // Exactly the parts for one more chest, so a purchase is possible and the early click below
    // has something to waste.
    for (const ItemVo& part :
         SceneServices().Resolve<IBlueprintReceiptService>().GetReceiptNullable(EObjectType::Chest)->income)
        Give(part.Type, part.Count);
    SetPlayerPosition(ToWorld({0, 0.1f, 8}));
    TakeFromInventory(EObjectType::Chest);
    auto& view = AssertUiViewActive<PlacementView>();
    auto click = [&] {
        UiTest::Press("[PlacementView] Button - Interact");
        Pause(0.3f);
        return Pieces();
    };
    Look({0, 1, 18}, {0, 0.1f, -1.8f});
    EXPECT_EQ(view.whyNotText->Value(), "");
    EXPECT_EQ(click(), 1u);
    EXPECT_EQ(view.whyNotText->Value(), "Done. Look where the next one should go");
    // With the only chest placed, looking elsewhere replaces the message of success by the price
    // of the next one.
    Look({0, 1, -18}, {0, 0.1f, 1.8f});
    EXPECT_TRUE(view.whyNotText->Value().starts_with("You have none left. Another one takes"));
    Picture("aboard_price");
    EXPECT_EQ(click(), 1u) << "a click too early buys another chest";
    // After a second the player has had time to read the price, and the same click now buys and
    // places.
    Pause(1);
    EXPECT_EQ(click(), 2u);
}

TEST_F(AboardScenario, AWallIsPlacedOnTheBorderThePlayerLooksAt) {
    GoOn();
    DestroyZombies();
    Give(EObjectType::Plank, 20);
    Give(EObjectType::Nail, 20);
    SetPlayerPosition(ToWorld({0, 0.1f, 9}));
    Click(AssertUiViewActive<InteractView>().buttonFastBuilding);
    Choose(Wall);
    constexpr ConstructionPlace Ahead{0, 0, 21}, Right{3, 0, 18}, Behind{0, 0, 15};
    // The player stands at z = 9, in the middle of the tile. The far points are 11 to 29 metres
    // away, so the direction has to decide and not the point itself.
    struct {
        Vector3 at;
        ConstructionPlace border;
        const char* what;
    } looks[] = {{{0, 1.6f, 30}, Ahead, "straight ahead"},
                 {{0, 0, 10.5f}, Ahead, "at the foot of the wall"},
                 {{20, 1.6f, 9}, Right, "to the side"},
                 {{0, 1.6f, -20}, Behind, "back"}};
    auto lookAt = [&](const Vector3& point) {
        LookAt(ToWorld(point));
        Pause(0.2f);
        return ToText(Shown().Place());
    };
    for (auto& look : looks) EXPECT_EQ(lookAt(look.at), ToText(look.border)) << look.what;
    // The last look went back, so the view is turned to the first border again before the wall is
    // placed.
    lookAt(looks[0].at);
    UiTest::Press("[PlacementView] Button - Interact");
    Pause(0.5f);
    EXPECT_TRUE(At(Ahead));
    // The border is taken now. The preview must stay there and give a reason rather than jump to a
    // free border.
    EXPECT_EQ(lookAt(looks[1].at), ToText(Ahead)) << "the place changes although the player looks at the same border";
    EXPECT_NE(Shown().WhyNot(), "");
    Aboard(EObjectType::Door, Right);
    for (float height : {0.1f, 1.6f, 2.6f}) {
        lookAt({1.5f, height, 9});
        EXPECT_EQ(Shown().WhyNot(), "The door is there already") << height;
    }
}

TEST_F(AboardScenario, WallsAndDoorsReplaceTheRailing) {
    GoOn();
    DestroyZombies();
    // Counts the colliders that are active and tagged as railing, which is what would stop the
    // player.
    auto railings = [this] {
        size_t count = 0;
        for (Collider* collider : InScenes().FindAll<Collider>())
            count += collider->IsActive() && collider->GetObject().Tag() == "Railing";
        return count;
    };
    const size_t all = railings();
    GameEntity& wall = Aboard(EObjectType::WoodenWall, {-3, 0, 18});
    Aboard(EObjectType::Door, {3, 0, 18});
    Aboard(EObjectType::WoodenWall, {0, 0, 21}); // across the deck
    SetPlayerPosition(ToWorld({0, 0.1f, 4}));
    LookAt(ToWorld({0, 0.6f, 9}));
    Pause(0.5f);
    Picture("aboard_railing");
    // The wall and the door at the sides each take the place of one railing. The wall across the
    // deck replaces none.
    EXPECT_EQ(railings(), all - 2);
    wall.ReplaceHealth(0);
    Pause(0.5f);
    // The railing behind the broken wall is back, while the one behind the door stays away.
    EXPECT_EQ(railings(), all - 1);
}

} // namespace
