/*
 * Builds the bytes of outgoing requests and hands incoming bodies to the reader registered for
 * their header.
 */
#include "services/sockets/messages.h"

#include "engine/log/log.h"

std::vector<uint8_t> GetRequestBytes(const Request& request) {
    ByteWriter writer;
    // Leaves room for the length, known only after the body. It counts the header but not itself:
    // a 1-byte header and 4-byte body end at 7, so length is 5.
    writer.Skip(2);
    writer.Write(request.Header);
    request.WriteBody(writer);
    size_t end = writer.Position(), length = end - 2;
    if (length > std::numeric_limits<int16_t>::max())
        throw std::length_error(Format("{0} is too long: {1} bytes", request.Name, length));
    writer.SeekZero();
    writer.Write(static_cast<int16_t>(length));
    // Moves back to the end, 2 + 5 = 7 in that example, before the bytes are taken.
    writer.Skip(length);
    return writer.ToArray();
}

void ExchangeManager::RegisterResponseReader(uint8_t header, Reader reader) {
    // emplace keeps an existing reader, so a duplicate header throws and the first reader stays.
    if (!readers_.emplace(header, std::move(reader)).second)
        throw std::invalid_argument(Format("Header {0} already has a reader", header));
}

Boxed ExchangeManager::ReadResponse(uint8_t header, std::span<const uint8_t> body) const {
    auto found = readers_.find(header);
    if (found == readers_.end()) {
        Log::Error("[EventHandler] -> no handler for header {0}", header);
        return {};
    }
    ByteReader reader(body);
    return found->second(reader);
}
