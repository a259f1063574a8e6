// How the player dies, gets up again and is revived.

#include "enemies/ai_respawn_service.h"
#include "enemies/noises.h"
#include "engine/canvas/graphics.h"
#include "engine/container/named_services.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "engine/windows/windows_controller.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/environment.h"
#include "model/game_ecs_systems.h"
#include "model/screen/player_controls.h"
#include "model/signal.h"
#include "model/systems/action_commands.h"
#include "model/systems/command_system.h"
#include "model/systems/location_initialize_system.h"
#include "model/travel.h"
#include "places/location_service.h"
#include "places/marked_places.h"
#include "player/motion.h"
#include "player/player_services.h"
#include "player/player_settings.h"
#include "train/locomotive_service.h"
#include "train/use_handler.h"
#include "vitals/buff_services.h"
#include "waves/waves_settings.h"
#include "world/dolly_path.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"
#include "world/scene_views.h"

// Declared outside the unnamed namespace, because inside it the name would mean a different type.
struct GameEndedWindow;

namespace {

// --- where the player appears ---

class PlayerRespawnPointService final : public Implements<IPlayerRespawnPointService> {
public:
    void MovePlayerToDefaultRespawnPoint() override;
    void MovePlayerToClosestRespawnPoint() override;
    void SetPlayerPosition(const Vector3& position) override;

private:
    /// Returns the places of the location, then that of the train. The train does not count if the location has no
    /// railway.
    std::vector<GameEntity*> Places() const {
        // Two passes put the train behind the places of the location, whatever order the group
        // has. The default point therefore comes from the train only when the location has no
        // place.
        std::vector<GameEntity*> places;
        for (GameEntity* place : places_)
            if (!place->isLocomotive()) places.push_back(place);
        // A train without a dolly path component counts as present. One that has the component
        // with an empty path does not.
        for (GameEntity* place : places_)
            if (place->isLocomotive() && (!place->hasDollyPath() || place->dollyPath())) places.push_back(place);
        return places;
    }

    // Must stay above places_, whose initialiser uses it.
    GameContext& game_ = Need();
    Group<GameEntity> places_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::PlayerRespawnPoints()).NoneOf(GameMatcher::Destroyed()));
};
REGISTER_MATCH_SERVICE(PlayerRespawnPointService)

void PlayerRespawnPointService::MovePlayerToDefaultRespawnPoint() {
    // The loop ends in its first round, so just the first place is considered. If that place has
    // no points, the player stays put and an error is logged.
    for (GameEntity* place : Places()) {
        auto& points = place->playerRespawnPoints();
        if (points.empty()) Log::Error("[PlayerRespawnPointService] Spawn points count is 0");
        else SetPlayerPosition(points.front());
        return;
    }
    Log::Error("[PlayerRespawnPointService] No spawn point entities");
}

void PlayerRespawnPointService::MovePlayerToClosestRespawnPoint() {
    GameEntity* player = game_.playerEntity();
    if (!player) return;
    Vector3 position = GameEntityExtensions::GetPosition(*player);
    // Stays empty until a first point is seen, so no made-up starting distance is needed. The
    // comparison is strict: of two points at the same distance the earlier one wins, which also
    // puts the location before the train.
    std::optional<Vector3> closest;
    for (GameEntity* place : Places())
        for (const Vector3& point : place->playerRespawnPoints())
            if (!closest || (point - position).SqrMagnitude() < (*closest - position).SqrMagnitude()) closest = point;
    if (closest) SetPlayerPosition(*closest);
    else Log::Error("[PlayerRespawnPointService] No spawn point entities");
}

void PlayerRespawnPointService::SetPlayerPosition(const Vector3& position) {
    GameEntity* player = game_.playerEntity();
    if (!player) return;
    player->ReplacePosition(position);
    PlaceNow(*player, position);
}

// --- getting up again ---

class PlayerSecondBreathService final : public Implements<IPlayerSecondBreathService> {
public:
    int ClicksOnButton() const override { return clicks_; }
    // The argument is the new total and not an increment. With a threshold of 6, the totals 1 to 5
    // are just stored and 6 gets the player up. Nothing here sets the count back, so a new round
    // begins when a caller passes a low number again.
    void ClicksOnButton(int clicks) override;

private:
    void ActivateSecondBreath();

    GameContext& game_ = Need();
    AttributeContext& attribute_ = Need();
    IChangeHealthBuffFactory& buffFactory_ = Need();
    IApplyOrRemoveBuffService& buffs_ = Need();
    ISecondBreathSettingsBase& settings_ = Need();
    int clicks_ = 0;
};
REGISTER_MATCH_SERVICE(PlayerSecondBreathService)

