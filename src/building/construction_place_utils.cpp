/*
 * Does the arithmetic of the building grid: it converts metres to cells and back, finds the point
 * a player aims at, lists the cells that support a piece or are supported by it, and converts
 * turns to rotations. Cast follows the view ray to the height that RoundPosition picks, and
 * ToPossiblePlace can turn such a point into a cell. GetSupportPoints looks down from a piece and
 * GetSupportedPointsBySection looks up from it, so a change to the offsets of one usually concerns
 * the other. Nothing here keeps state or knows which cells are taken.
 */
#include "building/construction_place_utils.h"

namespace {

/// Halves are rounded to the even number.
int Round(float v) { return static_cast<int>(std::nearbyint(double{v})); }
/// Returns the lower of the two levels of a storey.
int Even(int y) { return y / 2 * 2; }

// Sections are bit flags, so a set is the sum of its sections, and one shared bit is enough.
bool Includes(ESectionType set, ESectionType section) {
    return (static_cast<int>(set) & static_cast<int>(section)) != 0;
}

[[noreturn]] void FailPillar(const char* operation) {
    throw std::logic_error(std::string("[ConstructionPlaceUtils] ") + operation + ": case ESectionType.Pillar");
}
// Reached when a value is none of the enumerators, such as a combination of flags. As it never
// returns, the functions that end with it need no return value there.
[[noreturn]] void FailSection() { throw std::invalid_argument("[ConstructionPlaceUtils] sectionType"); }

/// The degrees of one step, and the number of steps.
struct Turns {
    float degrees;
    int count;
};
// Degrees times count is 360 for each section, so wrapping a step at the count is the same as a
// full turn.
Turns TurnsOf(ESectionType section) {
    switch (section) {
    case ESectionType::None: return {30, 12};
    case ESectionType::Floor:
    case ESectionType::Stairs: return {90, 4};
    case ESectionType::Wall: return {180, 2};
    case ESectionType::Pillar: FailPillar("Rotation");
    }
    FailSection();
}
/// A wall between two tiles that are side by side along x is turned by 90 degrees.
float FirstAngle(ESectionType section, const ConstructionPlace& place) {
    return section == ESectionType::Wall && place.IsWallPlaceXAxis() ? 90 : 0;
}

std::vector<ConstructionPlace> Around(const ConstructionPlace& place, std::span<const ConstructionPlace> offsets) {
    std::vector<ConstructionPlace> places;
    for (const ConstructionPlace& offset : offsets) places.push_back(place + offset);
    return places;
}

// Offsets are in cells of half a metre; 6 cells are one tile of 3 m.
constexpr ConstructionPlace TilesAround[] = {{0, 0, 6}, {0, 0, -6}, {6, 0, 0}, {-6, 0, 0}};
/// Walls of the storey below, and stairs that lead up to the floor.
constexpr ConstructionPlace FloorSupportPoints[] = {{0, -2, 3}, {0, -2, -3}, {3, -2, 0}, {-3, -2, 0},
                                                    {0, -1, 6}, {0, -1, -6}, {6, -1, 0}, {-6, -1, 0}};
/// The flight of stairs below, by rotation place.
constexpr ConstructionPlace StairsSupportPoints[] = {{6, -2, 0}, {0, -2, -6}, {-6, -2, 0}, {0, -2, 6}};
// A wall stands on the border between two tiles, 3 cells from the middle of each, and on the same
// level as they are.
constexpr ConstructionPlace WallXAxisSupport[] = {{3, 0, 0}, {-3, 0, 0}};
constexpr ConstructionPlace WallZAxisSupport[] = {{0, 0, 3}, {0, 0, -3}};
constexpr ConstructionPlace GroundedFloor[] = {{0, 0, 2}, {0, 0, -2}, {-2, 0, 0}, {2, 0, 0}};
constexpr ConstructionPlace WallsAround[] = {{0, 0, 3}, {0, 0, -3}, {3, 0, 0}, {-3, 0, 0}};
// Cells one storey up on both sides of the wall. For a wall at {0, 0, 3}, the offsets {0, 2, 3}
// and {0, 2, -3} lead to the tile middles {0, 2, 6} and {0, 2, 0}.
constexpr ConstructionPlace ForwardOrBackWall[] = {{0, 2, 1},  {2, 2, 1},   {-2, 2, 1}, {0, 2, -1},
                                                   {2, 2, -1}, {-2, 2, -1}, {0, 2, 3},  {2, 2, 3},
                                                   {-2, 2, 3}, {0, 2, -3},  {2, 2, -3}, {-2, 2, -3}};
constexpr ConstructionPlace RightOrLeftWall[] = {{1, 2, 0}, {1, 2, 2}, {1, 2, -2}, {-1, 2, 0}, {-1, 2, 2}, {-1, 2, -2},
                                                 {3, 2, 0}, {3, 2, 2}, {3, 2, -2}, {-3, 2, 0}, {-3, 2, 2}, {-3, 2, -2}};
/// The floor and the next flight above stairs, by rotation place.
constexpr ConstructionPlace AboveStairs[4][2] = {
    {{-6, 1, 0}, {-6, 2, 0}}, {{0, 1, 6}, {0, 2, 6}}, {{6, 1, 0}, {6, 2, 0}}, {{0, 1, -6}, {0, 2, -6}}};

// Guards the tables with four rows against a step outside 0 to 3, such as a furniture step, which
// can go up to 11.
size_t CheckedTurn(int rotationPlace) {
    if (rotationPlace < 0 || rotationPlace > 3) throw std::invalid_argument("[ConstructionPlaceUtils] rotationPlace");
    return static_cast<size_t>(rotationPlace);
}

} // namespace

