// Survival points: earned up to a daily limit, or bought.

#include "items/transaction_service.h"
#include "model/contexts.h"
#include "model/records/enemy_type.h"
#include "model/systems/player_actions.h"
#include "model/tables/tables.h"
#include "player/progress/point_settings.h"
#include "scenarios/harness/vitals_play.h"
#include "services/purchases/catalogue.h"
#include "ui/player/points_exchange.h"
#include "ui/player/survival_point_views.h"

namespace {

/// Gives the same points for a searched container and a dead enemy.
class Rewards final : public Implements<ISurvivalPointsByActionBase, ISurvivalPointsByKillBase> {
public:
    // Searching a container is the one action that pays; other actions give 0 points.
    int GetSurvivalPointsByAction(EPlayerAction action) const override {
        return action == EPlayerAction::ContainerSearch ? kill_.survivalPoints : 0;
    }
    // Hands out a pointer to the member itself, so a later Set shows through a pointer that was
    // returned before. An enemy of another type than T1_Zombie_simple gets null.
    const ZombieKillToSurvivalPoints* GetSurvivalKillByEnemyKill(EEnemyType enemy) const override {
        return enemy == kill_.enemyType ? &kill_ : nullptr;
    }
    void Set(int points) { kill_.survivalPoints = points; }

private:
    ZombieKillToSurvivalPoints kill_{EEnemyType::T1_Zombie_simple};
};

class PlayerSurvivalPointsPlayableTest : public VitalsPlayTest {
protected:
    // One object stands behind both interfaces, so a single call of Set changes the reward for
    // kills and searches alike. The tables are replaced too, which fixes the limit, the exchange
    // and the products that the expected numbers below are built on.
    void SubstituteResources() override {
        StartAfresh();
        ResourceSubstitute::AddSubstitute<ISurvivalPointsByActionBase>(rewards_);
        ResourceSubstitute::AddSubstitute<ISurvivalPointsByKillBase>(rewards_);
        // One exchange gives 150 points at one point per coin, so it costs 150 coins. The limit of
        // 1500 is the figure that Seen shows after "of".
        ResourceSubstitute::AddSubstitute(Tables::FromJson<ITransactionBase>(Json::Parse(
            R"({ "survivalPointsDailyLimit": 1500, "survivalPointsExchange": 150, "survivalPointsPerCoins": 1 })")));
        // The small pack holds 20 points. The smaller coin pack, with 250 coins, already covers an
        // exchange for 150.
        ResourceSubstitute::AddSubstitute(
            Tables::FromJson<IInAppDatabase>(Json::Parse(R"({ "table": "GoogleInAppDatabase", "products": [
            ["Survival_points_small", "Survival_points_small", "Survival_points_small", "Consumable", "Best", 0, 0, true, [["SurvivalPoints", "None", 20]]],
            ["Coins_250", "Coins_250", "Coins_250", "Consumable", "Money", 0, 0, true, [["Coins", "None", 250]]],
            ["Coins_750", "Coins_750", "Coins_750", "Consumable", "Money", 0, 0, true, [["Coins", "None", 750]]]] })")));
    }

    static int Points() { return Attributes().survivalPoints(); }
    static PlayerActionContext& Actions() { return Contexts::sharedInstance().playerAction(); }
    // Enters the kill straight into the action context, so the test needs no enemy in the scene.
    // The pause gives the game a second to turn the kill into points before they are read.
    void KillEnemy() {
        PlayerActionExtensions::CreateEnemyKill(Actions(), EEnemyType::T1_Zombie_simple, false);
        Pause(1);
    }
    void SearchContainer() {
        PlayerActionExtensions::CreateContainerSearch(Actions());
        Pause(1);
    }
    // The button sits on SurvivalPointsView, so the perks or the store must be open before this is
    // called.
    SurvivalPointsLimitView& ShowLimit() {
        Step step(*this, "ShowLimit");
        Click(*AssertUiViewActive<SurvivalPointsView>().ButtonShowLimit);
        return AssertUiViewActive<SurvivalPointsLimitView>();
    }
    /// Returns the values on the panel, such as "1500 of 1500 today, 1600 in all".
    std::string Seen() {
        auto& limit = AssertUiViewActive<SurvivalPointsLimitView>();
        // The total is shown on both views, and every call of Seen also checks that the two agree.
        EXPECT_EQ(AssertUiViewActive<SurvivalPointsView>().TextCount->Value(), limit.TextBalance->Value());
        return Format("{0} of {1} today, {2} in all", limit.TextPointsGain->Value(), limit.TextLimit->Value(),
                      limit.TextBalance->Value());
    }
    void ConvertCoins() {
        Step step(*this, "ConvertCoins");
        Click(*ShowLimit().ButtonPlus);
        Click(*AssertUiViewActive<CoinsToSurvivalPointsConvertView>().buttonConvert);
    }

