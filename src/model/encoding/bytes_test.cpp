/*
 * Compares the bytes of values with hex text written out by hand, so that a change of the format
 * shows up as a failing line. `BothWays` takes a value through writing, reading and skipping. The
 * other tests drive `ByteWriter` and `ByteReader` directly, for what a round trip cannot show: odd
 * flag bytes, overwriting, and counts that reach beyond the end.
 */
#include "engine/data/math_fields.h"
#include "model/encoding/hex.h"
#include "model/records/container_id.h"
#include "model/records/drop_containers.h"
#include "model/records/keys.h"
#include "model/uid.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ThrowsMessage;

// Skipping must move the reader as far as reading does, so the position after `Skip` is compared
// with the length of the text. `FromHex` itself throws if reading leaves bytes over.
template <class T>
void BothWays(const T& value, const char* hex) {
    EXPECT_EQ(HexOf(value), hex);
    EXPECT_TRUE(SameFields(FromHex<T>(hex), value)) << hex;
    auto bytes = Bytes(hex);
    ByteReader reader(bytes);
    reader.Skip<T>();
    EXPECT_EQ(reader.Position(), bytes.size()) << hex;
}

TEST(Bytes, EachTypeHasItsFormat) {
    BothWays(true, "01");
    BothWays(int8_t{-2}, "FE");
    BothWays(uint16_t{300}, "2C 01");
    BothWays(-2, "FE FF FF FF");
    BothWays(int64_t{1} << 40, "00 00 00 00 00 01 00 00");
    BothWays(1.f, "00 00 80 3F");
    BothWays(1., "00 00 00 00 00 00 F0 3F");
    BothWays(std::string("é"), "02 00 00 00 C3 A9");
    BothWays(std::string(), "00 00 00 00");
    BothWays(std::vector{1, 2}, "02 00 00 00 01 00 00 00 02 00 00 00");
    BothWays(std::vector<std::optional<int>>{7, {}}, "02 00 00 00 01 07 00 00 00 00");
    BothWays(std::optional(Vector2{1, 2}), "01 00 00 80 3F 00 00 00 40");
    BothWays(Quaternion{1, 2, 0, 1}, "00 00 80 3F 00 00 00 40 00 00 00 00 00 00 80 3F");
    BothWays(Color{0, 1, 0, 1}, "00 00 00 00 00 00 80 3F 00 00 00 00 00 00 80 3F");
    // The second vector is written doubled: its 1 becomes 00 00 00 40, which is 2.
    BothWays(Bounds{{1, 0, 0}, {1, 0, 0}}, "00 00 80 3F 00 00 00 00 00 00 00 00 00 00 00 40 00 00 00 00 00 00 00 00");

    BothWays(Uid{7}, "07 00 00 00");
    BothWays(std::optional<Uid>(), "00");
    BothWays(std::optional(Uid{7}), "01 07 00 00 00");
    BothWays(EObjectType{159}, "9F 00");
    BothWays(std::optional(EObjectType{300}), "01 2C 01");
    BothWays(EContainerID::None, "FF");
    BothWays(std::optional(EStationType::None), "01 FF");
    BothWays(ELocationType{255}, "FF"); // this enumeration has no member of -1

    EXPECT_EQ(HexOf(u'\u0141'), "41");
    // 261 is 0x105 and leaves 05; 70000 is 0x11170 and leaves 0x1170, low byte first.
    EXPECT_EQ(HexOf(ItemAccessState{261, 70000}), "05 70 11"); // only the low bytes are kept
    EXPECT_EQ(ByteReader(Bytes("05 2C 01")).ReadItemState(), (ItemAccessState{5, 300}));
    ByteWriter writer;
    for (Decimal price : {Decimal{499, 2}, Decimal{-1, 0}}) writer.Write(price);
    // A `Decimal` takes 16 bytes: 499 is 0x1F3 and starts with F3 01, the scale 2 is in byte 14,
    // and the minus sign is the top bit of byte 15.
    EXPECT_EQ(Hex(writer.ToArray()),
              "F3 01 00 00 00 00 00 00 00 00 00 00 00 00 02 00 01 00 00 00 00 00 00 00 00 00 00 00 00 00 00 80");
    auto bytes = writer.ToArray();
    ByteReader reader(bytes);
    EXPECT_EQ(reader.ReadDecimal(), (Decimal{499, 2}));
    EXPECT_EQ(reader.ReadDecimal(), (Decimal{-1, 0}));
}

