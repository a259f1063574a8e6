// What goes over the line: frames of a length, a header that says what they are, and a body.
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
    std::string_view Name; // in the log
    std::function<void(ByteWriter&)> WriteBody = [](ByteWriter&) {};
};

/// Throws for one that is too long.
std::vector<uint8_t> GetRequestBytes(const Request& request);

/// Knows how to read the answers, by their headers.
class ExchangeManager {
public:
    using Reader = std::function<Boxed(ByteReader&)>;

    /// A second one for a header is an error.
    void RegisterResponseReader(uint8_t header, Reader reader);
    /// One that consists of its fields.
    template <class T>
    void RegisterResponseReader(uint8_t header) {
        RegisterResponseReader(header, [](ByteReader& reader) { return Boxed(reader.Read<T>()); });
    }
    /// Nothing, and an error in the log, for an unknown header.
    Boxed ReadResponse(uint8_t header, std::span<const uint8_t> body) const;

private:
    std::map<uint8_t, Reader> readers_;
};
