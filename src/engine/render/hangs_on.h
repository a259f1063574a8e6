// Ties a thing to another one that it hangs on.
#pragma once

#include "engine/scene/scene_object.h"

/// For a thing that hangs on another one elsewhere in the scene. When that one fades in front of the camera, this fades
/// too.
class HangsOn final : public Component {
public:
    std::string thing; // the name of the other one
    DERIVED_FIELDS(HangsOn, Component, thing)

    const SceneObject* Bearer() const { return bearer_.Get(); }

protected:
    void OnStarted() override;

private:
    Ref<SceneObject> bearer_;
};
