// Makes a scene object visible.
#pragma once

#include "engine/display/palette.h"
#include "engine/render/material.h"
#include "engine/render/render_settings.h"
#include "engine/scene/scene_object.h"

/// Shows a mesh at the position of its object. The mesh is from `data/meshes/`, or was made while the game runs.
class Model final : public Component {
public:
    std::string mesh;
    std::optional<std::string> paint; // a colour of the palette, or "#RRGGBB"; white keeps the mesh's own colours
    std::string image;
    float glow = 0;  // how much of its colour it keeps in the dark
    float blink = 0; // makes it flash, to be noticed
    bool castsShadow = true;
    bool fades = true;     // becomes transparent when it hides the view; off for parts of a wall
    Vector3 size{1, 1, 1}; // of the mesh only; children keep their size
    Vector3 offset;
    /// Replaces the model's own colour and glow for a while.
    std::optional<Material> material;
    /// Values that effects set for this object only.
    ShaderValues values;

    /// Copies the look that the other model's file describes, except `blink`.
    void LookLike(const Model& other) {
        mesh = other.mesh;
        paint = other.paint;
        image = other.image;
        glow = other.glow;
        castsShadow = other.castsShadow;
        fades = other.fades;
        size = other.size;
        offset = other.offset;
    }

    DERIVED_FIELDS(Model, Component, mesh, (paint, Named("color")), image, glow, blink, castsShadow, fades, size,
                   offset)
};

extern template const TypeInfo& TypeOf<Ref<Model>>();
