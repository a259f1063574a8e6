/*
 * Checks how loot containers, chests, blockages and stations get their entities, and how their
 * views behave when they are hit, hidden or moved. LocationThingsTest supplies small tables,
 * scripted dice and a repository of linked entities. A typical test makes a view, hands it to a
 * service from the world and finds the entity again by the hash of the view. StationSetupTest
 * builds on this with the tables and services of crafting stations. The tests of animations and
 * effects move time on by hand with engine.Step.
 */
#include "building/construction_destroy_effect.h"
#include "building/construction_settings.h"
#include "building/placement_service.h"
#include "crafting/craft_services.h"
#include "crafting/receipts.h"
#include "crafting/restoration.h"
#include "crafting/station_setup.h"
#include "crafting/station_view.h"
#include "engine/container/named_services.h"
#include "engine/engine.h"
#include "engine/math/fake_random.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "engine/render/model.h"
#include "engine/render/room_lamp.h"
#include "engine/time/date_time.h"
#include "environment/environment_settings.h"
#include "items/container_settings.h"
#include "items/item_harness.h"
#include "items/loot.h"
#include "items/loot_views.h"
#include "model/action.h"
#include "model/components/blockage_vo.h"
#include "model/craft_station.h"
#include "model/game.h"
#include "model/records/container_id.h"
#include "model/records/object_type.h"
#include "model/restorable.h"
#include "model/screen/fake_equipment_view.h"
#include "model/systems/linked_entity_repository.h"
#include "places/blockages.h"
#include "places/world_objects.h"
#include "train/carriage_chests.h"
#include "world/fake_highlights.h"
#include "world/pools.h"
#include "world/presentation.h"
#include "world/sound_fx_helper.h"
#include "world/view_pools.h"

#include <gmock/gmock.h>

using enum EObjectType;
using testing::ElementsAre;

namespace {

// The order of the fields matters: contexts refers into world, and the views given out by Stand
// point to effects and highlights.
struct LocationThingsTest : testing::Test {
    ItemWorld world{{"AddItemInContainerSystem"}};
    Contexts& contexts = world.contexts;
    Engine engine;
    FakeHighlights highlights;
    FxRepository effects{std::vector<IFxObjectPool*>()};
    // This value answers when a test has not scripted its own numbers in next. It stays below 1,
    // so a choice from a range lands on the last entry and not past it.
    FakeRandom dice{0.999f}; // the highest numbers
    LinkedEntityRepository links;
    Uid location = UidGenerator::Next();

    LocationThingsTest() {
        Container& container = *world.container;
        // Car01 has no row in this simple table. The last part of
        // LootIsChosenWhenAContainerIsCreated depends on that.
        world.Table<ISimpleDropContainersBase>(
            R"({ "containers": [["Box01", "Box", 2, 3, [["Wood", 1, 2, 4], ["None", 3, 1, 1]]]] })");
        world.Table<ILockedDropContainersBase>(
            R"({ "containers": [["Weapon_Source_01", "Safe", 2, 1, [["Ak47", 1, 1, 1]], 5, 1]] })");
        world.Table<IComplexDropContainersBase>(
            R"({ "containers": [["Car01", "Car", 0, 1, [["Wood", 1, 2, 2]], [["Nail", 1, 7, 7]], 20, 2]] })");
        world.Table<IGlobalContainerSettingsBase>(R"({ "containerCapacity": 10, "lockedContainerCapacity": 4 })");
        world.Table<IHouseSettingsBase>(R"({ "allSettings": [["Food_Source_01", 2, 2, 50]] })");
        world.Table<IChestsBase>(R"({ "chests": [["Chest", [8, 0, 0]]] })");
        container.Bind<IRandomProvider>().FromInstance(dice);
        container.Bind<ILinkedEntityRepository>().FromInstance(links);
        container.BindInterfacesTo<DropContainerService>().AsSingle();
        container.BindInterfacesTo<DropContainerFactory>().AsSingle();
        container.BindInterfacesTo<HouseContainerPlacesCalculator>().AsSingle();
        container.BindInterfacesTo<GameChestInitService>().AsSingle();
        container.BindInterfacesTo<ChestContainerInitService>().AsSingle();
        container.BindInterfacesTo<BlockageFactory>().AsSingle();
        world.Frames();
    }
    // Fields are destroyed in reverse order, so engine and its views would go before world and its
    // entities. Destroying the linked entities here, while the views still exist, keeps an entity
    // from outliving the view it is linked to.
    ~LocationThingsTest() override {
        for (auto* entity : contexts.game().GetGroup(GameMatcher::Link()).GetEntities())
            entity->Destroy(); // before their views
    }
    template <class View>
    View& Stand(std::string name) {
        // The object belongs to engine.scenes and the caller gets just a reference. The view does
        // not come out of the container, so its two services are handed over here.
        View& view = engine.scenes.Create(std::move(name)).template Add<View>();
        view.template Give<IFxRepository, IObjectHighlightService>(effects, highlights);
        return view;
    }
    // A thing in the world and its contents are two entities in two contexts that share one uid.
    // The result is dereferenced at once, so the container entity must already exist; for a chest
    // that means after CreateOrInit.
    ContainerEntity& ContainerOf(const GameEntity& entity) {
        return *contexts.container().GetEntityWithUid(entity.uid());
    }
};

} // namespace

