/*
 * Plays touches, keys and wheel turns against small scenes and compares the events that arrive, in
 * their order, with a text. `Watch` adds listeners that write to `trace`, and `Take` returns what
 * was written since the last call, so each check covers only the steps just before it. Where
 * several touches must fall into one frame, they are queued with `engine.input.Touch` and followed
 * by a single `engine.Step`, whose length also decides how quick taps are judged.
 */
#include "engine/canvas/canvas_fixture.h"

namespace {

/// Records what happens to named objects, for example "Slot down".
struct PointersTest : CanvasFixture {
    std::string trace;
    // Holds the listeners. Clearing it leaves the objects without listeners, so they no longer
    // handle these events.
    Subscriptions subscriptions;

    // `kinds` also decides where events go: an object handles only the kinds that are watched, and
    // the others pass on to its parents. The object must live as long as its listeners are called,
    // as they keep a reference to it.
    void Watch(SceneObject& object, std::string_view kinds) {
        static constexpr std::pair<const char*, Observers<PointerEvent&> PointerEvents::*> all[] = {
            {"down", &PointerEvents::down},       {"up", &PointerEvents::up},     {"click", &PointerEvents::click},
            {"begin", &PointerEvents::beginDrag}, {"drag", &PointerEvents::drag}, {"end", &PointerEvents::endDrag},
            {"drop", &PointerEvents::drop}};
        for (std::string_view kind : Split(kinds, ' '))
            for (auto& [name, observers] : all)
                if (kind == name)
                    subscriptions +=
                        (PointerEvents::Of(object).*observers).Add([this, &object, name = name](PointerEvent&) {
                            trace += Format("{0} {1}, ", object.Name(), name);
                        });
    }
    // Empties the trace as well, so tests also call it just to drop events that they do not check.
    std::string Take() { return std::exchange(trace, ""); }
};

TEST_F(PointersTest, ADragBetweenSlotsSendsItsEventsInOrder) {
    // Neither slot has a size, so they share the row: (500, 500) is in A and (1500, 500) in B. The
    // icon handles nothing, so A gets the events that begin on it.
    SceneObject& window = Make(R"("Row": {}, "/A": {"Image": {}, "/Icon": {"Image": {}}}, "/B": {"Image": {}})");
    for (SceneObject* slot : window.Children()) Watch(*slot, "down up click begin drag end drop");
    Touch(ETouchPhase::Down, {500, 500});
    // 5 pixels are below the smallest threshold of 10, so no drag begins.
    Touch(ETouchPhase::Move, {505, 500});
    EXPECT_EQ(Take(), "A down, ");
    Touch(ETouchPhase::Move, {520, 500});
    Touch(ETouchPhase::Move, {1500, 500});
    // The movement that passes the threshold sends both begin and drag, and the next one only
    // drag.
    EXPECT_EQ(Take(), "A begin, A drag, A drag, ");
    Touch(ETouchPhase::Up, {1500, 500});
    // B is under the finger now, so A gets no click, but still its up event and the end of its
    // drag.
    EXPECT_EQ(Take(), "A up, B drop, A end, ");

    // Pressed, dragged and released on the same object: still a click.
    Touch(ETouchPhase::Down, {500, 500});
    Touch(ETouchPhase::Move, {600, 500});
    Take();
    Touch(ETouchPhase::Up, {600, 500});
    // A drags itself, so its press is not cancelled. It is also what lies under the finger, and so
    // gets the drop.
    EXPECT_EQ(Take(), "A up, A click, A drop, A end, ");

    // Released elsewhere without a drag handler, or interrupted: no click.
    subscriptions.Clear();
    // Without the kinds of a drag, moving to B only changes what is under the finger.
    for (SceneObject* slot : window.Children()) Watch(*slot, "down up click");
    Touch(ETouchPhase::Down, {500, 500});
    Touch(ETouchPhase::Up, {1500, 500});
    Touch(ETouchPhase::Down, {500, 500});
    Touch(ETouchPhase::Lost, {500, 500});
    EXPECT_EQ(Take(), "A down, A up, A down, A up, ");
}

TEST_F(PointersTest, TheWheelScrollsTheListUnderThePointer) {
    // Three rows of 100 with two gaps of 100 are 500 long in a list of 300, so it can scroll by
    // 200. An offset of 100 is not its end, and the later checks would notice another turn.
    SceneObject& window = Make(R"("Image": {}, "/List": {"size": [400, 300], "ScrollList": {}, "/Rows": {
        "Column": {"gap": 100}, "/Row": [{"size": [400, 100], "Image": {}}, {"size": [400, 100], "Image": {}}, {"size": [400, 100], "Image": {}}]}},
        "/Lid": {"active": false, "size": 200, "Image": {}})");
    ScrollList& list = *window.Find("List")->Get<ScrollList>();
    Vector2 middle = list.Rectangle().ScreenRect().Center(); // between two rows
    auto turn = [&](Vector2 at) {
        engine.input.MouseMove(at, {});
        // A negative turn moves the list forward, by 100 units for each notch.
        engine.input.Wheel(-1);
        engine.Step(0.02f);
        engine.Step(0.02f);
        return list.Offset();
    };
    EXPECT_EQ(turn(middle), 100);
    EXPECT_EQ(turn(middle + Vector2{300, 0}), 100); // beside the list
    window.Find("Lid")->SetActive(true);
    // The lid is in front and belongs to no list, so the search stops there before it comes to the
    // rows.
    EXPECT_EQ(turn(middle), 100);
}

