// Connections that stay open: TCP, UDP and WebSocket.
#pragma once

#include "engine/data/enums.h"
#include "engine/interface.h"

#include <cstdint>
#include <functional>
#include <memory>

ENUM(ESocketFailure, Connect, Read, Write, ClosedByPeer)

/// The events of a socket. They are called on the socket's own thread, so pass them to the main thread before touching
/// the game.
struct SocketEvents {
    std::function<void()> opened;
    /// For TCP, the bytes as they arrive; for UDP and WebSocket, whole messages. `sender` is "address:port", and is set
    /// only for UDP.
    std::function<void(std::vector<uint8_t> data, const std::string& sender)> received;
    /// `code` is the system's error code. The socket is closed now, except when a single UDP message could not be sent.
    std::function<void(ESocketFailure failure, const std::string& reason, int code)> failed;
};

/// The destructor closes the socket and waits for its thread. So events of the socket may close it, but not destroy it.
struct ISocket : Interface {
    /// Returns at once. Data that is written before the socket is open, or after it was closed, is dropped.
    virtual void Write(std::vector<uint8_t> data) = 0;
    /// There are no more events after this returns, except an event of the socket that called it.
    virtual void Close() = 0;
};

struct ISockets : Interface {
    /// The connection is encrypted and the certificate checked, except for connections to this machine.
    virtual std::unique_ptr<ISocket> ConnectTcp(const std::string& host, int port, SocketEvents events) = 0;
    /// "ws://host:port/path" or "wss://…". For "wss", the certificate is always checked, and `onlyTls12` allows no
    /// newer version of TLS.
    virtual std::unique_ptr<ISocket> ConnectWebSocket(const std::string& url, SocketEvents events,
                                                      bool onlyTls12 = false) = 0;
    /// Sends to `host`, and receives the messages from there on `ownPort` (0: any free port).
    virtual std::unique_ptr<ISocket> OpenUdp(const std::string& host, int port, int ownPort, SocketEvents events) = 0;
};

class Sockets final : public ISockets {
public:
    std::unique_ptr<ISocket> ConnectTcp(const std::string& host, int port, SocketEvents events) override;
    std::unique_ptr<ISocket> ConnectWebSocket(const std::string& url, SocketEvents events, bool onlyTls12) override;
    std::unique_ptr<ISocket> OpenUdp(const std::string& host, int port, int ownPort, SocketEvents events) override;
};
