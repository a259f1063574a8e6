// Ties what was put up somewhere to the thing that bears it.
#pragma once

#include "engine/scene/scene_object.h"

/// For what hangs on a thing that stands elsewhere in the scene: it goes with that when it fades before the camera.
class HangsOn final : public Component {
public:
    std::string thing; // its name
    DERIVED_FIELDS(HangsOn, Component, thing)

    const SceneObject* Bearer() const { return bearer_.Get(); }

protected:
    void OnStarted() override;

private:
    Ref<SceneObject> bearer_;
};
