/*
 * Checks that the identifier is stable within one data folder and differs between two, and that
 * the safe area falls back to the screen's size. Temporary folders play the part of separate
 * devices.
 */
#include "engine/device/device.h"
#include "engine/files/temporary_folder.h"

#include <gtest/gtest.h>

namespace {

TEST(Device, EachDeviceKeepsItsOwnIdentifier) {
    TemporaryFolder first, second;
    Files files(first.Path()), others(second.Path());
    auto identifier = DeviceInfo::OfThisMachine(files).identifier;
    EXPECT_EQ(identifier.size(), 32u);
    EXPECT_EQ(DeviceInfo::OfThisMachine(files).identifier, identifier);
    EXPECT_NE(DeviceInfo::OfThisMachine(others).identifier, identifier);

    // The stored text now has the wrong length and foreign characters, so the next call must make
    // a new identifier.
    WriteSafely(files, first.Path() / "device", "../../purchase?" + identifier);
    EXPECT_EQ(DeviceInfo::OfThisMachine(files).identifier.find_first_not_of("0123456789abcdef"), std::string::npos);
}

TEST(Device, TheSafeAreaFollowsTheScreen) {
    ScreenInfo screen;
    screen.width = 1080;
    screen.height = 2340;
    EXPECT_EQ(screen.SafeArea(), (Rect{0, 0, 1080, 2340}));
    screen.safeArea = Rect{0, 66, 1080, 2208};
    EXPECT_EQ(screen.SafeArea(), (Rect{0, 66, 1080, 2208}));
    EXPECT_EQ(screen.Resolution(), "1080 x 2340 @ 60Hz");
}

} // namespace
