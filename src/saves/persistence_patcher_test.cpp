/*
 * Checks the choice and order of patches with a patch that appends its version to a shared text,
 * or throws if it is 9.0.0.
 */
#include "saves/persistence_patcher.h"

#include <gtest/gtest.h>

namespace {

struct Patch final : APersistencePatch {
    std::string& ran;
    Patch(std::string_view version, std::string& ran) : APersistencePatch(version), ran(ran) {}
    void ApplyPatch() override {
        if (Version() == ::Version{9, 0, 0}) throw std::runtime_error("broken");
        ran += ToText(Version()) + " ";
    }
};

TEST(PersistencePatcherTest, NewPatchesRunOnceOldestFirst) {
    std::string ran;
    // "1.5" and "1.5.0" are equal versions, and both must run. "1.3.1" equals the noted version
    // and must not.
    Patch a("1.5", ran), b("1.3.1", ran), c("1.4", ran), d("1.5.0", ran), broken("9", ran), later("9.1", ran);
    InMemoryPlayerPrefsManager prefs;
    prefs.SetValue("AppVersionPatchKey", "1.3.1");
    PersistencePatcher({&a, &b, &c, &d}, prefs).ApplyAllPatches();
    EXPECT_EQ(ran, "1.4.0 1.5.0 1.5.0 ");
    PersistencePatcher({&a, &b, &c, &d}, prefs).ApplyAllPatches();
    EXPECT_EQ(ran, "1.4.0 1.5.0 1.5.0 ");
    // Sorting puts 9 before 9.1, so the exception comes first and the noted version stays at
    // 1.5.0.
    EXPECT_THROW(PersistencePatcher({&later, &broken}, prefs).ApplyAllPatches(), std::runtime_error);
    EXPECT_EQ(prefs.GetValue<std::string>("AppVersionPatchKey"), "1.5.0");
}

} // namespace
