/*
 * Plays through locations and checks what the camera shows: the change between first and third
 * person, the character turning together with the camera, and the meshes that may fade in front of
 * the player. The view tests compare live positions and angles. The fading tests take a picture
 * and read from its data which meshes belong together. There Look has to run before any question
 * about a mesh, because it fills the picture and the clearing that the answers come from.
 */
#include "camera/world_picture.h"
#include "engine/display/display.h"
#include "engine/engine.h"
#include "engine/scene/camera.h"
#include "model/action.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/systems/action_commands.h"
#include "places/marked_places.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"
#include "train/train_views.h"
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

    /// In the first person the camera is in the player's head, otherwise behind the shoulder.
    void AssertFirstPerson(bool firstPerson) {
        // The flag, the place of the camera and the place of the ears are checked separately,
        // because the flag could change without the view following it.
        EXPECT_EQ(Player().isFirstPerson(), firstPerson) << "Is firstPerson";
        Vector3 eye = SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->GetTransform().Position();
        // Heights are left out, since the eye is above the player's position in either view. A
        // camera 2 metres behind gives false, which must agree with a third person view.
        EXPECT_EQ(Distance({eye.x, 0, eye.z}, {Player().position().x, 0, Player().position().z}) < 0.5f, firstPerson);
        Engine& engine = Game().engine;
        Vector3 ears = TakePicture(engine, Art(engine.resources).palette, Daylight(engine.resources)).ears;
        EXPECT_LT(Distance(ears, Player().lookPoint()->Position()), 0.7f)
            << "sounds are heard from the camera, not from the character";
    }
    void PressTogglePerson() { Press(*AssertUiViewActive<InteractView>().ButtonTogglePerson->button); }
    // Remembers the state before the press, so the same helper checks both entering and leaving
    // stealth.
    void PressStealth() {
        bool sneaked = Player().isStealthMode();
        Press(*AssertUiViewActive<InteractView>().ButtonStealth);
        EXPECT_NE(Player().isStealthMode(), sneaked);
    }
};

/// The player can switch between the first and the third person.
TEST_F(CameraViewsPlayableTest, FirstPerson) {
    Load("TestLocation");
    AssertFirstPerson(false);
    PressTogglePerson();
    // Gives the camera time to reach its new place before it is measured.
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

    Restart();
    // The choice of view must survive the restart, and apply in another mode than the one where it
    // was made.
    LoadWaveMode();
    AssertFirstPerson(true);
}

TEST_F(CameraViewsPlayableTest, CameraAndCharacterTurnInTheSameFrame) {
    Load("TestLocation");
    // All three angles lie between 0 and 180, so they can be compared directly, with no wrap at
    // 360.
    for (float turned : {35.f, 70.f, 105.f}) {
        ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(), Quaternion::Euler(0, turned, 0));
        // One frame and no more. A character that followed a frame later would still be 35 degrees
        // behind.
        Frame();
        const Camera& camera = *SceneServices().Resolve<IPlayerCameraHolder>().GetCamera();
        EXPECT_NEAR(camera.GetTransform().EulerAngles().y, turned, 1);
        EXPECT_NEAR(Player().transform()->EulerAngles().y, turned, 1) << "the character turns later than the camera";
    }
}

/// Reads from a picture which thing each mesh belongs to. All meshes of a thing fade together when it hides the player;
/// -1 is for meshes that never fade.
class FadingScenario : public PlayTest {
protected:
    void Look(const Vector3& from, const Vector3& at) {
        SetPlayerPosition(from);
        LookAt(at);
        Pause(1);
        Engine& engine = Game().engine;
        Art art(engine.resources);
        // Fills the picture and the clearing in one call. They belong together, because
        // clearing_.things has one entry for each instance of the picture, at the same index.
        seen_ = TakePicture(engine, art.palette, Daylight(engine.resources), &clearing_);
    }
    // A mesh may be drawn several times, by different things. Three instances with the things 4, 4
    // and 7 give the set {4, 7}, and a mesh that is not in the picture gives an empty set.
    std::set<int> ThingsOf(const std::string& mesh) const {
        std::set<int> things;
        for (size_t i = 0; i < seen_.instances.size(); i++)
            if (seen_.instances[i].mesh == mesh) things.insert(clearing_.things[i]);
        return things;
    }
    // For meshes that must belong to exactly one thing. A mesh that is absent also returns -1,
    // like one that never fades, but then the check on the size has already failed.
    int ThingOf(const std::string& mesh) const {
        std::set<int> things = ThingsOf(mesh);
        EXPECT_EQ(things.size(), 1u) << mesh;
        return things.empty() ? -1 : *things.begin();
    }
    // A mesh that never fades has no entry among the bearers, so -1 is passed on before it could
    // be used as an index.
    int BearerOf(const std::string& mesh) const {
        int thing = ThingOf(mesh);
        return thing < 0 ? -1 : clearing_.bearers[static_cast<size_t>(thing)];
    }

private:
    ::Picture seen_;
    Clearing clearing_;
};

