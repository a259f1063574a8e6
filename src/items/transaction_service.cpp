/*
 * Turns what the player pays or gains into attribute action entities that carry a signed change;
 * no balance is written here directly. A payment in coins, fuel or points wraps the caller's
 * callback and the charge in one lambda. If the balance suffices, the lambda runs at once;
 * otherwise it is handed to a signal entity that offers the missing currency, and it runs when
 * that side calls it. Survival points also pass a limit service, which keeps its counters in the
 * player prefs and mirrors them into the attribute context.
 */
#include "items/transaction_service.h"

#include "engine/container/named_services.h"
#include "engine/files/player_prefs.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "items/container_service.h"
#include "items/object_settings.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/records/object_type.h"
#include "model/records/player_attribute_vo.h"
#include "model/records/reward_vo.h"
#include "model/records/virtual_balance_source.h"
#include "model/signal.h"
#include "model/signals/prompts.h"
#include "model/systems/match_mode_service.h"

// Serves only as a template argument of OpenWindow below, so the declaration is enough here.
struct ConfirmationWindow;

namespace {

// The counters are stored under these keys. Renaming one makes Initialize fall back to 0 for
// players who already have a stored value.
constexpr std::string_view GainKey = "survival_points_limit", ExtraKey = "survival_points_extra";

// Counts the gained points against the daily limit plus the extra limit. Both counters last until
// ResetLimit, and each change has to end in Store.
struct SurvivalPointsLimit final : Implements<ISurvivalPointsLimit, IInitializable> {
    void Initialize() override {
        gain_ = playerPrefs_.GetValue(GainKey, 0);
        extra_ = playerPrefs_.GetValue(ExtraKey, 0);
    }
    int PointsGain() const override { return gain_; }
    // Computed on each call, so a changed daily value counts at once; only the extra part is
    // stored.
    int TotalLimit() const override { return prices_.SurvivalPointsDailyLimit() + extra_; }
    int ExtraLimit() const override { return extra_; }
    void ResetLimit() override {
        gain_ = extra_ = 0;
        Store();
    }
    int GainSurvivalPoints(int points) override {
        if (matchMode_.CurrentMode() == EMatchMode::Waves)
            return 0; // the wave mode does not keep points, so they must not use up the daily limit
        // With a limit of 120 and 110 points gained, a request for 30 is granted 10. Negative
        // requests give 0. The inner max is needed because std::clamp requires an upper bound that
        // is not below the lower one.
        int granted = std::clamp(points, 0, std::max(TotalLimit() - gain_, 0)); // the limit may have been lowered today
        gain_ += granted;
        Store();
        return granted;
    }
    void AddExtraLimit(int points) override {
        extra_ += points;
        Store();
    }

    // Publishes the counters to the attribute context and saves them, so the shown and the stored
    // values stay in step.
    void Store() {
        attribute_.ReplaceSurvivalPointsLimit(gain_, TotalLimit(), extra_);
        playerPrefs_.SetValue(GainKey, gain_);
        playerPrefs_.SetValue(ExtraKey, extra_);
        playerPrefs_.Save();
    }

