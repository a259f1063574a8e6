// For developers: building and the inventory, each with only the services that it needs. The scenes are
// "develop/Construction" and "develop/Inventory".

#include "building/constructions_service.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/signals/declare_signals.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"
#include "items/container_item_factory.h"
#include "items/container_settings.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/object_type.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"
#include "model/systems/bootstrap.h"
#include "model/systems/uid_generator.h"
#include "startup/installers/view_rows.h"

namespace {

/// Binds the contexts, but no systems. The contexts are emptied when the scene ends.
void BindWorld(Container& container) {
    // The contexts are one shared instance, so the entities that a trial creates lie in the same
    // place that other users of sharedInstance() read.
    Contexts& contexts = Contexts::sharedInstance();
    BindContexts(container, contexts);
    container.Bind<CustomFeature>().AsSingle();
    // Only Bootstrap can have the whole set of contexts injected through this binding. Other
    // classes in the container ask for a single context, which BindContexts provides.
    container.Bind<Contexts>().FromInstance(contexts).WhenInjectedInto<Bootstrap>();
    // Nothing in this file resolves Bootstrap, so a lazy binding would leave it uncreated. NonLazy
    // makes the container create it unasked.
    container.BindInterfacesTo<Bootstrap>().AsSingle().NonLazy();
}

/// A hut on the building grid. Its only systems give the entities their views.
struct ConstructionSceneInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        // OnStarted resolves its services through this pointer, so the bindings must be installed
        // before the component starts.
        container_ = &container;
        GameEcsSystems::Install(container, {"InstantiateSystem"});
        BindWorld(container);
        // The services are chosen by name, so the compiler does not notice a misspelt one.
        BindServices(container, {"PlayerCameraHolder", "SpawnService", "LinkedEntityRepository",
                                 "AttachedContainerService", "ConstructionsService", "ConstructionPreviewService",
                                 "ConstructionPreviewFactory", "StructureConstructor", "FurnitureFactory"});
    }

    void OnStarted() override {
        GameEntity& grid = container_->Resolve<GameContext>().CreateEntity();
        grid.AddUid(UidGenerator::Next());
        // The grid is its own owner. Its uid has to be added first, because it is read here.
        grid.AddOwner(grid.uid());
        grid.isOnGround(true);
        auto& factory = container_->Resolve<IFurnitureFactory>();
        // Four floors in a square, at (0, 0), (0, 6), (6, 0) and (6, 6), with a step of 6 between
        // neighbours.
        for (int x : {0, 6})
            for (int z : {0, 6}) factory.Create(grid, EObjectType::WoodenFloor, {x, 0, z}, {});
        // The two walls stand at z = 9, half a step of 6 beyond the back row of floors at z = 6.
        // They come after the floors, so the grid already has its ground when they are created.
        for (int x : {0, 6}) factory.Create(grid, EObjectType::WoodenWall, {x, 0, 9}, {});
    }

    Container* container_ = nullptr;
};
REGISTER_COMPONENT(ConstructionSceneInstaller)

/// The windows for items and crafting, side by side.
class InventoryWindowTest final : public WindowBase {
public:
    std::string Name() const override { return "Inventory"; }

protected:
    void AddControllers() override {
        // The three controllers correspond to views that UIDevelopSceneInstaller binds by name
        // below, so the two lists belong together when one of them changes.
        AddControllersNamed(
            {"InventoryViewController", "StationCraftContainerViewController", "StationCraftStartViewController"});
    }
};
REGISTER_SERVICE(InventoryWindowTest)

/// An inventory with items of all kinds.
struct UIDevelopSceneInstaller final : Component, IInstaller {
    Ref<SceneObject> Canvas;
    // Slots that stay empty at the end of the inventory. With a capacity of 20 and the value 3,
    // the slots 0 to 16 get items. A value equal to the capacity or above leaves the inventory
    // empty, and a negative one would give items an index beyond the capacity.
    int freeSlotsCount = 3;
    DERIVED_FIELDS(UIDevelopSceneInstaller, Component, (Canvas, Required()), freeSlotsCount)

    void InstallBindings(Container& container) override {
        container_ = &container;
        // The scene has just a part of the game's services, so these signals are declared as ones
        // that may be fired while nobody subscribes to them.
        DeclareSignals<SignalContainerExpand, SignalNoRoom, SignalRemoveItemFromContainer, SignalAlert,
                       SignalShowItemInfo, SignalCloseItemInfo, SignalCannotExpandDuringCraft>(
            container, {.subscriberNeeded = false});
        BindWorld(container);
        BindServices(container,
                     {"GameLocationViewHolder", "ContainerService", "AddItemProcessorChainFactory", "GameObjectFactory",
                      "ContainerItemFactory", "StationSlotService", "StationUpgradeService", "ObjectLocalizer",
                      "ItemInfoHelper", "MissingThings", "PlayerCameraHolder", "StationCraftService",
                      "StationReceiptService", "MultiContainerItemSlotGetter", "InventoryItemHandlerMediator"});
        BindViews(container, {"Inventory", "Equipment", "StationCraftContainer", "StationCraftStart"}, *Canvas);
        // Bound under its own type and its interfaces. AsSingle makes both lead to the same
        // window.
        container.BindInterfacesAndSelfTo<InventoryWindowTest>().AsSingle();
    }

    void OnStarted() override {
        auto& containers = container_->Resolve<ContainerContext>();
        auto& random = container_->Resolve<IRandomProvider>();
        auto& items = container_->Resolve<IContainerItemFactory>();
        ContainerEntity& inventory = ContainerExtensions::CreateInventory(
            containers, UidGenerator::Next(), container_->Resolve<IInventorySettingsBase>().ContainerSettings());
        auto types = AllOf<EObjectType>();
        auto& objects = container_->Resolve<IObjectsSettingBase>();
        // None and NotUsed are tested first, so the settings are not asked for an object of these
        // two types. Of the others, those remain whose group can be carried.
        std::erase_if(types, [&](EObjectType type) {
            return type == EObjectType::None || type == EObjectType::NotUsed ||
                   !CanBeCarried(objects.GetObject(type).objectGroup);
        });
        for (int slot = 0; slot < inventory.capacity() - freeSlotsCount; slot++) {
            // The type is drawn from the remaining list with repetition, so several slots may hold
            // the same type. The list must not be empty.
            ContainerItemEntity& item = items.Create(types[random.Range(0, static_cast<int>(types.size()))]);
            item.AddCount(random.Range(1, 999));
            // The item refers to its inventory by uid and not by pointer. Together with the index,
            // which is different for each item of this loop, that gives its place.
            item.AddInContainer(inventory.uid());
            item.AddIndex(slot);
        }
        // The inventory is filled by the time the window opens in the next frame. The callback
        // uses this component, which therefore holds the subscription itself.
        open_ = GetEngine().timers.NextFrame(
            [this] { OpenWindow<InventoryWindowTest>(container_->Resolve<SignalBus>(), EWindowLayer::Local); });
    }

    Container* container_ = nullptr;
    Subscription open_;
};
REGISTER_COMPONENT(UIDevelopSceneInstaller)

} // namespace
