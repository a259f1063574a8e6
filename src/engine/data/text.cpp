/*
 * Turns numbers, enum values and format strings into text, and parses numbers and enum names back.
 * `FormatText` walks a format once and passes the part after a colon to `Formed`, which builds on
 * `Fixed`, `Grouped`, `Padded` and `Drawn`; numbers without such a part go to `Shortest`.
 * `ParseInt` also serves inside the formatter and for enum values. The rest are small helpers for
 * splitting, joining and letter case, and a search for the nearest known name.
 */
#include "engine/data/text.h"

#include <charconv>

template class std::basic_string<char>; // see pch.h

namespace {

template <class T>
std::string Shortest(T value) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    char buffer[64];
    double size = std::abs(static_cast<double>(value));
    // Sizes from 1e-5 up to, but not including, 1e15 are written without an exponent, and so is
    // zero, which would otherwise count as too small. This also keeps the digits well within the
    // buffer.
    auto form = size != 0 && (size < 1e-5 || size >= 1e15) ? std::chars_format::scientific : std::chars_format::fixed;
    // The value is passed in its own type, not as the double above: the float 0.1f gives "0.1",
    // while as a double it would need many more digits.
    auto end = std::to_chars(buffer, buffer + sizeof buffer, value, form).ptr;
    return std::string(buffer, end);
}

std::string Fixed(double value, int decimals) {
    if (!std::isfinite(value)) return Shortest(value);
    char buffer[512];
    auto end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::fixed, decimals).ptr;
    std::string text(buffer, end);
    // A small negative value can round to zero: -0.001 with two decimals gives "-0.00", which
    // becomes "0.00".
    if (text[0] == '-' && text.find_first_not_of("-0.") == std::string::npos) text.erase(0, 1); // no "-0"
    return text;
}

// The sign does not count towards the width, and the zeros go behind it: "-5" with width 3 becomes
// "-005".
std::string Padded(std::string digits, size_t width) {
    bool negative = !digits.empty() && digits[0] == '-';
    size_t length = digits.size() - negative;
    if (length < width) digits.insert(negative, width - length, '0');
    return digits;
}

std::string Grouped(std::string text) {
    size_t point = std::min(text.find('.'), text.size());
    size_t first = text[0] == '-';
    // Works from the point to the left, so an inserted comma does not move the places still to
    // come. "-1234567.5" becomes "-1234,567.5", then "-1,234,567.5". The strict comparison
    // prevents a comma before the first digit.
    for (size_t i = point; i > first + 3; i -= 3) text.insert(i - 3, 1, ',');
    return text;
}

/// Patterns such as "00", "0.##" and "0.0": each 0 is a digit that is always written, each # one that may be left out.
std::string Drawn(double value, std::string_view picture) {
    size_t point = picture.find('.');
    std::string_view whole = picture.substr(0, point),
                     part = point == std::string_view::npos ? "" : picture.substr(point + 1);
    std::string text = Fixed(value, static_cast<int>(part.size()));
    // The length that must stay, up to the last 0 of the picture's decimals. For 1.5 and "0.0#",
    // `Fixed` gives "1.50"; keep is 4 - 2 + 1 = 3, so one zero goes and "1.5" is left. With
    // "0.##", 2 shrinks to "2." and then loses its point too.
    size_t keep = text.size() - part.size() + (part.rfind('0') == std::string_view::npos ? 0 : part.rfind('0') + 1);
    while (!part.empty() && text.size() > keep && text.back() == '0') text.pop_back();
    if (text.back() == '.') text.pop_back();
    size_t dot = std::min(text.find('.'), text.size());
    // The zeros before the point set the least number of digits: 7 drawn with "00" gives "07".
    return Padded(text.substr(0, dot), std::ranges::count(whole, '0')) + text.substr(dot);
}

