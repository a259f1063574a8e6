/*
 * Turns bytes into Base64 text and back, and wraps zlib for gzip data. Base64 works on groups of
 * three bytes and four digits, held as 24 bits in one integer. Both gzip directions use a Stream,
 * whose destructor frees the state of zlib on every way out, exceptions included.
 */
#include "engine/data/encodings.h"

#include "engine/data/text.h"

#include <zlib.h>

static constexpr std::string_view Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string Base64Encode(std::string_view plainText) {
    std::string base64;
    for (size_t i = 0; i < plainText.size(); i += 3) {
        uint32_t three = 0;
        for (size_t j = i; j < i + 3; j++)
            three = three << 8 | (j < plainText.size() ? static_cast<uint8_t>(plainText[j]) : 0);
        for (int shift : {18, 12, 6, 0}) base64 += Digits[three >> shift & 63];
    }
    // A group short of bytes was filled up with zeros, and its surplus digits become padding here.
    // For 4 bytes, i = 4 and 5 overwrite the last two digits; for 5 bytes, only the last.
    for (size_t i = plainText.size(); i % 3; i++) base64[base64.size() - 3 + i % 3] = '=';
    return base64;
}

std::string Base64Decode(std::string_view base64) {
    auto fail = [] { throw std::invalid_argument("This text is not Base64"); };
    if (base64.size() % 4) fail();
    size_t padding = base64.ends_with("==") ? 2 : base64.ends_with("=") ? 1 : 0;
    std::string text;
    for (size_t i = 0; i < base64.size(); i += 4) {
        uint32_t three = 0;
        for (size_t j = i; j < i + 4; j++) {
            // Only the padding counted above reads as 0; an equals sign anywhere else is no digit
            // and fails.
            size_t digit = j + padding < base64.size() ? Digits.find(base64[j]) : 0;
            if (digit == std::string_view::npos) fail();
            three = three << 6 | static_cast<uint32_t>(digit);
        }
        for (int shift : {16, 8, 0}) text += static_cast<char>(three >> shift);
    }
    text.resize(text.size() - padding);
    return text;
}

namespace {

constexpr int GZip = 15 + 16; // the largest window, and zlib's code for gzip

/// The state that zlib needs while it works.
struct Stream : z_stream {
    int (*end)(z_streamp);
    // z_stream() sets all members to zero, which makes zlib use its own allocators.
    Stream(std::span<const uint8_t> in, int (*end)(z_streamp)) : z_stream(), end(end) {
        next_in = const_cast<uint8_t*>(in.data());
        avail_in = static_cast<uInt>(in.size());
    }
    ~Stream() { end(this); }
    void Into(std::span<uint8_t> out) {
        next_out = out.data();
        avail_out = static_cast<uInt>(out.size());
    }
};

} // namespace

size_t GZipUtils::Compress(std::span<const uint8_t> data, std::span<uint8_t> compressed) {
    Stream stream(data, deflateEnd);
    stream.Into(compressed);
    // With Z_FINISH, deflate reports Z_STREAM_END only once all output is written, so a single
    // call also tells whether the room was enough.
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GZip, 8, Z_DEFAULT_STRATEGY) != Z_OK ||
        deflate(&stream, Z_FINISH) != Z_STREAM_END)
        throw std::length_error(
            Format("{0} bytes do not fit into {1} when compressed", data.size(), compressed.size()));
    return stream.total_out;
}

std::vector<uint8_t> GZipUtils::Decompress(std::span<const uint8_t> compressed) {
    Stream stream(compressed, inflateEnd);
    std::vector<uint8_t> data;
    std::array<uint8_t, 8192> part;
    int status = inflateInit2(&stream, GZip);
    // Each round yields up to 8192 bytes. Input that ends early makes inflate report Z_BUF_ERROR
    // when it cannot go on, so the loop stops there too.
    while (status == Z_OK) {
        stream.Into(part);
        status = inflate(&stream, Z_NO_FLUSH);
        data.insert(data.end(), part.data(), stream.next_out);
    }
    if (status != Z_STREAM_END) throw std::invalid_argument("The gzip data is broken or incomplete");
    return data;
}

std::vector<uint8_t> GZipUtils::DecompressFile(const IFiles& files, const std::filesystem::path& file) {
    auto compressed = files.Read(file);
    if (!compressed) throw FileError(Format("There is no file {0}", file.string()));
    return Decompress(*compressed);
}
