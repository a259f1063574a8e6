/*
 * Feeds damaged frames to the analytics client and to the WebSocket parser over many rounds. There
 * is little to assert: a round passes if the data is read or refused without a crash or an
 * unexpected exception. The first test keeps one engine for as long as it stays connected, so
 * leftovers of one round can meet the next; the second starts each round with a fresh parser.
 */
#include "engine/net/web_socket_frames.h"
#include "model/encoding/damage.h"
#include "model/encoding/hex.h"
#include "services/services_harness.h"
#include "services/sockets/fake_sockets.h"
#include "services/sockets/net_engine.h"

namespace {

struct FramesFuzz : ServicesFixture {
    MainThread mainThread{loop};
    FakeSockets sockets;
    Damage damage;
};

/// Whatever a server sends, the game reads on or ends the connection.
TEST_F(FramesFuzz, AnalyticsFramesAreReadOrRejected) {
    auto good = Bytes("0A 00 01 01 04 00 00 00 61 62 63 64 01 00 02 0B 00 01 00 04 00 00 00 61 62 63 64 01 01 00 63");
    std::optional<VzNetEngine> engine;
    for (int round = 0; round < Damage::Rounds(5000); round++) {
        if (!engine || !engine->IsConnected()) { // the client never returns to a server that it has left
            engine.emplace("token", "1",
                           std::make_unique<SocketClient>(std::make_unique<TcpSocketLayer>(sockets, mainThread),
                                                          SessionExchangeManager(), clock, timers),
                           0, clock, timers);
            engine->Connect("host", 1);
            // The fake never opens a connection itself; the frame after it lets the main thread
            // handle the event.
            sockets.Last().events.opened();
            Frames(1);
            ASSERT_TRUE(engine->IsConnected());
        }
        auto bytes = good;
        damage.Apply(bytes);
        sockets.Last().events.received(bytes, "");
        Frames(1);
        // Keeps only the newest connection, so the list does not grow with each reconnect. Connect
        // has added one, so end() - 1 is valid.
        sockets.lines.erase(sockets.lines.begin(), sockets.lines.end() - 1);
        sockets.TakeSent();
    }
}

TEST_F(FramesFuzz, WebSocketFramesAreReadOrRejected) {
    auto good = Bytes("01 03 48 65 6C 89 04 70 69 6E 67 80 02 6C 6F 82 7E 00 7F");
    good.resize(good.size() + 127, 'x');
    for (uint8_t end : {0x88, 0x00}) good.push_back(end);
    for (int round = 0; round < Damage::Rounds(5000); round++) {
        auto bytes = good;
        damage.Apply(bytes);
        WebSocketFrames frames;
        try {
            for (size_t at = 0, size = 0; at < bytes.size(); at += size) {
                // At least one byte, so the loop moves on, and no more than is left: 148 bytes in
                // pieces of 40 end with one of 28.
                size = std::min(damage.Below(40) + 1, bytes.size() - at);
                if (!frames.Read(
                        std::span(bytes).subspan(at, size), [](auto) {}, [](auto) {}))
                    break;
            }
        } catch (const std::runtime_error&) { // the connection ends
        }
    }
}

} // namespace
