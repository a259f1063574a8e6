#include "scenarios/harness/doubles.h"
#include "scenarios/harness/play_test.h"
#include "ui/hud/interact_view.h"

namespace {

class CameraViewsPlayableTest : public PlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        ResourceSubstitute::AddSubstitute<IDefaultItemsBase>(std::make_shared<Mock::DefaultItemBase>(
            std::vector<ItemVo>{{EObjectType::Ak47, 2}, {EObjectType::BaseballBat, 1}}));
    }

    void AssertFirstPerson(bool firstPerson) { EXPECT_EQ(Player().isFirstPerson(), firstPerson) << "Is firstPerson"; }
    void PressTogglePerson() { AssertUiViewActive<InteractView>().ButtonTogglePerson->button->onClick.Notify(); }
};

TEST_F(CameraViewsPlayableTest, FirstPerson) {
    Load("TestLocation");
    AssertFirstPerson(false);
    PressTogglePerson();
    Pause(2);
    AssertFirstPerson(true);
    Pause(3);
    PressTogglePerson();
    Pause(2);
    AssertFirstPerson(false);
    Pause(2);
    PressTogglePerson();
    Pause(2);
    AssertFirstPerson(true);
    Pause(2);
}

} // namespace
