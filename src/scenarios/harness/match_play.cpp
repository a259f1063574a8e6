/*
 * Turns the steps of a scenario into input and checks on the running game. Loading starts the
 * game, passes the menu and waits for a player; after that, steps find a view on the active
 * canvas, act on its controls and let frames pass so that the game can react. Checks read the
 * views or the entities and wait until a condition holds or time runs out. The last canvases and
 * the stick are remembered between steps and looked up again once they are no longer active. The
 * static setup functions replace services and tables, and belong before the start of the game.
 */
#include "scenarios/harness/match_play.h"

#include "engine/scene/camera.h"
#include "items/container_settings.h"
#include "missions/mission_graph.h"
#include "model/attribute.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/signals/progress.h"
#include "model/systems/action_commands.h"
#include "model/tables/tables.h"
#include "scenarios/harness/doubles.h"
#include "services/ads/ad_settings.h"
#include "ui/framework/close_view.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/message_panels.h"
#include "ui/hud/stick.h"
#include "ui/hud/touchpad.h"
#include "ui/hud/vital_panels.h"
#include "ui/items/player_panels.h"
#include "ui/menu/menu_windows.h"
#include "ui/player/perk_window.h"
#include "ui/popups/pay_for_action.h"
#include "ui/store/purchase_windows.h"
#include "ui/store/store_window.h"
#include "world/camera_holders.h"
#include "world/fake_tutorial.h"
#include "world/line_of_sight.h"

// --- from a cold start into a match ---

void PlayTest::Load(const std::string& location) {
    Step step(*this, Format("Load({0})", location));
    // Set before LoadMatch, because that call starts the game and goes straight on into the match.
    ResourceSubstitute::ReplaceSubstitute<ILocationSceneNameProvider>(
        std::make_shared<Mock::GameSceneNameProvider>(location));
    LoadMatch("[Menu] - Survival");
}

void PlayTest::LoadWaveMode(const std::string& location) {
    Step step(*this, "LoadWaveMode");
    ResourceSubstitute::ReplaceSubstitute<ILocationSceneNameProvider>(
        std::make_shared<Mock::GameSceneNameProvider>(location));
    LoadMatch("[Menu] - WaveMode");
}

// Leaves the provider of the scene name as it is, which is the difference from Load.
void PlayTest::LoadAfterLocationBinding() {
    Step step(*this, "LoadAfterLocationBinding");
    LoadMatch("[Menu] - Survival");
}

void PlayTest::LoadMenu() {
    Step step(*this, "LoadMenu");
    Game().Start();
    WaitUntil([&] { return InScenes().FindObject("SplashView"); }, 7, "ObjectAppeared(SplashView)");
    Pause(3);
    // Called for its waiting only; the view it returns is not needed.
    AssertUiViewActive<MainMenuView>(false, 3);
}

// Expects a game that has not been started, as LoadMenu starts it. The fixed pauses surround the
// wait for the player: about 4 s pass after the menu button before the first check, and 5 s more
// after the player appears.
void PlayTest::LoadMatch(const std::string& menuOption) {
    LoadMenu();
    Press(menuOption);
    Pause(3);
    PlayerExists(10, "PlayerExists");
    Pause(5);
}

// --- moving and looking ---

void PlayTest::HoldStick(const Vector2& velocity) {
    // The remembered stick is looked up again when it is gone or hidden, for example after another
    // scene has loaded. The velocity stays set until the next call, which is why a walk continues
    // by itself.
    if (!stick_ || !stick_->GetObject().ActiveInHierarchy()) stick_ = AssertUiViewActive<MoveView>();
    stick_->Velocity = velocity;
}
void PlayTest::Move(const Vector2& velocity) {
    HoldStick(velocity);
    Frame();
}

void PlayTest::Drag(const Vector2& delta) {
    PointerEvent event;
    event.finger = TouchpadView::CaughtMouse;
    event.delta = delta;
    // Hands the whole movement to the touchpad as one drag event, without a press before it or a
    // release after it.
    AssertUiViewActive<TouchpadView>().OnDrag(event);
    Frame();
}

GameContext& PlayTest::GameWorld() { return Contexts::sharedInstance().game(); }

void PlayTest::LookAt(const GameEntity& character) { LookAt(character.position() + Vector3::Up()); }

void PlayTest::LookAt(const Vector3& point) {
    // Several times, as the line of sight starts beside the player's head and turns with the player.
    for (int turn = 0; turn < 10; turn++) {
        // Measured anew each turn, because the previous turn has moved the starting point. The
        // direction runs from there to the target: from (1, 0, 0) to (1, 0, 5) it is (0, 0, 5).
        Vector3 beside = StartOfSight(SceneServices().Resolve<IPlayerCameraHolder>());
        ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(),
                                           Quaternion::LookRotation(point - beside));
        Frame();
    }
}

