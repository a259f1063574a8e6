// Values as plain bytes: saves, messages of the analytics, static scenery. Nothing says what a byte means; who reads
// asks for the same types in the same order as who wrote.
//
// | type | bytes |
// |---|---|
// | numbers, characters | the least significant byte first; a `char16_t` keeps its low byte only |
// | `bool` | 1 or 0; whatever is not 1 reads as false |
// | `std::optional` | 1 and the value, or 0 |
// | text, `std::vector` | the count as an `int32_t`, then the bytes or elements |
// | enumeration | 1 byte, `EObjectType` 2; a member of -1 is all ones |
// | described record, vector, rotation, colour | its fields; of a save record those that its layout has (layout.h) |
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
    /// As they are, without a count.
    void WriteBytes(std::span<const uint8_t> bytes);
    void WriteBytesAndSize(std::span<const uint8_t> bytes);

    /// Where the next value goes; what stands there is overwritten.
    size_t Position() const { return position_; }
    void Skip(size_t count) { position_ += count; }
    void SeekZero() { position_ = 0; }
    /// What stands before the position.
    std::vector<uint8_t> ToArray() const;

private:
    void WriteNumber(uint64_t number, size_t size);

    std::vector<uint8_t> buffer_;
    size_t position_ = 0;
    uint32_t layout_;
};

/// Reading on behind the end throws `std::out_of_range`, and so does a count that the bytes cannot hold.
class ByteReader {
public:
    /// The bytes stay their owner's.
    explicit ByteReader(std::span<const uint8_t> bytes, uint32_t layout = NewestLayout)
        : bytes_(bytes), layout_(layout) {}

    template <class T>
    T Read() {
        T value{};
        Read(&value, TypeOf<T>());
        return value;
    }
    /// Into a new value, or into nothing: then it only goes past.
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
    /// Behind the end too; the next value then fails.
    void Skip(size_t count) { position_ += count; }
    void SeekZero() { position_ = 0; }

private:
    int64_t Left() const { return static_cast<int64_t>(bytes_.size()) - static_cast<int64_t>(position_); }
    uint64_t ReadNumber(size_t size);
    [[noreturn]] void FailBlock(std::string_view what, int64_t count) const;
    /// The fewest bytes that a value can have.
    int64_t Least(const TypeInfo& type) const;

    std::span<const uint8_t> bytes_;
    size_t position_ = 0;
    uint32_t layout_;
};