namespace ConstructionPlaceVectorExtensions {

ConstructionPlace ToClosestPlace(const Vector3& p, ESectionType sectionType) {
    // Both are slightly below the exact thirds, so a point right on a border goes to the tile
    // nearer the middle of the grid: 4.5 * 0.3333 = 1.49985 gives tile 1, where an exact 1.5 would
    // round to 2.
    constexpr float Tile = 0.3333f, Half = 0.6666f; // tiles and half tiles per metre
    switch (sectionType) {
    case ESectionType::None:
    case ESectionType::Pillar:
        return {Round(2 * p.x), Round((p.y + ConstructionPlace::HEIGHT) / ConstructionPlace::HEIGHT), Round(2 * p.z)};
    case ESectionType::Floor: return {Round(p.x * Tile) * 6, Even(Round(p.y * Half)), Round(p.z * Tile) * 6};
    case ESectionType::Wall: return {Round(p.x * Half) * 3, Even(Round(p.y * Half)), Round(p.z * Half) * 3};
    case ESectionType::Stairs: return {Round(p.x * Tile) * 6, Even(Round(p.y * Half)) + 1, Round(p.z * Tile) * 6};
    }
    FailSection();
}

// Corrects the closest cell where a piece of that section cannot stand there. Floors and stairs
// need no correction.
ConstructionPlace ToPossiblePlace(const Vector3& position, ESectionType sectionType) {
    ConstructionPlace place = ToClosestPlace(position, sectionType);
    if (sectionType == ESectionType::None) { // furniture stays on its tile, as there may be a wall at the edge
        ConstructionPlace tile = ToClosestPlace(position, ESectionType::Floor);
        // Two cells from the middle is the limit, as the third is the border. At 4.7 m the closest
        // cell is 9, but the tile's middle is 12, so the result is 10.
        auto within = [](int cell, int middle) { return std::clamp(cell, middle - 2, middle + 2); };
        return {within(place.x, tile.x), place.y, within(place.z, tile.z)};
    }
    if (sectionType != ESectionType::Wall || place.IsWall()) return place;
    // Rounding x and z separately can give the middle of a tile, which is not an edge. The closest
    // of the four edges around it is taken then: {0.5, 0, 0.2} rounds to {0, 0, 0} and ends at {3,
    // 0, 0}.
    auto distance = [&](const ConstructionPlace& edge) { return (ToVector3(edge) - position).SqrMagnitude(); };
    std::array edges{place + ConstructionPlace{3, 0, 0}, place + ConstructionPlace{-3, 0, 0},
                     place + ConstructionPlace{0, 0, 3}, place + ConstructionPlace{0, 0, -3}};
    return *std::ranges::min_element(edges, {}, distance);
}

// Takes the numbers as cells, not metres, and cuts off fractions towards zero: 2.9 becomes 2.
ConstructionPlace AsPlace(const Vector3& p) {
    return {static_cast<int>(p.x), static_cast<int>(p.y), static_cast<int>(p.z)};
}

Vector3 AsVector3(const ConstructionPlace& p) {
    return {static_cast<float>(p.x), static_cast<float>(p.y), static_cast<float>(p.z)};
}

// Gives metres. Both levels of a storey have the height of its floor, so levels 2 and 3 both give
// 3 m, and the odd level is lost.
Vector3 ToVector3(const ConstructionPlace& p) {
    return {static_cast<float>(p.x) * ConstructionPlace::WIDTH,
            static_cast<float>(Even(p.y)) * ConstructionPlace::HEIGHT,
            static_cast<float>(p.z) * ConstructionPlace::LENGTH};
}

// Rounds to the nearest half metre and the nearest level, not down: a height of 1.4 m becomes 1.5.
Vector3 Floor(const Vector3& p) {
    constexpr float Height = ConstructionPlace::HEIGHT;
    return {static_cast<float>(Round(2 * p.x)) * 0.5f, static_cast<float>(Round(p.y / Height)) * Height,
            static_cast<float>(Round(2 * p.z)) * 0.5f};
}

} // namespace ConstructionPlaceVectorExtensions

