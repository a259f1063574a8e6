// Each type of step: what the player has to do, and what is not enough.
#include "building/construction_settings.h"
#include "crafting/station_setup.h"
#include "engine/canvas/controls.h"
#include "engine/signals/windows.h"
#include "items/add_item_chain.h"
#include "items/container_item_factory.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "items/upkeep_settings.h"
#include "missions/steps/quest_harness.h"
#include "model/components/blockage_vo.h"
#include "model/components/hits.h"
#include "model/components/quest_types.h"
#include "model/components/weapon_vo.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/input.h"
#include "model/player_action.h"
#include "model/quest.h"
#include "model/quest_action.h"
#include "model/records/blockage_vo.h"
#include "model/records/object_type.h"
#include "model/restorable.h"
#include "model/screen/map_buttons.h"
#include "model/screen/player_controls.h"
#include "model/screen/progress_windows.h"
#include "model/signals/crafts.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"
#include "model/tables/tables.h"
#include "model/travel.h"
#include "train/world_map.h"
#include "world/game_extensions.h"
#include "world/linkable_view.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

// Only named as template arguments when a window is opened, so declarations are enough here.
class BlueprintBuildWindow;
struct EquipmentWindow;
class MapWindow;
class StationUpgradeWindow;

namespace {

// Answers for five parts of the screen and records what the steps do to them. The string told
// joins the calls in the order in which they come, next holds what happens when a text has been
// read, and markers holds the listeners on the map. Nothing calls next by itself, so a monologue
// stays open until the test does. Ending the subscription from Show hides the text.
struct Hud : IMoveController, IQuestMonologueViewController, IMapMarkers, ITravelButtons, IWorldMapHolder {
    std::string told;
    std::function<void()> next;
    Observers<ELocationType> markers;
    Button* fastTravel = nullptr;

    Vector2 Velocity() const override { return {}; }
    void OnJumpComplete() override {}
    void Reset() override { told += "stand;"; }
    Subscription Show(const std::string& text, std::function<void()> onRead, bool) override {
        told += text + ";";
        next = std::move(onRead);
        return Subscription([this] { Hide(); });
    }
    void Hide() override { told += "hide;"; }
    Image* MarkerOf(ELocationType) const override { return nullptr; }
    Subscription OnMarkerPressed(std::function<void(ELocationType)> callback) override {
        return markers.Add(std::move(callback));
    }
    Button& FastTravelButton() const override { return *fastTravel; }
    IWorldMapView* TryGetMap() override { return nullptr; }
    void LoadImmediate(std::function<void(IWorldMapView&)>) override {}
};

// Throws if a step or service tries to create an item, as the tests make their item entities
// themselves with Item.
struct NoItems final : IContainerItemFactory {
    ContainerItemEntity& Create(EObjectType) override { throw std::logic_error("the tests add no items"); }
    void InitializeEntity(ContainerItemEntity&, const ObjectSettingVo&) override {}
};

struct QuestStepsTest : testing::Test {
    QuestWorld world;
    GameContext& game = world.game;
    Hud hud;
    NoItems items;

    // Task builders are resolved when a quest is played, so the services that they need are bound
    // here, before any test calls Play.
    QuestStepsTest() {
        Container& container = *world.container;
        container.Bind<IMoveController>().FromInstance(hud);
        container.Bind<IQuestMonologueViewController>().FromInstance(hud);
        container.Bind<IMapMarkers>().FromInstance(hud);
        container.Bind<ITravelButtons>().FromInstance(hud);
        container.Bind<IWorldMapHolder>().FromInstance(hud);
        container.BindInterfacesTo<StationSlotService>().AsSingle();
        Tables::Bind<IObjectsSettingBase>(container);
        container.Bind<IContainerItemFactory>().FromInstance(items);
        container.BindInterfacesTo<AddItemProcessorChainFactory>().AsSingle();
        container.BindInterfacesTo<ContainerService>().AsSingle();
        // Must be set before a step asks for the button, as FastTravelButton dereferences the
        // pointer.
        hud.fastTravel = &world.engine.scenes.Create("Fast travel").Add<Button>();
        SignalOptions alone{.subscriberNeeded = false};
        DeclareSignals<SignalAddItemInContainer, SignalItemEquipped, SignalTakeCraftedItem, SignalStationUpgraded,
                       SignalItemImproved, SignalItemRepaired, SignalShowItemInfo, SignalShowImprovementItemInfo,
                       SignalShowRepairItemInfo, CraftResponse>(container, alone);
        // One declaration per layer, with the layer as its id: a window opened in Project is
        // another signal than the same window opened in Local.
        for (EWindowLayer layer : {EWindowLayer::Local, EWindowLayer::Project})
            DeclareSignals<SignalOpenWindow, SignalBackWindow>(container, {.id = layer, .subscriberNeeded = false});
        world.player.AddRotation(Quaternion());
        world.Frames();
    }