TEST_F(PointersTest, AScrollListTakesDragsFromItsButtons) {
    // Two buttons of 200 in a list of 300 leave 100 to scroll.
    SceneObject& window = Make(R"("size": [400, 300], "ScrollList": {}, "/Rows": {"Column": {}, "/Button": [
        {"size": [400, 200], "Image": {}, "Button": {}}, {"size": [400, 200], "Image": {}, "Button": {}}]})");
    SceneObject& button = *window.Find("Rows/Button");
    ScrollList& list = *window.Get<ScrollList>();
    Watch(button, "up");
    int clicks = 0;
    subscriptions += button.Get<Button>()->onClick.Add([&] { clicks++; });
    EXPECT_EQ(list.Reach(), 100);

    Vector2 at = CenterOf(button);
    Touch(ETouchPhase::Down, at);
    Touch(ETouchPhase::Move, at + Vector2{0, 60});
    // The list takes the drag from the button, which gets its up event at once and not when the
    // finger is lifted.
    EXPECT_EQ(Take(), "Button up, ");
    EXPECT_EQ(list.Offset(), 60);
    Touch(ETouchPhase::Move, at + Vector2{0, 50});
    // The list follows the finger back as well: 50 from the press, not 60 + 10.
    EXPECT_EQ(list.Offset(), 50);
    Touch(ETouchPhase::Up, at + Vector2{0, 50}); // still over the button
    EXPECT_EQ(Take(), "");
    EXPECT_EQ(clicks, 0);

    // The list has moved the button, so its center is read again. The 3 pixels that follow are too
    // few for a drag.
    at = CenterOf(button);
    Touch(ETouchPhase::Down, at);
    Touch(ETouchPhase::Up, at + Vector2{0, 3});
    EXPECT_EQ(clicks, 1);
}

TEST_F(PointersTest, AControlSwitchedOffWhilePressedGetsItsUpEvent) {
    // Attack has no size and fills the window, and Jump lies in front of it in the middle.
    SceneObject& window = Make(R"("/Attack": {"Image": {}}, "/Jump": {"size": 100, "Image": {}})");
    SceneObject &attack = *window.Find("Attack"), &jump = *window.Find("Jump");
    for (SceneObject* button : window.Children()) Watch(*button, "down up click drag end");
    Touch(ETouchPhase::Down, {500, 500}, 1);
    Touch(ETouchPhase::Move, {600, 500}, 1);
    Touch(ETouchPhase::Down, CenterOf(jump), 2); // a second finger works separately
    Take();
    attack.SetActive(false);
    // Switching off sends nothing by itself. The next frame finds the object off, and sends up
    // before end.
    EXPECT_EQ(Take(), "");
    engine.Step(0.02f);
    EXPECT_EQ(Take(), "Attack up, Attack end, ");
    attack.SetActive(true);
    Touch(ETouchPhase::Up, {600, 500}, 1);
    // The finger has forgotten the object, so switching it on again brings back neither the press
    // nor the click.
    EXPECT_EQ(Take(), "");
    Touch(ETouchPhase::Up, CenterOf(jump), 2);
    EXPECT_EQ(Take(), "Jump up, Jump click, ");

    Touch(ETouchPhase::Down, CenterOf(jump));
    jump.Destroy();
    Touch(ETouchPhase::Up, {960, 540});
    // A destroyed object gets no up event, and Attack, which is now under the finger, gets no
    // click, as it was not pressed.
    EXPECT_EQ(Take(), "Jump down, ");
}

