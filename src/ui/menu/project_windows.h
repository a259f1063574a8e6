// The windows that outlive scenes. Their layer shows "Empty" while no other window is open.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/graphics.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"

// Declares an empty window and a loading window for the project layer, and the manager that opens
// the empty one when it is initialized. Each window type ties a title to the name of the
// controller that runs it.
class EmptyView final : public UiView {};
class EmptyController final : public UiController<EmptyView> {};

struct EmptyWindow final : WindowBase {
    EmptyWindow() : WindowBase("Empty", {"EmptyController"}) {}
};

class LoadingView final : public UiView {
public:
    Ref<Text> TextLoading;
    Ref<Slider> LoadingProgressSlider;
    Ref<CanvasGroup> canvasGroup;
    DERIVED_FIELDS(LoadingView, UiView, (TextLoading, Part()), (LoadingProgressSlider, Part()), (canvasGroup, Near()))

protected:
    void OnShow() override;
};

struct LoadingWindow final : WindowBase {
    // The controller is found by this string, so renaming the class means changing it here too;
    // the compiler does not notice a difference.
    LoadingWindow() : WindowBase("Loading", {"LoadingController"}) {}
};

class ProjectWindowManager final : public Implements<IInitializable> {
public:
    void Initialize() override { OpenWindow<EmptyWindow>(bus_, EWindowLayer::Project); }

private:
    SignalBus& bus_ = Need();
};