    // Has no scene object, so steps can find it by its type or place but not by name. Use Placed
    // for things with a name.
    GameEntity& Thing(EObjectType type, Vector3 at = {}) {
        GameEntity& thing = game.CreateEntity();
        thing.AddUid(UidGenerator::Next());
        thing.AddObjectType(type);
        thing.AddPosition(at);
        return thing;
    }
    /// Creates a thing with a scene object of that name.
    GameEntity& Placed(std::string name, Vector3 at = {}) {
        GameEntity& thing = Thing(EObjectType::Note, at);
        LinkableView& view = world.engine.scenes.Create(std::move(name)).Add<ObjectView>();
        view.Link(thing, game);
        thing.AddLink(&view);
        return thing;
    }
    GameEntity& Enemy() {
        GameEntity& enemy = GameExtensions::CreateAi(game, EEnemyType{}, {});
        return enemy;
    }
    // The item has no count yet; tests that need one add it. Without the second argument it is in
    // no particular container.
    ContainerItemEntity& Item(EObjectType type, Uid in = {}) {
        ContainerItemEntity& item = world.contexts.containerItem().CreateEntity();
        item.AddUid(UidGenerator::Next());
        item.AddObjectType(type);
        item.AddInContainer(in);
        return item;
    }
    // A container belongs to a thing by having the same uid, and items name that uid in
    // InContainer.
    ContainerEntity& Inside(const GameEntity& thing) {
        ContainerEntity& inside = world.contexts.container().CreateEntity();
        inside.AddUid(thing.uid());
        return inside;
    }
    template <class TWindow>
    void Open(EWindowLayer layer = EWindowLayer::Local) {
        OpenWindow<TWindow>(world.bus, layer);
    }
    // Only announces that items arrived; it creates or changes no item entity itself. The steps
    // with "carried" are therefore tested with Item and counts instead.
    void Gain(EObjectType type, int count, ItemToContainerSource source = ItemToContainerSource::Loot,
              bool isPlayers = true, Uid from = {}) {
        world.bus.Fire(SignalAddItemInContainer{type, count, source, isPlayers, "", "", from, {}});
    }

