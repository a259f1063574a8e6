// Grass grows around the player, the same in the same place each time.
#pragma once

#include "engine/physics/collider.h"
#include "engine/render/particle_system.h"
#include "world/effects/location_effects.h"
#include "world/effects/rect_tree.h"

/// Four kinds of grass at most.
struct GrassLayerSettings {
    float scale = 1;                            // metres
    Vector2 minScaleRange{1, 1}, maxScaleRange{1, 1}; // where little of it grows, and where much does
    int density = 0;                            // tufts on a triangle of the ground
    FIELDS(GrassLayerSettings, scale, minScaleRange, maxScaleRange, density)
};
struct GrassLayer {
    Ref<ParticleSystem> particleSystem; // without one nothing grows
    GrassLayerSettings settings;
    FIELDS(GrassLayer, particleSystem, settings)
};

/// A map of what grows where, drawn in signs from north to south. The colour behind a sign says how much of each layer: red
/// of the first, and so on. What no colour stands for is bare; without a map the first layer grows everywhere.
struct GrassSetting {
    std::vector<std::string> grassDetailMap;
    std::map<std::string, Color> colors;
    std::array<GrassLayer, 4> layers;
    FIELDS(GrassSetting, grassDetailMap, colors, layers)
};

class GrassEngine final : public Component, public IGrassEngine, public IFrameHook {
public:
    void Initialize() override;
    void SetTarget(Transform& target) override { target_ = target; }
    void Frame() override;
    DERIVED_FIELDS(GrassEngine, Component, (ground_, Named("ground")), (grassSetting_, Named("grassSetting")), (updateDistance_, Named("updateDistance")),
                   (sliceDepth_, Named("sliceDepth")), (grassDensity_, Named("grassDensity")), (visibleRectSize_, Named("visibleRectSize")))

private:
    struct Triangle {
        Vector3 a, b, c;
    };
    /// What grows at a point: amounts from 0 to 255.
    std::array<int, 4> DetailAt(const Vector3& point) const;
    void ReadGround();
    void UpdateVisible();
    void Draw(int chunk);
    void Grow(const Triangle& triangle, uint32_t slot);

    std::vector<Ref<Collider>> ground_;
    GrassSetting grassSetting_;
    float updateDistance_ = 1; // metres that the player walks until it looks again
    int sliceDepth_ = 4;
    int grassDensity_ = 6; // attempts for each triangle
    float visibleRectSize_ = 56;

    Ref<Transform> target_;
    std::optional<Vector3> previousPosition_;
    Rect ground2D_;
    std::vector<Triangle> triangles_;
    std::vector<std::vector<int>> chunks_; // their triangles
    std::optional<CustomRectTree<int>> tree_;
    std::map<int, Rect> visible_; // chunks that show their grass
    std::vector<int> waiting_;    // those that will
    std::array<bool, 4> removes_{}; // layers that still hold what stood elsewhere
    Subscriptions updates_;
};
