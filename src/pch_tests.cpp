/*
 * Holds the one compiled copy of the gtest templates that pch_tests.h declares extern. The two
 * lists must match: an instantiation declared there but missing here can leave test files that
 * fail to link.
 */
#include "pch_tests.h"

template std::string testing::PrintToString(const bool&);
template std::string testing::PrintToString(const int&);
template std::string testing::PrintToString(const unsigned&);
template std::string testing::PrintToString(const unsigned long&);
template std::string testing::PrintToString(const float&);
template std::string testing::PrintToString(const char* const&);
template std::string testing::PrintToString(const std::string&);

// The types follow the order of the operands, so comparing an int with a float is not covered by
// the float and int pair below.
template testing::AssertionResult testing::internal::CmpHelperEQFailure(const char*, const char*, const int&,
                                                                        const int&);
template testing::AssertionResult testing::internal::CmpHelperEQFailure(const char*, const char*, const unsigned long&,
                                                                        const unsigned&);
template testing::AssertionResult testing::internal::CmpHelperEQFailure(const char*, const char*, const float&,
                                                                        const int&);
