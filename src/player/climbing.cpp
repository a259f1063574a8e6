/*
 * Takes the player through a climb, from grabbing a ladder to standing above it.
 * InteractWithLadderSystem snaps the player to the ladder and adds OnLadder; then
 * PlayerClimbingFixedSystem moves them along it and CameraOnLadderSystem keeps them facing it.
 * Near the top ClimbingOn is set, which stops both the stepping and the use button while the
 * animation runs. Once that flag is removed, CompleteClimbSystem puts the player over the edge.
 * TowardsLadder stands apart: it bends a walking step towards the ladder on offer.
 */
#include "engine/container/named_services.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/scene/transform.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "model/game_ecs_systems.h"
#include "model/systems/action_commands.h"
#include "player/motion.h"
#include "player/player_services.h"
#include "player/player_settings.h"

// Turns a step towards the middle of the ladder but keeps its length, or returns it unchanged if a
// condition fails. With the ladder 2 m ahead and 0.3 m aside, a step of 0.1 m straight ahead stays
// 0.1 m long but now leads to the middle.
Vector3 TowardsLadder(GameContext& game, const GameEntity& player, const Vector3& step) {
    constexpr float AtIt = 0.35f, Body = 0.3f; // metres
    // Cosines of the greatest angles between the camera's direction and the step, or the way to the ladder.
    constexpr float Straight = 0.9f, InFront = 0.5f;
    GameEntity *ladder = game.GetEntityWithUid(OfferedThing(game)), *camera = game.cameraEntity();
    if (!ladder || !ladder->isLadder() || !ladder->hasBounds() || !camera || !camera->hasTransform()) return step;
    const Bounds& box = ladder->bounds();
    Vector3 ahead = camera->transform()->Forward().Flat().Normalized(), way = (box.center - player.position()).Flat();
    auto missesBy = [&](const Vector3& from) { // metres between the middle of the ladder and the line ahead
        Vector3 toMiddle = (box.center - from).Flat();
        // Taking away the part along the view leaves the sideways part: (0.3, 2) with the view
        // along (0, 1) gives 0.3.
        return (toMiddle - ahead * toMiddle.Dot(ahead)).Magnitude();
    };
    // The box lies along the world's axes, so the ladder's width may be in x or in z.
    float half = std::max(box.extents.x, box.extents.z);
    // One hit is enough. With a half width of 0.25, a miss of 0.3 m is too much for the camera's
    // line but within the 0.55 m allowed for the player's.
    bool looksAtIt = missesBy(camera->transform()->Position()) < half || missesBy(player.position()) < half + Body;
    bool isInFront = way.Dot(ahead) > way.Magnitude() * InFront; // otherwise the player walks past or away
    // A cosine of 0.9 is about 26 degrees. A zero step fails too, as 0 > 0 is false, and comes
    // back as it is.
    bool goesAhead = step.Dot(ahead) > step.Magnitude() * Straight;
    if (!looksAtIt || !isInFront || !goesAhead || way.Magnitude() < AtIt) return step;
    return way.Normalized() * step.Magnitude();
}

namespace {

class ClimbService final : public Implements<IClimbService> {
public:
    bool CanClimbOn(GameEntity& player, GameEntity& ladder) override;
    void StayOnLadder(GameEntity& climber, GameEntity& ladder) override;

private:
    IClimbingSettingsBase& settings_ = Need();
};
REGISTER_MATCH_SERVICE(ClimbService)

bool ClimbService::CanClimbOn(GameEntity& player, GameEntity& ladder) {
    // With the top at 5 m and a distance of 1.5 m, the climb over may begin above 3.5 m.
    return ladder.bounds().Max().y - player.position().y < settings_.Settings().distanceToTopUntilClimb;
}

// Puts the climber on the ladder's vertical axis and limits their height to the ladder. Whether
// OnLadder is present tells a climber from someone who is just grabbing the ladder.
void ClimbService::StayOnLadder(GameEntity& climber, GameEntity& ladder) {
    const Bounds& box = ladder.bounds();
    float top = box.Max().y;
    if (!climber.hasOnLadder())
        top -= settings_.Settings().distanceToTopUntilClimb + 0.05f; // lower, or the player would climb over at once
    // The maximum is taken last, so on a ladder too short for the lowered top the bottom wins.
    climber.ReplacePosition({box.center.x, std::max(std::min(climber.position().y, top), box.Min().y), box.center.z});
}

/// The use button lets go of the ladder, whatever else is within reach.
struct StopClimbingSystem final : AInteractSystem {
    bool Filter(const InputEntity& entity) const override { return entity.isInteract() && !entity.isDestroyed(); }
    bool TakePress() override {
        GameEntity* player = game_.playerEntity();
        // During the climb over the press is not taken, as the player would drop off halfway
        // through the animation.
        if (!player || !player->hasOnLadder() || player->isClimbingOn()) return false;
        player->RemoveOnLadder();
        return true;
    }
};
REGISTER_GAME_SYSTEM(StopClimbingSystem)

struct InteractWithLadderSystem final : AInteractSystem {
    bool TakePress() override {
        GameEntity *player = game_.playerEntity(), *ladder = ObjectInFocus();
        if (!player || player->hasOnLadder() || !ladder || !ladder->isLadder() || !ladder->hasBounds()) return false;
        // Must come before AddOnLadder, since StayOnLadder lowers the top only for those without
        // that component.
        service_.StayOnLadder(*player, *ladder);
        player->AddOnLadder(ladder->uid());
        return true;
    }

