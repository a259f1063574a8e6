// Each action before and after a step: what it does, and what happens if its object is missing.
#include "items/containers.h"
#include "items/game_object_factory.h"
#include "items/loot.h"
#include "items/loot_views.h"
#include "missions/actions/quest_params.h"
#include "missions/steps/quest_harness.h"
#include "missions/tutorial/tutorial_view.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/components/blockage_vo.h"
#include "model/components/item_commands.h"
#include "model/components/marker_info.h"
#include "model/components/virtual_balance_source.h"
#include "model/components/weapon_vo.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/quest.h"
#include "model/quest_action.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/restorable.h"
#include "model/screen/progress_windows.h"
#include "model/tutorial.h"
#include "places/blockages.h"
#include "places/location_service.h"
#include "places/marked_places.h"
#include "places/notes.h"
#include "world/game_extensions.h"
#include "world/view_pools.h"

#include <gmock/gmock.h>

using enum EObjectType;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

/// Services that the actions need but the tests do not.
struct Around final : IObjectHighlightService,
                      IFxRepository,
                      IQuestTooltipController,
                      IDropContainerFactory,
                      IWorldObjectFactory,
                      ITutorialView {
    // Set by the constructor of `ActionsTest`. `Make` needs it, so no factory method may run
    // earlier.
    GameContext* game = nullptr;
    // Every tooltip call in order, with hiding recorded as "hidden", so that a test can compare
    // the whole sequence at once.
    std::vector<std::string> tooltips;
    // The row last given to `CreateSimpleFromViewWithAllResources`, kept so that a test can see
    // what the action made of the view's settings.
    std::optional<SimpleDropContainerVo> made;
    int staticZombies = 0;

    std::shared_ptr<IObjectHighlightHandler> Highlight(Model*) override { return {}; }
    std::shared_ptr<IObjectHighlightHandler> Highlight(const std::vector<Ref<Model>>&) override { return {}; }
    bool HasItem(FxType) const override { return false; }
    // `HasItem` denies every effect, so nobody should get here. Throwing makes a wrong call fail
    // loudly.
    FxView& GetItem(FxType) override { throw std::logic_error("no effects"); }
    void Despawn(FxView&, FxType) override {}
    void EndAll() override {}

    // Puts the three values into one line, such as "Jump! for 3 at 40". Seconds lose their
    // fraction, and the constant for an endless hint becomes "ever".
    void Show(const std::string& text, float seconds, float up, std::shared_ptr<const Sprite>) override {
        tooltips.push_back(Format("{0} for {1} at {2}", text,
                                  seconds == Permanent ? "ever" : std::to_string(static_cast<int>(seconds)), up));
    }
    void HideDescription() override { tooltips.push_back("hidden"); }

    GameEntity& Make() {
        GameEntity& entity = game->CreateEntity();
        entity.AddUid(UidGenerator::Next());
        return entity;
    }
    GameEntity& CreateFromView(EDropContainerType, EContainerID, InteractableView&) override { return Make(); }
    GameEntity& CreateEmptyFromView(EDropContainerType, EContainerID, InteractableView&) override { return Make(); }
    GameEntity& CreateSimple(const Vector3&, const Quaternion&, const SimpleDropContainerVo&) override {
        return Make();
    }
    GameEntity& CreateSimpleWithAllResources(const Vector3&, const Quaternion&, const SimpleDropContainerVo&) override {
        return Make();
    }
    GameEntity& CreateSimpleFromView(InteractableView&, const SimpleDropContainerVo&) override { return Make(); }
    // Unlike the other container methods, it links the new entity to the view, because the test of
    // the searched box follows the entity through `LinkedEntity`.
    GameEntity& CreateSimpleFromViewWithAllResources(InteractableView& view,
                                                     const SimpleDropContainerVo& row) override {
        made = row;
        GameEntity& container = Make();
        view.Link(container, *game);
        return container;
    }

    GameEntity& Create(EObjectType) override { return Make(); }
    GameEntity& Create(EObjectType, Uid) override { return Make(); }
    // The only overload of `Create` that stores the type. The others return an entity with nothing
    // but a uid.
    GameEntity& Create(EObjectType type, ObjectGroupType) override {
        GameEntity& object = Make();
        object.AddObjectType(type);
        return object;
    }
    GameEntity& CreateResource(EObjectType) override { return Make(); }
    GameEntity& CreateResource(EObjectType, Uid) override { return Make(); }

    void SpawnStaticZombies() override { staticZombies++; }
    void SpawnMovingZombies() override {}
    void SetStationBordersEnabled(bool) override {}
};

struct ActionsTest : testing::Test {
    // Declared before `world` and therefore destroyed after it, so the services outlive the
    // container that they are bound in.
    Around around;
    QuestWorld world;
    // These refer into `world` and must stay below it, since members are initialized in the order
    // of their declaration.
    GameContext& game = world.game;
    Contexts& contexts = world.contexts;
    LogCapture log;

