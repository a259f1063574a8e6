// The lessons of a new player in the first night.

#include "engine/animation/animator.h"
#include "engine/scene/camera.h"
#include "missions/actions/quest_params.h"
#include "missions/mission_entities.h"
#include "missions/mission_service.h"
#include "missions/steps/quest_nodes.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/marker.h"
#include "model/records/mission_id.h"
#include "model/records/object_type.h"
#include "model/systems/action_commands.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"
#include "services/offers/start_offers.h"
#include "ui/framework/touch_filter.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/message_panels.h"
#include "ui/hud/vital_panels.h"
#include "ui/items/player_panels.h"
#include "ui/missions/quest_hud.h"
#include "ui/popups/popups.h"
#include "ui/store/offer_windows.h"
#include "ui/store/purchase_windows.h"
#include "ui/train/map_window.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"
#include "world/linkable_view.h"
#include "world/tutorial_service.h"

namespace {

// Both the lesson tests and the finger tests derive from this class, so they agree on one place to
// stand in front of the lever.
class TrainScenario : public PlayTest {
protected:
    // The point is given in the lever's own space, half a unit lower and two units back along its
    // z axis, so it stays right if the train is placed or turned differently. A scene with a
    // Throttle must be loaded before the call.
    Vector3 OnTheTrain() { return InScenes().FindObject("Throttle")->GetTransform().TransformPoint({0, -0.5f, -2}); }
};

// Holds the steps that the lesson tests share. They build on each other: LearnToMove calls
// LearnToWalk, which loads the game and calls Walk. A test that has already started the game from
// the menu calls Walk alone. Each helper ends at a known hint, from which the test goes on.
class TutorialScenario : public TrainScenario {
protected:
    // Puts the counting double in place of the offers service, so a test can count offers without
    // an offer window getting in the way of the lessons.
    void SubstituteResources() override {
        ResourceSubstitute::AddSubstitute<IStartOffersService>(offers);
        DisableAppReview();
    }
    struct Offers final : Implements<IStartOffersService> {
        // An offer is due until the first one was displayed: with shown at 0 this is true, with 1
        // it is false. Display itself has no limit, so a caller that does not ask first would
        // raise the count to 2 and be noticed.
        bool AreDue() const override { return !shown; }
        void Display() override { shown++; }
        int shown = 0;
    };
    // The fixture keeps its own pointer to the double, so the tests read the same counter that the
    // game raises.
    std::shared_ptr<Offers> offers = std::make_shared<Offers>();
    void Continue(const std::string& picture) {
        WaitUntil([&] { return InScenes().FindObject("[QuestMonologueView] - ButtonContinue"); }, 10,
                  "the first words");
        Pause(1);
        Picture(picture);
        Press("[QuestMonologueView] - ButtonContinue");
    }
    /// Taps with a finger. Only a control on top that may be touched reacts.
    void Tap(const std::string& name) {
        Step step(*this, "Tap(" + name + ")");
        // The object has to exist before its rectangle can be read below.
        WaitUntil([&] { return InScenes().FindObject(name); }, 2, name);
        // A stroke with a single point is a tap, not a swipe.
        Stroke({RectTransform::Of(*InScenes().FindObject(name)).ScreenRect().Center()}, 1);
        // Gives the game a few frames to react before the caller looks at the result.
        Frames(3);
    }
    void LearnToWalk() {
        LoadAfterLocationBinding();
        Walk();
    }
    // Expects a freshly loaded starting zone in which the first words are about to appear. Ends at
    // the hint to jump, but does not jump, so that a test can try something else first.
    void Walk() {
        Continue("tutorial_awake");
        IsTold("Swipe across the screen to look around");
        // Looks the hand up anew at each call, because it has to vanish behind the menu and come
        // back afterwards.
        auto hand = [&] { return InScenes().FindObject("GameCanvas/FingerMoveTutorialView/Hand"); };
        EXPECT_TRUE(hand());
        // This is a tap and not a press, so it also shows that the lesson leaves the menu button
        // within reach.
        Tap("[InteractView] - ButtonInGameMenu");
        Picture("pause_in_the_lessons");
        EXPECT_FALSE(hand()) << "the hand covers the menu";
        Press("[InGameMenuView] - ButtonContinue");
        Pause(0.5f);
        EXPECT_TRUE(hand());
        // Eight swipes of 60, 480 in all, turn the view far enough to complete the lesson.
        for (int i = 0; i < 8; i++) FakeTouchRight(60);
        IsTold("Push the stick to walk");
        FakeMoveForward();
        // The stick is held for some frames. If it were released at once, no frame would see the
        // player walk.
        Frames(3);
        FakeMoveStop();
        IsTold("Jump");
    }
    void LearnToMove() {
        LearnToWalk();
        Tap("[InteractView] - ButtonJump");
        IsTold("Go to the box");
    }
    void ArriveInTheVillage() {
        auto& environment = Contexts::sharedInstance().environment();
        // The type is read only after it is known to be set, because there may be none during the
        // journey.
        WaitUntil(
            [&] {
                return environment.hasLocationType() && environment.locationType() == ELocationType::FishermanVillage;
            },
            60, "the village");
        // The new location type alone does not mean that the village can be played, so the end of
        // loading and the player are awaited too.
        LoadingEnds();
        PlayerExists(10, "PlayerExists");
    }
    // Reads the text from the view at each call, so a wait that uses it sees a change of hint. The
    // view must be in the scene.
    std::string Hint() { return InScenes().FindFirst<QuestTooltipView>()->textDescription->Plain(); }
    // Checks the hint and also keeps the test in step with the game: the test goes on only after
    // the previous action was accepted. The text must match exactly, and it names the picture too.
    void IsTold(const std::string& hint) {
        WaitUntil([&] { return Hint() == hint; }, 3, "the hint: " + hint);
        Pause(0.7f);
        Picture(hint);
    }
};

// Follows the lessons in order with touches. Between the steps it checks that buttons and displays
// stay hidden until the player has been told about them.
TEST_F(TutorialScenario, AllLessonsCanBeCompletedByTouch) {
    LearnToWalk();
    EXPECT_EQ(Contexts::sharedInstance().environment().locationType(), ELocationType::StartingZone);
    Tap("[InteractView] Button - Inventory"); // not possible yet
    // The hint is still the same, so the tap on the inventory did not move the lessons on.
    IsTold("Jump");
    // The reference is kept because the same button is checked twice: hidden before the jump,
    // visible after it.
    auto& use = AssertUiViewActive<InteractView>().interactLinkableButton->GetObject();
    EXPECT_FALSE(use.ActiveSelf()) << "the use button is visible before it can be used";
    Tap("[InteractView] - ButtonJump");

    IsTold("Go to the box");
    EXPECT_TRUE(use.ActiveSelf());
    // The player is put beside the box directly, as the way there is not part of this check.
    SetPlayerPosition({6, 0.1f, -2});
    IsTold("Stand by the box, look at it and tap the hand");
    EXPECT_FALSE(InScenes().FindObject("[InteractView] Button - EditPlacement"))
        << "a second button with a hand is visible";
    // Exactly one marker is expected: none would leave the player without a goal, and two would
    // leave the goal unclear.
    EXPECT_EQ(Contexts::sharedInstance().marker().GetGroup(MarkerMatcher::InQuest()).Count(), 1)
        << "the box is not marked";
    LookAt(InScenes().FindObject("Supplies")->GetTransform().Position());
    Pause(0.5f);
    InteractWithContainer();
    IsTold("Take everything");
    Tap("[CloseView] Button - Close"); // closes the box without taking anything
    Pause(1);
    Picture("closed");
    // The box must open a second time with everything still in it, or a player who closed it too
    // early would be stuck.
    InteractWithContainer();
    Tap("[DropContainer] Button - TakeAll");
    IsTold("Close the box");
    Tap("[CloseView] Button - Close");
    IsTold("Open your inventory");
    Tap("[InteractView] Button - Inventory");
    IsTold("Tap the bat");
    PressInventoryItem(EObjectType::BaseballBat);
    IsTold("Put the bat in your hand");
    Tap("[InventoryView] Button - PutOn");
    IsTold("Close the inventory");
    Tap("[CloseView] Button - Close");
    Continue("steps");
    IsTold("Get close, and attack until nothing moves");
    for (const char* visitor : {"Standing", "AtTheDoor", "Dying"}) { // one standing, one at a door, one on the ground
        Ref<LinkableView> view = InScenes().FindObject(visitor)->Get<LinkableView>();
        Vector3 at = view->GetTransform().Position();
        SetPlayerPosition(at + Vector3{-1.2f, 0.1f, 0});
        // Converting to a string compares the text and not the addresses of two character arrays.
        // The enemy on the ground is aimed at 0.3 above its position, the others at 1.2.
        LookAt(at + Vector3{0, visitor == std::string("Dying") ? 0.3f : 1.2f, 0});
        Pause(1);
        Picture(Format("strike {0}", visitor));
        // An enemy no longer lives if its view is gone, if the view has lost its entity, or if the
        // entity is marked dead. The order matters: each part is read only after the one before it
        // was found.
        auto lives = [&] { return view && view->LinkedEntity() && !view->LinkedEntity()->isDead(); };
        // Six attacks at most, so an enemy that cannot be killed leads to the failure below and
        // not to an endless loop.
        for (int i = 0; i < 6 && lives(); i++) {
            Attack(2);
            EXPECT_FALSE(InScenes().FindFirst<AttackDamageLogView>()->IsVisible())
                << "damage is shown before health was explained";
        }
        EXPECT_FALSE(lives()) << visitor;
    }
    IsTold("Climb the steps of the locomotive before more of the dead come");
    // The capture starts before the next enemies come, so the check for footsteps after the
    // explosion covers their whole approach.
    LogCapture log;
    SetPlayerPosition({-5.5f, 0.1f, 9});
    LookAt({-5.5f, 1, 16});
    auto come = InScenes().FindObject("Coming")->GetAllInChildren<Animator>();
    // The hips show where the body is really drawn, which is what the player sees coming.
    float before = come.front()->Bone(EBone::Hips)->Position().z;
    Pause(15);
    // The enemies come towards smaller z. If the first one started at 40, it would have to be
    // below 30 by now.
    EXPECT_LT(come.front()->Bone(EBone::Hips)->Position().z, before - 10) << "the enemies do not come closer";
    Picture("more of them");
    SetPlayerPosition(OnTheTrain());
    IsTold("Look at the lever and pull it");
    Interact();
    Pause(2);
    // Only enemies that are in motion count here, so one that stands still would make the number
    // too small.
    EXPECT_EQ(GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Motion())).Count(), 3);
    // For a direction of length 1, this allows a turn of about 37 degrees away from straight back
    // along z.
    EXPECT_LT(GameWorld().playerEntity()->lookDirection().z, -0.8f) << "the player does not look at the enemies";
    Picture("they run after the train");
    int explosions = 0;
    // One playing source with this clip is enough, whichever object it belongs to.
    EXPECT_TRUE(std::ranges::any_of(InScenes().FindAll<AudioSource>(), [](auto* source) {
        return source->clip.name == "World/Train" && source->IsPlaying();
    }));
    // Listening begins before the wait, so the explosion cannot be missed. The counter is raised
    // through a reference and is read again after the arrival.
    auto ears = Game().engine.audio.OnPlay([&](const AudioSource&, const AudioClip& clip, float) {
        if (clip.name != "World/Explosion") return;
        explosions++;
    });
    WaitUntil([&] { return explosions > 0; }, 30, "the explosion behind the train");
    Pause(0.6f);
    Picture("explosion");
    EXPECT_FALSE(log.Has("PlayFootstep")) << "the footsteps of some enemies are silent";
    ArriveInTheVillage();
    // The wait above was content with the first explosion. This makes sure that no second one
    // followed during the journey.
    EXPECT_EQ(explosions, 1);
    auto& missions = SceneServices().Resolve<IMissionService>();
    WaitUntil([&] { return missions.IsMissionRunning(EMissionId::FirstSteps); }, 3, "the first mission");
    EXPECT_TRUE(SceneServices().Resolve<ITutorialService>().IsTutorialCompleted());
    Continue("arrived");
    Pause(5);
    EXPECT_EQ(offers->shown, 0) << "there is an offer before the player has opened the store";
    // On the first visit the count is 0 while the store is open and 1 after it closes. On the
    // second it is 1 both times, because the double is no longer due.
    for (int visit : {1, 2}) {
        OpenStore();
        Pause(2);
        EXPECT_EQ(offers->shown, visit - 1) << "an offer covers the store";
        Press("[StoreView] - ButtonClose");
        Pause(1);
        EXPECT_EQ(offers->shown, 1) << visit;
    }
}

