// For tests: connections whose other end is the test.
#pragma once

#include "engine/net/sockets.h"

// Nothing happens here by itself: the test plays the server by calling the events of a Line and
// reads what the code wrote from sent.
class FakeSockets final : public ISockets {
public:
    using Data = std::vector<uint8_t>;
    // Shared by the list and the socket, so a test can still read closed and endedOn after the
    // socket is destroyed.
    struct Line {
        std::string address;
        SocketEvents events;
        Data sent;
        bool closed = false;
        std::function<void()> onClose;
        std::thread::id endedOn;
    };

    std::unique_ptr<ISocket> ConnectTcp(const std::string& host, int port, SocketEvents events) override {
        return Open(host + ":" + std::to_string(port), std::move(events));
    }
    std::unique_ptr<ISocket> ConnectWebSocket(const std::string& url, SocketEvents events, bool onlyTls12) override {
        return Open(url + (onlyTls12 ? " TLS 1.2" : ""), std::move(events));
    }
    // Both ports go into the address: host "h", port 5 and own port 7 give "h:5<7".
    std::unique_ptr<ISocket> OpenUdp(const std::string& host, int port, int ownPort, SocketEvents events) override {
        return Open(host + ":" + std::to_string(port) + "<" + std::to_string(ownPort), std::move(events));
    }

    // Needs at least one opened connection, because back() of an empty vector is undefined.
    Line& Last() { return *lines.back(); }
    Data TakeSent() { return std::exchange(Last().sent, {}); }
    std::vector<std::shared_ptr<Line>> lines;

private:
    struct Socket final : ISocket {
        explicit Socket(std::shared_ptr<Line> l) : line(std::move(l)) {}
        ~Socket() override {
            Close();
            line->endedOn = std::this_thread::get_id();
        }
        void Write(Data data) override { line->sent.insert(line->sent.end(), data.begin(), data.end()); }
        void Close() override {
            // The flag is set before the call, so onClose runs once, even if the destructor closes
            // again.
            if (!std::exchange(line->closed, true) && line->onClose) line->onClose();
        }
        std::shared_ptr<Line> line;
    };
    std::unique_ptr<ISocket> Open(std::string address, SocketEvents events) {
        lines.push_back(std::make_shared<Line>(Line{std::move(address), std::move(events), {}}));
        return std::make_unique<Socket>(lines.back());
    }
};
