// The functions behind the controls of the developers' panel.

#include "engine/canvas/graphics.h"
#include "engine/data/text.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/engine.h"
#include "environment/fog.h"
#include "items/loot_settings.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/components/item_commands.h"
#include "model/components/virtual_balance_source.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/item_commands.h"
#include "model/screen/debug_view.h"
#include "model/systems/component_replaced_system.h"
#include "vitals/attribute_commands.h"
#include "world/location_parts.h"

namespace {

struct DebugGuiSystem final : IExecuteSystem {
    void Execute() override {
        // Derived from the last frame alone: 0.02 seconds show "50". When no time has passed, the
        // old text stays, as there is nothing to divide by.
        if (time_.DeltaTime() > 0) view_.GetControls().fpsText->Value(Format("{0:F0}", 1 / time_.DeltaTime()));
    }

    IDebugView& view_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(DebugGuiSystem)

struct DebugToolSystem final : IInitializeSystem {
    // Connects the controls of the panel. The buttons for attributes and coins only create
    // requests in the action context, which other systems carry out, while the speed of the world
    // and the fog are changed at once.
    void Initialize() override {
        using namespace AttributeActionExtensions;
        // The most negative finite float. Used as a change, it takes away more than an attribute
        // can hold, so the buttons need not know the current value. `min()` would not do, as it is
        // a tiny positive number.
        constexpr float All = std::numeric_limits<float>::lowest();
        auto& controls = view_.GetControls();
        // Drops the listeners of an earlier run. If they stayed, one press would act twice after a
        // second call.
        clicks_.Clear();
        clicks_ += controls.worldSpeedSlider->onChange.Add([this](float speed) { clock_.TimeScale(speed); });
        // Ties a button to one of the attribute commands. `delta` is a change and not a new value:
        // -10 takes ten away.
        auto bind = [this](const Ref<Button>& button, void (*change)(AttributeActionContext&, Uid, float),
                           float delta) {
            // The function and the amount are captured by value, because the parameters of `bind`
            // are gone when the button is pressed.
            clicks_ += button->onClick.Add([this, change, delta] {
                // The player is looked up at each press, since it may not exist yet when the
                // system is initialized. Without a player, the press does nothing.
                if (GameEntity* player = game_.playerEntity()) change(attributeAction_, player->uid(), delta);
            });
        };
        // A change of health like any other, so `DebugHealthSystem` discards it while the damage
        // switch is off.
        bind(controls.deadButton, ChangeHealth, All);
        bind(controls.staminaZeroButton, ChangeStamina, All);
        bind(controls.staminaSubOneButton, ChangeStamina, -1);
        bind(controls.hungerZeroButton, ChangeHunger, All);
        bind(controls.hungerSubTenButton, ChangeHunger, -10);
        bind(controls.thirstSubTenButton, ChangeThirst, -10);
        clicks_ += controls.coinButton->onClick.Add([this] {
            // Unlike the buttons above, this one takes the player from the attribute context. Each
            // press asks for 100 coins and names this system as their source.
            if (AttributeEntity* player = attribute_.playerEntity())
                attributeAction_.CreateEntity().AddChangeCoins(VirtualBalanceSource{"DebugToolSystem", "_"},
                                                               player->uid(), 100);
        });
        clicks_ += controls.updateFogButton->onClick.Add([this] {
            // The location is fetched at the press, as there may be none at the start. Its
            // settings are read again each time.
            if (auto view = location_.Value()) fog_.SetFog(view->FogSettings());
        });
    }

    IDebugView& view_ = Need();
    Clock& clock_ = Need();
    GameContext& game_ = Need();
    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    IFogService& fog_ = Need();
    ILocationViewHolder& location_ = Need();
    // The listeners use `this`, so they have to end with the system.
    Subscriptions clicks_;
};
REGISTER_GAME_SYSTEM(DebugToolSystem)

/// Creates a button for each type of item.
struct DebugAddObjectToolSystem final : IInitializeSystem {
    void Initialize() override {
        auto& controls = view_.GetControls();
        // Removes what is already there, such as the buttons of an earlier run, so that no item
        // appears twice.
        controls.addItemRoot->DestroyChildren();
        clicks_.Clear();
        Scenes& scenes = controls.addItemRoot->GetEngine().scenes;
        auto types = AllOf<EObjectType>();
        // Sorts by the value of the enum and not by name, which fixes the order of the buttons
        // whatever order `AllOf` gives.
        std::ranges::sort(types);
        for (EObjectType type : types) {
            SceneObject& button =
                scenes.Instantiate(controls.itemButtonPrefab.name, {.parent = controls.addItemRoot.Get()});
            // The label may be absent, in which case the button stays without a text. The `Button`
            // itself is required on the top object of the prefab.
            if (Text* label = button.GetInChildren<Text>(true)) label->Value(NameOf(type));
            // Captures the type by value, so each button keeps its own after the loop has moved
            // on.
            clicks_ += button.Get<Button>()->onClick.Add([this, type] {
                // Asks for one item per press through a request, and leaves adding it to the
                // system that handles such requests. Without an inventory, the press is ignored.
                if (ContainerEntity* inventory = container_.inventoryEntity())
                    containerAction_.CreateEntity().AddAddItemToContainer({.ObjectType = type,
                                                                           .Count = 1,
                                                                           .ContainerUid = inventory->uid(),
                                                                           .Source = ItemToContainerSource::Default});
            });
        }
    }

