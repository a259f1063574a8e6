/*
 * Cuts the byte stream of a `SocketLayer` into frames, hands them to their readers, and restores
 * lost connections. Bytes gather in `arrived_` until a frame is complete. Losses go through
 * `Disconnected`, which opens a time window, and `AttemptReconnection`, which plans one attempt. A
 * failed attempt comes back as an error of the socket and plans the next, until the window closes.
 */
#include "services/sockets/socket_client.h"

#include "engine/log/log.h"
#include "engine/log/printable.h"

static constexpr std::string_view ForGood = "manual";

SocketClient::SocketClient(std::unique_ptr<SocketLayer> socket, ExchangeManager exchangeManager, Clock& clock,
                           Timers& timers)
    : socket_(std::move(socket)), exchangeManager_(std::move(exchangeManager)), clock_(clock), timers_(timers) {
    events_ += socket_->OnConnect.Add([this] {
        reconnectCounter_ = nonsense_ = 0;
        // Half a frame of the old connection would shift the frames of the new one.
        arrived_.clear();
        OnConnect.Notify(isReconnecting_);
    });
    events_ += socket_->OnData.Add([this](const SocketLayer::Data& data) { ReadFrames(data); });
    events_ += socket_->OnDisconnect.Add([this](const std::string& reason) { Disconnected(reason); });
    events_ += socket_->OnError.Add([this](const std::string& text) {
        if (isReconnecting_) AttemptReconnection();
        else OnIoError.Notify(text);
    });
}

void SocketClient::Connect(const std::string& host, int port) {
    lastHost_ = host;
    lastTcpPort_ = port;
    socket_->Connect(host, port);
}

void SocketClient::Disconnect(const std::string& reason) {
    socket_->Disconnect(reason);
    if (reason == ForGood && isReconnecting_) Disconnected(reason); // the closed socket does not report this
}

void SocketClient::KillConnection() {
    socket_->Kill();
    // `Kill` notifies nobody, so the loss is handled here.
    Disconnected("");
}

// --- reading ---

void SocketClient::ReadFrames(const SocketLayer::Data& data) {
    arrived_.insert(arrived_.end(), data.begin(), data.end());
    auto fail = [this](const std::string& reason) {
        Log::Error("## SocketDataError: {0}", Excerpt(reason));
        OnDataError.Notify(reason);
        CountNonsense();
    };
    size_t at = 0;
    while (arrived_.size() - at >= 2) {
        auto length = ByteReader(std::span(arrived_).subspan(at)).Read<int16_t>();
        if (length < 1) {
            arrived_.clear(); // the start of the next frame is unknown
            return fail(Format("A frame has an impossible length: {0}", length));
        }
        // The length counts the header but not itself: `03 00 08 01 00` has length 3 and ends at 0
        // + 2 + 3 = 5.
        size_t end = at + 2 + static_cast<size_t>(length);
        if (arrived_.size() < end) break;
        SocketLayer::Data frame(arrived_.begin() + static_cast<ptrdiff_t>(at + 2),
                                arrived_.begin() + static_cast<ptrdiff_t>(end));
        // Moving on before reading means that a frame whose reader throws is skipped, and the next
        // one is still read.
        at = end;
        std::optional<Boxed> response;
        try {
            response = exchangeManager_.ReadResponse(frame[0], std::span(frame).subspan(1));
        } catch (const std::exception& e) {
            fail(e.what());
        }
        if (response) FrameLoop::Guarded([&] { OnResponse.Notify(*response); });
        if (response && response->IsEmpty()) CountNonsense();
        if (!socket_->IsConnected()) return arrived_.clear(); // a listener has ended the connection
    }
    arrived_.erase(arrived_.begin(), arrived_.begin() + static_cast<ptrdiff_t>(at));
}

void SocketClient::CountNonsense() {
    constexpr int Patience = 100;
    // Frames that cannot be read and unknown headers count alike, and the 101st ends the
    // connection.
    if (++nonsense_ > Patience && socket_->IsConnected()) Leave("The server sends invalid messages");
}

void SocketClient::Leave(const std::string& reason) {
    Log::Error("[SocketClient] {0}", reason);
    hasLeft_ = true;
    socket_->Kill();
    isReconnecting_ = false;
    OnIoError.Notify(reason);
}

// --- restoring the connection ---

void SocketClient::Disconnected(const std::string& reason) {
    if ((!isReconnecting_ && reconnectionSeconds_ == 0) || reason == ForGood) {
        retry_.End();
        isReconnecting_ = false;
        return OnDisconnect.Notify(reason);
    }
    // Only the first loss sets the limit. If the connection is lost again before `isReconnecting_`
    // is cleared, the old limit still holds.
    if (!std::exchange(isReconnecting_, true))
        reconnectUntil_ = clock_.UnscaledTime() + static_cast<double>(reconnectionSeconds_);
    AttemptReconnection();
}

void SocketClient::AttemptReconnection() {
    double left = reconnectUntil_ - clock_.UnscaledTime();
    // The limit is checked only when an attempt is planned. With 10 seconds, attempts start after
    // about 4, 8 and 12 seconds if each fails at once, and the client gives up after the third.
    if (left <= 0) {
        isReconnecting_ = false;
        return OnDisconnect.Notify("");
    }
    reconnectCounter_++;
    Log::Info("Reconnection attempt: {0} - time left:{1} sec.", reconnectCounter_, left);
    retry_ = timers_.After(
        4, [this] { socket_->Connect(lastHost_, lastTcpPort_); }, TimeIn::Unscaled);
    OnReconnectionTry.Notify(reconnectCounter_);
}
