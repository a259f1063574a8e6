#include "engine/container/named_services.h"
#include "items/transaction_service.h"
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

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::_;

struct Transactions : ITransactionService {
    MOCK_METHOD(bool, HasItemsForTransaction, (const std::vector<ItemVo>&), (override));
    MOCK_METHOD(void, TransactItems, (const std::vector<ItemVo>&, std::function<void()>), (override));
    MOCK_METHOD(void, TransactCoinsByItems, (const std::vector<ItemVo>&, std::function<bool()>, EIapSourceType),
                (override));
    MOCK_METHOD(void, TransactCoins, (int, std::function<bool()>, EIapSourceType), (override));
    MOCK_METHOD(void, TransactAttributeMaxActive, (const std::vector<PlayerAttributeVo>&), (override));
    MOCK_METHOD(void, TransactFuel, (int, std::function<bool()>), (override));
    MOCK_METHOD(int, FuelAtHand, (), (override));
    MOCK_METHOD(bool, HasEnoughAttributes, (const std::vector<PlayerAttributeVo>&), (override));
    MOCK_METHOD(int, ConvertItemsToCoins, (const std::vector<ItemVo>&), (override));
    MOCK_METHOD(void, GainSurvivalPoints, (int, bool, const std::string&), (override));
    MOCK_METHOD(void, SpendSurvivalPoints, (int, std::function<bool()>, const std::string&), (override));
    MOCK_METHOD(void, GainPerkPoints, (int), (override));
    MOCK_METHOD(void, SpendPerkPoints, (int, std::function<bool()>), (override));
    MOCK_METHOD(void, TransactCoinsAfterConfirmation, (const std::string&, int, std::function<void()>, EIapSourceType),
                (override));
};

struct RewardServiceTest : testing::Test {
    RewardServiceTest() {
        BindContexts(*container, contexts);
        container->Bind<ITransactionService>().FromInstance(transactions);
        for (auto resolver : {"CoinsRewardResolver", "ObjectRewardResolver", "GasolineRewardResolver",
                              "ExperienceRewardResolver", "SurvivalPointsRewardResolver", "PerkPointsRewardResolver"})
            BindService(*container, resolver).AsCached();
        BindServices(*container, {"RewardService"});
        auto& player = contexts.attribute().CreateEntity();
        player.isPlayer(true);
        player.AddUid(Player);
        auto& inbox = contexts.container().CreateEntity();
        inbox.isInbox(true);
        inbox.AddUid(Inbox);
    }
    void Collect(ERewardType type, int amount, ERewardClaimSourceType source, EObjectType object = {}) {
        container->Resolve<IRewardService>().Collect({type, object, amount}, source);
    }
    /// Returns the resulting command, which has this component.
    const AttributeActionEntity& Command(Matcher<AttributeActionEntity> component) {
        return *contexts.attributeAction().GetGroup(component).GetSingleEntity();
    }

    static constexpr Uid Player{1}, Inbox{2};
    Contexts contexts;
    testing::StrictMock<Transactions> transactions;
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
    EXPECT_EQ(data.ContainerUid, Inbox);
    EXPECT_EQ(data.Source, ItemToContainerSource::Iap);
}

TEST_F(RewardServiceTest, OnlyBoughtSurvivalPointsExceedTheDailyLimit) {
    EXPECT_CALL(transactions, GainSurvivalPoints(500, true, "InAppPurchase"));
    Collect(ERewardType::SurvivalPoints, 500, ERewardClaimSourceType::InAppPurchase);
    EXPECT_CALL(transactions, GainSurvivalPoints(500, false, "ResourcesForVideo"));
    Collect(ERewardType::SurvivalPoints, 500, ERewardClaimSourceType::ResourcesForVideo);
}

TEST_F(RewardServiceTest, AnUnknownKindFails) {
    EXPECT_THROW(Collect(static_cast<ERewardType>(99), 1, ERewardClaimSourceType::Quest), std::invalid_argument);
}

} // namespace