    IDebugView& view_ = Need();
    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    Subscriptions clicks_;
};
REGISTER_GAME_SYSTEM(DebugAddObjectToolSystem)

/// Prevents all changes of the player's health while the switch is off.
struct DebugHealthSystem final : IExecuteSystem {
    // Discards requests before they take effect, so it has to run ahead of the system that applies
    // them. The amount is not looked at, so healing is blocked as well as damage.
    void Execute() override {
        GameEntity* player = game_.playerEntity();
        // Without a player there is nothing to protect, and the comparison below needs its uid.
        if (!player || view_.GetControls().damageToggle->IsOn()) return;
        // The requests are only marked here and not removed, so the group keeps its members while
        // the loop goes through it.
        for (AttributeActionEntity* change : changes_)
            if (change->changeHealth().Target == player->uid()) change->isDestroyed(true);
    }

    IDebugView& view_ = Need();
    GameContext& game_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    // Initialized from `attributeAction_`, so it must stay below it: members are initialized in
    // the order of their declaration.
    Group<AttributeActionEntity> changes_ = attributeAction_.GetGroup(AttributeActionMatcher::ChangeHealth());
};
REGISTER_GAME_SYSTEM(DebugHealthSystem)

/// Shows the settings of the container in focus.
struct DebugInteractingDropContainerSystem final : AGameComponentReplacedReactiveSystem<void, bool> {
    DebugInteractingDropContainerSystem() : AComponentReplacedReactiveSystem(GameComponentsLookup::Interacting) {}

    // The component is a flag without data, so the pointer itself is the value: null means that
    // the flag is not set.
    bool GetValue(const void* flag) const override { return flag; }
    void OnReplaced(GameEntity& entity, const bool&, const bool& isInteracting) override {
        // The end of an interaction also arrives here and returns at once, which leaves the last
        // text on the panel. The type is required because it decides which table is read.
        if (!isInteracting || !entity.isDropContainer() || !entity.hasContainerType() || entity.isDestroyed()) return;
        // The contents are a separate entity with the same uid. If it or its id is absent, the
        // text does not change.
        ContainerEntity* container = container_.GetEntityWithUid(entity.uid());
        if (container && container->hasContainerID())
            view_.GetControls().dropContainerText->Value(Describe(entity.containerType(), container->containerID()));
    }

    // Gives one line for each resource and a closing rule. An empty list yields the rule alone, so
    // the sections stay apart.
    static std::string List(const std::vector<ResourceInDropContainer>& resources) {
        std::string list;
        for (auto& resource : resources) list += Format("\t objectType: {0}, \n", resource.objectType);
        return list + "------------------------------------ \n";
    }
    // The part that the three kinds of containers share. It needs only the base type of their
    // rows.
    static std::string Common(const ADropContainerVo& row) {
        return Format("containerId: {0} \ninspectionTimeS: {1} \ncapacity: {2} \n-------Resources------ \n",
                      row.containerId, row.inspectionTimeS, row.capacity) +
               List(row.resources);
    }
    // Each kind has a table of its own and adds its own lines to the common part. An id that its
    // table lacks gives an empty string, and the caller then clears the panel with it.
    std::string Describe(EDropContainerType type, EContainerID id) const {
        if (type == EDropContainerType::Simple) {
            auto* row = simple_.TryGetByID(id);
            return row ? "SIMPLE DROP CONTAINER \n" + Common(*row) : "";
        }
        if (type == EDropContainerType::Locked) {
            auto* row = locked_.TryGetByID(id);
            return row ? "LOCKED DROP CONTAINER \n" + Common(*row) +
                             Format("unlockCoinsPrice: {0} \nunlockKeysAmount: {1} \n", row->unlockCoinsPrice,
                                    row->unlockKeysAmount)
                       : "";
        }
        // Reached by each type other than simple and locked, so a new type would be looked up
        // among the complex containers until it gets a branch of its own.
        auto* row = complex_.TryGetByID(id);
        // Lists resources twice: the open ones within the common part, and the locked ones at the
        // end under their own heading.
        return row ? "COMPLEX DROP CONTAINER \n" + Common(*row) +
                         Format(
                             "unlockCoinsPrice: {0} \nlockedCapacity: {1} \n-------Locked resources-------------- \n",
                             row->unlockCoinsPrice, row->lockedCapacity) +
                         List(row->lockedResources)
                   : "";
    }

    IDebugView& view_ = Need();
    ContainerContext& container_ = Need();
    ISimpleDropContainersBase& simple_ = Need();
    ILockedDropContainersBase& locked_ = Need();
    IComplexDropContainersBase& complex_ = Need();
};
REGISTER_GAME_SYSTEM(DebugInteractingDropContainerSystem)

} // namespace
