/*
 * Presses the use button in a harness of named systems and compares what comes out with expected
 * text. The fixture creates a player, an object and an inventory with the uids 1, 2 and 3; Look
 * sets what is in focus, Press runs the frames, and Commands collects and destroys the resulting
 * actions. Signals and placement calls are appended to strings, so a comparison also checks their
 * order and that nothing extra happened. Those strings keep growing until a test clears them.
 */
#include "building/placement_service.h"
#include "engine/data/text.h"
#include "engine/signals/declare_signals.h"
#include "engine/signals/windows.h"
#include "interaction/interact_parameters.h"
#include "items/fake_containers.h"
#include "items/object_settings.h"
#include "model/action.h"
#include "model/components/blockage_vo.h"
#include "model/components/interact_info.h"
#include "model/components/item_commands.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/blockage_vo.h"
#include "model/records/game_mode.h"
#include "model/records/item_commands.h"
#include "model/records/object_type.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"
#include "model/system_harness.h"
#include "services/ads/fake_videos.h"
#include "services/purchases/revenue_targeting.h"

#include <gtest/gtest.h>

namespace {

// Answers each lookup with the same axe at 7 coins, whatever type is asked for; the price in the
// hints comes from here.
struct Objects final : IObjectsSettingBase {
    std::vector<ObjectSettingVo> objects{{.type = EObjectType::Axe, .coinsEquivalentPerOne = 7}};
    const std::vector<ObjectSettingVo>& AllObjects() const override { return objects; }
    const ObjectSettingVo& GetObject(EObjectType) const override { return objects[0]; }
    std::vector<const ObjectSettingVo*>
    GetObjectsByPredicate(const std::function<bool(const ObjectSettingVo&)>&) const override {
        return {};
    }
};

struct FakeTargeting final : IRevenueTargetingHolder {
    ERevenueTargetingType Type() const override { return ERevenueTargetingType::Paying; }
    void SetPlayerType(ERevenueTargetingType) override {}
};

// Records when a placement begins and ends, and whether it began by type or by uid. The other
// calls return fixed answers and leave no trace.
struct FakePlacement final : IPlacementService {
    std::string trace;
    EObjectType PlacementObject() const override { return {}; }
    std::optional<Uid> ChangePlaceObjectUid() const override { return {}; }
    bool CanPlace() const override { return true; }
    void BeginPlacementItem(EObjectType type) override { trace += "new " + Format("{0}", type) + " "; }
    void BeginPlacementItemById(Uid uid) override { trace += "move " + std::to_string(uid.value) + " "; }
    DoPlacementResponse DoPlacement() override { return {}; }
    void EndPlacement() override { trace += "end "; }
};

struct UseButton : testing::Test {
    // InteractedWithItemSystem is not in the list, so the item commands are left for Commands to
    // count.
    SystemHarness game{{"StopClimbingSystem", "PreventInteractSystem", "InteractNoToolSystem",
                        "InteractWithBlockageSystem", "InteractWithDropContainerSystem",
                        "InteractWithNoiseSourceSystem", "InteractWithDoorSystem", "InteractWithItemSystem",
                        "EnableBuildingSystem", "DisableBuildingSystem", "DestroyInputSystem"}};
    FakeContainers containers;
    Objects objects;
    FakeTargeting revenue;
    FakeVideos videos;
    FakePlacement placement;
    SignalBus bus;
    std::string signals;
    // Holds the action of the latest hint, so that a test can accept it. It is empty until a hint
    // arrives, and calling it then would throw.
    std::function<void()> acceptHint;
    // Declared after the bus and the strings, so it is destroyed before them, while what its
    // handlers refer to still exists.
    Subscriptions listening;
    // Created from the game's contexts, so both entities must be declared after game.
    GameEntity& player = game.contexts.game().CreateEntity();
    GameEntity& object = game.contexts.game().CreateEntity();

