// What makes a noise, and which noise an enemy hears.

#include "enemies/noises.h"

#include "building/furniture_view.h"
#include "engine/container/named_services.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/signals/signal_bus.h"
#include "interaction/interact_system.h"
#include "model/action.h"
#include "model/components/noise.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/noise.h"
#include "model/records/noise_vo.h"
#include "model/signals/prompts.h"
#include "model/systems/command_system.h"
#include "model/systems/uid_generator.h"
#include "world/bodies_rest.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"
#include "world/scene_views.h"

namespace {

// Keeps no list of its own. A noise is an entity with a Noise component, so adding or removing
// that component starts or ends it, and the systems below react to the change.
class NoiseService final : public Implements<INoiseService> {
public:
    GameEntity* GetNoiseInRange(const Vector3& listener, float radius) override;
    void CreateNoise(const Vector3& position, ENoiseType type) override;
    void CreateNoiseOnSource(GameEntity& entity) override;
    void DestroyAllNoise() override;

private:
    GameContext& game_ = Need();
    INoiseSettingsBase& settings_ = Need();
    // Leaves out entities already marked as destroyed, so that they can no longer be heard.
    Group<GameEntity> noises_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::Noise()).NoneOf(GameMatcher::Destroyed()));
};
REGISTER_MATCH_SERVICE(NoiseService)

GameEntity* NoiseService::GetNoiseInRange(const Vector3& listener, float radius) {
    GameEntity* quietest = nullptr;
    float smallest = 0;
    for (GameEntity* entity : noises_) {
        float reach = entity->noise().Radius();
        // The noise's radius and the listener's are added, and touching is enough. With radii of 5
        // and 3, a noise 8 away gives 64 > 64, which is false, so it is heard. Both sides are
        // squared, so no root is needed.
        if ((GameEntityExtensions::GetPosition(*entity) - listener).SqrMagnitude() >
            (reach + radius) * (reach + radius))
            continue;
        // On equal radii the noise met first stays.
        if (quietest && reach >= smallest) continue;
        quietest = entity;
        smallest = reach;
    }
    return quietest;
}

// Gives the noise an entity of its own, without a NoiseSource, which is how
// OnNoiseEmitsNoiseSystem later knows to destroy it. If there is no location, it gets no owner.
void NoiseService::CreateNoise(const Vector3& position, ENoiseType type) {
    Noise noise(settings_.GetNoise(type));
    GameEntity& entity = game_.CreateEntity();
    entity.ReplacePosition(position);
    entity.AddNoise(noise);
    if (const GameEntity* location = game_.locationEntity()) entity.AddOwner(location->uid());
}

// A source that is already noisy gets a fresh noise from the settings in place of the old one.
void NoiseService::CreateNoiseOnSource(GameEntity& entity) {
    if (entity.hasNoiseSource()) entity.ReplaceNoise(Noise(settings_.GetNoise(entity.noiseSource().Type)));
}

// Removes just the component. What becomes of the entity is left to OnNoiseEmitsNoiseSystem.
void NoiseService::DestroyAllNoise() {
    for (GameEntity* entity : noises_) entity->RemoveNoise();
}

/// A player who moves can be heard, except while sneaking.
struct PlayerMoveNoiseSystem final : IntervalExecuteSystem {
    // The player is looked at once per interval, so moving and stopping between two checks makes
    // no noise.
    PlayerMoveNoiseSystem() : IntervalExecuteSystem(0.6f) {}

    // Any speed above zero makes the same noise, and a player without a velocity counts as
    // standing still.
    void UpdateInterval() override {
        GameEntity* player = game_.playerEntity();
        if (player && !player->isStealthMode() && player->hasVelocity() && player->velocity().SqrMagnitude() > 0)
            noises_.CreateNoise(GameEntityExtensions::GetPosition(*player), ENoiseType::PlayerRun);
    }

    GameContext& game_ = Need();
    INoiseService& noises_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerMoveNoiseSystem)

struct NoiseCountdownSystem final : IExecuteSystem {
    void Execute() override {
        for (GameEntity* entity : noises_) {
            // Changes a copy and puts it back through ReplaceNoise, so that the change goes
            // through the entity. A noise whose time comes to exactly 0 ends.
            Noise noise = entity->noise();
            noise.SubtractTime(time_.DeltaTime());
            if (noise.RemainedTimeS > 0) entity->ReplaceNoise(noise);
            else entity->RemoveNoise();
        }
    }

    GameContext& game_ = Need();
    Group<GameEntity> noises_ = game_.GetGroup(GameMatcher::Noise());
    IBodyTime& time_ = Need();
};
REGISTER_GAME_SYSTEM(NoiseCountdownSystem)

