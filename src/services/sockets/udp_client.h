// Sends and receives datagrams.
#pragma once

#include "services/sockets/messages.h"
#include "services/sockets/socket_layer.h"

// Turns requests into bytes, writes them to a single socket and publishes the datagrams that come
// back through `OnResponse`.
class VzUdpClient {
public:
    VzUdpClient(ISockets& sockets, MainThread& mainThread, const std::string& outHost, int outPort, int inPort);
    VzUdpClient(const VzUdpClient&) = delete;
    ~VzUdpClient();

    void Send(const Request& request) { Send(GetRequestBytes(request)); }
    void Send(std::vector<uint8_t> data) { socket_->Write(std::move(data)); }

    Observers<const std::vector<uint8_t>&> OnResponse;

private:
    // Queued callbacks hold weak pointers to this. It expires together with the client, which
    // tells them not to notify.
    std::shared_ptr<VzUdpClient*> alive_;
    std::unique_ptr<ISocket> socket_;
};
