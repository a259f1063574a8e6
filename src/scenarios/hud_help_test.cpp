// Hints, messages and warnings on the HUD.

#include "engine/scene/camera.h"
#include "model/components/interact_info.h"
#include "model/components/marker_info.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/marker_types.h"
#include "model/records/object_type.h"
#include "scenarios/harness/journey.h"

#include "engine/signals/windows.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "model/attribute.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/screen/hud_panels.h"
#include "model/screen/player_controls.h"
#include "model/screen/progress_windows.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"
#include "model/systems/action_commands.h"
#include "model/systems/uid_generator.h"
#include "ui/hud/danger_panels.h"
#include "ui/hud/hint.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/markers.h"
#include "ui/hud/message_panels.h"
#include "ui/hud/vital_panels.h"
#include "ui/items/player_panels.h"
#include "ui/missions/quest_hud.h"
#include "ui/tutorial/finger_tutorial.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"

namespace {

// Runs the game itself and checks what the HUD tells the player: hints, speech, advice on health,
// log lines, damage, the name of a target, notices and a pointing finger. A test loads a location,
// changes entities in the shared contexts, fires signals on the bus or uses the controls, then
// waits and reads the views. The waits are part of the checks, because texts queue, fade and give
// way to each other over time. Later steps in a test often rely on what earlier ones left on
// screen or in the bag, so their order matters. The last tests use a second fixture, whose story
// has already placed markers.
class HudHelpScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
    // Resolved anew at each call, so no reference to a bus is kept from before a location is
    // loaded.
    SignalBus& Bus() { return SceneServices().Resolve<SignalBus>(); }
};

TEST_F(HudHelpScenario, AHintGivesItsHelpForCoinsOrAVideo) {
    Load("TestLocation");
    // The two counters are separate: one counts runs of the hint's own action, the other counts
    // signals that a hint was accepted.
    int helped = 0, accepted = 0;
    auto counting = Bus().Subscribe<SignalAcceptHint>([&](auto&) { accepted++; });
    HintView& view = AssertUiViewActive<HintView>();
    // An empty payment means that no way to pay is given, and without isHelp the hint has no
    // action to run. The price of 4 is set in any case, also when a video pays.
    auto offer = [&](std::optional<CompleteActionSourceType> payment, bool isHelp = true) {
        SignalDisplayHint hint{"Restore thirst?", "RESTORE", EHintType::RestoreThirst};
        hint.CompleteActionSourceType = payment;
        hint.CoinPrice = 4;
        hint.ObjectType = EObjectType::BottleOfWater;
        if (isHelp) hint.ExecuteAction = [&] { helped++; };
        Bus().Fire(hint);
        Frame();
    };

    // With neither payment nor action the hint is text only: it shows without its accept button
    // and has gone by itself five seconds later.
    offer({}, false);
    EXPECT_EQ(view.Canvas->Alpha(), 1);
    ObjectInactive("[HintView] Button - Accept");
    Pause(5);
    EXPECT_EQ(view.Canvas->Alpha(), 0);

    // Read before the offer, so the check below compares with the balance the player really had: 4
    // less, the price in the hint.
    int coins = Coins();
    offer(CompleteActionSourceType::Coins);
    Picture("hint");
    Press("[HintView] Button - Accept");
    EXPECT_EQ(view.Canvas->Alpha(), 0);
    EXPECT_EQ(helped, 1);
    EXPECT_EQ(Coins(), coins - 4);

    offer(CompleteActionSourceType::Ads);
    Press("[HintView] Button - Accept");
    // The paid hint has already brought the count to 1, so 2 means that the video has led to the
    // help. It does not come at once, hence the wait.
    WaitUntil([&] { return helped == 2; }, 10, "the help after the video");
    LoadingEnds();
    EXPECT_EQ(accepted, 2);

    OpenWindow(Bus(), "Inbox", EWindowLayer::Local);
    Pause(0.5f);
    offer({}); // shown while a window covers the HUD
    BackWindow(Bus(), EWindowLayer::Local);
    Pause(0.5f);
    // A hint fired behind a window is dropped, not kept for later: it must not appear once the
    // window has closed.
    EXPECT_EQ(view.Canvas->Alpha(), 0);
}

