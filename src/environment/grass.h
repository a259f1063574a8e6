// Grass around the player. It is always the same in the same place.
#pragma once

#include "engine/physics/collider.h"
#include "engine/render/particle_system.h"
#include "engine/signals/signal_bus.h"
#include "environment/location_effects.h"
#include "environment/rect_tree.h"

struct GrassLayerSettings {
    float scale = 1;                                  // metres
    Vector2 minScaleRange{1, 1}, maxScaleRange{1, 1}; // where the layer is sparse, and where it is dense
    int density = 0;                                  // tufts on each triangle of the ground
    FIELDS(GrassLayerSettings, scale, minScaleRange, maxScaleRange, density)
};
struct GrassLayer {
    Ref<ParticleSystem> particleSystem; // without one, nothing grows
    GrassLayerSettings settings;
    FIELDS(GrassLayer, particleSystem, settings)
};

/// A map of what grows where, drawn with characters from north to south. Without a map, the first layer grows
/// everywhere.
struct GrassSetting {
    std::vector<std::string> grassDetailMap;
    std::map<std::string, std::vector<float>> amounts; // by character: 0 to 1 for each layer; elsewhere nothing grows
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
    /// Returns the amount of each layer at that point. Layers that are not listed have none.
    std::span<const float> AmountsAt(const Vector3& point) const;
    void ReadGround();
    void UpdateVisible();
    void GrowNext();
    /// Grows the grass of a triangle inside the chunk. Nothing grows below a roof or through objects.
    void Grow(int triangle, const Rect& chunk);
    bool IsCovered(const Vector3& place) const;
    /// Removes grass where the player has just built.
    void Mow();

    std::vector<Ref<Collider>> ground_;
    GrassSetting grassSetting_;
    std::array<std::span<const float>, 256> amounts_; // of the setting, by character
    float updateDistance_ = 1;                        // metres that the player walks before the next update
    int sliceDepth_ = 4;
    int grassDensity_ = 6; // attempts for each triangle
    float visibleRectSize_ = 56;

    Ref<Transform> target_;
    std::optional<Vector3> previousPosition_;
    Rect ground2D_;
    std::vector<Triangle> triangles_;
    std::vector<std::vector<int>> chunks_; // the triangles that overlap each chunk
    std::optional<CustomRectTree<int>> tree_;
    std::map<int, Rect> visible_; // chunks that show their grass
    std::vector<int> waiting_;    // chunks without grass yet, the nearest last
    int framesToMow_ = 0;         // until a new construction is in place
    Subscription building_;
};