    // The function notEnough may be left empty if there is no near miss to try. The function
    // enough has to be set, since Check calls it without testing it.
    struct Step {
        std::string json;
        std::function<void()> notEnough, enough;
    };
    // Plays the step and gives it two frames to begin before anything happens. Then notEnough must
    // leave it open and enough must finish it, each with two frames to take effect. The world is
    // not reset, so whatever a row does to the player or to things is still there in the next row.
    void Check(const Step& step) {
        SCOPED_TRACE(step.json);
        QuestEntity& quest = world.Play(step.json);
        world.Frames(2);
        if (step.notEnough) step.notEnough();
        world.Frames(2);
        EXPECT_FALSE(world.IsDone());
        step.enough();
        world.Frames(2);
        EXPECT_TRUE(world.IsDone());
        // IsDone counts every CompleteQuest command. One that stayed would make the next row look
        // done at once, and would keep Frames from ticking its tree. The frame at the end lets the
        // flags take effect.
        quest.isDestroyed(true);
        for (auto* command : world.contexts.questAction().GetGroup(QuestActionMatcher::CompleteQuest()))
            command->isDestroyed(true);
        world.Frames();
    }
    void Check(const std::vector<Step>& steps) {
        for (const Step& step : steps) Check(step);
    }
};

TEST_F(QuestStepsTest, MovementStepsAreCompletedByTheRightAction) {
    // Sets the heading and does not add to the last one. With a threshold of 45 degrees, 40 is not
    // enough and -46 is, so a turn the other way counts too.
    auto turn = [&](float degrees) { world.player.ReplaceRotation(Quaternion::AngleAxis(degrees, {0, 1, 0})); };
    GameEntity& weapon = game.CreateEntity();
    // The order matters for stealth: the second of its rows asks for targetState false, and would
    // be done at once if the first had not switched stealth on.
    Check({
        {R"({ "JumpStepNode": {} })", {}, [&] { world.player.AddJumpTime(0); }},
        {R"({ "PlayerMoveStepNode": {} })",
         [&] {
             // An input of 0.2 is too weak to count as moving, while 0.3 along another axis is
             // enough.
             world.contexts.input().ReplaceMoveVelocity({0.2f, 0, 0});
         },
         [&] {
             world.contexts.input().ReplaceMoveVelocity({0, 0, 0.3f});
         }},
        {R"({ "PlayerRotateDirectionStepNode": { "threshold": 45 } })", [&] { turn(40); }, [&] { turn(-46); }},
        {R"({ "PlayerStealthStepNode": { "targetState": true } })", {}, [&] { world.player.isStealthMode(true); }},
        {R"({ "PlayerStealthStepNode": { "targetState": false } })", {}, [&] { world.player.isStealthMode(false); }},
        {R"({ "PlayerAttackStepNode": { "weaponType": "Axe" } })",
         [&] {
             // The weapon has its attack already, but it is a bat. Replacing the weapon by an axe
             // completes the step without a new attack, so the step has to compare the type.
             weapon.AddWeapon({.type = EObjectType::BaseballBat});
             weapon.AddWeaponAttackInfos({{}});
         },
         [&] { weapon.ReplaceWeapon({.type = EObjectType::Axe}); }},
        {R"({ "ReachPointStepNode": { "point": [10, 0, 0], "threshold": 2 } })",
         [&] {
             // From 7.9 to 10 is 2.1, just beyond the threshold of 2. At 8 the distance is exactly
             // 2, and the limit itself counts as being there.
             world.player.ReplacePosition({7.9f, 0, 0});
         },
         [&] {
             world.player.ReplacePosition({8, 0, 0});
         }},
    });
}

TEST_F(QuestStepsTest, ObjectStepsAreCompletedByTheRightAction) {
    // The player is at the origin, so near is 1 away and far is 9 away. From the point [8, 0, 0]
    // it is the other way round: near is 7 away and far is 1 away. This decides which of the notes
    // the rows below accept.
    GameEntity &near = Placed("Near", {1, 0, 0}), &far = Placed("Far", {9, 0, 0}),
               &letter = Placed("Letter", {5, 0, 0}), &tree = Thing(EObjectType::None),
               &crate = Thing(EObjectType::Chest);
    tree.isBlockage(true);
    BlockageVo fallen;
    fallen.type = EBlockageType::FallenTree;
    tree.AddBlockageVo(fallen);
    for (GameEntity* thing : {&near, &far}) thing->isOpened(true);
    // Copied now, because the crate is expected to be gone by the time it is looked up, and its
    // reference must not be used then.
    Uid crateUid = crate.uid();
    GameEntity* station = nullptr;
    auto interact = [&](GameEntity& thing) {
        // The flag is up for one frame and then taken back, so that a later row does not begin
        // with a note that the player is already touching.
        thing.isInteracted(true);
        world.Frames();
        thing.isInteracted(false);
    };
    std::string notes = R"("entitiesOfInterest": { "InteractableEoiCollector": { "objectType": "Note" } })";
    Check({
        {"{ \"InteractWithObjectStepNode\": {" + notes + "} }", [&] { interact(far); }, [&] { interact(near); }},
        {"{ \"InteractWithObjectNearPointStepNode\": { \"point\": [8, 0, 0]," + notes + "} }", [&] { interact(near); },
         [&] { interact(far); }},
        {"{ \"InspectObjectNearPointStepNode\": { \"point\": [8, 0, 0]," + notes + "} }",
         [&] { near.isInspected(true); }, [&] { far.isInspected(true); }},
        {R"({ "InteractWithObjectWithNameStepNode": { "objectName": "Far" } })", [&] { interact(near); },
         [&] { interact(far); }},
        {R"({ "NoteCloseStepNode": { "noteName": "Letter" } })", [&] { letter.isOpened(true); },
         [&] { letter.isInspected(true); }},
        {R"({ "RemoveBlockageStepNode": { "entitiesOfInterest": { "BlockageEoiCollector": { "blockageType": "FallenTree" } } } })",
         [&] { near.isInvisible(true); }, [&] { tree.isInvisible(true); }},
        {R"({ "DestroyContainerStepNode": { "entitiesOfInterest": { "InteractableEoiCollector": { "objectType": "Chest" } } } })",
         {},
         [&] { Inside(crate); }},
        {R"({ "ReachObjectStepNode": { "threshold": 3, "entitiesOfInterest": { "InteractableEoiCollector": { "objectType": "Workbench" } } } })",
         [&] {
             // Created only once the step is running, so the step has to notice things that appear
             // later. At 20 from the player it is too far for the threshold of 3; at x = 17 the
             // distance is exactly 3, which is enough.
             station = &Thing(EObjectType::Workbench, {20, 0, 0});
         },
         [&] {
             world.player.ReplacePosition({17, 0, 0});
         }},
    });
    EXPECT_FALSE(station->isDestroyed());
    EXPECT_FALSE(game.GetEntityWithUid(crateUid));
    // The table has left the letter inspected, so the step must finish with no further action.
    world.Play(R"({ "NoteCloseStepNode": { "noteName": "Letter" } })");
    world.Frames(2);
    EXPECT_TRUE(world.IsDone()) << "a letter that was read before does not count";
}

/// The player may have built the same bench aboard, and come by train.
TEST_F(QuestStepsTest, TheBenchOfTheWorksIsMarkedAndNoOther) {
    FakeLocation works(ELocationType::ChemicalLaboratory);
    world.location.view = works;
    Placed("12.2.1 Lock", {22, 0, 0}).AddBlockageVo({.requiredItems = {{EObjectType::SulfuricAcid, 1}}});
    // The player's own bench is nearer, at 1 against 9, and both have the same type after the next
    // line. A search by type or distance alone would mark the wrong one.
    GameEntity &bench = Placed("Acid bench", {9, 0, 0}), &own = Thing(EObjectType::ChemicalLaboratory, {1, 0, 0});
    bench.ReplaceObjectType(EObjectType::ChemicalLaboratory);
    auto mission = world.engine.resources.Load("missions/NightShift");
    const Json& nodes = (*mission)["nodes"];
    // Nodes can refer to each other by name, so nodes of the real mission are copied into a small
    // graph. The name "sigh" is given to a CompleteQuestNode here, so that the quest ends there.
    std::string graph = R"({ "quest": { "QuestInfoNode": { "output": "lock" } }, "sigh": { "CompleteQuestNode": {} })";
    for (std::string name : {"lock", "the lock", "the bench", "marker"})
        graph += ", \"" + name + "\": " + nodes[name].Dump();
    world.PlayGraph(graph + " }");
    world.Frames(2);
    EXPECT_TRUE(bench.hasMarked());
    EXPECT_FALSE(own.hasMarked());
}

/// The player may be somewhere else when the task begins again, such as in a cabin with cupboards.
TEST_F(QuestStepsTest, TheCrateAtTheStopIsMarkedAndNoOther) {
    // Both become drop containers. The cupboard is 1 away from the player and the crate about 13,
    // so marking the nearest one would be wrong.
    GameEntity &crate = Placed("Crate", {-12.6f, 0, 3.6f}), &cupboard = Placed("Cupboard", {1, 0, 0});
    for (GameEntity* box : {&crate, &cupboard}) box->ReplaceObjectType(EObjectType::DropContainer);
    auto mission = world.engine.resources.Load("missions/FishermanVillage");
    const Json& nodes = (*mission)["nodes"];
    std::string graph =
        R"({ "quest": { "QuestInfoNode": { "output": "search" } }, "bread": { "CompleteQuestNode": {} })";
    for (std::string name : {"search", "marker"}) graph += ", \"" + name + "\": " + nodes[name].Dump();
    world.PlayGraph(graph + " }");
    world.Frames(2);
    EXPECT_TRUE(crate.hasMarked());
    EXPECT_FALSE(cupboard.hasMarked());
}

TEST_F(QuestStepsTest, AStepThatLeadsToAReadNoteIsSkipped) {
    GameEntity& letter = Placed("Letter", {9, 0, 0});
    // The unread case comes first: its quest leaves no CompleteQuest command, so IsDone is still
    // false when the read case begins. The player stays at the origin, 9 away from a point with a
    // threshold of 1, so only the note can end the step.
    for (bool isRead : {false, true}) {
        letter.isInspected(isRead);
        world.Play(R"({ "ReachPointStepNode": { "point": [9, 0, 0], "threshold": 1, "unlessRead": "Letter" } })");
        world.Frames(2);
        EXPECT_EQ(world.IsDone(), isRead);
    }
}

TEST_F(QuestStepsTest, APulledLeverCompletesItsStepAtOnce) {
    Placed("Lever", {1, 0, 0}).isUsed(true);
    world.Play(R"({ "InteractWithObjectWithNameStepNode": { "objectName": "Lever" } })");
    world.Frames(2);
    EXPECT_TRUE(world.IsDone());
}

TEST_F(QuestStepsTest, ThePlayerMustWaitNearTheObject) {
    Thing(EObjectType::Workbench, {20, 0, 0});
    world.Play(R"({ "ReachObjectStepNode": { "threshold": 3, "seconds": 5,
        "entitiesOfInterest": { "InteractableEoiCollector": { "objectType": "Workbench" } } } })");
    // Puts the player at x and lets the time pass in ten frames a second. Returns whether the step
    // is still open.
    auto waits = [&](float x, int seconds) {
        world.player.ReplacePosition({x, 0, 0});
        world.Frames(seconds * 10, 0.1f);
        return !world.IsDone();
    };
    EXPECT_TRUE(waits(20, 4));
    EXPECT_TRUE(waits(0, 9));
    // The 4 seconds from before and 4 more would make 8 and finish a step of 5 seconds. It has to
    // stay open, so leaving must start the count again.
    EXPECT_TRUE(waits(20, 4)) << "the time from before the player left counts";
    game.isWindowOpened(true);
    // Time with a window open does not count, or 4 + 9 would be enough.
    EXPECT_TRUE(waits(20, 9));
    game.isWindowOpened(false);
    // The 4 seconds from before the window opened are kept: 4 + 2 = 6 is past 5, while 2 alone
    // would not be.
    EXPECT_FALSE(waits(20, 2));
}