    ActionsTest() {
        around.game = &game;
        Container& container = *world.container;
        container.Bind<IQuestTooltipController>().FromInstance(around);
        container.Bind<IDropContainerFactory>().FromInstance(around);
        container.Bind<IWorldObjectFactory>().FromInstance(around);
        container.BindInterfacesTo<BlockageFactory>().AsSingle();
        container.BindInterfacesTo<DateTimeService>().AsSingle();
    }
    ~ActionsTest() override {
        for (auto* entity : game.GetGroup(GameMatcher::Link()).GetEntities()) entity->Destroy(); // before their views
    }

    SceneObject& Object(std::string name, Vector3 at = {}) {
        SceneObject& object = world.engine.scenes.Create(std::move(name));
        object.GetTransform().Position(at);
        return object;
    }
    // Builds an object with a collider and a view. The view gets its services by hand here, and
    // the collider is assigned only for view types that have such a member.
    template <class View>
    View& Stand(std::string name) {
        SceneObject& object = Object(std::move(name));
        auto& collider = object.Add<BoxCollider>();
        View& view = object.template Add<View>();
        view.template Give<IFxRepository, IObjectHighlightService>(around, around);
        if constexpr (requires { view.collider; }) view.collider = &collider;
        return view;
    }
    // Makes an entity without a view, for actions that look for entities by type or position.
    GameEntity& Thing(EObjectType type, Vector3 at = {}) {
        GameEntity& thing = around.Make();
        thing.AddObjectType(type);
        thing.AddPosition(at);
        return thing;
    }

    /// Plays a step that is done only when the player is at (99, 0, 0), with an action before it.
    QuestEntity& Before(std::string action, std::string more = "") {
        // Both arguments are pieces of JSON inside the step's braces. `more` is appended as it is,
        // so it must begin with a comma.
        return Play(R"("point": [99, 0, 0], "preActions": )" + action + more);
    }
    /// Plays a step that is done at once, with an action after it.
    QuestEntity& After(std::string action, std::string more = "") {
        return Play(R"("threshold": 1, "postActions": )" + action + more);
    }
    // Removes earlier quests and their completion commands first, so that a test can play several
    // steps in turn and `IsDone` does not answer for an old one.
    QuestEntity& Play(std::string step) {
        for (auto* earlier : contexts.quest().GetGroup(QuestMatcher::BTree()).GetEntities()) earlier->Destroy();
        for (auto* command : contexts.questAction().GetGroup(QuestActionMatcher::CompleteQuest()).GetEntities())
            command->Destroy();
        QuestEntity& quest = world.Play(R"({ "ReachPointStepNode": { )" + step + " } }");
        // Gives the actions a few frames to run, so that tests can check their effects right after
        // the call.
        world.Frames(3);
        return quest;
    }
};

// --- containers ---

struct FillingTest : ActionsTest {
    // `house` becomes the parent by uid, which is what ties a crate to a location name. Null
    // leaves the crate without one.
    GameEntity& Crate(Vector3 at, GameEntity* house) {
        GameEntity& crate = Thing(DropContainer, at);
        crate.isDropContainer(true);
        crate.AddParentTransform(&Object("Parent").GetTransform());
        if (house) crate.AddParent(house->uid());
        return crate;
    }
    // Creates the item directly and not by a command, so `Orders` does not report it.
    void Put(EObjectType type, int count, const GameEntity& crate) {
        ContainerItemEntity& item = contexts.containerItem().CreateEntity();
        item.AddUid(UidGenerator::Next());
        item.AddObjectType(type);
        item.AddCount(count);
        item.AddInContainer(crate.uid());
    }
    /// Returns the commands since the last call.
    std::vector<std::string> Orders() {
        // An order to add reads like "3 Wood to 3", where the last number is the container's x
        // position. Crates therefore need different x values to be told apart. A removal shows
        // only its count, as in "take 4".
        std::vector<std::string> orders;
        for (auto* command :
             contexts.containerAction()
                 .GetGroup(ContainerActionMatcher::AnyOf(ContainerActionMatcher::AddItemToContainer(),
                                                         ContainerActionMatcher::RemoveItemFromContainer()))
                 .GetEntities()) {
            if (command->hasAddItemToContainer()) {
                auto& data = command->addItemToContainer().Data;
                // Checked for every added item in passing, so all tests that call `Orders` also
                // cover the source.
                EXPECT_EQ(data.Source, ItemToContainerSource::Mission);
                orders.push_back(Format("{0} {1} to {2}", data.Count, data.ObjectType,
                                        game.GetEntityWithUid(data.ContainerUid)->position().x));
            } else {
                orders.push_back(Format("take {0}", command->removeItemFromContainer().RemovedCount));
            }
            // Handled commands are removed here, or the next call would report them again.
            command->Destroy();
        }
        return orders;
    }
};