void PlayTest::SetPlayerPosition(const Vector3& position) {
    Player().transform()->Position(position);
    Frame();
}

void PlayTest::DestroyZombies(float seconds) {
    // Only marks the enemies; the frames of the pause give the game time to act on the mark.
    // Enemies that appear later are not affected.
    for (GameEntity* enemy : GameWorld().GetGroup(GameMatcher::Ai())) enemy->isDestroyed(true);
    Pause(seconds);
}

// --- buttons ---

void PlayTest::Press(const std::string& buttonName) {
    // The qualifier matters: without it, this method would call itself.
    UiTest::Press(buttonName);
    Pause(1);
}

void PlayTest::Click(const Component& control) {
    UiTest::Press(control);
    Pause(1);
}

void PlayTest::Interact() {
    Step step(*this, "Interact");
    UiTest::Press(*AssertUiViewActive<InteractView>().interactLinkableButton->ButtonInteract);
}

void PlayTest::InteractWithContainer() {
    Step step(*this, "InteractWithContainer");
    Pause(0.5f);
    Interact();
    // Gives the search time to begin. The wait below ends as soon as the number of inspected
    // containers is not 1, so it would return at once if it looked too early.
    Pause(0.1f);
    auto inspected = GameWorld().GetGroup(GameMatcher::BeingInspected());
    WaitWhile([&] { return inspected.Count() == 1; }, 12, "BeingInspected");
}

void PlayTest::Attack(float seconds) {
    Step step(*this, "Attack");
    // Looks for the base view, so any interaction view derived from it will do. The time is how
    // long the button is held.
    UiTest::Press(*AssertUiViewActive<AInteractView>().attackLinkableButton->ButtonInteract, seconds);
}

// --- the player's items ---

void PlayTest::OpenInventory() {
    Step step(*this, "OpenInventory");
    Click(*AssertUiViewActive<InteractView>().ButtonInventory->Button);
}

void PlayTest::Close() {
    Step step(*this, "Close");
    UiTest::Press(*AssertUiViewActive<CloseView>().ButtonClose);
}

void PlayTest::InventoryHasItem(int cell, EObjectType type, int count) {
    Step step(*this, Format("InventoryHasItem({0}, {1}, {2})", cell, type, count));
    auto& slots = *AssertUiViewActive<InventoryView>().linkableContainerItems;
    // Cells count from 0: with 20 slots, 19 is the last valid cell and 20 fails here. The code
    // below relies on Fail not returning. The two expectations after it are independent, so a
    // wrong type and a wrong count are both reported.
    if (cell >= slots.Count())
        Fail(Format("[GameplayAssert] Inventory contain {0} but you call {1}", slots.Count(), cell));
    EXPECT_EQ(slots[cell].ObjectType(), type);
    EXPECT_EQ(slots[cell].Count(), count);
}

void PlayTest::EquipmentHasItem(EObjectType type) {
    Step step(*this, Format("EquipmentHasItem({0})", type));
    auto& slots = *AssertUiViewActive<EquipmentView>().linkableContainerItems;
    // The right type alone is not enough: the slot must also refer to an entity, which a slot with
    // a default Uid does not.
    if (std::ranges::none_of(slots,
                             [&](auto& slot) { return slot->ObjectType() == type && slot->EntityUid() != Uid(); }))
        Fail("The item is not worn");
}

void PlayTest::PressInventoryItem(EObjectType type) {
    Step step(*this, Format("PressInventoryItem({0})", type));
    auto* slot = AssertUiViewActive<InventoryView>().GetSlotOfType(type);
    if (!slot) Fail("The item is not in the inventory");
    UiTest::Press(*slot->BackgroundImage);
}

void PlayTest::PressInventoryCell(int cell) {
    Step step(*this, Format("PressInventoryCell({0})", cell));
    UiTest::Press(*(*AssertUiViewActive<InventoryView>().linkableContainerItems)[cell].BackgroundImage);
}

void PlayTest::OpenPerks() {
    Step step(*this, "OpenPerks");
    Click(*AssertUiViewActive<FastMenuView>().togglePerks->button);
    AssertUiViewActive<PerksView>();
}

// --- paying ---

int PlayTest::Coins() { return Contexts::sharedInstance().attribute().playerEntity()->coins(); }

