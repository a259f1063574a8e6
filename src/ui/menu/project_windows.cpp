#include "ui/menu/project_windows.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/loading/loading_chain.h"
#include "engine/tween/scene_tweens.h"

REGISTER_COMPONENT(EmptyView)
REGISTER_COMPONENT(LoadingView)
REGISTER_SERVICE(EmptyController)
REGISTER_SERVICE(LoadingController)
REGISTER_SERVICE(LoadingWindow)

void LoadingView::OnShow() {
    canvasGroup->Alpha(0);
    FadeTo(*canvasGroup, 1, LoadingFadeS).Unscaled();
}

void LoadingController::Tick() {
    auto progress = progress_.Value();
    float part = progress ? progress->Progress() : 0;
    View().TextLoading->Value(Format("{0}% loaded", std::nearbyint(part * 100)));
    View().LoadingProgressSlider->Value(part);
}
