// For tests: the player in the scene `yard.json`, with the real rules of movement and the real body.
//
//     yard.container->Resolve<YardHud>().stick = {0, 1};
//     yard.Seconds(1);
//     EXPECT_NEAR(yard.Position().z, 4, 0.1f);
//
// With PICTURES=folder, `Picture("running")` saves what the player's camera sees.
#pragma once

#include "camera/world_picture.h"
#include "combat/hands.h"
#include "combat/rig_settings.h"
#include "combat/weapon_modules.h"
#include "engine/audio/heard_audio.h"
#include "engine/audio/sound_player.h"
#include "engine/container/named_services.h"
#include "engine/display/display.h"
#include "engine/ecs/events.h"
#include "engine/engine.h"
#include "engine/scene/camera.h"
#include "interaction/interact_parameters.h"
#include "items/game_object_factory.h"
#include "items/object_settings.h"
#include "items/upkeep_settings.h"
#include "model/action.h"
#include "model/components/weapon_vo.h"
#include "model/contexts.h"
#include "model/events/game.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/noise_vo.h"
#include "model/records/weapon_vo.h"
#include "model/screen/player_controls.h"
#include "model/systems/engine_time_provider.h"
#include "model/systems/linked_entity_repository.h"
#include "model/systems/uid_generator.h"
#include "model/tables/tables.h"
#include "player/equipment_models.h"
#include "player/motion.h"
#include "player/player_entity.h"
#include "player/player_services.h"
#include "player/player_settings.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"
#include "world/in_game_settings.h"
#include "world/linkable.h"
#include "world/presentation.h"
#include "world/ray_cast_provider.h"
#include "world/sound_settings.h"
#include "world/spawn_service.h"

/// A HUD without a canvas, which the test controls.
struct YardHud final : Implements<IMoveController, ISwimController, IStealthModeController> {
    Vector2 stick;
    float swim = 0;
    int jumpsCompleted = 0;
    bool sneaks = false, maySneak = true;

    Vector2 Velocity() const override { return stick; }
    void OnJumpComplete() override { jumpsCompleted++; }
    void Reset() override {}
    float VerticalSwimVelocity() const override { return swim; }
    void SetStealthMode(bool stealthMode) override { sneaks = stealthMode; }
    void SetStealthButtonState(bool enable) override { maySneak = enable; }
};

struct YardSounds final : Implements<IVzAudioSettings> {
    bool MusicEnabled() const override { return false; }
    void MusicEnabled(bool) override {}
    bool SoundFxEnabled() const override { return true; }
    void SoundFxEnabled(bool) override {}
};

struct YardModules final : Implements<IWeaponsWorkbenchStageService> {
    void EnableStage() override {}
    void DisableStage() override {}
    void RotateWeapon(const Vector2&) override {}
    void ResetWeaponRotation() override {}
    void ShowInWeaponsWorkbench(Uid, std::optional<EWeaponModuleType>) override {}
    void ShowInGame(Uid) override {}
};

struct YardEquipment final : Implements<IEquipmentHandler> {
    std::vector<Ref<EquipmentModel>> models;
    void SetModels(std::vector<Ref<EquipmentModel>> all) override {
        models = std::move(all);
        for (auto& model : models) model->GetObject().SetActive(false);
    }
    void EnableModel(EObjectType type) override { Show(type, true); }
    void DisableModel(EObjectType type) override { Show(type, false); }
    void Show(EObjectType type, bool show) {
        for (auto& model : models)
            if (model->objectType == type) model->GetObject().SetActive(show);
    }
};

struct YardLettingGo final : Implements<ILettingGoService> {
    void LetGo() override {}
};

/// Creates views by template name, without pools.
struct YardSpawner final : Implements<ISpawnService<GameEntity, ILinkable>> {
    Container& container = Need();
    IPrefabsBase& prefabs = Need();
    IObjectBase& objects = Need();
    ILinkable* Spawn(GameEntity& entity) override {
        auto& name = entity.hasPrefab()      ? prefabs.Get(entity.prefab())
                     : entity.hasEnemyType() ? prefabs.Get(NameOf(entity.enemyType()))
                                             : objects.Get(entity.objectType());
        return container
            .InstantiateTemplate(name.name, {.position = entity.hasPosition() ? entity.position() : Vector3()})
            .Get<ILinkable>();
    }
};

/// Turns body and camera according to the look commands, always at once. The game itself uses `PlayerLookSystem`.
struct YardLook final : ILateSystem {
    ActionContext& action_ = Need();
    Group<ActionEntity> looks = action_.GetGroup(ActionMatcher::PlayerLook());
    InputContext& input = Need();
    GameContext& game = Need();
    IPlayerCameraHolder& camera = Need();

    void Late() override {
        for (ActionEntity* look : looks) {
            input.ReplaceRotation(look->playerLook().Rotation);
            look->isDestroyed(true);
        }
        GameEntity* player = game.playerEntity();
        if (!player || !input.hasRotation() || !camera.Follow()) return;
        Vector3 angles = input.rotation().EulerAngles();
        Quaternion turn = Quaternion::Euler(0, angles.y, 0);
        Silently(player->rotation()) = turn;
        EachListener<IRotationListener>(*player, GameComponentsLookup::RotationListener,
                                        [&](auto& listener) { listener.OnRotation(*player, turn); });
        camera.Follow()->LocalEulerAngles({angles.x, 0, 0});
    }
};

struct PlayerYard {
    static constexpr float Frame = 1 / 30.f;

    /// Other systems need more services, which `bindMore` has to bind.
    explicit PlayerYard(const std::function<void(Container&)>& bindMore = {},
                        const std::vector<std::string_view>& moreSystems = {});
    ~PlayerYard();

    void Step(int frames = 1) {
        while (frames-- > 0) engine.Step(Frame);
    }
    void Seconds(float seconds) { Step(RoundToInt(seconds / Frame)); }
    /// Drags a finger over the screen, by that many pixels to the right and up.
    void Drag(Vector2 pixels) { contexts.input().CreateEntity().AddRotateVelocity({pixels.x, -pixels.y}); }
    void Jump() { contexts.input().isJump(true); }
    void Place(const Vector3& position, float turn = 0);
    /// Presses the use button with this thing in focus.
    void Use(GameEntity& thing, InteractType type);
    /// Takes an item in hand, as the rules of equipment would. Returns its entity in the world.
    GameEntity& Hold(EObjectType type);
    GameEntity& Ladder();
    /// The visible surface is 20 cm below the ground. The player starts to swim when the water is up to their hips.
    void FillPool() { contexts.game().CreateEntity().AddWater(Bounds::FromMinMax({-14, -3, 6}, {-6, -1.05f, 16})); }
    Vector3 Position() const { return player->position(); }
    Camera& Eye() { return *container->Resolve<IPlayerCameraHolder>().GetCamera(); }

    /// Saves what the player sees, or the view from a position relative to the player.
    void Picture(const std::string& name, std::optional<Vector3> from = {});

    Contexts contexts;
    UidGenerator uids;
    Engine engine;
    std::shared_ptr<Container> container = std::make_shared<Container>("yard");
    GameEntity* player = nullptr;

private:
    void ActionExtensionsLook(const Quaternion& rotation) { contexts.action().CreateEntity().AddPlayerLook(rotation); }

    std::optional<Art> art_;
    std::optional<Daylight> daylight_;
    std::optional<Display> display_;
};