void PlayerSecondBreathService::ClicksOnButton(int clicks) {
    clicks_ = clicks;
    if (clicks_ >= settings_.SecondBreathSettings().clicksNumberToActivate) ActivateSecondBreath();
}

void PlayerSecondBreathService::ActivateSecondBreath() {
    GameEntity* player = game_.playerEntity();
    // Health and stamina live on a separate entity that shares the player's uid. Without it
    // nothing happens, and the player stays down.
    AttributeEntity* attributes = player ? attribute_.GetEntityWithUid(player->uid()) : nullptr;
    if (!attributes) return;
    player->isPlayerKnocked(false);

    Uid uid = player->uid();
    auto& buff = settings_.HealthInvulnerabilityBuff();
    // The function that builds the buff refers to local variables, so it has to be called before
    // this method returns.
    buffs_.TryApplyBuff(uid, buff.buffName, [&] {
        auto model = buffFactory_.Create(uid, buff.buffName, buff.multiplierToStopHealthChanges, buff.duration, {});
        model->Sprite = Sprite::Of("shield");
        model->Reason = "Back on your feet: for a moment nothing can hurt you";
        return model;
    });

    // Fills up to the active maximum and leaves that maximum as it is. A player whose active
    // maximum has sunk to 40 gets up with 40, whereas a revival restores the permanent maximum
    // too.
    attributes->ReplaceHealth(attributes->activeMaxHealth());
    attributes->ReplaceStamina(attributes->activeMaxStamina());
}

// --- revival ---

/// Revives the player in full health at the nearest place, and removes all enemies.
class AReviveService : public Implements<IGameReviveService> {
public:
    // Fixes the order of the steps for all kinds of revival. Derived classes fill in ResetWorld
    // and, if enemies are to return, BringEnemiesBack.
    void Revive() final;

protected:
    virtual void ResetWorld() = 0;
    // Does nothing by default, so after a revival that does not override it the enemies stay
    // removed.
    virtual void BringEnemiesBack() {}

    GameContext& game_ = Need();
    IAiRespawnService* enemies_ = Need(); // null if there are no enemies

private:
    void ResetPlayer();

    AttributeContext& attribute_ = Need();
    IPlayerRespawnPointService& respawnPoints_ = Need();
    IWindowsController& windows_ = Need();
    ActionContext& action_ = Need();
    ILocationViewHolder& location_ = Need();
};

/// Turns the view towards the location, as the player may have looked anywhere before.
static void LookIntoPlace(ActionContext& action, const ILocationViewHolder& location) {
    Ref<ILocationView> view = location.Value();
    if (!view) return;
    // Takes the rotation of the first view in the list, whichever point the player was put at.
    // With no views the camera keeps its direction.
    if (auto points = Present(view->PlayerRespawnPointViews()); !points.empty())
        ActionExtensions::CreatePlayerLook(action, points.front()->GetTransform().Rotation());
}

void AReviveService::Revive() {
    ResetWorld();
    ResetPlayer();
    // The nearest point is measured from where the player died, so nothing before this may move
    // them.
    respawnPoints_.MovePlayerToClosestRespawnPoint();
    // Has to come before BringEnemiesBack, or the enemies that have just returned would be removed
    // as well.
    if (enemies_) enemies_->DestroyAll();
    BringEnemiesBack();
    ActionExtensions::ResetCameraParameters(action_);
    LookIntoPlace(action_, location_);
    windows_.Reset();
}

/// Makes views draw the stamina bar again.
static void TellMaxStaminaAgain(AttributeEntity& player) {
    // The value stays the same. It is the replacement itself that counts as a change.
    player.ReplacePermanentMaxStamina(player.permanentMaxStamina());
}

