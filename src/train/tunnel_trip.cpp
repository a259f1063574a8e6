/*
 * Takes the train from one location to the other without a stop. With the throttle on, the system
 * moves the train, prepares the tunnel near the exit and asks to leave once the train is past it.
 * The chain of `WriteLeave` puts the train on the tunnel's path, and the system then keeps land
 * around it until the next location can be requested. `MoveTrain` ends the ride and clears the
 * tunnel. The environment entity holds both locations and the elapsed time, from which a saved
 * trip is rebuilt.
 */
#include "train/tunnel_trip.h"

#include "engine/ecs/interval_execute_system.h"
#include "engine/engine.h"
#include "engine/loading/loading_chain.h"
#include "environment/fog.h"
#include "model/environment.h"
#include "model/game.h"
#include "train/chunk_views.h"
#include "train/dolly_entity_extensions.h"
#include "train/location_providers.h"
#include "world/dolly_path.h"
#include "world/location_parts.h"

// --- from one location to the other ---

void LocationServiceWithTunnel::PreloadTransitionTunnel() { chunks_.PreloadAtPosition(chunks_.StartTransition()); }

void LocationServiceWithTunnel::PutTrainOn(const Ref<DollyPath>& path) {
    GameEntity& train = *locomotive_.LocomotiveEntity();
    Transform& transform = *train.transform();
    // Read before the path changes, since that moves the transform. If the train goes from height
    // 2 to 7000, a mist top of 10 becomes 7008.
    float height = transform.Position().y;
    DollyEntityExtensions::ReplaceDollyPathImmediate(train, path);
    DollyEntityExtensions::ReplaceDollyPositionImmediate(train, static_cast<float>(locomotive_.GetLocomotiveSize()),
                                                         PositionUnits::Distance);
    if (auto* fog = engine_.scenes.FindFirst<ICameraFogService>())
        fog->TopPosition({0, fog->TopPosition().y + transform.Position().y - height, 0});
}

void LocationServiceWithTunnel::WriteLeave(LoadingChain& chain, const std::string& scene) {
    chain.ScheduleOn(EFrameType::LateFrame);
    CompleteTutorial(chain);
    // The path is fetched when this step runs, not while the chain is written. The step comes
    // before the old location is destroyed, as the train still stands on that location's path.
    chain.Do([this] { PutTrainOn(paths_.DollyPath()); }).ScheduleOn(EFrameType::LateFrame);
    SaveAndDestroy(chain);
    chain.ScheduleInterval(4).Do([this] { ForgetLocation(); });
    SaveGeneral(chain);
    chain.UnloadScene(scene);
}

void LocationServiceWithTunnel::WriteLoad(LoadingChain& chain, const std::string& scene) {
    ReadNext(chain, std::numeric_limits<float>::infinity()); // no time limit, as the train keeps running meanwhile
    chain.ScheduleOn(EFrameType::EndOfFrame).Preload({scene}, 7);
    SaveGeneral(chain);
    chain.ScheduleInterval(4).ActiveLocationContext("GameContext").Do([this] { SetUp(); });
}

void LocationServiceWithTunnel::MoveTrain() {
    PutTrainOn(dynamic_cast<ITrainView&>(*location_.Value()).LocomotivePath());
    // The train has left the tunnel's path by now. Cleared earlier, the path would be emptied
    // under it.
    paths_.Clear();
    chunks_.Clear();
    if (auto* fog = engine_.scenes.FindFirst<ICameraFogService>())
        CameraFogServiceExtensions::DoSettings(engine_.tweens, *fog, location_.Value()->FogSettings(), {}, 10);
}

// --- the ride ---

void TunnelTransitionLocomotiveSystem::Update(GameEntity& locomotive, GameEntity& throttle) {
    float setting = SettingOf(throttle);
    CarryPlayer(locomotive, setting > 0);
    if (setting == 0 || !locomotive.hasDollyPosition() || !locomotive.hasTransform()) return;
    auto [position, unit] = locomotive.dollyPosition();
    locomotive.ReplaceDollyPosition(position + setting * locomotive.speed() * time_.DeltaTime(), unit);
    // Once the location counts as unloaded, the train may still be on its old path, where its
    // position means nothing in the tunnel. The check of the path waits for `PutTrainOn`.
    if (location_.IsLocationLoaded()) RunInLocation(*locomotive.transform());
    else if (locomotive.dollyPath() == paths_.DollyPath()) RunInTunnel(locomotive);
}