/// With a keyboard, the hints name keys, and no finger points at buttons.
TEST_F(TutorialScenario, AllLessonsCanBeCompletedWithAKeyboard) {
    Input& input = Game().engine.input;
    // The pause after each key gives the game time to open or close a window before the next key
    // comes.
    auto press = [&](EKey key, float seconds = 0.1f) {
        PressKey(key, seconds);
        Pause(0.3f);
    };
    // Uses the same point as Tap, the middle of the control, but with the mouse in place of a
    // finger.
    auto click = [&](const SceneObject& object) { Stroke({RectTransform::Of(object).ScreenRect().Center()}, Mouse); };
    LoadMenu();
    click(*InScenes().FindObject("[Menu] - Survival"));
    Pause(3);
    PlayerExists(10, "PlayerExists");
    LoadingEnds();
    WaitUntil([&] { return InScenes().FindObject("[QuestMonologueView] - ButtonContinue"); }, 10, "the first words");
    Pause(1);
    press(EKey::Space);
    IsTold("Move the mouse to look around");
    for (int i = 0; i < 8; i++) {
        // The position stays the same and only the movement of 60 is repeated, 480 in all, as with
        // the swipes in Walk.
        input.MouseMove({640, 360}, {60, 0});
        Frames(2);
    }
    IsTold("Walk with W, A, S and D");
    press(EKey::W, 1);
    IsTold("Press Space to jump");
    // An assertion that ends the test, because without a locked cursor the steps that follow mean
    // nothing.
    ASSERT_TRUE(input.CursorLocked()) << "the mouse is free, so the player cannot look around";
    Vector3 start = GameWorld().playerEntity()->position();
    // Walking was an earlier lesson, and it must keep working while the hint asks for a jump.
    press(EKey::W, 1);
    EXPECT_GT(Distance(GameWorld().playerEntity()->position(), start), 1) << "the player cannot walk";
    press(EKey::Escape);
    ObjectActive("[InGameMenuView] - ButtonToMenu");
    // The same key closes the menu again, so that the Space after it counts as the jump.
    press(EKey::Escape);
    press(EKey::Space);
    IsTold("Go to the box");
    SetPlayerPosition({6, 0.1f, -2});
    IsTold("Stand by the box, look at it and press E");
    LookAt(InScenes().FindObject("Supplies")->GetTransform().Position());
    Pause(0.5f);
    Picture("desk_use");
    press(EKey::E);
    IsTold("Take everything");
    // The picture of the key is a child of the button, and the finger must leave it readable.
    RectTransform& key = RectTransform::Of(*InScenes().FindObject("[DropContainer] Button - TakeAll")->Find("KeyCap"));
    // Ten looks spread over a second, since a moving finger might cover the key only at some
    // moments.
    for (int i = 0; i < 10; i++) {
        Pause(0.1f);
        EXPECT_LT(InScenes().FindObject("Finger")->GetTransform().Position().y, key.ScreenRect().y)
            << "the finger covers the key";
    }
    press(EKey::E);
    // The first E takes everything, the second closes the box at once. The lesson about closing
    // must accept this, so the next hint is already the one about the inventory.
    press(EKey::E); // before the hint says so
    IsTold("Press I to open your inventory");
    press(EKey::I);
    IsTold("Choose the bat");
    click(InScenes().FindFirst<InventoryView>()->GetSlotOfType(EObjectType::BaseballBat)->GetObject());
    IsTold("Press E to put the bat in your hand");
    press(EKey::E);
    IsTold("Close the inventory");
    press(EKey::Escape);
    WaitUntil([&] { return InScenes().FindObject("[QuestMonologueView] - ButtonContinue"); }, 10, "the next words");
    Pause(1);
    press(EKey::Space);
    IsTold("Get close, and click until nothing moves");
    // The windows needed a free mouse. It must be locked again now, or the player could neither
    // turn nor strike.
    ASSERT_TRUE(input.CursorLocked());
    for (const char* visitor : {"Standing", "AtTheDoor", "Dying"}) {
        Ref<LinkableView> view = InScenes().FindObject(visitor)->Get<LinkableView>();
        Vector3 at = view->GetTransform().Position();
        SetPlayerPosition(at + Vector3{-1.2f, 0.1f, 0});
        LookAt(at + Vector3{0, visitor == std::string("Dying") ? 0.3f : 1.2f, 0});
        Pause(1);
        auto lives = [&] { return view && view->LinkedEntity() && !view->LinkedEntity()->isDead(); };
        for (int i = 0; i < 10 && lives(); i++) {
            // Each strike is a click of its own: the button is held for a moment, released, and
            // then the strike gets time to end.
            input.MouseButton(EMouseButton::Left, true);
            Pause(0.2f);
            // Only the first strike is pictured, while the button is still down.
            if (i == 0) Picture(Format("desk strike {0}", visitor));
            input.MouseButton(EMouseButton::Left, false);
            Pause(1);
        }
        EXPECT_FALSE(lives()) << visitor;
    }
    IsTold("Climb the steps of the locomotive before more of the dead come");
    SetPlayerPosition(OnTheTrain());
    IsTold("Look at the lever and pull it with E");
    press(EKey::E);
    IsTold("Hold on! The dead have heard you");
    ArriveInTheVillage();
}

