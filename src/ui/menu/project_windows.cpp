#include "ui/menu/project_windows.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"

REGISTER_COMPONENT(EmptyView)
REGISTER_COMPONENT(LoadingView)
REGISTER_SERVICE(EmptyController)
REGISTER_SERVICE(LoadingController)
REGISTER_SERVICE(LoadingWindow)

void LoadingController::Tick() {
    auto progress = loadingProgressHolder_.Value();
    float part = progress ? progress->Progress() : 0;
    View().TextLoading->Value(Format("{0}% loaded", std::nearbyint(part * 100)));
    View().LoadingProgressSlider->Value(part);
}
