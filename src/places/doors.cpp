/*
 * Matches the doors of a location with their saved entities by index, offers them to the player
 * and carries out the commands that open or unlock them. A press becomes an `InteractedWithDoor`
 * action, which flips the opened flag on the entity, and the linked view moves its leaf when it
 * hears of that change. A locked door answers with a signal instead and stays shut until
 * `UnlockDoor` arrives. The lock state lives on the entity, while the table of locked doors says
 * which types can have a lock.
 */
#include "places/doors.h"

#include "engine/navigation/nav_mesh_surface.h"
#include "engine/signals/signal_bus.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "model/action.h"
#include "model/components/standard.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/object_type.h"
#include "model/signals/missions.h"
#include "model/signals/prompts.h"
#include "model/systems/command_system.h"
#include "model/tables/tables.h"
#include "places/locked_doors.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"
#include "world/scene_views.h"

REGISTER_COMPONENT(DoorView)

void DoorView::OnCreated() {
    // `GetOrAdd` keeps an obstacle that the object already has.
    for (auto& leaf : {doorTransform, doorTransform2})
        if (leaf) leaf->GetObject().GetOrAdd<NavMeshObstacle>();
}

void DoorView::OnLink(GameEntity& entity) {
    InteractableView::OnLink(entity);
    entity.ReplaceDoor(doorType);
    constexpr float Thickness = 0.1f;
    leaf_.Hang(*doorTransform, audioSource.Get(), doorTransform2.Get(), Thickness);
    // The yaw is set directly, without `Open`, so a door that was saved open appears open without
    // moving or making a sound.
    leaf_.SetYaw(!entity.isOpened() ? 0 : openType == EOpenType::Clockwise ? 90 : -90);
}

void DoorView::Frame() {
    // A view that got no entity, such as one with a duplicate index, stays still.
    if (LinkedEntity()) leaf_.GiveWay();
}

namespace {

/// Doors that were unlocked stay unlocked.
struct ConfigureDoorsOnLocationSystem final : ASceneObjectsSystem {
    void InitializeLocation() override {
        auto location = location_.Value();
        if (!location) return;
        auto restored = RestoredByIndex(game_, GameMatcher::Door());
        for (DoorView* view : PresentIndexed(location->DoorViews())) {
            // An index without a saved door gives a null entry, and the new entity is stored
            // through this reference.
            GameEntity*& door = restored[view->Index()];
            if (!door) {
                door = &GameExtensions::CreateDoor(game_, view->Index(), Location());
                // Only a new door takes its lock from the table. Doing this for a saved door would
                // lock it again after the player had unlocked it.
                door->isLocked(locks_.HasSettings(view->doorType));
            }
            // `InteractWithDoorSystem` recognises doors by this type.
            door->ReplaceObjectType(EObjectType::Door);
            door->ReplaceDoor(view->doorType);
            if (!locks_.HasSettings(view->doorType)) door->isLocked(false); // the saved door had another lock
            door->isCanBeInteracted(true);
            // Linking comes last, because `OnLink` reads the entity to place the leaf.
            Link(*door, *view);
        }
    }

    IGameLocationViewHolder& location_ = Need();
    ILockedDoorBase& locks_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureDoorsOnLocationSystem)

struct InteractingDoorFilterSystem final : AInteractingFilterSystem {
    bool Offer(GameEntity& object) override {
        return object.hasDoor() &&
               Mark<DoorInteractParameters>(object, InteractType::Door, object.isLocked(), object.isOpened());
    }
};
REGISTER_GAME_SYSTEM(InteractingDoorFilterSystem)

struct InteractWithDoorSystem final : AInteractWithObjectSystem {
    bool IsOfKind(const GameEntity& object) const override {
        return object.hasObjectType() && object.objectType() == EObjectType::Door;
    }
    void Command(ActionEntity& action, Uid object) override { action.AddInteractedWithDoor(object); }
};
REGISTER_GAME_SYSTEM(InteractWithDoorSystem)

struct InteractedWithDoorSystem final : ACommandSystem<ActionMatcher::InteractedWithDoor> {
    void CarryOut(ActionEntity& command) override {
        Uid uid = command.interactedWithDoor().DoorUid;
        GameEntity* door = game_.GetEntityWithUid(uid);
        if (!door) return;
        if (door->isLocked()) return bus_.Fire(SignalShowLockedDoor{uid, door->door()});
        door->isOpened(!door->isOpened());
        auto location = location_.Value();
        // The flag is already flipped, so listeners get the new state.
        bus_.Fire(SignalDoorInteracted{door->hasIndex() ? door->index() : 0, location ? location->LocationName() : "",
                                       door->isOpened()});
    }

    GameContext& game_ = Need();
    SignalBus& bus_ = Need();
    ILocationViewHolder& location_ = Need();
};
REGISTER_GAME_SYSTEM(InteractedWithDoorSystem)

struct UnlockDoorSystem final : ACommandSystem<ActionMatcher::UnlockDoor> {
    void CarryOut(ActionEntity& command) override {
        auto& [uid, successAction] = command.unlockDoor();
        GameEntity* door = game_.GetEntityWithUid(uid);
        if (!door) return;
        door->isLocked(false);
        door->isOpened(true);
        // The callback is optional. It runs once the door is unlocked and open, and not at all if
        // the door is gone.
        if (successAction) successAction();
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(UnlockDoorSystem)

struct LockedDoorBase final : ILockedDoorBase {
    std::vector<LockedDoorVo> lockedDoors;

    const LockedDoorVo& GetByDoorType(EDoorType doorType) const override {
        // Throws for a type without a row, so ask `HasSettings` first if the door may have no
        // lock.
        return OrThrow(FindRow(lockedDoors, &LockedDoorVo::doorType, doorType), "No settings for {0}", doorType);
    }
    bool HasSettings(EDoorType doorType) const override {
        return FindRow(lockedDoors, &LockedDoorVo::doorType, doorType);
    }

    FIELDS(LockedDoorBase, lockedDoors)
};

} // namespace

REGISTER_TABLE(ILockedDoorBase, LockedDoorBase)
