// A session with a server: a greeting with a token, pings, and messages in both directions.
#pragma once

#include "services/sockets/socket_client.h"
#include "services/sockets/udp_client.h"

ENUM(ErrorCodeType, WrongVersion = 1, InvalidSessionToken, OtherError)

struct HandshakeResp {
    bool Success = false;
    std::string SessionToken, Error;
    std::optional<ErrorCodeType> ErrorCode;
    FIELDS(HandshakeResp, Success, SessionToken, Error, ErrorCode)
};
struct PingPongResp {
    FIELDS(PingPongResp)
};

/// Leaves out empty texts, as the server counts the texts that arrive.
Request HandshakeReq(std::string authToken, std::string apiVersion, std::string sessionToken);
Request PingPongReq();
/// The responses that every client of a server with sessions must be able to read.
ExchangeManager SessionExchangeManager();

class VzNetEngine {
public:
    VzNetEngine(std::string authToken, std::string apiVersion, std::unique_ptr<SocketClient> socketClient,
                int reconnectionSeconds, Clock& clock, Timers& timers);

    /// Adds a client for datagrams, which are sent beside the connection.
    void ConfigureUdp(std::unique_ptr<VzUdpClient> client);

    /// True from the call of `Connect` until the server has answered the greeting.
    bool IsConnecting() const { return isConnecting_; }
    bool IsConnected() const { return socketClient_->Connected(); }
    /// Returns the average milliseconds until a ping is answered. 0 before the first answer.
    int64_t AverageRoundPing() const;

    void Connect(const std::string& host, int port);
    void Reconnect() { Connect(host_, port_); }
    /// Ends the connection. From now on, lost connections are not restored, even after another `Connect`.
    void Disconnect();
    void KillConnection() { socketClient_->KillConnection(); }
    /// Can be called from any thread: see `SocketLayer::HangUp`.
    void HangUp() { socketClient_->HangUp(); }

    /// Requests without a connection are lost.
    void Send(const Request& request);
    void SendUdp(const Request& request);
    void SendUdp(std::vector<uint8_t> data);

    Observers<> OnConnected, OnConnectionResume;
    Observers<const std::string&> OnConnectError, OnDisconnected;
    Observers<const Boxed&> OnResponse;
    Observers<const std::vector<uint8_t>&> OnUdpResponse;
    Observers<int> OnReconnectionTry;

private:
    void HandleConnect(bool isReconnection);
    void HandleResponse(const Boxed& response);
    void Ping();

    std::string authToken_, apiVersion_, sessionToken_;
    std::unique_ptr<SocketClient> socketClient_;
    std::unique_ptr<VzUdpClient> udpClient_;
    const Clock& clock_;
    Timers& timers_;
    std::string host_;
    int port_ = 0;
    bool isConnecting_ = false;

    Subscription pings_;
    std::optional<float> lastPing_;
    std::deque<int64_t> roundTrips_;
    Subscriptions events_;
};
