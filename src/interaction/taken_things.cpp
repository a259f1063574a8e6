// What happens when the player uses what is in focus: things are taken, harvested, read and opened.

#include "engine/ecs/reactive_system.h"
#include "items/object_settings.h"
#include "model/action.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/game_ecs_systems.h"
#include "model/records/item_commands.h"
#include "model/restorable.h"
#include "model/screen/equipment_windows.h"
#include "model/signal.h"
#include "model/systems/game_modes.h"
#include "model/systems/player_actions.h"
#include "places/location_settings.h"
#include "world/location_parts.h"

namespace {

// Turns the Interacted flag on a game object into what follows from it. The systems share the
// filter of this base class and pick their objects by kind; they react to the flag being added,
// and at cleanup the flag and its InteractedInfo are taken off again. Taking and harvesting go
// through AddItemToContainer commands whose success action reports to the player actions, while
// notes, chests, drop containers, stations and broken things lead to a signal with the object's
// uid. An object can match several kinds, as a station also passes the filter for restorable
// things, and then several systems receive it.
class AInteractedSystem : public AReactiveSystemWithPool<GameEntity> {
protected:
    explicit AInteractedSystem(GameContext& game) : AReactiveSystemWithPool(game), game_(game) {}

    // Has to check for the components that Execute reads without asking, since an object that
    // passes here goes straight to it.
    virtual bool IsOfKind(const GameEntity& object) const = 0;
    virtual bool WorksWhileSwimming() const { return false; }

    Trigger GetTrigger() const final { return GameMatcher::Interacted().Added(); }
    // The kind is asked after the cheap flags, then the mode decides. In Swimming a note passes
    // and a chest does not, because only the note's system overrides WorksWhileSwimming; in a mode
    // other than Game and Swimming nothing passes.
    bool Filter(const GameEntity& entity) const final {
        return entity.isInteracted() && !entity.isDestroyed() && IsOfKind(entity) &&
               (IsIn(game_, {GameMode::Game}) || (WorksWhileSwimming() && IsIn(game_, {GameMode::Swimming})));
    }

    GameContext& game_;
};

/// Put on at once if there is room for it, else into the inventory. What fits nowhere stays where it is.
class CollectItemInteractedSystem final : public AInteractedSystem {
public:
    CollectItemInteractedSystem(GameContext& game, ActionContext& action, ContainerContext& container, ContainerItemContext& containerItem,
                                ContainerActionContext& containerAction, PlayerActionContext& playerAction, IObjectsSettingBase& objects,
                                IEquipmentView& equipmentView)
        : AInteractedSystem(game), action_(action), container_(container), containerItem_(containerItem), containerAction_(containerAction),
          playerAction_(playerAction), objects_(objects), equipmentView_(equipmentView) {}

protected:
    // The object type is required because Collect reads it to choose the container and to fill the
    // command.
    bool IsOfKind(const GameEntity& object) const override { return object.hasObjectType() && object.isLoot(); }
    bool WorksWhileSwimming() const override { return true; }
    void Execute(std::span<GameEntity* const> things) override {
        for (GameEntity* thing : things) {
            // Sent whether or not the thing finds room, so the player lets go of it even when it
            // stays where it is.
            action_.CreateEntity().AddRemoveInteractingFromItem(thing->uid().Value);
            Collect(*thing);
        }
    }

private:
    // Moves nothing itself: it files a command to add one item of the same type, and only the
    // success action destroys the thing in the world. A refused command therefore loses nothing.
    void Collect(const GameEntity& thing) {
        EObjectType type = thing.objectType().Value;
        AddItemToContainerData data{.ObjectType = type, .Count = 1, .Source = ItemToContainerSource::Loot};
        // Captures the uid and not the entity, as the action runs later and the thing may be gone
        // by then. The two uids differ in meaning: the captured one is the thing in the world, the
        // parameter is the item that is reported as collected.
        data.SuccessAction = [&game = game_, &actions = playerAction_, uid = thing.uid().Value](Uid item) {
            if (GameEntity* taken = game.GetEntityWithUid(uid)) {
                taken->isTemp(true);
                taken->isDestroyed(true);
            }
            PlayerActionExtensions::CreateCollectItem(actions, item);
        };

        EEquipmentType equipment = objects_.GetObject(type).equipmentType;
        ContainerEntity* worn = container_.equipmentEntity();
        // The order matters: worn is tested for null before its uid is read. A thing without an
        // equipment type, without a slot for its type, or with a slot that is already filled goes
        // to the inventory instead.
        if (equipment != EEquipmentType::None && worn && equipmentView_.HasSlotOfType(equipment) && !IsWorn(worn->uid().Value, equipment)) {
            data.ContainerUid = worn->uid().Value;
            // Limits the slot to a single item and aims at the slot that the view gives for this
            // type, so the container does not choose one itself.
            data.MaxItemCountInSlot = 1;
            data.SlotIndex = equipmentView_.GetItem(equipment).Index;
        } else {
            data.ContainerUid = container_.inventoryEntity()->uid().Value;
        }
        containerAction_.CreateEntity().AddAddItemToContainer(std::move(data));
    }
    bool IsWorn(Uid equipmentContainer, EEquipmentType type) const {
        // Items without an Equippable component are passed over. With a helmet type worn and a
        // boots type asked for, the loop finds no match and the boots count as not worn.
        for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(equipmentContainer))
            if (item->hasEquippable() && item->equippable().Value == type) return true;
        return false;
    }

