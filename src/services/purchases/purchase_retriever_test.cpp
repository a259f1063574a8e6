/*
 * Checks how a request about earlier purchases ends: with an answer, an error or a timeout.
 * `Server` stands in for the analytics connection and stays silent until a test fires one of its
 * streams, while `Wait` moves the time. `Restore` counts completions, so a request that ended
 * twice or not at all would show. The holder writes to `prefs`, and a second holder built on the
 * same `prefs` plays the next run of the game.
 */
#include "services/analytics/vz_analytics_wrapper.h"
#include "services/purchases/purchase_retriever.h"
#include "services/services_harness.h"

namespace {

/// Answers when the test says so.
struct Server final : IVzAnalytics, IPurchaseVzService {
    const Stream<>& OnReady() const override { return opened; }
    // Shares its subject with `OnError`, so one `error.Next` reaches the subscribers of both
    // streams.
    const Stream<std::string>& OnDisconnected() const override { return error; }
    bool IsConnected() const override { return ready; }
    bool IsReady() const override { return ready; }
    IEventVzService& Events() override { return none.Events(); }
    IUserDetailsVzService& UserDetails() override { return none.UserDetails(); }
    IPurchaseVzService& Purchases() override { return *this; }
    IBalanceVzService& Balance() override { return none.Balance(); }
    IThirdPartyIdVzService& ThirdParty() override { return none.ThirdParty(); }

    const Stream<std::map<std::string, int16_t>>& OnPurchasesCount() const override { return counts; }
    const Stream<int16_t>& OnTotalPurchases() const override { return total; }
    const Stream<std::string>& OnError() const override { return error; }
    // Only counts the question. The answer comes when a test fires `total`.
    void RetrieveTotalPurchases() override { questions++; }
    void RetrievePurchasesCountByProducts(const std::vector<std::string>&) override {}

    VzAnalyticsWrapper none;
    Subject<> opened;
    Subject<std::map<std::string, int16_t>> counts;
    Subject<int16_t> total;
    Subject<std::string> error;
    bool ready = false;
    int questions = 0;
};

struct PurchaseRetrieverTest : ServicesFixture {
    Server server;
    RevenueTargetingHolder holder{prefs};
    // Declared after `holder` and `server` because it keeps references to both.
    MobilePurchaseRetriever retriever{holder, server, timers};
    int completed = 0;

    void Restore() {
        retriever.RestorePurchases([this] { completed++; });
    }
};

TEST_F(PurchaseRetrieverTest, APlayerWhoPaidOnceStaysAPayingPlayer) {
    server.ready = true;
    Restore();
    EXPECT_EQ(completed, 0);
    server.total.Next(2);
    EXPECT_EQ(completed, 1);
    Restore();
    // A later answer of 0 must not take back the type that the answer of 2 has set.
    server.total.Next(0);
    EXPECT_EQ(completed, 2);
    RevenueTargetingHolder nextRun(prefs);
    nextRun.Initialize();
    EXPECT_EQ(nextRun.Type(), ERevenueTargetingType::Paying);
}

TEST_F(PurchaseRetrieverTest, AnUnknownTypeOfPlayerCountsAsNone) {
    // 40 is no value of the enum. The holder stores it unchecked, and `Initialize` of the next
    // holder finds no name for it.
    holder.SetPlayerType(static_cast<ERevenueTargetingType>(40));
    RevenueTargetingHolder nextRun(prefs);
    nextRun.Initialize();
    EXPECT_EQ(nextRun.Type(), ERevenueTargetingType::None);
}

TEST_F(PurchaseRetrieverTest, TheServerHasThreeSecondsToConnectAndThreeToAnswer) {
    Restore();
    Wait(2.9f);
    server.opened.Next();
    Wait(2.9f);
    // 5.8 seconds have passed in total, but the connection after 2.9 seconds started the limit
    // anew.
    EXPECT_EQ(completed, 0);
    server.total.Next(1);
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(holder.Type(), ERevenueTargetingType::Paying);

    server.ready = true;
    Restore();
    Wait(3.1f);
    EXPECT_EQ(completed, 2) << "the request still waits for the answer";
    server.ready = false;
    Restore();
    Wait(3.1f);
    EXPECT_EQ(completed, 3) << "the request still waits for the server";
    server.opened.Next();
    // One question came from the first request once connected and one from the second. The third
    // had timed out, so the late connection asks nothing.
    EXPECT_EQ(server.questions, 2);
}

TEST_F(PurchaseRetrieverTest, AnErrorEndsTheRequest) {
    LogCapture log;
    server.ready = true;
    Restore();
    server.error.Next("no body");
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(log.Errors(), std::vector<std::string>{"no body"});
}

} // namespace
