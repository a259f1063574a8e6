// Decides to which save an item belongs.
#pragma once

#include "model/uid.h"

class ContainerContext;
class ContainerItemContext;
class ContainerItemEntity;
class GameContext;
class GameEntity;

enum class ESavePlace { Player, Location, None };

/// Create a new `ItemPlaces` in each frame, because it caches what it finds.
class ItemPlaces {
public:
    ItemPlaces(ContainerContext& containers, ContainerItemContext& items, GameContext& game);

    /// Items inside a backpack are saved with the backpack, and modules with their weapon. Items in loot containers are
    /// not saved.
    ESavePlace Of(const ContainerItemEntity& item) const;

private:
    bool IsPlayer(Uid owner) const;
    ESavePlace OfContainer(Uid container) const;

    ContainerItemContext& containerItem_;
    GameContext& game_;
    std::unordered_map<Uid, ESavePlace> known_;
    GameEntity* player_;
};
