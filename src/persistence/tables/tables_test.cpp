/*
 * Runs the whole table check on the shipped resources and expects no faults.
 */
#include "persistence/tables/patches.h"

#include <gmock/gmock.h>

TEST(Tables, AllThatIsShippedFitsTogether) {
    Resources resources;
    EXPECT_THAT(Tables::Check(resources), testing::IsEmpty());
}
