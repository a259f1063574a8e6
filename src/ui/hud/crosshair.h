// The crosshair: where a shot goes, and how well the player aims.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/tween/tween.h"
#include "model/events/game.h"
#include "model/game.h"
#include "model/screen/hud_panels.h"
#include "ui/framework/linkable_ui_view.h"

class InteractLinkableCrosshair final : public ListeningUiView<GameEntity>,
                                        public IItemInHandsListener,
                                        public IItemInHandsRemovedListener,
                                        public IGamePositionListener,
                                        public ICrosshairStateListener {
public:
    /// 0: spread wide, 1: on the point.
    float Aim() const { return aim_; }
    void Aim(float aim);
    CanvasGroup& HitIndicatorGroup() const { return *hitIndicatorGroup; }

    void OnItemInHands(GameEntity&, Uid) override { ShowCrosshair(); }
    void OnItemInHandsRemoved(GameEntity&) override { HideCrosshair(); }
    /// `position` is in pixels from the middle of the screen.
    void OnPosition(GameEntity& entity, Vector3 position) override;
    void OnCrosshairState(GameEntity& crosshair, ECrosshairState state) override;
    void Reset() override { HideCrosshair(); }
    DERIVED_FIELDS(InteractLinkableCrosshair, LinkableUiView, (DefaultCrosshairIcon, Required()),
                   (WeaponRecoil, Required()), (spread, Required()), wideSpread, tightSpread,
                   (hitIndicatorGroup, Required()), idleColor, focusedColor, colorByState)

protected:
    /// Listens to the crosshair and to the player, whatever `entity` is.
    void Listen(GameEntity& entity) override;

private:
    void ShowCrosshair();
    void HideCrosshair();

    Ref<SceneObject> DefaultCrosshairIcon, WeaponRecoil; // the second is only shown with guns
    Ref<::RectTransform> spread;                         // holds the marks at its edges
    float wideSpread = 90, tightSpread = 30;
    Ref<CanvasGroup> hitIndicatorGroup;
    Color idleColor, focusedColor;
    std::vector<Ref<Image>> colorByState;

    Needed<GameContext> game_{this};
    float aim_ = 0;
};

/// Makes the crosshair pulse, kick with each shot and flash with each hit.
class WeaponCrosshairHandler final : public Implements<IWeaponCrosshairHandler>,
                                     public Object,
                                     public ITargetListener,
                                     public ITargetRemovedListener {
public:
    explicit WeaponCrosshairHandler(GameContext& game) : game_(game) {}
    void Initialize(InteractLinkableCrosshair& crosshair) override;
    void OnShoot() override;
    void OnHit() override;
    void OnTarget(GameEntity& player, Uid target) override;
    void OnTargetRemoved(GameEntity& player) override;

private:
    Tween AimTo(float aim, float seconds);
    /// Narrows the crosshair on a target and widens it without one. Then lets it pulse.
    void Turn(bool hasTarget);
    void Pulse();

    GameContext& game_;
    InteractLinkableCrosshair* crosshair_ = nullptr;
    bool hasTarget_ = false;
    Tween aimTween_, shootIndicatorTween_;
    Subscription listening_;
};
