#include "engine/net/sockets.h"

#include "engine/data/text.h"
#include "engine/log/printable.h"
#include "engine/net/curl.h"
#include "engine/net/http.h"
#include "engine/net/web_socket_frames.h"
#include "engine/time/frame_loop.h"

#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

using Data = std::vector<uint8_t>;
constexpr long ConnectSeconds = 15;
constexpr size_t MostWaiting = 16 << 20; // bytes that wait to be sent

struct Failure {
    ESocketFailure failure;
    std::string reason;
    int code = 0;
};
Failure SystemFailure(ESocketFailure failure, int code = errno) {
    return {failure, std::generic_category().message(code), code};
}

/// The base class of all sockets. `Run` has its own thread, which reads, writes and calls the events.
class Connection {
public:
    explicit Connection(SocketEvents events) : events_(std::move(events)) {}
    virtual ~Connection() { curl_multi_cleanup(wait_); }

    void Write(Data data) {
        if (!open_) return;
        {
            std::lock_guard lock(queue_);
            Queue(std::move(data));
        }
        curl_multi_wakeup(wait_);
    }

    void Close() {
        closing_ = true;
        curl_multi_wakeup(wait_);
        std::lock_guard untilToldAll(telling_);
    }

    void Run() {
        try {
            Connect();
            open_ = !closing_;
            Tell([this] {
                if (events_.opened) events_.opened();
            });
            Data buffer(65536);
            while (!closing_) {
                auto count = Receive(buffer);
                if (count) Received(std::span(buffer).first(*count));
                bool more = SendWaiting();
                if (count) continue; // there may be more data
                curl_waitfd ready{socket_, static_cast<short>(CURL_WAIT_POLLIN | (more ? CURL_WAIT_POLLOUT : 0)), 0};
                curl_multi_poll(wait_, &ready, 1, 60000, nullptr);
            }
            if (open_) {
                Farewell();
                SendWaiting();
            }
            open_ = false;
            Disconnect();
        } catch (const Failure& failure) {
            open_ = false;
            Disconnect();
            Tell(failure);
        }
    }

protected:
    /// These functions run on the socket's thread, and throw `Failure`.
    virtual void Connect() = 0;
    /// Returns the number of bytes received; none if there is nothing now.
    virtual std::optional<size_t> Receive(std::span<uint8_t> buffer) = 0;
    /// Returns the number of bytes that need not be sent again; 0 if nothing can be sent now.
    virtual size_t Send(std::span<const uint8_t> data) = 0;
    virtual void Received(std::span<const uint8_t> data) { Tell(data); }
    /// Adds data to the queue. The caller must hold the lock `queue_`.
    virtual void Queue(Data data) {
        waitingBytes_ += data.size();
        waiting_.push_back(std::move(data));
    }
    virtual void Farewell() {}
    virtual void Disconnect() = 0;

    void Tell(std::span<const uint8_t> data, const std::string& sender = {}) {
        Tell([&] {
            if (events_.received) events_.received(Data(data.begin(), data.end()), sender);
        });
    }
    void Tell(const Failure& failure) {
        Tell([&] {
            if (events_.failed) events_.failed(failure.failure, failure.reason, failure.code);
        });
    }
    void Tell(const std::function<void()>& event) {
        std::lock_guard lock(telling_);
        if (!closing_) FrameLoop::Guarded(event);
    }

    /// Sends data that is waiting. Returns whether some is left.
    bool SendWaiting() {
        while (true) {
            Data* first; // stays valid while other data is added
            {
                std::lock_guard lock(queue_);
                if (waiting_.empty()) return false;
                if (waitingBytes_ > MostWaiting)
                    throw Failure{ESocketFailure::Write, "The other side does not accept any data"};
                first = &waiting_.front();
            }
            size_t sent = Send(std::span(*first).subspan(sent_));
            if (sent == 0 && !first->empty()) return true;
            sent_ += sent;
            if (sent_ < first->size()) continue;
            sent_ = 0;
            std::lock_guard lock(queue_);
            waitingBytes_ -= waiting_.front().size();
            waiting_.pop_front();
        }
    }

    std::atomic<bool> closing_ = false;
    CURLM* wait_ = NewTransfers();
    int socket_ = -1;
    std::mutex queue_;

private:
    SocketEvents events_;
    std::recursive_mutex telling_; // held during an event, so that `Close` waits for its end
    std::atomic<bool> open_ = false;
    std::deque<Data> waiting_;
    size_t waitingBytes_ = 0;
    size_t sent_ = 0; // bytes of `waiting_.front()` that have been sent
};

