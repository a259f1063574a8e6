// Formats and parses texts. The language of the machine makes no difference.
#pragma once

#include "engine/data/enums.h"

#include <cstdint>
#include <span>
#include <variant>

/// One argument of `Format`.
class TextArgument {
public:
    TextArgument(bool v) : value_(v) {}
    TextArgument(char v) : value_(std::string(1, v)) {}
    template <std::integral T>
    TextArgument(T v) : value_(static_cast<int64_t>(v)) {}
    TextArgument(float v) : value_(v) {}
    TextArgument(double v) : value_(v) {}
    TextArgument(const char* v) : value_(std::string_view(v ? v : "")) {}
    TextArgument(std::string_view v) : value_(v) {}
    TextArgument(const std::string& v) : value_(std::string_view(v)) {}
    template <DescribedEnum E>
    TextArgument(E v) : value_(std::string(NameOf(v))) {}
    /// Any type that has a function `std::string ToText(const T&)`.
    template <class T>
    requires requires(const T& v) {
        { ToText(v) } -> std::convertible_to<std::string>;
    }
    TextArgument(const T& v) : value_(ToText(v)) {}
    ~TextArgument();

private:
    friend std::string FormatText(std::string_view, std::span<const TextArgument>);
    std::variant<bool, int64_t, float, double, std::string_view, std::string> value_;
};

std::string FormatText(std::string_view format, std::span<const TextArgument> arguments);

/// `Format("[{0}] costs {1:F2}", name, price)`. Placeholders are numbered, in any order; `{}` takes the next argument.
/// Formats: F2 (decimals), D3 (digits, padded with 0), N0 (groups of thousands), P0 (percent), X2 (hexadecimal), 0.##
/// and 00 (digit patterns). Without a format, a number is as short as it can be without losing precision.
template <class... Args>
std::string Format(std::string_view format, const Args&... args) {
    if constexpr (sizeof...(Args) == 0) {
        return FormatText(format, {});
    } else {
        const TextArgument list[] = {TextArgument(args)...};
        return FormatText(format, list);
    }
}

std::string ToText(float value);
std::string ToText(double value);
/// Reads the whole text as a number, always with a decimal point. None for anything else.
std::optional<float> ParseFloat(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);
std::optional<int64_t> ParseInt(std::string_view text);

std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
std::string_view Trim(std::string_view text);
std::vector<std::string_view> Split(std::string_view text, char separator);
std::string Join(std::span<const std::string> parts, std::string_view separator);
/// The end of an error message about an unknown name: "; did you mean "Door"?", or nothing if no known name is similar.
std::string DidYouMean(std::string_view unknown, std::span<const std::string_view> known);