TEST_F(HudHelpScenario, HintsOfferNoVideoWithoutAds) {
    // Set before loading, so that the location already starts without working ads.
    AdsEndAs("Fail");
    Load("TestLocation");
    AttributeEntity& body = *Contexts::sharedInstance().attribute().playerEntity();
    // Thirst at its lowest would be the occasion for a hint, yet the hint view must still be
    // invisible a second later.
    body.ReplaceThirst(0);
    Pause(1);
    EXPECT_EQ(AssertUiViewActive<HintView>().Canvas->Alpha(), 0);
}

// Speech and dialog exclude each other, and whichever came first keeps the screen until it ends.
// The hint may show beside the speech, but only clear of its continue button.
TEST_F(HudHelpScenario, MonologueDialogAndHintDoNotOverlap) {
    Load("TestLocation");
    auto& speaker = SceneServices().Resolve<IQuestMonologueViewController>();
    auto& monologue = AssertUiViewActive<QuestMonologueView>();
    auto& dialog = AssertUiViewActive<DialogView>();
    auto& hint = AssertUiViewActive<HintView>();
    auto areaOf = [](const Component& part) { return part.GetTransform().Rectangle()->ScreenRect(); };
    Subscription words = speaker.Show("Somebody has been here.", nullptr, false);
    Pause(0.5f);
    Bus().Fire(SignalShowDialogPopup{"Who is there?", nullptr});
    Bus().Fire(SignalDisplayHint{"Restore thirst?", "RESTORE", EHintType::RestoreThirst});
    Pause(0.5f);
    Picture("told");
    EXPECT_TRUE(monologue.IsShown());
    Reach(
        AssertUiViewActive<InteractView>().ButtonStealth->GetObject()); // sneaking stays possible while somebody speaks
    EXPECT_FALSE(dialog.IsShown());
    // Compares along y: with a button at 100 that is 40 high, the hint has to begin beyond 140.
    EXPECT_GT(areaOf(hint).y, areaOf(*monologue.buttonContinue).y + areaOf(*monologue.buttonContinue).height);
    // Ending the speech is what lets the waiting dialog appear.
    words.End();
    Pause(0.5f);
    EXPECT_TRUE(dialog.IsShown());
    // Now the roles are reversed: the dialog is already open, so the new speech has to wait until
    // its button is clicked.
    words = speaker.Show("And has gone again.", nullptr, false);
    Pause(0.5f);
    EXPECT_FALSE(monologue.IsShown());
    Click(*dialog.ButtonComplete);
    EXPECT_TRUE(monologue.IsShown());
}

// Goes from no advice to the most urgent. Values set earlier stay in force, so each new text also
// shows that its reason outranks the ones before it.
TEST_F(HudHelpScenario, TheHealthBarAdvisesThePlayer) {
    Load("TestLocation");
    AttributeEntity& body = *Contexts::sharedInstance().attribute().playerEntity();
    // The pause gives the HUD time to take over the changed attributes before the text is read.
    auto reason = [&] {
        Pause(0.2f);
        return AssertUiViewActive<VitalParametersView>().HealthReason->Value();
    };
    EXPECT_EQ(reason(), "");
    // Advice depends on health having reached its current limit: at 50 of 70 it can still rise
    // unaided, at 70 of 70 only a remedy helps.
    body.ReplaceActiveMaxHealth(70);
    body.ReplaceHealth(50);
    EXPECT_EQ(reason(), "") << "health is still rising";
    body.ReplaceHealth(70);
    EXPECT_EQ(reason(), "Use bandages");
    // Health is at its limit again, but the limit is only 2 below the permanent one, so 98 of 100,
    // for example, gives no advice.
    body.ReplaceActiveMaxHealth(body.permanentMaxHealth() - 2);
    body.ReplaceHealth(body.permanentMaxHealth() - 2);
    EXPECT_EQ(reason(), "") << "a scratch needs no advice";
    body.ReplaceHunger(20);
    EXPECT_EQ(reason(), "Eat something");
    // Hunger is still 20 here, so the new text shows that thirst goes before hunger at the same
    // value.
    body.ReplaceThirst(20);
    EXPECT_EQ(reason(), "Drink something");
    Contexts& world = Contexts::sharedInstance();
    // Takes away everything the player carries, so that no remedy is left for the next check.
    for (ContainerItemEntity* thing : EcsEquipmentUtils::CarriedItems(world.container(), world.containerItem()))
        thing->isDestroyed(true);
    Pause(0.1f);
    // Low health would outrank thirst, but only if there is something in the bag to treat it with.
    body.ReplaceHealth(30);
    EXPECT_EQ(reason(), "Drink something") << "the player has no bandages to use";
    Uid bag = world.container().inventoryEntity()->uid();
    // The order matters: the medicine is still in the bag when the bandages arrive, so the second
    // pass also shows that bandages are preferred to medicine.
    for (auto [remedy, told] :
         {std::pair(EObjectType::Medicine, "Use medicine"), {EObjectType::Bandages, "Use bandages"}}) {
        SceneServices().Resolve<IContainerService>().AddItem(remedy, 1, 10, bag, {});
        // Health drops by one more point after each new item, so the text is read after a change
        // of health with that item in the bag.
        body.ReplaceHealth(body.health() - 1);
        EXPECT_EQ(reason(), told);
    }
    Picture("advice");
    // Thirst at 0 outranks even the advice on low health, although both remedies are at hand.
    body.ReplaceThirst(0);
    EXPECT_EQ(reason(), "Drink or die");
}

