#include "scenarios/harness/play_test.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/message_panels.h"

#include <gmock/gmock.h>

namespace {

class NeighboursScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
};

TEST_F(NeighboursScenario, WhoLivesAtTheEndOfTheLineHasAWordForWhoeverComesBy) {
    Load("Home");
    auto& dialog = AssertUiViewActive<DialogView>();
    struct {
        Vector3 from, to;
        const char *name, *words;
    } neighbours[] = {
        {{33.4f, 0, 1.6f}, {35, 1.3f, 2.6f}, "Emil", "The lamp burns every night"},
        {{11.4f, 0, -2.4f}, {10.2f, 1.3f, -3.6f}, "Woman at the fire", "The kettle takes as long as it takes"},
    };
    for (auto& [from, to, name, words] : neighbours) {
        SetPlayerPosition(from);
        LookAt(to);
        Pause(0.7f);
        Picture(name);
        PressKey(EKey::E);
        Pause(0.7f);
        Picture(std::string(name) + " speaks");
        EXPECT_TRUE(dialog.IsShown()) << name;
        EXPECT_THAT(dialog.textDescription->Value(), testing::HasSubstr(words));
        PressKey(EKey::E);
        Pause(1);
        EXPECT_FALSE(dialog.IsShown()) << name;
    }
}

} // namespace