TEST_F(LocationThingsTest, LootIsChosenWhenAContainerIsCreated) {
    auto& factory = world.Service<IDropContainerFactory>();
    // The numbers are used in pairs, one for the item and one for its count. 0.1 and 0.5 give Wood
    // and the middle of 2 to 4, which is 3; 0.9 gives None; 0.1 and 0.999 give Wood and 4.
    // Together that is 3 + 4 = 7 Wood in one slot.
    dice.next = {0.1f, 0.5f, 0.9f, 0, 0.1f, 0.999f}; // wood, middle count; nothing; wood, highest count
    auto& view = Stand<FurnitureDropContainerView>("Shelf");
    GameEntity& box = factory.CreateFromView(EDropContainerType::Simple, EContainerID::Box01, view);
    world.Frames();
    EXPECT_EQ(world.In(box.uid()), "0: 7 Wood");
    EXPECT_EQ(box.inspectionTime().ConstTimeS, 2);
    EXPECT_EQ(ContainerOf(box).capacity(), 10);
    EXPECT_EQ(links.TryGet(view.Hash()), &box);

    // The empty variant still gets its lock, its key and its price from the table; the row of
    // Weapon_Source_01 ends with 5 coins and 1 key.
    GameEntity& safe = factory.CreateEmptyFromView(EDropContainerType::Locked, EContainerID::Weapon_Source_01,
                                                   Stand<FurnitureDropContainerView>("Safe"));
    EXPECT_TRUE(safe.isLocked());
    EXPECT_EQ(safe.keys(), 1);
    EXPECT_EQ(safe.coins(), 5);

    GameEntity& car = factory.CreateFromView(EDropContainerType::Complex, EContainerID::Car01,
                                             Stand<FurnitureDropContainerView>("Car"));
    world.Frames();
    // A complex container is two containers: the open one has the uid of the car, and a locked one
    // inside it has a uid of its own. Here the outer one holds the 2 Wood and the trunk 14 Nail,
    // two times the 7 that the row fixes.
    ContainerEntity& trunk = *ContainerExtensions::TryGetInnerContainer(contexts.container(), car.uid());
    EXPECT_EQ(world.In(car.uid()) + " | " + world.In(trunk.uid()), "0: 2 Wood | 0: 14 Nail");
    EXPECT_TRUE(trunk.isLocked());
    EXPECT_EQ(trunk.coins(), 20);
    // The row of the car has 0 where the box has 2, and a time of zero leaves the component out
    // instead of storing 0.
    EXPECT_FALSE(car.hasInspectionTime());

    // The capture has to exist before the call that logs. An id without a row is reported as an
    // error, yet the entity is still created and linked, so the caller gets a usable reference.
    LogCapture log;
    GameEntity& unknown = factory.CreateFromView(EDropContainerType::Simple, EContainerID::Car01,
                                                 Stand<FurnitureDropContainerView>("Hay"));
    EXPECT_THAT(log.Errors(), ElementsAre("Null simple container, Simple type, containerID: Car01, view: Hay"));
    EXPECT_TRUE(unknown.hasLink());
}

