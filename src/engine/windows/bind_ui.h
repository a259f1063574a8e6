// How windows and their parts are bound.
#pragma once

#include "engine/signals/declare_signals.h"
#include "engine/windows/windows_controller.h"

/// A controller with its view, which is a copy of a template below `parent` and hidden until the controller shows it.
template <class TController, class TView>
void BindUiView(Container& container, std::string viewTemplate, SceneObject* parent) {
    container.BindInterfacesAndSelfTo<TController>().AsSingle();
    container.BindInterfacesAndSelfTo<TView>()
        .FromTemplate(std::move(viewTemplate), parent)
        .AsSingle()
        .OnCreated([](TView& view) { view.GetObject().SetActive(false); });
}

/// The controller hears of the signals before all other services, so that these find the stack changed already.
void BindWindowsController(Container& container, EWindowLayer layer);
void BindUiSignals(Container& container, EWindowLayer layer);

/// Gives a scene's container the windows of one layer.
class WindowLayerInstaller final : public Component, public IInstaller {
public:
    EWindowLayer windowLayer{};
    void InstallBindings(Container& container) override;
    DERIVED_FIELDS(WindowLayerInstaller, Component, windowLayer)
};
