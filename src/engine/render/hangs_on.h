// Makes things fade together with the object on which they hang, such as a swing with its tree.
#pragma once

#include "engine/scene/scene_object.h"

/// Not needed for the children of an object, because they fade with it anyway.
class HangsOn final : public Component {
public:
    std::string thing; // the name of the object on which it hangs
    DERIVED_FIELDS(HangsOn, Component, thing)

    const SceneObject* Bearer() const { return bearer_.Get(); }

protected:
    void OnStarted() override;

private:
    Ref<SceneObject> bearer_;
};
