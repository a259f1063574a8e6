// Where the player wants a piece is a guess. These rules apply in this order:
//
// 1. The player builds on the deck that they stand on, look at or look over. Otherwise they build on the ground.
// 2. They mean the point where the line of sight ends, on their own storey unless they look up or steeply down. The
//    line of sight stops at a floor above that point and, if the piece is no wall, at walls.
// 3. The piece goes to the first of these places that can be found near that point:
//
//    a roof          over the player's own room, if they look up
//                    over the nearest room without a roof, one storey above that point
//                    on the nearest walls without a roof, level with that point
//    a wall or door  on the border of a floor where the line of sight meets that floor
//                    on the first border that the line of sight crosses
//                    on the border nearest to that point
//                    on a border one storey lower, if something is built there
//    anything else   on the farthest free place on the way to that point
//
// 4. If there is none, the preview stays near that point and tells why nothing can stand there.
#include "building/placement_aim.h"

#include "building/construction_place_utils.h"
#include "building/construction_settings.h"
#include "building/constructions_service.h"
#include "engine/physics/physics.h"
#include "engine/scene/layers.h"
#include "engine/scene/transform.h"
#include "model/components/constructions_map.h"
#include "model/game.h"
#include "world/ray_cast_provider.h"

using namespace ConstructionPlaceVectorExtensions;

Vector3 PlacementAim::EyesOn(const Transform& grid) const {
    return grid.InverseTransformPoint(game_.playerEntity()->lookPoint()->Position());
}

static Ray OnGrid(const Transform& grid, const Ray& look) {
    return {grid.InverseTransformPoint(look.origin), grid.InverseTransformDirection(look.direction)};
}

/// Returns points on the way from the aim back to the player, all at the height of the aim.
static std::array<Vector3, 9> Way(const Vector3& from, const Vector3& aim) {
    std::array<Vector3, 9> points;
    for (size_t i = 0; i < points.size(); i++) {
        points[i] = aim + (from - aim) * (static_cast<float>(i) / (points.size() - 1));
        points[i].y = aim.y;
    }
    return points;
}

GameEntity* PlacementAim::Container(const Ray& look) const {
    using M = GameMatcher;
    GameEntity* closest = service_.GetClosestContainer();
    if (!closest || !closest->isOnGround()) return closest;
    for (GameEntity* deck : game_.GetGroup(
             M::AllOf(M::ConstructionContainer(), M::Transform(), M::Bounds()).NoneOf(M::OnGround(), M::Destroyed()))) {
        Vector3 eyes = EyesOn(*deck->transform());
        auto isOnDeck = [&](const Vector3& point) { return deck->bounds().Contains(point); };
        if (eyes.y > 0 && std::ranges::any_of(Way(eyes, Aim(*deck, look)), isOnDeck)) return deck;
    }
    return closest;
}

/// The ends of a deck are too narrow for a tile. If players look there, the last tile is used.
static Vector3 OnTiles(const Bounds& deck, Vector3 point) {
    constexpr float Tile = 3, Within = 1.2f; // metres: the size of a tile; the greatest distance from its middle
    auto clamp = [](float value, float least, float most) {
        return std::clamp(value, std::ceil(least / Tile) * Tile - Within, std::floor(most / Tile) * Tile + Within);
    };
    Vector3 least = deck.Min(), most = deck.Max();
    return {clamp(point.x, least.x, most.x), point.y, clamp(point.z, least.z, most.z)};
}

Vector3 PlacementAim::Aim(const GameEntity& container, const Ray& look) const {
    const Transform& grid = *container.transform();
    Vector3 aim = EndOfLook(grid, look, ConstructionPlaceUtils::Cast(piece_.setting->sectionType, OnGrid(grid, look)));
    bool isOnDeck = !container.isOnGround() && container.bounds().Contains(aim);
    return isOnDeck ? OnTiles(container.bounds(), aim) : aim;
}

