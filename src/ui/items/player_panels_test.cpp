/*
 * Checks which sources of an added item light the dot on the equipment tab. It binds the real tab
 * controller into a small item world, fires the same signal from four source containers and
 * compares the dot after each.
 */
#include "ui/items/player_panels.h"

#include "engine/container/named_services.h"
#include "engine/engine.h"
#include "engine/windows/ui_initializable.h"
#include "items/item_harness.h"
#include "items/item_signals.h"
#include "model/records/object_type.h"
#include "model/screen/item_windows.h"
#include "player/progress/perk_service.h"

#include <gtest/gtest.h>

namespace {

// The controller cannot be built without a perk service. The test does not call OnShow, where
// CanLearn is asked, so fixed answers will do.
struct NoPerks final : IPerkService {
    bool IsLockedByLevel(const PerkEntity&) const override { return false; }
    bool IsPurchased(const PerkEntity&) const override { return false; }
    bool CanLearn(int) const override { return false; }
    int CostOfTheRest() const override { return 0; }
};

} // namespace

TEST(PlayerPanels, ClothesThatAreTakenOffPutNoDotOnTheTab) {
    ItemWorld world;
    Engine engine;
    NoPerks perks;
    Container& container = *world.container;
    SceneObject& canvas = engine.scenes.Create("Canvas");
    canvas.Add<Canvas>();
    container.Bind<Scenes>().FromInstance(engine.scenes);
    container.Bind<IPerkService>().FromInstance(perks);
    container.BindInterfacesAndSelfTo<FastMenuView>().FromTemplate("ui/FastMenuView", &canvas).AsSingle();
    DeclareSignals<SignalAddItemInContainer>(container);
    BindServices(container, {"FastMenuViewController"});
    world.Frames();
    // This call subscribes to the signal, so it has to come before the first Fire.
    dynamic_cast<IUiInitializable&>(container.Resolve<IFastMenuViewController>()).InitializeUi();
    SceneObject& dot = *container.Resolve<FastMenuView>().toggleEquipment->notifications;

    Contexts& contexts = world.contexts;
    for (Uid from : {world.equipment, world.inventory, world.Backpack(2), Uid()}) {
        // The signal handler can light the dot but does not put it out, so a lit one would spoil
        // the next round.
        dot.SetActive(false);
        world.bus.Fire(ItemsAdded(EObjectType::Wood, 1, {}, contexts.container(), from,
                                  *contexts.container().GetEntityWithUid(world.inventory),
                                  world.Service<ILocationViewHolder>()));
        // The dot is expected for the backpack and for the empty Uid, which means no source
        // container.
        EXPECT_EQ(dot.ActiveSelf(), from != world.equipment && from != world.inventory);
    }
}
