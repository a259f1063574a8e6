/*
 * Lets the player talk to the people in the Home location and checks the dialog that opens. A test
 * loads the location, puts the player beside somebody, turns the view to the face and interacts;
 * where the key is pressed a second time, that ends the talk. The dialog is shared by the
 * speakers, so a test that goes from one to the next has to close it or compare its words, as an
 * open dialog alone does not show who is speaking. The pauses let the game run on between an input
 * and its check.
 */
#include "engine/navigation/navigation.h"
#include "engine/physics/collider.h"
#include "interaction/interact_parameters.h"
#include "model/game.h"
#include "model/screen/news.h"
#include "places/location_service.h"
#include "scenarios/harness/match_play.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/message_panels.h"
#include "world/interactable_view.h"

#include <gmock/gmock.h>

namespace {

class NeighboursScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
};

TEST_F(NeighboursScenario, NeighboursAtTheEndOfTheLineTalkToThePlayer) {
    Load("Home");
    auto& dialog = AssertUiViewActive<DialogView>();
    // The player stands less than 2 m from the point looked at, measured on the ground: for Emil
    // the offsets are 1.6 and 1.0, which makes about 1.9 m.
    struct {
        Vector3 from, to;
        const char *name, *words;
    } neighbours[] = {
        {{33.4f, 0, 1.6f}, {35, 1.3f, 2.6f}, "Emil", "The lamp burns every night"},
        {{11.4f, 0, -2.4f}, {10.2f, 1.3f, -3.6f}, "Woman at the fire", "The kettle takes as long as it takes"},
        {{-0.2f, 0.1f, 8.4f}, {-2, 1.45f, 7.6f}, "Coat", "The other nail is empty"},
    };
    for (auto& [from, to, name, words] : neighbours) {
        SetPlayerPosition(from);
        LookAt(to);
        // Held by reference, so that the wait below reads the text as it changes and not a copy
        // from this moment.
        const Text& offered = *InScenes().FindFirst<InteractLinkableText>()->Text;
        // The name is a structured binding. The capture copies its pointer into a variable of the
        // lambda, because not every compiler lets a lambda capture the binding itself.
        WaitUntil([&, name = name] { return offered.Value() == name; }, 2, name);
        PressKey(EKey::E); // as soon as the name appears
        Pause(0.7f);
        Picture(std::string(name) + " speaks");
        EXPECT_TRUE(dialog.IsShown()) << name;
        EXPECT_THAT(dialog.textDescription->Value(), testing::HasSubstr(words));
        // Closes the dialog. If it stayed open, the check that it is shown would pass for the next
        // neighbour without a new talk.
        PressKey(EKey::E);
        Pause(1);
        EXPECT_FALSE(dialog.IsShown()) << name;
    }
}

TEST_F(NeighboursScenario, NeighboursTurnToAPlayerBehindThem) {
    Load("Home");
    SetPlayerPosition({9.2f, 0, -2.7f}); // behind the woman at the fire
    LookAt({10.2f, 1.3f, -3.6f});
    Pause(0.7f);
    const GameEntity* offered = GameWorld().GetEntityWithUid(OfferedThing(GameWorld()));
    ASSERT_TRUE(offered && offered->hasTransform());
    const Transform& woman = *offered->transform();
    // The direction is copied before she turns, while the transform is a reference and gives her
    // present direction later. A negative dot product means that the player is behind her.
    Vector3 way = Vector3{9.2f, 0, -2.7f} - woman.Position(), before = woman.Forward();
    EXPECT_LT(before.Dot(way.Normalized()), 0);
    PressKey(EKey::E);
    Pause(0.7f);
    Picture("speaks to a player behind her");
    // A dot product above 0.9 means that she faces the player to within about 26 degrees. The last
    // check allows only about 8 degrees from her first direction, so she has to turn back after
    // the talk.
    EXPECT_GT(woman.Forward().Dot(way.Normalized()), 0.9f);
    PressKey(EKey::E);
    Pause(1);
    EXPECT_GT(woman.Forward().Dot(before), 0.99f);
}

