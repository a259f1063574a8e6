/*
 * Builds the game around one engine and one platform and decides what runs first. The constructor
 * binds their parts in the `machine` container before any scene is requested, and the containers
 * of the scenes are created with it. `Start` then loads the splash screen, a plain scene, or the
 * menu followed by `PlayIn` if the scene is a location. `LetStoreAsk` is optional and routes
 * purchases through `Ask`, which needs the project container and therefore a loaded scene.
 */
#include "startup/program.h"

#include "engine/net/network_connection_checker.h"
#include "model/systems/match_mode_service.h"
#include "saves/highest_uid.h"
#include "services/purchases/purchases.h"
#include "services/review/app_review.h"
#include "ui/menu/scene_loading_manager.h"
#include "ui/popups/popups.h"
#include "world/tutorial_service.h"

namespace {

// Callers name `T` because it is the type under which the object is bound. `Lend<IStore>` binds
// the store as `IStore`, while deduction would use the static type of the argument.
template <class T>
void Lend(Container& container, T& object) {
    container.Bind<T>().FromInstance(object);
}

struct StoreProducts {
    std::map<std::string, int> cents;
    std::map<std::string, std::string> descriptions;
    FIELDS(StoreProducts, cents, descriptions)
};

/// Whether any object of the scene has this component.
bool Holds(const Json& scene, std::string_view component) {
    // Looks only at the data of the scene, so a scene can be classified without being loaded.
    auto objects = scene.Entries();
    return std::ranges::any_of(objects, [&](auto& object) { return object.second.Find(component); });
}

class OnlyLocation final : public ILocationSceneNameProvider {
public:
    explicit OnlyLocation(std::string scene) : scene_(std::move(scene)) {}
    std::string SceneName() override { return scene_; }

private:
    std::string scene_;
};

} // namespace

// Members are initialized in the order of their declaration, so `engine` and `platform` are ready
// for those that use them, and `machine_` exists before `containers_` takes it.
Program::Program(std::shared_ptr<IFiles> files, const DeviceInfo& device)
    : platform(engine, std::move(files)), localizer(engine.resources),
      uids(platform.files, [this] { return HighestSavedUid(platform.files); }),
      addresses_(engine.resources.Load<WebAddresses>("web_addresses")), containers_(engine.scenes, machine_) {
    engine.device = Device(device);
    auto products = engine.resources.Load<StoreProducts>("store_products");
    for (auto& [product, cents] : products.cents) platform.store.prices[product] = {cents, 2};
    platform.store.descriptions.insert(products.descriptions.begin(), products.descriptions.end());
    Lend<Physics>(*machine_, engine.physics);
    Lend<Navigation>(*machine_, engine.navigation);
    Lend<Animators>(*machine_, engine.animators);
    Lend<RenderSettings>(*machine_, engine.render);
    Lend<Gizmos>(*machine_, engine.gizmos);
    Lend<Audio>(*machine_, engine.audio);
    Lend<Input>(*machine_, engine.input);
    Lend<Canvases>(*machine_, engine.canvases);
    Lend<Pointers>(*machine_, engine.pointers);
    Lend<IDevice>(*machine_, engine.device);
    Lend<IFiles>(*machine_, platform.files);
    Lend<IPreferences>(*machine_, platform.preferences);
    Lend<IHttp>(*machine_, platform.http);
    Lend<ISockets>(*machine_, platform.sockets);
    Lend<IBackground>(*machine_, platform.background);
    Lend<IStore>(*machine_, platform.store);
    Lend<IAdsSdk>(*machine_, platform.ads);
    Lend<IAnalyticsSdk>(*machine_, platform.analytics);
    Lend<IReviewSdk>(*machine_, platform.review);
    Lend<ILocalNotifications>(*machine_, platform.notifications);
    Lend<Localizer>(*machine_, localizer);
    Lend<WebAddresses>(*machine_, addresses_);
    // Unlike the objects above, this one is not a member of the program, so the container has to
    // create it.
    machine_->Bind<NetworkConnectionChecker>().AsSingle();
}

void Program::Start(const std::string& scene) {
    if (scene.empty()) {
        engine.scenes.LoadAsync(SceneNames::SPLASH);
        return;
    }
    // An unknown name throws here, before anything is bound or any scene is requested.
    auto json = engine.resources.Load("scenes/" + scene);
    if (!Holds(*json, "LocationContainer")) {
        engine.scenes.LoadAsync(scene);
    } else {
        // Must be bound before the menu loads, because the match that starts from there asks for
        // the location.
        machine_->Bind<ILocationSceneNameProvider>().FromInstance(std::make_shared<OnlyLocation>(scene));
        // `start_` holds first the wait for the menu and then the wait for the next frame.
        start_ = engine.scenes.LoadAsync(SceneNames::MENU)->OnDone([this, scene] {
            start_ = engine.timers.NextFrame([this, scene] { PlayIn(scene); }); // the windows listen by then
        });
    }
}

void Program::LetStoreAsk() {
    platform.store.OpenPurse(platform.preferences);
    // Works in two stages: the outer function remembers the current match, and the inner one
    // checks it again when the question is due. Each path either asks or answers `false`.
    platform.store.sheet = [this] {
        Ref<SceneContainer> match = SceneContainer::Find(engine.scenes, SceneContexts::GAME_CONTEXT);
        return [this, match](const StoreProduct& product, const std::function<void(bool)>& answer) {
            bool isPlayed = match && &match->GetObject().GetScene() == &engine.scenes.Active();
            if (isPlayed) Ask(product, answer);
            else answer(false); // the purchase was for a match that has ended
        };
    };
}

void Program::Ask(const StoreProduct& product, const std::function<void(bool)>& answer) {
    auto& bus = Project().Resolve<SignalBus>();
    // The result is dereferenced, so the product must be in the database.
    std::string name = Project().Resolve<IInAppDatabase>().GetProductById(product.id)->name;
    bus.Fire(SignalConfirmation{.Message = Format("Buy {0} for {1}?\n\n{2}{3}", name, product.priceText,
                                                  platform.store.Notice(),
                                                  platform.store.CanPay(product) ? "" : "\nThat is not enough."),
                                .ExecuteAction = [answer] { answer(true); },
                                .CancelAction = [answer] { answer(false); }});
    OpenWindow<ConfirmationWindow>(bus, EWindowLayer::Project);
}

void Program::PlayIn(const std::string& scene) {
    // The data of the location decides the mode: `WaveModeLocation` has the installer and is
    // played as `Waves`.
    bool isForWaves = Holds(*engine.resources.Load("scenes/" + scene), "WaveLocationInstaller");
    Project().Resolve<IMatchModeService>().SetMode(isForWaves ? EMatchMode::Waves : EMatchMode::Regular);
    Project().Resolve<ITutorialService>().Complete(); // the tutorial would load its own location
    Project().Resolve<IAppReviewService>().ReviewComplete();
    // Comes last, so that the mode and the tutorial are settled before the match loads.
    Project().Resolve<ISceneLoadingManager>().LoadGameFromMenu();
}
