// Binds windows and their parts.
#pragma once

#include "engine/signals/declare_signals.h"
#include "engine/windows/windows_controller.h"

/// Binds a controller with its view. The view is a copy of a template below `parent`, and is hidden until the
/// controller shows it.
template <class TController, class TView>
void BindUiView(Container& container, std::string viewTemplate, SceneObject* parent) {
    container.BindInterfacesAndSelfTo<TController>().AsSingle();
    container.BindInterfacesAndSelfTo<TView>()
        .FromTemplate(std::move(viewTemplate), parent)
        .AsSingle()
        .OnCreated([](TView& view) { view.GetObject().SetActive(false); });
}

/// The controller receives signals before all other services, so these already see the new stack.
void BindWindowsController(Container& container, EWindowLayer layer);
void BindUiSignals(Container& container, EWindowLayer layer);

/// Gives a scene's container the windows of one layer.
class WindowLayerInstaller final : public Component, public IInstaller {
public:
    EWindowLayer windowLayer{};
    void InstallBindings(Container& container) override;
    DERIVED_FIELDS(WindowLayerInstaller, Component, windowLayer)
};