TEST_F(FillingTest, TheNearestContainerGetsItemsThatNoContainerHas) {
    GameEntity &house = around.Make(), &shed = around.Make(), &zombie = around.Make();
    house.AddName("House");
    shed.AddName("Shed");
    zombie.AddEnemyType(EEnemyType::T1_Zombie_simple);
    // The crate at 1 is the closest one in the house, but it belongs to an enemy, and the orders
    // below must pass it over.
    Crate({1, 0, 0}, &house).AddOwner(zombie.uid());
    // The crate at 2 is closer than the one at 3 but stands in the shed, so an action that names
    // the house has to choose 3.
    GameEntity &near = Crate({2, 0, 0}, &shed), &far = Crate({3, 0, 0}, &house);

    std::string wood =
        R"({ "AddItemInNearestDropContainerPreSa": { "locationName": "House", "objectType": "Wood", "amount": 3 } })";
    Before(wood);
    EXPECT_THAT(Orders(), ElementsAre("3 Wood to 3"));
    // Two pieces do not satisfy a demand for three. The next order is again for the full 3, not
    // for the missing 1.
    Put(Wood, 2, far);
    Put(Wood, 3, near); // in another house
    Before(wood);
    EXPECT_THAT(Orders(), ElementsAre("3 Wood to 3"));
    // Now the house holds enough wood, so playing the same step again orders nothing.
    Put(Wood, 3, far);
    Before(wood);
    EXPECT_THAT(Orders(), IsEmpty());
    // Without a location name both houses count, and the nearest crate without an owner is the one
    // at 2.
    Before(R"({ "AddNoteInNearestDropContainerPreSa": {} })");
    EXPECT_THAT(Orders(), ElementsAre("1 Note to 2"));
    // The well is at 9, so the distance is measured from there: the crate at 3 is nearer to it
    // than the one at 2. The 250 nails come as a single order.
    Object("Well", {9, 0, 0});
    After(
        R"({ "AddItemInDropContainerNearPointPostSa": { "objectType": "Nail", "amount": 250, "spawnPoint": "Well" } })");
    EXPECT_THAT(Orders(), ElementsAre("250 Nail to 3"));
}

TEST_F(FillingTest, ANamedContainerIsEmptiedAndFilled) {
    std::string action =
        R"({ "AddItemsInDropContainerPreSa": { "dropContainerName": "Crate", "clearContainer": true, "items": [["Nail", 5], ["Apple", 1]] } })";
    Before(action);
    // The step has been played, but nothing is ordered until a container can be found.
    EXPECT_THAT(Orders(), IsEmpty()); // there is no container
    GameEntity& crate = Thing(DropContainer, {7, 0, 0});
    // The action knows the container by the name of its scene object, so the entity must be linked
    // to a view called "Crate".
    Stand<FurnitureDropContainerView>("Crate").Link(crate, game);
    Put(Wood, 4, crate);
    world.Frames();
    // The old contents are taken and the new ones ordered in the same frame. The test does not fix
    // the order of the commands.
    EXPECT_THAT(Orders(), UnorderedElementsAre("take 4", "5 Nail to 7", "1 Apple to 7"));
}

TEST_F(FillingTest, AMissingChestGetsItsItemsAsSoonAsItExists) {
    // The inbox exists from the start, yet the items must wait for the chest and not go there.
    ContainerExtensions::CreateInbox(contexts.container(), world.player.uid());
    After(
        R"({ "AddItemsInContainerPostSa": { "collector": { "InteractableEoiCollector": { "objectType": "Chest" } },
            "items": [["Nail", 4]], "ifHeHasNone": [["BaseballBat", 1], ["Axe", 1], ["TouristBackpack", 1]] } })");
    // The chest is missing, so the action holds the step open.
    EXPECT_FALSE(world.IsDone());
    Uid worn = ContainerExtensions::CreateEquipment(contexts.container(), world.player.uid()).uid();
    // Puts an item into a container without a count, since here it only matters whether the player
    // owns one.
    auto has = [&](EObjectType type, Uid in) -> ContainerItemEntity& {
        ContainerItemEntity& item = contexts.containerItem().CreateEntity();
        item.AddUid(UidGenerator::Next());
        item.AddObjectType(type);
        item.AddInContainer(in);
        return item;
    };
    has(BaseballBat, worn);
    ContainerItemEntity& backpack = has(MilitaryBackpack, worn);
    backpack.AddEquippable(EEquipmentType::Backpack);
    // The axe is not worn but lies in the worn backpack, whose container is found by the uid of
    // the backpack item. This covers the nested search.
    has(Axe, ContainerExtensions::CreateBackpack(contexts.container(), backpack.uid()).uid());
    Thing(Chest, {6, 0, 0});
    world.Frames(2);
    // The nails come without a condition. The bat and the axe are already owned and are left out,
    // while the military backpack does not count as a tourist backpack, so that one is ordered.
    EXPECT_THAT(Orders(), ElementsAre("4 Nail to 6", "1 TouristBackpack to 6"));
    EXPECT_TRUE(world.IsDone());
}

