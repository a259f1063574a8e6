/*
 * Assigns items to the player's save, the location's save or neither, by the outermost container
 * around them. The constructor records the containers it can already place. `Of` then climbs from
 * item to item until the next container is not an item, and `OfContainer` looks that one up in the
 * record, or else judges it by its owner.
 */
#include "saves/item_places.h"

#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"

ItemPlaces::ItemPlaces(ContainerContext& containers, ContainerItemContext& items, GameContext& game)
    : containerItem_(items), game_(game), player_(game.playerEntity()) {
    using M = ContainerMatcher;
    for (auto* container :
         containers.GetGroup(M::AnyOf(M::Inventory(), M::Equipment(), M::Inbox()).NoneOf(M::Destroyed())))
        if (container->hasUid()) known_[container->uid()] = ESavePlace::Player;
    // Later loops overwrite earlier entries, so an inventory that is also a drop container ends as
    // `None`.
    for (auto* container : containers.GetGroup(M::AllOf(M::DropContainer(), M::Uid()).NoneOf(M::Destroyed())))
        known_[container->uid()] = ESavePlace::None;
    // After loading, it takes a few frames until the player's chests are on the train.
    for (auto* container : containers.GetGroup(M::AllOf(M::Chest(), M::Uid(), M::Owner()).NoneOf(M::Destroyed())))
        if (IsPlayer(container->owner().Uid)) known_[container->uid()] = ESavePlace::Player;
}

// Without a player entity, or before it has a `Uid`, nothing counts as the player's.
bool ItemPlaces::IsPlayer(Uid owner) const { return player_ && player_->hasUid() && player_->uid() == owner; }

ESavePlace ItemPlaces::Of(const ContainerItemEntity& item) const {
    const ContainerItemEntity* outermost = &item;
    for (int depth = 0; outermost->hasInContainer(); depth++) {
        const ContainerItemEntity* around = containerItem_.GetEntityWithUid(outermost->inContainer().Uid);
        if (!around || depth == 10) return OfContainer(outermost->inContainer().Uid); // 10 levels: items form a loop
        outermost = around;
    }
    return ESavePlace::Location; // not in a container
}

ESavePlace ItemPlaces::OfContainer(Uid container) const {
    if (auto known = known_.find(container); known != known_.end()) return known->second;
    const GameEntity* thing = game_.GetEntityWithUid(container);
    // A container that is not found here, or has no owner, falls to the location.
    bool isPlayers = thing && (thing->hasStation() || thing->isChest() || thing->hasPlace()) && thing->hasOwner() &&
                     IsPlayer(thing->owner().Uid);
    return isPlayers ? ESavePlace::Player : ESavePlace::Location;
}