/// The player presses random keys and follows only some of the hints, but must still reach the train.
TEST_F(TutorialScenario, RandomKeysDoNotEndTheLessons) {
    Input& input = Game().engine.input;
    auto press = [&](EKey key) {
        PressKey(key);
        Pause(0.3f);
    };
    // Accepts null and then does nothing, so the result of a search can be passed on without a
    // check.
    auto click = [&](const SceneObject* object) {
        if (!object) return;
        Vector2 at = RectTransform::Of(*object).ScreenRect().Center();
        // Brings the pointer over the control before the click, as a real mouse would.
        input.MouseMove(at, {1, 0});
        Stroke({at}, Mouse);
        Pause(0.3f);
    };
    // A missing location type still counts as learning, so the moment between two locations does
    // not end the loop too early.
    auto isLearning = [&] {
        auto& environment = Contexts::sharedInstance().environment();
        return !environment.hasLocationType() || environment.locationType() == ELocationType::StartingZone;
    };
    auto stand = [&](const Vector3& at, std::string_view before) {
        SetPlayerPosition(at);
        LookAt(InScenes().FindObject(before)->GetTransform().Position());
        Pause(0.5f);
    };
    // Does one thing that brings the player closer to the train. Open views come first and end the
    // step with a return, because the keys would go to them. The hints that concern the world are
    // followed only when no window is open.
    auto obey = [&] {
        bool isWindowOpen = GameWorld().isWindowOpened();
        auto* pack = InScenes().FindFirst<InventoryView>();
        // The slot is looked up only while the inventory is shown, so a bat that is not null also
        // means that the inventory is open.
        auto* bat = pack && pack->IsShow() ? pack->GetSlotOfType(EObjectType::BaseballBat) : nullptr;
        const SceneObject* putOn = InScenes().FindObject("[InventoryView] Button - PutOn");
        std::string hint = Hint();
        if (InScenes().FindObject("[InGameMenuView] - ButtonToMenu")) return press(EKey::Escape);
        if (InScenes().FindObject("[QuestMonologueView] - ButtonContinue")) return press(EKey::Space);
        if (hint == "Take everything" && InScenes().FindObject("[DropContainer] Button - TakeAll"))
            return press(EKey::E);
        if (hint == "Choose the bat" && bat) return click(&bat->GetObject());
        // Takes two rounds if nothing is chosen: the first click selects the bat, and once the
        // button to put it on exists, the next one uses that.
        if (hint == "Press E to put the bat in your hand" && bat) return click(putOn ? putOn : &bat->GetObject());
        // Closes a window that the current hint has no use for. If a random key opened one during
        // "Go to the box", this round closes it and the next one moves the player.
        if (isWindowOpen) return press(EKey::Escape);
        if (hint == "Move the mouse to look around") input.MouseMove({640, 360}, {400, 0});
        if (hint.starts_with("Walk")) press(EKey::W);
        if (hint == "Press Space to jump") press(EKey::Space);
        if (hint == "Go to the box") SetPlayerPosition({6, 0.1f, -2});
        // No window is open here, so with the two hints about the bat the inventory was closed too
        // early and has to be opened again.
        if (hint == "Press I to open your inventory" || hint == "Choose the bat" ||
            hint == "Press E to put the bat in your hand")
            press(EKey::I);
        // "Take everything" arrives here when a random key has closed the box. Standing before it
        // and pressing E opens it again.
        if (hint.starts_with("Stand by the box") || hint == "Take everything") {
            stand({6, 0.1f, -2}, "Supplies");
            press(EKey::E);
            Pause(1.5f);
        }
        // The enemies are marked dead directly, since fighting with random keys would make the
        // outcome depend on luck.
        if (hint.starts_with("Get close"))
            for (GameEntity* enemy : GameWorld().GetGroup(GameMatcher::Ai()).GetEntities()) enemy->isDead(true);
        if (hint.starts_with("Climb") || hint.starts_with("Look at the lever")) {
            stand(OnTheTrain(), "Throttle");
            press(EKey::E);
        }
        Pause(0.5f);
    };
    LoadMenu();
    click(InScenes().FindObject("[Menu] - Survival"));
    Pause(3);
    PlayerExists(10, "PlayerExists");
    LoadingEnds();
    // The fixed seed gives the same keys in each run, so a failure can be repeated.
    std::mt19937 chance(7);
    // The keys that the lessons ask for, mixed with others that have no place in them.
    constexpr EKey keys[]{EKey::W, EKey::E, EKey::I, EKey::Escape, EKey::Space, EKey::Tab, EKey::K, EKey::J,
                          EKey::B, EKey::N, EKey::V, EKey::C,      EKey::S,     EKey::Q,   EKey::M, EKey::Enter};
    // At most 150 rounds of three keys, 450 in all. If the player is still learning after that,
    // the wait for the village below decides the result.
    for (int i = 0; i < 150 && isLearning(); i++) {
        // The remainder picks one of 16 keys: a random number of 35 gives 3, which is Escape.
        for (int j = 0; j < 3; j++) press(keys[chance() % std::size(keys)]);
        // Asked again, because one of the three keys may have pulled the lever, and the hints then
        // no longer apply.
        if (isLearning()) obey();
    }
    ArriveInTheVillage();
}

