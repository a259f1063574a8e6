// Connections that stay open: TCP, UDP and WebSocket.
#pragma once

#include "engine/data/enums.h"

ENUM(ESocketFailure, Connect, Read, Write, ClosedByPeer)

/// What a socket tells, on its own thread: hand it on to the main thread before touching the game.
struct SocketEvents {
    std::function<void()> opened;
    /// Bytes as they arrive for TCP, whole messages for the others. `sender` is "address:port", for UDP only.
    std::function<void(std::vector<uint8_t> data, const std::string& sender)> received;
    /// `code` is the system's. The socket is closed then, except after a datagram that could not be sent.
    std::function<void(ESocketFailure failure, const std::string& reason, int code)> failed;
};

class ISocket {
public:
    /// Closes it and waits for its thread. Its own events may close it, but not destroy it.
    virtual ~ISocket() = default;
    /// Returns at once. What is written before it is open, or after it closed, is dropped.
    virtual void Write(std::vector<uint8_t> data) = 0;
    /// Nothing is told any more once this returns, except when an event of the socket itself calls it.
    virtual void Close() = 0;
};

class ISockets {
public:
    virtual ~ISockets() = default;
    /// The line is encrypted and the certificate checked, except to this machine itself.
    virtual std::unique_ptr<ISocket> ConnectTcp(const std::string& host, int port, SocketEvents events) = 0;
    /// "ws://host:port/path" or "wss://…"; the latter always checks the certificate, and with `onlyTls12` speaks
    /// nothing newer.
    virtual std::unique_ptr<ISocket> ConnectWebSocket(const std::string& url, SocketEvents events,
                                                      bool onlyTls12 = false) = 0;
    /// Sends to `host` and hears what comes from there to `ownPort` (0: any free one).
    virtual std::unique_ptr<ISocket> OpenUdp(const std::string& host, int port, int ownPort, SocketEvents events) = 0;
};

class Sockets final : public ISockets {
public:
    std::unique_ptr<ISocket> ConnectTcp(const std::string& host, int port, SocketEvents events) override;
    std::unique_ptr<ISocket> ConnectWebSocket(const std::string& url, SocketEvents events, bool onlyTls12) override;
    std::unique_ptr<ISocket> OpenUdp(const std::string& host, int port, int ownPort, SocketEvents events) override;
};