// Restores the attributes and then clears the death flag. Without an attribute entity it returns
// early, and the player remains dead.
void AReviveService::ResetPlayer() {
    GameEntity* player = game_.playerEntity();
    AttributeEntity* attributes = player ? attribute_.GetEntityWithUid(player->uid()) : nullptr;
    if (!attributes) return;
    AttributeEntity& a = *attributes;
    // The active maximum can be near 0 after a death while knocked down. If it stayed there,
    // PlayerDeathSystem would kill the player at the next change of health during a knockdown.
    a.ReplaceActiveMaxHealth(a.permanentMaxHealth());
    a.ReplaceHealth(a.permanentMaxHealth());
    a.ReplaceActiveMaxThirst(a.permanentMaxThirst());
    a.ReplaceThirst(a.permanentMaxThirst());
    a.ReplaceActiveMaxHunger(a.permanentMaxHunger());
    a.ReplaceHunger(a.permanentMaxHunger());
    // Oxygen and stamina are filled to their active maximum, which is not raised here, unlike that
    // of the other attributes.
    a.ReplaceOxygen(a.activeMaxOxygen());
    a.ReplaceStamina(a.activeMaxStamina());
    TellMaxStaminaAgain(a);
    a.ReplaceVitality(a.permanentMaxVitality());
    a.ReplaceActiveMaxVitality(a.permanentMaxVitality());
    a.ReplaceStrength(a.permanentMaxStrength());
    a.ReplaceActiveMaxStrength(a.permanentMaxStrength());
    // PlayerDeathSystem ignores a dead player, so this also makes the next death possible. It
    // stops the count in ReviveDeadSystem too.
    player->isPlayerDead(false);
}

struct GameReviveService final : AReviveService {
    void ResetWorld() override {
        for (GameEntity* usable : usables_) usable->useHandle()->Reset(*usable);
        noises_.DestroyAllNoise();
    }
    // Runs after all enemies were destroyed, so the respawn starts from an empty place. The
    // pointer needs its own check, as Revive calls this method even without enemies.
    void BringEnemiesBack() override {
        if (enemies_) enemies_->RespawnEnemies();
    }

    INoiseService& noises_ = Need();
    // Built from game_ of the base class, which is ready by now because bases are initialised
    // before members.
    Group<GameEntity> usables_ = game_.GetGroup(GameMatcher::UseHandle());
};
REGISTER_SERVICE(GameReviveService)

/// Also repairs the train, and ends everything that the player was doing: a player who lost the train may still be
/// aiming.
struct WaveReviveService final : AReviveService {
    void ResetWorld() override {
        lettingGo_.LetGo();
        GameEntity& train = *game_.locomotiveEntity();
        // The first wave decides the health of the repaired train, however many waves have passed.
        // Maximum and health get the same value, so the train is whole.
        float health = waves_.GetFirstWave().trainMaxHealth;
        train.ReplacePermanentMaxHealth(health);
        train.ReplaceHealth(health);
        train.isDead(false);
    }

    ILettingGoService& lettingGo_ = Need();
    IWavesSettingsBase& waves_ = Need();
};
REGISTER_SERVICE(WaveReviveService)

// --- systems ---

bool IsZero(float value) { return std::abs(value) < 0.01f; }

/// A knocked-down player dies when the active maximum of their health is 0, any other player when health is 0.
struct PlayerDeathSystem final : AReactiveSystemWithPool<AttributeEntity> {
    // Both values are watched, because which of them decides depends on whether the player is
    // knocked down.
    Trigger GetTrigger() const override {
        return AttributeMatcher::ActiveMaxHealth().Added() | AttributeMatcher::Health().Added();
    }
    bool Filter(const AttributeEntity& entity) const override {
        // The two components are added one after the other, so one may still be absent. A player
        // who is already dead is left out, which keeps a death from being handled twice.
        if (!entity.isPlayer() || entity.isDestroyed() || !entity.hasHealth() || !entity.hasActiveMaxHealth() ||
            game_.isPlayerDead())
            return false;
        // With health 0 and an active maximum of 50, a knocked-down player lives on, while one on
        // their feet dies.
        return IsZero(game_.isPlayerKnocked() ? entity.activeMaxHealth() : entity.health());
    }
    void Execute(std::span<AttributeEntity* const>) override {
        GameEntity* player = game_.playerEntity();
        if (!player) return;
        // The flags drive the other systems: clearing this one hides the knocked-down panel, and
        // setting the next one opens the end window and starts the wait for the revival.
        player->isPlayerKnocked(false);
        player->isPlayerDead(true);
        lettingGo_.LetGo();
    }

    GameContext& game_ = Need();
    ILettingGoService& lettingGo_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerDeathSystem)

struct PlayerTakeDamageSystem final : AReactiveSystemWithPool<AttributeEntity> {
    Trigger GetTrigger() const override {
        // The permanent maximum is required because Execute divides by it.
        return AttributeMatcher::Health().Added().If(AttributeMatcher::Player(),
                                                     AttributeMatcher::PermanentMaxHealth());
    }
    void Execute(std::span<AttributeEntity* const> players) override {
        // The share is taken of the permanent maximum, so a lowered active maximum still shows as
        // damage: 40 of a permanent 100 gives 0.4, even if 40 is all the player can have now.
        controller_.SetHealth(players.front()->health() / players.front()->permanentMaxHealth());
    }

