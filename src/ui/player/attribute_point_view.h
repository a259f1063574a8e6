// The attributes on which the player spends points.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/data/text.h"
#include "model/attribute.h"
#include "model/attribute_point.h"
#include "model/events/attribute_point.h"
#include "model/records/keys.h"
#include "ui/framework/linkable_ui_view.h"

struct IAttributePointSettingsBase;
struct ITransactionBase;

/// One attribute: its points, and a button that adds one. The button shows the benefit and the price.
class AttributeUpgradeButtonView final : public Component, public IFrameHook {
public:
    // Selects which attribute's upgrades `SetPoints` looks up. It is a plain value among the
    // fields, so each of the four buttons carries its own.
    EPlayerAttribute attribute{};
    Ref<Button> button;
    Ref<SceneObject> buttonActive; // shown while there are points to spend
    Ref<Text> textPoints, textGain, textPrice;
    Color colorTooFew; // for a price that the player cannot pay
    // Takes the attribute's new total, not the number of points added. It also sets the price that
    // `Frame` goes on showing.
    void SetPoints(int points);
    // Checked on every frame, because the player's survival points can change while the
    // attribute's total stays the same.
    void Frame() override;
    DERIVED_FIELDS(AttributeUpgradeButtonView, Component, attribute, (button, Near()), (buttonActive, Required()),
                   (textPoints, Part()), (textGain, Part()), (textPrice, Part()), colorTooFew)

private:
    Needed<IAttributePointSettingsBase> upgrades_{this};
    Needed<ITransactionBase> prices_{this};
    Needed<AttributeContext> purse_{this};
    // 0 stands both for a free point and for no further upgrade. `Frame` leaves the text alone in
    // either case.
    int price_ = 0; // in survival points
};

// Listens to one entity for five values. Four of them are totals, each passed on to the button of
// its attribute; the fifth, the points left to spend, switches all four buttons on or off
// together.
class AttributePointsView final : public ListeningUiView<AttributePointEntity>,
                                  public IAttributePointsListener,
                                  public IStrengthPointsListener,
                                  public IStaminaPointsListener,
                                  public IVitalityPointsListener,
                                  public IStealthPointsListener {
public:
    Ref<Text> textPointsLeft;
    Ref<AttributeUpgradeButtonView> strength, stamina, vitality, stealth;
    void OnAttributePoints(AttributePointEntity&, int value) override;
    void OnStrengthPoints(AttributePointEntity&, int value) override { strength->SetPoints(value); }
    void OnStaminaPoints(AttributePointEntity&, int value) override { stamina->SetPoints(value); }
    void OnVitalityPoints(AttributePointEntity&, int value) override { vitality->SetPoints(value); }
    void OnStealthPoints(AttributePointEntity&, int value) override { stealth->SetPoints(value); }
    // Nothing to clear: `Listen` overwrites the points left and all four totals.
    void Reset() override {}
    DERIVED_FIELDS(AttributePointsView, LinkableUiView, (textPointsLeft, Part()), (strength, Required()),
                   (stamina, Required()), (vitality, Required()), (stealth, Required()))

protected:
    // Subscribes and then calls each of the five handlers once, so the panel is filled before the
    // first change arrives. A newly added handler needs its own call there.
    void Listen(AttributePointEntity& player) override;
};