void PlayTest::SetPlayerCoins(int coins) {
    // The flag is static and so applies to every coins view. It stays on during the pause, while
    // the new amount reaches the screen, and is then reset for the rest of the scenario. The
    // amount replaces the old one and is not added to it.
    CoinsView::Instant = true;
    Contexts::sharedInstance().attribute().playerEntity()->ReplaceCoins(coins);
    Pause(1);
    CoinsView::Instant = false;
}

void PlayTest::SetPlayerSurvivalPoints(int points) {
    Contexts::sharedInstance().attribute().playerEntity()->ReplaceSurvivalPoints(points);
    Pause(1);
}

void PlayTest::OpenStore() {
    Step step(*this, "OpenStore");
    Click(*AssertUiViewActive<InteractView>().ButtonStore);
    AssertUiViewActive<StoreView>();
}

void PlayTest::PressBuy(EProductName product) {
    Step step(*this, Format("PressBuy({0})", product));
    StoreView& store = AssertUiViewActive<StoreView>();
    for (auto* view : store.GetObject().GetAllInChildren<AProductView>()) {
        if (view->ProductName != product) continue;
        Rect shelves = store.storeScrollAdapter->Rectangle().ScreenRect();
        // A function and not a value, because the button moves with every pull while the shelves'
        // frame stays where it is.
        auto place = [&] { return view->buttonBuy->Rectangle().ScreenRect().Center(); };
        // No pull is made if the button's centre is already inside the shelves. The limit of 40
        // keeps a list that does not move from holding the scenario forever.
        for (int pulls = 0; pulls < 40 && !shelves.Contains(place()); pulls++) {
            // The finger moves away from the side where the button lies, and the shelves follow
            // it. With the button at y 900 and the centre at 500, the finger goes from 500 to 400
            // to 300, which brings the button to about 700.
            float pull = place().y > shelves.Center().y ? -100.f : 100.f;
            Touch(ETouchPhase::Down, shelves.Center());
            for (int step : {1, 2}) Touch(ETouchPhase::Move, shelves.Center() + Vector2{0, pull * step});
            Pause(0.5f); // before the finger lifts, so that the shelves do not slide on
            Touch(ETouchPhase::Up, shelves.Center() + Vector2{0, pull * 2});
            Pause(0.5f);
        }
        // Leaves the method at the first view of the product, so the failure below is reached only
        // when no view matches.
        return UiTest::Press(*view->buttonBuy);
    }
    Fail("The product is not in the store");
}

void PlayTest::InteractWithActionView() {
    Step step(*this, "InteractWithActionView");
    auto buttons = AssertUiViewActive<AActionView>().GetObject().GetAllInChildren<Button>();
    // The outer loop runs over the ways to pay, so their order decides and not that of the
    // buttons: if a window has buttons for survival points and for a video, the video is taken.
    // Only the end of a button's name is compared.
    for (auto* way : {"CoinsButton", "VideoAdButton", "SurvivalPointsButton"})
        for (Button* button : buttons)
            if (button->GetObject().Name().ends_with(way)) return UiTest::Press(*button);
    Fail("The window offers no way to pay");
}

void PlayTest::InteractWithFrictionlessIapView() {
    Step step(*this, "InteractWithFrictionlessIapView");
    UiTest::Press(*AssertUiViewActive<FrictionlessIapPurchaseView>().ButtonBuy);
    // The closing of the window is taken as the sign that the purchase is through, hence the long
    // limit. The search covers all scenes, not just one canvas.
    AssertUiViewInactive<FrictionlessIapPurchaseView>(18);
    Pause(0.2f);
}

void PlayTest::CloseIapView() {
    Step step(*this, "CloseIapView");
    Click(*AssertUiViewActive<IapPurchaseView>().CloseButton);
}

// --- seeing ---

void PlayTest::PlayerExists(float timeout, const std::string& conditionName) {
    // A player marked as destroyed still counts as an entity but fails the match. With an old
    // player and a new one the count is 2, so the wait lasts until the old one has left the group.
    AssertEntityMatch<GameEntity>({.name = conditionName,
                                   .group = GameWorld().GetGroup(GameMatcher::Player()),
                                   .count = 1,
                                   .match = [](auto& player) { return !player.isDestroyed(); },
                                   .timeout = timeout});
}

std::string PlayTest::GameLog() {
    std::string shown;
    // Lines that have almost faded out, with an alpha of 0.1 or less, are left out. Each remaining
    // line ends with a semicolon, and the result is empty if none is visible.
    for (auto* line : AssertUiViewActive<DisplayLogView>().GetObject().GetAllInChildren<LogWithShadow>())
        if (line->CanvasGroup->Alpha() > 0.1f) shown += line->TextLog->Value() + ";";
    return shown;
}

