/*
 * Tests the classes that talk to web services, and the mail link, against a fake HTTP that records
 * requests and is answered by hand. A typical test starts a request, calls `http.Answer` and then
 * compares a trace, the log or the number of requests. As an answer comes when the test gives it,
 * late answers and retries can be played through in a fixed order.
 */
#include "engine/data/resources.h"
#include "engine/device/mail_service.h"
#include "engine/log/log.h"
#include "engine/net/fake_http.h"
#include "engine/net/geo_location_service.h"
#include "engine/net/network_connection_checker.h"
#include "engine/net/spreadsheet.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

struct WebTest : testing::Test {
    FakeHttp http;
    Device device{{.platform = EPlatform::Android}};
    WebAddresses addresses = Resources().Load<WebAddresses>("web_addresses");
    LogCapture log;
};

struct Row {
    int n = 0;
    FIELDS(Row, n)
};

// An unknown field is ignored and an empty body leaves the default value. The body of a 404 is not
// read, so `n` stays 0 although the text says 3.
TEST_F(WebTest, AnswersAreReadOrReportedAsFailures) {
    WebRequester<Row> requester(http);
    struct Case {
        HttpAnswer answer;
        bool success;
        int n;
    };
    for (auto& [answer, success, n] : {Case{{200, R"({"n":3,"more":1})"}, true, 3},
                                       {{200, ""}, true, 0},
                                       {{404, R"({"n":3})"}, false, 0},
                                       {{200, "<html>"}, false, 0},
                                       {{0, "", "no route"}, false, 0}}) {
        std::optional<WebResponse<Row>> response;
        requester.Get("https://x", [&](auto& r) { response = r; });
        http.Answer(answer);
        ASSERT_TRUE(response);
        EXPECT_EQ(response->ResponseCode, answer.status);
        EXPECT_EQ(response->IsSuccess(), success) << response->Error;
        EXPECT_EQ(response->Value.n, n);
    }
    {
        // The requester dies while its request is open, so the late answer below must not reach
        // the callback.
        WebRequester<std::string> gone(http);
        gone.Get("https://x", [](auto&) { FAIL(); });
    }
    http.Answer({200, "late"});
}

// A 204 counts as a failure too. A device that is offline fails without a request, so the count
// stays at 3, and an ended subscription hears nothing of a late answer.
TEST_F(WebTest, TheConnectionIsFineOnlyIfTheServiceAnswers200) {
    std::string trace;
    NetworkConnectionChecker checker(http, device, addresses);
    Subscription open;
    auto check = [&] { open = checker.Check([&] { trace += '+'; }, [&] { trace += '-'; }); };
    for (HttpAnswer answer : {HttpAnswer{200, "1.2.3.4"}, {204, ""}, {0, "", "no route"}}) {
        check();
        http.Answer(answer);
    }
    EXPECT_EQ(trace, "+--");
    device.isOnline = false;
    check();
    EXPECT_EQ(trace, "+---");
    EXPECT_EQ(http.requests.size(), 3u);
    device.isOnline = true;
    check();
    open.End();
    http.Answer({200, "late"});
    EXPECT_EQ(trace, "+---");
}

// A failure is not stored, so the same hour asks again. The city then lasts for 24 hours
// inclusive: hour 24 sends nothing and hour 25 sends the third request.
TEST_F(WebTest, ThePlayersCityIsRequestedOnceADay) {
    Clock clock;
    DateTimeService time(clock);
    InMemoryPlayerPrefsManager prefs;
    WebRequester<LocationVo> requester(http);
    GeoLocationService service(prefs, requester, time, addresses, {});
    auto start = clock.UtcNow();
    std::string trace;
    auto ask = [&](int hours) {
        clock.UtcNow(start + std::chrono::hours(hours));
        service.RetrieveLocation([&](const LocationVo& location) { trace += location.City + " "; },
                                 [&] { trace += "none "; });
    };
    ask(0);
    EXPECT_EQ(http.requests.back()->request.url, addresses.geoIp + "/json.gp");
    http.Answer({503, ""});
    EXPECT_EQ(trace, "none ");
    EXPECT_THAT(log.Errors(), ElementsAre("[GeoLocationService] Retrieve location: HTTP 503"));
    ask(0);
    http.Answer({200, R"({"geoplugin_city":"Oslo","geoplugin_status":200})"});
    ask(24);
    EXPECT_EQ(trace, "none Oslo Oslo ");
    EXPECT_EQ(http.requests.size(), 2u);
    ask(25);
    EXPECT_EQ(http.requests.size(), 3u);

    // The clock returns to the hour at which Oslo was stored, so age is no reason for the fourth
    // request. An unreadable entry must lead to a new request instead of an error.
    prefs.SetValue("GeoLoc", "damaged");
    ask(0);
    EXPECT_EQ(http.requests.size(), 4u);
}

// A space becomes %20 and a plus %2B, so that the two stay distinct. The "ü" is encoded as its two
// UTF-8 bytes.
TEST_F(WebTest, AMailKeepsSpacesAndSpecialCharacters) {
    MailService(device).Open({"help@x.org", "Lost items", "1+1 & ü"});
    EXPECT_THAT(device.openedUrls, ElementsAre("mailto:help%40x.org?subject=Lost%20items&body=1%2B1%20%26%20%C3%BC"));
}

// An unencoded "&" in the password would start another parameter. After the failed request the
// table is still empty, one error is logged, and the log must not contain the password.
TEST_F(WebTest, ATableIsFetchedWithItsPassword) {
    SpreadsheetConnection connection(http, {"https://sheets", "id 1", "s&cret"});
    Spreadsheet spreadsheet(connection);
    std::string table;
    auto fetch = [&] { spreadsheet.GetTable("Recipes", [&](const std::string& text) { table = text; }); };
    fetch();
    EXPECT_EQ(http.requests.back()->request.body, "action=GetTableMapped&type=Recipes&ssid=id%201&pass=s%26cret");
    EXPECT_EQ(http.requests.back()->request.timeout, 20);
    http.Answer({500, "broken"});
    EXPECT_EQ(table, "");
    EXPECT_EQ(log.Errors().size(), 1u);
    EXPECT_FALSE(log.Has("s&cret"));
    fetch();
    http.Answer({200, "rows"});
    EXPECT_EQ(table, "rows");

    // This connection has a plain http address and neither id nor password. Nothing is sent, so
    // the count stays at the two requests from above.
    SpreadsheetConnection open(http, {"http://sheets"});
    open.Create({}, [](auto&) { FAIL(); });
    EXPECT_EQ(http.requests.size(), 2u);
}

} // namespace