    ActionContext& action_;
    ContainerContext& container_;
    ContainerItemContext& containerItem_;
    ContainerActionContext& containerAction_;
    PlayerActionContext& playerAction_;
    IObjectsSettingBase& objects_;
    IEquipmentView& equipmentView_;
};
REGISTER_GAME_SYSTEM(CollectItemInteractedSystem)

/// Each stroke wears the resource and the tool.
class HarvestInteractedSystem final : public AInteractedSystem {
public:
    HarvestInteractedSystem(GameContext& game, ContainerContext& container, ContainerActionContext& containerAction, PlayerActionContext& playerAction,
                            ILocationViewHolder& location, ILocationSettingsBase& locations)
        : AInteractedSystem(game), container_(container), containerAction_(containerAction), playerAction_(playerAction), location_(location),
          locations_(locations) {}

protected:
    // Harvest reads the type and the durability unchecked, so both are conditions here. An object
    // without an owner is refused too, even if it is a resource.
    bool IsOfKind(const GameEntity& object) const override {
        return object.hasObjectType() && object.isResource() && object.hasOwner() && object.hasDurability();
    }
    // The tool is looked up again for each resource. With nothing in the hands, or something that
    // is no tool, the resource is neither worn nor harvested.
    void Execute(std::span<GameEntity* const> resources) override {
        for (GameEntity* resource : resources)
            if (GameEntity* tool = ToolInHands()) Harvest(*resource, *tool);
    }

private:
    GameEntity* ToolInHands() const {
        GameEntity* player = game_.playerEntity();
        // The condition covers both the player and the item in hands, so a missing player gives
        // null and not a crash. The uid may also lead to no entity, which the next line handles.
        GameEntity* item = player && player->hasItemInHands() ? game_.GetEntityWithUid(player->itemInHands().ItemUid) : nullptr;
        return item && item->isTool() ? item : nullptr;
    }
    void Harvest(GameEntity& resource, const GameEntity& tool) {
        // The yield depends on the place as well as on the resource, and the location is read at
        // each stroke. A location view must be present, because Value() is dereferenced directly.
        auto& settings = locations_.GetResourceSettings(location_.Value()->LocationType(), resource.objectType().Value);
        // One command is filed per entry, not per piece: an entry with Count 3 and another with
        // Count 1 make two commands, and at most two harvest reports. With no entries nothing is
        // given, but the wear below still applies.
        for (const ItemVo& item : settings.outcomeItems) {
            AddItemToContainerData data{.ObjectType = item.Type, .Count = item.Count, .Source = ItemToContainerSource::Harvest};
            data.ContainerUid = container_.inventoryEntity()->uid().Value;
            // Copies the type, because item refers to the settings while the action runs after
            // this loop.
            data.SuccessAction = [&actions = playerAction_, type = item.Type](Uid) { PlayerActionExtensions::CreateHarvest(actions, type); };
            containerAction_.CreateEntity().AddAddItemToContainer(std::move(data));
        }
        // The resource is worn at once, for example from 5 to 4, while the tool's loss is left to
        // a command. Neither waits for the items to be accepted by the inventory.
        resource.ReplaceDurability(resource.durability().Value - 1);
        containerAction_.CreateEntity().AddChangeItemDurability(tool.uid().Value, -1);
    }

    ContainerContext& container_;
    ContainerActionContext& containerAction_;
    PlayerActionContext& playerAction_;
    ILocationViewHolder& location_;
    ILocationSettingsBase& locations_;
};
REGISTER_GAME_SYSTEM(HarvestInteractedSystem)

// --- what opens a window; one at a time ---

class AOpenInteractedSystem : public AInteractedSystem {
public:
    AOpenInteractedSystem(GameContext& game, SignalContext& signal) : AInteractedSystem(game), signal_(signal) {}

protected:
    virtual void Open(GameEntity& object, Uid uid) = 0;
    // Opens the last object of the batch only, so that two objects used in one frame do not open
    // two windows of the same kind. The batch must not be empty. Derived classes supply Open and
    // cannot replace this choice.
    void Execute(std::span<GameEntity* const> objects) final { Open(*objects.back(), objects.back()->uid().Value); }

    SignalContext& signal_;
};