TEST_F(PointersTest, TwoFingersClickOnlyOnceInAFrame) {
    SceneObject& window = Make(R"("/Buy": {"Image": {}})");
    Watch(*window.Find("Buy"), "up click");
    // The second round shows that the limit of one click holds for a single frame only.
    for (int frame = 0; frame < 2; frame++) {
        // Both fingers go down before either is lifted, so both press the button, and only the
        // second click is left out.
        for (ETouchPhase phase : {ETouchPhase::Down, ETouchPhase::Up})
            for (int finger : {1, 2}) engine.input.Touch(finger, phase, {960, 540});
        engine.Step(0.02f);
        EXPECT_EQ(Take(), "Buy up, Buy click, Buy up, ");
    }
    for (int finger : {1, 2}) engine.input.Touch(finger, ETouchPhase::Down, {960, 540});
    // Lifted beyond the left edge, so this finger sends up without a click.
    engine.input.Touch(1, ETouchPhase::Up, {-100, 540});
    engine.input.Touch(2, ETouchPhase::Up, {960, 540});
    engine.Step(0.02f);
    EXPECT_EQ(Take(), "Buy up, Buy up, Buy click, ") << "a finger that left the button takes the click of another";
}

TEST_F(PointersTest, AListStaysUnderTheSecondOfTwoFingers) {
    // The rows are 3000 long, so these short drags do not come near the end of the list.
    SceneObject& window = Make(R"("size": [400, 300], "ScrollList": {}, "/Rows": {"size": [400, 3000], "Image": {}})");
    ScrollList& list = *window.Get<ScrollList>();
    Vector2 first{900, 450}, second{1000, 450};
    // Also changes `at`, so a finger is later lifted just where it was and adds no last movement.
    auto move = [&](Vector2& at, int finger) { Touch(ETouchPhase::Move, at += {0, 30}, finger); };
    Touch(ETouchPhase::Down, first, 1);
    move(first, 1);
    Touch(ETouchPhase::Down, second, 2);
    move(second, 2);
    // The finger that is about to be lifted is the last one to move the list.
    move(first, 1);
    float offset = list.Offset();
    EXPECT_GT(offset, 0);
    Touch(ETouchPhase::Up, first, 1);
    engine.Step(0.02f);
    EXPECT_EQ(list.Offset(), offset) << "the list glides although a finger holds it";
    Touch(ETouchPhase::Up, second, 2);
}