/// The camera is beside the character. So close to the lever, it cannot have the lever in the middle.
TEST_F(TutorialScenario, TheCameraDoesNotShakeCloseToTheLever) {
    LearnToMove();
    GameEntity* lever = InScenes().FindObject("Throttle")->Get<LinkableView>()->LinkedEntity();
    const Transform& handle = InScenes().FindObject("Throttle")->GetTransform();
    ActionContext& action = Contexts::sharedInstance().action();
    // Left of the lever, straight before it and right of it, each time half a unit away.
    for (float aside : {-0.7f, 0.f, 0.7f}) {
        SetPlayerPosition(handle.TransformPoint({aside, -0.5f, -0.5f}));
        // Each place begins with the same view along the lever, so the result does not depend on
        // the place before.
        ActionExtensions::CreatePlayerLook(action, handle.Rotation());
        Pause(1);
        action.ReplaceLookTo(lever->uid(), {}, {0, 0.5f, 0}); // as in the lesson
        Pause(2);
        Picture(Format("tight against the lever {0}", aside));
        const Transform& eye = SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->GetTransform();
        Quaternion before = eye.Rotation();
        // Each frame is compared with the first rotation and not with the frame before it. A slow
        // drift of more than one degree is found as well as a quick shake.
        for (int frame = 0; frame < 100; frame++) {
            Frame();
            ASSERT_LT(Angle(eye.Rotation(), before), 1) << "the view moves in frame " << frame << " at " << aside;
        }
        Vector3 ahead = handle.Position() - GameWorld().playerEntity()->position();
        // Without the height, this is the level direction from the player to the lever.
        ahead.y = 0;
        // The limit is wide because the camera stands beside the player, so from this close the
        // lever is seen at an angle.
        EXPECT_LT(Angle(eye.Forward(), ahead), 60) << "the lever is outside the picture";
    }
}

