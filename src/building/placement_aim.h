// Finds where the player wants to build. The rules are at the top of the source file.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "model/records/constructions_map.h"
#include "model/records/keys.h"

struct ConstructionSettingVo;
class GameContext;
class GameEntity;
struct IConstructionsBase;
struct IConstructionsService;
struct IRayCastProvider;
class Transform;

/// A construction that the player is placing or moving.
struct PieceInHand {
    EObjectType type{};
    const ConstructionSettingVo* setting = nullptr; // null while there is no piece
    int rotationPlace = 0;
    bool isRoof = false;
    std::optional<Uid> moved;                // set if the piece stands already: its own cell counts as free
    std::optional<ConstructionPlace> placed; // where the last piece was placed, until the player looks away
};

class PlacementAim {
public:
    explicit PlacementAim(const PieceInHand& piece) : piece_(piece) {}

    /// Returns the container on which the player wants to build. Null if there is none.
    GameEntity* Container(const Ray& look) const;
    /// Returns a point of the container's grid. The piece may not fit there.
    Vector3 Point(GameEntity& container, const Ray& look) const;

private:
    Vector3 EyesOn(const Transform& grid) const;
    /// Where the line of sight ends on the container's grid.
    Vector3 Aim(const GameEntity& container, const Ray& look) const;
    /// Stops the line of sight at walls, and at a floor above the aim.
    Vector3 EndOfLook(const Transform& grid, const Ray& look, const Vector3& aim) const;
    bool CanBuild(GameEntity& container, const ConstructionPlace& place) const;

    /// Returns the farthest free place on the way to `aim`, so that players who look past an edge build on the edge.
    Vector3 OnItsWay(GameEntity& container, const Vector3& aim) const;

    /// Returns the borders of tiles near that place that have a wall, or can have one.
    std::vector<ConstructionPlace> BordersAround(GameEntity& container, const Vector3& place) const;
    /// Returns the border of a floor at which the player looks, with or without a wall. None if there is no floor.
    std::optional<Vector3> OnBorder(GameEntity& container, const Ray& look, float height) const;
    /// Returns `OnBorder`, but only if that border has a wall or door. Used if no wall can be built a storey higher:
    /// the player is then looking at the upper half of this wall.
    std::optional<Vector3> OnBuilt(GameEntity& container, const Ray& look, float height) const;

    bool IsOverRoom(const GameEntity& container, const ConstructionPlace& roof) const;
    /// Whether at least three of the four borders below the roof have walls.
    static bool IsRoom(const GameEntity& container, const ConstructionPlace& roof);
    /// Returns where a roof is missing.
    Vector3 OnWalls(GameEntity& container, const Ray& look, const Vector3& aim) const;

    GameContext& game_ = Need();
    IConstructionsBase& constructions_ = Need();
    IConstructionsService& service_ = Need();
    IRayCastProvider* rays_ = Need();
    const PieceInHand& piece_;
};
