// Crafts for which the player buys the missing ingredients.
#include "crafting/craft_services.h"
#include "crafting/receipts.h"
#include "engine/audio/sound_player.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "items/container_actions.h"
#include "items/container_service.h"
#include "items/item_signals.h"
#include "items/object_settings.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/components/craft_request.h"
#include "model/components/reward_vo.h"
#include "model/components/virtual_balance_source.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/craft_station_action.h"
#include "model/game_ecs_systems.h"
#include "model/records/object_type.h"
#include "model/records/purchase_types.h"
#include "model/screen/item_windows.h"
#include "model/signal.h"
#include "model/signals/prompts.h"
#include "model/systems/command_system.h"
#include "model/systems/player_actions.h"

// Declared outside the anonymous namespace, because inside it the name would mean a different
// type, local to this file. A declaration is enough, as the type serves just as the template
// argument of OpenWindow.
struct FrictionlessCraftWindow;

namespace {

using M = SignalMatcher;

/// Players with too few coins for the craft have to buy more coins first.
struct FrictionlessCraftSystem final : ACommandSystem<CraftStationActionMatcher::FrictionlessCraft> {
    // Settles whether the player can pay, then hands over to the systems for
    // CompleteFrictionlessCraft. Nothing is crafted or charged here. With enough coins, or with
    // another source than Coins, `complete` runs at once. Otherwise it travels with the purchase
    // signal as a callback.
    void CarryOut(CraftStationActionEntity& command) override {
        auto& [request, sourceType, completeAction] = command.frictionlessCraft();
        // Holds its own copies of the command's data, because the purchase can call it after this
        // command has been dealt with. `bought` is added to the balance read at that moment. With
        // a price of 120 and 30 coins, a pack of 50 gives 80 and the craft waits, while a pack of
        // 100 gives 130 and it goes on.
        auto complete = [this, request = request, sourceType = sourceType,
                         completeAction = completeAction](int bought) {
            // Even the largest pack may contain too few coins. The window stays open, so that the player can buy more.
            bool isShort = attribute_.playerEntity()->coins() + bought < request.CoinsPrice;
            if (sourceType == CompleteActionSourceType::Coins && isShort) return;
            // Both completing systems watch this command, and the request's IsBlueprint decides
            // which of them takes it.
            craftStationAction_.CreateEntity().AddCompleteFrictionlessCraft(request, sourceType, completeAction);
        };
        const AttributeEntity* player = attribute_.playerEntity();
        if (!player) return;
        // A balance equal to the price is enough: with 100 coins and a price of 100 no purchase is
        // offered. Other sources, such as an ad, skip the comparison.
        if (sourceType == CompleteActionSourceType::Coins && player->coins() < request.CoinsPrice)
            signal_.CreateEntity().AddSignalFrictionPurchase(
                {ERewardType::Coins, EObjectType::None, request.CoinsPrice}, complete,
                EIapSourceType::FrictionlessCraft);
        else complete(0);
    }

    CraftStationActionContext& craftStationAction_ = Need();
    AttributeContext& attribute_ = Need();
    SignalContext& signal_ = Need();
};
REGISTER_GAME_SYSTEM(FrictionlessCraftSystem)

class ACompleteFrictionlessCraftSystem : public ACommandSystem<CraftStationActionMatcher::CompleteFrictionlessCraft> {
protected:
    // The flag picks the half of the commands that a subclass handles: false for stations, true
    // for blueprints.
    explicit ACompleteFrictionlessCraftSystem(bool isBlueprint) : isBlueprint_(isBlueprint) {}

    /// Whether the craft can begin. If not, the player pays nothing.
    virtual bool CanCraft(const FrictionlessCraftRequest& request) = 0;
    // Does the craft itself and reports the result. It comes before any payment, so a response
    // without Success costs the player nothing.
    virtual CraftResponse Craft(const FrictionlessCraftRequest& request, CompleteActionSourceType sourceType) = 0;
    // Finishing touches, called last, after the coins and items have been dealt with and the
    // response has been fired. `extra` is the bonus for watching an ad and is 0 for other sources.
    virtual void Crafted(const FrictionlessCraftRequest& request, const CraftResponse& response, int extra) = 0;

    // The base check comes first, since the component may be read only if the command has it.
    // Comparing IsBlueprint then keeps the two subclasses from both carrying out the same command.
    bool Filter(const CraftStationActionEntity& command) const final {
        return ACommandSystem::Filter(command) &&
               command.completeFrictionlessCraft().FrictionlessCraftRequest.IsBlueprint == isBlueprint_;
    }
    // Final, so that subclasses can change the single steps but not their order. The completion
    // callback runs even if CanCraft refuses or the craft fails, so it must not be taken as proof
    // of success. It may be empty.
    void CarryOut(CraftStationActionEntity& command) final {
        auto& [request, sourceType, completeAction] = command.completeFrictionlessCraft();
        if (CanCraft(request)) Complete(request, sourceType);
        if (completeAction) completeAction();
    }

