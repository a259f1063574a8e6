// The geometry of the building grid: where a look meets it, what carries what, and how things are turned.
#pragma once

#include "building/construction_settings.h"
#include "engine/math/math.h"

/// Between the world and the grid. Positions count from the construction container.
namespace ConstructionPlaceVectorExtensions {

/// The nearest cell where such a thing could stand.
ConstructionPlace ToClosestPlace(const Vector3& position, ESectionType sectionType);
/// The same, but where such a thing could really stand: a wall on the edge of a tile, furniture within one.
ConstructionPlace ToPossiblePlace(const Vector3& position, ESectionType sectionType);
/// Numbers as they are.
ConstructionPlace AsPlace(const Vector3& position);
Vector3 AsVector3(const ConstructionPlace& place);
/// Where a thing in the cell stands: at the floor of its storey.
Vector3 ToVector3(const ConstructionPlace& place);
/// The nearest point of the fine grid.
Vector3 Floor(const Vector3& position);

} // namespace ConstructionPlaceVectorExtensions

/// A rotation place counts steps about the vertical axis: 12 for furniture, 4 for floors and stairs, 2 for walls.
/// Pillars cannot be turned or carried yet: most questions about them are an error.
namespace ConstructionPlaceUtils {

constexpr float MAX_PLACEMENT_DISTANCE = 4;

/// Where the player looks on the storey that he means, at most so far away. Who looks over it means the farthest place.
Vector3 Cast(ESectionType sectionType, const Ray& ray);
constexpr bool LooksUp(const Vector3& viewDirection) { return viewDirection.y > 0.35f; }
/// The height at which the player builds: a storey higher or lower when looking up or down.
Vector3 RoundPosition(ESectionType sectionType, const Vector3& viewDirection, const Vector3& position);

/// The cells one of which must carry such a thing.
std::vector<ConstructionPlace> GetSupportPoints(ESectionType sectionType, const ConstructionPlace& place,
                                                int rotationPlace);
/// The cells of what such a thing can carry, of the sections in `supported`.
std::vector<ConstructionPlace> GetSupportedPointsBySection(ESectionType current, const ConstructionPlace& place,
                                                           ESectionType supported, int rotationPlace);
std::vector<ConstructionPlace> GetSupportedPointsBySection(ESectionType current, const ConstructionPlace& place,
                                                           ESectionType supported, const Quaternion& rotation);

int GetRotationFromQuaternion(ESectionType section, const ConstructionPlace& place, const Quaternion& rotation);
Quaternion GetRotationBySection(ESectionType section, const ConstructionPlace& place, int rotationPlace);
/// The next rotation place.
int RotatePlace(ESectionType section, int rotationPlace, bool toRight);

} // namespace ConstructionPlaceUtils