TEST_F(HudHelpScenario, AnEmptyHandedBlowShowsWhereToGetAWeapon) {
    Load("TestLocation");
    // Strikes with the attack button and returns the message that the blow has brought up.
    auto told = [&] {
        Press(*AssertUiViewActive<InteractView>().attackLinkableButton->ButtonInteract);
        return AssertUiViewActive<InfoMessageView>().MessageText->Plain();
    };
    Contexts& world = Contexts::sharedInstance();
    // The result is used without a check, so the player has to start with a weapon equipped.
    EcsEquipmentUtils::FindEquippedItem(world.container(), world.containerItem(), EEquipmentType::Weapon)
        ->isDestroyed(true);
    Pause(0.5f);
    EXPECT_EQ(told(), "No weapon in hand. Craft or find one");
    Uid bag = world.container().inventoryEntity()->uid();
    // The bat goes into the bag and not into the equipment: the hand stays empty and only the
    // advice changes.
    SceneServices().Resolve<IContainerService>().AddItem(EObjectType::BaseballBat, 1, 10, bag, {});
    // Keeps the two blows well apart, so that the second text is not read from the first message.
    Pause(5);
    EXPECT_EQ(told(), "No weapon in hand. There is one in your inventory");
}

TEST_F(HudHelpScenario, TappingANeedSelectsTheItemThatHelps) {
    Load("TestLocation");
    Uid bag = Contexts::sharedInstance().container().inventoryEntity()->uid();
    // Food and remedies are each there twice, so the test also shows which one is preferred:
    // canned food to an apple, and bandages to medicine.
    for (EObjectType type : {EObjectType::Apple, EObjectType::CannedFood, EObjectType::Medicine, EObjectType::Bandages,
                             EObjectType::BottleOfWater})
        SceneServices().Resolve<IContainerService>().AddItem(type, 1, 10, bag, {});
    AttributeEntity& body = *Contexts::sharedInstance().attribute().playerEntity();
    // Health at its lowered limit is the state in which the bar gives a reason, and so its button
    // leads to a remedy.
    body.ReplaceActiveMaxHealth(70);
    body.ReplaceHealth(70);
    Pause(0.2f);
    auto& view = AssertUiViewActive<VitalParametersView>();
    for (auto [sign, helps] : {std::pair{view.ButtonReason, EObjectType::Bandages},
                               {view.ButtonHunger, EObjectType::CannedFood},
                               {view.ButtonThirst, EObjectType::BottleOfWater}}) {
        Press(*sign);
        Pause(0.5f);
        // Collects every selected slot, so that the comparison with a single type fails both when
        // nothing is selected and when too much is.
        std::vector<EObjectType> chosen;
        for (auto* slot : *AssertUiViewActive<InventoryView>().linkableContainerItems)
            if (slot->ImageSelect->IsActive()) chosen.push_back(slot->ObjectType());
        EXPECT_EQ(chosen, std::vector{helps});
        Picture("helps");
        // The inventory has to be closed again before the next sign on the HUD can be pressed.
        Close();
        Pause(0.5f);
    }
}

