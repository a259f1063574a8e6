#include "startup/program.h"

#include "foundation/vzutils/web/network_connection_checker.h"

namespace {

/// What the highest number in the saves is. There are no saves yet.
uint32_t HighestSavedUid() { return 0; }

template <class T>
void Lend(Container& container, T& object) { container.Bind<T>().FromInstance(object); }

} // namespace

Program::Program(const std::filesystem::path& dataFolder, const DeviceInfo& device)
    : platform(engine, dataFolder), localizer(engine.resources), uids(platform.files, HighestSavedUid),
      addresses_(engine.resources.Load<WebAddresses>("web_addresses")), containers_(engine.scenes, Machine()) {
    engine.device = Device(device);
}

/// What stands above the program's own services.
std::shared_ptr<Container> Program::Machine() {
    auto machine = std::make_shared<Container>("machine");
    Lend<Physics>(*machine, engine.physics);
    Lend<Navigation>(*machine, engine.navigation);
    Lend<Animators>(*machine, engine.animators);
    Lend<RenderSettings>(*machine, engine.render);
    Lend<Audio>(*machine, engine.audio);
    Lend<Input>(*machine, engine.input);
    Lend<Canvases>(*machine, engine.canvases);
    Lend<Pointers>(*machine, engine.pointers);
    Lend<IDevice>(*machine, engine.device);
    Lend<IFiles>(*machine, platform.files);
    Lend<IPreferences>(*machine, platform.preferences);
    Lend<IHttp>(*machine, platform.http);
    Lend<ISockets>(*machine, platform.sockets);
    Lend<IBackground>(*machine, platform.background);
    Lend<IStore>(*machine, platform.store);
    Lend<IAdsSdk>(*machine, platform.ads);
    Lend<IAnalyticsSdk>(*machine, platform.analytics);
    Lend<IReviewSdk>(*machine, platform.review);
    Lend<ILocalNotifications>(*machine, platform.notifications);
    Lend<Localizer>(*machine, localizer);
    Lend<WebAddresses>(*machine, addresses_);
    machine->Bind<NetworkConnectionChecker>().AsSingle();
    return machine;
}