TEST_F(QuestStepsTest, AllEnemiesHaveToDie) {
    game.CreateEntity().isLocation(true);
    GameEntity *first = &Enemy(), *second = &Enemy();
    Uid firstUid = first->uid();
    Check({R"({ "PlayerKillStepNode": { "entitiesOfInterest": { "AllHostilesInLocationEoiCollector": {} } } })",
           [&] {
               first->isDead(true);
               world.Frames(150); // longer than the body remains
               // The first death has to stay counted although its entity goes. The step then wants
               // only the second enemy, and ends while the third is alive.
               game.GetEntityWithUid(firstUid)->isDestroyed(true);
               world.Frames();
               Enemy(); // enemies that come later do not count
           },
           [&] { second->isDead(true); }});
}

/// As when the player dies and is revived, or leaves on a trip.
TEST_F(QuestStepsTest, EnemiesThatDisappearDoNotCountAsKilled) {
    GameEntity& place = game.CreateEntity();
    place.isLocation(true);
    // Removes an entity without setting isDead, which is the difference from a kill.
    auto goes = [&](GameEntity& entity) {
        entity.isDestroyed(true);
        world.Frames(3);
    };
    GameEntity& before = Enemy();
    world.Play(R"({ "PlayerKillStepNode": { "entitiesOfInterest": { "AllHostilesInLocationEoiCollector": {} } } })");
    world.Frames();
    GameEntity& after = Enemy();
    goes(before);
    EXPECT_FALSE(world.IsDone());
    // After this neither the location nor an enemy is left. Nobody was flagged as dead, so the
    // step must still be open.
    place.isDestroyed(true);
    goes(after);
    EXPECT_FALSE(world.IsDone());
}