    std::shared_ptr<Rewards> rewards_ = std::make_shared<Rewards>();
};

/// Killing an enemy earns survival points, up to the daily limit.
TEST_F(PlayerSurvivalPointsPlayableTest, KillEnemy) {
    rewards_->Set(50);
    Load("TestLocation");
    OpenInventory();
    OpenPerks();
    // The total is set directly and not earned, so the day's gain still starts at 0.
    Attributes().ReplaceSurvivalPoints(100);
    ShowLimit();
    EXPECT_EQ(Seen(), "0 of 1500 today, 100 in all");
    KillEnemy();
    EXPECT_EQ(Points(), 150);
    EXPECT_EQ(Seen(), "50 of 1500 today, 150 in all");
    // Only 1450 points are left for the day after the first 50, so the reward of 10000 is cut to
    // that: 150 + 1450 = 1600 in all.
    rewards_->Set(10000);
    KillEnemy();
    EXPECT_EQ(Seen(), "1500 of 1500 today, 1600 in all");
}

/// Searching a box earns survival points, up to the daily limit.
TEST_F(PlayerSurvivalPointsPlayableTest, MakeAction) {
    rewards_->Set(50);
    Load("TestLocation");
    OpenInventory();
    OpenPerks();
    ShowLimit();
    EXPECT_EQ(Seen(), "0 of 1500 today, 0 in all");
    SearchContainer();
    EXPECT_EQ(Seen(), "50 of 1500 today, 50 in all");
    // The first search used 50 of the 1500, so this one adds 1450 and not 10000.
    rewards_->Set(10000);
    SearchContainer();
    EXPECT_EQ(Seen(), "1500 of 1500 today, 1500 in all");
}

/// On a new day, the player can earn the full number of survival points again.
TEST_F(PlayerSurvivalPointsPlayableTest, RestoreLimitOnNewDay) {
    using namespace std::chrono;
    rewards_->Set(10000);
    // The clock starts at 23:59 on 28 May. Loading and the first search must fit into this minute,
    // and the pause of 60 seconds below then passes midnight.
    Game().engine.clock.UtcNow(sys_days(2022y / May / 29) - 1min);
    Load("TestLocation");
    OpenStore();
    ShowLimit();
    SearchContainer();
    EXPECT_EQ(Seen(), "1500 of 1500 today, 1500 in all");
    Pause(60);
    EXPECT_EQ(Seen(), "0 of 1500 today, 1500 in all");

    // A date that was set a year ahead and back must not reset the limit.
    for (auto by : {days(365), days(-365)}) {
        // The two steps cancel out: the clock goes from 29 May 2022 to 29 May 2023 and back, with
        // a second after each step for the game to notice the change.
        Game().engine.clock.UtcNow(Game().engine.clock.UtcNow() + by);
        Pause(1);
    }
    // The limit applies to the gain of one day and not to the total, so the second day adds its
    // own 1500 to the 1500 of the first.
    SearchContainer();
    EXPECT_EQ(Seen(), "1500 of 1500 today, 3000 in all");
    // The next day clears the gain, while the total keeps what was earned.
    Game().engine.clock.UtcNow(Game().engine.clock.UtcNow() + days(1));
    Pause(1);
    EXPECT_EQ(Seen(), "0 of 1500 today, 3000 in all");
}

TEST_F(PlayerSurvivalPointsPlayableTest, BuySurvivalPointsIap) {
    Load("TestLocation");
    int before = Points();
    OpenStore();
    PressBuy(EProductName::Survival_points_small);
    // The purchase does not finish at once, so the points are read after a few seconds.
    Pause(6);
    EXPECT_EQ(Points(), before + 20);
    ShowLimit();
    EXPECT_EQ(Seen(), "0 of 1500 today, 20 in all") << "bought points count for the daily limit";
}

TEST_F(PlayerSurvivalPointsPlayableTest, ConvertCoinsToSurvivalPoints) {
    Load("TestLocation");
    OpenInventory();
    OpenPerks();
    // 500 coins are enough for the exchange, so no offer comes between: 500 - 150 = 350.
    SetPlayerCoins(500);
    ConvertCoins();
    EXPECT_EQ(Seen(), "0 of 1500 today, 150 in all");
    EXPECT_EQ(Coins(), 350);
}

TEST_F(PlayerSurvivalPointsPlayableTest, ConvertCoinsToSurvivalPointsViaFrictionless) {
    Load("TestLocation");
    OpenInventory();
    OpenPerks();
    int before = Coins();
    ConvertCoins();
    InteractWithFrictionlessIapView();
    EXPECT_EQ(Seen(), "0 of 1500 today, 150 in all");
    // The offered pack adds 250 coins and the exchange takes 150, so the player ends with 100 more
    // than before.
    EXPECT_EQ(Coins(), before + 250 - 150);
}

} // namespace