Vector3 PlacementAim::EndOfLook(const Transform& grid, const Ray& look, const Vector3& aim) const {
    static const uint32_t walls = Layers::Mask({"Default", "Interactable"}), floors = Layers::Mask({"Floor"});
    constexpr float Gap = 0.1f, // metres between the point and a wall
        Edge = 0.4f;            // metres; players who look this close to a floor's edge mean the floor
    if (!rays_ || ConstructionPlaceUtils::LooksUp(look.direction)) return aim;
    RaycastHit hit;
    if (rays_->SphereCast(look.origin, Edge, look.direction, hit, ConstructionPlaceUtils::MAX_PLACEMENT_DISTANCE,
                          floors, Triggers::Ignore)) {
        Vector3 floor = grid.InverseTransformPoint(hit.point);
        if (floor.y > aim.y + 1) return {floor.x, ToVector3(ToClosestPlace(floor, ESectionType::Floor)).y, floor.z};
    }
    if (piece_.setting->sectionType == ESectionType::Wall)
        return aim; // walls do not count, as the player may be looking at the wall that was built last
    Vector3 eyes = EyesOn(grid);
    Vector3 way{aim.x - eyes.x, 0, aim.z - eyes.z}, ahead = way.Normalized();
    if (!rays_->Raycast(grid.TransformPoint(eyes), grid.TransformDirection(ahead), hit, way.Magnitude(), walls,
                        Triggers::Ignore))
        return aim;
    Vector3 before = eyes + ahead * std::max(hit.distance - Gap, 0.f);
    return {before.x, aim.y, before.z};
}

Vector3 PlacementAim::OnItsWay(GameEntity& container, const Vector3& aim) const {
    for (const Vector3& point : Way(EyesOn(*container.transform()), aim)) {
        ConstructionPlace place = ToPossiblePlace(point, piece_.setting->sectionType);
        // The place of the last piece counts too, so that the piece is shown as done and not as blocked.
        if (piece_.placed == place || CanBuild(container, place)) return point;
    }
    return aim;
}

namespace {

/// An edge of a tile, which is as long as a wall.
struct Border {
    static constexpr float HalfTile = 1.5f, Storey = 3; // metres

    Vector3 middle;
    bool isAcross; // runs along z

    explicit Border(const ConstructionPlace& place) : middle(ToVector3(place)), isAcross(place.IsWallPlaceXAxis()) {}
    float Through(const Vector3& way) const { return isAcross ? way.x : way.z; }
    float Along(const Vector3& way) const { return std::abs(isAcross ? way.z : way.x); }

    float DistanceTo(const Vector3& point) const {
        Vector3 way = point - middle;
        return Vector2{Through(way), std::max(Along(way) - HalfTile, 0.f)}.Magnitude();
    }
    /// Returns how far along the line of sight a wall on this border would be. None if the player looks past it.
    std::optional<float> Crosses(const Ray& look, float floor) const {
        float far = (Through(middle) - Through(look.origin)) / Through(look.direction); // infinite or NaN if parallel
        Vector3 point = look.origin + look.direction * far;
        bool isHit = Along(point - middle) < HalfTile && point.y > floor && point.y < floor + Storey;
        return isHit ? std::optional(far) : std::nullopt;
    }
};

} // namespace

std::vector<ConstructionPlace> PlacementAim::BordersAround(GameEntity& container, const Vector3& place) const {
    constexpr int ToBorder = 3, Around = 12; // cells
    ConstructionPlace own = ToClosestPlace(place, ESectionType::Floor);
    std::vector<ConstructionPlace> borders;
    for (int x = -Around; x <= Around; x += ToBorder)
        for (int z = -Around; z <= Around; z += ToBorder) {
            ConstructionPlace border = own + ConstructionPlace{x, 0, z};
            if (!border.IsWall()) continue;
            bool isBuilt = container.hasConstructionsMap() && !container.constructionsMap().IsEmpty(border);
            if (isBuilt || CanBuild(container, border)) borders.push_back(border);
        }
    return borders;
}

std::optional<Vector3> PlacementAim::OnBorder(GameEntity& container, const Ray& look, float height) const {
    constexpr float AtIt = 0.6f, Far = Border::HalfTile * 1.5f, InIt = 0.45f; // metres
    const Vector3 &eyes = look.origin, &ahead = look.direction;
    float pace = ahead.Flat().Magnitude();
    float reach = pace > 0 ? ConstructionPlaceUtils::MAX_PLACEMENT_DISTANCE / pace : std::numeric_limits<float>::max();
    float toFloor = ahead.y < 0 ? (height - eyes.y) / ahead.y : reach;
    bool meetsFloor = toFloor > 0 && toFloor < reach;
    Vector3 end = eyes + ahead * (meetsFloor ? toFloor : reach);

    std::optional<Vector3> nearest, first;
    float least = Far, soonest = reach;
    for (const ConstructionPlace& place : BordersAround(container, {eyes.x, height, eyes.z})) {
        Border border(place);
        if (float off = border.DistanceTo(end); off < least) {
            least = off;
            nearest = border.middle;
        }
        auto crossed = border.Crosses(look, height);
        if (crossed && *crossed * pace > InIt && *crossed < soonest) {
            soonest = *crossed;
            first = border.middle;
        }
    }
    return first && !(meetsFloor && least < AtIt) ? first : nearest;
}