/// A talk ends when another neighbour speaks, when the player falls, and when the train leaves.
TEST_F(NeighboursScenario, AnInterruptedTalkCanBeRepeated) {
    Load("Home");
    auto& dialog = AssertUiViewActive<DialogView>();
    // Leaves the dialog open, so that the caller decides what interrupts the talk. The words are
    // compared as well, because the dialog may still be open from the speaker before.
    auto talk = [&](const Vector3& from, const Vector3& to, const char* words) {
        SetPlayerPosition(from);
        LookAt(to);
        Pause(0.7f);
        Press("[InteractView] Button - Interact");
        EXPECT_TRUE(dialog.IsShown());
        EXPECT_THAT(dialog.textDescription->Value(), testing::HasSubstr(words));
    };
    auto talkToEmil = [&] { talk({33.4f, 0, 1.6f}, {35, 1.3f, 2.6f}, "The lamp burns every night"); };
    talkToEmil();
    talk({11.4f, 0, -2.4f}, {10.2f, 1.3f, -3.6f}, "The kettle takes as long as it takes");
    talkToEmil();
    // The first pass knocks the player down during Emil's talk, the second puts the player back
    // up. The dialog has to be closed after both.
    for (bool isDown : {true, false}) {
        Player().isPlayerKnocked(isDown);
        Pause(0.5f);
        EXPECT_FALSE(dialog.IsShown()) << "the dialog is open while the player is down, or opens again afterwards";
    }
    talkToEmil();
    SceneServices().Resolve<ILocationService>().LoadLocation(ELocationType::Station);
    LoadingEnds();
    Pause(1);
    EXPECT_FALSE(dialog.IsShown());
    EXPECT_FALSE(SceneServices().Resolve<INews>().IsShown(ENews::Speech)) << "the old talk still blocks new ones";
}

/// The passengers who have come with the player's train, in all parts of the location.
TEST_F(NeighboursScenario, ArrivedPassengersEachHaveWordsOfTheirOwn) {
    Load("Home");
    auto& dialog = AssertUiViewActive<DialogView>();
    SceneObject& neighbours = *InScenes().FindObject("14.3.7 Neighbours", true);
    neighbours.SetActive(true);
    InScenes().FindObject("15.2.3 Child on the swing", true)->SetActive(true);
    Pause(1);
    Navigation& ways = Game().engine.navigation;
    std::set<std::string> heard;
    for (const ObjectView* one : neighbours.GetAllInChildren<ObjectView>()) {
        // The cast to a reference throws std::bad_cast for an object that is not used in its own
        // way, instead of giving a null pointer.
        std::string name = dynamic_cast<const IUsedInItsOwnWay&>(*one).Name();
        Vector3 face = one->GetObject().Get<Collider>()->Bounds().center;
        // Tries up to eight places around the face, 45 degrees apart, 1.3 m away and 0.9 m lower,
        // until a talk begins.
        for (float turn = 0; turn < 360 && !dialog.IsShown(); turn += 45) { // some have an object behind them
            NavMeshHit before;
            if (!ways.SamplePosition(face + Quaternion::Euler(0, turn, 0) * Vector3{0, -0.9f, 1.3f}, before, 0.9f))
                continue;
            SetPlayerPosition(before.position);
            LookAt(face);
            Pause(0.5f);
            const GameEntity* offered = GameWorld().GetEntityWithUid(OfferedThing(GameWorld()));
            // Another passenger may be nearer to the view. Pressing the key then would open the
            // wrong talk and end the search for this one.
            if (offered && offered->hasTransform() && offered->transform() == one->GetTransform()) PressKey(EKey::E);
            Pause(0.5f);
        }
        Picture(name);
        EXPECT_TRUE(dialog.IsShown()) << name;
        // The set keeps equal texts once, so passengers who share their words make the final count
        // too small.
        heard.insert(dialog.textDescription->Value());
        PressKey(EKey::E);
        Pause(1);
    }
    EXPECT_EQ(heard.size(), 14u)
        << "some have no words of their own; the thirteenth counts twice, at the oak and on the swing";
}

} // namespace
