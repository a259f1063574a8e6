// Views of the player's vitals, level, coins and buffs.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/data/curves.h"
#include "engine/tween/tween.h"
#include "model/attribute.h"
#include "model/buff.h"
#include "model/events/attribute.h"
#include "model/events/buff.h"
#include "player/progress/experience_settings.h"
#include "services/analytics/analyticable.h"
#include "ui/framework/linkable_ui_view.h"

// --- indicators ---

/// A bar with its numbers: "42/100".
class HudIndicatorViewWithInfo final : public Component, public IFrameHook {
public:
    Ref<Image> ImageProgress;
    Ref<Text> TextValue;
    void SetValue(float value, float maximum);
    /// For values that change in small steps: the bar moves evenly.
    void GlideTo(float value, float maximum);
    static inline bool Instant = false; // lets tests read the value without waiting
    void Frame() override;
    DERIVED_FIELDS(HudIndicatorViewWithInfo, Component, (ImageProgress, Part()), (TextValue, Part()))

private:
    float shown_ = 0, goal_ = 0, maximum_ = 0;
};

/// Hidden while the value is high. Below the threshold it blinks, and the lower the value, the faster.
class HudIndicatorBlinkableView final : public Component {
public:
    Ref<::CanvasGroup> CanvasGroup;
    Curve BlinkCurve; // seconds to fade in or out, by the value as a share of its maximum
    float BlinkThreshold = 0.3f;
    void SetValue(float value, float maximum);
    DERIVED_FIELDS(HudIndicatorBlinkableView, Component, (CanvasGroup, Required()), BlinkCurve, BlinkThreshold)

private:
    Tween sequence_;
};

// --- sliders ---

/// One vital, such as health: its value and its current maximum, both as parts of the highest possible maximum.
class AAttributeSliderView : public ListeningUiView<AttributeEntity> {
public:
    Ref<Image> imageValue, imageActiveValue;
    Ref<Text> textCurrentValue;
    virtual void SetValues(float value, float activeValue, float permanentValue);
    void Reset() override {}
    DERIVED_FIELDS(AAttributeSliderView, LinkableUiView, (imageValue, Part()), (imageActiveValue, Part()),
                   (textCurrentValue, Part()))

protected:
    void Listen(AttributeEntity& entity) override;
    virtual void Draw(const AttributeEntity& entity) = 0;
};