TEST_F(HudHelpScenario, AClickContinuesSpeechWithoutStoppingThePlayer) {
    Load("TestLocation");
    PressKey(EKey::Q); // switches to the keyboard
    // The key stays down to the end of the test, because the player is expected to walk on without
    // a new key press.
    Game().engine.input.Key(EKey::W, true);
    Pause(0.5f);
    int read = 0;
    // The callback uses the very variable that this call assigns. That works because it runs on a
    // later click, when the subscription is already stored.
    Subscription words = SceneServices().Resolve<IQuestMonologueViewController>().Show(
        "Somebody has been here.",
        [&] {
            read++;
            words.End();
        },
        false);
    SceneServices().Resolve<IMoveController>().Reset(); // stops the player, as the start of speech does
    Pause(1);
    // Taken a second after the stop. The distance at the end is measured from here, so it only
    // counts walking around and after the click.
    Vector3 stopped = Player().position();
    EXPECT_TRUE(Game().engine.input.CursorLocked());
    for (bool isDown : {true, false}) {
        Game().engine.input.MouseButton(EMouseButton::Left, isDown);
        Pause(0.2f);
    }
    EXPECT_EQ(read, 1);
    EXPECT_FALSE(AssertUiViewActive<InfoMessageView>().IsPlaying()) << "the click was used as a blow";
    EXPECT_GT(Distance(Player().position(), stopped), 0.3f) << "the player has stopped although the key is still down";
}

/// The player attacks or uses objects again and again while somebody begins to speak.
TEST_F(HudHelpScenario, RapidClicksDoNotSkipSpeech) {
    Load("TestLocation");
    // The number of speeches in a row: with 1 a single click finishes, with 4 each click read
    // starts the next until the fourth.
    int read = 0, pages = 1;
    Subscription words;
    // The type is spelled out because the lambda calls itself, which it could not do through a
    // variable declared with auto.
    std::function<void()> speak = [&] {
        words = SceneServices().Resolve<IQuestMonologueViewController>().Show(
            "Somebody has been here.",
            [&] {
                // The old speech has to end first, because speak() puts the new subscription into
                // the same variable.
                words.End();
                if (++read < pages) speak();
            },
            false);
    };
    // One press and release together last as long as the interval: 0.15 down and the rest up, so
    // 0.7 gives 0.55 up. The interval must therefore be longer than 0.15.
    auto press = [&](bool isClick, float every) {
        for (bool isDown : {true, false}) {
            if (isClick) Game().engine.input.MouseButton(EMouseButton::Left, isDown);
            else Game().engine.input.Key(EKey::E, isDown);
            Pause(isDown ? 0.15f : every - 0.15f);
        }
    };
    // Swaps the weapon in hand. The pause after removing the old one lets it disappear before the
    // new one goes into the equipment, and something must be equipped when this is called.
    auto hold = [&](EObjectType weapon) {
        Contexts& world = Contexts::sharedInstance();
        EcsEquipmentUtils::FindEquippedItem(world.container(), world.containerItem(), EEquipmentType::Weapon)
            ->isDestroyed(true);
        Pause(0.5f);
        SceneServices().Resolve<IContainerService>().AddItem(weapon, 1, 1, world.container().equipmentEntity()->uid());
        Pause(0.5f);
    };
    for (bool isClick : {false, true})
        for (float every : {0.3f, 0.7f, 1.2f, 1.8f}) { // seconds between clicks: very fast, bat, shotgun, slow rifle
            if (every == 1.8f) hold(EObjectType::WestL3);
            read = 0;
            for (int i = 0; i < 10; i++) {
                press(isClick, every);
                // Speech begins after the fourth press, and the six that follow keep the same
                // rhythm. They belong to the fight, so none of them may count as reading.
                if (i == 3) speak();
            }
            EXPECT_EQ(read, 0) << every;
            // Breaks the rhythm: at an interval of 0.3 the button is up for 0.15 between presses,
            // but for 0.65 before the next one, which must then read on.
            Pause(every + 0.2f);
            press(isClick, every);
            EXPECT_EQ(read, 1) << "a click after a pause does not read on";
            Pause(2);
        }
    // This speech begins in a quiet moment, so even quick clicks count. Eight clicks are more than
    // enough for four pages, and the count stops at 4 because the last callback starts no further
    // speech.
    read = 0;
    pages = 4;
    speak();
    Pause(1);
    for (int i = 0; i < 8; i++) press(true, 0.4f);
    EXPECT_EQ(read, pages) << "regular clicks do not read all pages";
}

