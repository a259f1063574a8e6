// What every test file needs besides the standard headers, compiled once.
#pragma once

#include "pch.h"

#include <gtest/gtest.h>

/// Failed comparisons print the names of members.
template <class E>
requires requires(E value) { EnumSourceOf(value); }
// gtest calls PrintTo unqualified and so finds this overload through the type of the value. NameOf
// and EnumSourceOf are looked up only when a test uses the template, so this header need not
// declare them.
void PrintTo(const E& value, std::ostream* out) { *out << NameOf(value); }

// These keep each test file from instantiating the printers itself. The definitions are in
// pch_tests.cpp, so a line added here needs its twin there.
extern template std::string testing::PrintToString(const bool&);
extern template std::string testing::PrintToString(const int&);
extern template std::string testing::PrintToString(const unsigned&);
extern template std::string testing::PrintToString(const unsigned long&);
extern template std::string testing::PrintToString(const float&);
extern template std::string testing::PrintToString(const char* const&);
extern template std::string testing::PrintToString(const std::string&);

// Builds the message when EXPECT_EQ fails. Other pairs of types still work, but are compiled in
// the test file that uses them.
extern template testing::AssertionResult testing::internal::CmpHelperEQFailure(const char*, const char*, const int&,
                                                                               const int&);
extern template testing::AssertionResult testing::internal::CmpHelperEQFailure(const char*, const char*,
                                                                               const unsigned long&, const unsigned&);
extern template testing::AssertionResult testing::internal::CmpHelperEQFailure(const char*, const char*, const float&,
                                                                               const int&);
