/*
 * Checks that the highest identity survives the round trip and that malformed or out-of-range text
 * throws.
 */
#include "model/uid.h"

#include <gtest/gtest.h>

TEST(Uid, ReadsOnlyItsOwnFormat) {
    EXPECT_EQ(Uid::Parse(ToText(Uid{4294967295})), Uid{4294967295});
    for (auto text : {"", "42", "Uid #", "Uid #-1", "Uid #4294967296", "Uid #4x"})
        EXPECT_ANY_THROW(Uid::Parse(text)) << text;
}
