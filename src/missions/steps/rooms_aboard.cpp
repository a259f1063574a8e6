/*
 * Finds the fewest changes that give the deck a number of rooms, and has a quest step wait until
 * none are left. The step's Missing gathers the player's pieces into PiecesOnDeck. MissingForRooms
 * then tries every choice of borders between rooms, and MissingBetween works out what each choice
 * lacks. The best result drives the quest's progress, the text of the step and the marker, and it
 * is worked out anew at each poll, so pieces that are removed count as missing again.
 */
#include "missions/steps/rooms_aboard.h"

#include "building/construction_place_utils.h"
#include "engine/container/container.h"
#include "missions/actions/quest_params.h"
#include "missions/steps/quest_nodes.h"
#include "missions/steps/quest_utils.h"
#include "model/components/constructions_map.h"
#include "model/components/marker_info.h"
#include "model/components/quest_types.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/quest.h"
#include "model/records/object_type.h"
#include "world/game_extensions.h"

// Tiles at z -6, 0 and 6 have their cross walls at z -9, -3, 3 and 9, and their side walls at x -3
// and 3. A tile's roof is the floor piece at y 2, which has to agree with the storey in
// GetBuiltAboard.
static constexpr int Tile = 6, ToEdge = 3, Storey = 2; // cells

const ConstructionPlace& MissingPieces::Next() const {
    // Walls come first, then walls to be replaced by doors, then roofs. Something has to be
    // missing: with a Count() of 0 this would read the front of an empty vector.
    return !walls.empty() ? walls.front() : !shut.empty() ? shut.front() : roofs.front();
}

std::string MissingPieces::ToText() const {
    std::vector<std::string> parts;
    auto add = [&parts](int count, std::string_view one, std::string_view more) {
        if (count > 0) parts.push_back(count == 1 ? std::string(one) : Format("{0} {1}", count, more));
    };
    // Doors are also in `walls`, so they are subtracted here: 4 missing walls with 1 door read "3
    // walls, a door".
    add(static_cast<int>(walls.size()) - doors, "a wall", "walls");
    add(doors, "a door", "doors");
    add(static_cast<int>(shut.size()), "a door in place of a wall", "doors in place of walls");
    add(static_cast<int>(roofs.size()), "a roof", "roofs");
    return Join(parts, ", ");
}

/// Returns what is missing for rooms between these borders. None if a wall divides one of them.
static std::optional<MissingPieces> MissingBetween(const PiecesOnDeck& built, const std::vector<int>& borders,
                                                   bool withRoofs) {
    MissingPieces missing;
    std::vector<ConstructionPlace> around; // the walls of all rooms that are connected by doors
    auto addWall = [&](const ConstructionPlace& wall) {
        around.push_back(wall);
        if (!built.walls.contains(wall)) missing.walls.push_back(wall);
    };
    auto isDoor = [&](const ConstructionPlace& wall) { return built.doors.contains(wall); };
    auto isGap = [&](const ConstructionPlace& wall) { return !built.walls.contains(wall); };
    addWall({0, 0, borders.front()});
    for (size_t next = 1; next < borders.size(); next++) {
        const ConstructionPlace end{0, 0, borders[next]};
        // Visits the middle of each tile: a room from -9 to 3 has tiles at -6 and 0.
        for (int z = borders[next - 1] + ToEdge; z < end.z; z += Tile) {
            // A wall across the inside makes this two rooms, so the choice is dropped. The first
            // condition exempts the room's own end wall.
            if (z + ToEdge < end.z && built.walls.contains({0, 0, z + ToEdge})) return std::nullopt;
            for (int side : {ToEdge, -ToEdge}) addWall({side, 0, z});
            if (!built.floors.contains({0, 0, z})) missing.bareTiles++;
            if (withRoofs && !built.roofs.contains({0, Storey, z})) missing.roofs.push_back({0, Storey, z});
        }
        // A door to the next room joins the two, so `around` keeps growing and one way out serves
        // both. The door itself is not added, as it does not lead out.
        if (next + 1 < borders.size() && isDoor(end)) continue;
        addWall(end);
        // Without a door, one of the gaps can take it, which costs no extra piece. If there is no
        // gap, an existing wall has to make way.
        if (std::ranges::none_of(around, isDoor)) {
            auto gaps = std::ranges::count_if(around, isGap);
            if (gaps > 0) missing.doors++;
            else missing.shut.push_back(end);
            // For example, two rooms are complete except for the wall between them. That gap
            // becomes a door, but both rooms still need a way out, so their walls stay together in
            // `around`.
            if (gaps == 1 && isGap(end) && next + 1 < borders.size()) { // this door only leads into the next room
                // `end` was added last. If it stayed, the same gap would be counted as a second
                // door when the next room is checked.
                around.pop_back();
                continue;
            }
        }
        // The next room shares this wall. It is not passed to addWall again, so a gap here is
        // listed as missing only once.
        around = {end};
    }
    return missing;
}

