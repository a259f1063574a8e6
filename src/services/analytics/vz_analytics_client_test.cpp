/*
 * Checks the analytics client from outside, by the bytes and requests it sends and the
 * notifications it raises. A shared fixture builds the client and writes its notifications into
 * one string, so a single comparison covers both their content and their order. The message tests
 * play the server by hand through a fake socket, and the HTTP test feeds prepared answers. The
 * last test uses real sockets against a small server on its own thread, because it is about time
 * passing and connections closing.
 */
#include "model/encoding/hex.h"
#include "services/analytics/vz_analytics_client.h"
#include "services/services_harness.h"
#include "services/sockets/fake_sockets.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

using Data = std::vector<uint8_t>;

struct VzAnalyticsTest : ServicesFixture {
    VzAnalyticsTest() { device = Device(); }
    MainThread mainThread{loop};
    Background background;
    LogCapture log;
    // The client copies this when it is built, so a test has to change it before it calls
    // `Client`.
    AnalyticsServer server{"host", 7, "1", "T", "https://rest", 1, EPurchaseServiceType::Byte};

    // Subscribes before `Initialize`, so that nothing raised from there on is missed.
    // `Purchases()` therefore has to work on a client that is not initialized yet.
    std::unique_ptr<VzAnalytics> Client(ISockets& sockets) {
        auto client =
            std::make_unique<VzAnalytics>(server, sockets, http, background, device, mainThread, clock, timers);
        subscriptions += client->OnReady().Subscribe([this] { heard += "ready; "; });
        subscriptions +=
            client->OnDisconnected().Subscribe([this](const std::string& reason) { heard += reason + "; "; });
        subscriptions += client->Purchases().OnTotalPurchases().Subscribe(
            [this](int16_t count) { heard += Format("{0} in all; ", count); });
        subscriptions +=
            client->Purchases().OnError().Subscribe([this](const std::string& error) { heard += error + "; "; });
        subscriptions +=
            client->Purchases().OnPurchasesCount().Subscribe([this](const std::map<std::string, int16_t>& counts) {
                // The map is sorted by key, so the text does not depend on the order of the
                // products in the answer.
                for (auto& [id, count] : counts) heard += Format("{0} {1}; ", id, count);
                if (counts.empty()) heard += "none; ";
            });
        client->Initialize();
        return client;
    }
};

// --- messages ---

struct VzAnalyticsMessagesTest : VzAnalyticsTest {
    // Must stay above `client`, which is built with it and has to be destroyed first.
    FakeSockets sockets;
    std::unique_ptr<VzAnalytics> client = Client(sockets);

    void Receive(const char* hex) { sockets.Last().events.received(Bytes(hex), ""), Frames(1); }
    // Brings the client to the point where it can send. The greeting is 7 bytes long: header 1,
    // flag 1 and the text "S" behind its four-byte length. The session start stays unanswered and
    // is thrown away, so a test sees only its own messages.
    void Open() {
        sockets.Last().events.opened();
        Frames(1);
        Receive("07 00 01 01 01 00 00 00 53");
        sockets.TakeSent();
    }
    std::string Sent() { return Hex(sockets.TakeSent()); }
};

TEST_F(VzAnalyticsMessagesTest, ASessionStartsWithTheDataOfTheDevice) {
    sockets.Last().events.opened();
    Frames(1);
    // Drops what the client sent on opening; what follows is its reaction to the greeting alone.
    sockets.TakeSent();
    Receive("07 00 01 01 01 00 00 00 53");
    Data sent = sockets.TakeSent();
    ByteReader reader(sent);
    reader.Skip(2);
    EXPECT_EQ(reader.Read<uint8_t>(), 5);
    EXPECT_EQ(reader.Read<std::string>(), "headless");
    EXPECT_EQ(reader.Read<std::string>(), ThisGame::Version);
    EXPECT_EQ(reader.Read<uint8_t>(), 3);
    // The strings left are the fields of `Metrics` after `RuntimePlatform`, in the order of their
    // declaration.
    std::string rest;
    while (reader.Position() < sent.size()) rest += reader.Read<std::string>() + "|";
    EXPECT_EQ(rest, "windowseditor|none|headless|1280 x 720 @ 60Hz|96|English||");

    EXPECT_FALSE(client->IsReady());
    // Header 5 with flag 0 is a refusal, and the text "E" is its reason. It goes to the log, yet
    // the client still becomes ready.
    Receive("07 00 05 00 01 00 00 00 45");
    EXPECT_EQ(Heard(), "ready; ") << "the client is not ready after a refusal";
    EXPECT_EQ(log.Errors(), std::vector<std::string>{"[VzAnalytics] start session with error: E"});
}

