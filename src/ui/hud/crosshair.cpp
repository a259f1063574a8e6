/*
 * Places and colours the crosshair and animates how wide it is. The view listens to the crosshair
 * entity for position and state, and to the player for the item in hands. The handler listens for
 * the player's target and runs tweens on the view's aim value, which the view turns into a size.
 * Initialize must come before the handler's other calls, because they use the view that it stores.
 */
#include "ui/hud/crosshair.h"

#include "engine/container/named_services.h"
#include "engine/tween/scene_tweens.h"
#include "model/components/standard.h"
#include "model/components/weapon_vo.h"
#include "model/records/crosshair_state.h"
#include "world/game_extensions.h"

REGISTER_COMPONENT(InteractLinkableCrosshair)
REGISTER_MATCH_SERVICE(WeaponCrosshairHandler)

void InteractLinkableCrosshair::Listen(GameEntity&) {
    if (GameEntity* crosshair = game_->crosshairEntity()) {
        listening_ += crosshair->Listen(*this);
        // Listeners report later changes, so values that are already set are applied here.
        if (crosshair->hasPosition()) OnPosition(*crosshair, crosshair->position());
        if (crosshair->hasCrosshairState()) OnCrosshairState(*crosshair, crosshair->crosshairState());
    }
    GameEntity& player = *game_->playerEntity();
    listening_ += player.Listen(*this);
    player.hasItemInHands() ? ShowCrosshair() : HideCrosshair();
}

void InteractLinkableCrosshair::Aim(float aim) {
    aim_ = aim;
    // With the default spreads, an aim of 0.2 gives 90 - 0.2 * 60 = 78, and an aim of 1 gives 30.
    float size = Lerp(wideSpread, tightSpread, aim);
    spread->Size({size, size});
}

void InteractLinkableCrosshair::OnPosition(GameEntity& entity, Vector3 position) {
    if (!entity.isCrosshair()) return; // this is the player's position in the world
    Transform& canvas = GetTransform().Rectangle()->GetCanvas()->GetTransform();
    GetTransform().Position(canvas.Position() + position);
}

void InteractLinkableCrosshair::OnCrosshairState(GameEntity&, ECrosshairState state) {
    for (auto& image : colorByState) image->Color(state == ECrosshairState::Focused ? focusedColor : idleColor);
}

void InteractLinkableCrosshair::ShowCrosshair() {
    const GameEntity* item = ThingInHands(*game_);
    // Hands can hold things that are not weapons. These get the bare icon, as empty hands do.
    if (!item || !item->hasWeapon()) return HideCrosshair();
    DefaultCrosshairIcon->SetActive(true);
    WeaponRecoil->SetActive(item->weapon().attackType == EWeaponAttackType::Range);
}

void InteractLinkableCrosshair::HideCrosshair() {
    DefaultCrosshairIcon->SetActive(true);
    WeaponRecoil->SetActive(false);
}

// --- animations ---

void WeaponCrosshairHandler::Initialize(InteractLinkableCrosshair& crosshair) {
    // A running tween holds the previous view, so it must end before the view is replaced.
    aimTween_.Kill();
    crosshair_ = &crosshair;
    GameEntity& player = *game_.playerEntity();
    listening_ = player.Listen(*this);
    if (player.hasTarget()) OnTarget(player, player.target().Uid);
    else Pulse();
}

Tween WeaponCrosshairHandler::AimTo(float aim, float seconds) {
    // The lambdas copy the pointer, so a tween keeps to the view it was made for.
    return ComponentTween(
        *crosshair_, [view = crosshair_] { return view->Aim(); },
        [view = crosshair_](float value) { view->Aim(value); }, aim, seconds);
}

void WeaponCrosshairHandler::OnTarget(GameEntity&, Uid) { Turn(true); }
void WeaponCrosshairHandler::OnTargetRemoved(GameEntity&) { Turn(false); }

void WeaponCrosshairHandler::Turn(bool hasTarget) {
    // Going from one target straight to another changes nothing here and does not restart the
    // animation.
    if (std::exchange(hasTarget_, hasTarget) == hasTarget) return;
    aimTween_.Kill();
    aimTween_ = AimTo(hasTarget ? 1 : 0.2f, 2).OnComplete([this] { Pulse(); });
}

void WeaponCrosshairHandler::Pulse() {
    aimTween_.Kill();
    // Swings between 0.6 and the resting aim, 1 with a target and 0.2 without. With the default
    // spreads that is 54 to 30, or 54 to 78. The resting aim is fixed when the sequence is built,
    // so Turn has to replace the sequence when the target changes.
    aimTween_ =
        SequenceOf(*crosshair_).Append(AimTo(0.6f, 2)).Append(AimTo(hasTarget_ ? 1 : 0.2f, 2)).Loops(Tween::Forever);
}

void WeaponCrosshairHandler::OnShoot() {
    aimTween_.Kill();
    AimTo(hasTarget_ ? 0.8f : 0, 0.15f).OnComplete([this] { Pulse(); });
}

void WeaponCrosshairHandler::OnHit() {
    CanvasGroup& mark = crosshair_->HitIndicatorGroup();
    // Ends the earlier flash, so that quick hits do not leave two sequences fading the same mark.
    shootIndicatorTween_.Kill();
    shootIndicatorTween_ = SequenceOf(mark).Append(FadeTo(mark, 1, 0.15f)).Append(FadeTo(mark, 0, 0.3f));
}