TEST_F(QuestStepsTest, WindowStepsAreCompletedByTheRightAction) {
    world.contexts.travel().CreateEntity();
    // Open from the start, or CloseWindowStepNode would have nothing to wait for.
    game.isWindowOpened(true);
    Check({
        {R"({ "OpenInventoryStepNode": {} })",
         [&] {
             Open<MapWindow>();
             // The right window, but in the Project layer. The step wants it in Local, which is
             // the default of Open.
             Open<EquipmentWindow>(EWindowLayer::Project);
         },
         [&] { Open<EquipmentWindow>(); }},
        {R"({ "OpenMapStepNode": {} })", [&] { Open<EquipmentWindow>(); }, [&] { Open<MapWindow>(); }},
        {R"({ "OpenStationUpgradeStepNode": {} })", [&] { Open<MapWindow>(); }, [&] { Open<StationUpgradeWindow>(); }},
        {R"({ "OpenBlueprintStepNode": { "locationType": "Home" } })", [&] { Open<MapWindow>(); },
         [&] { Open<BlueprintBuildWindow>(); }},
        {R"({ "CloseWindowStepNode": {} })", {}, [&] { game.isWindowOpened(false); }},
        {R"({ "OpenItemInfoStepNode": { "itemType": "Axe" } })", [&] { world.bus.Fire<SignalShowRepairItemInfo>(); },
         [&] { world.bus.Fire<SignalShowItemInfo>(); }},
        {R"({ "OpenImprovementStepNode": {} })", [&] { world.bus.Fire<SignalShowItemInfo>(); },
         [&] { world.bus.Fire<SignalShowImprovementItemInfo>(); }},
        {R"({ "OpenRepairStepNode": {} })", [&] { world.bus.Fire<SignalShowItemInfo>(); },
         [&] { world.bus.Fire<SignalShowRepairItemInfo>(); }},
        {R"({ "ImproveItemStepNode": {} })", [&] { world.bus.Fire<SignalItemRepaired>(); },
         [&] { world.bus.Fire<SignalItemImproved>(); }},
        {R"({ "RepairItemStepNode": {} })", [&] { world.bus.Fire<SignalItemImproved>(); },
         [&] { world.bus.Fire<SignalItemRepaired>(); }},
        {R"({ "MonologueStepNode": {} })", {}, [&] { hud.next(); }},
        {R"({ "SelectMapMarkerStepNode": { "targetLocationType": "Home" } })",
         [&] { hud.markers.Notify(ELocationType::FishermanVillage); },
         [&] { hud.markers.Notify(ELocationType::Home); }},
        {R"({ "FastTravelStepNode": {} })", {}, [&] { hud.fastTravel->onClick.Notify(); }},
    });
    // Only the monologue row speaks. It makes the player stand, shows the title that the harness
    // gives to step 0, and hides the text after next has been called.
    EXPECT_EQ(hud.told, "stand;Step 0;hide;");
}

