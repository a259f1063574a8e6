/*
 * Shows how far loading has come. The view fades in when it is shown, and the controller copies
 * the current progress into the text and the slider on each tick.
 */
#include "ui/menu/project_windows.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/loading/loading_chain.h"
#include "engine/loading/loading_progress.h"
#include "engine/tween/scene_tweens.h"

REGISTER_COMPONENT(EmptyView)
REGISTER_COMPONENT(LoadingView)
REGISTER_SERVICE(EmptyController)
REGISTER_SERVICE(EmptyWindow)
REGISTER_SERVICE(LoadingWindow)

void LoadingView::OnShow() {
    // Without this, a second showing would begin at the alpha that the last one left.
    canvasGroup->Alpha(0);
    FadeTo(*canvasGroup, 1, LoadingFadeS).Unscaled();
}

namespace {

class LoadingController final : public Extends<UiController<LoadingView>, ITickable> {
public:
    void Tick() override {
        auto progress = progress_.Value();
        // Without a running loading the bar stands at 0. A part of 0.426 gives 42.6, which is
        // shown as 43.
        float part = progress ? progress->Progress() : 0;
        View().TextLoading->Value(Format("{0}% loaded", std::nearbyint(part * 100)));
        View().LoadingProgressSlider->Value(part);
    }

private:
    ILoadingProgressHolder& progress_ = Need();
};
REGISTER_SERVICE(LoadingController)

} // namespace