    AttributeContext& attribute_ = Need();
    IPlayerPrefsManager& playerPrefs_ = Need();
    ITransactionBase& prices_ = Need();
    IMatchModeService& matchMode_ = Need();
    int gain_ = 0, extra_ = 0;
};
REGISTER_SERVICE(SurvivalPointsLimit)

class TransactionService final : public Implements<ITransactionService> {
public:
    bool HasItemsForTransaction(const std::vector<ItemVo>& items) override;
    void TransactItems(const std::vector<ItemVo>& items, std::function<void()> action) override;
    void TransactCoinsByItems(const std::vector<ItemVo>& items, std::function<bool()> callback,
                              EIapSourceType source) override;
    void TransactCoins(int coins, std::function<bool()> callback, EIapSourceType source) override;
    void TransactAttributeMaxActive(const std::vector<PlayerAttributeVo>& attributes) override;
    void TransactFuel(int fuel, std::function<bool()> callback) override;
    int FuelAtHand() override;
    bool HasEnoughAttributes(const std::vector<PlayerAttributeVo>& attributes) override;
    int ConvertItemsToCoins(const std::vector<ItemVo>& items) override;
    void GainSurvivalPoints(int points, bool ignoreLimit, const std::string& source) override;
    void SpendSurvivalPoints(int points, std::function<bool()> callback, const std::string& source) override;
    void GainPerkPoints(int points) override;
    void SpendPerkPoints(int points, std::function<bool()> callback) override;
    void TransactCoinsAfterConfirmation(const std::string& message, int coins, std::function<void()> action,
                                        EIapSourceType source) override;

private:
    const AttributeEntity& Attributes() const;
    Uid Player() const;

    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    SignalContext& signal_ = Need();
    IContainerService& containers_ = Need();
    IObjectsSettingBase& objects_ = Need();
    ISurvivalPointsLimit& limit_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_MATCH_SERVICE(TransactionService)

bool TransactionService::HasItemsForTransaction(const std::vector<ItemVo>& items) {
    // Having exactly the requested count is enough. An empty list passes, so TransactItems then
    // runs its action at no cost.
    return std::ranges::all_of(
        items, [&](const ItemVo& item) { return containers_.GetCurrentPlayerCountByType(item.Type) >= item.Count; });
}

// The items are gone before the action runs, and the action has no result with which it could
// refuse. This differs from the callbacks below, which run before the charge.
void TransactionService::TransactItems(const std::vector<ItemVo>& items, std::function<void()> action) {
    if (!HasItemsForTransaction(items)) return;
    containers_.RemoveItemsFromPlayer(items, ItemFromContainerSource::Use);
    if (action) action();
}

int TransactionService::ConvertItemsToCoins(const std::vector<ItemVo>& items) {
    int coins = 0;
    // Three items worth 5 coins each and two worth 10 each give 35 coins.
    for (const ItemVo& item : items) coins += objects_.GetObject(item.Type).coinsEquivalentPerOne * item.Count;
    return coins;
}

void TransactionService::TransactCoinsByItems(const std::vector<ItemVo>& items, std::function<bool()> callback,
                                              EIapSourceType source) {
    TransactCoins(ConvertItemsToCoins(items), std::move(callback), source);
}

void TransactionService::TransactCoins(int coins, std::function<bool()> callback, EIapSourceType source) {
    // Captures by value, because the lambda may run long after this call has returned. A callback
    // that returns false stops the charge; without a callback the coins are simply taken. The int
    // argument is ignored, since the price is fixed at the time of the request.
    auto charge = [this, coins, callback = std::move(callback)](int) {
        if (callback && !callback()) return;
        attributeAction_.CreateEntity().AddChangeCoins({"Transaction", std::to_string(coins)}, Player(), -coins);
    };
    if (Attributes().coins() >= coins) charge(coins);
    else
        signal_.CreateEntity().AddSignalFrictionPurchase({.rewardType = ERewardType::Coins, .amount = coins}, charge,
                                                         source);
}

int TransactionService::FuelAtHand() {
    return Attributes().trainFuel() + containers_.GetCurrentPlayerCountByType(EObjectType::Gasoline);
}

// `poured` is the part of the price that comes from the cans. For a price of 10 with 7 in the tank
// and 5 in cans, 3 cans are used up and the tank changes by 3 - 10 = -7. If the tank alone
// suffices, `poured` is 0 and the cans stay untouched.
void TransactionService::TransactFuel(int fuel, std::function<bool()> callback) {
    auto charge = [this, fuel, callback = std::move(callback)](int poured) {
        if (callback && !callback()) return;
        if (poured > 0)
            containers_.RemoveItemsFromPlayer({{EObjectType::Gasoline, poured}}, ItemFromContainerSource::Use);
        attributeAction_.CreateEntity().AddChangeFuel(Player(), poured - fuel);
    };
    // After a purchase the whole price is charged to the tank. The wrapper drops the argument of
    // the purchase, which `charge` would otherwise take for the amount to pour from cans.
    if (FuelAtHand() >= fuel) charge(std::max(fuel - Attributes().trainFuel(), 0));
    else
        signal_.CreateEntity().AddSignalFrictionPurchase(
            {.rewardType = ERewardType::Gasoline, .amount = fuel}, [charge](int) { charge(0); },
            EIapSourceType::AfterIap);
}

void TransactionService::TransactCoinsAfterConfirmation(const std::string& message, int coins,
                                                        std::function<void()> action, EIapSourceType source) {
    // Neither the balance is checked nor anything charged until the player confirms. TransactCoins
    // then decides between charging and offering a purchase.
    auto confirm = [this, coins, action = std::move(action), source] {
        // Adapts the action to the bool callback. It cannot refuse the charge, and it must not be
        // empty, since it is called without a check.
        TransactCoins(
            coins,
            [action] {
                action();
                return true;
            },
            source);
    };
    bus_.Fire(SignalConfirmation{message, confirm, SignalConfirmation::Color::Green});
    OpenWindow<ConfirmationWindow>(bus_, EWindowLayer::Project);
}

// Compares prices with the active maximum of each value, not with its current level. An unknown
// type is logged and counts as not affordable.
bool TransactionService::HasEnoughAttributes(const std::vector<PlayerAttributeVo>& attributes) {
    return std::ranges::all_of(attributes, [&](const PlayerAttributeVo& attribute) {
        const AttributeEntity& player = Attributes();
        auto enough = [&](float have) { return have >= static_cast<float>(attribute.Value); };
        switch (attribute.Type) {
        case EPlayerAttribute::Health: return enough(player.activeMaxHealth());
        case EPlayerAttribute::Hunger: return enough(player.activeMaxHunger());
        case EPlayerAttribute::Thirst: return enough(player.activeMaxThirst());
        case EPlayerAttribute::Stamina: return enough(player.activeMaxStamina());
        case EPlayerAttribute::Vitality: return enough(player.activeMaxVitality());
        default: Log::Error("[TransactionService] Unknown attribute type {0}", attribute.Type); return false;
        }
    });
}

// Relies on the order of the enum: types after Stamina are rejected by the exception. A new type
// placed before Stamina needs its own case in the switch, because the default charges stamina.
void TransactionService::TransactAttributeMaxActive(const std::vector<PlayerAttributeVo>& attributes) {
    for (const PlayerAttributeVo& attribute : attributes) // checks all before anything is charged
        if (attribute.Type > EPlayerAttribute::Stamina)
            throw std::out_of_range(Format("[TransactionService] {0} cannot be used as a price", attribute.Type));
    // One unaffordable entry cancels the whole payment, so a price is never charged in part.
    if (!HasEnoughAttributes(attributes)) return;
    for (const PlayerAttributeVo& attribute : attributes) {
        AttributeActionEntity& change = attributeAction_.CreateEntity();
        auto delta = static_cast<float>(-attribute.Value);
        switch (attribute.Type) {
        case EPlayerAttribute::Health: change.AddChangeActiveMaxHealth(Player(), delta); break;
        case EPlayerAttribute::Hunger: change.AddChangeActiveMaxHunger(Player(), delta); break;
        case EPlayerAttribute::Thirst: change.AddChangeActiveMaxThirst(Player(), delta); break;
        default: change.AddChangeActiveMaxStamina(Player(), delta);
        }
    }
}

// The label records the requested points, while the player gets the granted ones: if 30 are
// requested and 10 are left, it says "30" and the change is 10. Points that ignore the limit do
// not use it up either.
void TransactionService::GainSurvivalPoints(int points, bool ignoreLimit, const std::string& source) {
    int granted = ignoreLimit ? points : limit_.GainSurvivalPoints(points);
    attributeAction_.CreateEntity().AddChangeSurvivalPoints({source, std::to_string(points)}, Player(), granted);
}

void TransactionService::SpendSurvivalPoints(int points, std::function<bool()> callback, const std::string& source) {
    // If points had to be bought for this, the exchange has already added them.
    auto charge = [this, points, callback = std::move(callback), source](int) {
        // A missing callback counts as a refusal here, unlike in TransactCoins. On refusal the
        // change is still requested, with a delta of 0.
        int delta = callback && callback() ? -points : 0;
        attributeAction_.CreateEntity().AddChangeSurvivalPoints({source, std::to_string(points)}, Player(), delta);
    };
    if (Attributes().survivalPoints() >= points) charge(0);
    else signal_.CreateEntity().AddSignalCoinsToSurvivalPointsConvert(points, charge);
}

void TransactionService::GainPerkPoints(int points) {
    attributeAction_.CreateEntity().AddChangePerkPoints(Player(), points);
}

void TransactionService::SpendPerkPoints(int points, std::function<bool()> callback) {
    auto charge = [this, points, callback = std::move(callback)](int) {
        // Follows the same rule as survival points: only a callback that returns true makes this
        // cost anything.
        attributeAction_.CreateEntity().AddChangePerkPoints(Player(), callback && callback() ? -points : 0);
    };
    if (Attributes().perkPoints() >= points) charge(0);
    else signal_.CreateEntity().AddSignalCoinsToPerkPointsConvert(points, charge);
}

// Looks the player up on each call, so a charge that runs later uses the player entity of that
// moment. Reading a balance before there is a player throws.
const AttributeEntity& TransactionService::Attributes() const {
    AttributeEntity* player = attribute_.playerEntity();
    if (!player) throw std::logic_error("[TransactionService] There is no player yet");
    return *player;
}

Uid TransactionService::Player() const { return Attributes().uid(); }

} // namespace