TEST_F(FillingTest, AGiftGoesToTheInboxIfItsContainerIsFull) {
    // All three containers exist, so the first order shows which place the action prefers and the
    // second shows where it turns after a failure.
    Uid chest = Thing(Chest).uid(),
        bag = ContainerExtensions::CreateInventory(contexts.container(), world.player.uid(), {}).uid(),
        inbox = ContainerExtensions::CreateInbox(contexts.container(), world.player.uid()).uid();
    // Takes the one waiting order and removes it. A second order fails the expectation, and
    // `value()` throws if there is none.
    auto next = [&] {
        std::optional<AddItemToContainerData> gift;
        for (auto* command :
             contexts.containerAction().GetGroup(ContainerActionMatcher::AddItemToContainer()).GetEntities()) {
            EXPECT_FALSE(gift);
            gift = command->addItemToContainer().Data;
            command->Destroy();
        }
        return gift.value();
    };
    // Runs the same check for both actions: a gift is meant for the player's bag, and an item for
    // a container goes to the collected chest.
    for (auto& [action, place] : {std::pair(R"({ "GiveItemsPostSa": { "items": [["Hammer", 1]] } })", bag),
                                  std::pair(R"({ "AddItemsInContainerPostSa": { "items": [["Hammer", 1]],
                                      "collector": { "InteractableEoiCollector": { "objectType": "Chest" } } } })",
                                            chest)}) {
        After(action);
        AddItemToContainerData gift = next();
        EXPECT_EQ(gift.ContainerUid, place);
        // Plays the part of a container that has no room. The action must answer with a new order,
        // this time for the inbox.
        gift.FailAction();
        EXPECT_EQ(next().ContainerUid, inbox);
    }
}

TEST_F(FillingTest, ABoxCanBeSearchedOnlyDuringItsStep) {
    auto& view = Stand<DropContainerInQuestView>("Box");
    view.items = {{Apple, 2}, {Nail, 9}};
    view.inspectionTimeS = 4;
    // Calls `world.Play` directly because the helper would run three frames, and the closed state
    // could no longer be seen.
    QuestEntity& quest = world.Play(
        R"({ "ReachPointStepNode": { "preActions": { "InitDropContainerFromViewPreSa": { "dropContainerName": "Box" } },
                                         "postActions": { "DestroyDropContainerEntityPostSa": { "dropContainerName": "Box" } }, "point": [5, 0, 0] } })");
    EXPECT_FALSE(view.collider->Enabled()); // not open yet
    world.Frames(2);
    ASSERT_TRUE(view.LinkedEntity());
    EXPECT_TRUE(view.collider->Enabled());
    EXPECT_TRUE(view.LinkedEntity()->isNonSerializable());
    // The capacity equals the number of item kinds, here apples and nails.
    EXPECT_EQ(around.made->capacity, 2);
    EXPECT_EQ(around.made->inspectionTimeS, 4);
    // Minimum and maximum are both 9, so the amount is fixed.
    EXPECT_EQ(around.made->resources[1].minCount, 9);
    EXPECT_EQ(around.made->resources[1].maxCount, 9);

    // Kept to compare after the restart: the same entity must still be linked, or a player could
    // search the box twice.
    GameEntity* box = view.LinkedEntity();
    world.Restart(quest); // is not filled again
    world.Frames(2);
    EXPECT_EQ(view.LinkedEntity(), box);
    EXPECT_TRUE(view.collider->Enabled());

    // Reaching the point ends the step and lets the action after it run.
    world.player.ReplacePosition({5, 0, 0});
    world.Frames(3);
    EXPECT_TRUE(world.IsDone());
    // Only the entity goes. The view belongs to the scene and stays, but its collider is off, so
    // the box cannot be searched any more.
    EXPECT_FALSE(view.LinkedEntity());
    EXPECT_FALSE(view.IsDestroyed());
    EXPECT_FALSE(view.collider->Enabled());
    EXPECT_EQ(quest.questStep().StepIndex, 0);
}

// --- other views ---

TEST_F(ActionsTest, PlacedViewsGetTheirEntitiesOnce) {
    auto& axe = Stand<InteractableView>("Axe on the wall");
    auto& note = Stand<NoteInQuestView>("Letter");
    auto& bat = Stand<InteractableView>("Bat");
    auto& tree = Stand<BlockageView>("Tree");
    // Switched off first, so that the later check proves that the action switches it on.
    note.collider->Enabled(false);
    QuestEntity& quest = Before(R"([{ "CreateLootEntityPreSa": { "itemName": "Axe on the wall", "objectType": "Axe" } },
                                    { "CreateNotePreSa": { "noteName": "Letter" } },
                                    { "CreateWeaponFromViewPreSa": { "viewName": "Bat", "objectType": "BaseballBat" } },
                                    { "InitBlockageFromViewPreSa": { "blockageName": "Tree", "blockageVo": { "type": "FallenTree" } } }])");
    ASSERT_TRUE(axe.LinkedEntity() && note.LinkedEntity() && bat.LinkedEntity() && tree.LinkedEntity());
    EXPECT_TRUE(axe.LinkedEntity()->isLoot());
    // Rotation is checked along with the position, for the axe and the bat alike.
    for (GameEntity* loot : {axe.LinkedEntity(), bat.LinkedEntity()})
        EXPECT_TRUE(loot->hasPosition() && loot->hasRotation()) << "loot cannot fade in its place without a position";
    EXPECT_TRUE(note.LinkedEntity()->isNote());
    EXPECT_TRUE(note.collider->Enabled());
    EXPECT_EQ(bat.LinkedEntity()->objectType(), BaseballBat);
    EXPECT_EQ(tree.LinkedEntity()->blockageVo().type, EBlockageType::FallenTree);
    for (GameEntity* entity : {axe.LinkedEntity(), bat.LinkedEntity(), tree.LinkedEntity()})
        EXPECT_TRUE(entity->isNonSerializable());

    // A restart runs the actions again. Equal pointers afterwards show that the linked entities
    // were kept and not created a second time.
    GameEntity *axeWas = axe.LinkedEntity(), *noteWas = note.LinkedEntity();
    world.Restart(quest);
    world.Frames(2);
    EXPECT_EQ(axe.LinkedEntity(), axeWas);
    EXPECT_EQ(note.LinkedEntity(), noteWas);
    quest.isDestroyed(true);

    // "Gone" names no object. The step must end all the same, so destroying a missing item does
    // not hold a quest up as creating from a missing view does.
    After(
        R"([{ "DestroyItemEntityPostSa": { "itemName": "Axe on the wall" } }, { "DestroyItemEntityPostSa": { "itemName": "Gone" } },
              { "DestroyNoteEntityPostSa": { "noteName": "Letter" } }, { "DestroyBlockageEntityPostSa": { "blockageName": "Tree" } }])");
    EXPECT_TRUE(world.IsDone());
    EXPECT_FALSE(axe.LinkedEntity() || note.LinkedEntity() || tree.LinkedEntity());
    // The views outlive their entities, so the objects stay in the scene.
    EXPECT_FALSE(axe.IsDestroyed() || note.IsDestroyed() || tree.IsDestroyed());
    // No action named the bat, so its entity has to survive.
    EXPECT_TRUE(bat.LinkedEntity());
}

