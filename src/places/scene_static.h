// Scenery with many copies in a scene, stored in little space.
#pragma once

#include "engine/math/math.h"
#include "engine/scene/scenes.h"

class ByteReader;
class ByteWriter;

struct PrefabIno {
    int index = 0;
    Template prefab;
    FIELDS(PrefabIno, index, prefab)
};

/// The unpacked data: an `int32` with the number of groups. Each group has the index of its prefab, an `int32` with the
/// number of copies, and a `TransformData` for each copy.
struct ScenePersistenceBase {
    std::vector<PrefabIno> prefabs;
    std::string data; // gzip in Base64
    FIELDS(ScenePersistenceBase, prefabs, data)
};

/// The position is three numbers. Rotation and scale begin with a byte: 1 means none, otherwise three numbers follow.
struct TransformData {
    Vector3 Position;
    Quaternion Rotation;
    Vector3 Scale{1, 1, 1};

    static TransformData Read(ByteReader& reader);
    void Write(ByteWriter& writer) const;
};

namespace SceneStaticDeserializer {
/// Adds all copies below a new object "StaticObjectsLoaded". Throws if the data is broken; copies that exist by then
/// remain.
SceneObject& Deserialize(Scenes& scenes, const ScenePersistenceBase& scenery);
} // namespace SceneStaticDeserializer
