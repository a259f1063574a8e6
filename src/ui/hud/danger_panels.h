// Views of what threatens the player: hits, being knocked down, and the enemy in view. Also noise, and the progress of
// a search.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/data/curves.h"
#include "engine/tween/tween.h"
#include "engine/windows/window.h"
#include "items/object_localizer.h"
#include "model/events/game.h"
#include "model/game.h"
#include "ui/hud/vital_panels.h"
#include "world/camera_holders.h"
#include "world/tutorial_info.h"

/// Points to where a hit came from, and follows when the player turns.
class DamageDirectionView final : public UiView, public IAfterFrameHook {
public:
    Ref<Image> image;
    float hideDelayTime = 0.6f, hideTime = 0.6f;
    bool IsVisible() const { return fading_.IsRunning(); }
    void Invoke();
    void AfterFrame() override;
    DERIVED_FIELDS(DamageDirectionView, UiView, (image, Part()), hideDelayTime, hideTime)

private:
    /// The direction in which the player looks, in degrees.
    float Look() const;

    Needed<IPlayerCameraHolder> camera_{this};
    Tween fading_;
    float look_ = 0;
};
class DamageDirectionCollection final : public UiListCollection<DamageDirectionView> {};
class DamageView final : public UiView {
public:
    Ref<Image> fullScreenDamage;
    Curve fullScreenAlpha; // by the player's health, 0 to 1
    float fullScreenPulseAlpha = 0.15f, fullScreenPulseTime = 0.4f, fullScreenRollbackTime = 0.6f;
    Ref<DamageDirectionCollection> damageDirectionCollection;
    void SetHealth(float percent);
    void AddTakeDamage(float angleZ);
    DERIVED_FIELDS(DamageView, UiView, (fullScreenDamage, Part()), fullScreenAlpha, fullScreenPulseAlpha,
                   fullScreenPulseTime, fullScreenRollbackTime, (damageDirectionCollection, Part()))

private:
    Tween pulse_;
};

/// The player taps this button to get up after being knocked down. It pulses to ask for repeated taps, and shows how
/// much life is left.
class KnockedView final : public UiView, public IActiveMaxHealthListener {
public:
    Ref<CanvasGroup> canvas;
    Ref<Button> secondBreathButton;
    Ref<Image> imageProgress, imageLife;
    Ref<::RectTransform> beating;
    void SetDown(bool isDown);
    void OnActiveMaxHealth(AttributeEntity& player, float value) override;
    DERIVED_FIELDS(KnockedView, UiView, (canvas, Near()), (secondBreathButton, Part()), (imageProgress, Part()),
                   (imageLife, Part()), (beating, Part()))

private:
    Tween beat_;
};

/// Name and health of the enemy in view. They stay for a second after the player looks away.
class EnemyParametersView final : public ListeningUiView<GameEntity>,
                                  public ITargetListener,
                                  public ITargetRemovedListener,
                                  public IAttributeHealthListener,
                                  public IFakeDeadRemovedListener {
public:
    Ref<SceneObject> Root;
    Ref<Text> TextEnemyName;
    Ref<HudIndicatorViewWithInfo> HealthIndicator;
    void Reset() override { Root->SetActive(false); }
    /// Forgets the last target, after a window has covered the view.
    void LookAnew();
    void OnTarget(GameEntity& entity, Uid uid) override;
    void OnTargetRemoved(GameEntity& entity) override;
    void OnHealth(AttributeEntity& entity, float) override { Draw(entity); }
    void OnFakeDeadRemoved(GameEntity& entity) override;
    DERIVED_FIELDS(EnemyParametersView, LinkableUiView, (Root, Required()), (TextEnemyName, Part()),
                   (HealthIndicator, Part()))

protected:
    void Listen(GameEntity& player) override;
    void Unlisten(GameEntity& player) override;

private:
    void SetName(const GameEntity& target);
    void Draw(const AttributeEntity& target);
    void RemoveLater();
    void Remove();

    Needed<GameContext> game_{this};
    Needed<AttributeContext> attribute_{this};
    Needed<IObjectLocalizer> names_{this};
    Uid target_;
    Subscriptions targetChanges_;
    Tween removal_;
};

/// The time that is left for the search of a container.
class InspectionView final : public ListeningUiView<GameEntity>,
                             public IBeingInspectedListener,
                             public IBeingInspectedRemovedListener,
                             public IGameCountdownListener {
public:
    Ref<SceneObject> ViewRoot;
    Ref<Image> ProgressBar;
    Ref<Text> TextTimer;
    void Reset() override { ViewRoot->SetActive(false); }
    void OnBeingInspected(GameEntity&) override { ViewRoot->SetActive(true); }
    void OnBeingInspectedRemoved(GameEntity&) override { ViewRoot->SetActive(false); }
    void OnCountdown(GameEntity& entity, float currentTimeS) override;
    DERIVED_FIELDS(InspectionView, LinkableUiView, (ViewRoot, Required()), (ProgressBar, Part()), (TextTimer, Part()))

protected:
    void Listen(GameEntity& entity) override;
};

/// A row that shows how loud the player is. When the value reaches 1, enemies come to look.
class NoiseIndicatorView final : public UiView {
public:
    struct NoiseThreshold {
        float Value = 0;
        ::Color Color;
        FIELDS(NoiseThreshold, Value, Color)
    };
    struct NoiseElement {
        Ref<::Image> Image;
        std::vector<NoiseThreshold> Thresholds; // the first one that is not exceeded gives the colour
        FIELDS(NoiseElement, Image, Thresholds)
    };
    Ref<SceneObject> Root;
    std::vector<NoiseElement> noiseElements;
    void SetNoiseLevel(float noise);
    DERIVED_FIELDS(NoiseIndicatorView, UiView, (Root, Required()), noiseElements)
};
class NoiseIndicatorViewController final
    : public Extends<UiController<NoiseIndicatorView>, IInitializable, ITutorialRelatedObject> {
public:
    void Initialize() override { View().SetNoiseLevel(0); }
    void SetNoiseLevel(float noise, float appearSeekerNoise) { View().SetNoiseLevel(noise / appearSeekerNoise); }
    void HandleStartTutorial() override { View().Root->SetActive(false); }
    void HandleCompleteTutorial() override { View().Root->SetActive(true); }
};