TEST_F(QuestStepsTest, ItemStepsAreCompletedByTheRightAction) {
    GameEntity &crate = Placed("Crate"), &other = Placed("Other"), &chest = Thing(EObjectType::Chest);
    Inside(chest);
    Uid inventory =
        ContainerExtensions::CreateInventory(world.contexts.container(), world.player.uid(), {.startCapacity = 4})
            .uid();
    // Has to stay in the crate until the third row. That row shows that the step also ends once
    // the crate holds no more wood, even if fewer than 3 pieces were gained.
    ContainerItemEntity& wood = Item(EObjectType::Wood, crate.uid());
    ContainerItemEntity &apple = Item(EObjectType::Apple, chest.uid()), &axe = Item(EObjectType::Axe);
    auto eat = [&](ContainerItemEntity& item) {
        // The command names the eaten item by its uid and is destroyed after one frame, so it does
        // not reach into a later row.
        PlayerActionEntity& command = world.contexts.playerAction().CreateEntity();
        command.AddConsumeFood(item.uid());
        world.Frames();
        command.isDestroyed(true);
    };
    Check({
        {R"({ "ObtainItemsFromDropContainerStepNode": { "dropContainerName": "Crate", "objectType": "Wood", "amount": 3 } })",
         [&] {
             // Together these must not be enough: wood from another crate, only 2 of 3 pieces from
             // the right one, and stone. The single piece that follows makes 2 + 1 = 3.
             Gain(EObjectType::Wood, 3, {}, true, other.uid());
             Gain(EObjectType::Wood, 2, {}, true, crate.uid());
             Gain(EObjectType::Stone, 3, {}, true, crate.uid());
         },
         [&] { Gain(EObjectType::Wood, 1, {}, true, crate.uid()); }},
        {R"({ "ObtainItemsFromDropContainerStepNode": { "dropContainerName": "Crate", "objectType": "Wood", "amount": 1,
            "carried": true } })",
         [&] { Item(EObjectType::Stone, inventory).AddCount(1); },
         [&] { Item(EObjectType::Wood, inventory).AddCount(1); }},
        {R"({ "ObtainItemsFromDropContainerStepNode": { "dropContainerName": "Crate", "objectType": "Wood", "amount": 3 } })",
         {},
         [&] { wood.RemoveInContainer(); }}, // some of it had been taken before
        {R"({ "CollectAllItemsStepNode": { "entitiesOfInterest": { "InteractableEoiCollector": { "objectType": "Chest" } } } })",
         {},
         [&] { apple.RemoveInContainer(); }},
        {R"({ "EquipItemOfSameTypeStepNode": { "objectType": "Axe" } })", [&] { apple.isEquipped(true); },
         [&] { axe.isEquipped(true); }},
        {R"({ "EquipItemStepNode": { "itemToEquip": { "ObjectTypeNode": { "value": "Ak47" } } } })",
         [&] { Item(EObjectType::Ak47); }, [&] { Item(EObjectType::Ak47).isEquipped(true); }},
        {R"({ "SelectInventoryItemStepNode": { "itemToConsume": "Apple" } })", [&] { axe.isSelectedItem(true); },
         [&] { apple.isSelectedItem(true); }},
        {R"({ "UseItemStepNode": { "itemToUse": "Apple" } })", [&] { eat(axe); }, [&] { eat(apple); }},
    });
}

