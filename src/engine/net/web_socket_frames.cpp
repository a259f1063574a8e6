/*
 * Turns bytes into WebSocket messages and back without touching a socket: the caller sends what is
 * returned and passes in what arrives. `Greeting` must run before `Accepts`, as it stores the key
 * that the server's answer is tested against. Then `Read` collects bytes over several calls, cuts
 * complete frames off the front and joins their data into messages. `Frame` builds what goes out,
 * including the pongs and the farewell that `Read` gives to `answer`.
 */
#include "engine/net/web_socket_frames.h"

#include "engine/data/encodings.h"
#include "engine/data/text.h"

#include <openssl/sha.h>

#include <random>

std::string WebSocketFrames::Greeting(const std::string& host, const std::string& path) {
    std::random_device random;
    std::string number(16, '\0');
    for (char& byte : number) byte = static_cast<char>(random());
    key_ = Base64Encode(number);
    return Format(
        "GET {0} HTTP/1.1\r\nHost: {1}\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Key: {2}\r\n"
        "Sec-WebSocket-Version: 13\r\n\r\n",
        path, host, key_);
}

// The server proves that it understood the greeting by hashing the key together with a constant.
// Header names are compared in lower case because HTTP ignores their case, but the Base64 value
// must match exactly. Splitting at '\n' leaves a '\r' on each line, which has to be trimmed first.
bool WebSocketFrames::Accepts(std::string_view answer) const {
    if (!answer.starts_with("HTTP/1.1 101 ")) return false;
    std::string proof = key_ + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11"; // a constant of the protocol
    std::string digest(SHA_DIGEST_LENGTH, '\0');
    SHA1(reinterpret_cast<const uint8_t*>(proof.data()), proof.size(), reinterpret_cast<uint8_t*>(digest.data()));
    for (auto line : Split(answer, '\n')) {
        auto colon = line.find(':');
        if (colon != std::string_view::npos && ToLower(line.substr(0, colon)) == "sec-websocket-accept")
            return Trim(line.substr(colon + 1)) == Base64Encode(digest);
    }
    return false;
}

// Sends all data as one final frame (0x80). Lengths below 126 fit into the second byte; otherwise
// 126 or 127 announces 2 or 8 bytes, highest first. So 5 bytes give 0x85, and 300 bytes give 0xFE
// 0x01 0x2C.
WebSocketFrames::Data WebSocketFrames::Frame(Kind kind, std::span<const uint8_t> data) {
    Data frame{static_cast<uint8_t>(0x80 | kind)};
    int lengthBytes = data.size() < 126 ? 0 : data.size() < 65536 ? 2 : 8;
    frame.push_back(static_cast<uint8_t>(0x80 | (lengthBytes == 0 ? data.size() : lengthBytes == 2 ? 126 : 127)));
    for (int i = lengthBytes - 1; i >= 0; i--) frame.push_back(static_cast<uint8_t>(data.size() >> (8 * i)));

    // Clients must mask every frame, so that no device in between takes it for something else.
    static thread_local std::random_device random;
    uint32_t mask = random();
    size_t start = frame.size() + 4;
    for (int i = 0; i < 4; i++) frame.push_back(static_cast<uint8_t>(mask >> (8 * i)));
    frame.insert(frame.end(), data.begin(), data.end());
    for (size_t i = 0; i < data.size(); i++) frame[start + i] ^= static_cast<uint8_t>(mask >> (8 * (i % 4)));
    return frame;
}

bool WebSocketFrames::Read(std::span<const uint8_t> bytes, const std::function<void(Data)>& message,
                           const std::function<void(Data)>& answer) {
    arrived_.insert(arrived_.end(), bytes.begin(), bytes.end());
    size_t at = 0;
    while (arrived_.size() - at >= 2) {
        const uint8_t* head = arrived_.data() + at;
        bool last = head[0] & 0x80;
        auto kind = static_cast<Kind>(head[0] & 0x0f);
        uint64_t length = head[1] & 0x7f;
        size_t lengthBytes = length == 126 ? 2 : length == 127 ? 8 : 0;
        // The three reserved bits belong to extensions, which the greeting does not ask for, and a
        // server must not mask its frames.
        if ((head[0] & 0x70) || (head[1] & 0x80))
            throw std::runtime_error("The server sends frames of a kind that was not agreed on");
        if (arrived_.size() - at < 2 + lengthBytes) break;
        if (kind >= Close && (lengthBytes || !last))
            throw std::runtime_error("The server sends a control frame that is too long");
        if (lengthBytes) length = 0;
        for (size_t i = 0; i < lengthBytes; i++) length = length << 8 | head[2 + i];
        // Subtracting keeps a huge 64-bit length from overflowing a sum. It cannot go below zero,
        // as this check also limits `message_`.
        if (length > LongestMessage - message_.size())
            throw std::runtime_error(Format("A message is longer than {0} bytes", LongestMessage));
        if (arrived_.size() - at < 2 + lengthBytes + length) break;
        std::span data(head + 2 + lengthBytes, static_cast<size_t>(length));
        at += 2 + lengthBytes + static_cast<size_t>(length);

        switch (kind) {
        case Close: answer(Farewell()); return false;
        case Ping: answer(Frame(Pong, data)); break;
        case Pong: break;
        case Continuation:
        case Text:
        case Binary:
            // A continuation needs an open message, and a new message needs the last one to be
            // finished. Pings may come in between, as they leave `message_` alone.
            if ((kind == Continuation) != unfinished_)
                throw std::runtime_error("The server sends parts of messages in the wrong order");
            message_.insert(message_.end(), data.begin(), data.end());
            unfinished_ = !last;
            if (last) message(std::exchange(message_, {}));
            break;
        default:
            throw std::runtime_error(
                Format("The server sends a frame of the unknown kind {0}", static_cast<int>(kind)));
        }
    }
    arrived_.erase(arrived_.begin(), arrived_.begin() + static_cast<ptrdiff_t>(at));
    return true;
}