namespace ConstructionPlaceUtils {

using namespace ConstructionPlaceVectorExtensions;

namespace {

// The way through metres drops the odd level: {4, 1, 0} is at 2 m on height 0, which belongs to
// the tile {6, 0, 0}.
ConstructionPlace TileUnder(const ConstructionPlace& place) {
    return ToClosestPlace(ToVector3(place), ESectionType::Floor);
}

} // namespace

Vector3 RoundPosition(ESectionType sectionType, const Vector3& viewDirection, const Vector3& position) {
    // The player's eyes are above the middle of a storey, but furniture belongs to the storey of the player's feet.
    bool isFurniture = sectionType == ESectionType::None || sectionType == ESectionType::Pillar;
    // Stairs rounding is borrowed for furniture because it yields the odd level of the storey
    // below or at the position, never the level above it.
    ConstructionPlace place = ToClosestPlace(ConstructionPlaceVectorExtensions::Floor(position),
                                             isFurniture ? ESectionType::Stairs : sectionType);
    bool isOnEvenLevel = sectionType == ESectionType::Floor || sectionType == ESectionType::Wall;
    if (LooksUp(viewDirection)) place.y += isOnEvenLevel ? 2 : 3;
    else if (viewDirection.y <= -0.75f) place.y -= isOnEvenLevel ? 2 : sectionType == ESectionType::Pillar ? 0 : 1;
    return ToVector3(place);
}

Vector3 Cast(ESectionType sectionType, const Ray& ray) {
    constexpr Vector3 Waist{0, -1, 0}; // a player on a crate or platform is not a storey higher
    // The look may aim below the grid, for example at -3 m when looking steeply down from the
    // lowest storey; that is raised to 0.
    float height = std::max(0.f, RoundPosition(sectionType, ray.direction, ray.origin + Waist).y); // grids begin at 0
    Vector3 ahead = ray.direction.Flat();
    // Until a point that moves along the ray at 1 m/s is at that height.
    float seconds = (height - ray.origin.y) / ray.direction.y;
    // A level look divides by zero. The infinite or undefined result ends at the maximum distance,
    // as does a height that lies behind the ray.
    float distance =
        seconds > 0 ? std::min(ahead.Magnitude() * seconds, MAX_PLACEMENT_DISTANCE) : MAX_PLACEMENT_DISTANCE;
    Vector3 point = ray.origin + ahead.Normalized() * distance;
    point.y = height;
    return point;
}

// Lists the cells where a support could be, without checking what stands there. The turn matters
// only for stairs.
std::vector<ConstructionPlace> GetSupportPoints(ESectionType sectionType, const ConstructionPlace& place,
                                                int rotationPlace) {
    switch (sectionType) {
    case ESectionType::None: return {TileUnder(place)};
    case ESectionType::Floor: {
        auto points = Around(place, FloorSupportPoints);
        // Tiles hold each other up sideways only on the lowest level; higher floors need walls or
        // stairs.
        if (place.y == 0) std::ranges::copy(Around(place, TilesAround), std::back_inserter(points));
        return points;
    }
    case ESectionType::Wall:
        return place.IsWallPlaceXAxis() ? Around(place, WallXAxisSupport) : Around(place, WallZAxisSupport);
    case ESectionType::Stairs: return {place + StairsSupportPoints[CheckedTurn(rotationPlace)], TileUnder(place)};
    case ESectionType::Pillar: FailPillar("GetSupportPoints");
    }
    FailSection();
}

// The opposite view: the cells that may lose their support when the current piece goes. The set
// names the sections that this piece can carry.
std::vector<ConstructionPlace> GetSupportedPointsBySection(ESectionType current, const ConstructionPlace& place,
                                                           ESectionType supported, int rotationPlace) {
    switch (current) {
    case ESectionType::None:
    case ESectionType::Pillar: return {};
    case ESectionType::Floor: {
        std::vector<ConstructionPlace> points;
        if (place.y == 0 && Includes(supported, ESectionType::Floor)) points = Around(place, GroundedFloor);
        // These share the odd level above the floor. The block of 5 by 5 cells matches the range
        // that ToPossiblePlace allows for furniture and leaves the border to walls.
        if (Includes(supported, ESectionType::None) || Includes(supported, ESectionType::Pillar) ||
            Includes(supported, ESectionType::Stairs))
            for (int z = -2; z <= 2; z++)
                for (int x = -2; x <= 2; x++) points.push_back(place + ConstructionPlace{x, 1, z});
        if (Includes(supported, ESectionType::Wall))
            std::ranges::copy(Around(place, WallsAround), std::back_inserter(points));
        return points;
    }
    case ESectionType::Wall:
        if (!Includes(supported, ESectionType::Floor)) return {};
        return place.IsWallPlaceXAxis() ? Around(place, RightOrLeftWall) : Around(place, ForwardOrBackWall);
    case ESectionType::Stairs: return Around(place, AboveStairs[CheckedTurn(rotationPlace)]);
    }
    FailSection();
}

std::vector<ConstructionPlace> GetSupportedPointsBySection(ESectionType current, const ConstructionPlace& place,
                                                           ESectionType supported, const Quaternion& rotation) {
    return GetSupportedPointsBySection(current, place, supported, GetRotationFromQuaternion(current, place, rotation));
}

int GetRotationFromQuaternion(ESectionType section, const ConstructionPlace& place, const Quaternion& rotation) {
    Turns turns = TurnsOf(section);
    // The first angle is taken off before dividing, so a wall along x at 270 degrees gives (270 -
    // 90) / 180 = 1.
    int turn = Round((rotation.EulerAngles().y - FirstAngle(section, place)) / turns.degrees);
    // The remainder of a negative number is negative in C++, so the count is added once more: -1
    // of 4 becomes 3.
    return (turn % turns.count + turns.count) % turns.count; // a full turn counts as none
}

// The inverse of GetRotationFromQuaternion for the same section and place. A wall's step must be
// converted with its new place after a move, as the first angle may differ.
Quaternion GetRotationBySection(ESectionType section, const ConstructionPlace& place, int rotationPlace) {
    return Quaternion::Euler(
        0, static_cast<float>(rotationPlace) * TurnsOf(section).degrees + FirstAngle(section, place), 0);
}

int RotatePlace(ESectionType section, int rotationPlace, bool toRight) {
    int count = TurnsOf(section).count;
    // A step to the left adds count - 1 instead of subtracting 1, which keeps the sum from going
    // below zero: 0 becomes 3 for a floor.
    return (rotationPlace + (toRight ? 1 : count - 1)) % count;
}

} // namespace ConstructionPlaceUtils