TEST_F(ActionsTest, ActionsChangeSceneObjects) {
    // The yard is far from the origin on x, which makes local and global positions easy to tell
    // apart in the results below.
    SceneObject &gate = Object("Gate", {1, 0, 0}), &yard = Object("Yard", {10, 0, 0});
    After(R"({ "ChangeObjectActivePostSa": { "objectName": "Gate", "active": false } })");
    EXPECT_FALSE(gate.ActiveSelf());
    // The priorities put the four actions in order. The position has to come after the new parent,
    // because it is taken relative to it.
    Before(R"([{ "ChangeObjectActivePreSa": { "objectName": "Gate", "active": true, "priority": 1 } },
               { "SetObjectLayerPreSa": { "objectName": "Gate", "layerMask": "Interactable", "priority": 2 } },
               { "MakeObjectAsChildOfAnotherPreSa": { "objectName": "Gate", "parentName": "Yard", "priority": 3 } },
               { "SetObjectPositionPreSa": { "objectName": "Gate", "positon": [0, 2, 0], "priority": 4 } }])");
    EXPECT_TRUE(gate.ActiveSelf());
    EXPECT_EQ(gate.Layer(), Layers::ByName("Interactable"));
    EXPECT_EQ(gate.Parent(), &yard);
    // Local (0, 2, 0) below a yard at x = 10 gives (10, 2, 0) in the world.
    EXPECT_EQ(gate.GetTransform().Position(), (Vector3{10, 2, 0}));
    // With `global` the parent is ignored, so x becomes 0 and not 10.
    Before(R"({ "SetObjectPositionPreSa": { "objectName": "Gate", "positon": [0, 3, 0], "global": true } })");
    EXPECT_EQ(gate.GetTransform().Position(), (Vector3{0, 3, 0}));
    After(R"({ "SetObjectPositionPostSa": { "objectName": "Gate", "positon": [1, 0, 0] } })");
    // Without `global` the variant after a step is relative as well: 10 + 1 = 11.
    EXPECT_EQ(gate.GetTransform().Position(), (Vector3{11, 0, 0}));
}

TEST_F(ActionsTest, ActionsAfterAStepAreUndoneIfTheQuestIsLeftMeanwhile) {
    SceneObject &child = Object("Child"), &letter = Object("Letter", {1, 0, 0});
    child.SetActive(false);
    // The wait keeps the step open after the first two actions have run, which gives the test a
    // moment to leave the quest halfway.
    std::string visit =
        R"([{ "ChangeObjectActivePostSa": { "objectName": "Child", "active": true } },
            { "SetObjectPositionPostSa": { "objectName": "Letter", "positon": [5, 0, 0] } },
            { "WaitPostSa": { "seconds": 1 } }, { "ChangeObjectActivePostSa": { "objectName": "Child", "active": false } }])";
    QuestEntity& left = After(visit);
    EXPECT_TRUE(child.ActiveSelf());
    EXPECT_EQ(letter.GetTransform().Position().x, 5);
    // Replacing the parameters with an empty set drops what the actions stored there, and this is
    // what triggers the undoing.
    left.ReplaceQuestParams({}); // as stopping a quest does
    // Both objects are back as they were before the step: the child inactive and the letter at 1.
    EXPECT_FALSE(child.ActiveSelf());
    EXPECT_EQ(letter.GetTransform().Position().x, 1);

    QuestEntity& done = After(visit);
    // Enough frames for the wait of one second to pass and the last action to run.
    world.Frames(60);
    EXPECT_TRUE(world.IsDone());
    // The same call after a completed step must undo nothing, so the letter stays at 5.
    done.ReplaceQuestParams({});
    EXPECT_EQ(letter.GetTransform().Position().x, 5);
}

