/*
 * Turns described values into bytes and back by walking through their type descriptions. The
 * writer and the reader branch on the same kinds and must be changed together, as the bytes hold
 * no type names to recover from a mismatch. Both move a position forward with each value, and both
 * leave out record fields that are not in their layout, so they need the same layout. The writer
 * enlarges its buffer when needed, while the reader checks the remaining bytes and throws.
 */
#include "model/encoding/bytes.h"

#include "engine/data/math_fields.h"
#include "engine/data/text.h"
#include "model/records/constructions_map.h"
#include "model/records/keys.h"

namespace {

// Takes the bits of a number of 1, 2, 4 or 8 bytes without converting them. A float therefore
// keeps its exact bit pattern.
uint64_t Load(const void* value, size_t size) {
    switch (size) {
    case 1: return *static_cast<const uint8_t*>(value);
    case 2: return *static_cast<const uint16_t*>(value);
    case 4: return *static_cast<const uint32_t*>(value);
    default: return *static_cast<const uint64_t*>(value);
    }
}

// The reverse of `Load`. Only the lowest `size` bytes of the number are kept, so an enum value of
// -1, held as all ones, becomes -1 again at any size.
void Store(void* value, size_t size, uint64_t number) {
    switch (size) {
    case 1: *static_cast<uint8_t*>(value) = static_cast<uint8_t>(number); break;
    case 2: *static_cast<uint16_t*>(value) = static_cast<uint16_t>(number); break;
    case 4: *static_cast<uint32_t*>(value) = static_cast<uint32_t>(number); break;
    default: *static_cast<uint64_t*>(value) = number;
    }
}

/// The size of an enumeration value. Existing files depend on it.
size_t WidthOf(const EnumInfo& enumeration) { return &enumeration == &EnumOf<EObjectType>() ? 2 : 1; }

// Compares addresses, which relies on `TypeOf` returning the same object for a type each time.
bool IsFourFloats(const TypeInfo& type) { return &type == &TypeOf<Quaternion>() || &type == &TypeOf<Color>(); }

[[noreturn]] void FailFor(const TypeInfo& type) {
    throw std::logic_error(Format("A {0} cannot be written as bytes", type.name));
}

} // namespace

// The shifts put the lowest byte first: 300 in two bytes becomes 44, 1. The buffer grows but never
// shrinks here, so writing after `SeekZero` replaces bytes and keeps the later ones. A gap left by
// `Skip` is filled with zeros once something is written behind it.
void ByteWriter::WriteNumber(uint64_t number, size_t size) {
    if (buffer_.size() < position_ + size) buffer_.resize(position_ + size);
    for (size_t i = 0; i < size; i++) buffer_[position_++] = static_cast<uint8_t>(number >> i * 8);
}

void ByteWriter::Write(const void* value, const TypeInfo& type) {
    switch (type.kind) {
    case TypeKind::Bool: return WriteNumber(*static_cast<const bool*>(value), 1);
    case TypeKind::Int:
    case TypeKind::Float: return WriteNumber(Load(value, type.size), type.size);
    // The value is loaded at its size in memory but written at its size in the file. With one
    // byte, -1 becomes 255, which `Read` turns back.
    case TypeKind::Enum: return WriteNumber(Load(value, type.size), WidthOf(type.enumeration()));
    case TypeKind::Text: return Write(std::string_view(*static_cast<const std::string*>(value)));
    case TypeKind::Optional:
        WriteNumber(type.count(value), 1);
        // An absent value takes up just the one byte, with no filler after it.
        if (type.count(value)) Write(type.at(value, 0), type.element());
        return;
    case TypeKind::List:
        WriteNumber(type.count(value), 4);
        for (size_t i = 0; i < type.count(value); i++) Write(type.at(value, i), type.element());
        return;
    case TypeKind::Record:
        for (const Field& field : type.fields().fields)
            if (IsIn(field, layout_)) Write(field.In(value), field.type());
        return;
    default: break;
    }
    if (IsFourFloats(type)) {
        for (int i = 0; i < 4; i++) Write(static_cast<const float*>(value)[i]);
    } else if (&type == &TypeOf<Bounds>()) {
        auto& box = *static_cast<const Bounds*>(value);
        Write(box.center);
        // The full size is stored, and the reader halves it again.
        Write(box.Size());
    } else if (&type == &TypeOf<ConstructionPlace>()) {
        auto& cell = *static_cast<const ConstructionPlace*>(value);
        for (int number : {cell.x, cell.y, cell.z}) Write(number);
    } else {
        FailFor(type);
    }
}