/// A player who knows the game may leave at once, and can close every window.
TEST_F(TutorialScenario, ThePlayerCanLeaveTheLessonsAtAnyTime) {
    LearnToMove();
    // The arrow belongs to the lesson that is being skipped. It is looked for again after the
    // arrival, when it must be gone.
    ObjectActive("TutorialArrow_1");

    GameEntity* box = InScenes().FindObject("Supplies")->Get<LinkableView>()->LinkedEntity();
    SetPlayerPosition({4.3f, 0.1f, -2}); // the player could reach the box from here
    LookAt(GameEntityExtensions::GetPosition(*box));
    Pause(1);
    EXPECT_FALSE(box->isInteracting()) << "the box can be used before its lesson";
    SetPlayerPosition({1.8f, 0.1f, 8}); // another box
    LookAt({0, 0.5f, 8});
    Pause(1);
    // Only the box of the lesson is held back. Other boxes can be used, and their window can be
    // closed as usual.
    InteractWithContainer();
    ObjectActive("[DropContainer] Button - TakeAll");
    Tap("[CloseView] Button - Close");
    ObjectInactive("[DropContainer] Button - TakeAll");
    Tap("[InteractView] Button - Inventory"); // has a lesson of its own
    ObjectInactive("[InventoryView] Button - PutOn");

    // A place beside the train and lower than the lever, from which it can still be reached.
    SetPlayerPosition(InScenes().FindObject("Throttle")->GetTransform().TransformPoint({2.4f, -0.9f, -1.5f}));
    LookAt(InScenes().FindObject("Throttle")->GetTransform().Position());
    Pause(1);
    Picture("beside_the_cab");
    Interact();
    // Whoever pulls the lever from outside must be brought aboard, or the train would leave
    // without the player.
    EXPECT_LT(Distance(Player().position(), OnTheTrain()), 1.5f) << "the player is not on the leaving train";
    ArriveInTheVillage();
    ObjectInactive("TutorialArrow_1");
    Continue("arrived_early");
    EXPECT_EQ(InScenes().FindFirst<QuestView>()->descriptionText->Plain(), "Open the chest in your carriage");
    // The same tap had no effect during the lessons. Leaving early must not keep the inventory
    // locked.
    Tap("[InteractView] Button - Inventory");
    AssertUiViewActive<InventoryView>();
}