TEST_F(LocationThingsTest, SomeFurnitureOfAHouseHoldsItems) {
    std::vector<Ref<FurnitureDropContainerView>> views;
    for (auto name : {"A", "B", "C"}) {
        auto& view = Stand<FurnitureDropContainerView>(name);
        view.id = EContainerID::Box01;
        views.emplace_back(view);
    }
    // The first number picks how many pieces are filled, here from 2 to 2. Two high numbers leave
    // the order A, B, C as it is. The last two are held against the 50 percent of the house: 0.4
    // is below and gives the main loot, 0.6 is above and leaves the piece its own id.
    dice.next = {0.5f, 0.999f, 0.999f, 0.4f, 0.6f}; // two pieces; in the same order; the first has the main loot
    auto places = world.Service<IHouseContainerPlacesCalculator>().Calculate(views, EContainerID::Food_Source_01,
                                                                             EDropContainerType::Simple);
    ASSERT_EQ(places.FilledContainers.size(), 2u);
    EXPECT_EQ(places.FilledContainers[0].ContainerID, EContainerID::Food_Source_01);
    EXPECT_EQ(places.FilledContainers[1].ContainerID, EContainerID::Box01);
    // The type passed to Calculate was Simple, so it does not carry over to a piece that keeps its
    // own id.
    EXPECT_EQ(places.FilledContainers[1].ContainerType, EDropContainerType::Complex);
    ASSERT_EQ(places.EmptyContainers.size(), 1u);
    // Furniture that was not picked is handed back as well, so that it can be set up without loot.
    // With the order unchanged this is C.
    EXPECT_EQ(places.EmptyContainers[0].View, views[2]);
}

TEST_F(LocationThingsTest, ASavedChestKeepsItsItems) {
    Uid saved = UidGenerator::Next();
    // Just the container entity exists at first, as the saved half of a chest. Owner and index tie
    // it to a view: the player passed to InitChests below and the index 1 of the second view.
    ContainerEntity& old = ContainerExtensions::CreateChest(contexts.container(), saved, Chest, world.player);
    old.AddCapacity(9);
    old.AddIndex(1);
    // Items are stored under the uid of their container, so they stay with the chest as long as it
    // gets this uid again.
    world.Put(Apple, 3, saved, 0);

    std::vector<Ref<ChestView>> views;
    for (int index : {0, 1}) {
        auto& view = Stand<ChestView>("Chest");
        view.index = index;
        view.objectType = Chest;
        views.emplace_back(view);
    }
    auto& chests = world.Service<IGameChestInitService>();
    chests.InitChests(views, world.player);
    // The second call must find the entities of the first one. If it made new ones, the count
    // below would be 4 instead of 2.
    chests.InitChests(views, world.player);
    auto made = contexts.game().GetGroup(GameMatcher::Chest());
    ASSERT_EQ(made.Count(), 2);
    // InitChests makes the game entities and this step their containers. Index 0 has no saved
    // container and gets a new one with the 8 from the table; index 1 takes up the old one, so
    // there are 2 containers at the end and not 3.
    for (GameEntity* chest : made.GetEntities()) world.Service<IChestContainerInitService>().CreateOrInit(*chest);
    EXPECT_EQ(links.Get(views[1]->Hash()).uid(), saved);
    EXPECT_EQ(ContainerOf(links.Get(views[0]->Hash())).capacity(), 8);
    EXPECT_EQ(contexts.container().GetGroup(ContainerMatcher::Chest()).Count(), 2);
}

TEST_F(LocationThingsTest, AClearedBlockageNoLongerBlocksTheWay) {
    auto& factory = world.Service<IBlockageFactory>();
    auto& tree = Stand<BlockageView>("Tree");
    GameEntity& entity = factory.Create({.type = EBlockageType::FallenTree, .requiredItems = {{Wood, 1}}}, tree);
    EXPECT_TRUE(entity.isCanBeInteracted());
    EXPECT_EQ(links.TryGet(tree.Hash()), &entity);

    GameEntity& cleared = contexts.game().CreateEntity();
    cleared.AddUid(UidGenerator::Next());
    // Invisible marks the blockage as already cleared. It has to be set before InitExisting, which
    // decides by it whether the thing can be used.
    cleared.isInvisible(true);
    auto& car = Stand<BlockageView>("Car");
    auto& obstacle = car.GetObject().Add<NavMeshObstacle>();
    factory.InitExisting(cleared, {.type = EBlockageType::BrokenCar}, car);
    // The data of the blockage is still restored, but a cleared one gets no interaction and no
    // entry in the repository, and its obstacle is switched off so that paths lead through the
    // spot.
    EXPECT_EQ(cleared.blockageVo().type, EBlockageType::BrokenCar);
    EXPECT_FALSE(cleared.isCanBeInteracted());
    EXPECT_FALSE(links.HasItem(car.Hash()));
    EXPECT_FALSE(obstacle.Enabled()) << "enemies still walk around the cleared blockage";
}