// The form must not be empty, as its first character is read at once; `FormatText` handles empty
// forms itself.
std::string Formed(double value, bool whole, int64_t integer, std::string_view form) {
    char kind = form[0];
    auto digits = ParseInt(form.substr(1));
    // A letter alone or a letter with a number, such as "N" or "F2", selects a case below. With
    // other text behind the first character, the blank leads to `Drawn`: in "0.00" the rest ".00"
    // is no integer.
    switch (form.size() == 1 || digits ? kind : ' ') {
    case 'F':
    case 'f': return Fixed(value, static_cast<int>(digits.value_or(2)));
    case 'N':
    case 'n': return Grouped(Fixed(value, static_cast<int>(digits.value_or(2))));
    case 'P':
    case 'p': return Grouped(Fixed(value * 100, static_cast<int>(digits.value_or(2)))) + " %";
    case 'D':
    // Integers are written from the integer itself, as a double cannot hold all of them exactly
    // above 2^53.
    case 'd': return Padded(whole ? std::to_string(integer) : Fixed(value, 0), digits.value_or(1));
    case 'X':
    case 'x': {
        char buffer[20];
        // Negative numbers appear as their 64-bit pattern, so -1 gives sixteen f. Sixteen digits
        // are the most there can be, and the buffer has room for them.
        std::string text(buffer, std::to_chars(buffer, buffer + 20, static_cast<uint64_t>(integer), 16).ptr);
        if (kind == 'X')
            std::transform(text.begin(), text.end(), text.begin(), [](char c) { return c >= 'a' ? c - 32 : c; });
        return Padded(text, digits.value_or(1));
    }
    default: return Drawn(value, form);
    }
}

template <class T>
std::optional<T> ParseNumber(std::string_view text) {
    // `std::from_chars` does not accept a leading plus sign.
    if (!text.empty() && text[0] == '+') text.remove_prefix(1);
    T value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The number must fill the whole text: "12" is parsed, but "12px" and " 12" are not.
    return error == std::errc{} && end == text.data() + text.size() && !text.empty() ? std::optional(value)
                                                                                     : std::nullopt;
}

} // namespace

std::string ToText(float value) { return Shortest(value); }
std::string ToText(double value) { return Shortest(value); }
std::optional<float> ParseFloat(std::string_view text) { return ParseNumber<float>(text); }
std::optional<double> ParseDouble(std::string_view text) { return ParseNumber<double>(text); }
std::optional<int64_t> ParseInt(std::string_view text) { return ParseNumber<int64_t>(text); }

TextArgument::~TextArgument() = default;

std::string FormatText(std::string_view format, std::span<const TextArgument> arguments) {
    std::string text;
    // Counts only the empty placeholders; numbered ones do not move it. "{} {1} {}" therefore uses
    // the arguments 0, 1 and 1.
    size_t next = 0;
    for (size_t i = 0; i < format.size(); i++) {
        char c = format[i];
        // Doubled braces stand for one brace, and must be checked before placeholders: "{{0}}"
        // gives "{0}", not an argument.
        if ((c == '{' || c == '}') && i + 1 < format.size() && format[i + 1] == c) {
            text += c;
            i++;
            continue;
        }
        size_t end = c == '{' ? format.find('}', i) : std::string_view::npos;
        if (end == std::string_view::npos) {
            text += c;
            continue;
        }
        std::string_view place = format.substr(i + 1, end - i - 1), form;
        if (size_t colon = place.find(':'); colon != std::string_view::npos) {
            form = place.substr(colon + 1);
            place = place.substr(0, colon);
        }
        auto index = place.empty() ? std::optional<int64_t>(next++) : ParseInt(place);
        if (!index || *index < 0 || *index >= static_cast<int64_t>(arguments.size())) {
            text += format.substr(i, end - i + 1); // not a placeholder: kept as it is
        } else {
            std::visit(
                [&](const auto& value) {
                    using T = std::decay_t<decltype(value)>;
                    // Forms have an effect on numbers only; for truth values and texts they are
                    // ignored.
                    if constexpr (std::is_same_v<T, bool>) text += value ? "True" : "False";
                    else if constexpr (std::is_same_v<T, int64_t>)
                        text += form.empty() ? std::to_string(value)
                                             : Formed(static_cast<double>(value), true, value, form);
                    else if constexpr (std::is_floating_point_v<T>)
                        text +=
                            form.empty() ? Shortest(value) : Formed(value, false, static_cast<int64_t>(value), form);
                    else text += value;
                },
                arguments[*index].value_);
        }
        // Continues at the closing brace, which the loop then steps over. Inserted arguments are
        // not scanned for placeholders.
        i = end;
    }
    return text;
}

std::string ToLower(std::string_view text) {
    std::string lower(text);
    // Changes ASCII letters only, so the bytes of longer UTF-8 characters stay intact.
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c += 32;
    return lower;
}

std::string ToUpper(std::string_view text) {
    std::string upper(text);
    for (char& c : upper)
        if (c >= 'a' && c <= 'z') c -= 32;
    return upper;
}

std::string_view Trim(std::string_view text) {
    size_t first = text.find_first_not_of(" \t\r\n");
    return first == std::string_view::npos ? "" : text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (size_t from = 0;;) {
        size_t to = text.find(separator, from);
        // After the last separator, the length is huge and `substr` cuts it at the end of the
        // text. Empty parts are kept: "a,,b" gives three parts, and an empty text gives one. The
        // parts are views, so the text must outlive them.
        parts.push_back(text.substr(from, to - from));
        if (to == std::string_view::npos) return parts;
        from = to + 1;
    }
}

