// The rooms that the player builds on the train, and what they lack.
#pragma once

#include "model/records/constructions_map.h"

/// The constructions on a deck, which has one row of tiles along z.
struct PiecesOnDeck {
    std::set<ConstructionPlace> walls, doors, roofs, floors; // doors are also in `walls`
    int lastTile = 0;                                        // the deck goes from -lastTile to lastTile
};

struct MissingPieces {
    std::vector<ConstructionPlace> walls, roofs;
    int doors = 0;                       // this many of the missing walls have to be doors
    std::vector<ConstructionPlace> shut; // existing walls in places that need a door
    int bareTiles = 0;                   // tiles without a floor, which do not count as missing

    int Count() const { return static_cast<int>(walls.size() + roofs.size() + shut.size()); }
    /// Returns the place for the next piece.
    const ConstructionPlace& Next() const;
    /// Returns for example "2 walls, a door".
    std::string ToText() const;
};

/// Returns what is missing for that many rooms side by side, in the place where the least is missing. If several places
/// are equal, prefers one with floors. A room has walls all round, however many tiles it has, and a door that leads
/// out, directly or through the next room.
MissingPieces MissingForRooms(const PiecesOnDeck& built, int rooms, bool withRoofs);