/// The lessons begin again, with all items in place.
TEST_F(TutorialScenario, TheLessonsBeginAgainAfterAVisitToTheMenu) {
    LearnToMove();
    SetPlayerPosition({6, 0.1f, -2});
    LookAt(InScenes().FindObject("Supplies")->GetTransform().Position());
    Pause(0.5f);
    InteractWithContainer();
    IsTold("Take everything");
    // The box is emptied on purpose, so that the new start has something to put back.
    Tap("[DropContainer] Button - TakeAll");
    IsTold("Close the box");
    Tap("[CloseView] Button - Close");
    IsTold("Open your inventory");
    Tap("[InteractView] - ButtonInGameMenu"); // works during every lesson
    Press("[InGameMenuView] - ButtonSaveInCloud");
    EXPECT_EQ(AssertUiViewActive<AlertView>(true).Message->Value(), "You cannot save game in cloud during tutorial.");
    Picture("cloud_not_yet");
    Press("[AlertView] - CloseButton");
    Press("[InGameMenuView] - ButtonToMenu");
    WaitUntil([&] { return InScenes().FindObject("[Menu] - Survival"); }, 20, "the menu");
    LoadingEnds();
    Press("[Menu] - Survival");
    Pause(3);
    PlayerExists(10, "PlayerExists");
    // The game was started from the menu here, so only the lessons are repeated and nothing is
    // loaded again.
    Walk();
    EXPECT_EQ(Contexts::sharedInstance().environment().locationType(), ELocationType::StartingZone);
    Tap("[InteractView] - ButtonJump");
    IsTold("Go to the box");
    // The bat was taken in the first attempt. Finding one now shows that the new start brought it
    // back.
    EXPECT_TRUE(std::ranges::any_of(
        Contexts::sharedInstance().containerItem().GetGroup(ContainerItemMatcher::ObjectType()).GetEntities(),
        [](auto* item) { return item->objectType() == EObjectType::BaseballBat; }));
}

