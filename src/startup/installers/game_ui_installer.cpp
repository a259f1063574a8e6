// The user interface of a match. Most controllers register themselves, and each window lists its controllers.

#include "engine/canvas/canvases.h"
#include "engine/canvas/safe_area_ui.h"
#include "engine/scene/camera.h"
#include "engine/scene/scenes.h"
#include "model/systems/match_mode_service.h"
#include "startup/installers/view_rows.h"
#include "ui/framework/touch_filter.h"

namespace {

// Creates the canvas of the match from a template, then binds its parts and hangs the views below
// it. The order matters: the filter, the camera and the parent of the views are all taken from the
// new canvas, so it has to exist before the other bindings.
struct GameUiPrefabInstaller final : Component, IInstaller {
    // Comes from the data of the component. The template needs a `TouchFilter` and a `Canvas` on
    // its root, and a `Camera` and a `SafeAreaUI` among its children, because the results of those
    // searches are used without a check.
    Template canvas;
    DERIVED_FIELDS(GameUiPrefabInstaller, Component, canvas)

    void Construct(IMatchModeService& matchMode) { isWaves_ = matchMode.CurrentMode() == EMatchMode::Waves; }

    void InstallBindings(Container& container) override {
        SceneObject& screen = container.InstantiateTemplate(canvas.name, {});
        // Binds the component that already sits on the canvas; the container must not create a
        // second filter.
        container.Bind<IUiFilter>().FromInstance(*screen.Get<TouchFilter>());
        // `std::ref` hands over the canvas itself. Without it, the argument would be stored as a
        // copy.
        BindService(container, "CanvasHolder").AsSingle().WithArguments(std::ref(*screen.Get<Canvas>()));
        BindService(container, "UiCameraHolder").AsSingle().WithArguments(std::ref(*screen.GetInChildren<Camera>()));
        // Views go below this object and not below the root, which keeps them inside the safe area
        // of the screen.
        SceneObject& parent = screen.GetInChildren<SafeAreaUI>()->GetObject();

        BindView(container, "LoadingController", "LoadingView", parent);
        BindView(container, "GameIapPurchaseStatusViewController", "IapPurchaseStatusView", parent);
        BindRegisteredViews(container, parent);
        // Adds to the registered views and does not replace them. This differs from the windows in
        // `GameInstaller`, where the wave mode skips the registered ones.
        if (isWaves_)
            BindViews(container, {"WaveStatus", "WaveInfo", "WavesStats", "WavesInteract", "WavesVitalParameters"},
                      parent);
        BindInteraction(container);
        BindServices(container, {"News", "ItemInfoHelper", "MissingThings"});
        BindService(container, "ItemInfoShowManager").AsSingle().NonLazy();
        BindServices(container, {"UseItemContainerHandler<InventoryView>", "PlacementContainerHandler",
                                 "EquipContainerHandler<InventoryView>", "SplitContainerHandler<InventoryView>",
                                 "DropContainerHandler<InventoryView>", "InventoryItemHandlerMediator",
                                 "MultiContainerItemSlotGetter"});
    }

    /// The texts and icons of the use button, and the titles of objects in focus.
    static void BindInteraction(Container& container) {
        // Processors are transient, so each user gets its own set of objects. The names ending in
        // `TextProcessor` are separate classes, not variants chosen by the plain ones.
        for (auto processor :
             {"LootProcessor", "PlacementProcessor", "ResourceProcessor", "StationProcessor", "UsableProcessor",
              "DoorProcessor", "PlacedObjectProcessor", "NoteProcessor", "DropContainerProcessor", "LadderProcessor",
              "ChestProcessor", "LootOrResourceProcessor", "StationTextProcessor", "PlacedObjectTextProcessor",
              "UsableTextProcessor", "DoorTextProcessor", "ChestTextProcessor"})
            BindService(container, processor).AsTransient();
    }

    bool isWaves_ = false;
};
REGISTER_COMPONENT(GameUiPrefabInstaller)

} // namespace
