/*
 * Binds what the tutorial needs in a match: window controllers, signals, factories and the views
 * drawn on their own canvas. One component binds the logic, the other copies the canvas template
 * and hangs three views under it. The location's view is not bound here, only a holder that the
 * location's own installer fills and clears.
 */
#include "engine/scene/scenes.h"
#include "engine/signals/declare_signals.h"
#include "missions/tutorial/tutorial_train.h"
#include "missions/tutorial/tutorial_view.h"
#include "startup/installers/view_rows.h"
#include "ui/tutorial/tutorial_windows.h"

namespace {

/// Opens the tutorial's windows when the match begins. The tutorial itself only shows and hides their contents.
class TutorialWindowInitializer final : public Implements<IInitializable> {
public:
    void Initialize() override {
        for (std::string name : {"PointingBackground", "FingerTutorial", "QuestTooltip"})
            bus_.Fire(SignalOpenTutorialWindow{nullptr, name});
    }

private:
    SignalBus& bus_ = Need();
};

struct TutorialInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        // Without the exception, a request for `IWindowsController` could be answered by the
        // tutorial's controller.
        container.BindInterfacesTo<TutorialWindowController>().AsSingle().Without<IWindowsController>();
        // `NonLazy` creates the object even if nothing asks for it.
        container.BindInterfacesAndSelfTo<TutorialWindowInitializer>().AsSingle().NonLazy();
        DeclareSignals<SignalOpenTutorialWindow, SignalBackTutorialWindow>(container);
        BindServices(container, {"FingerTutorialWindow", "PointingBackgroundWindow", "QuestTooltipWindow",
                                 "LocomotiveTutorialRelatedObject"});
        container.BindFactory<Make<TutorialLocomotiveThrottleUsableHandler>>();
        container.BindInterfacesTo<AHolder<Ref<ITutorialView>, ITutorialViewHolder>>().AsSingle();
        container.BindFactory<Make<TutorialLocomotiveTransitionStrategy>>();
    }
};
REGISTER_COMPONENT(TutorialInstaller)

struct TutorialUiPrefabInstaller final : Component, IInstaller {
    Template canvas;
    DERIVED_FIELDS(TutorialUiPrefabInstaller, Component, canvas)
    void InstallBindings(Container& container) override {
        SceneObject& parent = container.InstantiateTemplate(canvas.name, {});
        // Both names are spelled out, because `BindViews` would look for
        // "FingerTutorialViewController".
        BindView(container, "FingerTutorialController", "FingerTutorialView", parent);
        BindView(container, "PointingBackgroundController", "PointingBackgroundView", parent);
        BindView(container, "QuestTooltipViewController", "QuestTooltipView", parent);
    }
};
REGISTER_COMPONENT(TutorialUiPrefabInstaller)

} // namespace