// Unlike JourneyTest::Save, this requests nothing: both signals have to come from saves that the
// game makes by itself.
void PlayTest::GameStored() {
    int stored = 0;
    auto heard = SceneServices().Resolve<SignalBus>().Subscribe<SignalGameStored>([&](auto&) { stored++; });
    WaitUntil([&] { return stored == 2; }, 30, "GameStored"); // the first save may have begun before this call
}

// Follows the full direction of the look, including any tilt. From the origin, looking along (0,
// 0, 1), a distance of -2 gives (0, 0, -2).
Vector3 PlayTest::InFront(float distance) { return Player().position() + Player().lookDirection() * distance; }

// Looks the player up on each call, so the result is current even after a new match. Fail must not
// return, as the pointer is dereferenced next.
GameEntity& PlayTest::Player() {
    GameEntity* player = GameWorld().playerEntity();
    if (!player) Fail("There is no player");
    return *player;
}

Canvas* PlayTest::FindCanvas(bool projectScope) {
    // The flag is the index: 0 for the canvas of the match, 1 for that of the program. This is a
    // reference, so the assignment in the loop updates the remembered canvas.
    Ref<Canvas>& known = canvases_[projectScope];
    if (known && known->GetObject().ActiveInHierarchy()) return known.Get();
    for (Canvas* canvas : InScenes().FindAll<Canvas>()) {
        const std::string& name = canvas->GetObject().Name();
        auto has = [&](std::string_view part) { return name.find(part) != std::string::npos; };
        // A name containing "Project" marks the canvas of the program, and a name without it that
        // of the match. Tutorial and debug canvases are passed over in both cases. If nothing
        // fits, the null result makes AssertUiViewActive keep waiting.
        if (!has("Tutorial") && !has("DebugCanvas") && has("Project") == projectScope) return (known = *canvas).Get();
    }
    return nullptr;
}

// --- for `SubstituteResources` ---

void PlayTest::StartAfresh() {
    KeepStateInMemory();
    Resources resources;
    ResourceSubstitute::AddSubstitute(
        Tables::Load<IInventorySettingsBase>(resources, "BaseGameLoop/InventoryActions/InventorySettingsBase"));
    // Preferences have a store of their own, apart from the game's state, so they need their own
    // replacement to start empty.
    ResourceSubstitute::AddSubstitute<IPlayerPrefsManager>(std::make_shared<InMemoryPlayerPrefsManager>());
    AdsEndAs("Loaded");
    StartUndisturbed();
}

void PlayTest::StartUndisturbed() {
    ResourceSubstitute::AddSubstitute<IStartOffersService>(std::make_shared<Mock::StartOffersService>());
    DisableAppReview();
    MakeTutorialCompleted();
    // A mission table chosen earlier is kept, so a scenario that wants missions can call
    // PlayMissions before this.
    if (!ResourceSubstitute::GetSubstituteData<IMissionGraphBase>())
        PlayMissions("BaseGameLoop/Quest/NoStory_MissionGraphBase");
}

void PlayTest::PlayMissions(const std::string& table) {
    static Resources resources; // static, as missions load their pictures later
    ResourceSubstitute::AddSubstitute<IMissionGraphBase>(Tables::Load<IMissionGraphBase>(resources, table));
}

// The general state and the states of the locations are stored separately, so both are replaced.
// JourneyTest does not use this, as its saves have to outlast a session.
void PlayTest::KeepStateInMemory() {
    ResourceSubstitute::AddSubstitute<IGeneralStateDao>(std::make_shared<Mock::InMemoryGeneralStateDao>());
    ResourceSubstitute::AddSubstitute<ILocationStateDaoHolder>(
        std::make_shared<Mock::ReadOnlyLocationStateDaoHolder>());
}

void PlayTest::DisableAppReview() {
    ResourceSubstitute::AddSubstitute<IAppReviewPlatformWrapper>(std::make_shared<EmptyAppReviewWrapper>());
    ResourceSubstitute::AddSubstitute<IAppReviewService>(std::make_shared<Mock::AppReviewService>());
}

void PlayTest::MakeTutorialCompleted() {
    ResourceSubstitute::AddSubstitute<ITutorialService>(std::make_shared<FakeTutorial>());
}

void PlayTest::AdsEndAs(std::string_view state) {
    // Builds the settings from JSON in the same way as a table. Only the state varies; the type
    // and the delay of 2 s are fixed. As this replaces the substitute, a scenario can call it
    // again after StartAfresh to choose another outcome.
    ResourceSubstitute::ReplaceSubstitute(Tables::FromJson<IAdEmulatorSettings>(
        Json::Object({{"adState", state}, {"adType", "Video"}, {"delayTimeS", 2}})));
}
