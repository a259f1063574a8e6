// Enumerations with the names of their members.
#pragma once

#include <concepts>
#include <optional>
#include <string>
#include <vector>

/// `ENUM(EDoorType, Default, Wood, Metal = 5)` declares an enum class. Files write the names of its members.
#define ENUM(Name, ...)                                                                                                \
    enum class Name : int { __VA_ARGS__ };                                                                             \
    constexpr EnumSource EnumSourceOf(Name) { return {#Name, #__VA_ARGS__}; }

/// Like `ENUM`, for sets of bits. Files write "Loot, Resource".
#define FLAGS(Name, ...)                                                                                               \
    enum class Name : int { __VA_ARGS__ };                                                                             \
    constexpr EnumSource EnumSourceOf(Name) { return {#Name, #__VA_ARGS__, true}; }

/// For an enumeration that grows often: only the files that name a member are compiled again. One header declares it,
/// another has the members, and a source file defines `EnumSourceOf` with `MembersOf…`.
#define ENUM_ELSEWHERE(Name)                                                                                           \
    enum class Name : int;                                                                                             \
    EnumSource EnumSourceOf(Name);
#define ENUM_MEMBERS(Name, ...)                                                                                        \
    enum class Name : int { __VA_ARGS__ };                                                                             \
    inline constexpr const char* MembersOf##Name = #__VA_ARGS__;

struct EnumSource {
    const char* name;
    const char* members;
    bool flags = false;
};

template <class E>
concept DescribedEnum = std::is_enum_v<E> && requires(E e) {
    { EnumSourceOf(e) } -> std::same_as<EnumSource>;
};

struct EnumInfo {
    explicit EnumInfo(EnumSource source);

    std::string_view name;
    bool flags;
    std::vector<std::string_view> names; // in order of declaration
    std::vector<int> values;

    std::optional<int> Parse(std::string_view text) const;
    /// Empty if no member has this number.
    std::string_view NameOf(int value) const;
};

template <DescribedEnum E>
const EnumInfo& EnumOf() {
    static const EnumInfo info(EnumSourceOf(E{}));
    return info;
}

/// The name of the member, or the names of all bits that are set. For a value without a name, the number.
std::string NameOf(const EnumInfo& info, int value);
template <DescribedEnum E>
std::string NameOf(E value) {
    return NameOf(EnumOf<E>(), static_cast<int>(value));
}

template <DescribedEnum E>
std::optional<E> ParseEnum(std::string_view member) {
    auto value = EnumOf<E>().Parse(member);
    return value ? std::optional(static_cast<E>(*value)) : std::nullopt;
}

/// Every member once, in order of declaration.
template <DescribedEnum E>
std::vector<E> AllOf() {
    std::vector<E> all;
    for (int value : EnumOf<E>().values) all.push_back(static_cast<E>(value));
    return all;
}