TEST_F(VzAnalyticsMessagesTest, EventsMayHaveValuesOfManyTypes) {
    client->Events().RecordEvent("lost");
    EXPECT_TRUE(log.Has("You are not connected. Request cannot be sent: EventReq"));
    Open();
    client->Events().RecordEvent("k");
    EXPECT_EQ(Sent(), "07 00 03 01 00 00 00 6B 00");
    // After the key comes the number of values in one byte, then each name, a type byte and the
    // value: 09 and four bytes for the int 5, 03 and one byte for `true`.
    client->Events().RecordEvent("k", {{"a", 5}, {"b", true}});
    EXPECT_EQ(Sent(), "18 00 03 01 00 00 00 6B 02 01 00 00 00 61 09 05 00 00 00 01 00 00 00 62 03 01");

    struct {
        EventValue value;
        const char* hex;
    } values[] = {
        {u'A', "04 41"},
        {uint8_t{7}, "06 07"},
        {int16_t{-2}, "07 FE FF"},
        {int64_t{1}, "0B 01 00 00 00 00 00 00 00"},
        {1.5f, "0D 00 00 C0 3F"},
        {1.5, "0E 00 00 00 00 00 00 F8 3F"},
        {Decimal{499, 2}, "0F F3 01 00 00 00 00 00 00 00 00 00 00 00 00 02 00"},
        {std::chrono::system_clock::time_point(std::chrono::seconds(9)), "10 09 00 00 00 00 00 00 00"},
        {"x", "12 01 00 00 00 78"},
    };
    for (auto& [value, hex] : values) {
        client->Events().RecordEvent("", {{"", value}});
        // Skips 12 bytes of three characters each: length 2, header 1, empty key 4, number of
        // values 1, empty name 4. The type byte and the value remain.
        EXPECT_EQ(Sent().substr(3 * 12), hex) << value.Text();
    }
    struct {
        EventValue value;
        const char* name;
    } refused[] = {
        {{}, "Empty"}, {int8_t{1}, "SByte"}, {uint16_t{1}, "UInt16"}, {1u, "UInt32"}, {uint64_t{1}, "UInt64"}};
    for (auto& [value, name] : refused) {
        try {
            client->Events().RecordEvent("k", {{"a", value}});
            ADD_FAILURE() << name;
        } catch (const std::out_of_range& e) {
            EXPECT_EQ(e.what(), Format("Cannot write object with type {0}", name));
        }
    }
    // The number of values has one byte on the wire, so 255 is the most that fits and 256 must
    // throw.
    EventParameters many;
    for (int i = 0; i < 256; i++) many.Add(std::to_string(i), i);
    EXPECT_THROW(client->Events().RecordEvent("k", many), std::length_error);
    // Covers the refused types above as well: a message that fails halfway must leave no bytes
    // behind.
    EXPECT_EQ(Sent(), "");
}

