// Scenery that stands in a scene many times over, kept small.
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

/// The data, unpacked: an `int32` count of groups; each has the index of its prefab, an `int32` count of copies and for
/// each of them a `TransformData`.
struct ScenePersistenceBase {
    std::vector<PrefabIno> prefabs;
    std::string data; // gzip in Base64
    FIELDS(ScenePersistenceBase, prefabs, data)
};

/// Three numbers for the place. Rotation and scale begin with a byte: 1 if there is none, else three numbers follow.
struct TransformData {
    Vector3 Position;
    Quaternion Rotation;
    Vector3 Scale{1, 1, 1};

    static TransformData Read(ByteReader& reader);
    void Write(ByteWriter& writer) const;
};

namespace SceneStaticDeserializer {
/// Puts all copies below a new object "StaticObjectsLoaded". Throws for broken data; what stands already stays.
SceneObject& Deserialize(Scenes& scenes, const ScenePersistenceBase& scenery);
} // namespace SceneStaticDeserializer
