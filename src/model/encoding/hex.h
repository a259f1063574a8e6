// For tests: bytes as readable text.
#pragma once

#include "engine/data/text.h"
#include "model/encoding/bytes.h"

/// "01 9F 00"
inline std::string Hex(std::span<const uint8_t> bytes) {
    std::string text;
    // The text is empty only before the first byte, so the separator stands between bytes and not
    // at the start.
    for (uint8_t byte : bytes) text += (text.empty() ? "" : " ") + Format("{0:X2}", byte);
    return text;
}

// Empty parts are left out, so repeated spaces do not matter and an empty text gives no bytes.
// "9F" becomes 159.
inline std::vector<uint8_t> Bytes(std::string_view hex) {
    std::vector<uint8_t> bytes;
    for (auto byte : Split(hex, ' '))
        if (!byte.empty()) bytes.push_back(static_cast<uint8_t>(std::stoi(std::string(byte), nullptr, 16)));
    return bytes;
}

/// The bytes of a value in the layout of a version.
template <class T>
std::string HexOf(const T& value, Version version = VersionOf(NewestLayout)) {
    ByteWriter writer(LayoutOf(version));
    writer.Write(value);
    return Hex(writer.ToArray());
}

// Throws `std::logic_error` if bytes are left after the value, so that a text which is too long
// does not pass for a valid value.
template <class T>
T FromHex(std::string_view hex, Version version = VersionOf(NewestLayout)) {
    auto bytes = Bytes(hex);
    ByteReader reader(bytes, LayoutOf(version));
    T value = reader.Read<T>();
    if (reader.Position() != reader.Length()) throw std::logic_error("There are bytes after the value");
    return value;
}