// Leaves the game's own offers service in place, so the window of the offer really appears.
class OffersScenario : public TutorialScenario {
protected:
    // Does not call the method of the base class, because that would put the counting double back.
    void SubstituteResources() override { DisableAppReview(); }
};

/// There is one offer, after the player has looked at the store.
TEST_F(OffersScenario, ANewPlayerGetsAnOffer) {
    LearnToMove();
    Pause(2);
    SetPlayerPosition(OnTheTrain());
    LookAt(InScenes().FindObject("Throttle")->GetTransform().Position());
    Pause(1);
    Interact();
    ArriveInTheVillage();
    Continue("before_offers");
    Pause(1);
    OpenStore();
    // Closing the store is what brings the offer, not opening it.
    Press("[StoreView] - ButtonClose");
    AssertUiViewActive<IapPurchaseResourcesView>(false, 8); // after all other messages
    Pause(0.5f);
    Picture("offers");
}

/// Purchases during the lessons. Nothing else of the lessons is saved.
class PurchaseScenario : public OffersScenario {
protected:
    // Looks the player up at each call, so the number is still right after a death or a restart.
    static int Coins() { return Contexts::sharedInstance().attribute().playerEntity()->coins(); }
    // Buys from the window of an ordinary box, which is open to the player even during the
    // lessons. The tests call LetStoreAsk beforehand, and the question is confirmed here.
    void BuyCoins() {
        Pause(1);
        SetPlayerPosition({1.8f, 0.1f, 8});
        LookAt({0, 0.5f, 8});
        Pause(1);
        InteractWithContainer();
        Press("[CoinsView] - ButtonAddCoins");
        Click(*AssertUiViewActive<FrictionlessIapPurchaseView>().ButtonBuy);
        Pause(2.5f);
        Press("[ConfirmationView] Button - Confirm");
        Pause(0.5f);
    }
    void Has(int coins, std::string_view when) {
        // Adds the moment to the message of a failed check, since the same two checks run many
        // times in one test.
        SCOPED_TRACE(when);
        Pause(1);
        EXPECT_EQ(Coins(), coins);
        // The notice must be the same each time, whatever happened in between. The space after the
        // number is one that does not break the line, so a plain space would not match.
        EXPECT_EQ(Game().platform.store.Notice(), "You have 11\u00a0vouchers. No more will come.");
    }
};

// Follows one purchase through a death, a new beginning, the arrival and a restart, with a second
// one delivered on the way. Each must add its coins once and no more.
TEST_F(PurchaseScenario, APurchaseIsPaidAndDeliveredOnce) {
    Game().LetStoreAsk();
    LearnToMove();
    // Worked out before the purchase: a player with 20 coins must have 70 after it and 120 after
    // the second one.
    int with = Coins() + 50;
    BuyCoins();
    Has(with, "during the lessons");
    Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(0);
    Pause(6);
    Has(with, "after a death");
    Press("[InteractView] - ButtonInGameMenu");
    Press("[InGameMenuView] - ButtonToMenu");
    WaitUntil([&] { return InScenes().FindObject("[Menu] - Survival"); }, 20, "the menu");
    LoadingEnds();
    // Arrives while the menu is open, so the coins have to wait for the next game.
    Game().platform.store.Deliver("coins_50"); // a purchase that was paid for on another installation
    Press("[Menu] - Survival");
    Pause(3);
    PlayerExists(10, "PlayerExists");
    Walk();
    with += 50;
    Has(with, "after beginning again");

    Tap("[InteractView] - ButtonJump");
    IsTold("Go to the box");
    SetPlayerPosition(OnTheTrain());
    LookAt(InScenes().FindObject("Throttle")->GetTransform().Position());
    Pause(1);
    Interact();
    ArriveInTheVillage();
    Has(with, "after the lessons");
    // One entry for each purchase. A third would mean that one was confirmed twice, and a single
    // one that a purchase was left open.
    EXPECT_EQ(Game().platform.store.confirmed, (std::vector<std::string>{"coins_50", "coins_50"}));
    Restart();
    // Has to be said again after a restart, before the game is loaded.
    Game().LetStoreAsk();
    LoadAfterLocationBinding();
    Has(with, "after a restart");
}

