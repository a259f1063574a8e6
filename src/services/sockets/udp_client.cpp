/*
 * Opens a UDP socket and passes each datagram it receives to the main thread, where the observers
 * of `OnResponse` are notified. A failure of the socket is only logged.
 */
#include "services/sockets/udp_client.h"

#include "engine/log/log.h"

VzUdpClient::VzUdpClient(ISockets& sockets, MainThread& mainThread, const std::string& outHost, int outPort, int inPort)
    : alive_(std::make_shared<VzUdpClient*>(this)) {
    SocketEvents events;
    // The weak pointer lets a datagram still queued when the client is destroyed be logged and
    // then dropped, instead of reaching a dead object.
    events.received = [&mainThread, alive = std::weak_ptr(alive_)](std::vector<uint8_t> data,
                                                                   const std::string& sender) {
        mainThread.Post([alive, sender, data = std::move(data)] {
            Log::Info("[R]Received data from {0}, result: {1}", sender, data.size());
            if (auto client = alive.lock()) (*client)->OnResponse.Notify(data);
        });
    };
    events.failed = [](ESocketFailure, const std::string& reason, int) { Log::Error("[UdpSocketLayer] {0}", reason); };
    socket_ = sockets.OpenUdp(outHost, outPort, inPort, std::move(events));
}

VzUdpClient::~VzUdpClient() = default;
