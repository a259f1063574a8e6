// What the first location brings besides its view: the things of the first lesson.

#include "engine/container/container.h"
#include "engine/scene/scene_object.h"
#include "missions/tutorial/tutorial_view.h"

namespace {

class TutorialLocationInstaller final : public Component, public IInstaller {
public:
    void Construct(ITutorialViewHolder& tutorialView) { tutorialView_ = &tutorialView; }
    void InstallBindings(Container&) override {
        if (auto* view = GetObject().GetInChildren<ITutorialView>())
            tutorialView_->Value(*view); // the container gives it its services
    }

protected:
    void OnDestroyed() override {
        if (tutorialView_) tutorialView_->Value(nullptr);
    }

private:
    ITutorialViewHolder* tutorialView_ = nullptr;
};
REGISTER_COMPONENT(TutorialLocationInstaller)

} // namespace
