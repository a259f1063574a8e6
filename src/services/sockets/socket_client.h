// Requests and responses over a connection. If `Disconnect` or `KillConnection` ends it, the client connects again.
// After an error of the socket, it does not.
#pragma once

#include "engine/time/timers.h"
#include "services/sockets/messages.h"
#include "services/sockets/socket_layer.h"

class SocketClient {
public:
    SocketClient(std::unique_ptr<SocketLayer> socket, ExchangeManager exchangeManager, Clock& clock, Timers& timers);

    bool Connected() const { return socket_->IsConnected(); }
    void Connect(const std::string& host, int port);
    /// Connects again, unless the reason is "manual".
    void Disconnect(const std::string& reason);
    /// Behaves as if the connection had been lost.
    void KillConnection();
    void HangUp() { socket_->HangUp(); }
    /// Leaves a server that sends invalid messages. `VzNetEngine` does not connect to it again.
    void Leave(const std::string& reason);
    bool HasLeft() const { return hasLeft_; }
    void Send(const Request& request) { socket_->Write(GetRequestBytes(request)); }

    /// How long the client tries to restore a lost connection, once every four seconds. 0: it does not try.
    int ReconnectionSeconds() const { return reconnectionSeconds_; }
    void ReconnectionSeconds(int seconds) { reconnectionSeconds_ = std::max(seconds, 0); }
    /// True from the loss of a connection until it is set to false.
    bool IsReconnecting() const { return isReconnecting_; }
    void IsReconnecting(bool isReconnecting) { isReconnecting_ = isReconnecting; }

    Observers<bool> OnConnect; // true if a lost connection was restored
    Observers<const std::string&> OnDisconnect, OnIoError, OnDataError;
    Observers<const Boxed&> OnResponse; // empty for an unknown type
    Observers<int> OnReconnectionTry;

private:
    void ReadFrames(const SocketLayer::Data& data);
    void CountNonsense();
    void Disconnected(const std::string& reason);
    void AttemptReconnection();

    std::unique_ptr<SocketLayer> socket_;
    ExchangeManager exchangeManager_;
    const Clock& clock_;
    Timers& timers_;
    std::string lastHost_;
    int lastTcpPort_ = 0;

    SocketLayer::Data arrived_; // the beginning of an incomplete frame
    int reconnectionSeconds_ = 0, reconnectCounter_ = 0;
    int nonsense_ = 0; // unreadable frames of this connection
    bool isReconnecting_ = false, hasLeft_ = false;
    double reconnectUntil_ = 0;
    Subscription retry_;
    Subscriptions events_;
};
