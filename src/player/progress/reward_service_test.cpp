/*
 * Passes rewards through the real service and resolvers and looks at what they leave behind. No
 * systems run here, so the commands stay in their contexts and can be read directly. Survival
 * points leave no command; they show up in the purse, which takes the place of the transaction
 * service.
 */
#include "engine/container/named_services.h"
#include "items/purse.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/components/item_commands.h"
#include "model/components/virtual_balance_source.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/contexts.h"
#include "model/game_ecs_systems.h"
#include "model/records/object_type.h"
#include "model/records/player_attribute_vo.h"
#include "player/progress/reward_service.h"

#include <gtest/gtest.h>

namespace {

struct RewardServiceTest : testing::Test {
    RewardServiceTest() {
        BindContexts(*container, contexts);
        container->Bind<ITransactionService>().FromInstance(purse);
        // Each resolver is bound by name. If one is missing from this list, Collect throws for its
        // type.
        for (auto resolver : {"CoinsRewardResolver", "ObjectRewardResolver", "GasolineRewardResolver",
                              "ExperienceRewardResolver", "SurvivalPointsRewardResolver", "PerkPointsRewardResolver"})
            BindService(*container, resolver).AsCached();
        BindServices(*container, {"RewardService"});
        // The resolvers read the uid of the player and of the inbox without a check, so both
        // entities have to exist before the first reward.
        auto& player = contexts.attribute().CreateEntity();
        player.isPlayer(true);
        player.AddUid(Player);
        auto& inbox = contexts.container().CreateEntity();
        inbox.isInbox(true);
        inbox.AddUid(Inbox);
    }
    // The object type matters only for rewards of type Object, so the other calls leave it out.
    void Collect(ERewardType type, int amount, ERewardClaimSourceType source, EObjectType object = {}) {
        container->Resolve<IRewardService>().Collect({type, object, amount}, source);
    }
    /// Returns the resulting command, which has this component.
    const AttributeActionEntity& Command(Matcher<AttributeActionEntity> component) {
        // Expects a single command with the component, so a test should collect each of these
        // types only once.
        return *contexts.attributeAction().GetGroup(component).GetSingleEntity();
    }

    // Two different values, so that a command sent to the wrong target is noticed.
    static constexpr Uid Player{1}, Inbox{2};
    // Contexts and purse are declared before the container that refers to them, so they are
    // destroyed after it.
    Contexts contexts;
    Purse purse;
    std::shared_ptr<Container> container = std::make_shared<Container>("test");
};

TEST_F(RewardServiceTest, EachRewardReachesThePlayer) {
    using enum ERewardClaimSourceType;
    using Has = AttributeActionMatcher;
    Collect(ERewardType::Coins, 50, Quest);
    auto& coins = Command(Has::ChangeCoins()).changeCoins();
    EXPECT_EQ(coins.Source, (VirtualBalanceSource{"Quest", ""}));
    EXPECT_EQ(coins.Target, Player);
    EXPECT_EQ(coins.Delta, 50);
    Collect(ERewardType::Experience, 40, Quest);
    EXPECT_EQ(Command(Has::ChangeExperience()).changeExperience().Delta, 40);
    Collect(ERewardType::PerkPoints, 3, Quest);
    EXPECT_EQ(Command(Has::ChangePerkPoints()).changePerkPoints().Delta, 3);
    Collect(ERewardType::Gasoline, 60, InAppPurchase);
    EXPECT_EQ(Command(Has::ChangeFuel()).changeFuel().Delta, 60);

    Collect(ERewardType::Object, 2, Quest, EObjectType::Axe);
    auto& data = contexts.containerAction()
                     .GetGroup(ContainerActionMatcher::AddItemToContainer())
                     .GetSingleEntity()
                     ->addItemToContainer()
                     .Data;
    EXPECT_EQ(data.ObjectType, EObjectType::Axe);
    EXPECT_EQ(data.Count, 2);
    // Items go to the inbox, not to the player.
    EXPECT_EQ(data.ContainerUid, Inbox);
    // The reward was claimed from a quest, yet the source of the item is the fixed one.
    EXPECT_EQ(data.Source, ItemToContainerSource::Iap);
    // None of the rewards above goes through the transaction service.
    EXPECT_EQ(purse.paid, "");
}

TEST_F(RewardServiceTest, OnlyBoughtSurvivalPointsExceedTheDailyLimit) {
    Collect(ERewardType::SurvivalPoints, 500, ERewardClaimSourceType::InAppPurchase);
    EXPECT_EQ(purse.Paid(), "+500 survival InAppPurchase above the limit;");
    // The same amount from another source is passed on without the exemption from the limit.
    Collect(ERewardType::SurvivalPoints, 500, ERewardClaimSourceType::ResourcesForVideo);
    EXPECT_EQ(purse.Paid(), "+500 survival ResourcesForVideo;");
}

TEST_F(RewardServiceTest, AnUnknownTypeOfRewardIsAnError) {
    // No resolver handles the value 99, so the search runs to its end and throws.
    EXPECT_THROW(Collect(static_cast<ERewardType>(99), 1, ERewardClaimSourceType::Quest), std::invalid_argument);
}

} // namespace