TEST_F(LocationThingsTest, TakenItemsFadeOut) {
    Container& container = *world.container;
    world.Table<IObjectBase>(R"({ "objects": [["Apple", ["objects/food"]]] })");
    world.Table<IEnvironmentSettings>(R"({ "previewLootDestroyDelaySec": 1 })");
    // The fade runs on the clock of engine, so engine.Step moves it on. The station tests bind
    // world.clock instead.
    container.Bind<Clock>().FromInstance(engine.clock);
    container.Bind<Scenes>().FromInstance(engine.scenes);
    container.Bind<IFxRepository>().FromInstance(effects);
    container.Bind<IObjectHighlightService>().FromInstance(highlights);
    container.BindInterfacesTo<ObjectPreviewService>().AsSingle();
    engine.Step(0.1f);
    world.Service<IObjectPreviewService>().Show(Apple, {1, 0, 2}, Quaternion());
    auto models = engine.scenes.FindAll<Model>();
    ASSERT_EQ(models.size(), 1u);
    // Five steps of 0.1 s are half of the delay of 1 s, so the alpha has gone from 1 to about 0.5.
    // Five more reach the end and the model is removed; the pointers in models must not be used
    // after that.
    for (int frame = 0; frame < 5; frame++) engine.Step(0.1f);
    EXPECT_NEAR(models[0]->material->color.a, 0.5f, 0.01f);
    for (int frame = 0; frame < 5; frame++) engine.Step(0.1f);
    EXPECT_TRUE(engine.scenes.FindAll<Model>().empty());
}

namespace {

/// Stations with their views, and the systems that complete them.
struct StationSetupTest : LocationThingsTest {
    struct Effects final : IFxHelper {
        // Keeps the last value passed to SetInProcess. All stations of a test share this one
        // object, so with several stations the last call counts.
        bool isOn = false;
        bool IsInitialized() const override { return true; }
        void Init(std::vector<Ref<ParticleSystem>>, std::vector<Ref<SceneObject>>,
                  std::vector<Ref<AudioSource>>) override {}
        void SetInProcess(bool on) override { isOn = on; }
    } fx;
    ConstructionDestroyEffectViewPool dust;
    FakeEquipmentView equipment;

    StationSetupTest() {
        Container& container = *world.container;
        world.Table<IConstructionsBase>("{}");
        world.Table<IStationReceiptsBase>(R"({ "receipts": [["BasicWorkbench", 0, 1, 60, 4, [], ["Nail", 2]]] })");
        world.Table<IStationLevelBonusBase>(R"({ "values": [["BasicWorkbench", [[1, 0]]]] })");
        world.Table<IRestorableBase>(R"({ "settings": [["Workbench", 600, 30, [["Wood", 3]]]] })");
        container.Bind<Clock>().FromInstance(world.clock);
        container.BindInterfacesTo<DateTimeService>().AsSingle();
        container.Bind<IEquipmentView>().FromInstance(equipment);
        container.BindInterfacesTo<StationReceiptService>().AsSingle();
        container.BindInterfacesTo<StationSlotService>().AsSingle();
        container.BindInterfacesTo<StationCraftService>().AsSingle();
        container.BindInterfacesTo<StationCraftInitService>().AsSingle();
        container.BindInterfacesTo<RestorableFactory>().AsSingle();
        container.BindInterfacesTo<GameStationInitService>().AsSingle();
    }