TEST(Bytes, OnlyTheByteOneMeansTrue) {
    EXPECT_FALSE(FromHex<bool>("02"));
    EXPECT_FALSE(FromHex<bool>("FF"));
    auto bytes = Bytes("02 07 00 00 00");
    ByteReader reader(bytes);
    // The first byte is 02, not 01, so the optional is empty and the four bytes after it stay
    // unread.
    EXPECT_EQ(reader.Read<std::optional<int>>(), std::nullopt);
    EXPECT_EQ(reader.Position(), 1u);
}

/// A message needs this to write its length at the start.
TEST(Bytes, AWriterCanOverwriteEarlierBytes) {
    ByteWriter writer;
    writer.Skip(2);
    writer.Write(uint8_t{9});
    writer.Write("ab");
    // The end is 9: two skipped bytes, one for the number, four for the length of "ab" and two for
    // its letters. `ToArray` stops at the position, so it is empty after `SeekZero`, and the later
    // `Skip` over 7 bytes brings the old content back.
    auto end = writer.Position();
    writer.SeekZero();
    EXPECT_TRUE(writer.ToArray().empty());
    writer.Write(static_cast<int16_t>(end - 2));
    writer.Skip(end - 2);
    EXPECT_EQ(Hex(writer.ToArray()), "07 00 09 02 00 00 00 61 62");
}

TEST(Bytes, NothingIsReadBeyondTheEnd) {
    auto bytes = Bytes("01 02");
    ByteReader reader(bytes);
    // Two bytes are consumed before the third one fails, so the position stays at 2.
    EXPECT_THAT([&] { reader.Read<int>(); },
                ThrowsMessage<std::out_of_range>("ByteReader:ReadByte out of range:ByteBuffer sz:2 pos:2"));
    EXPECT_EQ(reader.Position(), 2u);

    // Each text starts with a count of four bytes. Position 4 afterwards shows that the count was
    // consumed, but nothing behind it.
    auto fails = [](const char* hex, auto read, const char* message) {
        auto bytes = Bytes(hex);
        ByteReader reader(bytes);
        EXPECT_THAT([&] { read(reader); }, ThrowsMessage<std::out_of_range>(message));
        EXPECT_EQ(reader.Position(), 4u);
    };
    auto text = [](ByteReader& reader) { reader.Read<std::string>(); };
    fails("03 00 00 00 61 62", text, "ByteReader:ReadBytes out of range: (3) ByteBuffer sz:6 pos:4");
    fails("FF FF FF FF 61 62", text, "ByteReader ReadBytes -1");
    auto skipText = [](ByteReader& reader) { reader.Skip<std::string>(); };
    fails("FF FF FF 7F 61 62", skipText, "ByteReader:ReadBytes out of range: (2147483647) ByteBuffer sz:6 pos:4");
    auto list = [](ByteReader& reader) { reader.Read<std::vector<int64_t>>(); };
    fails("01 00 00 00 00 00 00", list, "ByteReader:ReadList out of range: (1) ByteBuffer sz:7 pos:4");
    fails("FF FF FF FF", list, "ByteReader:ReadList out of range: (-1) ByteBuffer sz:4 pos:4");
    // Skipping a list with the count -1 does not throw, so the lambda throws an exception of its
    // own. That lets `fails` check the position here too.
    EXPECT_NO_THROW(fails(
        "FF FF FF FF",
        [](ByteReader& reader) {
            reader.Skip<std::vector<int64_t>>(); // there are no elements
            throw std::out_of_range("went past");
        },
        "went past"));
}

} // namespace
