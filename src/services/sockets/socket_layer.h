// A connection that can be lost and restored. Everything here runs on the main thread. The sockets themselves have
// their own threads.
#pragma once

#include "engine/net/sockets.h"
#include "engine/streams/observers.h"
#include "engine/time/main_thread.h"

ENUM(ConnectState, Disconnected, Connecting, Connected)

class SocketLayer {
public:
    using Data = std::vector<uint8_t>;
    /// Bytes that may wait for the main thread. The connection ends if the server sends faster.
    static constexpr size_t MostWaiting = 128 * 1024;

    SocketLayer(ISockets& sockets, MainThread& mainThread) : sockets_(sockets), mainThread_(mainThread) {}
    SocketLayer(const SocketLayer&) = delete;
    virtual ~SocketLayer() { Kill(); }

    void Connect(const std::string& host, int port);
    bool IsConnected() const { return state_ == ConnectState::Connected; }
    /// Also cancels an attempt to connect.
    void Disconnect(const std::string& reason = "");
    /// Ends the connection without notifying anybody.
    void Kill();
    void Write(Data data);

    /// Can be called from any thread. It only closes the socket, so call `Disconnect` afterwards.
    void HangUp();

    Observers<> OnConnect;
    Observers<const std::string&> OnDisconnect; // after `Disconnect`, with its reason
    Observers<const std::string&> OnError;      // after any other end
    Observers<const Data&> OnData;

protected:
    virtual std::string_view Name() const = 0;
    virtual std::unique_ptr<ISocket> Open(ISockets& sockets, const std::string& host, int port,
                                          SocketEvents events) = 0;
    virtual void Receive(const Data& data) { OnData.Notify(data); }
    void HandleError(const std::string& text);

private:
    std::shared_ptr<ISocket> TakeSocket(std::shared_ptr<ISocket> next = nullptr);

    ISockets& sockets_;
    MainThread& mainThread_;
    ConnectState state_ = ConnectState::Disconnected;
    std::mutex mutex_; // guards `socket_` for `HangUp`
    std::shared_ptr<ISocket> socket_;
    std::shared_ptr<char> connection_; // new for each connection, so that late events of earlier ones are ignored
};

class TcpSocketLayer final : public SocketLayer {
public:
    using SocketLayer::SocketLayer;

private:
    std::string_view Name() const override { return "TcpSocketLayer"; }
    std::unique_ptr<ISocket> Open(ISockets& sockets, const std::string& host, int port, SocketEvents events) override {
        return sockets.ConnectTcp(host, port, std::move(events));
    }
};

/// Hosts must begin with "ws://" or "wss://".
class WebSocketLayer final : public SocketLayer {
public:
    WebSocketLayer(ISockets& sockets, MainThread& mainThread, bool security)
        : SocketLayer(sockets, mainThread), security_(security) {}

private:
    std::string_view Name() const override { return "WebSocketLayer"; }
    std::unique_ptr<ISocket> Open(ISockets& sockets, const std::string& host, int port, SocketEvents events) override;
    void Receive(const Data& data) override;

    bool security_; // allows only TLS 1.2
};