    IDamageViewController& controller_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerTakeDamageSystem)

struct PlayerKnockedViewControllerSystem final : AReactiveSystemWithPool<GameEntity> {
    // One system handles both directions and reads from the flag which of them took place.
    Trigger GetTrigger() const override { return GameMatcher::PlayerKnocked().AddedOrRemoved(); }
    void Execute(std::span<GameEntity* const> players) override {
        bool isKnocked = players.front()->isPlayerKnocked();
        controller_.SetPanelActive(isKnocked);
        // Needed on going down alone: a player who gets up has already let go.
        if (isKnocked) lettingGo_.LetGo();
    }

    ILettingGoService& lettingGo_ = Need();
    IKnockedViewController& controller_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerKnockedViewControllerSystem)

struct GameEndedWindowSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::PlayerDead().Added(); }
    void Execute(std::span<GameEntity* const>) override { OpenWindow<GameEndedWindow>(bus_, EWindowLayer::Local); }

    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(GameEndedWindowSystem)

/// Revives the player some seconds after their death. After a death on a trip, this waits until the train has arrived.
struct ReviveDeadSystem final : IExecuteSystem {
    void Execute() override {
        // Any frame in which the player is alive sets the time back to 0, so the count starts anew
        // with each death.
        secondsDead_ = game_.isPlayerDead() ? secondsDead_ + time_.DeltaTime() : 0;
        // The time keeps growing while no location is loaded. After a long trip the revival
        // therefore comes in the first frame with a loaded location, without 4 more seconds.
        if (secondsDead_ < 4 || !location_.IsLocationLoaded()) return;
        // The player may still be dead in the next frame. Starting over keeps that frame from
        // asking for a second revival.
        secondsDead_ = 0;
        action_.CreateEntity().AddRevive(true);
    }

    ActionContext& action_ = Need();
    GameContext& game_ = Need();
    ILocationService& location_ = Need();
    ITimeProvider& time_ = Need();
    float secondsDead_ = 0;
};
REGISTER_GAME_SYSTEM(ReviveDeadSystem)

/// If the player closes the map outside the location without travelling, they and the train return to the start of the
/// location.
struct PlayerNotTravelMoveToSpawnPointSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::WorldMap().Removed().If(GameMatcher::Player()); }
    void Execute(std::span<GameEntity* const>) override {
        TravelEntity* traveler = travel_.travelerEntity();
        // A missing traveller counts as not travelling. A location that is not loaded counts as a
        // trip, since there is no start to return to.
        bool isOnTrip = (traveler && traveler->isTraveling()) || !location_.IsLocationLoaded();
        if (isOnTrip || locomotive_.IsInLocationBorder()) return;
        locomotive_.UpdateTrainViewFromHolder();
        // The default point is used and not the closest one, because the player is to go back to
        // the start wherever they left the train.
        respawnPoints_.MovePlayerToDefaultRespawnPoint();
        LookIntoPlace(action_, place_);
    }

    ActionContext& action_ = Need();
    TravelContext& travel_ = Need();
    ILocationViewHolder& place_ = Need();
    ILocationService& location_ = Need();
    ILocomotiveService& locomotive_ = Need();
    IPlayerRespawnPointService& respawnPoints_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerNotTravelMoveToSpawnPointSystem)

struct ReviveSystem final : ACommandSystem<ActionMatcher::Revive> {
    void CarryOut(ActionEntity&) override {
        service_.Revive();
        // Sent after the service has finished, so that listeners find the player already revived
        // and moved.
        signal_.CreateEntity().AddSignalRevive(true);
    }

    SignalContext& signal_ = Need();
    IGameReviveService& service_ = Need();
};
REGISTER_GAME_SYSTEM(ReviveSystem)

struct RespawnPlayerInitializeSystem final : ALocationInitializeSystem {
    void InitializeLocation() override {
        // A player who enters a location has no earlier position in it to measure from, hence the
        // default point.
        respawnPoints_.MovePlayerToDefaultRespawnPoint();
        LookIntoPlace(action_, location_);
    }

    ActionContext& action_ = Need();
    ILocationViewHolder& location_ = Need();
    IPlayerRespawnPointService& respawnPoints_ = Need();
};
REGISTER_GAME_SYSTEM(RespawnPlayerInitializeSystem)

} // namespace