    SignalBus& bus_ = Need();

private:
    // The order protects the player: craft first, stop on failure, and only then take coins and
    // items. Moving the payment up would charge for crafts that never began.
    void Complete(const FrictionlessCraftRequest& request, CompleteActionSourceType sourceType) {
        const AttributeEntity* player = attribute_.playerEntity();
        CraftResponse response = Craft(request, sourceType);
        if (!player || !response.Success) return;
        // The price goes in as a negative change, so a price of 45 becomes -45. Crafts from
        // another source lose the ingredients below but no coins.
        if (sourceType == CompleteActionSourceType::Coins)
            attributeAction_.CreateEntity().AddChangeCoins({"InstantCraft", NameOf(request.CraftItemType)},
                                                           player->uid(), -request.CoinsPrice);
        // These amounts were fixed when the offer was made and are capped at what the player had
        // then. If 5 were needed and 3 were there, 3 are removed and the other 2 are covered by
        // the price.
        containers_.RemoveItemsFromPlayer(request.ItemsToRemove, ItemFromContainerSource::FrictionlessCraft);
        PlayerActionExtensions::CreateCraftItem(playerAction_, response.ItemType);
        bus_.Fire(response);
        Crafted(request, response, sourceType == CompleteActionSourceType::Ads ? request.AddedCountForAd : 0);
    }

    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    PlayerActionContext& playerAction_ = Need();
    IContainerService& containers_ = Need();
    bool isBlueprint_;
};

/// Crafts at a station when the player has paid for the missing ingredients. The craft takes its usual time.
struct StationCompleteFrictionlessCraftSystem final : ACompleteFrictionlessCraftSystem {
    StationCompleteFrictionlessCraftSystem() : ACompleteFrictionlessCraftSystem(false) {}

    // An item that has not been collected still holds the station's slot, so a new craft must
    // wait. The refusal comes before Craft, so coins and ingredients stay with the player.
    bool CanCraft(const FrictionlessCraftRequest& request) override {
        if (crafts_.CraftSlotIsEmpty(request.StationUid)) return true;
        ShowAlert(bus_, "Press take button to collect previous item");
        return false;
    }
    CraftResponse Craft(const FrictionlessCraftRequest& request, CompleteActionSourceType sourceType) override {
        return crafts_.FrictionlessCraft(request.StationUid, request.CraftItemType, sourceType, request.CoinsPrice,
                                         request.SelectedCraftAmount);
    }
    // The bonus joins the crafted item in its station slot, to be collected with it. A slot
    // without a count starts from 0: an extra of 2 makes 2 there, and turns a count of 3 into 5.
    void Crafted(const FrictionlessCraftRequest&, const CraftResponse& response, int extra) override {
        ContainerItemEntity* slot = containerItem_.GetEntityWithUid(response.SlotUid);
        if (extra > 0 && slot) slot->ReplaceCount((slot->hasCount() ? slot->count() : 0) + extra);
    }

    ContainerItemContext& containerItem_ = Need();
    IStationCraftService& crafts_ = Need();
};
REGISTER_GAME_SYSTEM(StationCompleteFrictionlessCraftSystem)

struct BlueprintCompleteFrictionlessCraftSystem final : ACompleteFrictionlessCraftSystem {
    BlueprintCompleteFrictionlessCraftSystem() : ACompleteFrictionlessCraftSystem(true) {}

    // No slot has to be free for a blueprint, so the outcome rests on the Success of the craft's
    // response.
    bool CanCraft(const FrictionlessCraftRequest&) override { return true; }
    CraftResponse Craft(const FrictionlessCraftRequest& request, CompleteActionSourceType sourceType) override {
        return crafts_.FrictionlessCraft(request.CraftItemType, sourceType, request.CoinsPrice);
    }
    // Unlike a station craft, nothing is left waiting in a slot: the item is taken in the same
    // step. ExecuteAction comes after TakeItem, so it can build on the item having been taken. The
    // ad bonus is a separate gift to the player, because there is no slot count to raise.
    void Crafted(const FrictionlessCraftRequest& request, const CraftResponse&, int extra) override {
        if (audio_) audio_->PlayFx("Ready");
        crafts_.TakeItem();
        // Passed along unchanged from the original craft request, and may be empty.
        if (request.ExecuteAction) request.ExecuteAction();
        if (extra > 0)
            ContainerActionExtensions::GiveToPlayer(containerAction_, container_, {request.CraftItemType, extra},
                                                    ItemToContainerSource::Craft);
    }

    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    IBlueprintCraftService& crafts_ = Need();
    // A pointer, unlike the other services, and tested before use, so the craft also works without
    // sound.
    IVzAudio* audio_ = Need();
};
REGISTER_GAME_SYSTEM(BlueprintCompleteFrictionlessCraftSystem)

/// Offers to pay for what is missing.
class ASignalFrictionlessCraftSystem : public ACommandSystem<M::SignalFrictionlessCraft> {
protected:
    /// The fields that both types of recipe have. `income` is null if there is no recipe.
    struct Receipt {
        ItemVo outcome;
        // Points into the recipe instead of copying its list, so it must not outlive the recipe.
        // CarryOut uses it within a single call.
        const std::vector<ItemVo>* income = nullptr;
        // Becomes AddedCountForAd in the offer, and in the end the `extra` that Crafted receives.
        int watchAdToCountEquivalent = 0;
    };