TEST_F(FadingScenario, AttachedPartsFadeWithTheirObject) {
    Load("Home");
    // These objects have to be switched on before the picture is taken, or their meshes would be
    // missing from it.
    for (const char* hidden : {"15.2.1 Ropes", "15.2.2 Swing"}) InScenes().FindObject(hidden, true)->SetActive(true);
    Look({37, 0.1f, 23.6f}, {37.4f, 1.4f, 33});
    Picture("behind the oak");
    int oak = ThingOf("swingOak");
    // Without this, an oak that never fades would have the value -1, and hanging parts that never
    // fade would agree with it.
    EXPECT_GE(oak, 0);
    for (const char* hanging : {"nameBoard", "swingRopes"}) EXPECT_EQ(BearerOf(hanging), oak) << hanging;

    Look({34.2f, 0.1f, 5.2f}, {34.6f, 1.5f, 15});
    Picture("the keeper beside the camera");
    int keeper = ThingOf("keepersHead");
    EXPECT_GE(keeper, 0);
    // Asks whether the keeper is among the things that use the mesh, since other things in the
    // scene may use the same one.
    for (const char* worn : {"coatTails", "wornChest", "oilLamp"}) EXPECT_TRUE(ThingsOf(worn).contains(keeper)) << worn;
}

TEST_F(FadingScenario, WindowFramesNeverFadeButBeamsDo) {
    Load("FishermanVillage");
    const Transform& house = InScenes().FindFirst<HousePlace>()->GetTransform();
    // Both points are given relative to the house, so the view stays the same if the house is
    // moved or turned in the scene.
    Look(house.TransformPoint({-2, 0.1f, 1.4f}), house.TransformPoint({0, 1.5f, -2.4f}));
    Picture("with a window behind the player");
    // The set must hold -1 and nothing else, so not a single frame may fade.
    EXPECT_EQ(ThingsOf("cabinWindowFrames"), std::set{-1});
    // The last element of the set is the largest. It is enough that one beam can fade, even if
    // others give -1.
    EXPECT_GE(*ThingsOf("cabinBeam").rbegin(), 0) << "the beam would hide the player";
}

/// The player beside the carriage must be able to see it.
TEST_F(FadingScenario, TheCarriageNeverFades) {
    Load("FishermanVillage");
    const Transform& cars = InScenes().FindFirst<CarriageView>()->GetTransform();
    // One standing point and three directions, given relative to the carriage: along it, away from
    // it and across it.
    struct {
        const char* name;
        Vector3 to;
    } views[] = {{"along it", {-2, 1.5f, 10}}, {"away from it", {-12, 1.5f, 4}}, {"over it", {12, 1.5f, 4}}};
    for (auto& view : views) {
        Look(cars.TransformPoint({-2, 0.1f, 4}), cars.TransformPoint(view.to));
        Picture(Format("beside the carriage, looking {0}", view.name));
        EXPECT_EQ(ThingOf("workCars"), -1) << view.name;
    }
}

/// For developers who watch the screen: shots, sneaking and walking each have their own view.
TEST_F(CameraViewsPlayableTest, CameraShotTransitions) {
    Load("TestLocation");
    OpenInventory();
    InventoryHasItem(0, EObjectType::Ak47, 1);
    InventoryHasItem(1, EObjectType::BaseballBat, 1);
    EquipmentHasItem(EObjectType::Ak47);
    Pause(2);
    Close();
    Pause(1);
    // The short pause of 0.1 makes the third shot follow almost at once, while the others have a
    // full second to settle.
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
    // Leaves stealth while the character walks. The last press further down enters it again when
    // the character has stood still for a while.
    PressStealth();
    Pause(5);
    FakeMoveStop();
    Pause(10);
    PressStealth();
    Pause(5);
}

} // namespace