class NoteInteractedSystem final : public AOpenInteractedSystem {
public:
    using AOpenInteractedSystem::AOpenInteractedSystem;

protected:
    bool IsOfKind(const GameEntity& object) const override { return object.isNote(); }
    bool WorksWhileSwimming() const override { return true; }
    void Open(GameEntity& note, Uid uid) override {
        // Set before the signal is created, so whoever handles the signal finds the note already
        // marked as opened.
        note.isOpened(true);
        signal_.CreateEntity().AddSignalIOpenNote(uid);
    }
};
REGISTER_GAME_SYSTEM(NoteInteractedSystem)

class OpenChestInteractedSystem final : public AOpenInteractedSystem {
public:
    using AOpenInteractedSystem::AOpenInteractedSystem;

protected:
    bool IsOfKind(const GameEntity& object) const override { return object.isChest(); }
    void Open(GameEntity&, Uid uid) override { signal_.CreateEntity().AddSignalOpenChest(uid); }
};
REGISTER_GAME_SYSTEM(OpenChestInteractedSystem)

class OpenDropContainerInteractedSystem final : public AOpenInteractedSystem {
public:
    using AOpenInteractedSystem::AOpenInteractedSystem;

protected:
    bool IsOfKind(const GameEntity& object) const override { return object.isDropContainer(); }
    bool WorksWhileSwimming() const override { return true; }
    void Open(GameEntity&, Uid uid) override { signal_.CreateEntity().AddSignalOpenDropContainer(uid); }
};
REGISTER_GAME_SYSTEM(OpenDropContainerInteractedSystem)

/// A broken thing opens its repair, whatever else it can do once it is whole.
class AOpenIfRestoredSystem : public AOpenInteractedSystem {
public:
    AOpenIfRestoredSystem(GameContext& game, SignalContext& signal, RestorableContext& restorable)
        : AOpenInteractedSystem(game, signal), restorable_(restorable) {}

protected:
    // Looks for the same uid in the restorable context. A thing with no entry there counts as
    // whole, so ordinary objects and repaired ones both give false.
    bool IsBroken(Uid uid) const {
        RestorableEntity* thing = restorable_.GetEntityWithUid(uid);
        return thing && !thing->isRestored();
    }

private:
    RestorableContext& restorable_;
};

class OpenRestorableInteractedSystem final : public AOpenIfRestoredSystem {
public:
    using AOpenIfRestoredSystem::AOpenIfRestoredSystem;

protected:
    // Accepts whatever has a uid; the real test is in Open, since being broken is recorded in
    // another context than the object's own.
    bool IsOfKind(const GameEntity& object) const override { return object.hasUid(); }
    void Open(GameEntity&, Uid uid) override {
        if (IsBroken(uid)) signal_.CreateEntity().AddSingalOpenRestorable(uid);
    }
};
REGISTER_GAME_SYSTEM(OpenRestorableInteractedSystem)

class OpenStationInteractedSystem final : public AOpenIfRestoredSystem {
public:
    using AOpenIfRestoredSystem::AOpenIfRestoredSystem;

protected:
    bool IsOfKind(const GameEntity& object) const override { return object.hasStation(); }
    // The counterpart of the restorable system: for the same station, exactly one of the two
    // conditions on IsBroken holds, so the repair and the station do not both open.
    void Open(GameEntity& station, Uid uid) override {
        if (!IsBroken(uid)) signal_.CreateEntity().AddSignalOpenStation(uid, station.station().Type, nullptr);
    }
};
REGISTER_GAME_SYSTEM(OpenStationInteractedSystem)

// --- both last for one frame ---

class RemoveInteractedSystem final : public ICleanupSystem {
public:
    explicit RemoveInteractedSystem(GameContext& game)
        : group_(game.GetGroup(GameMatcher::AnyOf(GameMatcher::Interacted(), GameMatcher::InteractedInfo()).NoneOf(GameMatcher::Destroyed()))) {}
    // The systems above react to Interacted being added, so the flag has to go before a later use
    // can count as new. The group takes objects with either component, hence the check before
    // InteractedInfo is removed.
    void Cleanup() override {
        for (GameEntity* object : group_.GetEntities()) {
            object->isInteracted(false);
            if (object->hasInteractedInfo()) object->RemoveInteractedInfo();
        }
    }

private:
    Group<GameEntity> group_;
};
REGISTER_GAME_SYSTEM(RemoveInteractedSystem)

class RemoveEditingPlacementSystem final : public ICleanupSystem {
public:
    // Unlike the group above, this one does not exclude destroyed objects.
    explicit RemoveEditingPlacementSystem(GameContext& game) : group_(game.GetGroup(GameMatcher::EditingPlacement())) {}
    void Cleanup() override {
        for (GameEntity* object : group_.GetEntities()) object->isEditingPlacement(false);
    }

private:
    Group<GameEntity> group_;
};
REGISTER_GAME_SYSTEM(RemoveEditingPlacementSystem)

} // namespace