TEST_F(HudHelpScenario, TheLogShowsEventsBeforePoints) {
    Load("TestLocation");
    Pause(6); // until the messages of the start are gone
    // The points are sent first, yet the wood must be shown first: events overtake points in the
    // queue.
    SceneServices().Resolve<IDisplayLogViewController>().Display("+{0} experience", false, nullptr, 5);
    Bus().Fire(SignalDisplayLog{"+2 wood"});
    Pause(0.5f);
    EXPECT_EQ(GameLog(), "+2 WOOD;");
    // With the half second before, the wood line has had its time, and the line of points has
    // taken its place.
    Pause(1.6f);
    OpenWindow(Bus(), "Inbox", EWindowLayer::Local); // removes the line that has just appeared
    Pause(0.3f);
    BackWindow(Bus(), EWindowLayer::Local);
    Pause(0.3f);
    EXPECT_EQ(GameLog(), "");
    Bus().Fire(SignalDisplayLog{"+1 stone"});
    Pause(1.8f); // longer than the old line would have stayed
    EXPECT_EQ(GameLog(), "+1 STONE;");
    for (int i = 0; i < 5; i++)
        Bus().Fire(SignalDisplayLog{.Message = "+{0} wood", .Count = 3}); // lines of the same item are added up
    // A loss has another text than a gain, so it is not set off against the 15 but waits for a
    // line of its own.
    Bus().Fire(SignalDisplayLog{.Message = "-{0} wood", .Count = 3});
    Pause(2);
    EXPECT_EQ(GameLog(), "+15 WOOD;");
    // Long enough for the sum of five times 3 to give way to the loss.
    Pause(1.7f);
    EXPECT_EQ(GameLog(), "-3 WOOD;");
}

TEST_F(HudHelpScenario, DamageOfQuickBlowsAddsUp) {
    Load("TestLocation");
    auto& log = AssertUiViewActive<AttackDamageLogView>();
    // Returns the text straight after firing, without a frame in between, so the log has to update
    // while the signal is being handled.
    auto hit = [&](float damage, uint32_t enemy = 1) {
        Bus().Fire(SignalDealDamageEnemy{.EnemyUid = Uid{enemy}, .Damage = damage});
        return log.LogWithShadow->TextLog->Value();
    };
    EXPECT_EQ(hit(10), "-10 HP");
    Pause(1);
    // A second later the sum is still running: 10 and 12.5 make 22.5, shown as 22.
    EXPECT_EQ(hit(12.5f), "-22 HP");
    Picture("damage");
    EXPECT_EQ(hit(5, 2), "-5 HP") << "damage of two enemies is added up";
    // After this pause a new sum begins, so the blow without damage stands alone. The 7 that
    // follows shows that it added nothing.
    Pause(3);
    EXPECT_EQ(hit(0), "Armour") << "a blow without damage is not reported as armour";
    EXPECT_EQ(hit(7), "-7 HP");
}

TEST_F(HudHelpScenario, TheNameOfAnEnemyShowsWhileItIsInSight) {
    Load("TestLocation");
    auto& world = Contexts::sharedInstance();
    // An enemy here is two entities with the same uid: the name is in the game context and the
    // health in the attribute context. It has no position, so the tests set the player's target by
    // hand.
    auto makeEnemy = [&](const std::string& name, float health) {
        Uid uid = UidGenerator::Next();
        GameEntity& enemy = world.game().CreateEntity();
        enemy.AddUid(uid);
        enemy.AddName(name);
        AttributeEntity& attributes = world.attribute().CreateEntity();
        attributes.AddUid(uid);
        attributes.AddHealth(health);
        attributes.AddPermanentMaxHealth(120);
        return uid;
    };
    auto& view = AssertUiViewActive<EnemyParametersView>();
    // Gives an empty text while the panel is hidden, so that an old name left in it is not taken
    // for a visible one.
    auto shown = [&] {
        return view.Root->ActiveSelf() ? view.TextEnemyName->Value() + " " + view.HealthIndicator->TextValue->Value()
                                       : "";
    };
    Uid wolf = makeEnemy("Wolf", 30), bear = makeEnemy("Bear", 90);
    Player().ReplaceTarget(wolf);
    Pause(0.3f);
    EXPECT_EQ(shown(), "Wolf 30/120");
    world.attribute().GetEntityWithUid(wolf)->ReplaceHealth(25);
    Pause(0.3f);
    EXPECT_EQ(shown(), "Wolf 25/120");
    Player().ReplaceTarget(bear);
    Pause(0.1f);
    // The wolf is no longer the target, so its change of health must not bring it back to the
    // panel.
    world.attribute().GetEntityWithUid(wolf)->ReplaceHealth(5);
    Player().RemoveTarget();
    Pause(0.7f);
    EXPECT_EQ(shown(), "Bear 90/120"); // the player has looked away briefly
    Picture("target");
    // The bear was still shown after 0.7 without a target. By 1.2 the panel has to be gone.
    Pause(0.5f);
    EXPECT_EQ(shown(), "");

    Player().ReplaceTarget(wolf);
    Pause(0.3f);
    // Here the target is not removed but set to an empty uid again in every frame. The repeated
    // change must not start the time until hiding anew, or the name would stay for good.
    for (int frame = 0; frame < 45; frame++) { // from now on the player looks at a wall
        Player().ReplaceTarget(Uid());
        Frame();
    }
    EXPECT_EQ(shown(), "");
}

