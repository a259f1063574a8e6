// An eye that sees one thing alone. It stands sharply before the world and whatever blurs that.
#pragma once

#include "engine/scene/scene_object.h"

class Portrait final : public Component {
public:
    float fieldOfView = 40;   // degrees, from top to bottom
    Ref<SceneObject> subject; // with all below it
    DERIVED_FIELDS(Portrait, Component, fieldOfView)
};