TEST_F(VzAnalyticsMessagesTest, MessagesReportBalancesIdentifiersAndPurchases) {
    Open();
    // The delta takes eight bytes, so -1 is eight times FF. The last byte tells whether a source
    // argument follows: 00 without one, 01 and the text for "A".
    client->Balance().RecordChangeVirtualCurrencyBalance("C", -1, "S", "");
    EXPECT_EQ(Sent(), "14 00 0A 01 00 00 00 43 FF FF FF FF FF FF FF FF 01 00 00 00 53 00");
    client->Balance().RecordChangeVirtualCurrencyBalance("C", 1, "S", "A");
    EXPECT_EQ(Sent(), "19 00 0A 01 00 00 00 43 01 00 00 00 00 00 00 00 01 00 00 00 53 01 01 00 00 00 41");
    client->ThirdParty().SetMobileAnalyticsDeviceId("m");
    client->ThirdParty().SetAdvertisementId("a");
    EXPECT_EQ(Sent(), "06 00 06 01 00 00 00 6D 06 00 07 01 00 00 00 61");

    client->Purchases().RetrieveTotalPurchases();
    client->Purchases().RetrievePurchasesCountByProducts({"x"});
    EXPECT_EQ(Sent(), "01 00 08 0A 00 09 01 00 00 00 01 00 00 00 78");
    // Three messages in one delivery, which the client has to split by their lengths: a total of
    // 12, one product counted 2, and no products. The answer gives its number of products in two
    // bytes, the request above in four.
    Receive("03 00 08 0C 00 0A 00 09 01 00 01 00 00 00 78 02 00 03 00 09 00 00");
    EXPECT_EQ(Heard(), "12 in all; x 2; none; ");
    // Both entries are "x". The whole answer is dropped, without even an error for the
    // subscribers.
    Receive("11 00 09 02 00 01 00 00 00 78 02 00 01 00 00 00 78 02 00");
    EXPECT_EQ(Heard(), "") << "an answer that counts a product twice is accepted";
}

TEST_F(VzAnalyticsTest, PurchasesCanBeCountedOverHttp) {
    server.purchaseServiceType = EPurchaseServiceType::Rest;
    FakeSockets sockets;
    auto client = Client(sockets);
    const std::string total = "[PurchaseHttpVzService] RetrieveTotalPurchases";
    // A total is cut to 16 bits, so 70000 arrives as 70000 - 65536 = 4464, while 99999999999 is
    // refused as no count.
    struct {
        HttpAnswer answer;
        std::string heard;
    } totals[] = {
        {{200, "12"}, "12 in all; "},
        {{200, "70000"}, "4464 in all; "},
        {{200, ""}, total + ", no body.; "},
        {{0, "", "no route"}, total + " error: no route; "},
        {{404, "404"}, total + " error: HTTP 404; "},
        {{200, "abc"}, total + ", \"abc\" is no count; "},
        {{200, "99999999999"}, total + ", \"99999999999\" is no count; "},
    };
    for (auto& [answer, expected] : totals) {
        client->Purchases().RetrieveTotalPurchases();
        EXPECT_EQ(http.requests.back()->request.url, "https://rest/purchase/headless/count/total");
        http.Answer(answer);
        EXPECT_EQ(Heard(), expected);
    }
    client->Purchases().RetrievePurchasesCountByProducts({"a b", "c"});
    EXPECT_EQ(http.requests.back()->request.url, "https://rest/purchase/headless/count/all");
    // The JSON array `["a b","c"]`, percent-encoded.
    EXPECT_EQ(http.requests.back()->request.body, "%5B%22a%20b%22%2C%22c%22%5D");
    http.Answer({200, R"([{"productId": "a b", "count": 2}, {"productId": "c", "count": 0}])"});
    EXPECT_EQ(Heard(), "a b 2; c 0; ");
    client->Purchases().RetrievePurchasesCountByProducts({});
    // Unlike the socket, this way reports a repeated product through `OnError`.
    http.Answer({200, R"([{"productId": "c"}, {"productId": "c"}])"});
    EXPECT_EQ(Heard(), "[PurchaseHttpVzService] RetrievePurchasesCountByProducts, Product c is counted twice; ");
}

// --- a real connection ---

