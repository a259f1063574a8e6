#include "engine/scene/camera.h"
#include "model/action.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/systems/action_commands.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/play_test.h"
#include "ui/hud/interact_view.h"
#include "world/camera_holders.h"

namespace {

class CameraViewsPlayableTest : public PlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        ResourceSubstitute::AddSubstitute<IDefaultItemsBase>(std::make_shared<Mock::DefaultItemBase>(
            std::vector<ItemVo>{{EObjectType::Ak47, 2}, {EObjectType::BaseballBat, 1}}));
    }

    /// Out of his eyes, or over his shoulder.
    void AssertFirstPerson(bool firstPerson) {
        EXPECT_EQ(Player().isFirstPerson(), firstPerson) << "Is firstPerson";
        Vector3 eye = SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->GetTransform().Position();
        EXPECT_EQ(Distance({eye.x, 0, eye.z}, {Player().position().x, 0, Player().position().z}) < 0.5f, firstPerson);
    }
    void PressTogglePerson() { Press(*AssertUiViewActive<InteractView>().ButtonTogglePerson->button); }
    void PressStealth() {
        bool sneaked = Player().isStealthMode();
        Press(*AssertUiViewActive<InteractView>().ButtonStealth);
        EXPECT_NE(Player().isStealthMode(), sneaked);
    }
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

TEST_F(CameraViewsPlayableTest, TheEyeTurnsInTheFrameInWhichTheHandDoes) {
    Load("TestLocation");
    for (float turned : {35.f, 70.f, 105.f}) {
        ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(), Quaternion::Euler(0, turned, 0));
        Frame();
        const Camera& camera = *SceneServices().Resolve<IPlayerCameraHolder>().GetCamera();
        EXPECT_NEAR(camera.GetTransform().EulerAngles().y, turned, 1);
        EXPECT_NEAR(Player().transform()->EulerAngles().y, turned, 1) << "or his weapon would lag behind";
    }
}

/// To be watched: shots, sneaking and walking each have their own view.
TEST_F(CameraViewsPlayableTest, CameraShotTransitions) {
    Load("TestLocation");
    OpenInventory();
    InventoryHasItem(0, EObjectType::Ak47, 1);
    InventoryHasItem(1, EObjectType::BaseballBat, 1);
    EquipmentHasItem(EObjectType::Ak47);
    Pause(2);
    Close();
    Pause(1);
    for (float pause : {1.f, 0.1f, 1.f}) {
        Attack();
        Pause(pause);
    }
    PressStealth();
    Attack();
    Pause(0.1f);
    Attack();
    Pause(7);
    Picture("stealth_after_shots");
    FakeMoveForward();
    Pause(3);
    PressStealth();
    Pause(5);
    FakeMoveStop();
    Pause(10);
    PressStealth();
    Pause(5);
}

} // namespace
