/*
 * Adds a seal with a checksum to a record, and later checks the file and takes it apart. Reading
 * starts at the end, where the parts of fixed size are. A file without the mark is taken as a bare
 * record.
 */
#include "saves/seal.h"

#include <zlib.h>

// | bytes | |
// |---|---|
// | … | the record |
// | … | the seal |
// | 4 | the length of the seal |
// | 4 | the checksum of everything before it |
// | 8 | the mark |
static constexpr uint8_t Mark[] = {'S', 'a', 'v', 'e', 'S', 'e', 'a', 'l'};
static constexpr size_t EndSize = 4 + 4 + sizeof Mark;

static uint32_t Checksum(std::span<const uint8_t> bytes) {
    return static_cast<uint32_t>(crc32_z(0, bytes.data(), bytes.size()));
}

std::vector<uint8_t> Sealed(std::vector<uint8_t> record, const Seal& seal) {
    ByteWriter writer;
    writer.WriteBytes(record);
    writer.Write(seal);
    writer.Write(static_cast<uint32_t>(writer.Position() - record.size()));
    writer.Write(Checksum(writer.ToArray()));
    writer.WriteBytes(Mark);
    return writer.ToArray();
}

std::optional<Unsealed> Unseal(std::span<const uint8_t> file) {
    if (file.size() < EndSize || !std::ranges::equal(file.last(sizeof Mark), Mark)) return Unsealed{file, {}};
    ByteReader end(file.last(EndSize));
    size_t size = end.Read<uint32_t>(), left = file.size() - EndSize;
    // In a file of 100 bytes, `left` is 84 and the checksum covers 88, as it includes the length.
    // A length above `left` would make the subtraction below wrap around.
    if (end.Read<uint32_t>() != Checksum(file.first(left + 4)) || size > left) return std::nullopt;
    // The record is a view into `file`, which must outlive it.
    return Unsealed{file.first(left - size), ByteReader(file.subspan(left - size, size)).Read<Seal>()};
}
