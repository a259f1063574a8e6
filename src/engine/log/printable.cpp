/*
 * Copies a text byte by byte and writes control characters as codes, except those the caller
 * allows.
 */
#include "engine/log/printable.h"

#include "engine/data/text.h"

static std::string Escaped(std::string_view text, std::string_view allowed) {
    // Gives 0 past the end, so the last byte can be tested together with its successor.
    auto at = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0; };
    std::string line;
    for (size_t i = 0; i < text.size(); i++) {
        // UTF-8 stores U+0080 to U+009F as C2 and a second byte. Only that byte is printed: C2 9B
        // becomes \x9B.
        bool isOfTwoBytes = at(i) == 0xC2 && at(i + 1) >= 0x80 && at(i + 1) < 0xA0;
        bool isOfOne = (at(i) < 0x20 || at(i) == 0x7F) && allowed.find(text[i]) == std::string_view::npos;
        if (isOfTwoBytes) i++;
        if (isOfTwoBytes || isOfOne) line += Format("\\x{0:X2}", static_cast<int>(at(i)));
        else line += text[i];
    }
    return line;
}

std::string Printable(std::string_view text) { return Escaped(text, "\n\t"); }

std::string Excerpt(std::string_view text) {
    constexpr size_t Longest = 200;
    return Escaped(text.substr(0, Longest), "") + (text.size() > Longest ? "…" : "");
}
