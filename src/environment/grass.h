// Grass grows around the player, the same in the same place each time.
#pragma once

#include "engine/physics/collider.h"
#include "engine/render/particle_system.h"
#include "engine/signals/signal_bus.h"
#include "environment/location_effects.h"
#include "environment/rect_tree.h"

struct GrassLayerSettings {
    float scale = 1;                                  // metres
    Vector2 minScaleRange{1, 1}, maxScaleRange{1, 1}; // where little of it grows, and where much does
    int density = 0;                                  // tufts on a triangle of the ground
    FIELDS(GrassLayerSettings, scale, minScaleRange, maxScaleRange, density)
};
struct GrassLayer {
    Ref<ParticleSystem> particleSystem; // without one nothing grows
    GrassLayerSettings settings;
    FIELDS(GrassLayer, particleSystem, settings)
};

/// What grows where, drawn in signs from north to south. Without such a map the first layer grows everywhere.
struct GrassSetting {
    std::vector<std::string> grassDetailMap;
    std::map<std::string, std::vector<float>>
        amounts; // a sign's part of each layer, 0 to 1; what stands not here is bare
    std::vector<GrassLayer> layers;
    FIELDS(GrassSetting, grassDetailMap, amounts, layers)
};

class GrassEngine final : public Component, public IGrassEngine, public IFrameHook {
public:
    void Construct(SignalBus& bus);
    void Initialize() override;
    void SetTarget(Transform& target) override { target_ = target; }
    void Frame() override;
    DERIVED_FIELDS(GrassEngine, Component, ground_, grassSetting_, updateDistance_, sliceDepth_, grassDensity_,
                   visibleRectSize_)

private:
    struct Triangle {
        Vector3 a, b, c;
    };
    /// How much of each layer grows there; none of those that are not named.
    std::span<const float> AmountsAt(const Vector3& point) const;
    void ReadGround();
    void UpdateVisible();
    void GrowNext();
    /// What of a triangle's grass stands in the chunk. Nothing grows below a roof or through what stands there.
    void Grow(int triangle, const Rect& chunk);
    bool IsCovered(const Vector3& place) const;
    /// Takes away what the player has just built over.
    void Mow();

    std::vector<Ref<Collider>> ground_;
    GrassSetting grassSetting_;
    std::array<std::span<const float>, 256> amounts_; // of the setting, by sign
    float updateDistance_ = 1;                        // metres that the player walks until it looks again
    int sliceDepth_ = 4;
    int grassDensity_ = 6; // attempts for each triangle
    float visibleRectSize_ = 56;

    Ref<Transform> target_;
    std::optional<Vector3> previousPosition_;
    Rect ground2D_;
    std::vector<Triangle> triangles_;
    std::vector<std::vector<int>> chunks_; // the triangles that reach into them
    std::optional<CustomRectTree<int>> tree_;
    std::map<int, Rect> visible_; // chunks that show their grass
    std::vector<int> waiting_;    // those that will, the nearest last
    int framesToMow_ = 0;         // until what was built stands
    Subscription building_;
};