/// A player who taps twice in a row has not seen the result of the first tap.
TEST_F(PointersTest, AControlThatHasJustChangedIgnoresPresses) {
    SceneObject& window =
        Make(R"("/Bag": {"size": 200, "Image": {}}, "/Buy": {"size": 200, "active": false, "Image": {},
        "/Word": {"Text": {"text": "Buy 1"}}}, "/Other": {"size": 200, "at": [400, 0], "Image": {}})");
    SceneObject &bag = *window.Find("Bag"), &buy = *window.Find("Buy"), &other = *window.Find("Other");
    // Watching `drag` too shows that a refused press still lets a drag begin.
    Watch(buy, "down up click drag");
    Watch(other, "click");
    // Buy takes the place of the bag during the click, as a window does that opens under the
    // finger.
    subscriptions += PointerEvents::Of(bag).click.Add([&](PointerEvent&) {
        bag.SetActive(false);
        buy.SetActive(true);
    });
    auto tap = [&](Vector2 at, int finger = 0) {
        Touch(ETouchPhase::Down, at, finger);
        Touch(ETouchPhase::Up, at, finger);
        return Take();
    };
    auto wait = [&](float seconds) {
        // Many short frames, because a single long one would not do: its whole length is taken off
        // the age of a change.
        for (; seconds > 0; seconds -= 0.02f) engine.Step(0.02f);
    };
    Vector2 place{960, 540};
    tap(place);
    // 10 pixels away still counts as the same place.
    EXPECT_EQ(tap(place + Vector2{10, 0}), "");
    EXPECT_EQ(tap(CenterOf(other)), "Other click, ") << "a button that was there before ignores presses";
    // Numbers below that of the mouse are keys, which are not held back by a change.
    EXPECT_EQ(tap(place, -20), "Buy down, Buy up, Buy click, ") << "a new button ignores keys";
    Touch(ETouchPhase::Down, place);
    Touch(ETouchPhase::Move, place + Vector2{30, 0});
    Touch(ETouchPhase::Up, place + Vector2{30, 0});
    // No down event comes before it, as the press was refused.
    EXPECT_EQ(Take(), "Buy drag, ");
    wait(0.2f);
    EXPECT_EQ(tap(place), "Buy down, Buy up, Buy click, ");

    Text& word = *buy.GetInChildren<Text>();
    word.Value("Buy 2");
    // Digits are left out of the comparison: "Buy 1" and "Buy 2" both become "Buy ".
    EXPECT_EQ(tap(place), "Buy down, Buy up, Buy click, ") << "a new number on a button counts as a change";
    word.Value("Sell 2");
    EXPECT_EQ(tap(place), "");
    wait(0.3f);
    EXPECT_EQ(tap(place), "Buy down, Buy up, Buy click, ");

    word.Value("Give 2");
    // This frame notices the new word, so the change is already timed when the taps arrive.
    engine.Step(0.02f);
    for (ETouchPhase phase : {ETouchPhase::Down, ETouchPhase::Up}) engine.input.Touch(0, phase, place);
    // The change is 0.3 s old by then, but the tap may have been made at the start of this frame,
    // when it was new.
    engine.Step(0.3f);
    EXPECT_EQ(Take(), "") << "a long frame makes a tap seem later than it was";
}

/// After a slow frame, all taps that were made in the meantime arrive at once.
TEST_F(PointersTest, TapsInOneFrameHitWhatWasVisibleBefore) {
    SceneObject& window = Make(R"("/Shop": {"size": 200, "Image": {}}, "/Open": {"active": false,
        "/First": {"size": 200, "Image": {}}, "/Second": {"size": 200, "at": [400, 0], "Image": {}}},
        "/Other": {"size": 200, "at": [-400, 0], "Image": {}})");
    SceneObject &shop = *window.Find("Shop"), &open = *window.Find("Open");
    for (SceneObject* object : {&shop, open.Find("First"), open.Find("Second"), window.Find("Other")})
        Watch(*object, "click");
    subscriptions += PointerEvents::Of(shop).click.Add([&](PointerEvent&) { open.SetActive(true); });
    auto tap = [&](std::initializer_list<Vector2> places) {
        // All taps wait in the input until the single step below, as they do after a slow frame.
        for (Vector2 at : places)
            for (ETouchPhase phase : {ETouchPhase::Down, ETouchPhase::Up}) engine.input.Touch(1, phase, at);
        engine.Step(0.02f);
        return Take();
    };
    Vector2 first{960, 540}, second{1360, 540}, other{560, 540};
    // The first tap opens the window. The next two would hit its new buttons and are refused,
    // while nothing has changed under the last.
    EXPECT_EQ(tap({first, first, second, other}), "Shop click, Other click, ");
    EXPECT_EQ(tap({second}), "") << "a new button can be pressed in the next frame";
    // 0.3 s in short frames, enough for the new buttons to be pressed.
    for (int i = 0; i < 15; i++) engine.Step(0.02f);
    EXPECT_EQ(tap({second, first}), "Second click, First click, ");
}

/// The second tap begins in the frame of the first, but ends in the next frame.
TEST_F(PointersTest, ADoubleTapCountsOnceOnSlowFrames) {
    Watch(*Make(R"("/Build": {"Image": {}})").Find("Build"), "down click");
    float seconds = 0.2f;
    auto frame = [&](std::initializer_list<ETouchPhase> phases) {
        // `seconds` is captured by reference, so the change further down applies to later calls.
        for (ETouchPhase phase : phases) engine.input.Touch(1, phase, {960, 540});
        engine.Step(seconds);
        return Take();
    };
    using enum ETouchPhase;
    // In a frame of 0.2 s, one finger can tap twice, so the second press on the object just
    // clicked is refused.
    EXPECT_EQ(frame({Down, Up, Down}), "Build down, Build click, ");
    // The refused press left nothing to release, so lifting the finger does not click.
    EXPECT_EQ(frame({Up}), "");
    EXPECT_EQ(frame({Down, Up}), "Build down, Build click, ");
    seconds = 0.03f;
    // 0.03 s is less than the 0.05 s that one finger needs for two taps, so the second press
    // counts.
    EXPECT_EQ(frame({Down, Up, Down}), "Build down, Build click, Build down, ") << "two thumbs lose taps";
}