TEST_F(HudHelpScenario, DamageIsVisibleEvenWhileAWindowIsOpen) {
    Load("TestLocation");
    OpenInventory();
    // Health falls while the inventory covers the HUD. The full-screen colour must still become
    // clearly visible, with an alpha above 0.3.
    Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(20);
    Pause(0.3f);
    EXPECT_GT(AssertUiViewActive<DamageView>().fullScreenDamage->Color().a, 0.3f);
}

TEST_F(HudHelpScenario, AFingerPointsAtAButton) {
    Load("TestLocation");
    auto& finger = SceneServices().Resolve<IFingerTutorialController>();
    auto& background = SceneServices().Resolve<IPointingBackgroundController>();
    const SceneObject& view = *InScenes().FindObject("FingerTutorialView");
    const Transform& group = view.Find("Root/Group")->GetTransform();
    // Highlights the object and sends the finger to it. The position is given as a function, so it
    // can be asked for again if the object moves. The reference it captures is to the scene
    // object, not to a local copy.
    auto pointAt = [&](const std::string& name) {
        RectTransform& target = *InScenes().FindObject(name)->GetTransform().Rectangle();
        background.Display(target);
        finger.Display(EFingerAnimationType::MoveCenter, [&target] {
            Vector2 middle = target.ScreenRect().Center();
            return Vector3{middle.x, middle.y, 0};
        });
        Pause(0.5f);
        Vector2 middle = target.ScreenRect().Center();
        EXPECT_LT(Distance(group.Position(), {middle.x, middle.y, 0}), 1) << name;
    };
    pointAt("[HintView] Button - Accept"); // near the lower edge, so the finger comes from above
    // Brings the angle into the range from -180 to 180 first, so 190 becomes -170. More than 90
    // either way means that the finger points downwards.
    EXPECT_GT(std::abs(std::remainder(group.EulerAngles().z, 360)), 90);
    pointAt("[InteractView] - ButtonJump"); // near the right edge
    Picture("finger");
    background.Hide();
    // A fixed point without a target this time. The finger was turned before, so an angle of 0
    // also shows that the rotation is reset.
    finger.Display(EFingerAnimationType::MoveUp, [] { return Vector3{900, 300, 0}; });
    Pause(0.7f);
    EXPECT_EQ(group.EulerAngles().z, 0);
    Picture("finger_strokes");
    finger.Hide();
    EXPECT_FALSE(view.Find("Root")->ActiveSelf());
}

TEST_F(HudHelpScenario, MessagesFitTheirPanel) {
    Load("TestLocation");
    auto& notice = AssertUiViewActive<NotificationView>();
    auto& warning = AssertUiViewActive<InfoMessageView>();
    int number = 0;
    // From a few letters to more than a line can hold: the panel has to grow with the text, but
    // only up to a limit.
    for (std::string message : {"Level 4!", "Level 14! Grow stronger in your inventory",
                                "The game cannot be saved: there is no space left on the device on which all of your "
                                "games have their place"}) {
        notice.ShowMessage(message, 9);
        warning.ShowMessage(message);
        Pause(1);
        for (Text* text : {notice.TextMessage.Get(), warning.MessageText.Get()}) {
            // The parent of the text is its panel, which serves as the frame for the checks of
            // position and width.
            Rect words = text->Rectangle().ScreenRect(), panel = text->Rectangle().Parent()->ScreenRect();
            // The text may need no more height than it has, apart from half a unit for rounding.
            EXPECT_LE(text->ContentLength(1), text->Rectangle().Size().y + 0.5f) << message;
            EXPECT_GT(words.x, panel.x);
            EXPECT_GT(words.y, panel.y);
            EXPECT_LT(panel.width, 1050) << "the panel covers the vitals or the buttons";
        }
        Picture(Format("message{0}", ++number));
    }
}

