/*
 * Fills the graphics buffers from a mesh and lets faces share corners where they can. A face
 * without an image has one normal and one colour, kept in the last of its three corners, the one
 * that OpenGL reads by default for flat values. The other two only lend their position, so faces
 * of different looks can share them. Faces with an image share a corner only if everything in it
 * is equal.
 */
#include "engine/display/card_mesh.h"

CardMesh::CardMesh(std::shared_ptr<const Mesh> source) : mesh(std::move(source)) {
    std::vector<Corner> corners;
    std::vector<uint32_t> indices;
    std::vector<bool> taken; // whether a face takes its colour and normal from the corner
    std::map<std::array<float, 3>, std::vector<uint32_t>> places, imagePlaces;

    auto add = [&](const Corner& corner) {
        corners.push_back(corner);
        taken.push_back(false);
        return static_cast<uint32_t>(corners.size() - 1);
    };
    for (auto& face : mesh->faces) {
        // The normal is scaled to 127 to fit into signed bytes.
        Vector3 n = (face.corners[1] - face.corners[0]).Cross(face.corners[2] - face.corners[0]).Normalized() * 127;
        auto byte = [](float part) { return static_cast<uint8_t>(Clamp01(part) * 255 + 0.5f); };
        Corner look{{},
                    {static_cast<int8_t>(n.x), static_cast<int8_t>(n.y), static_cast<int8_t>(n.z),
                     static_cast<int8_t>(face.image ? 127 : 0)},
                    {byte(face.color.r), byte(face.color.g), byte(face.color.b), byte(face.glow)},
                    {}};
        if (face.image) {
            for (int i = 0; i < 3; i++) {
                look.place = face.corners[i];
                Vector2 at = (*face.image)[i];
                // Spreads 0 to 1 over the whole range of 16 bits.
                look.image = {static_cast<uint16_t>(at.x * 65535), static_cast<uint16_t>(at.y * 65535)};
                auto& here = imagePlaces[{look.place.x, look.place.y, look.place.z}];
                auto same =
                    std::find_if(here.begin(), here.end(), [&](uint32_t known) { return corners[known] == look; });
                if (same == here.end()) same = here.insert(here.end(), add(look));
                indices.push_back(*same);
            }
            continue;
        }
        std::array<uint32_t, 3> numbers;
        int last = -1;
        for (int i = 0; i < 3; i++) {
            const Vector3& p = face.corners[i];
            auto& here = places[{p.x, p.y, p.z}];
            if (here.empty()) here.push_back(add({p, {}, {}, {}}));
            numbers[i] = here.front();
            // Looks for a corner that can carry this face's look: one that no face has claimed
            // yet, or one that already holds the same normal and colour.
            for (uint32_t known : here)
                if (last < 0 &&
                    (!taken[known] || (corners[known].normal == look.normal && corners[known].color == look.color))) {
                    last = i;
                    numbers[i] = known;
                }
        }
        look.place = face.corners[last < 0 ? 2 : last];
        // All three places are claimed by other looks, so the third gets one more corner at the
        // same position.
        if (last < 0) {
            last = 2;
            numbers[2] = add(look);
            places[{look.place.x, look.place.y, look.place.z}].push_back(numbers[2]);
        }
        corners[numbers[last]] = look;
        // From now on, only faces with the same look may end at this corner.
        taken[numbers[last]] = true;
        // Turns the order until the carrying corner is last: if it is number 0, the result is 1,
        // 2, 0. Turning, unlike swapping, keeps the side that the face shows.
        for (int i = 1; i <= 3; i++) indices.push_back(numbers[(last + i) % 3]);
    }
    buffers.Fill(corners, indices, GL_STATIC_DRAW);
    INPUT(0, 3, float, Corner, place);
    INPUT(1, 4, int8_t, Corner, normal);
    INPUT(2, 4, uint8_t, Corner, color);
    INPUT(3, 2, uint16_t, Corner, image);
    count = static_cast<GLsizei>(indices.size());
}
