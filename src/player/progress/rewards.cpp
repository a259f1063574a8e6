/*
 * Turns finished purchases and lists of rewards into goods for the player. A completed purchase
 * becomes one claim action for each reward of the product, and a claim action is passed on to the
 * reward service together with its source. A separate command puts a list of rewards straight into
 * one container and pays coins to the player's attributes instead. The systems keep no links to
 * one another: work moves on through new action entities.
 */
#include "items/container_service.h"
#include "items/object_settings.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/reward_vo.h"
#include "model/components/standard.h"
#include "model/container_item.h"
#include "model/game_ecs_systems.h"
#include "model/records/object_type.h"
#include "model/systems/command_system.h"
#include "player/progress/reward_service.h"
#include "services/purchases/catalogue.h"

namespace {

struct ClaimRewardSystem final : ACommandSystem<ActionMatcher::ClaimReward> {
    void CarryOut(ActionEntity& command) override {
        rewards_.Collect(command.claimReward().Reward, command.claimReward().Source);
    }

    IRewardService& rewards_ = Need();
};
REGISTER_GAME_SYSTEM(ClaimRewardSystem)

struct CompletePurchaseProductSystem final : ACommandSystem<ActionMatcher::CompletePurchaseProduct> {
    void CarryOut(ActionEntity& command) override {
        // A product that the catalogue does not know yields no claims, but the save below is still
        // requested.
        if (const InAppProduct* product = catalogue_.GetProduct(command.completePurchaseProduct().ProductName))
            for (const RewardVo& reward : product->rewards)
                action_.CreateEntity().AddClaimReward(reward, ERewardClaimSourceType::InAppPurchase);
        action_.CreateEntity().isSaveGame(true); // the store is told after the save
    }

    ActionContext& action_ = Need();
    IInAppDatabase& catalogue_ = Need();
};
REGISTER_GAME_SYSTEM(CompletePurchaseProductSystem)

/// Adds all rewards or none. If one does not fit, those added before it are removed again.
struct AddAllRewardsInContainerSystem final : ACommandSystem<ActionMatcher::AddAllRewardsInContainer> {
    void CarryOut(ActionEntity& command) override {
        const AddAllRewardsInContainerComponent& all = command.addAllRewardsInContainer();
        // The map is a member and outlives the command, so sizes noted for an earlier container
        // must go first.
        before_.clear();
        for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(all.ContainerUid))
            if (item->hasCount()) before_[item->uid()] = item->count();

        int coins = 0;
        // Stops at the first reward that does not fit. Coins take no room and are merely summed
        // here, so a failure after 50 coins needs no refund: the sum is dropped.
        bool fits = std::ranges::all_of(all.Rewards, [&](const RewardVo& reward) {
            if (reward.objectType == EObjectType::Coin) {
                coins += reward.amount;
                return true;
            }
            return containers_
                .AddItem(reward.objectType, reward.amount, objects_.GetObject(reward.objectType).maxItemCountInSlot,
                         all.ContainerUid)
                .Success;
        });
        AttributeEntity* player = attribute_.playerEntity();
        if (!fits) TakeBack(all.ContainerUid);
        else if (coins && player) player->ReplaceCoins(player->coins() + coins);
        // The callback is optional. It runs after the payment or the removal, so it is told the
        // final outcome.
        if (all.ResultAction) all.ResultAction(fits);
    }

    void TakeBack(Uid container) {
        // Compares the container with the sizes noted before the attempt. A stack of 5 that was
        // topped up to 8 goes back to 5, and an item created by the attempt has no entry and is
        // destroyed. This also covers a reward that was added in part before AddItem failed.
        for (ContainerItemEntity* item : containerItem_.GetEntitiesWithInContainer(container).GetEntities()) {
            auto known = before_.find(item->uid());
            if (known == before_.end()) item->isDestroyed(true);
            else if (item->count() != known->second) item->ReplaceCount(known->second);
        }
    }

    ContainerItemContext& containerItem_ = Need();
    AttributeContext& attribute_ = Need();
    IContainerService& containers_ = Need();
    IObjectsSettingBase& objects_ = Need();
    std::unordered_map<Uid, int> before_; // the size of each stack before
};
REGISTER_GAME_SYSTEM(AddAllRewardsInContainerSystem)

} // namespace
