// The player's survival points, and how many can still be earned today.
#pragma once

#include "engine/canvas/controls.h"
#include "model/attribute.h"
#include "model/events/attribute.h"
#include "ui/framework/linkable_ui_view.h"

/// Today's limit. Hidden until the player asks for it.
class SurvivalPointsLimitView final : public ListeningUiView<AttributeEntity>,
                                      public ISurvivalPointsLimitListener,
                                      public IAttributeCountdownListener {
public:
    Ref<SceneObject> Root;
    Ref<Text> TextBalance, TextPointsGain, TextLimit, TextResetLimitTime;
    Ref<Button> ButtonPlus, ButtonHideLimit;
    void OnSurvivalPointsLimit(AttributeEntity&, int pointsGain, int totalLimit, int extraLimit) override;
    void OnCountdown(AttributeEntity&, float currentTimeS) override;
    void Reset() override { Root->SetActive(false); }
    DERIVED_FIELDS(SurvivalPointsLimitView, LinkableUiView, (Root, Required()), (TextBalance, Part()),
                   (TextPointsGain, Part()), (TextLimit, Part()), (TextResetLimitTime, Part()), (ButtonPlus, Part()),
                   (ButtonHideLimit, Part()))

protected:
    void Listen(AttributeEntity& limit) override;
};

/// The player's survival points, on a button that shows the limit.
class ASurvivalPointsView : public ListeningUiView<AttributeEntity>, public ISurvivalPointsListener {
public:
    Ref<Text> TextCount;
    Ref<Button> ButtonShowLimit;
    void OnSurvivalPoints(AttributeEntity&, int value) override;
    void Reset() override {}
    DERIVED_FIELDS(ASurvivalPointsView, LinkableUiView, (TextCount, Near()), (ButtonShowLimit, Near()))

protected:
    void Listen(AttributeEntity& player) override;
};
class SmallSurvivalPointsView final : public ASurvivalPointsView {
public:
    Ref<SceneObject> Clock; // shown if the button opens the limit
    DERIVED_FIELDS(SmallSurvivalPointsView, ASurvivalPointsView, (Clock, Required()))
};
/// Also updates the number on the panel with the limit.
class SurvivalPointsView final : public ASurvivalPointsView {
public:
    void OnSurvivalPoints(AttributeEntity& player, int value) override;

private:
    Needed<SurvivalPointsLimitView> limit_{this};
};
