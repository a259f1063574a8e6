// Sorts everything in the world into a few draw calls.
#pragma once

#include "engine/display/atlas.h"
#include "engine/display/clearing.h"
#include "engine/display/mesh.h"
#include "engine/display/world_light.h"

/// Where a point of the world is on the screen. Divide by w to get x, y and the depth, from -1 to 1.
Matrix44 ViewProjection(const Picture::View& view, float aspect);
/// The sun's view of a box around everything in front of the camera. It moves in whole pixels, so that the edges of
/// shadows do not flicker.
Matrix44 ShadowProjection(const Picture::View& view, const Vector3& toLight, int pixels);

class WorldBatch {
public:
    explicit WorldBatch(const Meshes& meshes) : meshes_(meshes) {}

    struct Instance {
        Matrix34 matrix;
        Color color;
        float glow, blink;
        Clearing::Presence presence;
        Rect image; // in the atlas
        float isAtHand;
    };
    struct Run {
        std::shared_ptr<const Mesh> mesh;
        size_t first, count; // instances
        bool mirrored, hasImage, fades;
    };

    void Build(const Picture& picture, const Clearing& clearing, const Matrix44& camera, const Matrix44& light,
               Atlas& atlas, bool withShadows = true);

    const std::vector<Instance>& Instances() const { return instances_; }
    const std::vector<Run>& Solid() const { return solid_; }
    bool Fades() const { return fades_; }                                // whether any visible instance fades
    const std::vector<Run>& Transparent() const { return transparent_; } // from far to near
    const std::vector<Run>& Shadows() const { return shadows_; }

private:
    struct Item {
        const Picture::Instance* instance;
        Clearing::Presence presence;
        float distance, end; // from the eye to its middle, and to a point that is surely behind it
        bool mirrored, hasImage, visible, casts, fades;
        int Kind() const { return (fades ? 4 : 0) + (mirrored ? 2 : 0) + (hasImage ? 1 : 0); }
    };
    struct Group {
        std::shared_ptr<const Mesh> mesh;
        std::vector<Item> items;
    };
    Group& GroupOf(const std::string& mesh);
    /// Returns how solid each instance is, after everything that hides the view has faded.
    std::vector<Clearing::Presence> PresenceOfAll(const Picture& picture, const Clearing& clearing);
    void Append(std::vector<Run>& runs, const Group& group, const Item& item, Atlas& atlas);

    const Meshes& meshes_;
    std::map<std::string, Group, std::less<>> groups_; // by mesh, so that the order is the same each time
    std::vector<Instance> instances_;
    std::vector<Run> solid_, transparent_, shadows_;
    bool fades_ = false;
};
