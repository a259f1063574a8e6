/*
 * Binds controllers and views by name. `BindView` does the work for one pair: the controller
 * becomes a named service, and the view a copy of its template, made when the container needs it.
 * The other functions derive the names or take them from the registered list, which is split
 * between windows and views so that no name is bound twice.
 */
#include "startup/installers/view_rows.h"

#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/windows/window.h"

NamedBinder BindView(Container& container, std::string_view controller, std::string_view view, SceneObject& parent) {
    NamedBinder row = BindService(container, controller).AsSingle();
    const ComponentType* component = ComponentType::Find(view);
    if (!component) throw ContainerError(Format("There is no view {0}", view));
    const ClassInfo& type = component->info();
    // The function runs later, so the parent, captured by address, must still exist then.
    NamedBinder(container.BindInterfacesAndSelfTo(type))
        .From(type,
              [component, parent = &parent](Container& container) -> Product {
                  SceneObject& copy =
                      container.InstantiateTemplate("ui/" + std::string(component->name), {.parent = parent});
                  for (auto& found : copy.Components())
                      if (ComponentType::Of(*found) == component) {
                          copy.SetActive(false); // hidden until its controller shows it
                          // The cast gives the address of the whole object, which can differ from
                          // that of its base.
                          return {dynamic_cast<void*>(found.get()), nullptr};
                      }
                  throw ContainerError(Format("The template \"ui/{0}\" holds no {0}", component->name));
              })
        .AsSingle();
    return row;
}

void BindViews(Container& container, std::initializer_list<std::string_view> names, SceneObject& parent) {
    for (std::string_view name : names)
        BindView(container, std::string(name) + "ViewController", std::string(name) + "View", parent);
}

static bool IsWindow(std::string_view name) { return NamedServices::Get(name).Implements<IWindow>(); }

void ExpectWindowsAskedFor() {
    for (TypeId type : WindowsAskedFor())
        if (!NamedServices::Find(NameOf(type))) throw ContainerError(Format("There is no window {0}", NameOf(type)));
}

void BindRegisteredViews(Container& container, SceneObject& parent) {
    for (std::string_view controller : RegisteredUi()) {
        if (IsWindow(controller)) continue;
        // "MoveViewController" gives "MoveView", and "MoveController" gives "Move" and then
        // "MoveView".
        std::string view(controller.substr(0, controller.rfind("Controller")));
        BindView(container, controller, view.ends_with("View") ? view : view + "View", parent);
    }
}

void BindRegisteredWindows(Container& container) {
    for (std::string_view window : RegisteredUi())
        if (IsWindow(window)) BindService(container, window).AsSingle();
}
