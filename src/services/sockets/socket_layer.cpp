/*
 * Wraps a socket whose events arrive on its own thread and hands them to the main thread. Each
 * event is posted with a weak pointer to `connection_` and runs only while that connection lasts.
 * `Kill` drops the pointer, so whatever is still queued has no effect. Errors and `Disconnect`
 * both pass through `Kill` before they notify, so a listener can connect again at once.
 */
#include "services/sockets/socket_layer.h"

#include "engine/log/log.h"

static std::string TextOf(ESocketFailure failure, const std::string& reason) {
    switch (failure) {
    case ESocketFailure::Connect: return "Connection error: " + reason;
    case ESocketFailure::Read: return "General error reading data from socket: " + reason;
    case ESocketFailure::Write: return "Error writing to socket: " + reason;
    default: return "Connection closed by the remote side";
    }
}

std::shared_ptr<ISocket> SocketLayer::TakeSocket(std::shared_ptr<ISocket> next) {
    std::lock_guard lock(mutex_);
    // The old socket is returned rather than closed here, so that the lock is held only for the
    // swap.
    return std::exchange(socket_, std::move(next));
}

void SocketLayer::Connect(const std::string& host, int port) {
    if (state_ != ConnectState::Disconnected)
        return Log::Warning("[{0}] Call to Connect method ignored, as the socket is already connected", Name());
    state_ = ConnectState::Connecting;
    // This must precede `later`, which takes its weak pointer from here.
    connection_ = std::make_shared<char>();
    auto later = [this, connection = std::weak_ptr(connection_)](std::function<void()> event) {
        mainThread_.Post([connection, event = std::move(event)] {
            if (connection.lock()) event();
        });
    };
    SocketEvents events;
    events.opened = [this, later] {
        later([this] {
            state_ = ConnectState::Connected;
            OnConnect.Notify();
        });
    };
    events.received = [this, later, waiting = std::make_shared<std::atomic<size_t>>(0)](Data data, const std::string&) {
        // `fetch_add` returns the sum before this block. If nothing has been read yet, the third
        // block of 64 KiB finds 128 KiB and passes, while the fourth finds 192 KiB and ends the
        // connection. Blocks queued earlier are still read, as the error is posted behind them.
        if (waiting->fetch_add(data.size()) > MostWaiting) {
            HangUp();
            return later([this] { HandleError("The other side sends more than can be read"); });
        }
        later([this, waiting, data = std::move(data)] {
            *waiting -= data.size();
            Receive(data);
        });
    };
    events.failed = [this, later](ESocketFailure failure, const std::string& reason, int) {
        later([this, text = TextOf(failure, reason)] { HandleError(text); });
    };
    TakeSocket(Open(sockets_, host, port, std::move(events)));
}

void SocketLayer::Kill() {
    state_ = ConnectState::Disconnected;
    connection_ = nullptr;
    if (auto socket = TakeSocket()) socket->Close(); // after unlocking, as it waits for events that may call `HangUp`
}

void SocketLayer::HandleError(const std::string& text) {
    Kill();
    Log::Error("[{0}] {1}", Name(), text);
    OnError.Notify(text);
}

void SocketLayer::Disconnect(const std::string& reason) {
    if (state_ == ConnectState::Disconnected)
        return Log::Warning("[{0}] Calling disconnect when the socket is not connected", Name());
    Kill();
    OnDisconnect.Notify(reason);
}

void SocketLayer::HangUp() {
    std::shared_ptr<ISocket> socket;
    {
        std::lock_guard lock(mutex_);
        // The copy keeps the socket alive if the main thread calls `Kill` meanwhile.
        socket = socket_;
    }
    if (!socket) return;
    socket->Close();
    mainThread_.Post([socket = std::move(socket)] {}); // destroys the socket there, not on the socket's own thread
}

void SocketLayer::Write(Data data) {
    // This needs no lock: only the main thread replaces `socket_`, and `Write` runs there.
    if (IsConnected()) socket_->Write(std::move(data));
    else Log::Error("[{0}] Trying to write to disconnected socket", Name());
}

std::unique_ptr<ISocket> WebSocketLayer::Open(ISockets& sockets, const std::string& host, int port,
                                              SocketEvents events) {
    return sockets.ConnectWebSocket(Format("{0}:{1}", host, port), std::move(events), security_);
}

void WebSocketLayer::Receive(const Data& data) {
    if (data.empty()) HandleError("Connection closed by the remote side");
    else SocketLayer::Receive(data);
}
