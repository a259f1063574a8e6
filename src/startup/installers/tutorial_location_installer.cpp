// The objects of the tutorial in the first location.

#include "engine/container/container.h"
#include "engine/scene/scene_object.h"
#include "missions/tutorial/tutorial_view.h"

namespace {

struct TutorialLocationInstaller final : Component, IInstaller {
    void InstallBindings(Container&) override {
        // A location without a tutorial view leaves the holder untouched.
        if (auto* view = GetObject().GetInChildren<ITutorialView>()) tutorialView_->Value(*view);
    }

    void OnDestroyed() override {
        // The holder outlives the location's objects, so it must not keep a view that goes away
        // with them.
        if (tutorialView_) tutorialView_->Value(nullptr);
    }

    Needed<ITutorialViewHolder> tutorialView_{this};
};
REGISTER_COMPONENT(TutorialLocationInstaller)

} // namespace
