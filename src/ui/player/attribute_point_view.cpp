/*
 * Fills the attribute panel and turns presses of its buttons into requests for a point. On
 * listening to the player's entity, the view sends the current values through the same handlers
 * that later changes use. Each attribute's button works out the price of its next point when its
 * total changes, and compares that price with the player's survival points on every frame.
 */
#include "ui/player/attribute_point_view.h"

#include "engine/container/named_services.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "items/transaction_service.h"
#include "model/attribute_point_action.h"
#include "player/progress/point_settings.h"

void AttributeUpgradeButtonView::SetPoints(int points) {
    textPoints->Value(Format("{0}", points));
    // An upgrade is found by the total it leads to: with 3 points, the record for 4 gives the gain
    // and the price. Null means that there is no further upgrade, which leaves the gain and the
    // price empty.
    const AttributeUpgrade* next = upgrades_->GetUpgradeNullable(attribute, points + 1);
    textGain->Value(next ? GainOf(attribute, *next) : "");
    // The settings give the price in coins. For example, 2 coins at 50 survival points per coin
    // make a price of 100.
    price_ = next ? next->coinsPrice * prices_->SurvivalPointsPerCoins() : 0;
    textPrice->Value(next && price_ == 0 ? "Free" : "");
    // Writes a price above 0 at once, so the text does not stay empty until the next frame.
    Frame();
}
void AttributeUpgradeButtonView::Frame() {
    const AttributeEntity* player = purse_ ? purse_->playerEntity() : nullptr;
    // A price of 0 returns here, so that "Free" or the empty text from `SetPoints` stays.
    if (!player || price_ == 0) return;
    int there = player->survivalPoints();
    // With 30 points and a price of 50 this shows 30/50 with the 30 coloured; from 50 points on it
    // shows just 50.
    textPrice->Value(there < price_ ? Format("<color={0}>{1}</color>/{2}", colorTooFew.ToHex(), there, price_)
                                    : Format("{0}", price_));
}

void AttributePointsView::Listen(AttributePointEntity& player) {
    listening_ += player.Listen(*this);
    OnAttributePoints(player, player.attributePoints());
    OnStrengthPoints(player, player.strengthPoints());
    OnStaminaPoints(player, player.staminaPoints());
    OnVitalityPoints(player, player.vitalityPoints());
    OnStealthPoints(player, player.stealthPoints());
}
void AttributePointsView::OnAttributePoints(AttributePointEntity&, int value) {
    textPointsLeft->Value(
        Format("You have <color=#F6CF00>{0}</color> attribute {1}", value, value == 1 ? "point" : "points"));
    // Depends on the attribute points left and not on the price, so a button can be pressed while
    // its price is shown as too high.
    for (auto* skill : {&strength, &stamina, &vitality, &stealth}) {
        (*skill)->button->Interactable(value > 0);
        (*skill)->buttonActive->SetActive(value > 0);
    }
}

namespace {

/// Only creates the request for a point. Other systems check the price and take the payment.
class AttributePointsViewController final : public Extends<UiController<AttributePointsView>, IUiInitializable> {
public:
    void InitializeUi() override {
        AttributePointsView& view = View();
        // The player's entity is dereferenced without a check, so it must exist before the UI is
        // initialized.
        view.Link(*attributePoint_.playerEntity());
        pressed_ += view.strength->button->onClick.Add(
            [this] { attributePointAction_.CreateEntity().isIncrementStrengthPoints(true); });
        pressed_ += view.stamina->button->onClick.Add(
            [this] { attributePointAction_.CreateEntity().isIncrementStaminaPoints(true); });
        pressed_ += view.vitality->button->onClick.Add(
            [this] { attributePointAction_.CreateEntity().isIncrementVitalityPoints(true); });
        pressed_ += view.stealth->button->onClick.Add(
            [this] { attributePointAction_.CreateEntity().isIncrementStealthPoints(true); });
    }

private:
    AttributePointContext& attributePoint_ = Need();
    AttributePointActionContext& attributePointAction_ = Need();
    Subscriptions pressed_;
};
REGISTER_UI(AttributePointsViewController)

} // namespace

REGISTER_COMPONENT(AttributeUpgradeButtonView)
REGISTER_COMPONENT(AttributePointsView)
