// A camera that sees one thing only. The thing is drawn sharply in front of the world, even if the world is blurred.
#pragma once

#include "engine/scene/scene_object.h"

class Portrait final : public Component {
public:
    float fieldOfView = 40;   // degrees, from top to bottom
    Ref<SceneObject> subject; // including everything below it
    DERIVED_FIELDS(Portrait, Component, fieldOfView)
};