TEST_F(PurchaseScenario, BoughtCoinsAreThereAfterARestart) {
    Game().LetStoreAsk();
    LearnToMove();
    BuyCoins();
    // Taken after the purchase, so this test is only about keeping the coins, not about their
    // number.
    int with = Coins();
    // The second restart shows that the coins are still saved after they were loaded once.
    for (std::string_view day : {"after a restart", "after another restart"}) {
        Restart();
        Game().LetStoreAsk();
        LoadAfterLocationBinding();
        Has(with, day);
    }
}

// --- the finger ---

class FingerScenario : public TrainScenario {
protected:
    void SubstituteResources() override { StartAfresh(); }

    /// Shows the finger for a moment, as before a step of a quest.
    void Point(const std::string& action) {
        Step step(*this, "Point(" + action + ")");
        // Builds a quest with a single step, a jump, and puts the action before it. The action
        // must be a complete JSON object, because the braces that follow close only the text
        // around it.
        MissionGraph mission(
            "missions/Test",
            std::make_shared<Json>(Json::Parse(
                R"({ "missionId": "FirstSteps", "nodes": { "quest": { "QuestInfoNode": { "output": { "StartStepNode": { "children":
                { "JumpStepNode": { "locationType": "Station", "preActions": )" +
                action + "} } } } } } } }")));
        QuestEntity& quest =
            QuestExtensions::CreateQuest(Contexts::sharedInstance().quest(), 99, EMissionId::FirstSteps);
        // If the node were of another type, the cast to a reference would throw and end the test
        // here.
        auto tree = SceneServices().Resolve<IQuestBehaviourTreeFactory>().Create(
            quest, dynamic_cast<QuestInfoNode&>(*mission.Nodes().Find("quest")));
        // One tick is enough to reach the actions before the step. The finger is then noted in the
        // quest, and the view shows it in the next frames.
        tree->Tick(0);
        EXPECT_TRUE(QuestParams::Has(quest, QuestParams::Finger)) << action;
        Frames(2);
        ObjectActive("TutorialCanvas/FingerTutorialView/Root");
        // Without its quest the finger has to disappear. The touch filter is dropped as well, so
        // that the next call starts without it.
        quest.Destroy();
        Frame();
        SceneServices().Resolve<IUiFilter>().DropFilter();
        ObjectInactive("TutorialCanvas/FingerTutorialView/Root");
    }
};

TEST_F(FingerScenario, TheFingerPointsAtEveryAvailableButton) {
    Load("Station");
    // Each view with the names of the actions that point into it. The view is used only to check
    // that its type is known.
    for (auto [view, names] : std::map<std::string_view, std::vector<std::string>>{
             {"InteractView", {"ButtonCraft", "ButtonInventory", "ButtonMap", "Jump", "Stealth", "Interact"}},
             {"MoveView", {"MoveView"}},
             {"CloseView", {"CloseView"}},
             {"QuestMonologueView", {"DisplayMonologueContinue"}},
             {"DropContainerView", {"TakeAll"}},
             {"InventoryView", {"ButtonPutOn", "ButtonUse"}},
             {"TravelView", {"FastTravel"}},
             {"BlockageRemoveView", {"RemoveBlockage"}},
             {"RestorableItemsView", {"RestorableFill", "RestorableStart"}},
             {"RestorableTimeView", {"RestorableSkipTime"}},
             {"StationCraftStartView",
              {"StationCraftStart", "StationCraftSkipOne", "StationCraftSkipAll", "StationCraftTake"}},
             {"StationMenuChangeView", {"StationOpenUpgrade"}},
             {"StationUpgradeView", {"StationUpgradeForItems"}}})
        for (const std::string& name : names) {
            // Most names get the longer ending: "Jump" becomes "JumpDisplayFingerPreSa". The name
            // of the monologue already contains "Display" and gets the short one.
            std::string node = name == "DisplayMonologueContinue" ? name + "FingerPreSa" : name + "DisplayFingerPreSa";
            // Stops at an unknown name and prints it, which is clearer than a failure while the
            // quest is built.
            ASSERT_TRUE(NodeType::Find(node)) << node;
            ASSERT_TRUE(ComponentType::Find(view)) << view;
            Point("{ \"" + node + "\": {} }");
        }
    // This action points at one kind of item, so the inventory has to be open for it.
    OpenInventory();
    Point(R"({ "InventoryItemDisplayFingerPreSa": { "requiredType": "Apple" } })");
    Close();
    SetPlayerPosition(OnTheTrain());
    Pause(1);
    Press("[InteractView] - ButtonMap");
    // The markers appear some time after the window, and the finger needs one to point at.
    WaitUntil([&] { return InScenes().FindFirst<MapMarkerView>(); }, 5, "the locations on the map");
    Point(R"({ "MapMarkerDisplayFingerPreSa": { "locationType": "FishermanVillage" } })");
}

} // namespace
