// The client side of the WebSocket protocol: a greeting over HTTP, then messages in frames.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

class WebSocketFrames {
public:
    using Data = std::vector<uint8_t>;

    /// Returns the first text to send.
    std::string Greeting(const std::string& host, const std::string& path);
    /// Whether the server's answer, up to its empty line, accepts the greeting.
    bool Accepts(std::string_view answer) const;

    static Data Message(std::span<const uint8_t> data) { return Frame(Binary, data); }
    static Data Farewell() { return Frame(Close, {}); }

    /// Takes bytes as they arrive. Calls `message` for each complete message, and `answer` with data that must be sent
    /// back. Returns false once the server has closed the connection. Throws `std::runtime_error` if the server breaks
    /// the protocol.
    bool Read(std::span<const uint8_t> bytes, const std::function<void(Data)>& message,
              const std::function<void(Data)>& answer);

    static constexpr size_t LongestMessage = 16 * 1024 * 1024;

private:
    enum Kind : uint8_t { Continuation = 0, Text = 1, Binary = 2, Close = 8, Ping = 9, Pong = 10 };

    static Data Frame(Kind kind, std::span<const uint8_t> data);

    std::string key_;
    Data arrived_; // not yet a complete frame
    Data message_; // the frames of an unfinished message
    bool unfinished_ = false;
};