void TunnelTransitionLocomotiveSystem::RunInLocation(const Transform& train) {
    constexpr float Ahead = 20;
    auto view = trainView_.Value();
    if (!view || !view->OutTransitionPoint()) return;
    const Transform& exit = *view->OutTransitionPoint();
    float left = (exit.Position() - train.Position()).Dot(exit.Forward()); // metres to the plane of the exit
    // The range shrinks as the train turns away: 20 metres when it faces the same way as the exit,
    // 10 at 60 degrees, and 0 when it faces backwards, so that nothing happens before it reaches
    // the plane.
    if (left > std::max(Ahead * train.Forward().Dot(exit.Forward()), 0.f)) return;
    if (!chunks_.HasLocationProvider()) Prepare();
    if (left < 0) location_.LeaveLocation([this] { chunks_.UnloadLocationCompleted(); });
}

void TunnelTransitionLocomotiveSystem::Prepare() {
    EnvironmentEntity& environment = *environment_.environmentEntity();
    ELocationType from = environment.locationType();
    ELocationType to =
        from == ELocationType::FishermanVillage ? ELocationType::Station : ELocationType::FishermanVillage;
    // Must be set before the preload, which asks the loader for the start of the transition.
    chunks_.SetLocationProvider(providers_.Create(from, to));
    environment.ReplaceFromLocation(from);
    environment.ReplaceToLocation(to);
    environment.ReplaceTransitionTime(0);
    location_.PreloadTransitionTunnel();
}

void TunnelTransitionLocomotiveSystem::RunInTunnel(GameEntity& locomotive) {
    Vector3 position = locomotive.transform()->Position();
    chunks_.UpdatePosition(position);
    EnvironmentEntity& environment = *environment_.environmentEntity();
    // An elapsed path of 400 out of 1600 is 0.25, and of 228 seconds that stores 57.
    float part = chunks_.GetElapsedPath(position) / static_cast<float>(chunks_.TransitionLength());
    environment.ReplaceTransitionTime(
        static_cast<int>(static_cast<float>(chunks_.GetTransitionTimeS(locomotive.speed())) * part));
    if (chunks_.IsTransitionCompleted(position) && !location_.IsLocationWaitLoad())
        location_.LoadLocation(environment.toLocation());
}

void LocomotiveThrottleTunnelUsableHandler::Block(bool on) {
    if (!location_.IsLocationLoaded()) chunks_.SetBlockChunks(on);
}

void TransitionLoadSystem::Initialize() {
    EnvironmentEntity* environment = environment_.environmentEntity();
    GameEntity* train = locomotive_.LocomotiveEntity();
    bool isOnTrip = environment && !environment->hasLocationType() && environment->hasFromLocation() &&
                    environment->hasToLocation();
    if (!isOnTrip || !train) return;
    auto provider = providers_.Create(environment->fromLocation(), environment->toLocation());
    // Read now, because the provider is moved away in the next line.
    auto chunkSize = static_cast<float>(provider->ChunkSize());
    chunks_.SetLocationProvider(std::move(provider));
    chunks_.UnloadLocationCompleted();

    float part = environment->hasTransitionTime() ? static_cast<float>(environment->transitionTime().Seconds) /
                                                        static_cast<float>(chunks_.GetTransitionTimeS(train->speed()))
                                                  : 0;
    // Reverses the calculation in `RunInTunnel`: 57 of 228 seconds is 0.25, or x = 400 of 1600.
    Vector3 start{part * static_cast<float>(chunks_.TransitionLength()), 0, 0};
    chunks_.LoadAtPosition(start);
    // With chunks of 200, x = 498 lies 0.49 into its chunk, which is 98 along a path of 200. The
    // length has to be read before `UpdatePosition` below adds the neighbouring chunks.
    float chunk = start.x / chunkSize,
          distance = (chunk - std::floor(chunk)) * paths_.DollyPath()->PathLength(); // the path is one chunk long now
    DollyEntityExtensions::ReplaceDollyPathImmediate(*train, paths_.DollyPath());
    DollyEntityExtensions::ReplaceDollyPositionImmediate(
        *train, distance < 1 ? static_cast<float>(locomotive_.GetLocomotiveSize()) : distance, PositionUnits::Distance);
    chunks_.UpdatePosition(start);
    chunks_.SetBlockChunks(true);
}