/// A fallen enemy gets up again. Until then, rewards wait, but the message about a new level does not.
TEST_F(HudHelpScenario, TextsDoNotOverlapInAFight) {
    Load("TestLocation");
    DestroyZombies();
    Pause(6); // until the messages of the start are gone
    auto& notice = AssertUiViewActive<NotificationView>();
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, InFront(3));
    Pause(0.3f);
    LookAt(enemy);
    Pause(0.5f);
    enemy.isFakeDead(true);
    // Far longer than the checks below take, so the enemy stays down until the test removes it.
    enemy.ReplaceFakeDeathTimer(60);
    bool isPaid = false;
    // Asked for while the fight is still on, so it has to wait. The checks below expect the notice
    // and the warning, but no reward.
    SceneServices().Resolve<IQuestRewardsViewController>().Show("Follow the bell", {}, [&] { isPaid = true; });
    Bus().Fire(SignalShowNotification{"Level 15! Grow stronger in your inventory"});
    Bus().Fire(SignalDealDamageEnemy{.EnemyUid = enemy.uid(), .Damage = 145});
    Pause(1.5f);
    auto& warning = AssertUiViewActive<InfoMessageView>();
    EXPECT_TRUE(warning.IsPlaying()) << "there is no warning that the enemy will get up";
    EXPECT_EQ(notice.CanvasGroup->Alpha(), 1);
    EXPECT_TRUE(InScenes().FindAll<QuestRewardsView>().empty());
    auto place = [](const Component& view) { return view.GetTransform().Rectangle()->ScreenRect(); };
    // Two areas are apart if one ends before the other begins in either direction. Touching is
    // allowed: 0 to 100 and 100 to 200 do not overlap.
    auto areApart = [](const Rect& a, const Rect& b) {
        return a.x + a.width <= b.x || b.x + b.width <= a.x || a.y + a.height <= b.y || b.y + b.height <= a.y;
    };
    auto& buffs = AssertUiViewActive<BuffsView>();
    // Brings up the explanation of a buff so that its area can be compared too. The frames after
    // it let the layout settle before areas are measured.
    buffs.Explain({"Heat makes you thirsty: take off your windbreaker"});
    Frames(2);
    Rect damage = place(AssertUiViewActive<AttackDamageLogView>());
    for (const Component* other : std::initializer_list<const Component*>{
             &AssertUiViewActive<AttackDamageLogView>(), &AssertUiViewActive<EnemyParametersView>(), &warning})
        EXPECT_TRUE(areApart(place(notice), place(*other))) << other->GetObject().Name();
    EXPECT_TRUE(areApart(damage, place(AssertUiViewActive<EnemyParametersView>())));
    EXPECT_TRUE(areApart(damage, place(*buffs.Reasons)));
    EXPECT_TRUE(areApart(damage, place(*AssertUiViewActive<InteractView>().ButtonInGameMenu)));
    Picture("fight_texts");

    // With the enemy gone the fight is over, which releases the waiting reward.
    enemy.isDestroyed(true);
    WaitUntil([&] { return !InScenes().FindAll<QuestRewardsView>().empty(); }, 3, "the reward");
    Bus().Fire(SignalInfoMessage{"Drifter will get up again. Until then, only fire and blasts hurt it"});
    Pause(1);
    Picture("reward_and_warning");
    EXPECT_EQ(notice.CanvasGroup->Alpha(), 0);
    EXPECT_TRUE(areApart(place(AssertUiViewActive<QuestRewardsView>()), place(warning)));
    WaitUntil([&] { return isPaid; }, 5, "the end of the reward");

    Pause(5);
    // Now the other way round: the notice is already visible when a reward arrives.
    Bus().Fire(SignalShowNotification{"Level 16!"});
    WaitUntil([&] { return notice.CanvasGroup->Alpha() == 1; }, 5, "the message about the next level");
    // The first reward left the flag true, and this one sets it to false, so the last check proves
    // that the second reward has ended as well.
    SceneServices().Resolve<IQuestRewardsViewController>().Show("The bell", {}, [&] { isPaid = false; });
    // Looks four times over two seconds, so that a notice which only flickers into view over the
    // reward is noticed too.
    for (int i = 0; i < 4; i++) {
        Pause(0.5f);
        EXPECT_EQ(notice.CanvasGroup->Alpha(), 0) << "the message covers the reward";
    }
    // No new signal is fired: the interrupted notice has to come back by itself after the reward.
    WaitUntil([&] { return notice.CanvasGroup->Alpha() == 1; }, 9, "the same message again");
    EXPECT_FALSE(isPaid);
}

