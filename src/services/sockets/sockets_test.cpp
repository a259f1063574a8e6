/*
 * Tests the socket layers, the framing and reconnection of `SocketClient`, and the sessions of
 * `VzNetEngine`, with `FakeSockets` in place of the network. A test fires the events of a fake
 * socket itself and lets a frame pass so that the main thread handles them. Then it compares the
 * bytes sent, or the text in `heard`, where listeners write what they were told in the order in
 * which it came.
 */
#include "model/encoding/hex.h"
#include "services/services_harness.h"
#include "services/sockets/fake_sockets.h"
#include "services/sockets/net_engine.h"

#include <future>

namespace {

using Data = std::vector<uint8_t>;

struct SocketsTest : ServicesFixture {
    MainThread mainThread{loop};
    FakeSockets sockets;
    LogCapture log;

    // Writes each notification as its name and values, such as `connected False; `, so that one
    // comparison checks what came, how often and in which order. `name` is kept as a pointer, so
    // pass a literal.
    template <class Events>
    void Hear(Events& events, const char* name) {
        subscriptions += events.Add([this, name](const auto&... value) {
            heard += name;
            ((heard += Format(" {0}", value)), ...);
            heard += "; ";
        });
    }
    void Opened() { sockets.Last().events.opened(), Frames(1); }
    void Fails(ESocketFailure failure = ESocketFailure::Connect) {
        sockets.Last().events.failed(failure, "no route", 113);
        Frames(1);
    }
    void Receive(const char* hex) { sockets.Last().events.received(Bytes(hex), ""), Frames(1); }
};

// --- frames ---

struct Count {
    int16_t Value = 0;
    FIELDS(Count, Value)
};

// Each test starts with an attempt to connect that is still undecided: `Opened` or `Fails` settles
// it.
struct SocketClientTest : SocketsTest {
    SocketClientTest() {
        Hear(client->OnConnect, "connected");
        Hear(client->OnDisconnect, "disconnected");
        Hear(client->OnIoError, "error");
        Hear(client->OnReconnectionTry, "try");
        subscriptions += client->OnDataError.Add([this](auto&) { heard += "broken; "; });
        subscriptions += client->OnResponse.Add([this](const Boxed& response) {
            heard += response.IsEmpty() ? "unknown; " : Format("{0}; ", response.As<Count>()->Value);
        });
        client->Connect("host", 7);
    }
    static ExchangeManager Reader() {
        ExchangeManager manager;
        manager.RegisterResponseReader<Count>(8);
        return manager;
    }
    std::unique_ptr<SocketClient> client =
        std::make_unique<SocketClient>(std::make_unique<TcpSocketLayer>(sockets, mainThread), Reader(), clock, timers);
};

TEST_F(SocketClientTest, SendsFrames) {
    Opened();
    client->Send({8, "CountReq", [](ByteWriter& writer) { writer.Write(int16_t{-2}); }});
    client->Send({9, "EmptyReq"});
    // Numbers are little-endian: length 3 covers the header 08 and the two bytes of -2. A request
    // without a body has length 1.
    EXPECT_EQ(Hex(sockets.TakeSent()), "03 00 08 FE FF 01 00 09");
    auto longOne = [](size_t size) {
        return Request{1, "LongReq", [size](ByteWriter& writer) { writer.WriteBytes(Data(size)); }};
    };
    // The header and 32766 bytes make 32767, the most an `int16_t` holds, and the length itself
    // adds 2 bytes. One more byte would not fit.
    EXPECT_EQ(GetRequestBytes(longOne(32766)).size(), 32769u);
    EXPECT_THROW(GetRequestBytes(longOne(32767)), std::length_error);
}

TEST_F(SocketClientTest, ReadsFramesHoweverTheyAreSplit) {
    Opened();
    Heard();
    // Rows without a description go on from the row before: the pieces join to `03 00 08 03 00`
    // and `03 00 08 04 00`. A body that is one byte short costs only its own frame, since its end
    // is known. A length of 0 discards the rest of the block, so 6 is not heard, and reading
    // starts afresh with the next block.
    struct {
        const char *what, *hex, *heard;
    } blocks[] = {
        {"two at once", "03 00 08 01 00 03 00 08 02 00", "1; 2; "},
        {"one in pieces", "03", ""},
        {"", "00 08 03", ""},
        {"", "00 03 00 08 04", "3; "},
        {"", "00", "4; "},
        {"an unknown type without a body", "01 00 63", "unknown; "},
        {"a frame that is too short, then a good one", "02 00 08 01 03 00 08 05 00", "broken; 5; "},
        {"a length of 0", "00 00 08 03 00 08 06 00", "broken; "},
        {"", "03 00 08 07 00", "7; "},
    };
    for (auto& [what, hex, expected] : blocks) {
        Receive(hex);
        EXPECT_EQ(Heard(), expected) << what << " " << hex;
    }
    EXPECT_TRUE(log.Has("[EventHandler] -> no handler for header 99"));
}

TEST_F(SocketClientTest, DisconnectsFromAServerThatSendsTooMuch) {
    client->ReconnectionSeconds(10);
    // The first two floods end at the 101st bad frame, after a log line for each. The third has
    // valid frames and ends at the limit of waiting bytes: blocks of 60000 bytes find 0, 60000,
    // 120000 and then 180000, which exceeds 131072. Both error texts start with "The", which the
    // check below relies on.
    struct {
        const char* what;
        std::string frame;
        size_t lines; // highest number of lines in the log
    } floods[] = {{"frames of an unknown type", "01 00 63", 110},
                  {"frames that are too short", "02 00 08 01", 110},
                  {"more data than is read in a frame", "03 00 08 01 00", 5}};
    for (auto& [what, frame, lines] : floods) {
        SCOPED_TRACE(what);
        LogCapture log;
        Opened();
        Data block;
        for (auto bytes = Bytes(frame); block.size() < 60000;) block.insert(block.end(), bytes.begin(), bytes.end());
        for (int i = 0; i < 20; i++) sockets.Last().events.received(block, "");
        Heard();
        Frames(1);
        EXPECT_FALSE(client->Connected());
        EXPECT_NE(Heard().find("error The"), std::string::npos);
        EXPECT_LE(log.Messages().size(), lines);
        // An attempt to reconnect would come after 4 seconds, so 5 are enough to show that there
        // is none.
        Wait(5);
        EXPECT_FALSE(client->Connected());
        client->Connect("host", 7);
    }
}

// --- connections ---

TEST_F(SocketClientTest, TriesToReconnectForALimitedTime) {
    client->ReconnectionSeconds(10);
    Opened();
    EXPECT_EQ(sockets.Last().address, "host:7");
    client->KillConnection();
    EXPECT_EQ(Heard(), "connected False; try 1; ");
    // The window of 10 seconds has about 6 left at the first failure and 2 at the second, which
    // allows tries 2 and 3. The third failure, after about 12 seconds, ends it.
    for (int i = 0; i < 3; i++) {
        Wait(4);
        EXPECT_EQ(sockets.lines.size(), 2u + i);
        Fails();
    }
    EXPECT_EQ(Heard(), "try 2; try 3; disconnected ; ");

    client->Connect("host", 7);
    Opened();
    client->Disconnect("lost");
    Wait(4.1f);
    Opened();
    EXPECT_EQ(Heard(), "connected False; try 1; connected True; ");
    client->IsReconnecting(false);
    client->Disconnect("manual");
    EXPECT_EQ(Heard(), "disconnected manual; ") << "the client reconnects after a manual end";

    client->Connect("host", 7);
    Opened();
    client->KillConnection();
    // The socket is already closed and reports nothing, so this covers the report by
    // `SocketClient` itself and the end of the planned attempt.
    client->Disconnect("manual");
    EXPECT_EQ(Heard(), "connected False; try 1; disconnected manual; ");
    size_t tries = sockets.lines.size();
    Wait(5);
    EXPECT_EQ(sockets.lines.size(), tries) << "the client still tries to reconnect";
}

TEST_F(SocketClientTest, AnErrorIsReportedAndEndsTheConnection) {
    client->ReconnectionSeconds(10);
    Opened();
    Heard();
    // Both events wait for the same frame, and the data must be handled before the end.
    sockets.lines[0]->events.received(Bytes("03 00 08 01 00"), "");
    Fails(ESocketFailure::ClosedByPeer);
    EXPECT_EQ(Heard(), "1; error Connection closed by the remote side; ");
    EXPECT_FALSE(client->Connected());
    client->Send({8, "CountReq"});
    EXPECT_EQ(log.Errors().back(), "[TcpSocketLayer] Trying to write to disconnected socket");
    Wait(9);
    EXPECT_EQ(sockets.lines.size(), 1u);

    client->Connect("host", 7);
    client->Connect("host", 7);
    EXPECT_TRUE(log.Has("Call to Connect method ignored"));
    EXPECT_EQ(sockets.lines.size(), 2u);
    sockets.lines[0]->events.received(Bytes("03 00 08 01 00"), "");
    Fails();
    EXPECT_EQ(Heard(), "error Connection error: no route; ") << "events of the old connection are still handled";
}

// Forces the case in which `HangUp` holds the last reference. The fourth block exceeds the limit
// and calls it on the thread `itsOwn`, where `Close` stops in `onClose`. Meanwhile `Kill` drops
// the reference of the layer. When `HangUp` goes on, it must pass its own to the main thread,
// which destroys the socket in the next frame.
TEST_F(SocketsTest, ASocketIsNeverDestroyedOnItsOwnThread) {
    TcpSocketLayer layer(sockets, mainThread);
    layer.Connect("host", 7);
    Opened();
    std::promise<void> closing, left;
    sockets.Last().onClose = [&] {
        closing.set_value();
        left.get_future().wait();
    };
    std::thread itsOwn([&] {
        for (int i = 0; i < 4; i++) sockets.Last().events.received(Data(SocketLayer::MostWaiting / 2), "");
    });
    closing.get_future().wait();
    layer.Kill();
    left.set_value();
    itsOwn.join();
    Frames(1);
    EXPECT_EQ(sockets.Last().endedOn, std::this_thread::get_id());
}

TEST_F(SocketsTest, AnEmptyMessageEndsAWebSocket) {
    WebSocketLayer layer(sockets, mainThread, true);
    Hear(layer.OnError, "error");
    layer.Connect("wss://host", 443);
    EXPECT_EQ(sockets.Last().address, "wss://host:443 TLS 1.2");
    Opened();
    EXPECT_TRUE(layer.IsConnected());
    Receive("");
    EXPECT_EQ(Heard(), "error Connection closed by the remote side; ");
    EXPECT_FALSE(layer.IsConnected());
}

// --- sessions ---

struct NetEngineTest : SocketsTest {
    NetEngineTest() {
        Hear(engine.OnConnectionResume, "resumed");
        Hear(engine.OnDisconnected, "disconnected");
        Hear(engine.OnConnectError, "error");
        subscriptions += engine.OnResponse.Add([this](const Boxed& response) {
            if (auto* handshake = response.As<HandshakeResp>(); handshake && !handshake->Success)
                heard += Format("refused {0} {1}; ", handshake->Error, *handshake->ErrorCode);
        });
        engine.Connect("host", 7);
    }
    std::string Sent() { return Hex(sockets.TakeSent()); }
    VzNetEngine engine{"T",
                       "1",
                       std::make_unique<SocketClient>(std::make_unique<TcpSocketLayer>(sockets, mainThread),
                                                      SessionExchangeManager(), clock, timers),
                       60,
                       clock,
                       timers};
    // The length is 1 + 2 * (4 + 1) = 11 here, as each text has a length of 4 bytes before its
    // characters. A session token of one character makes it 16, or 10 in hex.
    static constexpr const char* Afresh = "0B 00 01 01 00 00 00 54 01 00 00 00 31"; // greeting without a session
    static constexpr const char* Welcome = "07 00 01 01 01 00 00 00 53";            // with the session token "S"
};

TEST_F(NetEngineTest, GreetsTheServerAndResumesItsSession) {
    engine.Connect("host", 7);
    EXPECT_TRUE(log.Has("A connection attempt is already in progress"));
    Opened();
    EXPECT_EQ(Sent(), Afresh);
    EXPECT_TRUE(engine.IsConnecting());
    Receive(Welcome);
    EXPECT_FALSE(engine.IsConnecting());

    engine.KillConnection();
    Wait(4);
    Opened();
    EXPECT_EQ(Sent(), "10 00 01 01 00 00 00 54 01 00 00 00 31 01 00 00 00 53") << "the token of the session is missing";
    Receive(Welcome);
    EXPECT_EQ(Heard(), "resumed; ");

    engine.Disconnect();
    EXPECT_EQ(Heard(), "disconnected manual; ");
    EXPECT_TRUE(sockets.Last().closed);
    engine.Send(PingPongReq());
    EXPECT_TRUE(log.Has("You are not connected. Request cannot be sent: PingPongReq"));
    engine.Reconnect();
    Opened();
    EXPECT_EQ(Sent(), Afresh) << "the old session continues";
}

TEST_F(NetEngineTest, CanStopWhileItConnects) {
    engine.Disconnect();
    EXPECT_EQ(Heard(), "disconnected manual; ");
    // Fires the event of the abandoned attempt, which must not count as a connection.
    Opened();
    EXPECT_FALSE(engine.IsConnected());
    engine.Reconnect();
    EXPECT_EQ(sockets.lines.size(), 2u);
}

TEST_F(NetEngineTest, DisconnectsFromAServerThatRejectsIt) {
    Opened();
    // The 02 after the header is read as false, and the last byte is the error code. The first
    // refusal ends the connection, so the second, in the same block, must not be heard.
    Receive("08 00 01 02 01 00 00 00 45 01 08 00 01 02 01 00 00 00 45 01"); // the refusal, twice
    EXPECT_EQ(Heard(), "refused E WrongVersion; error The server rejects the greeting; ");
    EXPECT_FALSE(engine.IsConnecting());
    EXPECT_FALSE(engine.IsConnected());
    engine.Reconnect();
    Wait(61);
    EXPECT_EQ(sockets.lines.size(), 1u) << "the client returns to a server that rejected it";
}

TEST_F(NetEngineTest, StartsAgainIfTheServerForgotItsSession) {
    Opened();
    Receive(Welcome);
    engine.KillConnection();
    Wait(4);
    Opened();
    Sent();
    Receive("08 00 01 02 01 00 00 00 45 02");
    EXPECT_EQ(Sent(), Afresh);
    // No greeting has succeeded since the loss, so the client is still reconnecting, and this
    // error leads to another attempt instead of a report.
    Fails(ESocketFailure::ClosedByPeer); // the server may also end the connection
    Wait(4);
    Opened();
    EXPECT_EQ(Sent(), Afresh);
    Receive("07 00 01 01 01 00 00 00 5A");
    EXPECT_EQ(Heard(), "refused E InvalidSessionToken; ") << "a forgotten session is resumed";
    engine.KillConnection();
    Wait(4);
    Opened();
    EXPECT_EQ(Sent(), "10 00 01 01 00 00 00 54 01 00 00 00 31 01 00 00 00 5A")
        << "the token of the new session is missing";

    // The first refusal clears the token and leads to a new greeting. The second finds no token
    // left, so the client leaves.
    for (int i = 0; i < 2; i++) Receive("08 00 01 02 01 00 00 00 45 02");
    EXPECT_FALSE(engine.IsConnected()) << "the client stays with a server that rejects every greeting";
}

TEST_F(NetEngineTest, MeasuresTheAveragePing) {
    Opened();
    Receive(Welcome);
    EXPECT_EQ(engine.AverageRoundPing(), 0);
    // Eleven answers, of which the first drops out: nine of 1 second and one of 2 seconds average
    // 1100 ms, and the frame that handles each answer adds 20.
    for (float delay : {1.f, 1.f, 1.f, 1.f, 1.f, 1.f, 1.f, 1.f, 1.f, 1.f, 2.f}) {
        Sent();
        while (Sent().empty()) Wait(0.1f);
        Wait(delay);
        Receive("01 00 02");
    }
    EXPECT_NEAR(static_cast<double>(engine.AverageRoundPing()), 1120, 2)
        << "the average of the last ten pings, each with one frame of 20 ms";
}

TEST_F(NetEngineTest, SendsDatagramsBesideTheConnection) {
    engine.SendUdp(Data{1}); // there is no client for it
    engine.ConfigureUdp(std::make_unique<VzUdpClient>(sockets, mainThread, "host", 8, 9));
    EXPECT_EQ(sockets.Last().address, "host:8<9");
    subscriptions += engine.OnUdpResponse.Add([this](const Data& data) { heard += Hex(data); });
    engine.SendUdp(PingPongReq());
    engine.SendUdp(Data{7});
    // The datagram `01` from before the client existed is lost. A request keeps its length and
    // header, while raw data goes out as it is.
    EXPECT_EQ(Sent(), "01 00 02 07");
    Receive("01 02 03");
    EXPECT_EQ(Heard(), "01 02 03");
}

} // namespace
