/*
 * Hands a reward to the resolvers one after another until one of them accepts its type. Coins,
 * experience, perk points and gasoline become a command entity aimed at the player, and items
 * become a command aimed at the inbox. Those amounts are not applied here, only requested.
 * Survival points go straight to the transaction service, which is told whether they were bought.
 */
#include "player/progress/reward_service.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "items/transaction_service.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/records/item_commands.h"
#include "model/records/virtual_balance_source.h"

namespace {

/// Gives its type of reward with a command that changes the player.
class APlayerRewardResolver : public Implements<IRewardResolver> {
public:
    explicit APlayerRewardResolver(ERewardType type) : type_(type) {}

    // Final, so that subclasses only choose the component of the command. The type is checked
    // before the entity is created, so a declined reward leaves no empty command behind.
    bool Resolve(const RewardVo& reward, ERewardClaimSourceType source) final {
        if (reward.rewardType != type_) return false;
        // The player entity must exist by now, as it is dereferenced without a check.
        Change(attributeAction_.CreateEntity(), attribute_.playerEntity()->uid(), reward.amount, source);
        return true;
    }

private:
    // Fills the new command. The source is passed to each subclass, though only coins record it.
    virtual void Change(AttributeActionEntity& command, Uid player, int amount, ERewardClaimSourceType source) = 0;

    ERewardType type_;
    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
};

struct CoinsRewardResolver final : APlayerRewardResolver {
    CoinsRewardResolver() : APlayerRewardResolver(ERewardType::Coins) {}

    void Change(AttributeActionEntity& command, Uid player, int amount, ERewardClaimSourceType source) override {
        // The name of the source goes with the coins, so a quest reward carries "Quest" and an
        // empty second part.
        command.AddChangeCoins({NameOf(source), ""}, player, amount);
    }
};
REGISTER_SERVICE(CoinsRewardResolver)

struct ExperienceRewardResolver final : APlayerRewardResolver {
    ExperienceRewardResolver() : APlayerRewardResolver(ERewardType::Experience) {}

    void Change(AttributeActionEntity& command, Uid player, int amount, ERewardClaimSourceType) override {
        command.AddChangeExperience(player, amount);
    }
};
REGISTER_SERVICE(ExperienceRewardResolver)

struct PerkPointsRewardResolver final : APlayerRewardResolver {
    PerkPointsRewardResolver() : APlayerRewardResolver(ERewardType::PerkPoints) {}

    void Change(AttributeActionEntity& command, Uid player, int amount, ERewardClaimSourceType) override {
        command.AddChangePerkPoints(player, amount);
    }
};
REGISTER_SERVICE(PerkPointsRewardResolver)

struct GasolineRewardResolver final : APlayerRewardResolver {
    GasolineRewardResolver() : APlayerRewardResolver(ERewardType::Gasoline) {}

    void Change(AttributeActionEntity& command, Uid player, int amount, ERewardClaimSourceType) override {
        command.AddChangeFuel(player, amount);
    }
};
REGISTER_SERVICE(GasolineRewardResolver)

/// Puts items into the inbox.
struct ObjectRewardResolver final : Implements<IRewardResolver> {
    bool Resolve(const RewardVo& reward, ERewardClaimSourceType) override {
        if (reward.rewardType != ERewardType::Object) return false;
        AddItemToContainerData data;
        data.ObjectType = reward.objectType;
        data.Count = reward.amount;
        // The inbox must exist before an item is given, as its uid is the address of the command.
        data.ContainerUid = container_.inboxEntity()->uid();
        // The same source is set however the reward was claimed, so items from a quest carry it
        // too.
        data.Source = ItemToContainerSource::Iap;
        containerAction_.CreateEntity().AddAddItemToContainer(data);
        return true;
    }

    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
};
REGISTER_SERVICE(ObjectRewardResolver)

/// Points that the player has paid for do not count towards the daily limit.
struct SurvivalPointsRewardResolver final : Implements<IRewardResolver> {
    // Needs no command entity and so doesn't share the base class above. Only InAppPurchase sets
    // the flag for paid points; points for watching a video, for example, are passed as unpaid.
    bool Resolve(const RewardVo& reward, ERewardClaimSourceType source) override {
        if (reward.rewardType != ERewardType::SurvivalPoints) return false;
        transactions_.GainSurvivalPoints(reward.amount, source == ERewardClaimSourceType::InAppPurchase,
                                         NameOf(source));
        return true;
    }

    ITransactionService& transactions_ = Need();
};
REGISTER_SERVICE(SurvivalPointsRewardResolver)

struct RewardService final : Implements<IRewardService> {
    void Collect(const RewardVo& reward, ERewardClaimSourceType source) override {
        // The first resolver that accepts ends the search, so a second one for the same type could
        // be left out. With one resolver for each type, their order doesn't matter.
        for (IRewardResolver* resolver : resolvers_)
            if (resolver->Resolve(reward, source)) return;
        // Reached only when each resolver has declined, so nothing has been given by then.
        throw std::invalid_argument(Format("[RewardService] Cannot find resolver for reward: {0}", reward));
    }

    // Collects the bound resolvers, so a new type of reward needs its own resolver but no change
    // in this class.
    std::vector<IRewardResolver*> resolvers_ = Need();
};
REGISTER_MATCH_SERVICE(RewardService)

} // namespace