TEST_F(QuestStepsTest, ItemsAreCountedAsTheyArrive) {
    QuestEntity& quest =
        world.Play(R"({ "ObtainItemsOfSameTypeStepNode": { "objectType": "Plank", "amount": 4, "source": "Loot" } })");
    quest.AddProgress({0, 4});
    // Lists the amounts of all commands so far. They are not removed here, so the expected lists
    // below grow from one check to the next.
    auto reported = [&] {
        std::vector<int> amounts;
        for (auto* command : world.contexts.questAction().GetGroup(QuestActionMatcher::UpdateQuestProgress()))
            amounts.push_back(command->updateQuestProgress().AddCurrentValue);
        return amounts;
    };
    world.Frames();
    // Each of these signals is wrong in one point: the type, then the source, then the receiver,
    // who is not the player.
    Gain(EObjectType::Stone, 4);
    Gain(EObjectType::Plank, 4, ItemToContainerSource::Craft);
    Gain(EObjectType::Plank, 4, ItemToContainerSource::Loot, false);
    world.Frames(2);
    EXPECT_THAT(reported(), ElementsAre());
    // Two arrivals in one frame are reported together as 2, not as 1 and 1.
    Gain(EObjectType::Plank, 1);
    Gain(EObjectType::Plank, 1);
    world.Frames();
    Gain(EObjectType::Plank, 1); // before the quest begins the step again
    world.Frames(2);
    EXPECT_THAT(reported(), ElementsAre(2, 1));
    EXPECT_FALSE(world.IsDone());
    EXPECT_EQ(quest.progress().CurrentValue, 3);
    // The new tree has to go on from the 3 planks that are kept on the quest.
    world.Restart(quest); // after a new start of the game
    world.Frames(2);
    // All 5 are reported, but the progress stops at its limit: 3 + 5 is cut to 4.
    Gain(EObjectType::Plank, 5);
    world.Frames();
    EXPECT_THAT(reported(), ElementsAre(2, 1, 5));
    EXPECT_EQ(quest.progress().CurrentValue, 4);
    EXPECT_TRUE(world.IsDone());
}

TEST_F(QuestStepsTest, CarriedItemsCountHoweverTheyArrive) {
    Uid inventory =
        ContainerExtensions::CreateInventory(world.contexts.container(), world.player.uid(), {.startCapacity = 4})
            .uid();
    ContainerItemEntity& planks = Item(EObjectType::Plank, inventory);
    // Already carried when the quest begins, so the progress has to reach 1 without any signal.
    planks.AddCount(1);
    QuestEntity& quest =
        world.Play(R"({ "ObtainItemsOfSameTypeStepNode": { "objectType": "Plank", "amount": 3, "carried": true } })");
    quest.AddProgress({0, 3});
    world.Frames();
    EXPECT_EQ(quest.progress().CurrentValue, 1);
    planks.ReplaceCount(3); // the player drops others on this stack, which is not announced
    world.Frames(2);
    // The progress is the number carried, not a sum of changes: 3, and not 1 + 3.
    EXPECT_EQ(quest.progress().CurrentValue, 3);
    EXPECT_TRUE(world.IsDone());
}

TEST_F(QuestStepsTest, TheNearestTreeIsAlwaysMarked) {
    GameEntity &first = Thing(EObjectType::Tree, {2, 0, 0}), &second = Thing(EObjectType::Tree, {30, 0, 0});
    world.Play(R"({ "ObtainItemsOfSameTypeStepNode": { "objectType": "Wood", "amount": 2, "source": "Loot",
        "properties": { "MarkerProperty": { "type": "Quest" } },
        "entitiesOfInterest": { "InteractableEoiCollector": { "objectType": "Tree" } },
        "preActions": { "SetMarkerToAllQuestItemsPreSa": {} }, "eachObtainPostActions": { "RemoveMarkerFromAllQuestItemsPostSa": {} } } })");
    // The trees are at 2 and 30, so the nearest one changes at 16. Going to 0, 20 and 10 makes the
    // marker move to the second tree and back again.
    for (float x : {0.f, 20.f, 10.f}) {
        world.player.ReplacePosition({x, 0, 0});
        world.Frames(2);
        EXPECT_EQ(first.hasMarked(), x < 16) << x;
        EXPECT_EQ(second.hasMarked(), x > 16) << x;
    }
    // From 10 the first tree is nearer, 8 against 20, but once it is invisible it no longer
    // counts.
    first.isInvisible(true); // felled
    world.Frames();
    EXPECT_TRUE(second.hasMarked() && !first.hasMarked());
    Gain(EObjectType::Wood, 2);
    world.Frames(2);
    EXPECT_FALSE(second.hasMarked());
}