/// The noise of a hit is where the player is, no matter who was hit.
struct WasAttackedNoiseSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Interacted().Added(); }
    // The flag is checked again because it may have been cleared since the trigger collected the
    // entity. Other things carry it too, such as a noise source that was just switched, and they
    // must not sound like a hit.
    bool Filter(const GameEntity& entity) const override {
        return entity.isInteracted() && (entity.isAi() || entity.isPlayer()) && !entity.isDestroyed();
    }
    // Makes one noise for each entity hit, all at the same place. Without a player there is no
    // place, and so no noise.
    void Execute(std::span<GameEntity* const> hit) override {
        GameEntity* player = game_.playerEntity();
        if (!player) return;
        Vector3 position = GameEntityExtensions::GetPosition(*player);
        for (GameEntity* entity : hit)
            noises_.CreateNoise(position,
                                entity->isPlayer() ? ENoiseType::PlayerWasAttacked : ENoiseType::ZombieWasAttacked);
    }

    GameContext& game_ = Need();
    INoiseService& noises_ = Need();
};
REGISTER_GAME_SYSTEM(WasAttackedNoiseSystem)

struct ShotNoiseSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::PlayerShot().Added(); }
    // The entities are ignored, so all shots collected for one run make a single noise.
    void Execute(std::span<GameEntity* const>) override {
        if (GameEntity* player = game_.playerEntity())
            noises_.CreateNoise(GameEntityExtensions::GetPosition(*player), ENoiseType::GunShot);
    }

    GameContext& game_ = Need();
    INoiseService& noises_ = Need();
};
REGISTER_GAME_SYSTEM(ShotNoiseSystem)

/// Marks what makes a noise, so that views can show it. Entities created for a single noise are destroyed with it.
struct OnNoiseEmitsNoiseSystem final : AEachReactiveSystem<GameEntity> {
    // Both changes matter: an added noise sets the mark, and a removed one clears it and may end
    // the entity.
    Trigger GetTrigger() const override { return GameMatcher::Noise().AddedOrRemoved(); }
    bool Filter(const GameEntity& entity) const override { return entity.Exists() && !entity.isDestroyed(); }
    void ExecuteOne(GameEntity& entity) override {
        entity.isEmitsNoise(entity.hasNoise());
        // The NoiseSource component makes the difference: a source stays, silent, and can be
        // switched on again.
        if (!entity.hasNoise() && !entity.hasNoiseSource()) entity.isDestroyed(true);
    }
};
REGISTER_GAME_SYSTEM(OnNoiseEmitsNoiseSystem)

/// Sets up the noise sources of a location. They are silent until the player switches them on.
struct ConfigureNoiseSourcesOnLocationSystem final : ASceneObjectsSystem {
    void InitializeLocation() override {
        for (NoiseSourceView* view : Present(location_.Value()->NoiseSources())) {
            GameEntity& source = game_.CreateEntity();
            // The command to switch a source carries just this uid, and the source is looked up by
            // it.
            source.AddUid(UidGenerator::Next());
            source.AddOwner(Location());
            // Stores the type alone. The Noise itself is added by CreateNoiseOnSource when the
            // source is switched on.
            source.AddNoiseSource(view->noiseType);
            source.isUsable(true);
            Link(source, *view);
        }
    }

    IGameLocationViewHolder& location_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureNoiseSourcesOnLocationSystem)

struct InteractWithNoiseSourceSystem final : AInteractWithObjectSystem {
    bool IsOfKind(const GameEntity& object) const override { return object.hasNoiseSource(); }
    // Only records the wish. InteractedWithNoiseSourceSystem carries it out.
    void Command(ActionEntity& action, Uid object) override { action.AddInteractedWithNoiseSource(object); }
};
REGISTER_GAME_SYSTEM(InteractWithNoiseSourceSystem)

/// Switches a noise source on or off, such as a radio or a car.
struct InteractedWithNoiseSourceSystem final : ACommandSystem<ActionMatcher::InteractedWithNoiseSource> {
    void CarryOut(ActionEntity& command) override {
        GameEntity* source = game_.GetEntityWithUid(command.interactedWithNoiseSource().SourceUid);
        // The source may be gone by the time the command is carried out.
        if (!source) return;
        source->isInteracted(true); // a quest may wait for it
        // Having a Noise is the state of the switch. A source whose noise ran out by itself is
        // therefore switched on by the next use, not off. Switching off ends here, without the
        // message.
        if (source->hasNoise()) return source->RemoveNoise();
        noises_.CreateNoiseOnSource(*source);
        bus_.Fire(SignalInfoMessage{"The dead can hear it too"});
    }

    GameContext& game_ = Need();
    INoiseService& noises_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(InteractedWithNoiseSourceSystem)

} // namespace