TEST_F(ActionsTest, AQuestWaitsForMissingObjects) {
    // One entry for each action that must hold the quest until its object can be used.
    for (auto action :
         {R"({ "ChangeObjectActivePreSa": { "objectName": "Nothing" } })",
          R"({ "SetObjectPositionPreSa": { "objectName": "Nothing" } })",
          R"({ "SetObjectLayerPreSa": { "objectName": "Nothing", "layerMask": "Default" } })",
          R"({ "MakeObjectAsChildOfAnotherPreSa": { "objectName": "Location", "parentName": "Nothing" } })",
          R"({ "CreateNotePreSa": { "noteName": "Location" } })",
          R"({ "CreateWeaponFromViewPreSa": { "viewName": "Nothing" } })",
          R"({ "SpawnZombiesPreSa": { "placesName": "Nothing" } })", R"({ "SpawnWorkshopEnemyPreSa": {} })",
          R"({ "InitDropContainerFromViewPreSa": { "dropContainerName": "Nothing" } })"}) {
        SCOPED_TRACE(action);
        // The threshold would end the step at once, so only the waiting action can keep it from
        // being done.
        Play(R"("threshold": 1, "preActions": )" + std::string(action));
        EXPECT_FALSE(world.IsDone());
    }
}

// --- enemies ---

TEST_F(ActionsTest, EnemiesAppearWhereTheLocationPlacesThem) {
    SceneObject& places = Object("Ambush", {5, 0, 0});
    // The parent is a place itself, so the ambush has one at 5 besides those of its children.
    places.Add<ComerPlace>();
    // Both children stand at 5 + 1 = 6, but only one is active. A second enemy at 6 would mean
    // that the inactive place was used.
    for (bool active : {true, false}) {
        SceneObject& place = places.AddChild("Place");
        place.GetTransform().LocalPosition({1, 0, 0});
        place.Add<ComerPlace>();
        place.SetActive(active);
    }
    Object("EnemySpawnPoint Workshop", {9, 0, 0}).Add<ComerPlace>();
    // The spawned enemies need a location entity that they can belong to. The last check counts
    // them by its uid.
    GameEntity& location = around.Make();
    location.isLocation(true);
    auto where = [&] {
        std::vector<float> x;
        for (GameEntity* enemy : game.GetGroup(GameMatcher::Ai())) x.push_back(enemy->position().x);
        return x;
    };
    After(R"({ "SpawnZombiesPostSa": { "placesName": "Ambush" } })");
    EXPECT_THAT(where(), UnorderedElementsAre(5, 6));
    Before(R"([{ "SpawnZombiesPreSa": { "placesName": "Ambush" } }, { "SpawnWorkshopEnemyPreSa": {} }])");
    // The ambush is played a second time, yet there is still one enemy at each of its places. Only
    // the one from the workshop at 9 is new.
    EXPECT_THAT(where(), UnorderedElementsAre(5, 6, 9));
    EXPECT_EQ(game.GetEntitiesWithOwner(location.uid()).Count(), 3u) << "some enemies do not belong to the location";
}

TEST_F(ActionsTest, TutorialZombiesNeedATutorialView) {
    // The holder is bound but empty, so the action finds the service and no view in it. It must
    // report this and not crash.
    AHolder<Ref<ITutorialView>, ITutorialViewHolder> holder;
    world.container->Bind<ITutorialViewHolder>().FromInstance(holder);
    Before(R"({ "InitStaticZombiesPreSa": {} })");
    EXPECT_THAT(log.Errors(), testing::Contains("[InitStaticZombiesPreSa] TutorialView is null"));
}

// --- markers and the arrow ---