/// Lets libcurl connect, with encryption for "https". After that, sends and receives plain bytes, without HTTP.
class TcpConnection : public Connection {
public:
    TcpConnection(const std::string& url, SocketEvents events)
        : Connection(std::move(events)), line_(NewTransfer(url, error_)) {
        curl_easy_setopt(line_, CURLOPT_CONNECT_ONLY, 1L);
        curl_easy_setopt(line_, CURLOPT_CONNECTTIMEOUT, ConnectSeconds);
        curl_easy_setopt(line_, CURLOPT_TCP_KEEPALIVE, 1L);
        curl_easy_setopt(line_, CURLOPT_PROXY, ""); // no proxy, as proxies are for web pages
        curl_easy_setopt(line_, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
    }

protected:
    void Connect() override {
        curl_multi_add_handle(wait_, line_);
        while (!closing_) {
            int count = 0;
            curl_multi_perform(wait_, &count);
            if (CURLMsg* message = curl_multi_info_read(wait_, &count)) {
                if (message->data.result != CURLE_OK) Fail(ESocketFailure::Connect, message->data.result);
                curl_easy_getinfo(line_, CURLINFO_ACTIVESOCKET, &socket_);
                return;
            }
            curl_multi_poll(wait_, nullptr, 0, 1000, nullptr);
        }
    }
    std::optional<size_t> Receive(std::span<uint8_t> buffer) override {
        size_t count = 0;
        auto result = curl_easy_recv(line_, buffer.data(), buffer.size(), &count);
        if (result == CURLE_AGAIN) return std::nullopt;
        if (result != CURLE_OK) Fail(ESocketFailure::Read, result);
        if (count == 0) throw Failure{ESocketFailure::ClosedByPeer, "The other side closed the connection"};
        return count;
    }
    size_t Send(std::span<const uint8_t> data) override {
        size_t count = 0;
        auto result = curl_easy_send(line_, data.data(), data.size(), &count);
        if (result != CURLE_OK && result != CURLE_AGAIN) Fail(ESocketFailure::Write, result);
        return count;
    }

    void Disconnect() override {
        curl_multi_remove_handle(wait_, line_);
        curl_easy_cleanup(std::exchange(line_, nullptr));
    }

private:
    [[noreturn]] void Fail(ESocketFailure failure, CURLcode result) {
        long code = 0;
        curl_easy_getinfo(line_, CURLINFO_OS_ERRNO, &code);
        throw Failure{failure, *error_ ? error_ : curl_easy_strerror(result), static_cast<int>(code)};
    }

    char error_[CURL_ERROR_SIZE] = "";

protected:
    CURL* line_;
};

class WebSocket final : public TcpConnection {
public:
    /// `address` is the part after "ws://" or "wss://".
    WebSocket(const std::string& address, bool secure, bool onlyTls12, SocketEvents events)
        : TcpConnection((secure ? "https://" : "http://") + address, std::move(events)) {
        auto slash = std::min(address.find('/'), address.size());
        host_ = address.substr(0, slash);
        path_ = slash == address.size() ? "/" : address.substr(slash);
        if (onlyTls12)
            curl_easy_setopt(line_, CURLOPT_SSLVERSION,
                             long{CURL_SSLVERSION_TLSv1_2} | long{CURL_SSLVERSION_MAX_TLSv1_2});
    }

protected:
    void Connect() override {
        TcpConnection::Connect();
        auto greeting = frames_.Greeting(host_, path_);
        if (!closing_) Send({reinterpret_cast<const uint8_t*>(greeting.data()), greeting.size()});
        auto latest = std::chrono::steady_clock::now() + std::chrono::seconds(ConnectSeconds);
        std::string answer;
        while (!closing_) {
            uint8_t byte = 0; // one byte at a time, because frames follow right after the answer
            if (!Receive({&byte, 1})) {
                if (std::chrono::steady_clock::now() > latest)
                    throw Failure{ESocketFailure::Connect, "The server does not answer"};
                curl_waitfd ready{socket_, CURL_WAIT_POLLIN, 0};
                curl_multi_poll(wait_, &ready, 1, 1000, nullptr);
                continue;
            }
            answer += static_cast<char>(byte);
            if (answer.ends_with("\r\n\r\n") || answer.size() > 16384) break;
        }
        if (!closing_ && !frames_.Accepts(answer))
            throw Failure{ESocketFailure::Connect, Format("The server does not support WebSocket: {0}",
                                                          Excerpt(answer.substr(0, answer.find('\r'))))};
    }
    void Received(std::span<const uint8_t> data) override {
        bool goesOn = true;
        try {
            goesOn = frames_.Read(
                data, [this](Data message) { Tell(message); },
                [this](Data answer) {
                    std::lock_guard lock(queue_);
                    TcpConnection::Queue(std::move(answer));
                });
        } catch (const std::runtime_error& e) {
            throw Failure{ESocketFailure::Read, e.what()};
        }
        if (goesOn) return;
        SendWaiting();
        throw Failure{ESocketFailure::ClosedByPeer, "The other side closed the connection"};
    }
    void Queue(Data data) override { TcpConnection::Queue(WebSocketFrames::Message(data)); }
    void Farewell() override {
        std::lock_guard lock(queue_);
        TcpConnection::Queue(WebSocketFrames::Farewell());
    }

private:
    std::string host_, path_;
    WebSocketFrames frames_;
};

class UdpSocket final : public Connection {
public:
    UdpSocket(std::string host, int port, int ownPort, SocketEvents events)
        : Connection(std::move(events)), host_(std::move(host)), port_(port), ownPort_(ownPort) {}

protected:
    void Connect() override {
        addrinfo wanted{}, *found = nullptr;
        wanted.ai_family = AF_INET;
        wanted.ai_socktype = SOCK_DGRAM;
        int error = getaddrinfo(host_.c_str(), std::to_string(port_).c_str(), &wanted, &found);
        if (error) throw Failure{ESocketFailure::Connect, gai_strerror(error), error};
        std::memcpy(&peer_, found->ai_addr, sizeof peer_);
        freeaddrinfo(found);

        socket_ = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
        if (socket_ < 0) throw SystemFailure(ESocketFailure::Connect);
        int yes = 1, bufferSize = 1 << 20;
        setsockopt(socket_, SOL_SOCKET, SO_BROADCAST, &yes, sizeof yes);
        setsockopt(socket_, SOL_SOCKET, SO_RCVBUF, &bufferSize, sizeof bufferSize);
        setsockopt(socket_, SOL_SOCKET, SO_SNDBUF, &bufferSize, sizeof bufferSize);
        sockaddr_in own{};
        own.sin_family = AF_INET;
        own.sin_port = htons(static_cast<uint16_t>(ownPort_));
        if (bind(socket_, reinterpret_cast<sockaddr*>(&own), sizeof own) != 0)
            throw SystemFailure(ESocketFailure::Connect);
    }
    std::optional<size_t> Receive(std::span<uint8_t> buffer) override {
        socklen_t size = sizeof sender_;
        auto count = recvfrom(socket_, buffer.data(), buffer.size(), 0, reinterpret_cast<sockaddr*>(&sender_), &size);
        if (count < 0 && (errno == EAGAIN || errno == EINTR)) return std::nullopt;
        if (count < 0) throw SystemFailure(ESocketFailure::Read);
        return static_cast<size_t>(count);
    }
    void Received(std::span<const uint8_t> data) override {
        // Ignores other senders, as anybody can send to an open port. After a broadcast, everybody may answer.
        bool toMany = peer_.sin_addr.s_addr == INADDR_BROADCAST || IN_MULTICAST(ntohl(peer_.sin_addr.s_addr));
        if (!toMany && sender_.sin_addr.s_addr != peer_.sin_addr.s_addr) return;
        auto* part = reinterpret_cast<const uint8_t*>(&sender_.sin_addr);
        Tell(data, Format("{0}.{1}.{2}.{3}:{4}", part[0], part[1], part[2], part[3], ntohs(sender_.sin_port)));
    }
    size_t Send(std::span<const uint8_t> data) override {
        auto sent = sendto(socket_, data.data(), data.size(), 0, reinterpret_cast<sockaddr*>(&peer_), sizeof peer_);
        if (sent < 0 && errno == EAGAIN) return 0;
        if (sent < 0) Tell(SystemFailure(ESocketFailure::Write));
        return data.size();
    }
    void Disconnect() override {
        if (socket_ >= 0) close(socket_);
    }

private:
    std::string host_;
    int port_, ownPort_;
    sockaddr_in peer_{}, sender_{};
};

class Socket final : public ISocket {
public:
    explicit Socket(std::unique_ptr<Connection> connection)
        : connection_(std::move(connection)), thread_([this] { connection_->Run(); }) {}
    ~Socket() override {
        connection_->Close();
        thread_.join();
    }
    void Write(Data data) override { connection_->Write(std::move(data)); }
    void Close() override { connection_->Close(); }

private:
    std::unique_ptr<Connection> connection_;
    std::thread thread_;
};

} // namespace

std::unique_ptr<ISocket> Sockets::ConnectTcp(const std::string& host, int port, SocketEvents events) {
    std::string plain = Format("http://{0}:{1}", host, port);
    return std::make_unique<Socket>(std::make_unique<TcpConnection>(
        IsPrivate(plain) ? plain : Format("https://{0}:{1}", host, port), std::move(events)));
}

std::unique_ptr<ISocket> Sockets::ConnectWebSocket(const std::string& url, SocketEvents events, bool onlyTls12) {
    bool secure = url.starts_with("wss://");
    if (!secure && !url.starts_with("ws://"))
        throw std::invalid_argument(Format("[Sockets] {0} does not begin with ws:// or wss://", url));
    return std::make_unique<Socket>(
        std::make_unique<WebSocket>(url.substr(secure ? 6 : 5), secure, onlyTls12, std::move(events)));
}

std::unique_ptr<ISocket> Sockets::OpenUdp(const std::string& host, int port, int ownPort, SocketEvents events) {
    return std::make_unique<Socket>(std::make_unique<UdpSocket>(host, port, ownPort, std::move(events)));
}