/// Each vital has its own listener interfaces. This macro connects them to the slider.
#define VITAL_SLIDER(Vital, vital, IPermanentMaximumListener)                                                          \
    class Vital##SliderView : public AAttributeSliderView,                                                             \
                              public IAttribute##Vital##Listener,                                                      \
                              public IActiveMax##Vital##Listener,                                                      \
                              public IPermanentMaximumListener {                                                       \
    public:                                                                                                            \
        void On##Vital(AttributeEntity& entity, float) override { Draw(entity); }                                      \
        void OnActiveMax##Vital(AttributeEntity& entity, float) override { Draw(entity); }                             \
        void OnPermanentMax##Vital(AttributeEntity& entity, float) override { Draw(entity); }                          \
                                                                                                                       \
    protected:                                                                                                         \
        void Draw(const AttributeEntity& entity) override {                                                            \
            SetValues(entity.vital(), entity.activeMax##Vital(), entity.permanentMax##Vital());                        \
        }                                                                                                              \
    };
VITAL_SLIDER(Health, health, IAttributePermanentMaxHealthListener)
VITAL_SLIDER(Hunger, hunger, IPermanentMaxHungerListener)
VITAL_SLIDER(Stamina, stamina, IPermanentMaxStaminaListener)
VITAL_SLIDER(Thirst, thirst, IPermanentMaxThirstListener)
#undef VITAL_SLIDER

/// The current maximum of stamina. Players read "Stamina" here and in the descriptions of food and drink, and "Energy"
/// on the bar of the stamina that is left.
class EnergySliderView final : public StaminaSliderView {
public:
    void SetValues(float, float activeValue, float permanentValue) override {
        StaminaSliderView::SetValues(activeValue, activeValue, permanentValue);
    }
};

/// The health bar of the HUD. It also shows the maximum: "58 / 120".
class HealthHudSliderView final : public HealthSliderView {
public:
    void SetValues(float value, float activeValue, float permanentValue) override;
};

/// The vitals and the level in the equipment window.
class AttributesPanelView final : public UiView, public IAttributeLevelListener {
public:
    Ref<Text> textLevel;
    Ref<HealthSliderView> health;
    Ref<StaminaSliderView> stamina;
    Ref<EnergySliderView> energy;
    Ref<HungerSliderView> hunger;
    Ref<ThirstSliderView> thirst;
    void OnLevel(AttributeEntity&, int value) override;
    DERIVED_FIELDS(AttributesPanelView, UiView, (textLevel, Part()), (health, Part()), (stamina, Part()),
                   (energy, Part()), (hunger, Part()), (thirst, Part()))
};

// --- on the HUD ---

class VitalParametersView final : public ListeningUiView<AttributeEntity>,
                                  public IAttributeHealthListener,
                                  public IActiveMaxHealthListener,
                                  public IAttributeHungerListener,
                                  public IAttributeThirstListener,
                                  public IAttributeStaminaListener,
                                  public IActiveMaxStaminaListener {
public:
    Ref<HealthHudSliderView> health;
    Ref<Text> HealthReason; // what the player should do about low health
    Ref<HudIndicatorViewWithInfo> StaminaIndicator, EnergyIndicator;
    Ref<HudIndicatorBlinkableView> HungerIndicator, ThirstIndicator;
    Ref<Button> ButtonReason, ButtonHunger, ButtonThirst; // each opens a window that helps
    std::function<std::string()> Advice;                  // returns the text for `HealthReason`
    void Reset() override;
    void OnHealth(AttributeEntity&, float) override { Advise(); }
    void OnActiveMaxHealth(AttributeEntity&, float) override { Advise(); }
    void OnHunger(AttributeEntity& entity, float value) override;
    void OnThirst(AttributeEntity& entity, float value) override;
    void OnStamina(AttributeEntity& entity, float value) override;
    void OnActiveMaxStamina(AttributeEntity& entity, float value) override;
    DERIVED_FIELDS(VitalParametersView, LinkableUiView, (health, Part()), (HealthReason, Part()),
                   (StaminaIndicator, Part()), (EnergyIndicator, Part()), (HungerIndicator, Part()),
                   (ThirstIndicator, Part()), (ButtonReason, Part()), (ButtonHunger, Part()), (ButtonThirst, Part()))

protected:
    void Listen(AttributeEntity& entity) override { listening_ += entity.Listen(*this); }

private:
    void Advise();
};

class PlayerExperienceView final : public ListeningUiView<AttributeEntity>, public IExperienceListener {
public:
    Ref<Text> TextLevel;
    Ref<Image> ImageProgress;
    void Reset() override {}
    void OnExperience(AttributeEntity&, int value) override { SetExperience(value); }
    DERIVED_FIELDS(PlayerExperienceView, LinkableUiView, (TextLevel, Part()), (ImageProgress, Part()))

protected:
    void Listen(AttributeEntity& entity) override;

private:
    void SetExperience(int experience);
    Needed<IExperienceLevelBase> levels_{this};
};

/// Counts the number in `text` up or down to `value`. When it rises, the icon pulses.
void CountUp(Tween& counting, Text& text, Transform& icon, int value);

class CoinsView final : public Extends<ListeningUiView<AttributeEntity>, IAnalyticable>,
                        public IAttributeCoinsListener {
public:
    static inline bool Instant = false; // lets tests read the value without waiting
    Ref<Text> TextCoins;
    Ref<Image> ImageCoins;
    Ref<Button> ButtonAddCoins;
    void Reset() override {}
    void OnCoins(AttributeEntity&, int value) override { SetCoins(value); }
    std::vector<AnalyticControl> AnalyticControls() override { return {{ButtonAddCoins.Get(), "store_buy_coins"}}; }
    DERIVED_FIELDS(CoinsView, LinkableUiView, (TextCoins, Part()), (ImageCoins, Part()), (ButtonAddCoins, Part()))

protected:
    void Listen(AttributeEntity& entity) override;

private:
    void SetCoins(int value);
    Tween counting_;
};

// --- buffs ---

/// Blinks in the last quarter of its time.
class BuffElement final : public ListeningUiView<BuffEntity>,
                          public IBuffCountdownListener,
                          public IBuffCountdownRemovedListener {
public:
    Ref<Image> imageIcon;
    void SetIcon(std::shared_ptr<const Sprite> sprite) { imageIcon->Sprite(std::move(sprite)); }
    void Reset() override;
    void OnCountdown(BuffEntity& entity, float currentTimeS) override;
    void OnCountdownRemoved(BuffEntity&) override { StopBlinking(); }
    DERIVED_FIELDS(BuffElement, LinkableUiView, (imageIcon, Part()))

protected:
    void Listen(BuffEntity& entity) override;

private:
    void StopBlinking();
    Tween blink_;
};
class LinkableBuffsElements final : public UiLinkableMonoCollectionBase<BuffElement> {};
class BuffsView final : public UiView {
public:
    Ref<LinkableBuffsElements> Buffs;
    Ref<Text> Reasons; // reasons of the buffs that have one
    void Explain(const std::vector<std::string>& reasons);
    DERIVED_FIELDS(BuffsView, UiView, (Buffs, Part()), (Reasons, Part()))

private:
    Tween reading_;
};