TEST_F(ActionsTest, MarkersAndAnArrowLeadThePlayerToTheGoal) {
    // Only the chest matches the collector. The note is there to show that other objects get no
    // marker.
    GameEntity &chest = Thing(Chest, {4, 0, 0}), &note = Thing(Note);
    QuestEntity& quest =
        Play(R"("point": [99, 0, 0], "properties": { "MarkerProperty": { "type": "Quest", "offset": [0, 2, 0] } },
        "entitiesOfInterest": { "InteractableEoiCollector": { "objectType": "Chest" } },
        "preActions": [{ "SetMarkerToAllQuestItemsPreSa": {} }, { "SetMarkerToPointPreSa": {} }, { "ShowArrowOnObjectPreSa": { "offset": [0, 1, 0] } }],
        "postActions": [{ "RemoveMarkerFromAllQuestItemsPostSa": {} }, { "RemoveMarkerFromPointPostSa": {} }, { "DeleteArrowPostSa": {} }])");
    auto points = [&] { return game.GetGroup(GameMatcher::EmptyMarker()).GetEntities(); };
    // The arrow is found by its name, which must be the same again after a restart.
    auto arrow = [&] { return world.engine.scenes.FindObject("TutorialArrow_1"); };
    // The second round repeats the checks on the state that the restart left, so leftovers from
    // the first start would show up as a second point.
    for (int start = 0; start < 2; start++) {
        ASSERT_TRUE(chest.hasMarked());
        EXPECT_EQ(chest.marked().Info.QuestUid, quest.uid());
        EXPECT_FALSE(note.hasMarked());
        ASSERT_EQ(points().size(), 1u);
        // The marker's entity stands exactly on the step's point. The offset of 2 from the
        // properties is not part of its position.
        EXPECT_EQ(points()[0]->position(), (Vector3{99, 0, 0}));
        ASSERT_TRUE(arrow());
        EXPECT_EQ(arrow()->GetTransform().Position().x, 4);
        // The arrow is at least as high as its offset. Only a lower bound is checked, not the
        // exact height.
        EXPECT_GE(arrow()->GetTransform().Position().y, 1);
        world.Restart(quest); // new markers and a new arrow replace the old ones
        world.Frames(2);
    }

    // A marker of another quest on the note. Removing this quest's markers must leave it alone.
    MarkerInfo others(EMarkerType::Quest);
    others.QuestUid = Uid{77};
    note.AddMarked(others);
    // The player arrives, so the step ends and the three removing actions run.
    world.player.ReplacePosition({99, 0, 0});
    world.Frames(3);
    EXPECT_TRUE(world.IsDone());
    EXPECT_FALSE(chest.hasMarked());
    EXPECT_TRUE(note.hasMarked());
    EXPECT_THAT(points(), IsEmpty());
    EXPECT_FALSE(arrow());
    // Nothing may remain that a later stop of the quest could undo.
    EXPECT_TRUE(quest.questParams().empty());
}

TEST_F(ActionsTest, AMarkerWithoutPropertiesIsAnError) {
    // The mistake is in the quest's data, so it is thrown while the step is being played and not
    // merely logged.
    EXPECT_THAT([&] { Before(R"({ "SetMarkerToPointPreSa": {} })"); },
                testing::ThrowsMessage<std::invalid_argument>(
                    "[TaskBuilder] SetMarkerToPointPreSa, markerProperty of quest step cannot be null."));
}

// --- the player ---

TEST_F(ActionsTest, ActionsTurnThePlayerAndChangeTheirCoins) {
    GameEntity& chest = Thing(Chest);
    // The player's coins belong to a separate entity with the same uid, so the test has to create
    // it before coins can change.
    AttributeEntity& attributes = contexts.attribute().CreateEntity();
    attributes.AddUid(world.player.uid());
    attributes.isPlayer(true);
    Before(
        R"([{ "RotatePlayerTowardsObjectPreSa": { "offset": [0, 1, 0] } }, { "ChangeCoinsToPlayerPreSa": { "coins": -50 } }])",
        R"(, "entitiesOfInterest": { "InteractableEoiCollector": { "objectType": "Chest" } })");
    // Turning is a request that names the target, so the test reads the request and not the
    // player's rotation.
    EXPECT_EQ(contexts.action().lookTo().TargetUid, chest.uid());
    EXPECT_EQ(contexts.action().lookTo().LookOffset, (Vector3{0, 1, 0}));
    // The action only orders the change. Exactly one order may exist, or the player would pay
    // twice.
    auto payments = contexts.attributeAction().GetGroup(AttributeActionMatcher::ChangeCoins()).GetEntities();
    ASSERT_EQ(payments.size(), 1u);
    EXPECT_EQ(payments[0]->changeCoins().Delta, -50);

    After(R"({ "RotatePlayerTowardsPointPostSa": { "point": [3, 0, 0] } })");
    // A point has no entity, so the target uid must be empty and must not still name the chest
    // from the step before.
    EXPECT_EQ(contexts.action().lookTo().TargetUid, Uid::Empty());
    EXPECT_EQ(contexts.action().lookTo().Point, (Vector3{3, 0, 0}));
    Before(R"({ "RotatePlayerTowardsObjectPreSa": {} })");
    // `ElementsAre` also proves that the earlier steps of this test logged no error.
    EXPECT_THAT(log.Errors(), ElementsAre("[RotatePlayerTowardsObjectPreSa] Collector is null"));
}

TEST_F(ActionsTest, ActionsDestroyTheEquippedWeapon) {
    After(R"([{ "MakeEquippedItemNonDestroyablePostSa": {} }, { "DestroyEquippedItemPostSa": {} }])");
    // Without a weapon the actions log an error and the step stays open, so they can succeed
    // later.
    EXPECT_FALSE(world.IsDone());
    EXPECT_THAT(log.Errors(), testing::Contains("[MakeEquippedItemNonDestroyablePostSa] Weapon is null"));
    // The weapon appears while the step is waiting. It is marked as equippable and lies in an
    // equipment container, and that is enough for the step to end.
    ContainerItemEntity& bat = contexts.containerItem().CreateEntity();
    bat.AddUid(UidGenerator::Next());
    bat.AddEquippable(EEquipmentType::Weapon);
    bat.AddInContainer(ContainerExtensions::CreateEquipment(contexts.container(), {}).uid());
    world.Frames(2);
    EXPECT_TRUE(world.IsDone());
}

