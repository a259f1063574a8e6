/*
 * Builds static scenery from a packed record. The data is decoded from Base64, unpacked with GZip
 * and read as a stream: the number of groups, then for each group the index of a prefab, the
 * number of copies and a transform per copy. All copies become children of one new object. A
 * component starts this for its own record when it is linked.
 */
#include "places/scene_static.h"

#include "engine/data/encodings.h"
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "model/encoding/bytes.h"

TransformData TransformData::Read(ByteReader& reader) {
    auto vector = [&] { return reader.Read<Vector3>(); };
    TransformData data{vector(), {}};
    // A flag of true means that the default is kept and no vector follows. Write must use the same
    // order and the same sense of the flags.
    if (!reader.Read<bool>()) data.Rotation = Quaternion::Euler(vector());
    if (!reader.Read<bool>()) data.Scale = vector();
    return data;
}

void TransformData::Write(ByteWriter& writer) const {
    writer.Write(Position);
    // w is the cosine of half the angle, so turns below about 0.16 degrees are dropped, and so are
    // scales less than 0.00001 away from (1, 1, 1).
    bool isTurned = Rotation.w <= 0.999999f, isScaled = (Scale - Vector3{1, 1, 1}).SqrMagnitude() >= 1e-10f;
    writer.Write(!isTurned);
    if (isTurned) writer.Write(Rotation.EulerAngles());
    writer.Write(!isScaled);
    if (isScaled) writer.Write(Scale);
}

SceneObject& SceneStaticDeserializer::Deserialize(Scenes& scenes, const ScenePersistenceBase& scenery) {
    std::map<int, std::string> templates;
    for (auto& [index, prefab] : scenery.prefabs)
        if (!templates.emplace(index, prefab.name).second)
            throw DataError(Format("Scenery has two prefabs of index {0}", index));

    std::string packed = Base64Decode(scenery.data);
    Log::Info("SceneStaticDeserializer compressed bytes: {0}", packed.size());
    auto bytes = GZipUtils::Decompress({reinterpret_cast<const uint8_t*>(packed.data()), packed.size()});
    Log::Info("SceneStaticDeserializer decompressed bytes: {0}", bytes.size());

    SceneObject& parent = scenes.Create("StaticObjectsLoaded");
    ByteReader reader(bytes);
    for (int groups = reader.Read<int32_t>(); groups > 0; groups--) {
        int index = reader.Read<int32_t>();
        auto prefab = templates.find(index);
        if (prefab == templates.end()) throw DataError(Format("Scenery has no prefab of index {0}", index));
        for (int copies = reader.Read<int32_t>(); copies > 0; copies--) {
            TransformData place = TransformData::Read(reader);
            SceneObject& copy = scenes.Instantiate(
                prefab->second, {.parent = &parent, .position = place.Position, .rotation = place.Rotation});
            // Set afterwards, as the call above passes on only the position and rotation.
            copy.GetTransform().LocalScale(place.Scale);
        }
    }
    return parent;
}

namespace {

/// Adds the static scenery of its scene.
struct SceneStaticLoaderExample final : Component {
    DERIVED_FIELDS(SceneStaticLoaderExample, Component, scenePersistenceBase_)

    void OnLinked() override {
        SceneStaticDeserializer::Deserialize(GetEngine().scenes,
                                             GetEngine().resources.Load<ScenePersistenceBase>(scenePersistenceBase_));
    }

    std::string scenePersistenceBase_; // a path, such as "scenery/Woods"
};
REGISTER_COMPONENT(SceneStaticLoaderExample)

} // namespace