    StationView& Station(int index, std::string_view fields = "{}") {
        auto& view = Stand<StationView>("Station");
        // The fields are read before Ready runs, so index, objectType and stationType from the
        // text would be overwritten, while others such as restorable stay.
        JsonReader("test").Read(Json::Parse(fields), view);
        return Ready(view, index);
    }
    // Also used for stations that come from a scene object. Whatever type the object had, it
    // becomes a BasicWorkbench, because the tables above have rows for that type alone.
    StationView& Ready(StationView& view, int index) {
        view.Give<IConstructionsBase, IConstructionDestroyEffectViewPool, IFxHelper, IStationSlotService>(
            world.Service<IConstructionsBase>(), dust, fx, world.Service<IStationSlotService>());
        view.Give(contexts.action(), contexts.craftStation(), contexts.restorable(), engine.timers);
        view.Index(index);
        view.objectType = Workbench;
        view.stationType = EStationType::BasicWorkbench;
        return view;
    }
    // The order is fixed: InitStations finds or makes the game entity and files it under the hash
    // of the view, and CreateOrInit then finds or makes the crafting entity with the same uid.
    CraftStationEntity& SetUpStation(StationView& view) {
        world.Service<IGameStationInitService>().InitStations({view}, location);
        GameEntity& entity = links.Get(view.Hash());
        world.Service<IStationCraftInitService>().CreateOrInit(entity);
        return *contexts.craftStation().GetEntityWithUid(entity.uid());
    }
};

} // namespace

TEST_F(StationSetupTest, ASavedStationContinuesItsWork) {
    Uid uid = UidGenerator::Next();
    // A saved station is a game entity and a crafting entity with one uid. Owner and index 3 are
    // what the view made below is matched by, so both must agree with it.
    GameEntity& game = contexts.game().CreateEntity();
    game.AddUid(uid);
    game.AddOwner(location);
    game.AddIndex(3);
    game.AddStation(EStationType::BasicWorkbench);
    CraftStationEntity& saved =
        CraftStationExtensions::CreateStation(contexts.craftStation(), uid, location, EStationType::BasicWorkbench);
    saved.isInProcessing(true);
    world.Put(Nail, 6, uid, 0);

    StationView& view = Station(3);
    CraftStationEntity& station = SetUpStation(view);
    EXPECT_EQ(&station, &saved);
    // No coins were set on the saved entity, so the price of 12 is worked out again while the
    // station is set up.
    EXPECT_EQ(station.coins(), 12);
    EXPECT_EQ(world.Service<IStationSlotService>().GetStationSlot(uid)->count(), 6);
    EXPECT_TRUE(fx.isOn);

    world.Service<IGameStationInitService>().InitStations({view}, location); // changes nothing
    EXPECT_EQ(contexts.game().GetEntitiesWithOwner(location).Count(), 1);
    // Two views with index 4 in one location could not be told apart when a saved station is
    // looked up, so this is refused with an exception.
    EXPECT_THROW(world.Service<IGameStationInitService>().InitStations({Station(4), Station(4)}, location),
                 std::logic_error);
}

TEST_F(StationSetupTest, ABrokenStationHasNoOutputSlot) {
    CraftStationEntity& station = SetUpStation(Station(0, R"({ "restorable": true })"));
    EXPECT_FALSE(station.hasOutcomeSlot());
    Uid uid = station.uid();
    // While it is broken, the station has a slot that waits for Wood, the material in its restore
    // settings, and holds 0 of it.
    EXPECT_EQ(world.In(uid), "0: 0 Wood");
    EXPECT_EQ(contexts.restorable().GetEntityWithUid(uid)->owner().Uid, location);
    // The restorable entity shares the uid of the station. Restoring adds the output slot to the
    // same crafting entity, so the reference taken above sees it.
    contexts.restorable().GetEntityWithUid(uid)->restoreStrategy()->Restore(uid);
    EXPECT_TRUE(station.hasOutcomeSlot());
}

TEST_F(StationSetupTest, ABedThatIsMovedWhileItsCropRipensLooksRight) {
    SceneObject& object = engine.scenes.Instantiate("objects/gardenBed");
    auto isSeen = [](const Model* part) { return part->IsActive(); };
    CraftStationEntity& bed = SetUpStation(Ready(*object.Get<StationView>(), 0));
    auto& view = *object.Get<StationView>();
    GameEntity& entity = *view.LinkedEntity();
    // The slot learns what grows before OnInProcessing is called, so the view can look it up
    // there.
    world.Service<IStationSlotService>().GetStationSlot(bed.uid())->AddObjectType(Radish);
    bed.isInProcessing(true);
    view.OnInProcessing(bed);

    // The callbacks are called by hand, each after its flag has changed. The crop ripens while the
    // bed is hidden, and the end of the process must not switch the grown plants on at the old
    // place.
    view.OnHidden(entity);
    bed.isInProcessing(false);
    bed.isCompleted(true);
    view.OnInProcessingRemoved(bed);
    EXPECT_TRUE(std::ranges::none_of(object.GetAllInChildren<Model>(), isSeen)) << "the old place is not empty";

    view.OnHiddenRemoved(entity);
    // The bed is visible again and starts a second round. Hiding must not have left the sprouts
    // switched off for good.
    bed.isCompleted(false);
    bed.isInProcessing(true);
    view.OnInProcessing(bed);
    EXPECT_TRUE(isSeen(object.Find("Sprouts")->Get<Model>())) << "the next sprouts are invisible";
}

