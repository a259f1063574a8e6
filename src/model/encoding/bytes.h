// Values as plain bytes, for saves, analytics messages and static scenery. The bytes do not name their types: read the
// same types in the same order as they were written.
//
// | type | bytes |
// |---|---|
// | numbers, characters | the least significant byte first; a `char16_t` keeps its low byte only |
// | `bool` | 1 or 0; other values are read as false |
// | `std::optional` | 1 and the value, or 0 |
// | text, `std::vector` | the count as an `int32_t`, then the bytes or elements |
// | enumeration | 1 byte, `EObjectType` 2; a member of -1 is all ones |
// | described record, vector, rotation, colour | its fields; for a save record, the fields of its layout (layout.h) |
// | `Bounds` | centre and size |
// | cell of the building grid | its three numbers |
// | `Decimal` | low, middle and high word of the number, then scale and sign |
// | `ItemAccessState` | 1 byte of its id, 2 of its amount |
#pragma once

#include "engine/math/math.h"
#include "engine/store/decimal.h"
#include "model/encoding/layout.h"
#include "model/unit_item.h"

template <class T>
concept TextLike = std::convertible_to<const T&, std::string_view>;

class ByteWriter {
public:
    explicit ByteWriter(uint32_t layout = NewestLayout) : layout_(layout) {}

    template <class T>
    requires(!TextLike<T>) void Write(const T& value) { Write(&value, TypeOf<T>()); }
    void Write(const void* value, const TypeInfo& type);
    void Write(std::string_view text);
    void Write(char16_t character) { Write(static_cast<uint8_t>(character)); }
    void Write(const Decimal& value);
    void Write(const ItemAccessState& item);
    /// Writes the bytes without a count.
    void WriteBytes(std::span<const uint8_t> bytes);
    void WriteBytesAndSize(std::span<const uint8_t> bytes);

    /// Returns the index at which the next value is written. Bytes that are already there are replaced.
    size_t Position() const { return position_; }
    void Skip(size_t count) { position_ += count; }
    void SeekZero() { position_ = 0; }
    /// Returns everything before the position.
    std::vector<uint8_t> ToArray() const;

private:
    void WriteNumber(uint64_t number, size_t size);

    std::vector<uint8_t> buffer_;
    size_t position_ = 0;
    uint32_t layout_;
};

/// Throws `std::out_of_range` when it reads past the end, or reads a count that is larger than the remaining bytes
/// allow.
class ByteReader {
public:
    /// The bytes must outlive the reader.
    explicit ByteReader(std::span<const uint8_t> bytes, uint32_t layout = NewestLayout)
        : bytes_(bytes), layout_(layout) {}

    template <class T>
    T Read() {
        T value{};
        Read(&value, TypeOf<T>());
        return value;
    }
    /// Fills `value`. If `value` is null, skips its bytes.
    void Read(void* value, const TypeInfo& type);
    template <class T>
    void Skip() {
        Read(nullptr, TypeOf<T>());
    }
    Decimal ReadDecimal();
    ItemAccessState ReadItemState();
    std::span<const uint8_t> ReadBytes(int64_t count);
    std::span<const uint8_t> ReadBytesAndSize() { return ReadBytes(Read<int32_t>()); }

    size_t Position() const { return position_; }
    size_t Length() const { return bytes_.size(); }
    /// Can skip past the end. Then reading the next value throws.
    void Skip(size_t count) { position_ += count; }
    void SeekZero() { position_ = 0; }

private:
    int64_t Left() const { return static_cast<int64_t>(bytes_.size()) - static_cast<int64_t>(position_); }
    uint64_t ReadNumber(size_t size);
    [[noreturn]] void FailBlock(std::string_view what, int64_t count) const;
    /// Returns the smallest size of a value of this type, in bytes.
    int64_t Least(const TypeInfo& type) const;

    std::span<const uint8_t> bytes_;
    size_t position_ = 0;
    uint32_t layout_;
};