std::string Join(std::span<const std::string> parts, std::string_view separator) {
    std::string text;
    for (auto& part : parts) {
        // Compares addresses, not contents, so a later part equal to the first still gets its
        // separator.
        if (&part != parts.data()) text += separator;
        text += part;
    }
    return text;
}

std::string DidYouMean(std::string_view unknown, std::span<const std::string_view> known) {
    std::string_view nearest;
    // One more than the largest distance allowed: two changes for names of up to eight letters,
    // then a third of the length, so four for twelve.
    size_t best = std::max<size_t>(2, unknown.size() / 3) + 1;
    std::string wanted = ToLower(unknown);
    for (auto candidate : known) {
        // The distance is at least the difference in length, so such a candidate cannot win.
        if (std::max(wanted.size(), candidate.size()) - std::min(wanted.size(), candidate.size()) >= best) continue;
        std::string other = ToLower(candidate);
        // One row of the edit distance table is enough. Before round i, row[j] is the number of
        // changes from the first i - 1 letters of `wanted` to the first j of `other`.
        std::vector<size_t> row(other.size() + 1);
        std::iota(row.begin(), row.end(), 0);
        for (size_t i = 1; i <= wanted.size(); i++) {
            // Holds the value up and to the left, which the write to row[j] would otherwise
            // destroy before the next column needs it.
            size_t corner = row[0];
            row[0] = i;
            for (size_t j = 1; j <= other.size(); j++) {
                size_t change = corner + (wanted[i - 1] != other[j - 1]);
                corner = row[j];
                row[j] = std::min({change, row[j] + 1, row[j - 1] + 1});
            }
        }
        // With equal distances, the earlier candidate stays.
        if (row.back() < best) {
            best = row.back();
            nearest = candidate;
        }
    }
    return nearest.empty() ? "" : Format("; did you mean \"{0}\"?", nearest);
}

EnumInfo::EnumInfo(EnumSource source) : name(source.name), flags(source.flags) {
    int next = 0;
    for (std::string_view member : Split(source.members, ',')) {
        member = Trim(member);
        if (member.empty()) continue;
        if (size_t equals = member.find('='); equals != std::string_view::npos) {
            auto number = ParseInt(Trim(member.substr(equals + 1)));
            // A value may be a number or a member listed earlier, as `Parse` sees the names added
            // so far. "A = 1, B, C = A" gives 1, 2 and 1. If it is neither, counting simply goes
            // on.
            next = number ? static_cast<int>(*number) : Parse(Trim(member.substr(equals + 1))).value_or(next);
            member = Trim(member.substr(0, equals));
        }
        names.push_back(member);
        values.push_back(next++);
    }
}

std::optional<int> EnumInfo::Parse(std::string_view text) const {
    // Lists are for flags only, and one unknown name makes the whole list fail. The parts contain
    // no comma, so the inner calls go straight to the lookup.
    if (flags && text.find(',') != std::string_view::npos) {
        int bits = 0;
        for (std::string_view member : Split(text, ',')) {
            auto value = Parse(Trim(member));
            if (!value) return std::nullopt;
            bits |= *value;
        }
        return bits;
    }
    auto found = std::ranges::find(names, text);
    return found == names.end() ? std::nullopt : std::optional(values[found - names.begin()]);
}

std::string_view EnumInfo::NameOf(int value) const {
    // If several members share a value, the first one gives the name.
    auto found = std::ranges::find(values, value);
    return found == values.end() ? std::string_view() : names[found - values.begin()];
}

std::string NameOf(const EnumInfo& info, int value) {
    // An exact match comes first, so a member that combines several flags appears under its own
    // name.
    if (std::string_view name = info.NameOf(value); !name.empty()) return std::string(name);
    std::vector<std::string> set;
    int rest = info.flags ? value : 0;
    for (size_t i = 0; rest && i < info.values.size(); i++) {
        if (!(rest & info.values[i])) continue;
        set.emplace_back(info.names[i]);
        rest &= ~info.values[i];
    }
    // Bits left without a name turn the whole value into a number: with A = 1 and B = 2, 3 gives
    // "A, B", but 9 gives "9". Unnamed values of other enums, and an unnamed zero, also become
    // numbers, as the set is empty.
    return set.empty() || rest ? std::to_string(value) : Join(set, ", ");
}
