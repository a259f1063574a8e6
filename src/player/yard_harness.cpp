#include "player/yard_harness.h"

#include "engine/signals/signal_bus.h"
#include "items/fake_titles.h"
#include "model/all_contexts.h"
#include "model/event_systems.h"
#include "model/game_ecs_systems.h"
#include "model/records/player_parameters.h"
#include "model/systems/bootstrap.h"
#include "model/systems/common_systems.h"

/// The systems of the player's body, and of things that carry the player.
static const std::vector<std::string_view> SystemsOfPlayer{"movement.cpp",
                                                           "swimming.cpp",
                                                           "stealth.cpp",
                                                           "climbing.cpp",
                                                           "weapon_in_hand.cpp",
                                                           "EngineTimeProvider",
                                                           "BodyTime",
                                                           "CameraBrainUpdateSystem",
                                                           "PreventInteractSystem",
                                                           "TouchScreenToInteractSystem",
                                                           "InteractWithBlockageSystem",
                                                           "InteractWithDropContainerSystem",
                                                           "InteractWithNoiseSourceSystem",
                                                           "InteractWithDoorSystem",
                                                           "OpenBlueprintSystem",
                                                           "InstantiateSystem",
                                                           "CameraCenteringTimerResetSystem",
                                                           "CameraCenteringTimerSystem",
                                                           "RotationFieldOfViewSystem",
                                                           "ParentSystem",
                                                           "FirstPersonSystem",
                                                           "PlayerMoveNoiseSystem",
                                                           "VelocityCleanupSystem",
                                                           "NoiseCountdownSystem",
                                                           "RemoveParentSystem",
                                                           "WasAttackedNoiseSystem",
                                                           "ShotNoiseSystem",
                                                           "OnNoiseEmitsNoiseSystem",
                                                           "DestroyInputSystem",
                                                           "PlayerDeathSystem"};

PlayerYard::PlayerYard(const std::function<void(Container&)>& bindMore,
                       const std::vector<std::string_view>& moreSystems) {
    engine.scenes.LoadAsync("../../src/player/yard"); // relative to the shipped scenes, as this one is not shipped
    // The load is asynchronous, so a few frames pass before the container is filled and started.
    Step(3);

    Container& c = *container;
    BindContexts(c, contexts);
    c.Bind<Clock>().FromInstance(engine.clock);
    c.Bind<FrameLoop>().FromInstance(engine.loop);
    c.Bind<Resources>().FromInstance(engine.resources);
    c.Bind<Scenes>().FromInstance(engine.scenes);
    c.Bind<Physics>().FromInstance(engine.physics);
    Tables::Bind<IPlayerGameParameters>(c);
    Tables::Bind<ISwimmingSettingsBase>(c);
    Tables::Bind<IClimbingSettingsBase>(c);
    Tables::Bind<ICameraBase>(c);
    Tables::Bind<IRigSettingsBase>(c);
    Tables::Bind<INoiseSettingsBase>(c);
    Tables::Bind<IPrefabsBase>(c);
    Tables::Bind<IObjectBase>(c);
    Tables::Bind<IObjectsSettingBase>(c);
    Tables::Bind<IStationsSettingBase>(c);
    Tables::Bind<IImprovementBase>(c);
    Tables::Bind<IWeaponBase>(c);
    Tables::Bind<IDefaultInGameSettingsBase>(c);
    Tables::Bind<IPlayerSoundBase>(c);
    Tables::Bind<IFootstepSoundBase>(c);
    Tables::Bind<ISoundBase>(c);
    c.Bind<SignalBus>().AsSingle();
    c.Bind<IObjectLocalizer, FakeTitles>().AsSingle();
    c.BindInterfacesTo<InMemoryPlayerPrefsManager>().AsSingle();
    BindService(c, "InGameSettingsService").AsSingle().InitOrder(-100);
    // Bound under its own type as well as its interfaces, and as a single instance, so a test can
    // resolve YardHud and set the stick that the movement services read.
    c.BindInterfacesAndSelfTo<YardHud>().AsSingle();
    c.BindInterfacesTo<YardSounds>().AsSingle();
    c.BindInterfacesAndSelfTo<HeardAudio>().AsSingle();
    c.BindInterfacesTo<YardModules>().AsSingle();
    c.BindInterfacesAndSelfTo<YardEquipment>().AsSingle();
    c.BindInterfacesTo<GameObjectFactory>().AsSingle();
    c.BindInterfacesTo<YardSpawner>().AsSingle();
    c.BindInterfacesTo<YardLettingGo>().AsSingle();
    c.BindInterfacesTo<LinkedEntityRepository>().AsSingle();
    BindService(c, "WorldLoudness").AsSingle();
    BindService(c, "SoundFxHelper").AsTransient();
    c.BindInterfacesTo<RayCastProvider>().AsSingle();
    BindServices(c, {"PlayerCameraHolder", "PlayerMoveService", "ClimbService", "NoiseService", "ItemHandler",
                     "ItemInHandHandler", "ItemRecoilHandler"});
    // Runs before the systems are installed and the container starts, so the services that
    // additional systems need are there in time. An empty function is skipped, because calling it
    // would throw.
    if (bindMore) bindMore(c);

    // A copy, since the static list is shared by every yard in the process. The names from the
    // caller follow those of the player.
    std::vector<std::string_view> systems = SystemsOfPlayer;
    systems.insert(systems.end(), moreSystems.begin(), moreSystems.end());
    GameEcsSystems::Install(c, systems);
    // Carries out the look commands that ActionExtensionsLook creates. Without it, Place would
    // move the player but not turn them.
    c.BindInterfacesAndSelfTo<YardLook>().AsSingle();
    c.Bind<Contexts>().FromInstance(contexts);
    // The event types arrive only as template arguments, and each of them becomes one more ISystem
    // in the container.
    EachEventSystems([&]<class TEvents>() { c.Bind<ISystem, TEvents>().AsSingle(); });
    BindDestroyedCleaners(c, contexts);
    c.Bind<CustomFeature, GameFeature>().AsSingle();
    c.BindInterfacesAndSelfTo<Bootstrap>().AsSingle();
    // Nothing may be bound after this point. The frame that follows runs the systems once before
    // there is a player.
    c.Start(engine.clock, engine.loop);
    Step();

    // The player lives in the game context; this pointer is what Place, Hold and Position work
    // with.
    player = &GameExtensions::CreatePlayer(contexts.game(), UidGenerator::Next(), c.Resolve<IPlayerGameParameters>());
    GameExtensions::CreateCamera(contexts.game());
    GameExtensions::CreateVirtualCamera(contexts.game());
    // Gives the systems time to equip the new player and cameras before the test begins.
    Step(5);
}

