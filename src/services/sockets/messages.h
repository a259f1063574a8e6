// The messages of a connection. Each frame has a length, a header that gives its type, and a body.
//
// | bytes | |
// |---|---|
// | 2 | the length of the rest, as an `int16_t` |
// | 1 | header |
// | … | body |
#pragma once

#include "engine/data/boxed.h"
#include "model/encoding/bytes.h"

struct Request {
    uint8_t Header = 0;
    std::string_view Name; // for the log
    std::function<void(ByteWriter&)> WriteBody = [](ByteWriter&) {};
};

/// Throws if the request is too long.
std::vector<uint8_t> GetRequestBytes(const Request& request);

/// Reads responses by their headers.
class ExchangeManager {
public:
    using Reader = std::function<Boxed(ByteReader&)>;

    /// Throws if the header already has a reader.
    void RegisterResponseReader(uint8_t header, Reader reader);
    /// For a response that consists of the fields of `T`.
    template <class T>
    void RegisterResponseReader(uint8_t header) {
        RegisterResponseReader(header, [](ByteReader& reader) { return Boxed(reader.Read<T>()); });
    }
    /// Returns an empty value and logs an error if the header is unknown.
    Boxed ReadResponse(uint8_t header, std::span<const uint8_t> body) const;

private:
    std::map<uint8_t, Reader> readers_;
};