    UseButton() {
        auto& c = *game.container;
        c.Bind<IContainerService>().FromInstance(containers);
        c.Bind<IObjectsSettingBase>().FromInstance(objects);
        c.Bind<IRevenueTargetingHolder>().FromInstance(revenue);
        c.Bind<IRewardVideoService>().FromInstance(videos);
        c.Bind<IPlacementService>().FromInstance(placement);
        c.Bind<SignalBus>().FromInstance(bus);
        // The signals are declared before the subscriptions that follow.
        DeclareSignals<SignalToolRequired, SignalDisplayHint, SignalAlert>(c);
        listening +=
            bus.Subscribe<SignalToolRequired>([&](auto& s) { signals += "needs " + Format("{0}", s.ToolType) + " "; });
        listening += bus.Subscribe<SignalDisplayHint>([&](auto& s) {
            signals += s.Message + " for " + std::to_string(s.CoinPrice) + " ";
            acceptHint = s.ExecuteAction;
        });
        listening += bus.Subscribe<SignalAlert>([&](auto& s) { signals += s.Message + " "; });
        // Both layers write the same text, so the tests see which window opens but not on which
        // layer.
        for (EWindowLayer layer : {EWindowLayer::Local, EWindowLayer::Project}) {
            DeclareSignals<SignalOpenWindow, SignalBackWindow>(c, {.id = layer});
            listening +=
                bus.Subscribe<SignalOpenWindow>([&](auto& s) { signals += "[" + NameOf(s.Type) + "] "; }, layer);
            listening += bus.Subscribe<SignalBackWindow>([&](auto&) { signals += "[back] "; }, layer);
        }
        player.isPlayer(true);
        player.AddUid(Uid{1});
        object.AddUid(Uid{2});
        ContainerEntity& inventory = game.contexts.container().CreateEntity();
        inventory.AddUid(Uid{3});
        inventory.isInventory(true);
        game.Frames();
    }
    // Puts object 2 in focus with plain usable parameters, whatever the type. That does not do for
    // Resource, because ToolForFocus casts to ResourceInteractParameters and would get null; the
    // tool test builds its own info. The flag ends up as Success.
    void Look(InteractType type, bool canBeDone = true) {
        game.contexts.game().ReplaceInteractInfo(
            InteractInfo{type, std::make_shared<UsableInteractParameters>(Uid{2}), canBeDone});
    }
    void Press() {
        game.contexts.input().CreateEntity().isInteract(true);
        game.Frames();
        EXPECT_EQ(game.contexts.input().GetGroup(InputMatcher::Interact()).Count(), 0); // a press lasts one frame
    }
    /// Returns the commands since the last call.
    std::string Commands() {
        std::string commands;
        for (ActionEntity* action : game.contexts.action().GetGroup(ActionMatcher::AnyOf(
                 ActionMatcher::InteractedWithBlockage(), ActionMatcher::InteractedWithDropContainer(),
                 ActionMatcher::InteractedWithNoiseSource(), ActionMatcher::InteractedWithDoor(),
                 ActionMatcher::InteractedWithItem()))) {
            // Each command adds its own word, so a press handled twice would read "item item " and
            // fail the comparison.
            if (action->hasInteractedWithBlockage()) commands += "blockage ";
            if (action->hasInteractedWithDropContainer()) commands += "container ";
            if (action->hasInteractedWithNoiseSource()) commands += "noise ";
            if (action->hasInteractedWithDoor()) commands += "door ";
            if (action->isInteractedWithItem()) commands += "item ";
            action->Destroy();
        }
        return commands;
    }
};

TEST_F(UseButton, SendsOneCommandForTheObjectLookedAt) {
    Press();
    EXPECT_EQ(Commands(), ""); // looks at nothing

    // The cases build on one another and must keep their order: the noise source added in the
    // second is removed in the fourth, and the object type added in the third is replaced there.
    // The third also shows that a drop container wins over a noise source still on the object.
    struct {
        InteractType type;
        std::function<void()> make;
        const char* expected;
    } cases[] = {
        {InteractType::Chest, [] {}, "item "},
        {InteractType::Usable, [&] { object.AddNoiseSource(ENoiseType::Radio); }, "noise "},
        {InteractType::DropContainer, [&] { object.AddObjectType(EObjectType::DropContainer); }, "container "},
        {InteractType::Door, [&] { object.RemoveNoiseSource(), object.ReplaceObjectType(EObjectType::Door); }, "door "},
        {InteractType::Usable, [&] { object.isBlockage(true), object.AddBlockageVo({}); }, "blockage "}};
    for (auto& [type, make, expected] : cases) {
        make();
        Look(type);
        game.contexts.input().CreateEntity().isInteract(true); // two presses in the same frame
        Press();
        EXPECT_EQ(Commands(), expected);
    }

    // The blockage of the last case is still in focus, so the empty result is due to the ladder.
    // While the player is climbing on, a press does not take them off; once that flag is cleared,
    // the next press does.
    player.AddOnLadder(Uid{9});
    player.isClimbingOn(true);
    Press();
    EXPECT_EQ(Commands(), "");
    EXPECT_TRUE(player.hasOnLadder());
    player.isClimbingOn(false);
    Press();
    EXPECT_FALSE(player.hasOnLadder());
}

TEST_F(UseButton, OffersAMissingTool) {
    // Clears the signals before the press, so each comparison covers a single press. The last
    // argument becomes Success, meaning that the required tool is at hand.
    auto resource = [&](EObjectType tool, bool hasTool) {
        game.contexts.game().ReplaceInteractInfo(
            InteractInfo{InteractType::Resource,
                         std::make_shared<ResourceInteractParameters>(Uid{2}, EObjectType::Tree, tool, 1.f), hasTool});
        signals.clear();
        Press();
    };
    resource(EObjectType::Axe, false);
    EXPECT_EQ(signals, "needs Axe Get FREE \nAxe for 7 ");
    // Accepting the hint must file exactly one command, for an axe into the inventory with uid 3.
    acceptHint();
    auto commands = game.contexts.containerAction().GetGroup(ContainerActionMatcher::AddItemToContainer());
    ASSERT_EQ(commands.Count(), 1);
    EXPECT_EQ(commands.GetSingleEntity()->addItemToContainer().Data.ObjectType, EObjectType::Axe);
    EXPECT_EQ(commands.GetSingleEntity()->addItemToContainer().Data.ContainerUid, Uid{3});

    // Without a video the same press offers to buy instead of giving for free, at the same price
    // of 7.
    videos.exist = false;
    resource(EObjectType::Axe, false);
    EXPECT_EQ(signals, "needs Axe Buy \nAxe for 7 ");
    // With no room for the tool the need is still signalled, but the hint is left out.
    containers.hasRoom = false;
    resource(EObjectType::Axe, false);
    EXPECT_EQ(signals, "needs Axe ");

    GameEntity& axe = game.contexts.game().CreateEntity();
    axe.AddUid(Uid{4});
    axe.AddObjectType(EObjectType::Axe);
    player.AddItemInHands(Uid{4});
    // Success is true here, yet the axe in hand is not the required hammer. ToolForFocus compares
    // the types and returns null, so no stroke begins.
    resource(EObjectType::Hammer, true); // in hand from the next frame on
    EXPECT_FALSE(axe.isInteracting());
    resource(EObjectType::Axe, true);
    EXPECT_TRUE(axe.isInteracting()); // a stroke begins
}

TEST_F(UseButton, MovesConstructions) {
    object.AddObjectType(EObjectType::WoodenFloor);
    // With Success false, MoveObject takes its alert branch: no placement mode is set, and the
    // message arrives before its window.
    Look(InteractType::PlacedObject, false);
    Press();
    EXPECT_EQ(signals, "Cannot move this object.\nPerhaps then another object above it. [AlertWindow] ");
    signals.clear();

    Look(InteractType::PlacedObject);
    Press();
    // The press only sets the placement mode with the object's type and uid 2; these further
    // frames let the placement begin.
    game.Frames();
    EXPECT_EQ(placement.trace, "move 2 ");
    EXPECT_EQ(signals, "[PlacementWindow] ");
    EXPECT_EQ(game.contexts.game().gameMode(), GameMode::EditPlacement);

    // Placed and hidden by hand, to check that ending the move shows the object again.
    object.AddPlace({});
    object.isHidden(true);
    // Taking the mode away is what ends the placement. The signals were not cleared since the move
    // began, so the window's opening and closing appear together.
    game.contexts.input().RemovePlacementMode();
    game.Frames();
    EXPECT_EQ(placement.trace, "move 2 end ");
    EXPECT_EQ(signals, "[PlacementWindow] [back] ");
    EXPECT_FALSE(object.isHidden());

    // The same type without the uid of an object starts a new construction instead of a move, and
    // the mode becomes Placement rather than EditPlacement.
    game.contexts.input().ReplacePlacementMode(EObjectType::WoodenFloor, {});
    game.Frames();
    EXPECT_EQ(placement.trace, "move 2 end new WoodenFloor ");
    EXPECT_EQ(game.contexts.game().gameMode(), GameMode::Placement);
}

} // namespace
