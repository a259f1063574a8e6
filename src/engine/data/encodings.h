// Base64 and compression.
#pragma once

#include "engine/files/files.h"

/// The result has padding.
std::string Base64Encode(std::string_view plainText);
/// Throws if the text is not Base64.
std::string Base64Decode(std::string_view base64);

namespace GZipUtils {

/// Writes into `compressed` and returns the number of bytes. Throws if they do not fit.
size_t Compress(std::span<const uint8_t> data, std::span<uint8_t> compressed);
/// Throws if the data is broken.
std::vector<uint8_t> Decompress(std::span<const uint8_t> compressed);
std::vector<uint8_t> DecompressFile(const IFiles& files, const std::filesystem::path& file);

} // namespace GZipUtils
