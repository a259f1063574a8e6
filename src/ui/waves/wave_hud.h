// The HUD of the wave mode.
#pragma once

#include "model/events/wave.h"
#include "model/events/wave_action.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/vital_panels.h"

struct IObjectLocalizer;
struct IVzAudio;
struct IWavesSettingsBase;
struct IZombieSettingsBase;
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

// --- the train's health, and the time until a wave begins or ends ---

/// The train's health at the last check.
struct TrainHealth {
    float health = 0, maximum = 0;
    /// Whether the train has been hit since the last call.
    bool IsHit(const GameEntity& train);
};

class WaveInfoView final : public UiView {
public:
    Ref<Text> TextStatus, TextTimer, TextHealth;
    Ref<Image> ImageHealthFill;
    Color ColorPreparation, ColorWave, ColorHit;
    std::vector<Ref<Graphic>> ColorTargets;
    void ShowHealth(float health, float maximum);
    /// Lights up the train's health bar for a moment.
    void ShowHit();
    void ShowTimer(const std::string& status, float seconds, const Color& color);
    DERIVED_FIELDS(WaveInfoView, UiView, (TextStatus, Part()), (TextTimer, Part()), (TextHealth, Part()),
                   (ImageHealthFill, Part()), ColorPreparation, ColorWave, ColorHit, ColorTargets)

protected:
    void OnLinked() override { usual_ = ImageHealthFill->Color(); }

private:
    Color usual_;
    Tween hit_;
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
    TrainHealth shown_;
};

// --- short messages about the match ---

class WaveStatusView final : public UiView {
public:
    float TimeBeforeFade = 2, FadeTime = 1;
    Color ColorDefault, ColorImportant, ColorDanger;
    std::shared_ptr<const Sprite> SignOfTrain;
    Ref<Text> TextTempStatus, TextMeaning;
    void Show(const std::string& status, const std::string& meaning, Color color);
    using UiView::Show;
    DERIVED_FIELDS(WaveStatusView, UiView, TimeBeforeFade, FadeTime, ColorDefault, ColorImportant, ColorDanger,
                   SignOfTrain, (TextTempStatus, Part()), (TextMeaning, Part()))

protected:
    void OnLinked() override;

private:
    Tween fading_, meaningFading_;
};
class WaveStatusViewController final : public Extends<UiController<WaveStatusView>, IInitializable, IUiInitializable>,
                                       public Object,
                                       public IPlayingListener,
                                       public IWaveActiveListener,
                                       public IPreparationTimerListener,
                                       public ISpawnRewardListener,
                                       public IGameHealthListener {
public:
    void Initialize() override;
    void InitializeUi() override;
    void OnPlaying(WaveEntity&) override;
    void OnWaveActive(WaveEntity&) override;
    void OnPreparationTimer(WaveEntity&, float) override;
    void OnSpawnReward(WaveActionEntity&) override;
    void OnHealth(GameEntity& train, float health) override;

private:
    void TakeSignOfTrain();
    /// Shows a message, and no warning until the player has had time to read it.
    void Announce(const std::string& status, const std::string& meaning, Color color);
    /// The new weapon for beating the latest wave. Empty if there is none.
    std::string Weapon() const;
    /// Describes the enemies of the next wave.
    std::string Next() const;

    GameContext& game_ = Need();
    WaveContext& wave_ = Need();
    WaveActionContext& waveAction_ = Need();
    IZombieSettingsBase& enemies_ = Need();
    IWavesSettingsBase& waves_ = Need();
    const IObjectLocalizer& texts_ = Need();
    IVzAudio& audio_ = Need();
    const Clock& clock_ = Need();
    Subscriptions listening_;
    int number_ = 0;         // of the latest wave
    EObjectType weapon_{};   // the last reward
    bool wasFought_ = false; // until the wave's end has been announced
    TrainHealth train_;
    float quietUntil_ = 0;
    Tween unmarking_;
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