TEST_F(StationSetupTest, AFireThatIsMovedLeavesNoLightOrSoundBehind) {
    SceneObject& object = engine.scenes.Instantiate("objects/bonfire");
    auto& view = Ready(*object.Get<StationView>(), 0);
    SetUpStation(view);
    auto isActive = [](const Component* part) { return part->IsActive(); };
    auto lights = object.GetAllInChildren<Lantern>();
    auto sounds = object.GetAllInChildren<AudioSource>();
    // Both none_of and all_of are true for an empty list, so without this check the test would
    // pass on an object that has no lights or sounds.
    ASSERT_TRUE(!lights.empty() && !sounds.empty());
    view.OnHidden(*view.LinkedEntity());
    EXPECT_TRUE(std::ranges::none_of(lights, isActive) && std::ranges::none_of(sounds, isActive));
    view.OnHiddenRemoved(*view.LinkedEntity());
    EXPECT_TRUE(std::ranges::all_of(lights, isActive) && std::ranges::all_of(sounds, isActive));
}

TEST_F(StationSetupTest, ThePreviewOfAFireMakesNoSound) {
    // The world is at full loudness, so silence in this test cannot come from the volume.
    struct Loud final : IWorldLoudness {
        float Now() const override { return 1; }
        Subscription OnChange(std::function<void()>) override { return {}; }
    } loud;
    Container& container = *world.container;
    world.Table<IObjectBase>(R"({ "objects": [["Brazier", ["objects/brazier"]]] })");
    container.Bind<Scenes>().FromInstance(engine.scenes);
    container.Bind<IWorldLoudness>().FromInstance(loud);
    container.Bind<IConstructionDestroyEffectViewPool>().FromInstance(dust);
    BindServices(container, {"ConstructionPreviewFactory"});
    world.Service<IConstructionPreviewFactory>().Create(Brazier);
    // Two steps give a sound that starts with its object, or one frame later, the chance to begin
    // before the check.
    engine.Step(0.1f);
    engine.Step(0.1f);
    EXPECT_TRUE(std::ranges::none_of(engine.scenes.FindAll<AudioSource>(), &AudioSource::IsPlaying));
}

TEST_F(LocationThingsTest, AWallUnderFireStaysInItsPlace) {
    auto& wall = *engine.scenes.Instantiate("objects/wall").Get<FurnitureView>();
    GameEntity& entity = contexts.game().CreateEntity();
    // Each shot comes 0.1 s after the last, when the shake before it may still be running. A shake
    // that took the shifted place as its start would add up over 50 shots; after 1 s of rest the
    // wall must be back within 0.001.
    for (int shot = 0; shot < 50; shot++) {
        wall.OnInteracted(entity);
        engine.Step(0.1f);
    }
    for (int frame = 0; frame < 10; frame++) engine.Step(0.1f);
    EXPECT_LT(wall.GetTransform().LocalPosition().Magnitude(), 0.001f);
}

TEST_F(LocationThingsTest, AChestThatIsMovedWhileItShakesArrives) {
    auto& chest = *engine.scenes.Instantiate("objects/chest").Get<ChestView>();
    chest.Give(contexts.action());
    GameEntity& entity = contexts.game().CreateEntity();
    chest.OnInteracted(entity);
    engine.Step(0.1f);
    // The chest is moved 0.1 s into its shake. The rest of the shake must not bring back the old
    // place, so after another second the position has to match the new one.
    chest.OnPlace(entity, {0, 1, 4});
    for (int frame = 0; frame < 10; frame++) engine.Step(0.1f);
    EXPECT_EQ(chest.GetTransform().LocalPosition(), (Vector3{0, 0, 2}));
}