std::optional<Vector3> PlacementAim::OnBuilt(GameEntity& container, const Ray& look, float height) const {
    auto border = OnBorder(container, look, height);
    bool isBuilt = border && container.hasConstructionsMap() &&
                   !container.constructionsMap().IsEmpty(ToPossiblePlace(*border, ESectionType::Wall));
    return isBuilt ? border : std::nullopt;
}

bool PlacementAim::IsOverRoom(const GameEntity& container, const ConstructionPlace& roof) const {
    const ConstructionsMap& built = container.constructionsMap();
    const GameEntity* middle = game_.GetEntityWithUid(built.GetAttachedObject(roof + ConstructionPlace{0, -1, 0}));
    bool isOverStairs = middle && constructions_.Get(middle->objectType()).sectionType == ESectionType::Stairs;
    return !isOverStairs && (!container.isOnGround() || !built.IsEmpty(roof + ConstructionPlace{0, -2, 0}));
}

bool PlacementAim::IsRoom(const GameEntity& container, const ConstructionPlace& roof) {
    constexpr ConstructionPlace borders[] = {{3, -2, 0}, {-3, -2, 0}, {0, -2, 3}, {0, -2, -3}};
    return std::ranges::count_if(borders, [&](const ConstructionPlace& border) {
               return !container.constructionsMap().IsEmpty(roof + border);
           }) >= 3;
}

Vector3 PlacementAim::OnWalls(GameEntity& container, const Ray& look, const Vector3& aim) const {
    constexpr int Tile = 6, Around = 2 * Tile;
    constexpr float Reach = ConstructionPlaceUtils::MAX_PLACEMENT_DISTANCE + 1.5f; // to the middle of a tile
    constexpr Vector3 Storey{0, 3, 0};
    bool looksUp = ConstructionPlaceUtils::LooksUp(look.direction);
    if (looksUp) {
        Vector3 feet = EyesOn(*container.transform());
        ConstructionPlace own = ToClosestPlace({feet.x, aim.y, feet.z}, ESectionType::Floor);
        if (IsRoom(container, own) && CanBuild(container, own)) return ToVector3(own);
    }
    std::optional<Vector3> best;
    auto search = [&](const Vector3& over) {
        ConstructionPlace own = ToClosestPlace({look.origin.x, over.y, look.origin.z}, ESectionType::Floor);
        for (int x = -Around; x <= Around; x += Tile)
            for (int z = -Around; z <= Around; z += Tile) {
                ConstructionPlace tile = own + ConstructionPlace{x, 0, z};
                if (tile.y <= 0 || (!looksUp && !IsOverRoom(container, tile))) continue;
                Vector3 middle = ToVector3(tile);
                bool isNearest = !best || Distance(middle, over) < Distance(*best, over);
                bool isInReach = (middle - look.origin).Flat().Magnitude() < Reach;
                if (isNearest && isInReach && CanBuild(container, tile)) best = middle;
            }
    };
    if (!looksUp) search(aim + Storey);
    if (!best) search(aim); // the player is on a roof, or points at one
    if (best) return *best;
    return looksUp || piece_.moved ? aim : aim + Storey; // a floor that is moved may also lie on the ground
}

Vector3 PlacementAim::Point(GameEntity& container, const Ray& look) const {
    ESectionType section = piece_.setting->sectionType;
    Ray onGrid = OnGrid(*container.transform(), look);
    Vector3 aim = Aim(container, look);
    if (section == ESectionType::Floor && piece_.isRoof) return OnWalls(container, onGrid, aim);
    if (section != ESectionType::Wall) return OnItsWay(container, aim);
    auto border = OnBorder(container, onGrid, aim.y);
    if (!border) border = OnBuilt(container, onGrid, aim.y - Border::Storey);
    return border.value_or(aim);
}

bool PlacementAim::CanBuild(GameEntity& container, const ConstructionPlace& place) const {
    FindContainerResult result;
    return service_.CanBuild(container, piece_.type, place, piece_.rotationPlace, result, piece_.moved);
}
