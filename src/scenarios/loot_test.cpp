// Searching crates and chests with the fingers of a player.

#include "model/records/object_type.h"
#include "scenarios/harness/scripted_play.h"

#include "camera/world_picture.h"
#include "engine/canvas/controls.h"
#include "engine/display/display.h"
#include "engine/loading/loading_progress.h"
#include "engine/signals/signal_bus.h"
#include "items/container_actions.h"
#include "items/containers.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/signal.h"
#include "model/signals/items.h"
#include "player/motion.h"
#include "ui/items/loot_windows.h"

namespace {

// The scenarios act through the real buttons but count through the entities, so a window that
// shows a change without making it is noticed. Each scenario calls StartMatch first: Player() and
// Inventory() dereference entities without a check and need a running match.
class LootScenario : public UiTest {
protected:
    static constexpr auto Stick = "[MoveView] - Stick", Interact = "[InteractView] Button - Interact",
                          Close = "[CloseView] Button - Close";

    static Contexts& World() { return Contexts::sharedInstance(); }
    static GameEntity& Player() { return *World().game().playerEntity(); }
    static Uid Inventory() { return World().container().inventoryEntity()->uid(); }
    // Adds the counts of the stacks, not the number of stacks: stacks of 3 and 2 give 5. A
    // container without items gives 0.
    static int CountIn(Uid container) {
        int count = 0;
        for (ContainerItemEntity* item : World().containerItem().GetEntitiesWithInContainer(container))
            count += item->count();
        return count;
    }
    void StartMatch() {
        Game().Start("TestLocation");
        // The waits follow the order in which a match comes to life. The wait for loading passes
        // at once when no progress is held, so it is only meaningful after the HUD has been found.
        WaitUntil([&] { return InScenes().FindObject(Stick); }, 30, "the HUD");
        WaitWhile([&] { return Game().Project().Resolve<ILoadingProgressHolder>().Value() != nullptr; }, 20, "loading");
        WaitUntil([&] { return World().game().playerEntity() && Player().hasPosition(); }, 10, "a player");
        Pause(1);
    }
    /// Searches the crate in front of that place and returns its container.
    Uid Search(const Vector3& place) {
        // Both handlers below write to this variable by reference. The subscriptions are declared
        // after it and so end before it does. If neither signal is fired, the Uid is returned as
        // it was constructed.
        Uid found;
        auto& signals = SceneServices().Resolve<SignalBus>();
        // A crate with an inner compartment is announced by another signal than a plain one.
        // Listening to both lets this method serve either kind. For the complex kind it returns
        // the main container, from which the compartment has to be looked up.
        Subscription simple =
            signals.Subscribe<SignalOpenDropContainer>([&](auto& signal) { found = signal.DropContainerUid; });
        Subscription complex =
            signals.Subscribe<SignalOpenComplexContainer>([&](auto& signal) { found = signal.MainContainerUid; });
        PlaceNow(Player(), place);
        Stroke({{1100, 500}, {1100, 350}}); // looks down at the crate
        Pause(0.5f);
        Press(Interact);
        WaitUntil([&] { return InScenes().FindObject(Close); }, 10, "the window of the crate");
        return found;
    }
    /// Saves a picture of the screen in the folder `PICTURES`, if that is set.
    void Picture(const std::string& name) {
        const char* folder = std::getenv("PICTURES");
        if (!folder) return;
        Engine& engine = Game().engine;
        Art art(engine.resources);
        Daylight daylight(engine.resources);
        ScreenInfo screen = engine.device.Screen();
        Display display(art, {.width = screen.width, .height = screen.height, .window = false});
        display.Draw(TakePicture(engine, art.palette, daylight));
        display.SavePng(std::filesystem::path(folder) / (name + ".png"));
    }
};

TEST_F(LootScenario, ACrateCanBeEmptied) {
    StartMatch();
    // Counted before the search, because the player may already carry something. The later check
    // is about the increase.
    int before = CountIn(Inventory());
    Uid crate = Search({-6, 0, 12.5f});
    int found = CountIn(crate);
    // Stops here if the crate is empty, as the checks below would then pass without a single item
    // being moved.
    ASSERT_GT(found, 0);
    EXPECT_TRUE(World().game().isGamePaused());
    Picture("crate");

    Press("[DropContainer] Button - TakeAll");
    WaitUntil([&] { return CountIn(crate) == 0; }, 2, "an empty crate");
    EXPECT_EQ(CountIn(Inventory()), before + found);
    // The items move first; the button gets three frames to follow.
    Frames(3);
    EXPECT_FALSE(InScenes().FindObject("[DropContainer] Button - TakeAll")->Get<Button>()->Interactable());

    Press(Close);
    ObjectActive(Stick);
    ObjectInactive(Close);
    EXPECT_FALSE(World().game().isGamePaused());
}

TEST_F(LootScenario, SurvivalPointsUnlockACompartment) {
    StartMatch();
    World().attribute().playerEntity()->ReplaceSurvivalPoints(1000);
    Uid crate = Search({-18, 0, 12.5f});
    // Dereferenced unchecked, so the crate at this place must have an inner container.
    ContainerEntity& inner = *ContainerExtensions::TryGetInnerContainer(World().container(), crate);
    Uid compartment = inner.uid();
    ASSERT_TRUE(inner.isLocked());
    int hidden = CountIn(compartment);
    ASSERT_GT(hidden, 0);
    Picture("compartment");
    auto& view = *InScenes().FindFirst<InnerDropContainerView>();
    // Compares left edges on the screen, with a tolerance of one unit.
    auto left = [](const SceneObject& part) { return RectTransform::Of(part).ScreenRect().x; };
    EXPECT_NEAR(left((*view.linkableContainerItems->begin())->GetObject()), left(*view.GetObject().Find("Title")), 1)
        << "the items are not in line with the title";

    // While the compartment is locked, this button empties the outer crate alone. After unlocking,
    // the same button empties the compartment.
    Press("[InnerContainer] Button - TakeAll");
    WaitUntil([&] { return CountIn(crate) == 0; }, 2, "an empty crate");
    EXPECT_EQ(CountIn(compartment), hidden);

    Press("[InnerContainer] Button - Unlock");
    ObjectInactive("[InnerContainer] Button - Unlock");
    EXPECT_LT(World().attribute().playerEntity()->survivalPoints(), 1000);
    Press("[InnerContainer] Button - TakeAll");
    WaitUntil([&] { return CountIn(compartment) == 0; }, 2, "an empty compartment");
    Press(Close);
    ObjectActive(Stick);
}

TEST_F(LootScenario, AChestGivesBackItsItems) {
    StartMatch();
    ContainerEntity& chest =
        ContainerExtensions::CreateChest(World().container(), UidGenerator::Next(), EObjectType::Chest, std::nullopt);
    chest.AddCapacity(12);
    chest.AddContainerSettings({.startCapacity = 12, .maxExpandSlots = 12, .priceForExpandOneSlot = 5});
    Uid uid = chest.uid();
    // The wood is requested by an action entity, so some frames must pass before the chest holds
    // it.
    ContainerActionExtensions::CreateAddItemInContainer(
        World().containerAction(), {.ObjectType = EObjectType::Wood, .Count = 3, .ContainerUid = uid});
    Frames(3);
    int before = CountIn(Inventory());

    // The signal opens the window directly, so the player needs no chest to stand in front of.
    World().signal().CreateEntity().AddSignalOpenChest(uid);
    ObjectActive("[ChestView] Button - TakeAll");
    Picture("chest");
    Press("[ChestView] Button - TakeAll");
    WaitUntil([&] { return CountIn(uid) == 0; }, 2, "an empty chest");
    EXPECT_EQ(CountIn(Inventory()), before + 3);
    Press(Close);
    ObjectActive(Stick);
}

} // namespace