TEST_F(HudHelpScenario, AMessageIsStillThereAfterAShortLookIntoAWindow) {
    Load("TestLocation");
    DestroyZombies();
    Pause(6); // until the messages of the start are gone
    auto& notice = AssertUiViewActive<NotificationView>();
    Bus().Fire(SignalShowNotification{"Level 15!"});
    WaitUntil([&] { return notice.CanvasGroup->Alpha() == 1; }, 5, "the message");
    // Opens and closes the window while the notice is showing. It must be fully visible straight
    // afterwards, without being sent again.
    OpenInventory();
    Close();
    EXPECT_EQ(notice.CanvasGroup->Alpha(), 1);
}

// Starts from a journey instead of a fresh location, because these tests need the markers that the
// story sets.
class MarkedHudScenario : public JourneyTest {};

TEST_F(MarkedHudScenario, MarkersDoNotCoverTheStick) {
    GoOn(); // the story has marked a place
    SceneObject& stick = *InScenes().FindObject("[MoveView] - Stick");
    // The point at which the stick can be touched. Markers are moved onto it, and every hit test
    // below uses it.
    Vector2 finger = Reach(stick);
    for (auto* marker : InScenes().FindAll<AMarkerLinkableUiView>()) // hidden markers stay there
        marker->GetTransform().Position({finger.x, finger.y, 0});
    // Counts how often a marker really lay under the finger. Without it the test would also pass
    // if no marker ever came near the stick.
    int met = 0;
    // Turns the view through 9 pitches and 36 yaws, 324 directions in all, so that markers wander
    // across the screen.
    for (int pitch = -40; pitch <= 40; pitch += 10)
        for (int yaw = 0; yaw < 360; yaw += 10) {
            ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(),
                                               Quaternion::Euler(Vector3{1.f * pitch, 1.f * yaw, 0}));
            Frames(2);
            for (auto* marker : InScenes().FindAll<AMarkerLinkableUiView>())
                met += marker->Rectangle().ScreenRect().Contains(finger);
            SceneObject* hit = Game().engine.canvases.HitTest(finger);
            // Even with a marker on top of it, the stick has to be what the finger meets.
            ASSERT_EQ(hit, &stick) << (hit ? hit->Path() : "nothing");
        }
    EXPECT_GT(met, 0);
}

TEST_F(MarkedHudScenario, MarkersDoNotStopTheMouseFromTurningTheView) {
    GoOn();
    Pause(2);
    DestroyZombies();
    // Takes the first door found, so the location must have at least one.
    GameEntity& door = **GameWorld().GetGroup(GameMatcher::Door()).begin();
    Vector3 handle = GameEntityExtensions::GetPosition(door) + Vector3::Up();
    // Tries both sides of the door and stays at the first from which it can be used, so that an
    // interaction is on offer as well as the marker.
    for (float side : {-1.3f, 1.3f}) {
        SetPlayerPosition(door.transform()->TransformPoint({0.4f, 0.2f, side}));
        LookAt(handle);
        Pause(0.5f);
        if (GameWorld().interactInfo()) break;
    }
    const Transform& eye = SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->GetTransform();
    // Placed 30 units straight ahead of the camera, which puts it in the middle of the screen.
    GameExtensions::CreateEmptyMarker(GameWorld(), eye.Position() + eye.Forward() * 30, MarkerInfo(EMarkerType::Quest),
                                      GameWorld().locationEntity()->uid());
    Pause(0.5f);
    Picture("marker_in_the_middle");
    // A small movement over the marker. The cursor has to stay locked, since otherwise the mouse
    // would no longer turn the view.
    Game().engine.input.MouseMove({640, 360}, {-1, 0});
    Frames(2);
    EXPECT_TRUE(Game().engine.input.CursorLocked());
}

} // namespace
