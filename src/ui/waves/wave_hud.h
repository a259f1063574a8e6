// What the player sees while he holds the train against the waves.
#pragma once

#include "model/events/wave.h"
#include "model/events/wave_action.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/vital_panels.h"

class WaveActionContext;
class WaveContext;

// --- the buttons ---

class WavesInteractView final : public Extends<AInteractView, IVzUiSoundPlayable> {
public:
    Ref<InteractLinkableCrosshair> InteractCrosshair;
    Ref<TogglePersonButtonView> ButtonTogglePerson;
    Ref<Button> ButtonJump, ButtonInGameMenu;
    DERIVED_FIELDS(WavesInteractView, AInteractView, (InteractCrosshair, Near()), (ButtonTogglePerson, Near()),
                   (ButtonJump, Part()), (ButtonInGameMenu, Part(), UiSound()))
};
class WavesInteractViewController final
    : public Extends<UiController<WavesInteractView>, IInitializable, IUiInitializable> {
public:
    void Initialize() override;
    void InitializeUi() override;

private:
    GameContext& game_ = Need();
    InputContext& input_ = Need();
    SignalBus& signalBus_ = Need();
    IWeaponCrosshairHandler& weaponCrosshairHandler_ = Need();
    TouchpadViewController& touchpadViewController_ = Need();
    Subscriptions subscriptions_;
};

// --- the train's health, and how long until the wave comes or ends ---

class WaveInfoView final : public UiView {
public:
    Ref<Text> TextStatus, TextTimer, TextHealth;
    Ref<Image> ImageHealthFill;
    Color ColorPreparation, ColorWave;
    std::vector<Ref<Graphic>> ColorTargets;
    void ShowHealth(float health, float maximum);
    void ShowTimer(const std::string& status, float seconds, const Color& color);
    DERIVED_FIELDS(WaveInfoView, UiView, (TextStatus, Part()), (TextTimer, Part()), (TextHealth, Part()),
                   (ImageHealthFill, Part()), ColorPreparation, ColorWave, ColorTargets)
};
class WaveInfoViewController final : public Extends<UiController<WaveInfoView>, IUiInitializable>,
                                     public Object,
                                     public IGameHealthListener,
                                     public IPreparationTimerListener,
                                     public IWaveTimerListener {
public:
    void InitializeUi() override;
    void OnHealth(GameEntity& train, float health) override;
    void OnPreparationTimer(WaveEntity&, float secondsLeft) override;
    void OnWaveTimer(WaveEntity&, float secondsLeft) override;

private:
    GameContext& game_ = Need();
    WaveContext& wave_ = Need();
    Subscriptions listening_;
};

// --- what happens, in a few words ---

class WaveStatusView final : public UiView {
public:
    float TimeBeforeFade = 2, FadeTime = 1;
    Color ColorDefault, ColorImportant;
    Ref<Text> TextTempStatus;
    void Show(const std::string& status, Color color);
    using UiView::Show;
    DERIVED_FIELDS(WaveStatusView, UiView, TimeBeforeFade, FadeTime, ColorDefault, ColorImportant,
                   (TextTempStatus, Part()))

protected:
    void OnLinked() override;

private:
    Tween fading_;
};
class WaveStatusViewController final : public Extends<UiController<WaveStatusView>, IInitializable>,
                                       public Object,
                                       public IPlayingListener,
                                       public IWaveActiveListener,
                                       public ISpawnRewardListener {
public:
    void Initialize() override;
    void OnPlaying(WaveEntity&) override { View().Show("PROTECT THE TRAIN", View().ColorDefault); }
    void OnWaveActive(WaveEntity&) override { View().Show("NEW WAVE BEGIN", View().ColorDefault); }
    void OnSpawnReward(WaveActionEntity&) override { View().Show("REWARD SPAWNED", View().ColorImportant); }

private:
    WaveContext& wave_ = Need();
    WaveActionContext& waveActions_ = Need();
    Subscriptions listening_;
};

// --- the player's health ---

class WavesVitalParametersView final : public ListeningUiView<AttributeEntity>, public IAttributeHealthListener {
public:
    Ref<HealthHudSliderView> health;
    Ref<HudIndicatorBlinkableView> HealthIndicator;
    void Reset() override {}
    void OnHealth(AttributeEntity& entity, float value) override {
        HealthIndicator->SetValue(value, entity.permanentMaxHealth());
    }
    DERIVED_FIELDS(WavesVitalParametersView, LinkableUiView, (health, Near()), (HealthIndicator, Part()))

protected:
    void Listen(AttributeEntity& entity) override { listening_ += entity.Listen(*this); }
};
class WavesVitalParametersViewController final
    : public Extends<UiController<WavesVitalParametersView>, IUiInitializable> {
public:
    void InitializeUi() override;

private:
    AttributeContext& attribute_ = Need();
};
