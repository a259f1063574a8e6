#include "engine/log/printable.h"

#include "engine/data/text.h"

std::string Printable(std::string_view text) {
    constexpr size_t Longest = 200;
    std::string line;
    for (char c : text.substr(0, Longest)) {
        auto code = static_cast<unsigned char>(c);
        if (code < 0x20 || code == 0x7F) line += Format("\\x{0:X2}", static_cast<int>(code));
        else line += c;
    }
    return text.size() > Longest ? line + "…" : line;
}