// The body of a destructor runs before the members are destroyed, so the container is disposed
// while the engine and the contexts that it refers to still exist.
PlayerYard::~PlayerYard() { container->Dispose(); }

// Writes the position to the component and hands it to PlaceNow as well, so that the entity and
// its body agree. The turn is about the vertical axis and replaces the old view direction,
// including any pitch, so the camera looks level afterwards. It takes effect in the frames at the
// end, when YardLook handles the command.
void PlayerYard::Place(const Vector3& position, float turn) {
    player->ReplacePosition(position);
    PlaceNow(*player, position);
    ActionExtensionsLook(Quaternion::Euler(0, turn, 0));
    Step(3);
}

// Sets the focus first and then sends the input, as the systems look at both in the same frame.
// The thing is passed on by its uid, so it must have one.
void PlayerYard::Use(GameEntity& thing, InteractType type) {
    contexts.game().ReplaceInteractInfo(InteractInfo{type, std::make_shared<UsableInteractParameters>(thing.uid())});
    contexts.input().CreateEntity().isInteract(true);
    Step();
}

// Creates the item in the inventory context and puts its uid in the player's hands. Within the
// next four frames the systems create the visible entity under the same uid, which is how the
// result is found.
GameEntity& PlayerYard::Hold(EObjectType type) {
    ContainerItemEntity& item = contexts.containerItem().CreateEntity();
    item.AddUid(UidGenerator::Next());
    item.AddObjectType(type);
    auto& weapons = container->Resolve<IWeaponBase>();
    // Things that the weapon table does not list get no weapon component, so other items can be
    // held too.
    if (weapons.Has(type)) item.AddWeapon(weapons.Get(type));
    player->ReplaceItemInHands(item.uid());
    Step(4);
    return *contexts.game().GetEntityWithUid(item.uid());
}

// Turns the scene object named Ladder, which the yard must contain, into a ladder entity. The
// centre of its bounds lies 2.75 above the origin of the object.
GameEntity& PlayerYard::Ladder() {
    SceneObject& object = *engine.scenes.FindObject("Ladder");
    GameEntity& ladder = GameExtensions::CreateLadder(contexts.game(), Uid{0});
    ladder.AddTransform(object.GetTransform());
    ladder.AddBounds({object.GetTransform().Position() + Vector3{0, 2.75f, 0}, {0.6f, 2.75f, 0.15f}});
    return ladder;
}

// Does nothing unless the environment variable PICTURES names a folder, so ordinary test runs
// never create a display.
void PlayerYard::Picture(const std::string& name, std::optional<Vector3> from) {
    const char* folder = std::getenv("PICTURES");
    if (!folder) return;
    Transform& eye = Eye().GetTransform();
    Vector3 position = eye.Position(), middle = Position() + Vector3{0, 1, 0};
    Quaternion rotation = eye.Rotation();
    // The offset is along the axes of the world and does not turn with the player. With the player
    // at the origin and an offset of {0, 2, -3}, the eye stands at {0, 3, -3} and looks along {0,
    // -2, 3}, straight at the middle {0, 1, 0}.
    if (from) eye.Place(middle + *from, Quaternion::LookRotation(-*from));
    // Created for the first picture and kept for later ones. The display is made last, so its
    // presence means that the other two exist.
    if (!display_) {
        art_.emplace(engine.resources);
        daylight_.emplace(engine.resources);
        display_.emplace(*art_, DisplayOptions{.width = 640, .height = 360, .window = false});
    }
    Clearing clearing;
    auto picture = TakePicture(engine, art_->palette, *daylight_, &clearing);
    display_->Draw(picture, {}, clearing);
    display_->SavePng(std::filesystem::path(folder) / (name + ".png"));
    // Puts the camera back, so that taking a picture does not influence the rest of the test.
    eye.Place(position, rotation);
}