    // The two subclasses must answer with exact opposites. If both said yes, one signal would open
    // two offers, and if both said no, it would be ignored.
    virtual bool FilterRequest(const CraftRequest& request) const = 0;
    virtual Receipt GetReceipt(const CraftRequest& request) = 0;

    // A template, because the two recipe types share these field names and need no common base. A
    // null recipe gives a default Receipt, whose null income tells CarryOut to stop.
    template <class T>
    static Receipt From(const T* receipt) {
        return receipt ? Receipt{receipt->outcome, &receipt->income, receipt->watchAdToCountEquivalent} : Receipt();
    }

    bool Filter(const SignalEntity& signal) const final {
        return ACommandSystem::Filter(signal) && FilterRequest(signal.signalFrictionlessCraft().CraftRequest);
    }
    // Turns a craft request into a priced offer and shows it. Nothing is taken from the player
    // yet: the offer just records what to remove and what to charge if the player accepts. Without
    // a recipe no window opens.
    void CarryOut(SignalEntity& signal) final {
        const CraftRequest& request = signal.signalFrictionlessCraft().CraftRequest;
        Receipt receipt = GetReceipt(request);
        if (!receipt.income) return;
        // InitialCraftCount is what a single run of the recipe yields. It is not multiplied by
        // SelectedCraftAmount, which travels separately.
        FrictionlessCraftRequest offer{.StationUid = request.StationUid,
                                       .CraftItemType = request.CraftItemType,
                                       .InitialCraftCount = receipt.outcome.Count};
        offer.SelectedCraftAmount = request.SelectedCraftAmount;
        offer.AddedCountForAd = receipt.watchAdToCountEquivalent;
        offer.IsBlueprint = request.IsBlueprint;
        offer.ExecuteAction = request.ExecuteAction;
        // Splits each ingredient into a part to remove and a part to pay for. Say a recipe takes
        // 4, the player wants 3 crafts and owns 7: needed is 12, so 7 are marked for removal and 5
        // are lacking. At 2 coins apiece that adds 10 to the price.
        for (const ItemVo& item : *receipt.income) {
            int needed = item.Count * request.SelectedCraftAmount,
                there = containers_.GetCurrentPlayerCountByType(item.Type);
            // The smaller number protects any surplus: of 20 owned with 12 needed, 12 are marked.
            // Ingredients the player has none of get no entry.
            if (there > 0) offer.ItemsToRemove.push_back({item.Type, std::min(there, needed)});
            // Ingredients in full supply add nothing to the price or to the list of lacking items.
            // If that holds for the whole recipe, the window still opens.
            if (there >= needed) continue;
            offer.CoinsPrice += objects_.GetObject(item.Type).coinsEquivalentPerOne * (needed - there);
            offer.LackingItems.push_back({item.Type, needed, there});
        }
        // The controller receives the offer before the window is asked to open, so the data is in
        // place by then.
        window_.Open(offer);
        OpenWindow<FrictionlessCraftWindow>(bus_, EWindowLayer::Local);
    }

private:
    SignalBus& bus_ = Need();
    IContainerService& containers_ = Need();
    IObjectsSettingBase& objects_ = Need();
    IFrictionlessCraftViewController& window_ = Need();
};

struct SignalBlueprintFrictionlessCraftSystem final : ASignalFrictionlessCraftSystem {
    bool FilterRequest(const CraftRequest& request) const override { return request.IsBlueprint; }
    // A blueprint recipe is found by the crafted item alone; StationUid plays no part. The lookup
    // logs an error if there is no recipe.
    Receipt GetReceipt(const CraftRequest& request) override {
        return From(receipts_.GetReceipt(request.CraftItemType));
    }

    IBlueprintReceiptService& receipts_ = Need();
};
REGISTER_GAME_SYSTEM(SignalBlueprintFrictionlessCraftSystem)

struct SignalStationFrictionlessCraftSystem final : ASignalFrictionlessCraftSystem {
    bool FilterRequest(const CraftRequest& request) const override { return !request.IsBlueprint; }
    // The same item can have different recipes at different types of station, so the station has
    // to be found first. An unknown station gives an empty Receipt, which ends the request without
    // a window.
    Receipt GetReceipt(const CraftRequest& request) override {
        CraftStationEntity* station = craftStation_.GetEntityWithUid(request.StationUid);
        return station ? From(receipts_.GetReceiptNullable(station->station().Type, request.CraftItemType)) : Receipt();
    }

    IStationReceiptService& receipts_ = Need();
    CraftStationContext& craftStation_ = Need();
};
REGISTER_GAME_SYSTEM(SignalStationFrictionlessCraftSystem)

} // namespace