void ByteWriter::Write(std::string_view text) {
    WriteBytesAndSize({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

void ByteWriter::Write(const Decimal& value) {
    // Negating the unsigned number gives the magnitude without overflow, even for the smallest
    // `int64_t`.
    auto number = static_cast<uint64_t>(value.units);
    WriteNumber(value.units < 0 ? -number : number, 8);
    Write(uint32_t{0});
    // The scale begins at bit 16 and the sign is bit 31. For -5 units with scale 2 the words are
    // 5, 0, 0 and 0x80020000.
    Write(static_cast<uint32_t>(value.scale) << 16 | (value.units < 0 ? 1u << 31 : 0));
}

void ByteWriter::Write(const ItemAccessState& item) {
    // Ids from 0 to 255 and amounts from 0 to 65535 come back unchanged; higher bits are cut off.
    // Id 2 with amount 300 is written as 2, 44, 1.
    Write(static_cast<uint8_t>(item.Id));
    Write(static_cast<uint16_t>(item.Amount));
}

void ByteWriter::WriteBytes(std::span<const uint8_t> bytes) {
    if (buffer_.size() < position_ + bytes.size()) buffer_.resize(position_ + bytes.size());
    std::ranges::copy(bytes, buffer_.begin() + static_cast<ptrdiff_t>(position_));
    position_ += bytes.size();
}

void ByteWriter::WriteBytesAndSize(std::span<const uint8_t> bytes) {
    WriteNumber(bytes.size(), 4);
    WriteBytes(bytes);
}

std::vector<uint8_t> ByteWriter::ToArray() const {
    std::vector<uint8_t> bytes = buffer_;
    // Cuts off bytes behind the position, such as those left after `SeekZero`. If the position was
    // skipped past the end, it adds zeros instead.
    bytes.resize(position_);
    return bytes;
}

uint64_t ByteReader::ReadNumber(size_t size) {
    uint64_t number = 0;
    for (size_t i = 0; i < size; i++) {
        // Checked for every byte, so a number that is cut short throws after its existing bytes
        // have been consumed.
        if (position_ >= bytes_.size())
            throw std::out_of_range(
                Format("ByteReader:ReadByte out of range:ByteBuffer sz:{0} pos:{1}", bytes_.size(), position_));
        number |= uint64_t{bytes_[position_++]} << i * 8;
    }
    return number;
}

void ByteReader::FailBlock(std::string_view what, int64_t count) const {
    throw std::out_of_range(
        Format("ByteReader:{0} out of range: ({1}) ByteBuffer sz:{2} pos:{3}", what, count, bytes_.size(), position_));
}

// Returns a view into the source, not a copy, so it lasts only as long as those bytes. After a
// skip past the end `Left` is negative, and even a count of 0 throws.
std::span<const uint8_t> ByteReader::ReadBytes(int64_t count) {
    if (count < 0) throw std::out_of_range(Format("ByteReader ReadBytes {0}", count));
    if (count > Left()) FailBlock("ReadBytes", count);
    auto bytes = bytes_.subspan(position_, static_cast<size_t>(count));
    position_ += bytes.size();
    return bytes;
}

Decimal ByteReader::ReadDecimal() {
    uint64_t number = ReadNumber(8);
    // The read has to stand before the `||`. The other way round, a large low part would leave
    // these four bytes unread and the flags would come from the wrong place.
    bool isLarge = ReadNumber(4) || number >> 63;
    uint64_t flags = ReadNumber(4);
    if (isLarge) throw std::out_of_range("ByteReader:ReadDecimal A number of more than 18 digits");
    auto units = static_cast<int64_t>(number);
    return {flags >> 31 ? -units : units, static_cast<int>(flags >> 16 & 255)};
}

ItemAccessState ByteReader::ReadItemState() {
    // The id is read in its own statement because it comes first in the bytes.
    int id = Read<uint8_t>();
    return {id, Read<uint16_t>()};
}

void ByteReader::Read(void* value, const TypeInfo& type) {
    // Passes a null target on to the parts of a value, so skipping takes the same path as reading
    // and consumes the same bytes.
    auto in = [&](size_t index) { return value ? const_cast<void*>(type.at(value, index)) : nullptr; };
    switch (type.kind) {
    case TypeKind::Bool: {
        bool isTrue = ReadNumber(1) == 1;
        if (value) *static_cast<bool*>(value) = isTrue;
        return;
    }
    case TypeKind::Int:
    case TypeKind::Float: {
        uint64_t number = ReadNumber(type.size);
        if (value) Store(value, type.size, number);
        return;
    }
    case TypeKind::Enum: {
        const EnumInfo& enumeration = type.enumeration();
        size_t width = WidthOf(enumeration);
        uint64_t number = ReadNumber(width);
        // All ones means -1 only if the enumeration has a member with that value. Otherwise 255,
        // or 65535 with two bytes, stays an ordinary number.
        if (number + 1 == 1u << width * 8 && !enumeration.NameOf(-1).empty()) number = static_cast<uint64_t>(-1);
        if (value) Store(value, type.size, number);
        return;
    }
    case TypeKind::Text: {
        auto bytes = ReadBytesAndSize();
        if (value) static_cast<std::string*>(value)->assign(bytes.begin(), bytes.end());
        return;
    }
    case TypeKind::Optional: {
        bool isPresent = ReadNumber(1) == 1;
        // Resized before the element is read, so that `in(0)` has a place to point to.
        if (value) type.resize(value, isPresent);
        if (isPresent) Read(in(0), type.element());
        return;
    }
    case TypeKind::List: {
        int64_t count = static_cast<int32_t>(ReadNumber(4));
        const TypeInfo& element = type.element();
        // Checked before the list is resized, so a damaged count cannot ask for a huge amount of
        // memory. A count of 1000 four-byte numbers needs 4000 bytes to be left. When skipping, a
        // negative count reads no elements.
        if (count * Least(element) > Left() || (count < 0 && value)) FailBlock("ReadList", count);
        if (value) type.resize(value, static_cast<size_t>(count));
        for (int64_t i = 0; i < count; i++) Read(in(static_cast<size_t>(i)), element);
        return;
    }
    case TypeKind::Record:
        for (const Field& field : type.fields().fields)
            if (IsIn(field, layout_)) Read(value ? field.In(value) : nullptr, field.type());
        return;
    default: break;
    }
    if (IsFourFloats(type)) {
        for (int i = 0; i < 4; i++) Read(value ? static_cast<float*>(value) + i : nullptr, TypeOf<float>());
    } else if (&type == &TypeOf<Bounds>()) {
        // Read even without a target, so that the position moves on. The two declarations are
        // carried out from left to right, which keeps the centre first.
        auto center = Read<Vector3>(), size = Read<Vector3>();
        if (value) *static_cast<Bounds*>(value) = {center, size / 2};
    } else if (&type == &TypeOf<ConstructionPlace>()) {
        int x = Read<int>(), y = Read<int>(), z = Read<int>();
        if (value) *static_cast<ConstructionPlace*>(value) = {x, y, z};
    } else {
        FailFor(type);
    }
}

// A lower bound, used to check list counts. Lists, texts and optionals count only their own prefix
// and not their elements, so a record that contains itself through one of them does not lead to
// endless recursion.
int64_t ByteReader::Least(const TypeInfo& type) const {
    switch (type.kind) {
    case TypeKind::Int:
    case TypeKind::Float: return static_cast<int64_t>(type.size);
    case TypeKind::Enum: return static_cast<int64_t>(WidthOf(type.enumeration()));
    case TypeKind::Text:
    case TypeKind::List: return 4;
    case TypeKind::Record: {
        int64_t sum = 0;
        for (const Field& field : type.fields().fields)
            if (IsIn(field, layout_)) sum += Least(field.type());
        // At least 1, so that the count of a list is always limited by the bytes that are left.
        return std::max<int64_t>(sum, 1);
    }
    default: return 1;
    }
}
