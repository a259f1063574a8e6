/*
 * Runs a session on top of a `SocketClient`: it greets the server after each connect, pings it,
 * and passes the events of the socket client on as its own. The answer to the greeting decides
 * what follows. A success starts or resumes a session, and a refusal leads either to a greeting
 * without the session token or to the end of the connection. `isConnecting_` and `sessionToken_`
 * carry this state between the handlers.
 */
#include "services/sockets/net_engine.h"

#include "engine/log/log.h"

static constexpr uint8_t Handshake = 1, PingPong = 2;

Request HandshakeReq(std::string authToken, std::string apiVersion, std::string sessionToken) {
    // The request owns the texts, as `WriteBody` runs only later, when the request is turned into
    // bytes.
    return {
        Handshake, "HandshakeReq",
        [texts = std::array{std::move(authToken), std::move(apiVersion), std::move(sessionToken)}](ByteWriter& writer) {
            for (auto& text : texts)
                if (!text.empty()) writer.Write(text);
        }};
}

Request PingPongReq() { return {PingPong, "PingPongReq"}; }

ExchangeManager SessionExchangeManager() {
    ExchangeManager manager;
    // The body depends on its first field, so it needs a reader of its own: one text follows, the
    // token or the error, and an error code only after a refusal.
    manager.RegisterResponseReader(Handshake, [](ByteReader& reader) {
        HandshakeResp response;
        response.Success = reader.Read<bool>();
        (response.Success ? response.SessionToken : response.Error) = reader.Read<std::string>();
        if (!response.Success) response.ErrorCode = static_cast<ErrorCodeType>(reader.Read<uint8_t>());
        return Boxed(response);
    });
    manager.RegisterResponseReader<PingPongResp>(PingPong);
    return manager;
}

VzNetEngine::VzNetEngine(std::string authToken, std::string apiVersion, std::unique_ptr<SocketClient> socketClient,
                         int reconnectionSeconds, Clock& clock, Timers& timers)
    : authToken_(std::move(authToken)), apiVersion_(std::move(apiVersion)), socketClient_(std::move(socketClient)),
      clock_(clock), timers_(timers) {
    socketClient_->ReconnectionSeconds(reconnectionSeconds);
    events_ += socketClient_->OnConnect.Add([this](bool isReconnection) { HandleConnect(isReconnection); });
    events_ += socketClient_->OnResponse.Add([this](const Boxed& response) { HandleResponse(response); });
    events_ += socketClient_->OnDisconnect.Add([this](const std::string& reason) {
        isConnecting_ = false;
        pings_.End();
        OnDisconnected.Notify(reason);
    });
    events_ += socketClient_->OnReconnectionTry.Add([this](int attempt) { OnReconnectionTry.Notify(attempt); });
    events_ += socketClient_->OnIoError.Add([this](const std::string& message) {
        isConnecting_ = false;
        OnConnectError.Notify(message);
    });
}

void VzNetEngine::Connect(const std::string& host, int port) {
    host_ = host;
    port_ = port;
    if (socketClient_->HasLeft()) return;
    if (IsConnected()) return Log::Warning("Already connected");
    if (isConnecting_) return Log::Warning("A connection attempt is already in progress");
    isConnecting_ = true;
    socketClient_->Connect(host, port);
}

void VzNetEngine::Disconnect() {
    // The rest still runs after this error: a client that waits for its next attempt is neither
    // connected nor connecting here, but must stop too.
    if (!IsConnected() && !isConnecting_) Log::Error("You are not connected");
    socketClient_->ReconnectionSeconds(0);
    socketClient_->Disconnect("manual");
    pings_.End();
}

void VzNetEngine::Send(const Request& request) {
    if (IsConnected()) socketClient_->Send(request);
    else Log::Warning("You are not connected. Request cannot be sent: {0}", request.Name);
}

void VzNetEngine::HandleConnect(bool isReconnection) {
    OnConnected.Notify();
    pings_ = timers_.Every(
        4, [this] { Ping(); }, TimeIn::Unscaled);
    // A token is sent only to restore a lost connection. After `Disconnect`, the next greeting
    // starts a new session, though `sessionToken_` still holds the old one.
    Send(HandshakeReq(authToken_, apiVersion_, isReconnection ? sessionToken_ : ""));
}

void VzNetEngine::HandleResponse(const Boxed& response) {
    auto* handshake = response.As<HandshakeResp>();
    if (handshake) {
        if (handshake->Success) {
            // The flag stays set until a greeting succeeds, so a connection lost before the answer
            // counts as the same loss. Without a stored token there is nothing to resume, and the
            // new token is kept.
            bool isResumed = socketClient_->IsReconnecting() && !sessionToken_.empty();
            socketClient_->IsReconnecting(false);
            if (isResumed) OnConnectionResume.Notify();
            else sessionToken_ = handshake->SessionToken;
        }
        isConnecting_ = false;
    } else if (response.As<PingPongResp>() && lastPing_) {
        if (roundTrips_.size() == 10) roundTrips_.pop_front();
        roundTrips_.push_back(std::llround((clock_.UnscaledTime() - *lastPing_) * 1000));
    }
    OnResponse.Notify(response);
    if (!handshake || handshake->Success) return;
    // Clearing the token before the new greeting limits this to one retry: if the server refuses
    // that one too, `sessionToken_` is empty and the client leaves.
    bool hasForgotten = handshake->ErrorCode == ErrorCodeType::InvalidSessionToken && !sessionToken_.empty();
    if (!hasForgotten) return socketClient_->Leave("The server rejects the greeting");
    sessionToken_.clear();
    Send(HandshakeReq(authToken_, apiVersion_, sessionToken_));
}

void VzNetEngine::Ping() {
    // The timer goes on while a lost connection is being restored, so pings must be skipped then.
    if (!IsConnected()) return;
    lastPing_ = clock_.UnscaledTime();
    Send(PingPongReq());
}

// Rounds down to whole milliseconds, over at most the last ten answers: 1000 and 1101 give 1050.
int64_t VzNetEngine::AverageRoundPing() const {
    if (roundTrips_.empty()) return 0;
    return std::accumulate(roundTrips_.begin(), roundTrips_.end(), int64_t{0}) /
           static_cast<int64_t>(roundTrips_.size());
}

// --- datagrams ---

void VzNetEngine::ConfigureUdp(std::unique_ptr<VzUdpClient> client) {
    udpClient_ = std::move(client);
    events_ += udpClient_->OnResponse.Add([this](const std::vector<uint8_t>& data) { OnUdpResponse.Notify(data); });
}

void VzNetEngine::SendUdp(const Request& request) {
    if (udpClient_) udpClient_->Send(request);
}
void VzNetEngine::SendUdp(std::vector<uint8_t> data) {
    if (udpClient_) udpClient_->Send(std::move(data));
}
