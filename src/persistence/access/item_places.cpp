/*
 * Finds the save place of an item by walking out to its outermost container. The constructor notes
 * the player's containers and the drop containers once, and OfContainer tries these before it
 * looks at the owner of a station or chest.
 */
#include "persistence/access/item_places.h"

#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"

ItemPlaces::ItemPlaces(ContainerContext& containers, ContainerItemContext& items, GameContext& game)
    : items_(items), game_(game), player_(game.playerEntity()) {
    using M = ContainerMatcher;
    for (auto* container : containers.GetGroup(M::AnyOf(M::Inventory(), M::Equipment(), M::Inbox(), M::DropContainer()).NoneOf(M::Destroyed())))
        if (container->hasUid()) known_[container->uid().Value] = container->isDropContainer() ? ESavePlace::None : ESavePlace::Player;
}

ESavePlace ItemPlaces::Of(const ContainerItemEntity& item) const {
    const ContainerItemEntity* outermost = &item;
    for (int depth = 0; outermost->hasInContainer(); depth++) {
        const ContainerItemEntity* around = items_.GetEntityWithUid(outermost->inContainer().Uid);
        // For an item in a bag in a chest, the first round finds the bag; the second finds no item
        // with the chest's Uid and asks OfContainer about the chest.
        if (!around || depth == 10) return OfContainer(outermost->inContainer().Uid); // 10: something is in itself
        outermost = around;
    }
    return ESavePlace::Location; // lies in the world
}

ESavePlace ItemPlaces::OfContainer(Uid container) const {
    if (auto known = known_.find(container); known != known_.end()) return known->second;
    const GameEntity* thing = game_.GetEntityWithUid(container);
    // Without a player entity that has a Uid, nothing here counts as the player's.
    bool isPlayers = thing && (thing->hasStation() || thing->isChest()) && thing->hasOwner() && player_ && player_->hasUid() &&
                     thing->owner().Uid == player_->uid().Value;
    return isPlayers ? ESavePlace::Player : ESavePlace::Location;
}