TEST_F(ActionsTest, ObjectsCanBeMadeUnavailable) {
    GameEntity& chest = Thing(Chest);
    // Both flags are set beforehand, so that the test can see the action clear them. Otherwise a
    // player could go on using an object that has just been closed.
    chest.isNearbyPlayer(true);
    chest.isInteracting(true);
    std::string collector = R"("collector": { "InteractableEoiCollector": { "objectType": "Chest" } })";
    // `available` is left out here, and the result shows that it defaults to false.
    After("{ \"SetInteractableAvailablePostSa\": {" + collector + "} }");
    EXPECT_TRUE(chest.isIgnoreInteracting());
    EXPECT_FALSE(chest.isNearbyPlayer() || chest.isInteracting());
    After("{ \"SetInteractableAvailablePostSa\": { \"available\": true, " + collector + "} }");
    // Making the object available again only lifts the ban. The test does not expect the two
    // cleared flags to return.
    EXPECT_FALSE(chest.isIgnoreInteracting());
    After(R"({ "SetInteractableAvailablePostSa": {} })");
    EXPECT_THAT(log.Errors(), ElementsAre("[SetInteractableAvailablePostSa] Collector is null"));
}

TEST_F(ActionsTest, HintsStayForTheirTime) {
    // The first hint has both `isPermanent` and a time of 3, and the permanent flag wins. The
    // priorities fix the order in which the two are recorded.
    Before(
        R"([{ "ShowTooltipPreSa": { "isPermanent": true, "showTime": 3, "priority": 1 } }, { "ShowTooltipWithTextPreSa": { "text": "Jump!", "showTime": 3, "deltaCoorY": 40, "priority": 2 } }])");
    After(R"({ "HideTooltipPostSa": {} })");
    // The exact list also shows that replacing the first step by the second hides nothing on its
    // own: "hidden" appears once, from the action.
    EXPECT_THAT(around.tooltips, ElementsAre("Step 0 for ever at 0", "Jump! for 3 at 40", "hidden"));
}

// --- stations ---

TEST_F(ActionsTest, LessonsSetTheRemainingTimeOfAWorkbench) {
    int64_t now = world.container->Resolve<IDateTimeService>().UtcNow().ToUnixTimeSeconds();
    auto station = [&](EStationType type) -> CraftStationEntity& {
        CraftStationEntity& entity = contexts.craftStation().CreateEntity();
        entity.AddUid(UidGenerator::Next());
        entity.AddStation(type);
        return entity;
    };
    // Three stations: one of another type and two of the same type, to show that an action changes
    // only a single matching bench.
    CraftStationEntity &other = station(EStationType::Campfire), &bench = station(EStationType::BasicWorkbench),
                       &second = station(EStationType::BasicWorkbench);
    for (CraftStationEntity* crafting : {&other, &bench, &second}) {
        // All start with the same distant time, so any change stands out.
        crafting->AddTimestamp(now + 9999);
        crafting->isInProcessing(true);
    }
    Before(R"({ "CraftKeepTimerPreSa": { "stationType": "BasicWorkbench", "minutes": 2 } })");
    // Two minutes are 120 seconds from now. The tolerance of 2 allows for the clock moving on
    // between the two readings.
    EXPECT_NEAR(static_cast<double>(bench.timestamp()), static_cast<double>(now + 120), 2);
    EXPECT_EQ(other.timestamp(), now + 9999);
    // The second bench has the right type too but keeps its time, because only the first one found
    // is changed.
    EXPECT_EQ(second.timestamp(), now + 9999);

    // The countdown belongs to an upgrade in progress, so the test sets both before the action
    // removes it.
    bench.ReplaceCountdown(60);
    bench.isUpgrading(true);
    Before(R"({ "CraftRemoveCountdownPreSa": { "stationType": "BasicWorkbench" } })");
    EXPECT_FALSE(bench.hasCountdown());

    // Uses a threshold with an action before the step, so the step would end at once if the action
    // did not wait for the restoration.
    Play(R"("threshold": 1, "preActions": { "RestoreKeepTimerPreSa": { "objectType": "Workbench", "minutes": 1 } })");
    EXPECT_FALSE(world.IsDone()); // the restoration has not begun
    RestorableEntity& broken = contexts.restorable().CreateEntity();
    broken.AddObjectType(Workbench);
    broken.AddTimestamp(now + 9999);
    world.Frames(2);
    EXPECT_TRUE(world.IsDone());
    // One minute is 60 seconds, which replaces the distant time that the object began with.
    EXPECT_NEAR(static_cast<double>(broken.timestamp()), static_cast<double>(now + 60), 2);
}

TEST_F(ActionsTest, ActionsLockTheTrainAndEndTheTutorial) {
    GameEntity& train = around.Make();
    // The action gets no name or uid, so this flag is what marks the entity as the train.
    train.isLocomotive(true);
    Before(R"({ "TrainLockedPreSa": { "locked": true } })");
    EXPECT_TRUE(train.isLocked());
    After(R"({ "CompleteEntireTutorialPostSa": {} })");
    // The tutorial is ended by a command, and exactly one may be created.
    EXPECT_EQ(contexts.tutorial().GetGroup(TutorialMatcher::CompleteTutorial()).Count(), 1);
}

} // namespace
