// Bytes as text, and bytes made fewer.
#pragma once

#include "engine/files/files.h"

/// With padding.
std::string Base64Encode(std::string_view plainText);
/// Throws for anything that is not Base64.
std::string Base64Decode(std::string_view base64);

namespace GZipUtils {

/// Writes into `compressed` and returns how many bytes it took. Throws if they don't fit.
size_t Compress(std::span<const uint8_t> data, std::span<uint8_t> compressed);
/// Throws for broken data.
std::vector<uint8_t> Decompress(std::span<const uint8_t> compressed);
std::vector<uint8_t> DecompressFile(const IFiles& files, const std::filesystem::path& file);

} // namespace GZipUtils
