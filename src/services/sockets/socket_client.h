// Requests and answers over a connection, which is made again when it ends.
#pragma once

#include "engine/time/timers.h"
#include "services/sockets/messages.h"
#include "services/sockets/socket_layer.h"

class SocketClient {
public:
    SocketClient(std::unique_ptr<SocketLayer> socket, ExchangeManager exchangeManager, Clock& clock, Timers& timers);

    bool Connected() const { return socket_->IsConnected(); }
    void Connect(const std::string& host, int port);
    /// After any other reason than "manual" it connects again.
    void Disconnect(const std::string& reason);
    /// As if the connection had been lost.
    void KillConnection();
    void HangUp() { socket_->HangUp(); }
    /// A server with which there is no talking: it is not connected again in this run.
    void Leave(const std::string& reason);
    bool HasLeft() const { return hasLeft_; }
    void Send(const Request& request) { socket_->Write(GetRequestBytes(request)); }

    /// For how long it tries to connect again, once every four seconds; 0: not at all.
    int ReconnectionSeconds() const { return reconnectionSeconds_; }
    void ReconnectionSeconds(int seconds) { reconnectionSeconds_ = std::max(seconds, 0); }
    /// From the loss of a connection until somebody says that all is well again.
    bool IsReconnecting() const { return isReconnecting_; }
    void IsReconnecting(bool isReconnecting) { isReconnecting_ = isReconnecting; }

    Observers<bool> OnConnect; // again
    Observers<const std::string&> OnDisconnect, OnIoError, OnDataError;
    Observers<const Boxed&> OnResponse; // nothing for one of an unknown kind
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

    SocketLayer::Data arrived_; // the beginning of a frame whose end is still to come
    int reconnectionSeconds_ = 0, reconnectCounter_ = 0;
    int nonsense_ = 0; // frames of this connection that nobody could read
    bool isReconnecting_ = false, hasLeft_ = false;
    double reconnectUntil_ = 0;
    Subscription retry_;
    Subscriptions events_;
};
