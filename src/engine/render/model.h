// Makes a scene object visible.
#pragma once

#include "engine/display/palette.h"
#include "engine/render/material.h"
#include "engine/render/render_settings.h"
#include "engine/scene/scene_object.h"

/// Shows a mesh of `data/meshes/`, or one that was made while the game runs, where its object stands.
class Model final : public Component {
public:
    std::string mesh;
    std::optional<std::string> paint; // a colour of the palette, or "#RRGGBB"; white leaves the mesh's own
    std::string image;
    float glow = 0;  // how much of its colour it keeps in the dark
    float blink = 0; // lights it up to be noticed
    bool castsShadow = true;
    bool fades = true;     // when it is in the way of the eye; what is built into a wall stays as the wall does
    Vector3 size{1, 1, 1}; // of the mesh alone; children keep theirs
    Vector3 offset;
    /// Worn over its own colour and glow for a while.
    std::optional<Material> material;
    /// Written by effects of this object alone.
    ShaderValues values;

    /// Takes over all that a file says of how the other one looks.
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