MissingPieces MissingForRooms(const PiecesOnDeck& built, int rooms, bool withRoofs) {
    std::vector<int> all;
    for (int border = -built.lastTile - ToEdge; border <= built.lastTile + ToEdge; border += Tile)
        all.push_back(border);
    std::string chosen(all.size(), '-'); // tries all combinations
    // One more border than rooms, at most all there are: more rooms than fit are treated as the
    // greatest number that fits. For one room on three tiles this gives "xx--".
    std::fill_n(chosen.begin(), std::min(all.size(), static_cast<size_t>(rooms) + 1), 'x');
    std::optional<MissingPieces> least;
    // Fewest pieces first, then fewest walls to replace, then fewest bare tiles. As the comparison
    // is strict, the first of equal choices stays, which begins nearest the negative end.
    auto rank = [](const MissingPieces& missing) {
        return std::tuple(missing.Count(), missing.shut.size(), missing.bareTiles);
    };
    do {
        std::vector<int> borders;
        // 'x' sorts after '-', so the start is the greatest arrangement and prev_permutation
        // reaches all others, down to "--xx".
        for (size_t i = 0; i < all.size(); i++)
            if (chosen[i] == 'x') borders.push_back(all[i]);
        auto missing = MissingBetween(built, borders, withRoofs);
        if (missing && (!least || rank(*missing) < rank(*least))) least = std::move(missing);
    } while (std::ranges::prev_permutation(chosen).found);
    // Never empty: the first choice takes neighbouring borders, whose rooms have one tile each, so
    // no wall can divide them.
    return *least;
}

namespace {

/// Done when the player's train has that many rooms. If the quest has a progress, it counts their pieces. If the step
/// has a marker, it shows where the next piece belongs.
struct BuildRoomsStepNode final : QuestStepNode {
    int rooms = 1;
    bool withRoofs = false;
    DERIVED_FIELDS(BuildRoomsStepNode, QuestStepNode, rooms, withRoofs)

    void FillBody(TreeBuilder& tree, QuestEntity& quest, GameContext& game, IConstructionsBase& constructions) {
        tree.Until("Build rooms aboard", [this, &quest, &game, &constructions] {
            auto missing = Missing(game, constructions);
            if (!missing) return false;
            // Without a progress the total is 1, which also keeps the update below from reading a
            // component that is not there.
            int total = quest.hasProgress() ? quest.progress().TotalValue : 1;
            // With a total of 5, 2 missing pieces give 3 and 7 give 0 instead of -2.
            int count = std::max(total - missing->Count(), 0);
            if (total > 1 && quest.progress().CurrentValue != count) quest.ReplaceProgress({count, total});
            if (missing->Count() > 0) Mark(missing->Next(), quest, game);
            return missing->Count() == 0;
        });
    }
    /// If only the roof of a single room is missing, the title says so.
    std::string StillMissing(Container& container) const override {
        auto missing = Missing(container.Resolve<GameContext>(), container.Resolve<IConstructionsBase>());
        // The counts agree only if neither a wall nor a replacement is missing.
        bool isOnlyRoof = missing && rooms == 1 && missing->Count() == static_cast<int>(missing->roofs.size());
        return missing && !isOnlyRoof ? missing->ToText() : "";
    }

    /// None if there is no train here.
    std::optional<MissingPieces> Missing(GameContext& game, const IConstructionsBase& constructions) const {
        const GameEntity* carriage = game.carriageEntity();
        if (!carriage || !carriage->hasBounds()) return std::nullopt;
        PiecesOnDeck built;
        // Rounds down to whole tiles, with the middle tile at 0: bounds that reach 1.5 tiles from
        // the middle give 6, a deck of three tiles.
        built.lastTile = static_cast<int>(carriage->bounds().Max().z / (Tile * ConstructionPlace::LENGTH)) * Tile;
        for (const GameEntity* wall : QuestUtils::GetBuiltAboard(game, constructions, EObjectType::WoodenWall)) {
            built.walls.insert(wall->place());
            if (wall->objectType() == EObjectType::Door) built.doors.insert(wall->place());
        }
        // May include pieces above the first storey. They do no harm, as roofs are looked up at
        // exactly one height.
        for (const GameEntity* roof : QuestUtils::GetBuiltAboard(game, constructions, EObjectType::WoodenFloor, true))
            built.roofs.insert(roof->place());
        for (const GameEntity* floor : QuestUtils::GetBuiltAboard(game, constructions, EObjectType::WoodenFloor))
            built.floors.insert(floor->place());
        return MissingForRooms(built, rooms, withRoofs);
    }
    /// Moves the marker to the next piece. Called in each frame, as the train may move.
    void Mark(const ConstructionPlace& next, QuestEntity& quest, GameContext& game) const {
        auto* marker = GetProperty<MarkerProperty>();
        const GameEntity *carriage = game.carriageEntity(), *location = game.locationEntity();
        // The carriage needs no null check: Mark is only called after Missing has found one.
        if (!marker || !location || !carriage->hasTransform()) return;
        Vector3 place = carriage->transform()->TransformPoint(ConstructionPlaceVectorExtensions::ToVector3(next));
        using M = GameMatcher;
        // The quest's marker is found by the quest's uid, so the step need not remember it, and a
        // second one is not created.
        for (GameEntity* known : game.GetGroup(M::AllOf(M::EmptyMarker(), M::Marked()).NoneOf(M::Destroyed())))
            if (known->marked().Info.QuestUid == quest.uid()) {
                if (!(known->position() == place)) known->ReplacePosition(place);
                return;
            }
        Uid uid = GameExtensions::CreateEmptyMarker(game, place, marker->InfoFor(quest), location->uid()).uid();
        // Captures the uid instead of the pointer, since the marker may be gone by the time this
        // runs.
        QuestParams::Leave(quest, QuestParams::EmptyMarker, [&game, uid] {
            if (GameEntity* gone = game.GetEntityWithUid(uid)) gone->isDestroyed(true);
        });
    }
};
REGISTER_QUEST_NODE(BuildRoomsStepNode)

} // namespace