    IClimbService& service_ = Need();
};
REGISTER_GAME_SYSTEM(InteractWithLadderSystem)

struct ClimbAddedSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::OnLadder().Added().If(GameMatcher::Player()); }
    void Execute(std::span<GameEntity* const> players) override {
        ActionExtensions::ResetCameraParameters(action_);
        for (GameEntity* player : players) player->isStealthMode(false);
    }

    ActionContext& action_ = Need();
};
REGISTER_GAME_SYSTEM(ClimbAddedSystem)

/// On a ladder the player faces the ladder.
struct CameraOnLadderSystem final : ILateSystem {
    void Late() override {
        GameEntity* player = game_.playerEntity();
        if (!player || !player->hasOnLadder()) return;
        GameEntity* ladder = game_.GetEntityWithUid(player->onLadder().LadderUid);
        if (ladder && ladder->hasTransform() && ladder->transform())
            ActionExtensions::CreatePlayerLook(action_, ladder->transform()->Rotation());
    }

    GameContext& game_ = Need();
    ActionContext& action_ = Need();
};
REGISTER_GAME_SYSTEM(CameraOnLadderSystem)

struct PlayerClimbingFixedSystem final : IFixedSystem {
    void Fixed() override {
        GameEntity* player = MovablePlayer(game_);
        if (!player || !player->hasOnLadder() || player->isClimbingOn()) return;
        GameEntity* ladder = game_.GetEntityWithUid(player->onLadder().LadderUid);
        if (!ladder) return; // it was destroyed with its location

        float stick = input_.moveVelocity().z;
        // Beyond the dead zone the speed is constant: 0.2 stands still, while 0.4 and 1 climb
        // equally fast.
        int direction = stick > 0.3f ? 1 : stick < -0.3f ? -1 : 0;
        // A distance for this fixed step, not a speed: 2 m/s over 0.02 s gives 0.04 m.
        Vector3 step{0, settings_.Settings().climbingSpeed * direction * time_.FixedDeltaTime(), 0};
        Silently(player->velocity()) = step;
        MoveNow(*player, step);
        // Corrects the move just made. As OnLadder is set by now, the player may rise to the real
        // top, which lets CanClimbOn become true.
        service_.StayOnLadder(*player, *ladder);
        if (direction > 0 && service_.CanClimbOn(*player, *ladder)) player->isClimbingOn(true);
        // The limit above never puts the player below the bottom, so the height check passes once
        // they have reached it.
        if (direction < 0 && player->isCharacterGrounded() && player->position().y <= ladder->bounds().Min().y)
            player->RemoveOnLadder(); // the player walks on
        game_.isPlayerStartMove(true);
    }

    GameContext& game_ = Need();
    InputContext& input_ = Need();
    IClimbService& service_ = Need();
    IClimbingSettingsBase& settings_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerClimbingFixedSystem)

/// Moves the player over the edge at the end of the climb.
struct CompleteClimbSystem final : AReactiveSystemWithPool<GameEntity> {
    // The end of the animation removes the flag, so removal, not addition, is the moment to move
    // the player.
    Trigger GetTrigger() const override { return GameMatcher::ClimbingOn().Removed().If(GameMatcher::Player()); }
    void Execute(std::span<GameEntity* const> players) override {
        auto& settings = settings_.Settings();
        for (GameEntity* player : players) {
            // Flattened and normalized, so that looking up or down does not change how far the
            // player is moved.
            Vector3 forward = player->lookDirection().Flat();
            PlaceNow(*player, player->position() + forward.Normalized() * settings.climbForwardMotion +
                                  Vector3{0, settings.climbUpMotion, 0});
        }
    }

    IClimbingSettingsBase& settings_ = Need();
};
REGISTER_GAME_SYSTEM(CompleteClimbSystem)

struct InteractingLadderFilterSystem final : AInteractingFilterSystem {
    bool Offer(GameEntity& object) override {
        // Bounds are checked before marking, because grabbing the ladder needs them.
        return object.isLadder() && object.hasBounds() && Mark<UsableInteractParameters>(object, InteractType::Ladder);
    }
};
REGISTER_GAME_SYSTEM(InteractingLadderFilterSystem)

} // namespace