TEST_F(QuestStepsTest, OnlyStepsDoneAtAnObjectAreAReasonToTravel) {
    Tables::Bind<IConstructionsBase>(*world.container);
    std::string anywhere =
        R"("locationType": "Home", "anywhere": true, "entitiesOfInterest": { "InteractableEoiCollector": { "objectType": "GardenBed" } })";
    // Each step is meant for Home, is asked about in Station, and collects garden beds where there
    // are none. By IsElsewhere, that is a reason to travel only for a step that is done at its
    // things, such as starting a craft at a station. Carrying items or building aboard does not
    // depend on them.
    for (auto [kind, isElsewhere] : {std::pair("StationStartCraftStepNode", true),
                                     {"CarryItemsStepNode", false},
                                     {"BuildAboardStepNode", false}}) {
        world.Play("{ \"" + std::string(kind) + "\": { " + anywhere + " } }");
        for (auto& node : world.missions.graph->Nodes().Nodes()) {
            auto* step = dynamic_cast<const QuestStepNode*>(node.get());
            if (!step) continue;
            EXPECT_EQ(step->IsElsewhere(ELocationType::Station, *world.container), isElsewhere) << kind;
        }
    }
}

TEST_F(QuestStepsTest, StationAndRepairStepsAreCompletedByTheRightAction) {
    // A workbench needs 3 nails and 1 wood in this table, and the row for
    // FillRestorableItemsStepNode relies on these amounts.
    world.container->Bind<IRestorableBase>().FromInstance(Tables::FromJson<IRestorableBase>(
        Json::Parse(R"({ "settings": [["Workbench", 10, 4, [["Nail", 3], ["Wood", 1]]]] })")));
    CraftStationEntity& station = world.contexts.craftStation().CreateEntity();
    station.AddUid(UidGenerator::Next());
    station.AddStation(EStationType::BasicWorkbench);
    world.container->Resolve<IStationSlotService>().InitStationSlot(station.uid());
    ContainerItemEntity* slot = world.container->Resolve<IStationSlotService>().GetStationSlot(station.uid());
    // Wood at first, so that a station at work does not satisfy the step for a nail until the
    // slot's type is replaced. The slot keeps the nail for the row after it.
    slot->AddObjectType(EObjectType::Wood);
    GameEntity& bench = Thing(EObjectType::Workbench);
    RestorableEntity& broken = world.contexts.restorable().CreateEntity();
    // The same uid ties the restoration to the bench that the collector finds.
    broken.AddUid(bench.uid());
    std::string thing = R"("entitiesOfInterest": { "InteractableEoiCollector": { "objectType": "Workbench" } })";
    auto made = [&](EStationType where, EObjectType what) {
        world.bus.Fire(CraftResponse::Made({}, where, what, 1, 0));
    };
    Check({
        {R"({ "StationStartCraftStepNode": { "itemToCraft": "Nail" } })", [&] { station.isInProcessing(true); },
         [&] { slot->ReplaceObjectType(EObjectType::Nail); }},
        {R"({ "StationCompleteCraftStepNode": { "itemToCraft": "Nail" } })", {}, [&] { station.isCompleted(true); }},
        {R"({ "StationTakeItemStepNode": { "itemToCraft": "Nail" } })",
         [&] {
             world.bus.Fire(SignalTakeCraftedItem{{}, EObjectType::Wood, 1});
         },
         [&] {
             world.bus.Fire(SignalTakeCraftedItem{{}, EObjectType::Nail, 1});
         }},
        {R"({ "StationUpgradeStepNode": {} })", {}, [&] { world.bus.Fire<SignalStationUpgraded>(); }},
        {R"({ "BlueprintCraftStepNode": { "itemToCraft": "Nail" } })",
         [&] {
             // The right item from the wrong station, then the right station with the wrong item.
             made(EStationType::BasicWorkbench, EObjectType::Nail);
             made(EStationType::Blueprint, EObjectType::Wood);
         },
         [&] { made(EStationType::Blueprint, EObjectType::Nail); }},
        {"{ \"FillRestorableItemsStepNode\": {" + thing + "} }",
         [&] {
             // One wood and 2 of 3 nails, so one nail is missing. It comes as a separate item, so
             // the step has to add up the stacks: 2 + 1 = 3.
             Item(EObjectType::Wood, bench.uid()).AddCount(1);
             Item(EObjectType::Nail, bench.uid()).AddCount(2);
         },
         [&] { Item(EObjectType::Nail, bench.uid()).AddCount(1); }},
        {"{ \"BeginRestorationStepNode\": {" + thing + "} }", {}, [&] { broken.isRestoring(true); }},
        {"{ \"CompleteRestorationStepNode\": {" + thing + "} }", {}, [&] { broken.isRestored(true); }},
    });
}

} // namespace