TEST_F(PointersTest, AnEventGoesToTheNearestParentWithAHandler) {
    SceneObject& window = Make(R"("/Panel": {"Image": {}, "/Button": {"Image": {}, "/Icon": {"Image": {}}}})");
    SceneObject &panel = *window.Find("Panel"), &button = *window.Find("Panel/Button"),
                &icon = *window.Find("Panel/Button/Icon");
    // Each kind has a different nearest handler above the icon. Panel also handles drags, but
    // Button is nearer.
    Watch(panel, "down up drag");
    Watch(button, "click drag");
    Watch(icon, "down");
    Touch(ETouchPhase::Down, {500, 500});
    Touch(ETouchPhase::Move, {550, 500});
    Touch(ETouchPhase::Up, {550, 500});
    // Button takes the drag and is also the object to click, so the press goes on and still ends
    // in a click.
    EXPECT_EQ(Take(), "Icon down, Button drag, Panel up, Button click, ");
}

TEST_F(PointersTest, ScenariosCanClickInThreeWays) {
    SceneObject& window =
        Make(R"("Image": {}, "/Button": {"size": 100, "Image": {}, "Button": {}, "/Icon": {"Image": {}}})");
    SceneObject& object = *window.Find("Button");
    Button& button = *object.Get<Button>();
    // The window behind must never get the click, not even when its button cannot be used. The
    // last check makes sure of that.
    Watch(window, "click");
    int clicks = 0;
    subscriptions += button.onClick.Add([&] { clicks++; });
    auto ways = [&] {
        clicks = 0;
        PointerEvent event;
        SendPointer(object, EPointerEvent::Click, event);
        // Reads and resets the count, so each way is judged by its own clicks.
        bool sent = std::exchange(clicks, 0);
        button.onClick.Notify();
        bool invoked = std::exchange(clicks, 0);
        Touch(ETouchPhase::Down, {960, 540});
        Touch(ETouchPhase::Up, {960, 540});
        return std::string(sent ? "sent " : "") + (invoked ? "invoked " : "") + (clicks ? "touched" : "");
    };
    EXPECT_EQ(ways(), "sent invoked touched");
    button.Interactable(false);
    // The button refuses both the event and the touch, but `Notify` calls the listeners directly.
    EXPECT_EQ(ways(), "invoked ");
    button.Interactable(true);
    window.Add<CanvasGroup>().Interactable(false);
    EXPECT_EQ(ways(), "invoked ");
    window.Get<CanvasGroup>()->Interactable(true);
    Make(R"("Image": {})"); // covers the object
    // Only the touch looks for what is in front. The other two ways reach the button under its
    // cover.
    EXPECT_EQ(ways(), "sent invoked ");
    PointerEvent event;
    EXPECT_FALSE(SendPointer(*object.Find("Icon"), EPointerEvent::Click, event)); // its parents get no event
    EXPECT_EQ(Take(), "");
}

TEST_F(PointersTest, ASliderFollowsTheFinger) {
    SceneObject& object = Make(R"("size": [400, 40], "Image": {}, "Slider": {"max": 10, "whole": true})");
    Slider& slider = *object.Get<Slider>();
    // The slider is 400 wide and its center is at 960, so it begins at 760. 120 of 400 on a scale
    // up to 10 is 3.
    Vector2 left{760, 540};
    Touch(ETouchPhase::Down, left + Vector2{120, 0});
    EXPECT_EQ(slider.Value(), 3);
    Touch(ETouchPhase::Move, left + Vector2{900, 0});
    // The finger is far beyond the right end. The drag goes on, and the value stops at the
    // maximum.
    EXPECT_EQ(slider.Value(), 10);
    slider.Interactable(false);
    Touch(ETouchPhase::Move, left);
    // The left end would give a lower value, so 10 shows that the slider ignores a drag that was
    // already under way.
    EXPECT_EQ(slider.Value(), 10);
}

} // namespace
