// The rooms that the player builds on his train, and what they lack.
#pragma once

#include "model/records/constructions_map.h"

/// What stands on a deck, which has one row of tiles along z.
struct PiecesOnDeck {
    std::set<ConstructionPlace> walls, doors, roofs, floors; // a door is a wall too
    int lastTile = 0;                                        // at both ends
};

struct MissingPieces {
    std::vector<ConstructionPlace> walls, roofs;
    int doors = 0;                       // so many of these walls have to be one
    std::vector<ConstructionPlace> shut; // walls that stand where a door has to be
    int bareTiles = 0;                   // which nobody needs to cover

    int Count() const { return static_cast<int>(walls.size() + roofs.size() + shut.size()); }
    /// Where the next one belongs.
    const ConstructionPlace& Next() const;
    /// "2 walls, a door"
    std::string ToText() const;
};

/// What so many rooms side by side lack, there where that is least; of several such places, where he has laid a floor.
/// A room is closed in, however many tiles it has, and one gets out of it through a door, if need be by way of the next
/// room.
MissingPieces MissingForRooms(const PiecesOnDeck& built, int rooms, bool withRoofs);
