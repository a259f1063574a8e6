/*
 * Checks MissingForRooms against decks that are drawn as text. Deck turns a drawing into pieces,
 * and a table pairs each deck with a number of rooms and the text expected from ToText. A last
 * check covers the choice between equal places, which the text cannot show.
 */
#include "missions/steps/rooms_aboard.h"

#include <gtest/gtest.h>

/// A deck of three tiles, seen from above: "#" is a wall, "D" a door. `roofs` are counted from the first tile.
static PiecesOnDeck Deck(const std::vector<std::string>& rows, int roofs = 0) {
    PiecesOnDeck built{.lastTile = 6};
    for (int row = 0; row < static_cast<int>(rows.size()); row++)
        for (int column = 0; column < 3; column++) {
            char piece = rows[static_cast<size_t>(row)][static_cast<size_t>(column)];
            // Columns become x -3, 0 and 3, rows become z -9 to 9 in steps of 3. The first, third,
            // fifth and seventh rows hold cross walls, the others the side walls of a tile.
            ConstructionPlace place{(column - 1) * 3, 0, row * 3 - 9};
            if (piece == '#' || piece == 'D') built.walls.insert(place);
            if (piece == 'D') built.doors.insert(place);
        }
    for (int tile = 0; tile < roofs; tile++) built.roofs.insert({0, 2, tile * 6 - 6});
    return built;
}

TEST(RoomsAboard, NeedWallsAndADoor) {
    // Two rooms on an empty deck take 3 cross walls and 4 side walls. Two of these 7 are doors,
    // hence "5 walls, 2 doors".
    const std::vector<std::string> none{"   ", "   ", "   ", "   ", "   ", "   ", "   "};
    const std::vector<std::string> shut{" # ", "# #", " # ", "   ", "   ", "   ", "   "};
    const std::vector<std::string> one{" # ", "# D", " # ", "   ", "   ", "   ", "   "};
    const std::vector<std::string> gap{" # ", "# D", " # ", "# #", "   ", "   ", "   "};
    const std::vector<std::string> cellar{" # ", "# D", " # ", "# #", " # ", "   ", "   "};
    const std::vector<std::string> through{" # ", "# D", " D ", "# #", " # ", "   ", "   "};
    // The only door joins the two rooms, so together they still lack a way out.
    const std::vector<std::string> noWayOut{" # ", "# #", " D ", "# #", " # ", "   ", "   "};
    const std::vector<std::string> hall{" # ", "# D", "   ", "# #", " # ", "   ", "   "};
    const std::vector<std::string> shutHall{" # ", "# #", "   ", "# #", " # ", "   ", "   "};
    // Several places lack two pieces here, and the text is the same for each.
    const std::vector<std::string> scattered{"   ", "# #", "   ", "  #", " # ", "   ", "   "};
    struct {
        PiecesOnDeck built;
        int rooms;
        bool withRoofs;
        const char* missing;
    } cases[] = {
        {Deck(none), 1, false, "3 walls, a door"},
        {Deck(none), 2, true, "5 walls, 2 doors, 2 roofs"},
        {Deck(shut), 1, false, "a door in place of a wall"},
        {Deck(one), 1, false, ""},
        {Deck(one), 1, true, "a roof"},
        {Deck(one), 2, false, "2 walls, a door"},
        {Deck(gap, 1), 2, true, "a door, a roof"},
        {Deck(cellar, 2), 2, true, "a door in place of a wall"},
        {Deck(through, 2), 2, true, ""},
        {Deck(noWayOut, 2), 2, true, "a door in place of a wall"},
        {Deck(hall, 2), 1, true, ""},
        {Deck(hall, 2), 2, true, "a door"}, // between the two rooms
        {Deck(shutHall, 2), 2, true, "a door, a door in place of a wall"},
        {Deck(scattered), 1, false, "a wall, a door"},
    };
    for (auto& [built, rooms, withRoofs, missing] : cases)
        EXPECT_EQ(MissingForRooms(built, rooms, withRoofs).ToText(), missing);

    PiecesOnDeck floor = Deck(none);
    // Every room of one tile lacks 4 walls, so the floor decides. Its tile lies between z 3 and 9,
    // and the wall at 3 comes first.
    floor.floors.insert({0, 0, 6});
    EXPECT_EQ(ToText(MissingForRooms(floor, 1, false).Next()), "x: 0, y: 0, z: 3")
        << "the room is not where the floor is";
}
