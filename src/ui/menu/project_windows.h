// The windows that outlive scenes. "Empty" is what their layer shows while there is nothing to see.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/graphics.h"
#include "engine/loading/loading_progress.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"

class EmptyView final : public UiView {};
class EmptyController final : public UiController<EmptyView> {};

class EmptyWindow final : public WindowBase {
public:
    std::string Name() const override { return "Empty"; }

protected:
    void AddControllers() override { AddController<EmptyController>(); }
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

class LoadingController final : public Extends<UiController<LoadingView>, ITickable> {
public:
    void Tick() override;

private:
    ILoadingProgressHolder& progress_ = Need();
};

class LoadingWindow final : public WindowBase {
public:
    std::string Name() const override { return "Loading"; }

protected:
    void AddControllers() override { AddController<LoadingController>(); }
};

class ProjectWindowManager final : public Implements<IInitializable> {
public:
    void Initialize() override { OpenWindow<EmptyWindow>(bus_, EWindowLayer::Project); }

private:
    SignalBus& bus_ = Need();
};
