/*
 * Gives equal corners of a mesh one shared number and rewrites its faces with these numbers, plus
 * a normal and a colour each.
 */
#include "engine/display/painter/shape.h"

Shape::Shape(std::shared_ptr<const Mesh> source) : mesh(std::move(source)) {
    std::map<std::array<float, 3>, uint32_t> known;
    auto numberOf = [&](const Vector3& p) {
        auto [place, isNew] = known.try_emplace({p.x, p.y, p.z}, static_cast<uint32_t>(corners.size()));
        if (isNew) corners.push_back(p);
        return place->second;
    };
    for (const Mesh::Face& face : mesh->faces) {
        const auto& [a, b, c] = face.corners;
        // The image pointer leads into the mesh itself, so it stays valid while `mesh` holds it.
        faces.push_back({{numberOf(a), numberOf(b), numberOf(c)},
                         (b - a).Cross(c - a).Normalized(),
                         face.color.WithAlpha(face.glow),
                         face.image ? &*face.image : nullptr});
    }
}
