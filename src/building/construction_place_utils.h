// The geometry of the building grid: where the player looks, what supports what, and how things are turned.
#pragma once

#include "building/construction_settings.h"
#include "engine/math/math.h"

/// Converts between the world and the grid. Positions are relative to the construction container.
namespace ConstructionPlaceVectorExtensions {

/// Returns the nearest cell of the section's grid, even if no construction fits there.
ConstructionPlace ToClosestPlace(const Vector3& position, ESectionType sectionType);
/// Returns the nearest cell where a construction of that section fits: walls on the edge of a tile, furniture inside.
ConstructionPlace ToPossiblePlace(const Vector3& position, ESectionType sectionType);
/// Copies the numbers without converting them.
ConstructionPlace AsPlace(const Vector3& position);
Vector3 AsVector3(const ConstructionPlace& place);
/// Returns the position of a construction in that cell: on the floor of its storey.
Vector3 ToVector3(const ConstructionPlace& place);
/// Rounds x and z to 0.5 m, and y to half a storey.
Vector3 Floor(const Vector3& position);

} // namespace ConstructionPlaceVectorExtensions

/// A rotation place is a number of steps about the vertical axis. A full turn has 12 steps for furniture, 4 for floors
/// and stairs, 2 for walls. Pillars cannot be turned or supported yet: most functions throw for them.
namespace ConstructionPlaceUtils {

constexpr float MAX_PLACEMENT_DISTANCE = 4;

/// Returns the point that the player looks at, on the storey that they mean. At most `MAX_PLACEMENT_DISTANCE` away.
Vector3 Cast(ESectionType sectionType, const Ray& ray);
constexpr bool LooksUp(const Vector3& viewDirection) { return viewDirection.y > 0.35f; }
/// Returns the player's cell as a position. If the player looks up or steeply down, the cell can be on another storey.
Vector3 RoundPosition(ESectionType sectionType, const Vector3& viewDirection, const Vector3& position);

/// Returns the cells that can support a construction at `place`. One of them is enough.
std::vector<ConstructionPlace> GetSupportPoints(ESectionType sectionType, const ConstructionPlace& place,
                                                int rotationPlace);
/// Returns the cells that a construction at `place` can support, for the sections in `supported`.
std::vector<ConstructionPlace> GetSupportedPointsBySection(ESectionType current, const ConstructionPlace& place,
                                                           ESectionType supported, int rotationPlace);
std::vector<ConstructionPlace> GetSupportedPointsBySection(ESectionType current, const ConstructionPlace& place,
                                                           ESectionType supported, const Quaternion& rotation);

int GetRotationFromQuaternion(ESectionType section, const ConstructionPlace& place, const Quaternion& rotation);
Quaternion GetRotationBySection(ESectionType section, const ConstructionPlace& place, int rotationPlace);
int RotatePlace(ESectionType section, int rotationPlace, bool toRight);

} // namespace ConstructionPlaceUtils