/// Greets every client on the loopback address and counts purchases. No wait lasts longer than five seconds.
class LoopbackServer {
public:
    // Binds to port 0, so the system picks a free one and `getsockname` tells which. Listening
    // starts before the thread does, so a client can connect as soon as the constructor returns.
    LoopbackServer() {
        sockaddr_in where{};
        where.sin_family = AF_INET;
        where.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof where;
        bind(handle_, reinterpret_cast<sockaddr*>(&where), size);
        getsockname(handle_, reinterpret_cast<sockaddr*>(&where), &size);
        port = ntohs(where.sin_port);
        listen(handle_, 8);
        thread_ = std::thread([this] { Run(); });
    }
    // The shutdown makes the waiting `accept` fail, which ends `Run`. The handle is closed only
    // after the join, since the thread uses it until then.
    ~LoopbackServer() {
        shutdown(handle_, SHUT_RDWR);
        thread_.join();
        close(handle_);
    }
    int port = 0;
    std::atomic<int> sessions = 0, gone = 0;

private:
    void Run() {
        for (int client; (client = accept(handle_, nullptr, nullptr)) >= 0; close(client)) {
            // Silence for five seconds makes `Read` return nothing, which ends the connection just
            // as a hang-up does.
            timeval patience{5, 0};
            setsockopt(client, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
            for (Data frame; !(frame = Read(client, 2)).empty();) {
                // The length comes low byte first: 07 00 is 7.
                frame = Read(client, frame[0] | frame[1] << 8);
                if (frame.empty()) break;
                if (frame[0] == 5) sessions++;
                Answer(client, frame[0]);
            }
            gone++;
        }
    }
    static Data Read(int client, int size) {
        Data data(static_cast<size_t>(size));
        return recv(client, data.data(), data.size(), MSG_WAITALL) == size ? data : Data();
    }
    static void Answer(int client, uint8_t header) {
        Data answer = Bytes(header == 1   ? "07 00 01 01 01 00 00 00 53"
                            : header == 5 ? "06 00 05 01 00 00 00 00"
                            : header == 8 ? "03 00 08 03 00"
                                          : "");
        // Without `MSG_NOSIGNAL`, sending to a client that has already gone could end the whole
        // test program with SIGPIPE.
        if (!answer.empty()) send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
    }

    int handle_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    std::thread thread_;
};

TEST_F(VzAnalyticsTest, DisconnectsAnAbsentPlayerAndReconnectsLater) {
    LoopbackServer loopback;
    server.host = "127.0.0.1";
    server.port = loopback.port;
    Sockets sockets;
    auto client = Client(sockets);
    auto until = [&](const std::function<bool()>& done) {
        for (int i = 0; i < 5000 && !done(); i++) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            loop.Step(0.001f);
        }
        return done();
    };
    ASSERT_TRUE(until([&] { return client->IsReady(); }));
    client->Purchases().RetrieveTotalPurchases();
    // Looks at `heard` directly, because `Heard()` also empties it and a text that arrives in
    // parts would be lost.
    ASSERT_TRUE(until([&] { return heard == "ready; 3 in all; "; })) << heard;
    Heard();

    // The short return has to cancel the first countdown; only the second absence may lead to a
    // hang-up.
    device.Focus(false);
    device.Focus(true);
    device.Focus(false);
    for (int i = 0; i < 5000 && !loopback.gone; i++)
        std::this_thread::sleep_for(std::chrono::milliseconds(1)); // no frames run meanwhile
    EXPECT_EQ(loopback.gone, 1);
    // The hang-up is not announced while the player is away. "manual" follows at the return,
    // before any frame runs.
    EXPECT_EQ(Heard(), "");
    device.Focus(true);
    EXPECT_EQ(Heard(), "manual; ");
    ASSERT_TRUE(until([&] { return heard == "ready; "; })) << heard;
    // One session from the start and one from the reconnection; the short absence added none.
    EXPECT_EQ(loopback.sessions, 2);
}

} // namespace
