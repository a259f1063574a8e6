// Which save an item belongs to.
#pragma once

#include "model/uid.h"

class ContainerContext;
class ContainerItemContext;
class ContainerItemEntity;
class GameContext;
class GameEntity;

enum class ESavePlace { Player, Location, None };

/// Good for the moment in which it is made.
class ItemPlaces {
public:
    ItemPlaces(ContainerContext& containers, ContainerItemContext& items, GameContext& game);

    /// What is in a worn backpack, or built into a weapon, is where that is. What drop containers hold is not saved.
    ESavePlace Of(const ContainerItemEntity& item) const;

private:
    bool IsPlayer(Uid owner) const;
    ESavePlace OfContainer(Uid container) const;

    ContainerItemContext& containerItem_;
    GameContext& game_;
    std::unordered_map<Uid, ESavePlace> known_;
    GameEntity* player_;
};
